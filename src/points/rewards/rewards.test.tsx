/*
 * Runs the listener and the overlay together on a fake clock: a ledger row or a posted event goes
 * in, and the visible "+n" texts and the recorded sounds come out. Only the row subscription and
 * the sounds are replaced, so filtering, spacing and the limit are the real code. The last test
 * stands apart and checks how gems are counted.
 */
import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { followInsertedRows } from '../../backend/insertedRows.ts'
import { createScope } from '../../backend/scope.ts'
import { appSettingsProvider, defaultAppSettings } from '../../backend/settings.ts'
import type { JsonObject } from '../../core/json.ts'
import { VisibleContext } from '../../ui/activity.ts'
import { soundEffectsProvider } from '../../ui/sounds.ts'
import { showView } from '../../ui/testView.tsx'
import { takeNewGems } from './GemEarnedListener.tsx'
import { PointLedgerListener } from './PointLedgerListener.tsx'
import { postPointsDrop } from './pointsDrop.ts'
import { RewardCoinOverlay } from './RewardCoinOverlay.tsx'

vi.mock('../../backend/insertedRows.ts', () => ({ followInsertedRows: vi.fn() }))

const played: string[] = []
/**
 * Does nothing until the listener subscribes; the mock then points it at that listener's `onRow`,
 * so render before inserting.
 */
let insert: (row: JsonObject) => void = () => undefined
const falling = () => screen.queryAllByText(/^\+\d+$/).map(({ textContent }) => textContent)

function showHome({ isVisible = true, dropAnimation = true } = {}) {
  const scope = createScope()
  scope.set(appSettingsProvider, { ...defaultAppSettings, uiToggles: { dropAnimation } })
  vi.spyOn(scope.get(soundEffectsProvider), 'playPointsDropSound').mockImplementation(async () => void played.push('points'))
  vi.spyOn(scope.get(soundEffectsProvider), 'playReportCoinSound').mockImplementation(async () => void played.push('report'))
  return showView(
    <RewardCoinOverlay>
      <VisibleContext value={isVisible}><PointLedgerListener>Today</PointLedgerListener></VisibleContext>
    </RewardCoinOverlay>, { scope },
  )
}

beforeEach(() => {
  vi.useFakeTimers()
  played.length = 0
  // The reset also clears recorded calls, which the guest test needs for its
  // `not.toHaveBeenCalled`.
  vi.mocked(followInsertedRows).mockReset().mockImplementation((_scope, table, { onRow }) => {
    expect(table).toBe('point_ledger')
    insert = (row) => act(() => onRow(row))
    return () => undefined
  })
})
afterEach(() => vi.useRealTimers())
const pass = (length: number) => act(() => vi.advanceTimersByTimeAsync(length))

describe('points that fall', () => {
  it('start 400 ms apart, and those beyond six at a time are left out', async () => {
    showHome()
    // All eight are posted at time 0. Six take the slots 0, 400, 800, 1200, 1600 and 2000; 7 and 8
    // find the limit reached and are dropped, not postponed.
    act(() => { for (let points = 1; points <= 8; points++) postPointsDrop(points) })
    await pass(0)
    expect(falling()).toEqual(['+1'])
    await pass(399)
    expect(falling()).toHaveLength(1)
    await pass(1)
    expect(falling()).toHaveLength(2)
    // This reaches 2000, when the sixth coin starts while the first, which lasts until 3000, is
    // still falling.
    await pass(1600)
    expect(falling()).toEqual(['+1', '+2', '+3', '+4', '+5', '+6'])
    expect(played).toHaveLength(6)
    // Now at 5100, just after the sixth coin's end at 5000. The places are free again, and the
    // next slot, 2400, has passed, so +9 starts without delay.
    await pass(3100)
    expect(falling()).toEqual([])
    act(() => postPointsDrop(9))
    await pass(0)
    expect(falling()).toEqual(['+9'])
  })

  it.each([
    ['a reward', { delta: 5, reason: 'gift_received' }, ['points']],
    ['a report', { delta: 7, reason: 'test_report', note: 'Sổ tay' }, ['report']],
    ['its feedback, which its form has shown', { delta: 3, reason: 'test_report', note: 'Góp ý chi tiết' }, []],
    ['a chest, which shows itself', { delta: 20, reason: 'gift_chest' }, []],
    ['a fee', { delta: -5, reason: 'gift_song' }, []],
    ['something unreadable', { delta: '5', reason: 'x' }, []],
  ])('come from the ledger: %s', async (_case, row, sounds) => {
    showHome()
    insert(row)
    await pass(0)
    // `sounds.length` doubles as the expected number of coins, because each coin plays one sound
    // as it starts.
    expect([falling().length, played]).toEqual([sounds.length, sounds])
  })

  it.each([
    ['another page lies on top', () => showHome({ isVisible: false })],
    ['the application is in the background', () => {
      vi.spyOn(phone, 'isForeground').mockReturnValue(false)
      showHome()
    }],
    ['nothing should fall', () => showHome({ dropAnimation: false })],
  ])('stay away while %s', async (_case, show) => {
    show()
    insert({ delta: 5, reason: 'gift_received' })
    // Longer than one spacing, so a coin that was merely late would show up too.
    await pass(1000)
    expect([falling(), played]).toEqual([[], []])
  })

  it('never come to a guest', () => {
    showView(<PointLedgerListener>Today</PointLedgerListener>, { user: { userId: 'guest', isAnonymous: true } })
    expect(followInsertedRows).not.toHaveBeenCalled()
  })
})

it('counts each earned gem as new once, for each member by itself', async () => {
  // `beforeEach` installed fake timers, and nothing here advances them while the calls are
  // awaited.
  vi.useRealTimers()
  const counts: number[] = []
  for (const [user, earned] of [['an', 4], ['an', 4], ['an', 9], ['an', 9], ['an', 8], ['an', 9], ['binh', 2], ['binh', 3]] as const) {
    counts.push(await takeNewGems(user, earned))
  }
  // The first total seen for a member only sets the baseline, hence 0 for 4 and for binh's 2. Then
  // 4 to 9 gives 5. The fall to 8 gives 0 but lowers the baseline, so the next 9 gives 1.
  expect(counts).toEqual([0, 0, 5, 0, 0, 1, 0, 1])
})
