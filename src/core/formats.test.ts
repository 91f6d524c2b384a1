/*
 * Pins the exact texts and keys that the formatters give, mostly as tables of input and expected
 * output. The rows sit on the edges where a result flips: the last count before a new unit, the
 * second at which the testing day changes, the minute that turns into an hour. Fixed instants or a
 * fixed clock keep the day and age checks independent of when they run.
 */
import { describe, expect, it, vi } from 'vitest'
import {
  formatCompactCount, formatCompactCountShort, formatDayKeyShort, formatDayMonthTime, formatDayMonthYear, formatTimeAgoVi,
  formatTimeAndDate, formatTimeDayMonth, formatVnd, quotaDayKeyOf, versionAtLeast, versionDigitGroups,
} from './formats.ts'

describe('compact counts', () => {
  // Decimals are cut: 1050 leaves 50, which is 0.5 tenths and so 0, giving "1K". 99,999 keeps its
  // 9 tenths, while 100,999 has a whole part of 100 and drops them.
  it.each([
    [0, '0'], [999, '999'], [1000, '1K'], [1050, '1K'], [1500, '1.5K'], [99_999, '99.9K'], [100_999, '100K'],
    [999_999, '999K'], [1_000_000, '1M'], [999_999_999, '999M'], [2_345_678_901, '2.3B'], [-999, '−999'], [-1500, '−1.5K'],
  ])('%d in a list is %s', (count, text) => expect(formatCompactCount(count)).toBe(text))

  // A negative count is below every unit, so it falls through the loop and comes out ungrouped,
  // with a plain hyphen.
  it.each([
    [999, '999'], [1000, '1K'], [1500, '1,5K'], [9990, '9,9K'], [10_500, '10K'], [2_500_000, '2,5M'],
    [3_000_000_000, '3B'], [-5000, '-5000'],
  ])('%d on a badge is %s', (count, text) => expect(formatCompactCountShort(count, ',')).toBe(text))
})

describe('testing day', () => {
  // Adding four hours moves 19:59:59 UTC to 23:59:59 of the same day and 20:00 to midnight of the
  // next. The year isn't padded, hence "999".
  it.each([
    ['2025-07-03T19:59:59Z', '2025-07-03'],
    ['2025-07-03T20:00:00Z', '2025-07-04'],
    ['2025-07-04T02:59:00+07:00', '2025-07-03'],
    ['2025-07-04T03:00:00+07:00', '2025-07-04'],
    ['2024-12-31T20:00:00Z', '2025-01-01'],
    ['0999-01-01T00:00:00Z', '999-01-01'],
  ])('%s belongs to %s', (time, day) => expect(quotaDayKeyOf(new Date(time))).toBe(day))
})

describe('versions', () => {
  it.each([
    ['1.2.3-beta4', [1, 2, 3, 4]], ['v2 (build 7)', [2, 7]], ['1.0.0', [1]], ['0', [0]], ['1.0.5', [1, 0, 5]],
    ['beta', []], ['', []], [undefined, []],
  ])('%s has the numbers %j', (version, groups) => expect(versionDigitGroups(version)).toEqual(groups))

  it.each([
    [[1, 2], [1, 2, 0], true], [[1, 10], [1, 9], true], [[2], [1, 9], true], [[1, 2], [1, 2, 1], false], [[], [], true],
  ])('%j is at least %j: %s', (a, b, expected) => expect(versionAtLeast(a, b)).toBe(expected))
})

it('writes times and days in a fixed layout', () => {
  // Month 6 is July. The time is built and read in local time, so the texts hold in any time zone.
  const time = new Date(2025, 6, 3, 8, 5)
  expect(formatTimeDayMonth(time)).toBe('08:05 03/07')
  expect(formatDayMonthTime(time)).toBe('03/07 08:05')
  expect(formatDayMonthTime(undefined)).toBe('')
  expect(formatTimeAndDate(time)).toBe('08:05 03/07/2025')
  expect(formatTimeAndDate(undefined)).toBe('—')
  expect(formatDayKeyShort('2025-07-03')).toBe('03/07')
  expect(formatDayKeyShort('2025-07')).toBe('2025-07')
})

it.each([
  ['2025-07-03', '03/07/2025'], ['2025-07-03T23:30:00+07:00', '03/07/2025'], [new Date('2025-07-03T23:30Z'), '03/07/2025'],
  [undefined, '—'],
])('writes the day of %s as it was sent: %s', (day, text) => expect(formatDayMonthYear(day)).toBe(text))

// Ages are cut to whole units: 29 days and 23 hours still count as 29 days, while exactly 30 give
// the date. A time five minutes ahead has negative minutes and reads as just now.
it.each([
  ['2025-07-03T12:05Z', 'vừa xong'], ['2025-07-03T11:59:01Z', 'vừa xong'], ['2025-07-03T11:00:01Z', '59 phút trước'],
  ['2025-07-03T10:59Z', '1 giờ trước'], ['2025-07-02T12:01Z', '23 giờ trước'], ['2025-06-03T13:00Z', '29 ngày trước'],
  ['2025-06-03T12:00Z', '03/06/2025'],
])('tells at noon how long ago %s was: %s', (time, text) => {
  vi.useFakeTimers({ now: new Date('2025-07-03T12:00Z') })
  expect(formatTimeAgoVi(new Date(time))).toBe(text)
  vi.useRealTimers()
})

it.each([
  [0, '0 đ'], [999, '999 đ'], [1000, '1.000 đ'], [100_000, '100.000 đ'], [1_234_567, '1.234.567 đ'], [-1500, '−1.500 đ'],
])('writes %d dong as %s', (amount, text) => expect(formatVnd(amount)).toBe(text))
