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

/** One registration at a time. Whoever withdraws the token waits for it, or it might arrive after the withdrawal. */
let lastRegistration: Promise<unknown> = Promise.resolve()

/**
 * Tells the backend where and in which language to send messages. Whoever sets messages up calls it with every
 * token, at each start and when the language changes; the same is sent once a quota day.
 */
export function registerPushTokenDaily(scope: Scope, token: string): Promise<void> {
  const registration = lastRegistration.then(() => registerPushToken(scope, token))
  lastRegistration = registration.catch(() => undefined)
  return registration
}

async function registerPushToken(scope: Scope, token: string): Promise<void> {
  const user = signedInUser.get()
  if (user === undefined || user === leavingUser) return
  await (await openPreferences()).set(tokenKey, token).catch((error: unknown) => logFailure(tokenKey, error))
  const language = appStringsForLocale(scope.get(appSettingsProvider).locale).localeName
  const signature = [user.userId, token, language].join('|')
  if (await isDailyMarkerSet('register_push_token', signature) || user === leavingUser) return
  await callProcedure('register_push_token', { p_token: token, p_platform: 'android', p_lang: language })
  await writeDailyMarker('register_push_token', signature)
}

/** The memo goes too, so that signing in again on the same day registers again. */
async function clearAndUnregisterPushToken(token: string): Promise<void> {
  await clearDailyMarker('register_push_token')
  await callProcedure('unregister_push_token', { p_token: token })
}

const knownToken = async (): Promise<string | undefined> => {
  const token = (await openPreferences()).get(tokenKey)
  return typeof token === 'string' ? token : undefined
}

/** Before the session ends: this phone gets no more messages for the member. It never fails. */
export async function unregisterCurrentPushToken(): Promise<void> {
  leavingUser = signedInUser.get()
  await lastRegistration
  try {
    const token = await knownToken()
    if (token !== undefined) await clearAndUnregisterPushToken(token)
  } catch (error) {
    logFailure('unregister_push_token', error)
  }
}

/** The member stays after all. It never fails. */
export async function registerPushTokenAgain(scope: Scope): Promise<void> {
  leavingUser = undefined
  try {
    const token = await knownToken()
    if (token !== undefined) await registerPushTokenDaily(scope, token)
  } catch (error) {
    logFailure('register_push_token', error)
  }
}
