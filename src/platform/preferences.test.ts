import { beforeEach, expect, test, vi } from 'vitest'

beforeEach(() => {
  localStorage.clear()
  vi.resetModules()
  vi.restoreAllMocks()
})

test('values keep their types, and what others store stays apart', async () => {
  const { openPreferences, openedPreferences, sessionStore } = await import('./preferences.ts')
  const preferences = await openPreferences()
  const values = { count: 0, empty: '', off: false, list: ['a'], nothing: null }
  for (const [key, value] of Object.entries(values)) await preferences.set(key, value)
  sessionStore.setItem('sb-host-auth-token', '{"access_token":"x"}')

  for (const [key, value] of Object.entries(values)) expect(openedPreferences().get(key)).toEqual(value)
  expect(preferences.get('absent')).toBeUndefined()
  expect(preferences.keys().sort()).toEqual(Object.keys(values).sort())

  await preferences.remove('count')
  expect(preferences.get('count')).toBeUndefined()
  expect(sessionStore.getItem('sb-host-auth-token')).toBe('{"access_token":"x"}')
})

test('callers share one opening, and a failed one is tried again', async () => {
  const { openPreferences, openedPreferences } = await import('./preferences.ts')
  expect(openedPreferences).toThrow()
  const storage = vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
    throw new Error('blocked')
  })
  const failed = openPreferences()
  expect(openPreferences()).toBe(failed)
  await expect(failed).rejects.toThrow('blocked')

  storage.mockRestore()
  const opened = openPreferences()
  expect(openPreferences()).toBe(opened)
  expect(await opened).toBe(openedPreferences())
})
