import { registerPlugin } from '@capacitor/core'
import type {
  BuildInfo, DeviceMethod, Haptic, LocalNotification, NotificationChannel, PackageInfo, PushMessage, Unsubscribe,
} from '../phone.ts'

/**
 * The host's plugin, which `QuorvelHost.java` implements. Only JSON crosses the bridge: bytes travel as base64 texts,
 * and every answer stands under `value`, which is absent for "none". A request that can't be carried out is rejected.
 */
export interface QuorvelHost {
  /** The methods of the device channel `com.pelnora.quorvel12/device`. */
  callDevice(call: { method: DeviceMethod; args: Record<string, unknown> }): Answer<unknown>
  /** All texts that the page has kept, by their keys. */
  keptTexts(): Answer<Record<string, string>>
  /** Answers once the text is on the disk, or false when it can't get there. No text: the key is forgotten. */
  keepText(request: { key: string; text: string | undefined }): Answer<boolean>
  packageInfo(): Answer<PackageInfo>
  buildInfo(): Answer<BuildInfo>
  /** Given once: after that, links come as events. The same goes for `takeSharedText` and `launchMessage`. */
  launchLink(): Answer<string | undefined>
  /** Rejects with a `GoogleAccountProblem` as the error's code. */
  pickGoogleAccount(request: { clientId: string }): Answer<string>
  forgetGoogleAccount(): Promise<void>
  openExternally(request: { address: string }): Answer<boolean>
  copyText(request: { text: string }): Promise<void>
  copiedText(): Answer<string | undefined>
  /** With the platform's recogniser for the Latin script; the picture is a file's bytes. */
  recogniseText(request: { picture: string }): Answer<string>
  /** Puts the application into the background, as the back button does on its first page. */
  leave(): Promise<void>

  giveHaptic(request: { kind: Haptic }): Promise<void>
  allowLandscape(request: { value: boolean }): Promise<void>
  /** Dark bars of the system have light icons. */
  showDarkBars(request: { value: boolean }): Promise<void>

  requestPushPermission(): Promise<void>
  pushToken(): Answer<string | undefined>
  launchMessage(): Answer<PushMessage | undefined>
  createChannel(channel: NotificationChannel): Promise<void>
  deleteChannel(channel: { id: string }): Promise<void>
  showNotification(notification: LocalNotification): Promise<void>
  playNotificationSound(sound: { address: string; volume: number }): Answer<boolean>

  addListener<Name extends keyof HostEvents>(name: Name, listener: (event: { value: HostEvents[Name] }) => void): unknown
}

type Answer<Value> = Promise<{ value: Value }>

export interface HostEvents {
  sharedText: unknown
  link: string
  foreground: boolean
  back: undefined
  /** How far the system's bars reach into the page, in CSS pixels. */
  insets: Record<'top' | 'right' | 'bottom' | 'left', number>
  pushToken: string
  pushMessage: PushMessage
  pushOpened: PushMessage
  notificationTap: string
}

export const host = registerPlugin<QuorvelHost>('QuorvelHost')

/** One subscription with the host for the process; its listeners come and go here. */
export function hostEvent<Name extends keyof HostEvents>(
  name: Name,
): (listener: (event: HostEvents[Name]) => void) => Unsubscribe {
  const listeners = new Set<(event: HostEvents[Name]) => void>()
  let isConnected = false
  return (listener) => {
    if (!isConnected) host.addListener(name, ({ value }) => listeners.forEach((each) => each(value)))
    isConnected = true
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }
}
