/*
 * Lets the application run in a browser behind the same `Phone` interface as on a device. Device
 * calls are looked up in a table and mostly answered from the simulator's shared state. Opening a
 * store, settings or app screen means setting `screen` in that state, which also takes the
 * application out of the foreground. Loading the module subscribes to those changes, publishes the
 * simulator's hook on `window` and, except in tests, places the application and then loads the
 * simulator's views.
 */
import { version } from '../../../package.json'
import { whenIdle } from '../../core/concurrency.ts'
import { observable } from '../../core/observable.ts'
import { startNotificationSound } from '../audio.ts'
import type { DeviceMethod, Haptic, Phone } from '../phone.ts'
import { sniffImageMimeType } from '../pictures/sniff.ts'
import { pageStorage } from '../textStorage.ts'
import { pickGoogleAccount } from './simulator/googleAccounts.ts'
import { simulatedPhone } from './simulator/hook.ts'
import { storePageOf } from './simulator/listing.ts'
import { links, shares } from './simulator/messages.ts'
import { pickPictures } from './simulator/picker.ts'
import { placeApplication, roomForPanel, widerThanPhone } from './simulator/place.ts'
import { push } from './simulator/push.ts'
import { findPackage, launchPackage, phoneState, screen, type Screen } from './simulator/state.ts'

/**
 * A browser in the place of a phone: what only a phone has (packages, a store, a gallery with
 * screenshots) is simulated, everything else is the browser's own.
 */
const isInFront = () => screen.get().kind === 'application' && document.visibilityState === 'visible'
/**
 * Both conditions must hold, so a change of either the simulated screen or the tab's visibility
 * works the value out anew.
 */
const foreground = observable(isInFront())
const followForeground = () => foreground.set(isInFront())
screen.subscribe(followForeground)
document.addEventListener('visibilitychange', followForeground)

/**
 * Read once at loading: later changes of the address don't alter what the application was launched
 * with.
 */
const launchLink = new URLSearchParams(location.search).get('link') ?? undefined

window.simulatedPhone = simulatedPhone
if (import.meta.env.MODE !== 'test') {
  // The application comes first, as wide as it stays once the phone's own views are there.
  placeApplication(widerThanPhone.matches, roomForPanel.matches)
  // Imported only here, so the views don't hold up the application's own start.
  whenIdle(async () => (await import('./simulator/start.tsx')).showSimulatedPhone(), 2_000)
}

/** Not in every browser, and not in TypeScript's own list. */
type LockableOrientation = ScreenOrientation & { lock: (orientation: 'portrait' | 'any') => Promise<void> }

/**
 * Gives true so that a device method can return it directly as its answer.
 */
function show(next: Screen): true {
  screen.set(next)
  return true
}

/** Screens about a package that isn't installed don't open. */
const showInstalled = (kind: 'settings' | 'uninstall') => (packageName: string) =>
  findPackage(packageName) !== undefined && show({ kind, packageName })

/**
 * The record type makes the compiler ask for an entry for each device method. Entries may answer
 * plainly or with a promise, as `callDevice` is async and evens that out.
 */
const deviceMethods: Record<DeviceMethod, (packageName: string, args: Record<string, unknown>) => unknown> = {
  isInstalled: (packageName) => findPackage(packageName) !== undefined,
  installedVersion: findPackage,
  installedApp: describeInstalledApp,
  launchApp: launchPackage,
  uninstallApp: showInstalled('uninstall'),
  openAppDetails: showInstalled('settings'),
  // Unlike settings and uninstall, the store also opens for a package that isn't installed.
  openPlayStore: (packageName) => show({ kind: 'store', packageName }),
  openChrome: () => openTab('about:blank'),
  saveImage: (_packageName, { bytes, name }) => saveImage(bytes, name),
  phoneSoundOn: () => phoneState.get().soundOn,
  cronetInstall: () => false,
  androidId: () => phoneState.get().androidId,
  takeSharedText: shares.takeWaiting,
}

async function describeInstalledApp(packageName: string): Promise<unknown> {
  const app = findPackage(packageName)
  if (!app) return undefined
  const { iconFile } = await import('./simulator/capture.ts')
  return { label: app.label, icon: await iconFile(packageName, app.label) }
}

