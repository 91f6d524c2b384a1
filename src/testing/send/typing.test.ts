/*
 * Checks the typing stopwatch on a fake clock: how it splits growing text into typed and pasted
 * characters, and how it adds up time while focus and foreground change.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { countTyping, followAttention, restoreTypingStopwatch, snapshotTypingStats, startTypingStopwatch } from './typing.ts'

// The stopwatch reads performance.now(), so time must stand still between the steps for screen_ms
// to be exactly 0 or 15 000.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('tells typed from pasted text, and takes nothing back for what is deleted', () => {
  const stopwatch = startTypingStopwatch()
  let text = ''
  for (const letter of 'hello') countTyping(stopwatch, text += letter)
  countTyping(stopwatch, text += 'x'.repeat(19)) // a suggestion of the keyboard
  countTyping(stopwatch, text += 'x'.repeat(120))
  countTyping(stopwatch, text = 'hello')
  // 11 characters replace 5, which counts as a growth of 6; the same text once more adds 0.
  countTyping(stopwatch, text = 'jelly beans')
  countTyping(stopwatch, text)
  expect(snapshotTypingStats(stopwatch)).toEqual({
    screen_ms: 0, typing_ms: 0, typed_chars: 5 + 19 + 6, pasted_chars: 120, paste_count: 1,
  })
})

test('counts only the time in the field with the application in front, also across a restored text', () => {
  const stopwatch = startTypingStopwatch()
  // The change comes before the clock moves, so each duration belongs to the state just set. Only
  // the 2000 and the 8000 ms pass with focus and in front: 10 000 of 15 000.
  const pass = (milliseconds: number, change: Parameters<typeof followAttention>[1]) => {
    followAttention(stopwatch, change)
    vi.advanceTimersByTime(milliseconds)
  }
  pass(1000, {})
  pass(2000, { hasFocus: true })
  pass(4000, { isInFront: false })
  pass(8000, { isInFront: true })
  expect(snapshotTypingStats(stopwatch)).toMatchObject({ screen_ms: 15_000, typing_ms: 10_000 })

  // The field still has the focus, so typing goes on from 500: the next 100 ms make 600, the last
  // 1000 don't count. screen_ms ignores the restored 1 and reaches 15 000 + 1100.
  restoreTypingStopwatch(stopwatch, 'back again', { screen_ms: 1, typing_ms: 500, typed_chars: 10, pasted_chars: 0, paste_count: 0 })
  pass(100, {})
  countTyping(stopwatch, 'back again!')
  pass(1000, { hasFocus: false })
  expect(snapshotTypingStats(stopwatch)).toEqual({
    screen_ms: 16_100, typing_ms: 600, typed_chars: 11, pasted_chars: 0, paste_count: 0,
  })
})
