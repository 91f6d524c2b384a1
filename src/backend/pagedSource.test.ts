/*
 * Drives paged lists against a small backend in memory whose answers wait until the test releases
 * them. Changes, refreshes and a change of user can thus fall between a question and its answer.
 * Most tests start with the inbox showing 5 and 4, its first page.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { FormatError } from '../core/backendErrors.ts'
import { pagedSource } from './pagedSource.ts'
import { createScope, type Scope } from './scope.ts'
import { signedInUser } from './session.ts'

interface Row { id: number; isRead?: boolean }

/** What the backend holds, the newest first, in pages of two. An answer is what it held when it was asked. */
let stored: number[]
let answers: (() => void)[]
let failure: Error | undefined
/**
 * Takes out the answers waiting now, then lets a timer turn pass so that the list can process
 * them. Pages asked for meanwhile wait for the next call.
 */
const answered = async () => {
  for (const answer of answers.splice(0)) answer()
  await new Promise((resolve) => { setTimeout(resolve) })
}
const pages = {
  pageSize: 2,
  // A short page doesn't end the list; only an empty one does.
  mayFollow: (page: readonly Row[]) => page.length > 0,
  fetchPage: (_context: unknown, after?: Row) => {
    // A failure is used up by one request; the next one is answered again.
    const error = failure
    failure = undefined
    if (error) throw error
    // Cut when asked, not when released, and counted from the last row: after 4 come 3 and 2,
    // whatever was added on top.
    const page = stored.filter((id) => !after || id < after.id).slice(0, 2).map((id) => ({ id }))
    return new Promise<Row[]>((resolve) => { answers.push(() => resolve(page)) })
  },
}
const inbox = pagedSource<Row>({ ...pages, name: 'inbox' })
const ledger = pagedSource<Row>({ ...pages, name: 'ledger', isAppendOnly: true })

let scope: Scope
const shown = () => scope.peek(inbox)?.map(({ id, isRead }) => (isRead ? `${id} read` : id))
/**
 * Puts a row into the backend and into the shown list, like a message of a new row. A list not yet
 * loaded stays so, and a known id isn't doubled.
 */
const arrive = (id: number) => {
  stored.unshift(id)
  scope.update(inbox, (rows) => (rows?.some((row) => row.id === id) ? rows : rows && [{ id }, ...rows]))
}

beforeEach(async () => {
  stored = [5, 4, 3, 2, 1]
  answers = []
  signedInUser.set({ userId: 'anna', isAnonymous: false })
  scope = createScope()
  scope.store.sub(inbox, () => undefined)
  scope.store.sub(inbox.hasMore, () => undefined)
  await answered()
})
afterEach(() => {
  scope.close()
  signedInUser.set(undefined)
})

it('adds a page to the list as it is by then, until nothing follows', async () => {
  const next = inbox.loadMore(scope)
  arrive(6)
  scope.update(inbox, (rows) => rows?.map((row) => (row.id === 4 ? { ...row, isRead: true } : row)))
  await answered()
  await next
  expect(shown()).toEqual([6, 5, '4 read', 3, 2])
  // The first round brings 1, and more may follow; the second brings an empty page, which ends the
  // list.
  for (const hasMore of [true, false]) {
    void inbox.loadMore(scope)
    await answered()
    expect(scope.get(inbox.hasMore)).toBe(hasMore)
  }
  expect(shown()).toEqual([6, 5, '4 read', 3, 2, 1])
  // The list now ends at 5, so the end found before no longer holds.
  scope.update(inbox, (rows) => rows?.slice(0, 2))
  await vi.waitFor(() => expect(scope.get(inbox.hasMore)).toBe(true))
})

it('drops a page once the list ends elsewhere or belongs to somebody else', async () => {
  stored.unshift(6)
  // Asks for what follows 4. The refresh then makes the list end at 5, and adding 3 and 2 there
  // would leave a gap.
  void inbox.loadMore(scope)
  void scope.refresh(inbox)
  await answered()
  expect(shown()).toEqual([6, 5])
  void inbox.loadMore(scope)
  stored = [8, 7]
  signedInUser.set({ userId: 'ben', isAnonymous: false })
  await answered()
  expect(shown()).toEqual([8, 7])
})

it('keeps what was changed while a new answer was on its way', async () => {
  // This answer was fixed as 5 and 4 before 6 arrived, yet 6 must survive it.
  void scope.refresh(inbox)
  arrive(6)
  await answered()
  expect(shown()).toEqual([6, 5, 4])
})

// Each list shows 5 to 2 before the refresh. The inbox reads two pages to reach four rows again.
// The ledger stops once a page overlaps: 6 and 5 join at once, while 8 and 7 need 6 and 5 as well.
it.each([
  ['all of it again, for entries may change', inbox, [6], 2, [6, 5, 4, 3]],
  ['one page, when that joins what is there', ledger, [6], 1, [6, 5, 4, 3, 2]],
  ['until the pages join', ledger, [8, 7, 6], 2, [8, 7, 6, 5, 4, 3, 2]],
])('keeps its length when it is refreshed, and reads %s', async (_case, list, added, calls, expected) => {
  scope.store.sub(list, () => undefined)
  await answered()
  void list.loadMore(scope)
  await answered()
  stored.unshift(...added)
  const refreshed = scope.refresh(list)
  for (let call = 0; call < calls; call++) {
    // Pages are read one after the other, as each starts where the one before ended.
    expect(answers).toHaveLength(1)
    await answered()
  }
  await refreshed
  expect(scope.peek(list)?.map(({ id }) => id)).toEqual(expected)
})

it('reads further pages only for the latest of several refreshes', async () => {
  void inbox.loadMore(scope)
  await answered()
  for (const id of [6, 7, 8]) {
    stored.unshift(id)
    void scope.refresh(inbox)
  }
  // All three first pages are asked for, but only the refresh that saw 8 and 7 goes on, to 6 and
  // 5.
  expect(answers).toHaveLength(3)
  await answered()
  expect(answers).toHaveLength(1)
  await answered()
  expect(shown()).toEqual([8, 7, 6, 5])
})

it('begins anew once the new first page is there, and keeps its length when that fails', async () => {
  void inbox.loadMore(scope)
  await answered()
  stored.unshift(6)
  inbox.beginAnew(scope)
  // A retry would find the failure used up and wait for an answer that nobody releases, so the
  // refresh below would never finish.
  failure = new FormatError('not tried again')
  await scope.refresh(inbox)
  expect(shown()).toEqual([5, 4, 3, 2])
  void scope.refresh(inbox)
  await answered()
  // The second page shows that the failed refresh used up the wish to begin anew: this one
  // restores four rows.
  await answered()
  expect(shown(), 'a later refresh').toEqual([6, 5, 4, 3])
  inbox.beginAnew(scope)
  void scope.refresh(inbox)
  // The old rows stay visible until the new first page is there; only then does the list shrink to
  // two.
  expect(shown()).toHaveLength(4)
  await answered()
  expect(shown()).toEqual([6, 5])
})
