import { backendClient, request, unwrap } from '../../backend/client.ts'
import { compressImageForUpload } from '../../backend/compression.ts'
import { signedInUser } from '../../backend/session.ts'
import { NotSignedInException } from '../../core/appErrors.ts'
import { logFailure } from '../../core/backendErrors.ts'

/** Each member has one file, which a new picture replaces. */
const avatarPath = (userId: string) => `${userId}/avatar.jpg`
const avatars = async () => (await backendClient()).storage.from('avatars')

const largestSide = 256

export async function uploadAvatar(picture: Uint8Array): Promise<void> {
  const userId = memberId()
  const file = await compressImageForUpload(picture, largestSide, 85, { square: true })
  const path = avatarPath(userId)
  const bucket = await avatars()
  await unwrap(() => bucket.upload(path, file, { upsert: true, cacheControl: '3600', contentType: 'image/jpeg' }))
  // The new picture needs a new address, or views keep showing the old one.
  await saveAvatarUrl(userId, `${bucket.getPublicUrl(path).data.publicUrl}?v=${Date.now()}`)
}

export async function removeAvatar(): Promise<void> {
  const userId = memberId()
  const bucket = await avatars()
  await unwrap(() => bucket.remove([avatarPath(userId)])).catch((error: unknown) => logFailure('avatar delete', error))
  await saveAvatarUrl(userId, null)
}

function memberId(): string {
  const user = signedInUser.get()
  if (!user) throw new NotSignedInException()
  return user.userId
}

const saveAvatarUrl = (userId: string, address: string | null) =>
  request(async () =>
    (await backendClient()).from('profiles').update({ avatar_url: address }).eq('id', userId).throwOnError())
