import { version } from '../../../package.json'
import { observable } from '../../core/observable.ts'
import type { DeviceMethod, Phone } from '../phone.ts'
import { pickPictureFiles } from '../pickFiles.ts'
import { androidId, findPackage, isSoundOn, screen, type Screen } from './simulator/state.ts'

/**
 * A browser in the place of a phone: what only a phone has (packages, a store, a gallery with
 * screenshots) is simulated, everything else is the browser's own.
 */
const isInFront = () => screen.get().kind === 'application' && document.visibilityState === 'visible'
const foreground = observable(isInFront())
const followForeground = () => foreground.set(isInFront())
screen.subscribe(followForeground)
document.addEventListener('visibilitychange', followForeground)

function open(next: Screen): true {
  screen.set(next)
  return true
}

const deviceMethods: Record<DeviceMethod, (packageName: string, args: Record<string, unknown>) => unknown> = {
  isInstalled: (packageName) => findPackage(packageName) !== undefined,
  installedVersion: findPackage,
  installedApp: () => undefined,
  launchApp: (packageName) => findPackage(packageName) !== undefined && open({ kind: 'app', packageName }),
  uninstallApp: (packageName) => findPackage(packageName) !== undefined && open({ kind: 'uninstall', packageName }),
  openAppDetails: (packageName) => findPackage(packageName) !== undefined && open({ kind: 'settings', packageName }),
  openPlayStore: (packageName) => open({ kind: 'store', packageName }),
  openChrome: () => false,
  saveImage: () => false,
  phoneSoundOn: isSoundOn,
  cronetInstall: () => false,
  androidId,
  takeSharedText: () => undefined,
}

export const phone: Phone = {
  platform: 'browser',

  callDevice: async (method, args = {}) => deviceMethods[method](String(args.package ?? ''), args),
  onSharedText: () => () => {},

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
    isPhysicalDevice: true,
  }),
  languages: () => navigator.languages,

  isForeground: foreground.get,
  onForegroundChange: foreground.subscribe,

  launchLink: async () => undefined,
  onLink: () => () => {},
  onBackButton: () => () => {},

  pickPictures: pickPictureFiles,
  openExternally: async (address) => {
    const opened = window.open(address, '_blank')
    if (opened) opened.opener = null
    return opened !== null
  },
  copyText: (text) => navigator.clipboard.writeText(text),
}
