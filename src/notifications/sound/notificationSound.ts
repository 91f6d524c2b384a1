/*
 * Plays the notification sound in the app's language, Vietnamese or else English, at a volume
 * capped at 100, and answers whether the phone was able to sound.
 */
import { phone } from '#phone'
import vietnameseSound from '../../assets/sounds/notification.m4a?url'
import englishSound from '../../assets/sounds/notification_en.m4a?url'
import type { Scope } from '../../backend/scope.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { appStringsForLocale } from '../../ui/strings.ts'

/** False only when the phone itself is silent. A new sound cuts the last one. */
export async function playNotificationSound(scope: Scope, volume: number): Promise<boolean> {
  if (volume <= 0) return true
  const { localeName } = appStringsForLocale(scope.get(appSettingsProvider).locale)
  try {
    // The await keeps a rejection inside this try; a bare return would pass it on to the caller.
    return await phone.playNotificationSound(localeName === 'vi' ? vietnameseSound : englishSound, Math.min(100, volume))
  } catch (error) {
    // Logged and answered with true, because false would make the volume sheet blame the phone's
    // own sound setting.
    logFailure('Notification sound', error)
    return true
  }
}
