import { describe, expect, test } from 'vitest'
import { withExif } from '../browser/simulator/exif.ts'
import { parseExifDateTime, summarizeExif } from './exif.ts'
import { fingerprintScreenshot } from './fingerprint.ts'
import { asJpeg, asPng, BLACK, drawPicture } from './testPictures.ts'

const jpeg = asJpeg(drawPicture(16, 16, () => BLACK))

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
  const file = withExif(new Uint8Array(jpeg), { takenAt, changedAt, software: 'Snapseed 2.0' })

  test('tells its dates and program, even from its first part alone', () => {
    const summary = { dateTimeOriginal: takenAt, dateTime: changedAt, software: 'Snapseed 2.0' }
    expect(summarizeExif(file.buffer)).toEqual(summary)
    expect(summarizeExif(file.buffer.slice(0, file.length - 200))).toEqual(summary)
  })

  test('gives its fingerprint the time of the capture', async () => {
    expect((await fingerprintScreenshot(file.buffer)).takenAt).toEqual(takenAt)
    expect((await fingerprintScreenshot(jpeg)).takenAt).toBeUndefined()
  })
})

test('other files and broken EXIF say nothing', async () => {
  const broken = withExif(new Uint8Array(jpeg), { takenAt: new Date(), software: 'x' }).fill(0xff, 12, 60)
  for (const file of [jpeg, broken.buffer, await asPng(drawPicture(4, 4, () => BLACK)), new ArrayBuffer(3)]) {
    const { dateTimeOriginal, dateTime, software } = summarizeExif(file)
    expect([dateTimeOriginal, dateTime, software]).toEqual([undefined, undefined, undefined])
  }
})
