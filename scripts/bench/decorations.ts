/*
 * Measures what the interface gallery's decorations and picture rows cost the page's main thread.
 * One page goes through the cases in turn: moving decorations, reduced motion, a page that says it
 * is hidden, and a long scroll. Frames and scrolling are traced on a slowed processor, whereas the
 * two quiet cases only count wake-ups at normal speed. Each case changes the state of the page or
 * the processor, so the resets between them are part of the measurement.
 */
import type { Page } from '@playwright/test'
import { frameTime, longestTask, traceMainThread } from './frames.ts'
import type { Measurement } from './measurement.ts'

const gallery = (origin: string, section: string) => `${origin}/src/ui/gallery/index.html?section=${section}`

/** Frames come without a pause, so that each one shows what it costs. */
const runFrames = (page: Page, length: number) => page.evaluate(`new Promise((resolve) => {
  const end = performance.now() + ${length}
  requestAnimationFrame(function next(now) { now < end ? requestAnimationFrame(next) : resolve() })
})`)

/** Timers and frames that the page runs by itself within three seconds. */
export async function countWakeUps(page: Page): Promise<number> {
  // what is under way may end
  await page.waitForTimeout(1500)
  const events = await traceMainThread(page, () => page.waitForTimeout(3000))
  // Counts callbacks that really ran, so a timer that is set but not yet due doesn't show.
  return events.filter(({ name }) => name === 'TimerFire' || name === 'FireAnimationFrame').length
}

/** The interface kit's decorations and pictures, on a processor four times slower than this one. */
export async function benchDecorations(page: Page, origin: string): Promise<Measurement[]> {
  const devtools = await page.context().newCDPSession(page)
  const slowDown = (rate: number) => devtools.send('Emulation.setCPUThrottlingRate', { rate })

  await page.goto(gallery(origin, 'crowd'))
  // Loading and its first animations finish at full speed, outside the trace.
  await page.waitForTimeout(3000)
  await slowDown(4)
  const frame = frameTime(await traceMainThread(page, () => runFrames(page, 5000)))
  await slowDown(1)

  await page.emulateMedia({ reducedMotion: 'reduce' })
  const withoutMotion = await countWakeUps(page)
  // Motion is allowed again first, so that a count of zero in the next case comes from the hidden
  // state and not from this setting.
  await page.emulateMedia({ reducedMotion: null })
  // Only the page's scripts see this state: the property on the document covers the inherited one,
  // and the event tells listeners to look. The browser doesn't pause anything by itself, so what
  // stops was stopped by the page. The next navigation brings a new document without the override.
  await page.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  const hidden = await countWakeUps(page)

  await page.goto(gallery(origin, 'list'))
  await page.waitForTimeout(3000)
  await slowDown(4)
  // A negative distance scrolls down: 10,000 pixels at 3,000 a second take a little over three
  // seconds.
  const task = longestTask(await traceMainThread(page, () => devtools.send('Input.synthesizeScrollGesture', {
    x: 200, y: 500, yDistance: -10_000, speed: 3000, gestureSourceType: 'touch',
  })))
  await slowDown(1)
  await devtools.detach()
  return [
    { name: 'a screen with 35 decorations', value: frame, limit: 33, unit: 'ms a frame' },
    { name: 'decorations without motion', value: withoutMotion, limit: 0, unit: 'timers and frames' },
    { name: 'decorations of a hidden page', value: hidden, limit: 0, unit: 'timers and frames' },
    { name: 'scroll through 200 rows with pictures', value: task, limit: 50, unit: 'ms for the longest task' },
  ]
}
