/*
 * Drives the simulated phone and the report form for the tests that send reports. `startTesting`
 * comes first, since it sets up the clock that `testFor` moves on; `openForm` then leads to the
 * form on which `testFor` and `pickNewest` press their buttons.
 */
import type { Page } from '@playwright/test'
import { expect, signIn } from './world.ts'

/**
 * The phone is an iframe, and locators of the page itself don't reach into it.
 */
const phoneOf = (page: Page) => page.frameLocator('iframe[title="Simulated phone"]')

/** A tester who has these apps on the phone, and a clock that can be moved on. */
export async function startTesting(page: Page, who: string, ...packageNames: string[]): Promise<void> {
  // Must come before the first page loads, so that its scripts start out with the movable clock.
  await page.clock.install()
  await page.goto('/login')
  await page.evaluate((names) => names.forEach((name) => window.simulatedPhone?.install(name)), packageNames)
  await signIn(page, who)
}

export async function openForm(page: Page, appName: string): Promise<void> {
  await page.getByRole('button', { name: appName, exact: true }).click()
  await page.getByRole('button', { name: /^Submit today’s report/ }).click()
  await expect(page.getByRole('heading', { name: `Report: ${appName}` })).toBeVisible()
}

export async function testFor(page: Page, seconds: number): Promise<void> {
  await page.getByRole('button', { name: 'Test App' }).click()
  await page.evaluate(() => window.simulatedPhone?.back())
  // The clock takes milliseconds: 5 seconds become 5000.
  await page.clock.fastForward(seconds * 1000)
}

export async function pickNewest(page: Page, count: number, opener = 'Choose a screenshot'): Promise<void> {
  await page.getByRole('button', { name: opener }).click()
  const pictures = phoneOf(page).getByRole('listitem').getByRole('button')
  // Takes the entries from the top of the phone's list; with a count of 2 these are numbers 0 and
  // 1.
  for (let index = 0; index < count; index++) await pictures.nth(index).click()
  await phoneOf(page).getByRole('button', { name: /^Add \(/ }).click()
}

export const picked = (page: Page) => page.getByAltText('Picked screenshot')
