/*
 * Pins down the time limits for screenshots at their edges: the wait after a test launch, the
 * signs that a picture was taken too early or edited, and the greatest age a report accepts. Times
 * are passed in, so no clock has to be faked.
 */
import { describe, expect, test } from 'vitest'
import { ReportImageTooOld } from '../../core/appErrors.ts'
import { checkScreenshot, isEditingSoftware, refuseOldScreenshot, testLaunchWindowOf } from './screenshotRules.ts'

/**
 * Local time on one fixed day; the month counts from 0, so 4 is May.
 */
const at = (hour: number, minute: number, second: number, ms = 0) => new Date(2024, 4, 1, hour, minute, second, ms)

// Seconds left are rounded up: a single millisecond still shows 1 and isn't ready. Exactly 15
// seconds after the launch the wait is over.
test.each([
  ['no launch', undefined, { secondsLeft: 0, ready: false }],
  ['just launched', at(14, 0, 0), { secondsLeft: 15, ready: false }],
  ['a part of a second left', at(13, 59, 45, 1), { secondsLeft: 1, ready: false }],
  ['15 seconds ago', at(13, 59, 45), { secondsLeft: 0, ready: true }],
])('the wait after a test launch: %s', (_, launchedAt, expected) => {
  expect(testLaunchWindowOf(launchedAt, at(14, 0, 0))).toMatchObject(expected)
})

describe('a picked screenshot', () => {
  const launch = at(14, 0, 0, 500)

  // The two dates may lie up to 60 seconds apart; 61 count as edited, in either direction. Editing
  // is reported before earliness, as the last row shows, where both apply.
  test.each([
    ['without EXIF', {}, 'accepted'],
    ['taken 8.5 seconds after the launch', { dateTimeOriginal: at(14, 0, 9) }, 'early'],
    ['taken 9.5 seconds after the launch', { dateTimeOriginal: at(14, 0, 10) }, 'accepted'],
    ['with the file date alone', { dateTime: at(13, 0, 0) }, 'early'],
    ['changed a minute later', { dateTimeOriginal: at(14, 1, 0), dateTime: at(14, 2, 0) }, 'accepted'],
    ['changed after more than a minute', { dateTimeOriginal: at(14, 1, 0), dateTime: at(14, 2, 1) }, 'edited'],
    ['dated before it was taken', { dateTimeOriginal: at(14, 2, 1), dateTime: at(14, 1, 0) }, 'edited'],
    ['saved by an editor too early', { software: 'Adobe Lightroom', dateTimeOriginal: at(1, 0, 0) }, 'edited'],
  ] as const)('%s is %s', (_, exif, outcome) => {
    expect(checkScreenshot(exif, launch)).toBe(outcome)
  })

  test('is never early without a launch', () => {
    expect(checkScreenshot({ dateTimeOriginal: at(1, 0, 0) }, undefined)).toBe('accepted')
  })
})

test.each([
  ['  Samsung Photo Editor ', true], ['ibis Paint X', true], ['Google', false], ['  ', false], [undefined, false],
])('%j is editing software: %s', (software, expected) => {
  expect(isEditingSoftware(software)).toBe(expected)
})

// The limit itself still passes, and one millisecond more is refused. A screenshot without a known
// time is let through.
test('a report takes screenshots of the last 24 hours', () => {
  const now = at(14, 0, 0)
  const before = (ms: number) => new Date(now.getTime() - ms)
  expect(() => refuseOldScreenshot(1, undefined, now)).not.toThrow()
  expect(() => refuseOldScreenshot(1, before(86_400_000), now)).not.toThrow()
  expect(() => refuseOldScreenshot(2, before(86_400_001), now)).toThrow(new ReportImageTooOld(2, before(86_400_001), 24))
})
