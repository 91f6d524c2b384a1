import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openPreferences, type Preferences } from '../platform/preferences.ts'
import { currentAnonKey, refreshAnonKeyFromRemote, resolveAnonKey } from './anonKey.ts'
import { builtInAnonKey } from './config.ts'

vi.mock('./config.ts', async (original) => ({
  ...(await original<typeof import('./config.ts')>()), builtInAnonKey: 'built.in.key',
}))

const encode = (text: string) => btoa(text).replace(/=+$/, '').replace(/\+/g, '-').replace(/\//g, '_')
const keyOf = (payload: object) => `head.${encode(JSON.stringify(payload))}.signature`
const good = keyOf({ role: 'anon', ref: '~~~???' })
const now = Date.now()
const inSeconds = (seconds: number) => Math.floor(now / 1000) + seconds

let preferences: Preferences
beforeEach(async () => {
  localStorage.clear()
  preferences = await openPreferences()
  vi.spyOn(console, 'debug').mockImplementation(() => undefined)
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it.each([
  ['nothing', undefined, false],
  ['a key without an end', good, true],
  ['a key that still holds', keyOf({ role: 'anon', exp: inSeconds(60) }), true],
  ['a key that ran out', keyOf({ role: 'anon', exp: inSeconds(-2) }), false],
  ['a key of another role', keyOf({ role: 'service_role' }), false],
  ['a key with a part too many', `${good}.more`, false],
  ['no JSON', `head.${encode('anon')}.signature`, false],
  ['a list', `head.${encode('["anon"]')}.signature`, false],
  ['another type', 5, false],
])('starts with %s on the phone', async (_name, stored, isTaken) => {
  if (stored !== undefined) await preferences.set('anon_key_remote', stored)
  expect(resolveAnonKey(preferences)).toBe(isTaken ? stored : builtInAnonKey)
  expect(currentAnonKey()).toBe(isTaken ? stored : builtInAnonKey)
})

describe('the remote file', () => {
  const old = 'kept from before'
  const hour = 3_600_000
  it.each<[string, number | undefined, () => Response, { asked: boolean; checked: boolean; key: string | undefined }]>([
    ['brings a new key', undefined, () => Response.json({ anon_key: good }), { asked: true, checked: true, key: good }],
    ['is asked again after an hour', hour, () => Response.json({ anon_key: good }), { asked: true, checked: true, key: good }],
    ['is left alone before', hour - 60_000, () => Response.json({}), { asked: false, checked: false, key: old }],
    ['names the built-in key', undefined, () => Response.json({ anon_key: builtInAnonKey }), { asked: true, checked: true, key: undefined }],
    ['names a bad key', undefined, () => Response.json({ anon_key: 'bad' }), { asked: true, checked: true, key: undefined }],
    ['is a list', undefined, () => Response.json([]), { asked: true, checked: true, key: undefined }],
    ['is missing', undefined, () => new Response('{}', { status: 404 }), { asked: true, checked: false, key: old }],
    ['is no JSON', undefined, () => new Response('<html>'), { asked: true, checked: false, key: old }],
    ['is out of reach', undefined, () => { throw new TypeError('offline') }, { asked: true, checked: false, key: old }],
  ])('%s', async (_name, checkedAgo, respond, { asked, checked, key }) => {
    const fetch = vi.fn(async () => respond())
    vi.stubGlobal('fetch', fetch)
    vi.spyOn(Date, 'now').mockReturnValue(now)
    await preferences.set('anon_key_remote', old)
    if (checkedAgo !== undefined) await preferences.set('anon_key_checked_at', now - checkedAgo)
    const running = resolveAnonKey(preferences)

    await refreshAnonKeyFromRemote(preferences)
    expect(fetch).toHaveBeenCalledTimes(asked ? 1 : 0)
    expect(preferences.get('anon_key_checked_at') === now).toBe(checked)
    expect(preferences.get('anon_key_remote')).toBe(key)
    expect(currentAnonKey()).toBe(running)
  })
})
