/*
 * Checks that `reportImageItem` copies the fingerprint and the stored address into the backend's
 * fields, and adds `taken_at` only when the time is known.
 */
import { expect, test } from 'vitest'
import { reportImageItem } from './fingerprint.ts'

test('a screenshot becomes an item of a report, dated by the clock of the phone', () => {
  const fingerprint = { jpeg: new Uint8Array(9), width: 40, height: 80, phash: 'p', dhash: 'd', phash2: 'p2', dhash2: 'd2', csig: 'c' }
  const stored = { key: 'reports/1.jpg', url: 'https://images.example/1.jpg' }
  const item = {
    public_id: stored.key, url: stored.url, width: 40, height: 80, phash: 'p', dhash: 'd', phash2: 'p2', dhash2: 'd2', csig: 'c',
  }
  expect(reportImageItem(fingerprint, stored)).toEqual(item)
  // Month 4 is May. Both the date and the expected text are in local time, so the machine's zone
  // doesn't matter.
  expect(reportImageItem({ ...fingerprint, takenAt: new Date(2024, 4, 1, 14, 3, 22) }, stored))
    .toEqual({ ...item, taken_at: '2024-05-01T14:03:22.000' })
})
