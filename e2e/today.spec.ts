/*
 * Drives the home page in a browser as a demo member, a new member and a guest. Each test gets its
 * own world from world.ts, so what one installs or records stays out of the others. The device
 * side is played by window.simulatedPhone, reached through page.evaluate, while the rest goes
 * through the buttons and texts a person would see. Steps within a test build on one another, so
 * their order matters.
 */
import type { Page } from '@playwright/test'
import { expect, signIn, test } from './world.ts'

/**
 * Playwright refuses to click when a locator matches several elements, so the first match is taken
 * in case an app is listed twice.
 */
const openApp = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click()

/** What the member does outside the application. */
const install = (page: Page, packageName: string) => page.evaluate((name) => {
  window.simulatedPhone?.install(name)
  window.simulatedPhone?.back()
}, packageName)

test('a member gets an app from the store, tests it, and finds it missing once it is removed', async ({ page }) => {
  await signIn(page, 'linh')
  await openApp(page, 'Desk Stretch')
  await page.getByRole('button', { name: 'Confirm installed / Install' }).click()
  await install(page, 'com.example.desk_stretch')
  await expect(page.getByText(/^This app isn’t on this device yet/)).toBeVisible()
  // The first click found no package, as the message above says. The same button records the
  // install now that the package is there.
  await page.getByRole('button', { name: 'Confirm installed / Install' }).click()
  await expect(page.getByText('Recorded that you installed this app.')).toBeVisible()
  await page.getByRole('button', { name: 'Test app (open it on this device)' }).click()
  await page.evaluate(() => window.simulatedPhone?.back())
  await expect(page.getByRole('button', { name: /Testing… \d+s/ })).toBeVisible()

  await page.goto('/')
  // A locator is looked up anew at each use, so this one still works after the reload and after
  // going back. The step to the parent is needed because the status text stands beside the button,
  // not in it.
  const row = page.getByRole('button', { name: 'Desk Stretch', exact: true }).locator('..')
  await expect(row).toContainText('Installed · not submitted')
  await page.evaluate(() => window.simulatedPhone?.uninstall('com.example.desk_stretch'))
  await page.reload()
  await expect(row).toContainText('Not found on this device')
  await openApp(page, 'Desk Stretch')
  // The package is still absent from this phone, so the status can return only through the
  // member's own word.
  await page.getByRole('button', { name: 'Installed on another device' }).click()
  await page.goBack()
  await expect(row).toContainText('Installed · not submitted')
})

test('the sections follow a finger and the dots, and favourites wait for the day’s tests', async ({ page }) => {
  await signIn(page, 'linh')
  // With 5 of 12 done the quota is still open, which is why the favourites are held back below.
  await expect(page.getByText('5 / 12')).toBeVisible()
  const devtools = await page.context().newCDPSession(page)
  // Without x the list of touch points is empty, which is how the protocol expects a touchEnd.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: x === undefined ? [] : [{ x, y: 600 }] })
  await touch('touchStart', 380)
  // Together with the start at 380 this is a swipe of 320 pixels to the left, in steps of 80.
  for (const x of [300, 220, 140, 60]) await touch('touchMove', x)
  await touch('touchEnd')
  await page.getByRole('button', { name: 'Showing: apps with bonus rewards' }).click()
  await expect(page.getByText("Finish today's quota to see your favorites list")).toBeVisible()
  await expect(page.getByRole('button', { name: 'Search apps / testers' })).toHaveCount(0)
  await page.getByRole('button', { name: 'Showing: favorite apps' }).click()
  await expect(page.getByRole('button', { name: 'Puzzle Lanes', exact: true })).toBeVisible()
})

test('a new member sees an app at once, also on a small phone', async ({ page }) => {
  // Smaller than the 412 by 915 of the configuration. Ratio 1 below demands that the whole status
  // is visible without scrolling.
  await page.setViewportSize({ width: 360, height: 640 })
  await signIn(page, 'an')
  await expect(page.getByText('Google Group membership not confirmed')).toBeVisible()
  // With its status, which says what to do.
  await expect(page.getByText('Not installed').first()).toBeInViewport({ ratio: 1 })
})

test('a guest tries an app out', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByText(/^Test apps: install and try them freely/)).toBeVisible()
  await openApp(page, 'Desk Stretch')
  await install(page, 'com.example.desk_stretch')
  await page.getByRole('button', { name: 'Confirm installed / Install' }).click()
  await page.getByRole('button', { name: 'Submit a trial report (0 points)' }).click()
  await expect(page).toHaveURL(/\/report$/)
})
