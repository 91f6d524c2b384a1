import { callProcedure } from '../../backend/client.ts'
import { signedInUser } from '../../backend/session.ts'
import { NotSignedInException } from '../../core/appErrors.ts'
import { unregisterCurrentPushToken } from './pushToken.ts'
import { signOut } from './signOut.ts'

/** The server removes the files too, once it has agreed. A refusal leaves the member signed in, with everything. */
export async function runAccountDeletion(): Promise<void> {
  await unregisterCurrentPushToken()
  if (!signedInUser.get()) throw new NotSignedInException()
  await callProcedure('delete_my_account')
  await signOut()
}
