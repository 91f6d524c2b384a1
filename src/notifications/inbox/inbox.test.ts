import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { callProcedure } from '../../backend/client.ts'
import type { RowListener } from '../../backend/insertedRows.ts'
import { createScope, type Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { source } from '../../backend/source.ts'
import { appSettingsProvider, defaultAppSettings } from '../../backend/settings.ts'
import { FormatError, NetworkError } from '../../core/backendErrors.ts'
import { openPreferences } from '../../platform/preferences.ts'
import { playNotificationSound } from '../sound/notificationSound.ts'
import { flushPendingReads, markNotificationsRead, notificationsProvider, queueNotificationsRead } from './notifications.ts'
import { pinnedNoticesProvider } from './pinnedNotices.ts'
import { startInbox } from './startInbox.ts'
import { unreadNotificationCountProvider } from './unreadCounts.ts'

const backend = vi.hoisted(() => ({ rows: [] as { id: number; kind?: string }[], listener: undefined as RowListener | undefined, failure: undefined as Error | undefined }))

/** The table as the backend answers it: the newest fifty of a range. */
function table() {
  let rows = [...backend.rows].reverse()
  const query = {
    select: () => query, order: () => query, limit: () => query,
    lt: (_: string, id: number) => { rows = rows.filter((row) => row.id < id); return query },
    gt: (_: string, id: number) => { rows = rows.filter((row) => row.id > id); return query },
    throwOnError: async () => {
      const { failure } = backend
      backend.failure = undefined
      if (failure) throw failure
      return { data: rows.slice(0, 50) }
    },
  }
  return query
}
vi.mock('../../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../../backend/client.ts')>()),
  callProcedure: vi.fn(async () => 0), backendClient: async () => ({ from: table }),
}))
vi.mock('../../backend/insertedRows.ts', () => ({
  sourcesAtRest: async () => undefined,
  followInsertedRows: (_: unknown, __: string, listener: RowListener) => {
    backend.listener = listener
    return () => undefined
  },
}))
vi.mock('../sound/notificationSound.ts', () => ({ playNotificationSound: vi.fn() }))

/** A machine that runs many tests at once may need longer than a second. */
const eventually = (check: () => void) => vi.waitFor(check, { timeout: 5_000 })

let scope: Scope
let stop: () => void
const shown = () => scope.peek(notificationsProvider)?.map(({ id }) => id)
/** Badges follow a moment later. */
const unreadIs = (count: number) => eventually(() => expect(scope.get(unreadNotificationCountProvider)).toBe(count))
const add = (...ids: number[]) => backend.rows.push(...ids.map((id) => ({ id, kind: 'gift' })))
const sentReads = () => vi.mocked(callProcedure).mock.calls.filter(([name]) => name === 'mark_notifications_read').map(([, values]) => values?.p_ids)

beforeEach(async () => {
  await openPreferences()
  vi.mocked(callProcedure).mockReset().mockResolvedValue(0)
  vi.mocked(playNotificationSound).mockClear()
  backend.rows = []
  add(1, 2, 3)
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  scope = createScope()
  scope.set(appSettingsProvider, { ...defaultAppSettings, mutedCategories: new Set(['app'] as const) })
  stop = startInbox(scope)
  await eventually(() => expect(shown()).toEqual([3, 2, 1]))
})
afterEach(() => {
  stop()
  scope.close()
})

it('takes in each new row once, with a sound unless its category is silent here', async () => {
  backend.listener?.onRow({ id: 4, kind: 'quota_penalty' })
  backend.listener?.onRow({ id: 4, kind: 'quota_penalty' })
  backend.listener?.onRow({ id: 5, kind: 'app_new' })
  backend.listener?.onRow({ kind: 'gift' })
  expect(shown()).toEqual([5, 4, 3, 2, 1])
  expect(playNotificationSound).toHaveBeenCalledTimes(1)
  await unreadIs(5)
})

it('reads anew what notices tell of, once for all of them and only where somebody looks at it', async () => {
  const reads: string[] = []
  const sources = (['group', 'cases', 'missions'] as const).map((name) =>
    source({ name, lifetime: 'scope', sections: [name], fetch: () => { reads.push(name); return name } }))
  for (const each of sources) await scope.fetch(each)
  for (const each of sources.slice(0, 2)) scope.store.sub(each, () => undefined)
  reads.length = 0
  backend.listener?.onRow({ id: 4, kind: 'group_vote_opened' })
  backend.listener?.onRow({ id: 5, kind: 'mission_accepted' })
  backend.listener?.onRow({ id: 6, kind: 'group_vote_failed' })
  await vi.waitFor(() => expect(reads).toEqual(['group']), 5_000)
  await scope.fetch(sources[2] as (typeof sources)[number])
  expect(reads).toEqual(['group', 'missions'])
})

