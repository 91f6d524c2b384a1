import type { StorePageAnswer, StorePageRequest } from '../core/storePage.ts'
import type { TextStorage } from './textStorage.ts'

/**
 * What the application asks of the phone it runs on. `android/` and `browser/` hold one
 * implementation each; `import { phone } from '#phone'` gives the one of the current build.
 */
export interface Phone {
  readonly platform: 'android' | 'browser'

  /** Calls the Android host; rejects when the host doesn't know the method or fails. Use the wrappers of `device.ts`. */
  callDevice(method: DeviceMethod, args?: Record<string, unknown>): Promise<unknown>
  /** A share that arrives while the application runs. */
  onSharedText(listener: (share: unknown) => void): Unsubscribe

  /** What must outlast the process at once. `preferences.ts` opens it before the start. */
  openStorage(): Promise<TextStorage>

  packageInfo(): Promise<PackageInfo>
  buildInfo(): Promise<BuildInfo>

  /** The preferred languages of the device, the first first. */
  languages(): readonly string[]

  isForeground(): boolean
  onForegroundChange(listener: (foreground: boolean) => void): Unsubscribe

  /** The link that the application was started with. */
  launchLink(): Promise<string | undefined>
  onLink(listener: (link: string) => void): Unsubscribe

  /** The back button or gesture of the system. It leaves the application when nobody listens, or the listener says false. */
  onBackButton(listener: () => boolean): Unsubscribe

  /** The application stands upright unless this allows it to turn with the phone. Rejects where a page can't decide it. */
  allowLandscape(isAllowed: boolean): Promise<void>

  /** The original bytes: nothing is re-encoded, EXIF stays. An empty list when the user picked nothing. */
  pickPictures(options: PictureOptions): Promise<PickedPicture[]>

  readonly push: PushMessaging

  /**
   * Lets the user choose one of the phone's Google accounts and gives its identity token, made for this OAuth client.
   * Rejects with a `GoogleAccountError`.
   */
  pickGoogleAccount(clientId: string): Promise<string>
  /** After signing out: the next time the user is asked again which account to take. */
  forgetGoogleAccount(): Promise<void>

  /** Opens an address outside the application; false when nothing could open it. */
  openExternally(address: string): Promise<boolean>
  copyText(text: string): Promise<void>
  /** The text on the clipboard, empty when there is none. */
  copiedText(): Promise<string>

  /**
   * The text in a picture, in Latin letters; the picture is read upright, as its EXIF tells. Rejects where the phone
   * has no text recognition, and when that fails.
   */
  recogniseText(picture: Uint8Array<ArrayBuffer>): Promise<string>

  /** Reads a page of the store's website: a web page may not do that itself. Rejects when no answer came. */
  readStorePage(request: StorePageRequest): Promise<StorePageAnswer>
  /** Reads a picture's file from any website. Rejects when none came within 20 s, with "HTTP 404" and the like as its text. */
  readPicture(address: string): Promise<Uint8Array<ArrayBuffer>>

  /** Lets the hand feel something; nothing on a phone that can't, or whose user doesn't want it. */
  giveHaptic(haptic: Haptic): void
  /**
   * Plays a short sound of the application as the phone plays those of notifications. There is one at a time: a new one
   * cuts the last. The address is the one of an imported file, the volume lies between 0 and 100. Answers false when the
   * phone is silent, and rejects when it can't play.
   */
  playNotificationSound(address: string, volume: number): Promise<boolean>
}

export type Haptic = 'selectionClick' | 'lightImpact' | 'heavyImpact'

export type Unsubscribe = () => void

/** Push messages, and the notifications that the application itself shows for them. */
export interface PushMessaging {
  requestPermission(): Promise<void>
  /** What the backend sends messages to; none where the phone can't receive any. */
  token(): Promise<string | undefined>
  onToken(listener: (token: string) => void): Unsubscribe
  /** A message that arrives while the application is in the foreground; the phone itself shows all others. */
  onMessage(listener: (message: PushMessage) => void): Unsubscribe
  /** The user tapped a message that the phone had shown. */
  onOpened(listener: (message: PushMessage) => void): Unsubscribe
  /** The tapped message that started the application. */
  launchMessage(): Promise<PushMessage | undefined>

  createChannel(channel: NotificationChannel): Promise<void>
  deleteChannel(id: string): Promise<void>
  /** Shows a notification without a sound; it goes when it is tapped. */
  show(notification: LocalNotification): Promise<void>
  /** Gives the payload of the notification that the user tapped. */
  onTap(listener: (payload: string) => void): Unsubscribe
}

export interface PushMessage {
  title?: string
  body?: string
  data: Record<string, unknown>
}

export interface NotificationChannel {
  id: string
  name: string
  description: string
}

export interface LocalNotification {
  id: number
  channel: Pick<NotificationChannel, 'id' | 'name'>
  title: string
  body: string
  payload: string
}

export type DeviceMethod =
  | 'uninstallApp' | 'openAppDetails' | 'openPlayStore' | 'launchApp' | 'isInstalled' | 'installedVersion'
  | 'installedApp' | 'takeSharedText' | 'saveImage' | 'phoneSoundOn' | 'openChrome' | 'cronetInstall' | 'androidId'

export interface PackageInfo {
  appName: string
  packageName: string
  version: string
  buildNumber: string
}

export interface BuildInfo {
  fingerprint: string
  model: string
  product: string
  hardware: string
  brand: string
  device: string
  manufacturer: string
  release: string
  /** The number that Android's interface for applications has in this release. */
  sdkLevel: number
  isPhysicalDevice: boolean
}

export interface PictureOptions {
  source: 'gallery' | 'camera'
  multiple?: boolean
  /** Called as soon as something is chosen: reading many or distant files takes a while. */
  onChosen?: () => void
}

export interface PickedPicture {
  name: string
  bytes: Uint8Array<ArrayBuffer>
}
