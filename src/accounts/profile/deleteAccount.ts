import { callProcedure } from '../../backend/client.ts'
import type { Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { NotSignedInException } from '../../core/appErrors.ts'
import { registerPushTokenAgain, unregisterCurrentPushToken } from './pushToken.ts'
import { signOut } from './signOut.ts'

/** The server removes the files too, once it has agreed. A refusal leaves the member signed in, with everything. */
export async function runAccountDeletion(scope: Scope): Promise<void> {
  await unregisterCurrentPushToken()
  if (!signedInUser.get()) throw new NotSignedInException()
  try {
    await callProcedure('delete_my_account')
  } catch (error) {
    void registerPushTokenAgain(scope)
    throw error
  }
  await signOut()
}