it('catches up silently after a cut, and begins anew when too much was missed', async () => {
  add(4, 5)
  backend.listener?.onJoined?.()
  await eventually(() => expect(shown()).toEqual([5, 4, 3, 2, 1]))
  add(...Array.from({ length: 60 }, (_, index) => index + 6))
  backend.listener?.onJoined?.()
  await eventually(() => expect(shown()).toHaveLength(50))
  expect(shown()?.[0]).toBe(65)
  expect(playNotificationSound).not.toHaveBeenCalled()
  await notificationsProvider.loadMore(scope)
  expect(shown()).toHaveLength(65)
})

it('still finds what it missed when catching up fails at first, or is asked for twice', async () => {
  add(4)
  backend.failure = new NetworkError('no network')
  backend.listener?.onJoined?.()
  await new Promise((resolve) => { setTimeout(resolve, 20) })
  expect(shown()).toEqual([3, 2, 1])
  add(5)
  backend.listener?.onRow({ id: 5, kind: 'gift' })
  await eventually(() => expect(shown()).toEqual([5, 4, 3, 2, 1]))

  backend.listener?.onJoined?.()
  add(6)
  backend.listener?.onJoined?.()
  await eventually(() => expect(shown()?.[0]).toBe(6))
})

it('keeps in its place what arrives while it catches up, or is read anew', async () => {
  add(4, 5)
  const refreshed = scope.refresh(notificationsProvider)
  backend.listener?.onJoined?.()
  backend.listener?.onRow({ id: 6, kind: 'gift' })
  await refreshed
  await eventually(() => expect(shown()).toContain(5))
  expect(shown()).toEqual([6, 5, 4, 3, 2, 1])
})

it('shows reads at once and sends them together, and keeps them when that fails', async () => {
  queueNotificationsRead(scope, [2])
  await unreadIs(2)
  expect(sentReads()).toEqual([])
  vi.mocked(callProcedure).mockRejectedValueOnce(new Error('no network'))
  await flushPendingReads(scope)
  // An answer that doesn't know of them yet.
  await scope.refresh(notificationsProvider)
  await unreadIs(2)
  vi.mocked(callProcedure).mockRejectedValueOnce(new Error('no network'))
  await expect(markNotificationsRead(scope, [3])).rejects.toThrow('no network')
  await flushPendingReads(scope)
  await markNotificationsRead(scope)
  expect(sentReads()).toEqual([[2], [3, 2], [2], null])
  await unreadIs(0)
})

it('leaves the list alone when another member has signed in meanwhile', async () => {
  add(4)
  backend.listener?.onJoined?.()
  signedInUser.set({ userId: 'u2', isAnonymous: false })
  backend.rows = [{ id: 9 }]
  await eventually(() => expect(shown()).toEqual([9]))
})

it('has a row that arrives although the first page failed, and the older ones with it', async () => {
  backend.failure = new FormatError('not tried again')
  signedInUser.set({ userId: 'u2', isAnonymous: true })
  await eventually(() => expect(scope.get(notificationsProvider).error).toBeDefined())
  add(4)
  backend.listener?.onRow({ id: 4, kind: 'gift' })
  await eventually(() => expect(shown()).toEqual([4, 3, 2, 1]))
  expect(playNotificationSound).toHaveBeenCalledOnce()
})

it('has the pinned notices once the connection is back, although reading them failed before', async () => {
  const answers: Record<string, () => unknown> = { pinned_notices: () => { throw new FormatError('not tried again') } }
  vi.mocked(callProcedure).mockImplementation(async (name) => answers[name]?.())
  void scope.refresh(pinnedNoticesProvider)
  await eventually(() => expect(scope.get(pinnedNoticesProvider).error).toBeDefined())
  answers.pinned_notices = () => [{ id: 7 }]
  backend.listener?.onJoined?.()
  await eventually(() => expect(scope.peek(pinnedNoticesProvider)).toMatchObject([{ id: 7 }]))
})

it('counts what an early visitor has loaded, before the inbox runs', async () => {
  stop()
  scope.close()
  scope = createScope()
  expect(scope.get(unreadNotificationCountProvider)).toBe(0)
  expect(scope.peek(notificationsProvider)).toBeUndefined()
  scope.store.sub(notificationsProvider, () => undefined)
  await unreadIs(3)
})
