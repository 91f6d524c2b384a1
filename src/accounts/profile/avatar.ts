/*
 * Replaces or removes the member's profile picture, in storage and in the address kept in their
 * profile row.
 */
import { backendClient, request, unwrap } from '../../backend/client.ts'
import { compressImageForUpload } from '../../backend/compression.ts'
import { memberId, storeMemberPicture } from '../../backend/memberFiles.ts'
import { logFailure } from '../../core/backendErrors.ts'

/** Each member has one, which a new picture replaces. */
const fileName = 'avatar.jpg'
const largestSide = 256

/**
 * The picture is stored before its address is saved, so a failed upload leaves the profile's
 * address as it was.
 */
export async function uploadAvatar(picture: Uint8Array): Promise<void> {
  const userId = memberId()
  const file = await compressImageForUpload(picture, largestSide, 85, { square: true })
  await saveAvatarUrl(userId, (await storeMemberPicture('avatars', fileName, file)).url)
}

export async function removeAvatar(): Promise<void> {
  const userId = memberId()
  const bucket = (await backendClient()).storage.from('avatars')
  // A failed removal is only logged, and the address is cleared all the same.
  await unwrap(() => bucket.remove([`${userId}/${fileName}`])).catch((error: unknown) => logFailure('avatar delete', error))
  await saveAvatarUrl(userId, null)
}

/**
 * throwOnError is needed because the client otherwise returns a database error as part of its
 * result.
 */
const saveAvatarUrl = (userId: string, address: string | null) =>
  request(async () =>
    (await backendClient()).from('profiles').update({ avatar_url: address }).eq('id', userId).throwOnError())
