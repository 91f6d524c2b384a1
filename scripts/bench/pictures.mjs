/**
 * Times picture work beside the browser's own canvas in the same run, so that the machine's speed cancels out.
 *
 * @param {import('@playwright/test').Page} page
 * @param {string} origin where Vite serves the project's folder
 * @returns {Promise<{ name: string, value: number, limit: number, unit: string }[]>}
 */
export async function benchPictures(page, origin) {
  await page.goto(`${origin}/scripts/bench/pictures.html`)
  await page.waitForFunction(() => window.measurePictures !== undefined)
  const measurements = []
  for (const type of ['image/jpeg', 'image/png']) {
    const times = await page.evaluate((type) => window.measurePictures(type), type)
    measurements.push(
      { name: `${type}: compress for upload`, value: times.compress / times.upload, limit: 3, unit: 'x canvas' },
      { name: `${type}: fingerprint two`, value: times.fingerprintTwo / times.report, limit: 4, unit: 'x canvas' },
      { name: `${type}: longest task of the page`, value: times.longestTask, limit: 50, unit: 'ms' },
    )
  }
  return measurements
}
