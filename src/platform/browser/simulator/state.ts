import { isObject } from '../../../core/json.ts'
import { observable } from '../../../core/observable.ts'
import { randomHex } from '../../../core/randomHex.ts'

/**
 * The simulated phone: what is installed on it and what fills its screen. It works without any
 * view, so tests can ask it the same questions as the application does.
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
  | { kind: 'application' | 'home' | 'camera' | 'accounts' }
  | { kind: 'store' | 'settings' | 'uninstall'; packageName: string }
  | { kind: 'app'; packageName: string; launchedAt: number }
  | { kind: 'picker'; multiple: boolean }

interface StoredPhone {
  androidId: string
  soundOn: boolean
  packages: Record<string, InstalledPackage>
}

const storageKey = 'simulated-phone'

/** Package names, joined by commas, that a new phone comes with: those that demo members have marked as installed. */
const preinstalled = ((import.meta.env.VITE_PREINSTALLED_APPS as string | undefined) ?? '').split(',').filter(Boolean)

function newPhone(): StoredPhone {
  const packages = Object.fromEntries(preinstalled.map((name) => [name, packageAfter(undefined, name, {})]))
  return { androidId: randomHex(8), soundOn: true, packages }
}

function readStoredPhone(): StoredPhone {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? 'null')
    return isObject(stored) && typeof stored.androidId === 'string' ? { ...newPhone(), ...stored } : newPhone()
  } catch {
    return newPhone()
  }
}

export const phoneState = observable(readStoredPhone())
export const screen = observable<Screen>({ kind: 'application' })

function keep(state: StoredPhone): void {
  try {
    localStorage.setItem(storageKey, JSON.stringify(state))
  } catch {
    // A browser without storage has a new phone after each reload.
  }
}

keep(phoneState.get())
phoneState.subscribe(keep)

const change = (fields: Partial<StoredPhone>): void => phoneState.set({ ...phoneState.get(), ...fields })

export const setSoundOn = (soundOn: boolean): void => change({ soundOn })

/** A phone as it comes out of the box, with another identifier. */
export const replacePhone = (): void => phoneState.set(newPhone())

export function findPackage(packageName: string): InstalledPackage | undefined {
  const { packages } = phoneState.get()
  return Object.hasOwn(packages, packageName) ? packages[packageName] : undefined
}

/** "com.example.garden_notes" shows as "Garden notes" until the store knows better. */
export function labelOf(packageName: string): string {
  const words = (packageName.split('.').at(-1) ?? packageName).replace(/[_-]+/g, ' ').trim()
  return words.charAt(0).toUpperCase() + words.slice(1)
}

export type Release = Partial<Pick<InstalledPackage, 'label' | 'versionName' | 'versionCode'>>

/** Without a version it is the one after the installed one. */
function packageAfter(before: InstalledPackage | undefined, packageName: string, release: Release): InstalledPackage {
  const versionCode = release.versionCode ?? (before?.versionCode ?? 0) + 1
  return {
    packageName,
    label: release.label ?? before?.label ?? labelOf(packageName),
    versionName: release.versionName ?? `1.${versionCode}.0`,
    versionCode,
    lastUpdateTime: Date.now(),
  }
}

/** The package as it would be after installing or updating. */
export const releasedPackage = (packageName: string, release: Release = {}): InstalledPackage =>
  packageAfter(findPackage(packageName), packageName, release)

export const installPackage = (packageName: string, release?: Release): void =>
  change({ packages: { ...phoneState.get().packages, [packageName]: releasedPackage(packageName, release) } })

export function renamePackage(packageName: string, label: string): void {
  const app = findPackage(packageName)
  if (app && app.label !== label) change({ packages: { ...phoneState.get().packages, [packageName]: { ...app, label } } })
}

export function uninstallPackage(packageName: string): void {
  const { [packageName]: _removed, ...packages } = phoneState.get().packages
  change({ packages })
}

/** The latest launch: test pictures are taken of it, or before it. */
export const lastLaunch = observable<{ packageName: string; launchedAt: number } | undefined>(undefined)

export function launchPackage(packageName: string): boolean {
  if (!findPackage(packageName)) return false
  const launch = { packageName, launchedAt: Date.now() }
  lastLaunch.set(launch)
  screen.set({ kind: 'app', ...launch })
  return true
}

export const returnToApplication = (): void => screen.set({ kind: 'application' })
