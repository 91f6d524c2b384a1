import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { FormatError, NetworkError } from '../core/backendErrors.ts'
import type { JsonObject } from '../core/json.ts'
import { keptAnswers, openPreferences, type Preferences } from '../platform/preferences.ts'
import { type CacheOrigin, clearDiskCache } from './diskCache.ts'
import { perUserState } from './perUserState.ts'
import { refreshAllSections, refreshSections } from './refresh.ts'
import { createScope, type Scope } from './scope.ts'
import { signedInUser } from './session.ts'
import { source, sourceFamily } from './source.ts'

const anna = { userId: 'anna', isAnonymous: false }
const ben = { userId: 'ben', isAnonymous: false }

let scope: Scope
let preferences: Preferences
const fetchAnswer = vi.fn<() => Promise<JsonObject>>()

/** What the backend said and where that came from: a text, or a failure of the reader. */
const read = (answer: JsonObject, origin: CacheOrigin | undefined) => {
  if (typeof answer.name !== 'string') throw new FormatError('name')
  return `${answer.name} ${origin ? (origin.offline ? 'offline' : 'first') : 'fresh'}`
}
const status = source<string>({ name: 'status', lifetime: 'scope', fetchAnswer, diskCache: { name: 'status', read } })

/** Every value that a view gets to see, in order. */
function watch() {
  const seen: unknown[] = []
  const look = () => {
    const { data, error, isLoading } = scope.get(status)
    const now = isLoading ? 'loading' : data ?? error
    if (seen.at(-1) !== now) seen.push(now)
  }
  scope.store.sub(status, look)
  look()
  return seen
}
const settled = () => vi.waitFor(() => expect(scope.get(status).isFetching).toBe(false))

beforeEach(async () => {
  localStorage.clear()
  preferences = await openPreferences()
  await clearDiskCache()
  signedInUser.set(anna)
  fetchAnswer.mockReset().mockResolvedValue({ name: 'new' })
  scope = createScope()
})
afterEach(() => {
  scope.close()
  vi.restoreAllMocks()
})

describe('a source that is kept on the disk', () => {
  const hour = 3_600_000
  const keep = (entry: object) => preferences.set('disk_cache.status', { sig: 'anna|false', at: Date.now() - hour, v: { name: 'old' }, ...entry })

  it.each<[string, object, unknown[]]>([
    ['shows the kept answer first', {}, ['old first', 'new fresh']],
    ['ignores one of another user', { sig: 'ben|false' }, ['loading', 'new fresh']],
    ['ignores one that is too old', { at: Date.now() - 73 * hour }, ['loading', 'new fresh']],
    ['ignores one from the future', { at: Date.now() + hour }, ['loading', 'new fresh']],
    ['ignores one that can not be read', { v: { name: 5 } }, ['loading', 'new fresh']],
  ])('%s', async (_name, entry, expected) => {
    await keep(entry)
    const seen = watch()
    await settled()
    expect(seen).toEqual(expected)
    expect(fetchAnswer).toHaveBeenCalledTimes(1)
  })

  it('falls back to it when the network is lost, and only then', async () => {
    const seen = watch()
    await settled()
    fetchAnswer.mockRejectedValue(new NetworkError('offline'))
    void scope.refresh(status)
    await vi.waitFor(() => expect(seen).toEqual(['loading', 'new fresh', 'new offline']))
    const broken = new FormatError('broken')
    fetchAnswer.mockRejectedValue(broken)
    void scope.refresh(status)
    await vi.waitFor(() => expect(scope.get(status)).toMatchObject({ data: 'new offline', error: broken }))
  })

  it('writes an unchanged answer once, and a failed write again', async () => {
    const write = vi.spyOn(keptAnswers, 'set').mockRejectedValueOnce(new Error('full'))
    watch()
    await settled()
    for (const _ of [1, 2]) await scope.refresh(status)
    expect(write).toHaveBeenCalledTimes(2)
    expect(preferences.get('disk_cache.status')).toMatchObject({ sig: 'anna|false', v: { name: 'new' } })
  })
})

it('nothing of one user is shown to the next, and state of the page starts anew with everybody who signs in', async () => {
  const tab = perUserState(0)
  scope.set(tab, 4)
  const seen = watch()
  await settled()
  let answer: (value: JsonObject) => void = () => undefined
  fetchAnswer.mockReturnValueOnce(new Promise((resolve) => { answer = resolve }))
  signedInUser.set(ben)
  expect(seen).toEqual(['loading', 'new fresh', 'loading'])
  expect(scope.get(tab)).toBe(0)
  // An answer for somebody who has left meanwhile is neither shown nor kept.
  signedInUser.set(undefined)
  answer({ name: 'of ben' })
  await settled()
  expect(seen).not.toContain('of ben fresh')
  expect(preferences.get('disk_cache.status')).toMatchObject({ sig: 'guest', v: { name: 'new' } })
  scope.set(tab, 3)
  signedInUser.set(anna)
  expect(scope.get(tab)).toBe(0)
})

it('an action refreshes what shows its sections and its app, and the own apps when it is one of them', async () => {
  const fetched: string[] = []
  const make = (name: string, options: object = {}) =>
    source({ name, ...options, fetch: () => { fetched.push(name); return ['own'] } })
  const detail = sourceFamily((appId: string) => ({ name: 'detail', appId, fetch: () => fetched.push(`detail ${appId}`) }))
  const myApps = make('my apps', { sections: ['myApps'], ownsApp: (apps: string[], id: string) => apps.includes(id) })
  const sources = [make('today', { sections: ['today'] }), make('reports', { sections: ['reports'] }), make('favorites', { sections: ['everything'] }), make('loose'), detail('own'), detail('other')]
  for (const each of sources) scope.store.sub(each, () => undefined)
  await vi.waitFor(() => expect(scope.queryClient.isFetching()).toBe(0))
  const after = async (act: () => unknown) => {
    fetched.length = 0
    act()
    await new Promise((resolve) => { setTimeout(resolve, 5) })
    return fetched.toSorted()
  }

  expect(await after(() => refreshSections(scope, ['reports'], 'own'))).toEqual(['detail own', 'reports'])
  expect(await after(() => scope.store.sub(myApps, () => undefined))).toEqual(['my apps'])
  expect(await after(() => refreshSections(scope, ['reports'], 'own'))).toEqual(['detail own', 'my apps', 'reports'])
  expect(await after(() => refreshSections(scope, ['today'], 'other'))).toEqual(['detail other', 'today'])
  expect(await after(() => refreshSections(scope, []))).toEqual([])
  expect(await after(() => refreshAllSections(scope))).toEqual(['favorites', 'my apps', 'reports', 'today'])
})

it('a source that nobody watches any more is forgotten, and fetched and refreshed anew for the next view', async () => {
  const fetch = vi.fn(async () => fetch.mock.calls.length)
  const visits = source<number>({ name: 'visits', sections: ['reports'], fetch })
  const visit = () => scope.store.sub(visits, () => undefined)

  const leave = visit()
  await vi.waitFor(() => expect(scope.get(visits).data).toBe(1))
  leave()
  await vi.waitFor(() => expect(scope.queryClient.getQueryCache().getAll()).toEqual([]))

  visit()
  await vi.waitFor(() => expect(scope.get(visits).data).toBe(2))
  refreshSections(scope, ['reports'])
  await vi.waitFor(() => expect(scope.get(visits).data).toBe(3))
})
