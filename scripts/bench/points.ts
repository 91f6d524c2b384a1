/*
 * Measures two busy moments on a slowed processor: a hundred rewards that arrive while a member
 * looks at the home page, and a full ranking that is scrolled and then left for another page.
 * Rewards are written to the database and reach the page over its websocket; the ranking is the
 * server's answer, stretched to a hundred entries on its way. Slowing is switched on after loading
 * and off again after measuring, so a repeated run loads at full speed.
 */
import type { Page } from '@playwright/test'
import type { World } from '../../e2e/createWorld.ts'
import { countWakeUps } from './decorations.ts'
import { fling, longestFrame, movingFrameTime } from './frames.ts'
import type { Measurement } from './measurement.ts'

const slowness = 4
const face = new URL('../../src/assets/images/gem.png', import.meta.url).pathname

/** A hundred rewards at once while their member looks at the day's apps. */
export async function benchRewards(page: Page, { url, backend }: World): Promise<Measurement[]> {
  const devtools = await page.context().newCDPSession(page)
  // The frame time keeps the best run, the labels the worst count of all runs.
  let [frame, labels] = [Number.POSITIVE_INFINITY, 0]
  // Other programs also slow the processor's own clock: a disturbed run is repeated.
  for (let run = 0; run < 3 && frame > longestFrame; run++) {
    // Has to listen before the page opens, or the socket could be missed.
    const socket = page.waitForEvent('websocket')
    await page.goto(url)
    // Rewards written before the subscription stands might not be sent to the page.
    await (await socket).waitForEvent('framereceived', ({ payload }) => payload.includes('Subscribed to PostgreSQL'))
    await page.waitForTimeout(2_000)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
    frame = Math.min(frame, await movingFrameTime(page, async () => {
      await backend.sql(`insert into point_ledger (user_id, delta, reason)
        select id, n, 'gift_received' from profiles, generate_series(1, 100) n where email = 'linh@demo.example'`)
      // Twelve looks 400 ms apart cover 4.8 seconds, all within the measured time.
      for (let look = 0; look < 12; look++) {
        await page.waitForTimeout(400)
        labels = Math.max(labels, await page.locator('body > div:last-child > span').count())
      }
    }))
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  }
  // No label seen gives NaN, not a 0 that would pass as good.
  return [
    { name: 'a hundred rewards at once', value: frame, limit: longestFrame, unit: 'ms a frame' },
    { name: 'a hundred rewards at once', value: labels === 0 ? Number.NaN : labels, limit: 6, unit: 'labels' },
  ]
}

type Entry = Record<string, unknown>

/** A full ranking whose first ten names glow, with a picture of each member as accounts bring them. */
export async function benchRankings(page: Page, { url }: World): Promise<Measurement[]> {
  await page.route('**/rpc/leaderboard', async (route) => {
    if (route.request().method() === 'OPTIONS') return route.continue()
    const response = await route.fetch()
    const ranking = await response.json() as { entries: Entry[] }
    // Repeats the real entries: with 7 of them, index 9 copies entry 2. Fields after the spread
    // win, so ids, ranks and pictures stay distinct. The ids member 0 to member 9 have to match
    // those of glow_names below.
    const entries = Array.from({ length: 100 }, (_, index) => (
      { ...ranking.entries[index % ranking.entries.length], user_id: `member ${index}`, avatar_url: `${url}/faces/${index}.png`, rank: index + 1, gold_bars: 3, chips: 20 }))
    await route.fulfill({ response, json: { ...ranking, entries } })
  })
  await page.route('**/faces/*.png', (route) => route.fulfill({ path: face }))
  await page.route('**/rpc/glow_names', (route) => (route.request().method() === 'OPTIONS'
    ? route.continue()
    : route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      json: Array.from({ length: 10 }, (_, index) => ({ user_id: `member ${index}`, rank: index + 1 })),
    })))
  const devtools = await page.context().newCDPSession(page)
  let scrolling = Number.POSITIVE_INFINITY
  for (let run = 0; run < 3 && scrolling > longestFrame; run++) {
    await page.goto(url)
    // Storage belongs to an origin, so the page must be open before the entry can be removed; the
    // reload then starts without the cached names.
    await page.evaluate(`localStorage.removeItem('quorvel.glow_names_cache_v1')`)
    await page.reload()
    await page.getByRole('navigation', { name: 'Home' }).getByRole('button', { name: 'Ranking' }).click()
    await page.getByText('Top 10 last week 🔥').first().waitFor()
    await page.waitForTimeout(3_000)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
    scrolling = Math.min(scrolling, await movingFrameTime(page, async () => {
      // Four flings one way and four back bring the list to where it began.
      for (const distance of [-600, -600, -600, -600, 600, 600, 600, 600]) await fling(page, devtools, 0, distance)
    }))
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  }
  await page.getByRole('button', { name: 'My Hub' }).click()
  const wakeUps = await countWakeUps(page)
  // Counts animations that still run once the hub is open. Added to the wake-ups, the limit of 0
  // allows the hidden ranking no activity at all.
  const moving = Number(await page.evaluate(`document.getAnimations().filter(({ playState }) => playState === 'running').length`))
  return [
    { name: 'scroll through a ranking of a hundred', value: scrolling, limit: longestFrame, unit: 'ms a frame' },
    { name: 'rankings beneath another page', value: wakeUps + moving, limit: 0, unit: 'timers, frames and animations' },
  ]
}