async function saveImage(bytes: unknown, name: unknown): Promise<boolean> {
  // The arguments arrive untyped from `callDevice`, so they are checked here; unfit ones give
  // false instead of an error.
  if (!(bytes instanceof Uint8Array) || typeof name !== 'string') return false
  // The type comes from the bytes, not from the name. Bytes of no recognised image type are not
  // saved.
  const type = sniffImageMimeType(bytes)
  if (type === undefined) return false
  const { addToGallery } = await import('./simulator/gallery.ts')
  const now = Date.now()
  const file = new Blob([new Uint8Array(bytes)], { type })
  await addToGallery({ name, takenAt: now, addedAt: now, note: 'Saved by Quorvel', file })
  return true
}

function openTab(address: string): boolean {
  const opened = window.open(address, '_blank')
  // Cut by hand: with the `noopener` feature `window.open` returns null, and a blocked tab would
  // look like an opened one.
  if (opened) opened.opener = null
  return opened !== null
}

/** Store links open the phone's store, as they do on a phone. */
function openExternally(address: string): boolean {
  // Text that isn't an absolute address throws here, which reaches the caller of
  // `phone.openExternally` as a rejection.
  const { protocol, pathname, searchParams } = new URL(address)
  const packageName = searchParams.get('id')
  if (packageName && (protocol === 'market:' || pathname === '/store/apps/details')) return show({ kind: 'store', packageName })
  return protocol !== 'market:' && openTab(address)
}

/** In milliseconds; a motor needs some ten of them to be felt. */
const vibrations: Record<Haptic, number> = { selectionClick: 10, lightImpact: 20, heavyImpact: 50 }

export const phone: Phone = {
  platform: 'browser',

  callDevice: async (method, args = {}) => deviceMethods[method](String(args.package ?? ''), args),
  onSharedText: shares.listen,

  // Reading the keys makes a refusal come out here, at opening, instead of at some later access.
  async openStorage() {
    // Some browsers refuse it.
    pageStorage.keys()
    return pageStorage
  },

  // The build number gives each part of the version after the first two decimal digits: 1.2.3
  // becomes (1 * 100 + 2) * 100 + 3 = 10203. Parts must stay below 100 to keep the order of
  // versions.
  packageInfo: async () => ({
    appName: 'Quorvel 12 tester',
    packageName: 'com.pelnora.quorvel12',
    version,
    buildNumber: String(version.split('.').reduce((sum, part) => sum * 100 + Number(part), 0)),
  }),
  buildInfo: async () => ({
    fingerprint: 'quorvel/browser/browser:14/release-keys',
    model: 'Browser',
    product: 'browser',
    hardware: 'browser',
    brand: 'quorvel',
    device: 'browser',
    manufacturer: 'Quorvel',
    release: '14',
    sdkLevel: 34,
    isPhysicalDevice: true,
  }),
  languages: () => navigator.languages,

  isForeground: foreground.get,
  onForegroundChange: foreground.subscribe,

  launchLink: async () => launchLink,
  onLink: links.listen,
  onBackButton: () => () => {},
  allowLandscape: async (isAllowed) => {
    // `window.` matters: plain `screen` is the simulator's state in this module.
    await (window.screen.orientation as LockableOrientation).lock(isAllowed ? 'any' : 'portrait')
  },

  pickPictures,
  push,
  pickGoogleAccount,
  forgetGoogleAccount: async () => undefined,
  openExternally: async (address) => openExternally(address),
  copyText: (text) => navigator.clipboard.writeText(text),
  copiedText: () => navigator.clipboard.readText(),

  recogniseText: async () => { throw new Error('A browser has no text recognition') },

  async readStorePage({ packageName }) {
    // The simulator picks the page by package name; the `address` that the Android phone reads
    // plays no part.
    const response = await fetch(storePageOf(packageName))
    return { status: response.status, html: await response.text() }
  },
  async readPicture(address) {
    // The time limit covers the body as well as the headers.
    const response = await fetch(address, { signal: AbortSignal.timeout(20_000) })
    if (response.status !== 200) throw new Error(`HTTP ${response.status}`)
    return new Uint8Array(await response.arrayBuffer())
  },

  // Not all browsers can vibrate; there the call does nothing.
  giveHaptic: (haptic) => void navigator.vibrate?.(vibrations[haptic]),
  async playNotificationSound(address, volume) {
    if (!phoneState.get().soundOn) return false
    // The volume comes in percent and the player takes a factor: 50 becomes 0.5.
    await startNotificationSound(address, volume / 100)
    return true
  },
}
