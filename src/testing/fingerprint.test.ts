/*
 * Follows a picture from its JPEG bytes to the item of a report: it is drawn, given Exif data,
 * fingerprinted, and compared by fields, width and time. The same picture without Exif data and an
 * empty array cover what happens when there is nothing to read.
 */
import { expect, test } from 'vitest'
import { withExif } from '../platform/browser/simulator/exif.ts'
import { asJpeg, drawPicture, WHITE } from '../platform/pictures/testPictures.ts'
import { computeScreenshotFingerprint, readExifSummary, reportImageItem } from './fingerprint.ts'

test('a screenshot becomes an item of a report, dated by the clock of the phone', async () => {
  const jpeg = new Uint8Array(asJpeg(drawPicture(40, 80, () => WHITE)))
  // Months count from 0, so 4 is May. The time is local and the text expected below names no zone,
  // so the two agree wherever the test runs.
  const takenAt = new Date(2024, 4, 1, 14, 3, 22)
  const screenshot = withExif(jpeg, { takenAt, software: 'Camera' })
  const stored = { key: 'reports/1.jpg', url: 'https://images.example/1.jpg' }

  const item = reportImageItem(await computeScreenshotFingerprint(screenshot), stored)
  // Object.keys keeps the order of insertion, so this fixes the order of the fields too.
  expect(Object.keys(item)).toEqual(
    ['public_id', 'url', 'width', 'height', 'phash', 'dhash', 'phash2', 'dhash2', 'csig', 'taken_at'])
  expect(item).toMatchObject({ public_id: stored.key, url: stored.url, width: 40, taken_at: '2024-05-01T14:03:22.000' })
  expect(await readExifSummary(screenshot)).toMatchObject({ dateTimeOriginal: takenAt })

  // Without Exif data the field is left out, not set to undefined.
  expect(reportImageItem(await computeScreenshotFingerprint(jpeg), stored)).not.toHaveProperty('taken_at')
  expect(await readExifSummary(new Uint8Array())).toEqual({})
})
