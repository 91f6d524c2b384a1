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
const layoutOf = (page: Page) => page.evaluate(() => {
  const { left } = document.body.getBoundingClientRect()
  return [...document.querySelectorAll('#root *')].map((element) => {
    const { x, y, width, height } = element.getBoundingClientRect()
    return `${element.tagName} ${[x - left, y, width, height].map(Math.round).join()} ${element.textContent.slice(0, 40)}`
  })
})

test('pages look as they do on a phone of that width', async ({ page, world }) => {
  const [request] = await world.backend.sql<{ id: string }>(`select id from vouch_requests where status = 'open'`)
  await signIn(page, 'ha')
  // No countdown changes its text meanwhile.
  await page.clock.setFixedTime(Date.now())
  for (const [path, text] of [[`/bail/${request?.id}`, 'Chip in points'], ['/admin', 'Users']] as const) {
    await page.setViewportSize({ width: 430, height: 800 })
    await page.goto(path)
    await expect(page.getByText(text).first()).toBeVisible()
    await page.waitForLoadState('networkidle')
    const onPhone = await layoutOf(page)
    await page.setViewportSize({ width: 1280, height: 800 })
    await expect.poll(() => layoutOf(page), path).toEqual(onPhone)
  }
})
