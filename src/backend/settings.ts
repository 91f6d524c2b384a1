import { atom } from 'jotai'
import { FormatError } from '../core/backendErrors.ts'
import { isUiToggleOn, type NotificationCategory, notificationCategories, notificationKinds, type UiToggle, uiToggles } from '../core/kinds.ts'
import { openPreferences, openedPreferences, type Preferences } from '../platform/preferences.ts'
import type { Scope } from './scope.ts'

export type ThemeMode = 'system' | 'light' | 'dark'
export type Language = 'vi' | 'en'

/** What the user chooses on this device and nowhere else. */
export interface AppSettings {
  readonly themeMode: ThemeMode
  /** None follows the device. */
  readonly locale: Language | undefined
  /** 0 to 100. */
  readonly notificationVolume: number
  readonly mutedCategories: ReadonlySet<NotificationCategory>
  readonly missionOpenFilter: string | undefined
  readonly missionOpenFilterForward: boolean
  readonly missionDotsTapDays: readonly string[]
  readonly reportsPendingFirst: boolean
  /** Only the switches that the user has changed. */
  readonly uiToggles: Readonly<Partial<Record<UiToggle, boolean>>>
}

export const defaultAppSettings: AppSettings = {
  themeMode: 'system',
  locale: undefined,
  notificationVolume: 100,
  mutedCategories: new Set(),
  missionOpenFilter: undefined,
  missionOpenFilterForward: false,
  missionDotsTapDays: [],
  reportsPendingFirst: false,
  uiToggles: {},
}

export const appSettingsProvider = atom<AppSettings>(defaultAppSettings)

/** A preference of the wrong type gives the default record as a whole. */
export async function loadAppSettings(): Promise<AppSettings> {
  try {
    return readSettings(await openPreferences())
  } catch {
    return defaultAppSettings
  }
}

function readSettings(preferences: Preferences): AppSettings {
  const read = <T>(key: string, isRight: (value: unknown) => value is T, fallback: T): T => {
    const value = preferences.get(key)
    if (value === undefined) return fallback
    if (!isRight(value)) throw new FormatError(`${key}: wrong type`)
    return value
  }
  const themeMode = read('theme_mode', isText, 'system')
  const locale = read('locale', isText, '')
  const volume = read('notification_volume', isNumber, read('notification_sound', isFlag, true) ? 100 : 0)
  return {
    themeMode: themeMode === 'light' || themeMode === 'dark' ? themeMode : 'system',
    locale: locale === 'vi' || locale === 'en' ? locale : undefined,
    notificationVolume: clampVolume(volume),
    mutedCategories: new Set(read('notification_sound_off', isText, '').split(',').filter(isNotificationCategory)),
    missionOpenFilter: read<string | undefined>('mission_open_filter', isText, undefined),
    missionOpenFilterForward: read('mission_open_filter_forward', isFlag, false),
    missionDotsTapDays: read('mission_dots_tap_days', isTextList, []),
    reportsPendingFirst: read('reports_pending_first', isFlag, false),
    uiToggles: readToggles(read('ui_toggles', isTextList, [])),
  }
}

const readToggles = (entries: readonly string[]): AppSettings['uiToggles'] =>
  Object.fromEntries(entries.flatMap((entry) => {
    const name = uiToggles.find((toggle) => toggle === entry.split(':')[0])
    return name ? [[name, entry.endsWith(':1')]] : []
  }))

const isText = (value: unknown): value is string => typeof value === 'string'
const isNumber = (value: unknown): value is number => Number.isInteger(value)
const isFlag = (value: unknown): value is boolean => typeof value === 'boolean'
const isTextList = (value: unknown): value is string[] => Array.isArray(value) && value.every(isText)
const isNotificationCategory = (name: string): name is NotificationCategory =>
  notificationCategories.includes(name as NotificationCategory)

const clampVolume = (volume: number): number => Math.min(100, Math.max(0, volume))

/** Settings show at once; a write that fails only means that the old value returns at the next start. */
export function writePreference(key: string, value: unknown): void {
  openedPreferences().set(key, value).catch(() => undefined)
}

/** Changes what the views see at once, then remembers it. */
export function changeAppSettings(scope: Scope, changes: Partial<AppSettings>, key: string, value: unknown): void {
  scope.set(appSettingsProvider, { ...scope.get(appSettingsProvider), ...changes })
  writePreference(key, value)
}

export const setThemeMode = (scope: Scope, themeMode: ThemeMode): void =>
  changeAppSettings(scope, { themeMode }, 'theme_mode', themeMode)

/** None follows the device's language. */
export const setAppLocale = (scope: Scope, locale: Language | undefined): void =>
  changeAppSettings(scope, { locale }, 'locale', locale ?? '')

export function setUiToggle(scope: Scope, toggle: UiToggle, isOn: boolean): void {
  const settings = scope.get(appSettingsProvider)
  if (isUiToggleOn(settings, toggle) === isOn) return
  const toggles = { ...settings.uiToggles, [toggle]: isOn }
  changeAppSettings(scope, { uiToggles: toggles }, 'ui_toggles', Object.entries(toggles).map(([name, on]) => `${name}:${on ? 1 : 0}`))
}

export function setNotificationVolume(scope: Scope, volume: number): void {
  const notificationVolume = clampVolume(volume)
  if (notificationVolume === scope.get(appSettingsProvider).notificationVolume) return
  changeAppSettings(scope, { notificationVolume }, 'notification_volume', notificationVolume)
}

/** Whether new rows of a category ring on this phone. */
export function setCategorySoundMuted(scope: Scope, category: NotificationCategory, isOn: boolean): void {
  const { mutedCategories: muted } = scope.get(appSettingsProvider)
  if (muted.has(category) !== isOn) return
  const mutedCategories = new Set(isOn ? [...muted].filter((other) => other !== category) : [...muted, category])
  changeAppSettings(scope, { mutedCategories }, 'notification_sound_off', [...mutedCategories].join(','))
  writePreference('notification_sound_off_kinds', [...mutedCategories].flatMap((name) => notificationKinds[name]).join(','))
}
