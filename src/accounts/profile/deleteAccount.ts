import { backendClient, callProcedure, unwrap } from '../../backend/client.ts'
import { signedInUser } from '../../backend/session.ts'
import { deleteMyUploadedFiles } from '../../backend/uploads.ts'
import { NotSignedInException } from '../../core/appErrors.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { unregisterCurrentPushToken } from './pushToken.ts'
import { signOut } from './signOut.ts'

/** In this order: what comes first still needs the account. A refusal leaves the member signed in. */
export async function runAccountDeletion(): Promise<void> {
  await unregisterCurrentPushToken()
  await deleteMyAccount()
  await signOut()
}

async function deleteMyAccount(): Promise<void> {
  const user = signedInUser.get()
  if (!user) throw new NotSignedInException()
  for (const bucket of ['avatars', 'proofs', 'bug_reports']) await emptyFolder(bucket, user.userId)
  await deleteMyUploadedFiles()
  await callProcedure('delete_my_account')
}

const mostRounds = 20

/** The storage lists a hundred files at a time. One that can't be emptied doesn't keep the account alive. */
async function emptyFolder(bucketName: string, folder: string): Promise<void> {
  const bucket = (await backendClient()).storage.from(bucketName)
  try {
    for (let round = 0; round < mostRounds; round++) {
      const files = await unwrap(() => bucket.list(folder))
      if (!files?.length) return
      await unwrap(() => bucket.remove(files.map(({ name }) => `${folder}/${name}`)))
    }
  } catch (error) {
    logFailure(`${bucketName} delete`, error)
  }
}
