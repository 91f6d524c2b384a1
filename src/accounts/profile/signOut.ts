import { phone } from '#phone'
import { backendClient, request } from '../../backend/client.ts'
import { sessionKey } from '../../backend/config.ts'
import { clearDiskCache } from '../../backend/diskCache.ts'
import { signedInUserIs } from '../../backend/session.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { sessionStore } from '../../platform/preferences.ts'
import { unregisterCurrentPushToken } from './pushToken.ts'

/** The entry of the account menu. */
export async function signOutOfThisPhone(): Promise<void> {
  await unregisterCurrentPushToken()
  await signOut()
}

/** Ends the session on this phone, with or without network, and leaves nothing of the member behind. */
export async function signOut(): Promise<void> {
  try {
    await phone.forgetGoogleAccount()
  } catch (error) {
    logFailure('forgetGoogleAccount', error)
  }
  try {
    await endSession()
    // From then on answers that are still on their way are no longer kept on the disk.
    await signedInUserIs((user) => user === undefined)
  } finally {
    await clearDiskCache().catch((error: unknown) => logFailure('clearDiskCache', error))
  }
}

/** Other phones stay signed in. The client keeps a session that it couldn't end on the server. */
async function endSession(): Promise<void> {
  const end = () => request(async () => {
    const { error } = await (await backendClient()).auth.signOut({ scope: 'local' })
    if (error) throw error
  })
  try {
    await end()
  } catch (error) {
    logFailure('signOut', error)
    await sessionStore.removeItem(sessionKey)
    await end()
  }
}
