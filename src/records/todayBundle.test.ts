import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { callProcedure } from '../backend/client.ts'
import { clearDiskCache } from '../backend/diskCache.ts'
import { createScope, type Scope } from '../backend/scope.ts'
import { type SignedInUser, signedInUser } from '../backend/session.ts'
import { BackendError } from '../core/backendErrors.ts'
import { openPreferences } from '../platform/preferences.ts'
import { cleanupBadgeProvider } from './cleanupBadge.ts'
import { todayBundleProvider } from './todayBundle.ts'

vi.mock('../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../backend/client.ts')>()), callProcedure: vi.fn(),
}))

const member = { userId: 'u1', isAnonymous: false }
const notes = { id: 'a', h: '1', name: 'Notes', owner_name: 'An' }

/** What the backend answers, by procedure; it knows no others. */
let answers: Record<string, object>
let asked: [string, unknown][]
let scope: Scope
const open = async (user: SignedInUser | undefined) => {
  signedInUser.set(user)
  scope = createScope()
  asked = []
  return scope.fetch(todayBundleProvider)
}

beforeEach(async () => {
  localStorage.clear()
  await openPreferences()
  await clearDiskCache()
  vi.spyOn(console, 'debug').mockImplementation(() => undefined)
  vi.mocked(callProcedure).mockImplementation(async (name, parameters) => {
    asked.push([name, parameters])
    const answer = answers[name]
    if (answer) return typeof answer === 'function' ? answer(parameters) : structuredClone(answer)
    throw new BackendError({ message: name, code: 'PGRST202' })
  })
})
afterEach(() => {
  scope.close()
  signedInUser.set(undefined)
  vi.restoreAllMocks()
})

it('asks only for what the phone does not hold, also after a restart', async () => {
  answers = { today_bundle_lite: { today_apps: [notes] } }
  await open(member)
  expect(asked).toEqual([['today_bundle_lite', { p_have: [] }]])
  scope.close()

  answers = { today_bundle_lite: { today_apps: [{ id: 'a', h: '1', owner_name: 'Binh' }] } }
  expect((await open(member)).todayApps).toMatchObject([{ name: 'Notes', ownerName: 'Binh' }])
  expect(asked).toEqual([['today_bundle_lite', { p_have: ['1'] }]])
  scope.close()

  // What can't be completed is asked for in full.
  answers = { today_bundle_lite: ({ p_have: have }: { p_have: string[] }) =>
    ({ today_apps: [have.length > 0 ? { id: 'a', h: '2' } : { ...notes, h: '2', name: 'Notes 2' }] }) }
  expect((await open(member)).todayApps).toMatchObject([{ name: 'Notes 2' }])
  expect(asked.map(([, parameters]) => parameters)).toEqual([{ p_have: ['1'] }, { p_have: [] }])
  scope.close()

  await open({ userId: 'u2', isAnonymous: false })
  expect(asked).toEqual([['today_bundle_lite', { p_have: [] }]])
})

it.each<[string, SignedInUser | undefined, string[]]>([
  ['member', member, ['today_apps', 'production_apps', 'my_today_progress', 'cleanup_apps']],
  ['guest', { userId: 'g', isAnonymous: true }, ['today_apps', 'production_apps', 'my_today_progress']],
  ['visitor', undefined, ['today_apps', 'production_apps']],
])('an older backend is asked for the whole bundle, and for its parts when it lacks that too: %s', async (_name, user, parts) => {
  answers = { today_bundle: { today_apps: [notes] } }
  expect((await open(user)).todayApps).toHaveLength(1)
  expect(asked.map(([name]) => name)).toEqual(['today_bundle_lite', 'today_bundle'])
  scope.close()
  await clearDiskCache()

  answers = { today_apps: [notes], my_today_progress: {}, cleanup_apps: { items: [] } }
  const bundle = await open(user)
  expect(bundle).toMatchObject({ todayApps: [{ id: 'a' }], productionApps: [], origin: undefined })
  expect([bundle.progress !== undefined, bundle.cleanup !== undefined]).toEqual([parts.length > 2, parts.length > 3])
  expect(asked.map(([name]) => name)).toEqual(['today_bundle_lite', 'today_bundle', ...parts])
})

it('counts the apps of others that are to be removed, first those still on the phone', async () => {
  const installed = new Map<unknown, boolean | undefined>([['here', true], ['unknown', undefined], ['gone', false]])
  vi.spyOn(phone, 'callDevice').mockImplementation(async (_method, args) => installed.get(args?.package))
  const row = (name: string, fields: object = {}) => ({ id: name, package_name: name, installed_by_me: true, ...fields })
  const items = [row('here'), row('unknown'), row('gone'), row('mine', { is_owner: true }), row('never', { installed_by_me: false })]
  answers = { today_bundle_lite: { cleanup: { items } } }
  await open(member)
  scope.store.sub(cleanupBadgeProvider, () => undefined)
  await vi.waitFor(() => expect(scope.get(cleanupBadgeProvider)).toEqual({ count: 2, stillInstalled: true }))

  answers = { today_bundle_lite: { cleanup: { items: [row('gone')] } } }
  void scope.refresh(todayBundleProvider)
  await vi.waitFor(() => expect(scope.get(cleanupBadgeProvider)).toEqual({ count: 1, stillInstalled: false }))
})
