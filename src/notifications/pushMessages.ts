import { atom } from 'jotai'
import { phone } from '#phone'
import { registerPushTokenDaily } from '../accounts/profile/pushToken.ts'
import type { Scope } from '../backend/scope.ts'
import { signedInUserProvider } from '../backend/session.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import { logFailure } from '../core/backendErrors.ts'
import type { PushMessage } from '../platform/phone.ts'
import { appStringsForLocale } from '../ui/strings.ts'

const channelId = 'quorvel_silent'
/** Of earlier versions of the application. */
const oldChannels = ['quorvel_default', 'quorvel_sound', 'quorvel_sound_v2']

const languageProvider = atom((get) => get(appSettingsProvider).locale)

let lastNotificationId = Date.now() % 2 ** 31
/** Messages have no number of their own, and one notification replaces another of the same number. */
const nextNotificationId = (): number => (lastNotificationId = (lastNotificationId + 1) % 2 ** 31)

const currentAppStrings = (scope: Scope) => appStringsForLocale(scope.get(appSettingsProvider).locale)
const textAmong = (data: Record<string, unknown>, key: string) => (typeof data[key] === 'string' ? data[key] : undefined)

/** Hands the phone's token to the backend, and shows what arrives while the application is in front. The answer ends it. */
export function startPushMessages(scope: Scope): () => void {
  const { push } = phone
  const stops: (() => void)[] = []
  let isStopped = false
  let token: string | undefined

  const resyncPushToken = () => {
    if (token !== undefined) registerPushTokenDaily(scope, token).catch((error: unknown) => logFailure('register_push_token', error))
  }

  async function showForegroundPush({ title, body, data }: PushMessage): Promise<void> {
    const { notificationChannelName, appTitle } = currentAppStrings(scope)
    try {
      await push.show({
        id: nextNotificationId(), channel: { id: channelId, name: notificationChannelName },
        title: title ?? textAmong(data, 'title') ?? appTitle, body: body ?? textAmong(data, 'body') ?? '', payload: JSON.stringify(data),
      })
    } catch (error) {
      logFailure('local show', error)
    }
  }

  async function initLocalNotifications(): Promise<void> {
    const { notificationChannelName: name, notificationChannelDescription: description } = currentAppStrings(scope)
    await push.createChannel({ id: channelId, name, description })
    for (const id of oldChannels) await push.deleteChannel(id)
  }

  async function initMessaging(): Promise<void> {
    await push.requestPermission()
    if (isStopped) return
    const takeToken = (next: string | undefined) => {
      token = next ?? token
      resyncPushToken()
    }
    stops.push(
      push.onMessage((message) => void showForegroundPush(message)),
      push.onToken(takeToken),
      scope.store.sub(languageProvider, resyncPushToken), scope.store.sub(signedInUserProvider, resyncPushToken),
    )
    takeToken(await push.token())
  }

  async function initPushNotifications(): Promise<void> {
    await initLocalNotifications().catch((error: unknown) => logFailure('local notifications init', error))
    if (!isStopped) await initMessaging().catch((error: unknown) => logFailure('Firebase/FCM init', error))
  }
  void initPushNotifications()
  return () => {
    isStopped = true
    stops.forEach((stop) => stop())
  }
}
