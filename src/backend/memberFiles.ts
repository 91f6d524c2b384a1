import { NotSignedInException } from '../core/appErrors.ts'
import { backendClient, unwrap } from './client.ts'
import { compressImageForUpload } from './compression.ts'
import { signedInUser } from './session.ts'

/** Everybody's files lie in a folder named after the own id. */
export function memberId(): string {
  const user = signedInUser.get()
  if (!user) throw new NotSignedInException()
  return user.userId
}

export interface MemberPicture {
  /** In the bucket. */
  path: string
  url: string
}

/** Keeps a JPEG in the member's own folder, in the place of what had its name. */
export async function storeMemberPicture(
  bucketName: 'avatars' | 'proofs', name: string, jpeg: Uint8Array<ArrayBuffer>,
): Promise<MemberPicture> {
  const path = `${memberId()}/${name}`
  const bucket = (await backendClient()).storage.from(bucketName)
  await unwrap(() => bucket.upload(path, jpeg, { upsert: true, cacheControl: '3600', contentType: 'image/jpeg' }))
  // The new picture needs a new address, or views keep showing the old one.
  return { path, url: `${bucket.getPublicUrl(path).data.publicUrl}?v=${Date.now()}` }
}

/** Small, and still large enough to read an e-mail address on it. */
const shrinkProofScreenshot = (picture: Uint8Array) => compressImageForUpload(picture, 1280, 80)

export async function storeProofScreenshot(name: string, picture: Uint8Array): Promise<MemberPicture> {
  memberId()
  return storeMemberPicture('proofs', name, await shrinkProofScreenshot(picture))
}
