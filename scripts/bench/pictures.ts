/*
 * Runs the picture measurements in the browser for JPEG and PNG and turns their times into
 * multiples of canvas work. The longest task stays in milliseconds.
 */
import type { Page } from '@playwright/test'
import type { Measurement } from './measurement.ts'

/**
 * Times picture work beside the browser's own canvas in the same run, so that the machine's speed cancels out.
 */
export async function benchPictures(page: Page, origin: string): Promise<Measurement[]> {
  await page.goto(`${origin}/scripts/bench/pictures.html`)
  await page.waitForFunction(() => window.measurePictures !== undefined)
  const measurements: Measurement[] = []
  for (const type of ['image/jpeg', 'image/png']) {
    // The type is handed over as an argument because the function runs in the page, where
    // variables of this module do not exist.
    const times = await page.evaluate((type) => window.measurePictures?.(type), type)
    if (!times) throw new Error('The page has no measurement')
    measurements.push(
      { name: `${type}: compress for upload`, value: times.compress / times.upload, limit: 3, unit: 'x canvas' },
      { name: `${type}: fingerprint`, value: times.fingerprint / times.report, limit: 2, unit: 'x canvas' },
      { name: `${type}: fingerprint two`, value: times.fingerprintTwo / times.report, limit: 4, unit: 'x canvas' },
      { name: `${type}: longest task of the page`, value: times.longestTask, limit: 50, unit: 'ms' },
    )
  }
  return measurements
}
