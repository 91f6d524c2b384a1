import { describe, expect, test } from 'vitest'
import { withExif } from '../browser/simulator/exif.ts'
import { parseExifDateTime, readExifCaptureTime, summarizeExif } from './exif.ts'

/** The start and the end of a file, which hold no picture: EXIF stands between them. */
const jpeg = Uint8Array.of(0xff, 0xd8, 0xff, 0xd9)

test.each([
  ['2024:05:01 14:03:22', new Date(2024, 4, 1, 14, 3, 22)],
  [' 2024:05:01T14:03:22+07:00', new Date(2024, 4, 1, 14, 3, 22)],
  ['2024:02:30 10:00:00', new Date(2024, 2, 1, 10)],
  ['2024:13:01 00:00:00', undefined],
  ['1999:12:31 23:59:59', undefined],
  ['0000:00:00 00:00:00', undefined],
  ['yesterday', undefined],
  [undefined, undefined],
])('the date %j', (text, expected) => {
  expect(parseExifDateTime(text)).toEqual(expected)
})

describe('a JPEG with EXIF', () => {
  const takenAt = new Date(2024, 4, 1, 14, 3, 22)
  const changedAt = new Date(2024, 4, 1, 15, 0, 0)
  const file = withExif(jpeg, { takenAt, changedAt, software: 'Snapseed 2.0' })

  test('tells its dates and program, even from its first part alone', () => {
    const summary = { dateTimeOriginal: takenAt, dateTime: changedAt, software: 'Snapseed 2.0' }
    expect(summarizeExif(file.buffer)).toEqual(summary)
    expect(summarizeExif(file.buffer.slice(0, file.length - 2))).toEqual(summary)
  })

  test('tells the time of the capture', () => {
    expect(readExifCaptureTime(file.buffer)).toEqual(takenAt)
    expect(readExifCaptureTime(jpeg.buffer)).toBeUndefined()
  })
})

test('other files and broken EXIF say nothing', () => {
  const broken = withExif(jpeg, { takenAt: new Date(), software: 'x' }).fill(0xff, 12, 60)
  for (const file of [jpeg.buffer, broken.buffer, new ArrayBuffer(3)]) {
    const { dateTimeOriginal, dateTime, software } = summarizeExif(file)
    expect([dateTimeOriginal, dateTime, software]).toEqual([undefined, undefined, undefined])
  }
})
