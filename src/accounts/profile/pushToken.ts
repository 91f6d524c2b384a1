import { callProcedure } from '../../backend/client.ts'
import { clearDailyMarker, isDailyMarkerSet, writeDailyMarker } from '../../backend/dailyMarker.ts'
import type { Scope } from '../../backend/scope.ts'
import { type SignedInUser, signedInUser } from '../../backend/session.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { openPreferences } from '../../platform/preferences.ts'
import { appStringsForLocale } from '../../ui/strings.ts'

/** What the backend sends this phone's messages to. Whoever leaves right after a start has it from an earlier one. */
const tokenKey = 'push_token'

/** He is about to leave: messages that are only being set up must not bring his token back. */
let leavingUser: SignedInUser | undefined

/**
 * Tells the backend where and in which language to send messages. Whoever sets messages up calls it with every
 * token, at each start and when the language changes; the same is sent once a quota day.
 */
export async function registerPushTokenDaily(scope: Scope, token: string): Promise<void> {
  const user = signedInUser.get()
  if (user === undefined || user === leavingUser) return
  await (await openPreferences()).set(tokenKey, token).catch((error: unknown) => logFailure(tokenKey, error))
  const language = appStringsForLocale(scope.get(appSettingsProvider).locale).localeName
  const signature = [user.userId, token, language].join('|')
  if (await isDailyMarkerSet('register_push_token', signature)) return
  await callProcedure('register_push_token', { p_token: token, p_platform: 'android', p_lang: language })
  await writeDailyMarker('register_push_token', signature)
}

/** The memo goes too, so that signing in again on the same day registers again. */
async function clearAndUnregisterPushToken(token: string): Promise<void> {
  await clearDailyMarker('register_push_token')
  await callProcedure('unregister_push_token', { p_token: token })
}

/** Before the session ends: this phone gets no more messages for the member. It never fails. */
export async function unregisterCurrentPushToken(): Promise<void> {
  leavingUser = signedInUser.get()
  try {
    const token = (await openPreferences()).get(tokenKey)
    if (typeof token === 'string') await clearAndUnregisterPushToken(token)
  } catch (error) {
    logFailure('unregister_push_token', error)
  }
}
