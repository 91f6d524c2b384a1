import type {
  BuildInfo, DeviceMethod, LocalNotification, NotificationChannel, PackageInfo, PushMessage, Unsubscribe,
} from '../phone.ts'

/**
 * The host's plugin as Capacitor's bridge shows it. Only JSON crosses the bridge: bytes travel as
 * base64 texts, and a plugin answers with an object, so a plain answer stands under `value`.
 */
export interface QuorvelHost {
  /** The methods of the device channel `com.pelnora.quorvel12/device`. */
  callDevice(call: { method: DeviceMethod; args: Record<string, unknown> }): Promise<{ value?: unknown }>
  packageInfo(): Promise<PackageInfo>
  buildInfo(): Promise<BuildInfo>
  launchLink(): Promise<{ value?: string }>
  /** Rejects with a `GoogleAccountProblem` as the error's code. */
  pickGoogleAccount(request: { clientId: string }): Promise<{ value: string }>
  forgetGoogleAccount(): Promise<void>
  openExternally(request: { address: string }): Promise<{ value: boolean }>
  copyText(request: { text: string }): Promise<void>
  copiedText(): Promise<{ value?: string }>
  /** With the platform's recogniser for the Latin script; the picture is a file's bytes. */
  recogniseText(request: { picture: string }): Promise<{ value: string }>
  /** Puts the application into the background, as the back button does on its first page. */
  leave(): Promise<void>

  requestPushPermission(): Promise<void>
  pushToken(): Promise<{ value?: string }>
  launchMessage(): Promise<{ value?: PushMessage }>
  createChannel(channel: NotificationChannel): Promise<void>
  deleteChannel(channel: { id: string }): Promise<void>
  showNotification(notification: LocalNotification): Promise<void>

  addListener<Name extends keyof HostEvents>(name: Name, listener: (event: HostEvents[Name]) => void): unknown
}

export interface HostEvents {
  sharedText: { value: unknown }
  link: { value: string }
  foreground: { value: boolean }
  back: Record<string, never>
  pushToken: { value: string }
  pushMessage: { value: PushMessage }
  pushOpened: { value: PushMessage }
  notificationTap: { value: string }
}

/** Capacitor's own plugin for requests that the rules for web pages would forbid. */
interface NativeHttp {
  get(request: {
    url: string
    headers: Record<string, string>
    responseType: 'text'
    connectTimeout: number
    readTimeout: number
  }): Promise<{ status: number; data: unknown }>
}

interface HostPlugins {
  QuorvelHost: QuorvelHost
  CapacitorHttp: NativeHttp
}

declare global {
  interface Window {
    Capacitor?: { Plugins?: Partial<HostPlugins> }
  }
}

function plugin<Name extends keyof HostPlugins>(name: Name): HostPlugins[Name] {
  const found = window.Capacitor?.Plugins?.[name]
  if (!found) throw new Error(`The Android host has no ${name}`)
  return found as HostPlugins[Name]
}

export const host = (): QuorvelHost => plugin('QuorvelHost')
export const nativeHttp = (): NativeHttp => plugin('CapacitorHttp')

/** One subscription with the host for the process; its listeners come and go here. */
export function hostEvent<Name extends keyof HostEvents>(name: Name): (listener: (event: HostEvents[Name]) => void) => Unsubscribe {
  const listeners = new Set<(event: HostEvents[Name]) => void>()
  let isConnected = false
  return (listener) => {
    if (!isConnected) host().addListener(name, (event) => listeners.forEach((each) => each(event)))
    isConnected = true
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }
}
