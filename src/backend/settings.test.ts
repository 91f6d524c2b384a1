import { beforeEach, expect, it } from 'vitest'
import { openPreferences, type Preferences } from '../platform/preferences.ts'
import { createScope } from './scope.ts'
import { type AppSettings, appSettingsProvider, defaultAppSettings, loadAppSettings, setAppLocale, setUiToggle } from './settings.ts'

let preferences: Preferences
beforeEach(async () => {
  localStorage.clear()
  preferences = await openPreferences()
})

it.each<[Record<string, unknown>, Partial<AppSettings>]>([
  [{}, {}],
  [{ theme_mode: 'dark', locale: 'vi' }, { themeMode: 'dark', locale: 'vi' }],
  [{ theme_mode: 'dim', locale: '' }, {}],
  [{ notification_volume: 150 }, { notificationVolume: 100 }],
  [{ notification_volume: -5 }, { notificationVolume: 0 }],
  [{ notification_sound: false }, { notificationVolume: 0 }],
  [{ notification_sound: false, notification_volume: 30 }, { notificationVolume: 30 }],
  [{ notification_sound_off: 'app,foo,group' }, { mutedCategories: new Set(['app', 'group']) }],
  [{ ui_toggles: ['bugButton:0', 'nosuch:1', 'staffChip', 'testerDevice:1'] },
    { uiToggles: { bugButton: false, staffChip: false, testerDevice: true } }],
  // One value of the wrong type, and nothing of the rest is trusted.
  [{ theme_mode: 'dark', reports_pending_first: 'true' }, {}],
  [{ theme_mode: 'dark', ui_toggles: 'bugButton:0' }, {}],
])('%j is loaded as %j', async (stored, expected) => {
  for (const [key, value] of Object.entries(stored)) await preferences.set(key, value)
  expect(await loadAppSettings()).toEqual({ ...defaultAppSettings, ...expected })
})

it('remembers what is changed, and writes nothing when it is not', async () => {
  const scope = createScope()
  setUiToggle(scope, 'bugButton', true)
  expect(preferences.get('ui_toggles')).toBeUndefined()
  setUiToggle(scope, 'bugButton', false)
  setUiToggle(scope, 'testerDevice', true)
  setAppLocale(scope, 'en')
  expect(preferences.get('ui_toggles')).toEqual(['bugButton:0', 'testerDevice:1'])
  expect(await loadAppSettings()).toEqual(scope.get(appSettingsProvider))
  setAppLocale(scope, undefined)
  expect(preferences.get('locale')).toBe('')
  scope.close()
})
