import { phone } from '#phone'
import { logFailure } from '../core/backendErrors.ts'
import { isObject, readJsonNumAsInt } from '../core/json.ts'
import { storeDetailsUrl } from '../core/storePage.ts'
import { parseUrl } from '../core/url.ts'
import type { DeviceMethod } from './phone.ts'

/**
 * The questions and requests to the Android host. None of them fails: a failure is logged and
 * answered with what is safest for the caller.
 */
export interface InstalledAppVersion {
  versionName: string | undefined
  versionCode: number | undefined
  /** When this phone last installed or updated the package. */
  lastUpdateTime: Date | undefined
}

export interface InstalledAppInfo {
  label: string
  /** The launcher icon, a PNG picture. */
  icon: Uint8Array<ArrayBuffer>
}

const storeWebHost = (import.meta.env.VITE_STORE_HOST as string | undefined) ?? 'play.google.com'

/** The store's public page of a package. */
export const playDetailsUrl = (packageName: string): string => storeDetailsUrl(storeWebHost, packageName)

async function ask(method: DeviceMethod, args?: Record<string, unknown>, operation: string = method): Promise<unknown> {
  try {
    return (await phone.callDevice(method, args)) ?? undefined
  } catch (error) {
    logFailure(operation, error)
    return undefined
  }
}

/** A request about one package that the host either carries out or not. */
const request = async (method: DeviceMethod, packageName: string): Promise<boolean> =>
  packageName !== '' && (await ask(method, { package: packageName })) === true

/** undefined: the phone can't tell. */
export async function isPackageInstalled(packageName: string): Promise<boolean | undefined> {
  if (packageName === '') return undefined
  const answer = await ask('isInstalled', { package: packageName })
  return typeof answer === 'boolean' ? answer : undefined
}

export async function readInstalledVersion(packageName: string): Promise<InstalledAppVersion | undefined> {
  if (packageName === '') return undefined
  const answer = await ask('installedVersion', { package: packageName })
  if (!isObject(answer)) return undefined
  const { versionName, versionCode } = answer
  const updatedAt = readJsonNumAsInt(answer.lastUpdateTime)
  return {
    versionName: typeof versionName === 'string' ? versionName.trim() : undefined,
    versionCode: typeof versionCode === 'number' ? Math.trunc(versionCode) : undefined,
    lastUpdateTime: updatedAt > 0 ? new Date(updatedAt) : undefined,
  }
}

export async function lookupInstalledApp(packageName: string): Promise<InstalledAppInfo | undefined> {
  const answer = await ask('installedApp', { package: packageName }, 'InstalledAppLookup')
  if (!isObject(answer) || typeof answer.label !== 'string') return undefined
  const label = answer.label.trim()
  const icon = answer.icon
  return label !== '' && icon instanceof Uint8Array && icon.length > 0
    ? { label, icon: new Uint8Array(icon) }
    : undefined
}

export const launchInstalledApp = (packageName: string): Promise<boolean> => request('launchApp', packageName)

/** Opens the system's uninstall screen; true says that it opened, not that anything was removed. */
export const requestUninstallApp = (packageName: string): Promise<boolean> => request('uninstallApp', packageName)

/** The app's page in the system's settings. */
export const openAppDetailsPage = (packageName: string): Promise<boolean> => request('openAppDetails', packageName)

/** The store on this package: by the host, else by a store link, else by the store's web page. */
export async function openPlayStore(packageName: string): Promise<boolean> {
  if (packageName === '') return false
  return (await request('openPlayStore', packageName))
    || (await openExternalLink(`market://details?id=${encodeURIComponent(packageName)}`))
    || openExternalLink(playDetailsUrl(packageName))
}

export const requestOpenChrome = async (): Promise<boolean> => (await ask('openChrome')) === true

/** The bytes are those of a picture's file, such as a PNG; the name is its file name. */
export const saveImageToGallery = async (bytes: Uint8Array<ArrayBuffer>, name: string): Promise<boolean> =>
  (await ask('saveImage', { bytes, name })) === true

/** A phone that doesn't answer counts as one that plays sounds. */
export const isPhoneSoundOn = async (): Promise<boolean> => (await ask('phoneSoundOn')) !== false

export async function readAndroidId(): Promise<string | undefined> {
  const id = await ask('androidId', undefined, 'DeviceInfoService')
  return typeof id === 'string' && id !== '' ? id : undefined
}

/** The share that opened the application: given once, by a phone that has one. */
export const takeSharedText = (): Promise<unknown> => ask('takeSharedText', undefined, 'share intent initial')

const openableProtocols = new Set(['https:', 'http:', 'market:'])

/** Members write links; only these kinds may leave the application, never one that runs something. */
export const isOpenableLink = (link: string): boolean => openableProtocols.has(parseUrl(link.trim())?.protocol ?? '')

/** False when the link isn't one that may be opened, or when nothing could open it. */
export async function openExternalLink(link: string): Promise<boolean> {
  if (!isOpenableLink(link)) return false
  try {
    return await phone.openExternally(link.trim())
  } catch (error) {
    logFailure('openExternally', error)
    return false
  }
}
