/*
 * Drives a pager over sections 0 to 3 by a finger and by choice, moving a fake clock through its
 * animation frames. The dots are checked apart from it, as a plain function of the position.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createSectionPager, dotWeights } from './sectionPager.ts'

// Frames and `performance.now()` must be faked together, since each step works out its place from
// the time passed.
beforeEach(() => void vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] }))
afterEach(() => void vi.useRealTimers())

// The speed's sign shifts the place by half a section before rounding: 1.6 at -0.1 gives 1.1, so
// 1, while 1.6 at rest gives 2.
it.each([
  [0.3, 2, 1], [0.3, 0, 0], [0.3, -2, 0], [1.6, 0, 2], [1.6, -0.1, 1], [2.9, 5, 3], [0.1, -5, 0],
])('let go at %s with %s sections a second, it comes to rest at %s', (place, speed, end) => {
  const pager = createSectionPager(0, 3)
  pager.grab()
  pager.moveBy(place)
  expect(pager.release(speed)).toBe(end)
  vi.advanceTimersByTime(3_000)
  expect(pager.position.get()).toBe(end)
  // What the finger chose doesn't start another move.
  pager.slideTo(end)
  expect(pager.position.get()).toBe(end)
})

it('glides to a chosen section, stays within the sections, and a finger stops it on the way', () => {
  const pager = createSectionPager(0, 3)
  const places: number[] = []
  pager.position.subscribe((place) => places.push(place))
  pager.slideTo(3)
  vi.advanceTimersByTime(100)
  pager.grab()
  const held = pager.position.get()
  vi.advanceTimersByTime(500)
  expect(pager.position.get()).toBe(held)
  expect(held).toBeGreaterThan(1)
  expect(places).toEqual([...places].sort((a, b) => a - b))
  // Far past the end, the move is clamped to the last section.
  pager.moveBy(9)
  expect(pager.position.get()).toBe(3)
})

it('fills the dot of the section in view, and on the way the next ones by half at most', () => {
  expect(dotWeights(2, 0, 4)).toEqual([0, 0, 1, 0])
  expect(dotWeights(0.25, 0, 4)).toEqual([0.75, 0, 0, 0])
  expect(dotWeights(0.75, 0, 4)).toEqual([0.25, 0.25, 0, 0])
  expect(dotWeights(1.25, 2, 4)).toEqual([0, 0.25, 0.25, 0])
})
