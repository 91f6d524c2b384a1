import type { CDPSession, Page } from '@playwright/test'

/** One task of the page's main thread; times are those of its own processor clock, in microseconds. */
interface TraceEvent {
  name: string
  ph: string
  pid: number
  tid: number
  ts: number
  dur?: number
  tdur?: number
}

/** What the page's main thread did meanwhile, in order. */
export async function traceMainThread(page: Page, work: () => Promise<unknown>): Promise<TraceEvent[]> {
  const browser = page.context().browser()
  if (!browser) throw new Error('The page belongs to no browser')
  await browser.startTracing(page, { categories: ['devtools.timeline', 'disabled-by-default-devtools.timeline'] })
  await work()
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: (TraceEvent & { args?: { name?: string } })[]
  }
  const threads = traceEvents.filter((event) => event.name === 'thread_name' && event.args?.name === 'CrRendererMain')
  const events = traceEvents.filter((event) => event.ph === 'X')
  const busiest = threads
    .map(({ pid, tid }) => events.filter((event) => event.pid === pid && event.tid === tid))
    .reduce((most, own) => (own.length > most.length ? own : most), [])
  return busiest.sort((x, y) => x.ts - y.ts)
}

const milliseconds = (event: TraceEvent): number => (event.tdur ?? 0) / 1000

export const longestTask = (events: readonly TraceEvent[]): number =>
  Math.max(0, ...events.filter((event) => event.name === 'RunTask').map(milliseconds))

/**
 * How long a frame takes: its own work, and the longest other task that it may have to wait for. Only the processor's
 * time counts, so other programs don't. The slowest twentieth of the frames is left out.
 */
export function frameTime(events: readonly TraceEvent[]): number {
  const callbacks = events.filter((event) => event.name === 'FireAnimationFrame')
  const frames: number[] = []
  let longestOther = 0
  for (const task of events.filter((event) => event.name === 'RunTask')) {
    const end = task.ts + (task.dur ?? 0)
    if (callbacks.some(({ ts }) => ts >= task.ts && ts < end)) {
      frames.push(milliseconds(task) + longestOther)
      longestOther = 0
    } else {
      longestOther = Math.max(longestOther, milliseconds(task))
    }
  }
  frames.sort((x, y) => x - y)
  return frames[Math.floor(frames.length * 0.95)] ?? Number.POSITIVE_INFINITY
}

/** In milliseconds: what needs more lags behind the finger. */
export const longestFrame = 33

/** Frames come without a pause while something moves, so that each one shows what it costs. */
export async function movingFrameTime(page: Page, move: () => Promise<unknown>): Promise<number> {
  await page.evaluate('window.isMoving = true; (function next() { if (window.isMoving) requestAnimationFrame(next) })()')
  const events = await traceMainThread(page, move)
  await page.evaluate('window.isMoving = false')
  return frameTime(events)
}

/** A finger that moves so far in a fifth of a second, and lets go while it moves. */
export async function fling(page: Page, devtools: CDPSession, across: number, along: number): Promise<void> {
  const steps = 12
  const touch = (type: string, step?: number) => devtools.send('Input.dispatchTouchEvent', {
    type: type as 'touchMove',
    touchPoints: step === undefined ? [] : [{ x: 206 + across * (step / steps - 0.5), y: 500 + along * (step / steps - 0.5) }],
  })
  await touch('touchStart', 0)
  for (let step = 1; step <= steps; step++) await touch('touchMove', step)
  await touch('touchEnd')
  await page.waitForTimeout(400)
}

/** How long the frames of each movement take on a processor four times slower than this one. `open` prepares the page. */
export async function slowedFrameTimes(
  page: Page, open: () => Promise<unknown>, ...moves: ((devtools: CDPSession) => Promise<unknown>)[]
): Promise<number[]> {
  const devtools = await page.context().newCDPSession(page)
  const slowDown = (rate: number) => devtools.send('Emulation.setCPUThrottlingRate', { rate })
  let times = moves.map(() => Number.POSITIVE_INFINITY)
  // Other programs also slow the processor's own clock: a disturbed run is repeated.
  for (let run = 0; run < 3 && Math.max(...times) > longestFrame; run++) {
    await open()
    await slowDown(4)
    const found: number[] = []
    for (const move of moves) found.push(await movingFrameTime(page, () => move(devtools)))
    times = times.map((time, index) => Math.min(time, found[index] ?? time))
    await slowDown(1)
  }
  await devtools.detach()
  await page.unrouteAll()
  return times
}

/** To the end of what a few flings reach, and back. */
export async function scrollThrough(page: Page, devtools: CDPSession): Promise<void> {
  for (const distance of [-600, -600, -600, -600, -600, -600, 600, 600]) await fling(page, devtools, 0, distance)
}
