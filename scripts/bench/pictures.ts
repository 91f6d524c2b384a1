import type { Page } from '@playwright/test'
import type {} from './picturesPage.ts'

export interface Measurement {
  readonly name: string
  readonly value: number
  readonly limit: number
  readonly unit: string
}

/**
 * Times picture work beside the browser's own canvas in the same run, so that the machine's speed cancels out.
 * `origin` is where Vite serves the project.
 */
export async function benchPictures(page: Page, origin: string): Promise<Measurement[]> {
  await page.goto(`${origin}/scripts/bench/pictures.html`)
  await page.waitForFunction(() => window.measurePictures !== undefined)
  const measurements: Measurement[] = []
  for (const type of ['image/jpeg', 'image/png']) {
    const times = await page.evaluate((type) => window.measurePictures?.(type), type)
    if (times === undefined) throw new Error('the page lost its bench')
    measurements.push(
      { name: `${type}: compress for upload`, value: times.compress / times.upload, limit: 3, unit: 'x canvas' },
      { name: `${type}: fingerprint two`, value: times.fingerprintTwo / times.report, limit: 4, unit: 'x canvas' },
      { name: `${type}: longest task of the page`, value: times.longestTask, limit: 50, unit: 'ms' },
    )
    if (process.env.X) console.log(times)
  }
  return measurements
}
