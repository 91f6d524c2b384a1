import { callProcedure } from '../../backend/client.ts'
import { clearDailyMarker, isDailyMarkerSet, writeDailyMarker } from '../../backend/dailyMarker.ts'
import type { Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { appStringsForLocale } from '../../ui/strings.ts'

/** What the backend sends this phone's messages to; none until the phone gave one. */
let currentToken: string | undefined

/**
 * Tells the backend where and in which language to send messages. Whoever sets messages up calls it with every
 * token, at each start and when the language changes; the same is sent once a quota day.
 */
export async function registerPushTokenDaily(scope: Scope, token: string): Promise<void> {
  currentToken = token
  const language = appStringsForLocale(scope.get(appSettingsProvider).locale).localeName
  const signature = [signedInUser.get()?.userId, token, language].join('|')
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
  if (currentToken === undefined) return
  try {
    await clearAndUnregisterPushToken(currentToken)
  } catch (error) {
    logFailure('unregister_push_token', error)
  }
}
