/*
 * Measures what a visitor waits for at the first view, and what a page leaves in memory after it
 * is closed. The size is read from the build's files, while the other two drive a signed-in
 * browser page. The time to the first content is divided by that of a bare React page under the
 * same conditions, and the memory is the difference between two heap readings.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from '@playwright/test'
import type { Measurement } from './measurement.ts'

/** The code that must be there before the home can show anything. */
export function benchFirstViewSize(buildFolder: string): Measurement {
  const page = readFileSync(join(buildFolder, 'index.html'), 'utf8')
  // Takes the scripts that index.html names itself, in src or href, so chunks that are loaded
  // later on demand don't count. Each file is compressed by itself, as it would be sent.
  const scripts = Array.from(page.matchAll(/(?:src|href)="([^"]+\.js)"/g), ([, path = '']) => readFileSync(join(buildFolder, path)))
  const bytes = scripts.reduce((sum, script) => sum + gzipSync(script).length, 0)
  return { name: 'JavaScript for the first view', value: bytes / 1024, limit: 250, unit: 'KB compressed' }
}

/** From the start of the navigation to the text's first frame. */
async function timeToText(page: Page, address: string, text: string): Promise<number> {
  // Runs before the page's own scripts and looks again at each frame. performance.now() starts at
  // the navigation, so the stored value is already the duration. The text is pasted between single
  // quotes and must not contain one.
  await page.addInitScript(`(function look() {
    if (document.body?.textContent.includes('${text}')) window.shownAt = performance.now()
    else requestAnimationFrame(look)
  })()`)
  await page.goto(address, { waitUntil: 'commit' })
  // The page noted the time itself, so polling every 50 ms delays the answer but doesn't change
  // it.
  return Number(await (await page.waitForFunction('window.shownAt', undefined, { polling: 50 })).jsonValue())
}

/**
 * Sorts the given array in place. Of seven values it takes the fourth; no values give NaN, which
 * meets no limit.
 */
const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN

/** The home of somebody who was here before, on a slow processor and without an answer from the backend. */
export async function benchFirstContent(signedIn: Page, origin: string): Promise<Measurement> {
  // This visit fills the cache and the storage that the timed pages of the same context start
  // from.
  await signedIn.goto(origin)
  await signedIn.getByText('Apps to test').first().waitFor()
  await signedIn.waitForTimeout(1_500)
  const context = signedIn.context()
  // A handler that neither answers nor continues a request leaves it pending, so the home can only
  // show what it has kept.
  await context.route('**/rest/v1/**', () => undefined)
  const times = { home: [] as number[], bare: [] as number[] }
  for (let run = 0; run < 7; run++) {
    // Both pages take turns in each run, so a machine that slows down meanwhile affects both.
    for (const [kind, path, text] of [['bare', '/bare/scripts/bench/bare/index.html', 'App 8'], ['home', '/', 'Apps to test']] as const) {
      const page = await context.newPage()
      const devtools = await context.newCDPSession(page)
      // The throttling belongs to this page's session and has to be set anew for each page.
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
      times[kind].push(await timeToText(page, origin + path, text))
      await page.close()
    }
  }
  await context.unroute('**/rest/v1/**')
  return { name: "the home's first content, from the cache", value: median(times.home) / median(times.bare), limit: 2, unit: 'x a bare React page' }
}

/** Whether opened pages leave something behind. */
export async function benchMemory(page: Page, origin: string): Promise<Measurement> {
  await page.goto(`${origin}/profile`)
  const devtools = await page.context().newCDPSession(page)
  // Without a finger, since a page that has just come takes no taps.
  const press = (name: string) => page.getByRole('button', { name }).dispatchEvent('click')
  const openAndClose = async (times: number) => {
    for (let count = 0; count < times; count++) {
      await press('Rules & FAQ')
      await page.getByRole('tab', { name: 'FAQ' }).waitFor()
      await press('Back')
      await page.getByRole('tab', { name: 'FAQ' }).waitFor({ state: 'detached' })
    }
    // Collecting garbage first leaves only what is still referenced in the reading.
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1024 / 1024
  }
  // The first 20 openings load code and fill caches that stay anyway, so these don't count as left
  // behind. The limit of 2 MB over the next 200 allows about 10 KB for each.
  const before = await openAndClose(20)
  const after = await openAndClose(200)
  return { name: 'memory left by 200 openings of a page', value: after - before, limit: 2, unit: 'MB' }
}
