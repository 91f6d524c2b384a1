import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import memberRules from '../../server/sql/01_members.sql?raw'
import { callProcedure } from '../backend/client.ts'
import { createScope, type Scope } from '../backend/scope.ts'
import { signedInUser } from '../backend/session.ts'
import { FormatError, NetworkError } from '../core/backendErrors.ts'
import { EnglishStrings } from '../ui/strings.ts'
import { ledgerNoteText, ledgerReasonLabel } from './ledgerReason.ts'
import { parseMyHubStats } from './myHub.ts'
import { parsePointLedgerEntry, pointLedgerProvider } from './pointLedger.ts'
import { parseQuotaRestoreStatus, restoreQuotaWithGold } from './quotaRestore.ts'

vi.mock('../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../backend/client.ts')>()), callProcedure: vi.fn(),
}))

/** A page of the server's ledger: entries from one id down. */
const page = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: from - index, delta: 1, reason: 'test_report' }))

describe('the ledger', () => {
  let scope: Scope
  let entries: number
  let stopWatching: () => void
  async function open(count: number) {
    entries = count
    stopWatching = scope.store.sub(pointLedgerProvider, () => undefined)
    await scope.fetch(pointLedgerProvider)
  }
  const ids = () => scope.peek(pointLedgerProvider)?.map(({ id }) => id) ?? []

  beforeEach(() => {
    vi.mocked(callProcedure).mockImplementation(async (_name, { p_limit, p_before } = {}) => {
      const from = p_before === null ? entries : Number(p_before) - 1
      return page(from, Math.min(Number(p_limit), from))
    })
    signedInUser.set({ userId: 'u1', isAnonymous: false })
    scope = createScope()
  })
  afterEach(() => {
    stopWatching()
    scope.close()
    signedInUser.set(undefined)
    vi.clearAllMocks()
  })

  it.each([
    ['a full last page', 100, [true, false], 100],
    ['a short last page', 70, [false], 70],
  ])('goes on to the oldest entry: %s', async (_case, count, answers, shown) => {
    await open(count)
    for (const hasMore of answers) {
      await pointLedgerProvider.loadMore(scope)
      await vi.waitFor(() => expect(scope.get(pointLedgerProvider.hasMore)).toBe(hasMore))
    }
    expect(ids()).toEqual(page(count, shown).map(({ id }) => id))
  })

  it('leaves no gap when the list began anew while an older page was on its way', async () => {
    await open(120)
    const older = pointLedgerProvider.loadMore(scope)
    entries = 125
    await scope.refresh(pointLedgerProvider)
    await older
    const held = ids()
    expect(held.at(0)).toBe(125)
    expect(held).toEqual(page(125, held.length).map(({ id }) => id))
  })
})

it.each([
  ['without an id', { delta: 1, reason: 'x' }],
  ['with a text for the points', { id: 1, delta: '1', reason: 'x' }],
  ['without a reason', { id: 1, delta: 1 }],
])('refuses an entry %s', (_case, entry) => {
  expect(() => parsePointLedgerEntry(entry)).toThrow(FormatError)
})

it.each([
  ['bug_report_bonus', -5, 'Bug report / idea: admin deduction'],
  ['bug_report_bonus', 0, 'Bug report / idea: admin bonus'],
  ['something_new', 3, 'something_new'],
  ['constructor', 3, 'constructor'],
])('names the reason %s with %i points', (reason, delta, label) => {
  expect(ledgerReasonLabel({ reason, delta }, EnglishStrings)).toBe(label)
})

it('has a label for every reason that costs points', () => {
  const [, lists = ''] = /function is_spending(.+)-- The only way/s.exec(memberRules) ?? []
  const reasons = [...lists.matchAll(/'([a-z_]+)'/g)].map(([, reason = '']) => reason)
  expect(reasons).toContain('group_fee')
  expect(reasons.filter((reason) => ledgerReasonLabel({ reason, delta: -1 }, EnglishStrings) === reason)).toEqual([])
})

it.each([
  ['Góp ý chi tiết', 'Detailed feedback'],
  ['Thu lại điểm · Sổ · Tay', 'Points taken back · Sổ · Tay'],
  ['Sổ · Tay', 'Sổ · Tay'],
])('gives the note %s in English as %s', (note, text) => {
  expect(ledgerNoteText(note, EnglishStrings)).toBe(text)
})

it('reads statistics of which parts are missing or strange', () => {
  const stats = parseMyHubStats({
    days: { no: 'list' }, by_reason: { test_report: 120, quota_penalty: 'x' }, quota_restore: 5,
    penalties: [{ missing: 2 }, { day: '2025-07-03', percent: 40.9 }], points: '7',
  })
  expect(stats).toMatchObject({
    days: [], byReason: { test_report: 120, quota_penalty: 0 }, quotaRestore: undefined, points: 0,
    penalties: [{ day: undefined, missing: 2 }, { day: '2025-07-03', percent: 40 }],
  })
})

describe('a gold bar', () => {
  /** What the backend has given back, each trade a half of the rest, and its answers to the tries so far. */
  let restored: number
  let trades: Map<unknown, object>
  let isReached: (call: number) => boolean
  let isAnswered: (call: number) => boolean
  const tradeForAnotherPhone = (id: unknown = 'another phone') => {
    const gained = (100 - restored) / 2
    restored += gained
    trades.set(id, { lost: 100, restored, gained })
  }
  const seen = () => parseQuotaRestoreStatus({ lost: 100, restored })

  beforeEach(() => {
    restored = 20
    trades = new Map()
    isReached = isAnswered = () => true
    let calls = 0
    vi.mocked(callProcedure).mockImplementation(async (_name, { p_try } = {}) => {
      calls += 1
      if (isReached(calls) && !trades.has(p_try)) tradeForAnotherPhone(p_try)
      if (!isReached(calls) || !isAnswered(calls)) throw new NetworkError('cut')
      return trades.get(p_try)
    })
  })

  it('is traded once when only the answer got lost', async () => {
    isAnswered = (call) => call > 1
    expect(await restoreQuotaWithGold(seen())).toMatchObject({ gained: 40 })
    expect(trades.size).toBe(1)
  })

  it.each([
    ['is looked for first when nothing could be heard of it', false, 1, 40],
    ['is followed by another one for a member who has seen it since', true, 2, 20],
  ])('%s', async (_case, isSeen, expected, gained) => {
    const before = seen()
    isAnswered = (call) => call > 2
    await expect(restoreQuotaWithGold(before)).rejects.toThrow('cut')
    expect(await restoreQuotaWithGold(isSeen ? seen() : before)).toMatchObject({ gained })
    expect(trades.size).toBe(expected)
  })

  it('isn’t taken for traded because another phone traded one', async () => {
    const before = seen()
    tradeForAnotherPhone()
    isReached = (call) => call > 2
    await expect(restoreQuotaWithGold(before)).rejects.toThrow('cut')
    expect(await restoreQuotaWithGold(before)).toMatchObject({ gained: 20 })
    expect(trades.size).toBe(2)
  })
})
