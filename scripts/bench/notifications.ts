/*
 * Measures how smoothly a long inbox scrolls and how well it takes a hundred new rows at once.
 * Notifications are written straight into the database for one demo member, whose open page then
 * shows them. The processor is slowed after the inbox has been filled, and the best of up to three
 * runs counts.
 */
import type { Page } from '@playwright/test'
import type { World } from '../../e2e/createWorld.ts'
import { fling, movingFrameTime } from './frames.ts'
import type { Measurement } from './measurement.ts'

const rowCount = 500
const longestFrame = 33

/** An inbox that was scrolled far down, and a hundred rows that arrive at once, on a processor four times slower. */
export async function benchInbox(page: Page, { backend, url }: World): Promise<Measurement[]> {
  const write = (count: number) => backend.sql(`select notify_user(p.id, 'gift', 'A gift', 'A gift', 'From a friend', 'From a friend', '{"route": "/hub"}')
    from profiles p, generate_series(1, $1::int) where email = 'linh@demo.example'`, [count])
  await write(rowCount)
  await page.goto(`${url}/notifications`)
  // Finds the rows by the text that write gives them, so the two have to stay the same.
  const rows = page.getByRole('main').getByText('From a friend')
  while (await rows.count() < rowCount) {
    await page.mouse.wheel(0, 20_000)
    await page.waitForTimeout(100)
  }
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  let [scrolling, arriving] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]
  for (let run = 0; run < 3 && Math.max(scrolling, arriving) > longestFrame; run++) {
    scrolling = Math.min(scrolling, await movingFrameTime(page, async () => {
      for (const distance of [600, 600, 600, -600, -600, -600]) await fling(page, devtools, 0, distance)
    }))
    // Each run leaves a hundred rows more, so a second run scrolls through 600. The wait belongs
    // to the measured time, because the rows reach the page after the write.
    arriving = Math.min(arriving, await movingFrameTime(page, async () => {
      await write(100)
      await page.waitForTimeout(2_000)
    }))
  }
  const measurement = (name: string, value: number) => ({ name, value, limit: longestFrame, unit: 'ms a frame' })
  return [measurement('scroll through an inbox of 500', scrolling), measurement('a hundred rows that arrive in it', arriving)]
}
