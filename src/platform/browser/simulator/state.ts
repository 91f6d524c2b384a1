import { isObject } from '../../../core/json.ts'
import { observable } from '../../../core/observable.ts'

/**
 * The simulated phone: what is installed on it and what fills its screen. It works without any
 * view, so tests and journeys can ask it the same questions as the application does.
 */
export interface InstalledPackage {
  packageName: string
  label: string
  versionName: string
  versionCode: number
  lastUpdateTime: number
}

/** What is in front of the user. The application is in the foreground only when nothing else is. */
export type Screen =
  | { kind: 'application' | 'home' }
  | { kind: 'store' | 'app' | 'settings' | 'uninstall'; packageName: string }

interface StoredPhone {
  androidId: string
  soundOn: boolean
  packages: Record<string, InstalledPackage>
}

const storageKey = 'simulated-phone'

const newAndroidId = (): string =>
  [...crypto.getRandomValues(new Uint8Array(8))].map((byte) => byte.toString(16).padStart(2, '0')).join('')

function readStoredPhone(): StoredPhone {
  const fresh: StoredPhone = { androidId: newAndroidId(), soundOn: true, packages: {} }
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? 'null')
    return isObject(stored) && typeof stored.androidId === 'string' ? { ...fresh, ...stored } : fresh
  } catch {
    return fresh
  }
}

const stored = observable(readStoredPhone())
export const screen = observable<Screen>({ kind: 'application' })

function update(change: Partial<StoredPhone>): void {
  stored.set({ ...stored.get(), ...change })
  save()
}

function save(): void {
  try {
    localStorage.setItem(storageKey, JSON.stringify(stored.get()))
  } catch {
    // A browser without storage has a new phone after each reload.
  }
}

save()

export const onPhoneChange = stored.subscribe
export const androidId = (): string => stored.get().androidId
export const isSoundOn = (): boolean => stored.get().soundOn
export const setSoundOn = (soundOn: boolean): void => update({ soundOn })

export const installedPackages = (): InstalledPackage[] =>
  Object.values(stored.get().packages).sort((a, b) => a.label.localeCompare(b.label))
export const findPackage = (packageName: string): InstalledPackage | undefined =>
  Object.hasOwn(stored.get().packages, packageName) ? stored.get().packages[packageName] : undefined

/** "com.example.garden_notes" shows as "Garden notes" until the store knows better. */
export function labelOf(packageName: string): string {
  const words = (packageName.split('.').at(-1) ?? packageName).replace(/[_-]+/g, ' ').trim()
  return words.charAt(0).toUpperCase() + words.slice(1)
}

export type PackageRelease = Partial<Pick<InstalledPackage, 'label' | 'versionName' | 'versionCode'>>

/** Installs or updates; without a version it is the next one. */
export function installPackage(packageName: string, release: PackageRelease = {}): InstalledPackage {
  const before = findPackage(packageName)
  const versionCode = release.versionCode ?? (before?.versionCode ?? 0) + 1
  const installed: InstalledPackage = {
    packageName,
    label: release.label ?? before?.label ?? labelOf(packageName),
    versionName: release.versionName ?? `1.${versionCode}.0`,
    versionCode,
    lastUpdateTime: Date.now(),
  }
  update({ packages: { ...stored.get().packages, [packageName]: installed } })
  return installed
}

export function uninstallPackage(packageName: string): void {
  const { [packageName]: _removed, ...packages } = stored.get().packages
  update({ packages })
}

/** A phone as it comes out of the box: another identifier, nothing installed. */
export const useAnotherPhone = (): void => update({ androidId: newAndroidId(), packages: {}, soundOn: true })
