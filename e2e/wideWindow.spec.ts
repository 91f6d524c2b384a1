/*
 * Checks that a window wider than a phone still shows the application in a phone's width. One test
 * records the root's width frame by frame while the page loads, which would expose a brief wide
 * layout. The other measures the same pages at 430 and 1280 pixels and compares where the visible
 * elements stand.
 */
import type { Page } from '@playwright/test'
import { expect, signIn, test } from './world.ts'

test.use({ viewport: { width: 1280, height: 800 } })

declare global {
  interface Window {
    /** Of the application, in the order in which they were seen. */
    widths: number[]
  }
}

test('the application is as wide as a phone from its first picture on', async ({ page }) => {
  await page.addInitScript(() => {
    window.widths = []
    // Runs again on each frame but notes a width only when it changes, and only once the root has
    // content. A page that began wide would leave [1280, 430] instead of [430].
    requestAnimationFrame(function look() {
      const root = document.getElementById('root')
      if (root?.firstElementChild && root.clientWidth !== window.widths.at(-1)) window.widths.push(root.clientWidth)
      requestAnimationFrame(look)
    })
  })
  await page.goto('/')
  await expect(page.frameLocator('[title="Simulated phone"]').getByRole('button').first()).toBeVisible()
  expect(await page.evaluate(() => window.widths)).toEqual([430])
})

/** Where everything on the page stands within the phone. */
async function layoutIn(page: Page, width: number): Promise<string[]> {
  await page.setViewportSize({ width, height: 800 })
  // The body's left edge is above 0 only in the wide layout, so this waits until the page has
  // adapted to the new size.
  await page.waitForFunction((isWide) => document.body.getBoundingClientRect().left > 0 === isWide, width > 430)
  return page.evaluate(() => {
    const { left } = document.body.getBoundingClientRect()
    // Inert parts are left out with all they contain, and so are elements without a box, such as
    // those under display: none.
    const shown = [...document.querySelectorAll('#root :not([inert], [inert] *)')].filter((element) => element.getClientRects().length > 0)
    return shown.map((element) => {
      const { x, y, width, height } = element.getBoundingClientRect()
      return `${element.tagName} ${element.getAttribute('class') ?? ''} ${[x - left, y, width, height].map(Math.round).join()}`
    })
  })
}

test('pages look as they do on a phone of that width', async ({ page, world }) => {
  const [request] = await world.backend.sql<{ id: string }>(`select id from vouch_requests where status = 'open'`)
  await signIn(page, 'ha')
  for (const [path, lastToCome] of [[`/bail/${request?.id}`, /others? who needs? a vouch/], ['/admin', 'Người dùng']] as const) {
    await page.goto(path)
    await expect(page.getByText(lastToCome).first()).toBeAttached()
    // Content that arrives between the two measurements would make them differ, so both are taken
    // again until they agree.
    await expect(async () => {
      const onPhone = await layoutIn(page, 430)
      expect(await layoutIn(page, 1280)).toEqual(onPhone)
    }).toPass({ timeout: 20_000 })
  }
})
