/*
 * Covers the ways into the app and its exceptional states: signing up as a visitor, maintenance, a
 * lost connection and an unknown address. The first journey starts signed out and the other two as
 * a demo member. Maintenance is switched on in the backend, while the lost connection is imitated
 * in the browser.
 */
import { expect, signIn, test } from './world.ts'

test('a visitor looks around, signs up and lands on the home of five tabs', async ({ page }) => {
  await page.goto('/')
  await expect(page).toHaveTitle('Quorvel 12 testers')
  await expect(page.getByText('Sign in to post your app')).toBeVisible()
  await page.getByRole('button', { name: 'Account' }).click()
  await page.getByRole('button', { name: 'Sign up' }).click()
  await page.getByLabel('Display name').fill('New Member')
  // The time in the address makes it a new one on each run, so signing up doesn't meet an account
  // from before.
  await page.getByLabel('Email').fill(`new-${Date.now()}@example.org`)
  // Without `exact` the label "Confirm password" would match as well.
  await page.getByLabel('Password', { exact: true }).fill('secret-1')
  await page.getByLabel('Confirm password').fill('secret-2')
  await page.getByRole('button', { name: 'Sign up' }).click()
  await expect(page.getByText('Passwords do not match')).toBeVisible()
  // Just this field is corrected, so the rest of the form must have kept its content.
  await page.getByLabel('Confirm password').fill('secret-1')
  await page.getByRole('button', { name: 'Sign up' }).click()
  const tabs = page.getByRole('navigation', { name: 'Home' }).getByRole('button')
  // A list checks number and order too: exactly these five tabs, from left to right.
  await expect(tabs).toHaveText([/Today/, /My apps/, /Group test/, /Ranking/, /Profile/])
})

test('maintenance covers every page and ends by itself', async ({ page, world }) => {
  await signIn(page, 'linh')
  world.backend.setMaintenance({ message: 'Bảo trì đến 9 giờ', message_en: 'Back at 9' })
  try {
    await page.goto('/hub')
    await expect(page.getByRole('heading', { name: 'Under maintenance' })).toBeVisible()
    await expect(page.getByText('Back at 9')).toBeVisible()
  } finally {
    // Runs even if an expectation above fails, so the backend doesn't stay in maintenance.
    world.backend.setMaintenance(undefined)
  }
  await page.getByRole('button', { name: 'Retry now' }).click()
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()
})

test('without network the home keeps what it knows, and a wrong address says so', async ({ page, context }) => {
  await signIn(page, 'linh')
  // The list must have arrived before the network goes, or there would be nothing to keep.
  await expect(page.getByText('Apps to test').first()).toBeVisible()
  // Data requests fail while the page's own files still load, so the reload works. The reload
  // clears the page's memory, and what shows afterwards must have been stored.
  await context.route('**/rest/v1/**', (route) => route.abort())
  await page.reload()
  await expect(page.getByText('Apps to test').first()).toBeVisible()
  await page.goto('/no/such/page')
  await expect(page.getByText('The path /no/such/page does not exist or was removed.')).toBeVisible()
  await page.getByRole('button', { name: 'Go to home' }).click()
  await expect(page.getByText('Apps to test').first()).toBeVisible()
})
