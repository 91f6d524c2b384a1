/*
 * Checks the decorations' timing and the split of glowing names. Fake timers stand in for the
 * clock, so minutes pass at once and the timers still pending can be counted: a count of zero
 * shows that nothing runs on idly.
 */
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { VisibleContext } from '../activity.ts'
import { StringsProvider } from '../strings.ts'
import { createChipFlipScheduler } from './chipFlipScheduler.ts'
import { EffectsGallery } from './Gallery.tsx'
import { glowingShareOf } from './GlowingNameText.tsx'
import { DecorationTicker } from './ticker.ts'

beforeEach(() => { vi.useFakeTimers() })
// Unmounts first, while the fake timers that the effects started can still be cancelled.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

describe('the shared ticker', () => {
  it('has one timer while anything runs, and none otherwise', () => {
    const calls: string[] = []
    const second = (): void => void calls.push('second')
    // Leaves for both from inside the tick, to show that a tick still calls those who were there
    // when it began.
    const first = (): void => {
      calls.push('first')
      DecorationTicker.leave(first)
      DecorationTicker.leave(second)
    }
    DecorationTicker.join(first)
    // Joining twice counts once: `first` is expected a single time.
    DecorationTicker.join(first)
    DecorationTicker.join(second)
    expect(vi.getTimerCount()).toBe(1)
    vi.advanceTimersByTime(200)
    // both belong to the tick in which they left
    expect(calls).toEqual(['first', 'second'])
    expect(vi.getTimerCount()).toBe(0)
  })
})

describe('turning chips', () => {
  it('turn one at a time, never the same one twice in a row, and rest while nothing may move', () => {
    const scheduler = createChipFlipScheduler()
    const chips = [{}, {}, {}]
    for (const chip of chips) scheduler.register(chip)
    const turns: (object | undefined)[] = []
    scheduler.turning.subscribe((turning) => turns.push(turning))

    scheduler.setLive(true)
    // A pause and a turn take less than 19.7 seconds together, so at least 30 turns fit in
    // whatever the random pauses are.
    vi.advanceTimersByTime(600_000)
    const picked = turns.filter((turn) => turn !== undefined)
    expect(picked.length).toBeGreaterThan(25)
    // Each turn must be followed by a rest, so the chips sit at even places and undefined at odd
    // ones.
    expect(turns.every((turn, index) => (turn === undefined) === (index % 2 === 1))).toBe(true)
    expect(picked.every((turn, index) => turn !== picked[index - 1])).toBe(true)

    scheduler.setLive(false)
    expect(scheduler.turning.get()).toBeUndefined()
    expect(vi.getTimerCount()).toBe(0)
  })

  it('lets a lone chip turn again and again, and forgets one that leaves while it turns', () => {
    const scheduler = createChipFlipScheduler()
    const chip = {}
    const leave = scheduler.register(chip)
    scheduler.setLive(true)
    const turned = vi.fn()
    scheduler.turning.subscribe((turning) => { if (turning === chip) turned() })
    // Two turns start after 38.3 seconds at the latest.
    vi.advanceTimersByTime(45_000)
    expect(turned.mock.calls.length).toBeGreaterThanOrEqual(2)
    // Steps far shorter than a turn of 1100 milliseconds can't jump over one.
    while (scheduler.turning.get() !== chip) vi.advanceTimersByTime(100)
    leave()
    expect(scheduler.turning.get()).toBeUndefined()
    scheduler.setLive(false)
  })
})

describe('effects on a hidden page', () => {
  it('run no timer and no frame', async () => {
    const gallery = (visible: boolean) => (
      <StringsProvider locale="en"><VisibleContext value={visible}><EffectsGallery /></VisibleContext></StringsProvider>
    )
    const { rerender } = render(gallery(true))
    // Without this the zero at the end would prove nothing.
    expect(vi.getTimerCount()).toBeGreaterThan(0)
    await act(() => vi.advanceTimersByTimeAsync(5000))
    rerender(gallery(false))
    await act(() => vi.advanceTimersByTimeAsync(100))
    expect(vi.getTimerCount()).toBe(0)
  })
})

describe('glowing names', () => {
  // Rank 1 lights the whole name, 5 its first word, 8 and 10 its first character, where a joined
  // emoji counts as one. Ranks 0 and 11 and a blank name light nothing.
  it.each([
    ['Nguyen Van A', 1, 'Nguyen Van A', ''],
    ['Nguyen Van A', 5, 'Nguyen', ' Van A'],
    ['Nguyễn', 10, 'N', 'guyễn'],
    ['👩‍👩‍👧 Lan', 8, '👩‍👩‍👧', ' Lan'],
    ['Lan', 0, '', 'Lan'],
    ['Lan', 11, '', 'Lan'],
    ['  ', 1, '', '  '],
  ])('%s of rank %i', (name, rank, glowing, rest) => expect(glowingShareOf(name, rank)).toEqual([glowing, rest]))
})
