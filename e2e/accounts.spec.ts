import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { expect, signIn, test, type World } from './world.ts'

const phoneOf = (page: Page) => page.frameLocator('iframe[title="Simulated phone"]')

/** The link in the latest mail that the backend has written. */
function mailedLink({ backend }: World): string {
  const folder = join(backend.dataFolder, 'mails')
  const latest = readdirSync(folder).filter((name) => name.endsWith('.txt')).sort().at(-1) ?? ''
  return /http\S+/.exec(readFileSync(join(folder, latest), 'utf8'))?.[0] ?? ''
}

test('a forgotten password is replaced through the link in a mail, which works once', async ({ page, world }) => {
  await page.goto('/login')
  await page.getByRole('button', { name: 'Forgot password?' }).click()
  await page.getByRole('textbox', { name: 'Email' }).fill(' hieu@demo.example ')
  await page.getByRole('button', { name: 'Send reset link' }).click()
  await expect(page.getByText('Sent to hieu@demo.example.')).toBeVisible()

  const link = mailedLink(world)
  await page.goto(link)
  await page.getByLabel('New password', { exact: true }).fill('brand-new')
  await page.getByLabel('Confirm new password').fill('brand-new')
  await page.getByRole('button', { name: 'Save password' }).click()
  await expect(page.getByText('Password changed')).toBeVisible()
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()

  await page.evaluate(() => localStorage.clear())
  await page.goto(link)
  await expect(page.getByText('This link does not work')).toBeVisible()
  await signIn(page, 'hieu', 'brand-new')
})

test('Google signs in from the phone, or in the browser when the phone lets the user down', async ({ page }) => {
  await page.goto('/login')
  const google = page.getByRole('button', { name: 'Continue with Google' })
  const inBrowser = page.getByRole('button', { name: 'Sign in with Google via browser' })
  await expect(google).toBeVisible()
  await expect(inBrowser).toBeHidden()
  await google.click()
  await phoneOf(page).getByText('Let it fail').click()
  await phoneOf(page).getByRole('button', { name: 'No account picker' }).click()
  await expect(page.getByText('Could not open the Google account picker')).toBeVisible()

  await inBrowser.click()
  await page.getByRole('link', { name: 'Cancel' }).click()
  await expect(page.getByText('Google sign-in canceled')).toBeVisible()

  await google.click()
  await phoneOf(page).getByRole('button', { name: /Thu Hà/ }).click()
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()
})

test('a new member is led through the first steps to the starter points', async ({ page, world }) => {
  await page.goto('/register')
  await page.getByLabel('Display name').fill('First Steps')
  await page.getByLabel('Email').fill('first-steps@example.org')
  await page.getByLabel('Password', { exact: true }).fill('secret-1')
  await page.getByLabel('Confirm password').fill('secret-1')
  await page.getByRole('button', { name: 'Sign up' }).click()

  await page.getByRole('button', { name: 'Onboarding 0/100' }).click()
  await page.getByRole('checkbox', { name: 'I have read and agree to the rules' }).check()
  await page.getByRole('button', { name: 'Confirm (+25 points)' }).click()
  await expect(page.getByText('You got +25 points. Welcome!')).toBeVisible()
  await page.goBack()

  await page.getByRole('button', { name: 'Onboarding 25/100' }).click()
  await page.getByLabel('Email used to join').fill('play@example.org')
  await page.getByRole('button', { name: 'I have joined the group' }).click()
  await expect(page.getByText('Recorded — the system syncs with the group')).toBeVisible()
  await page.getByRole('button', { name: 'Open the Today tab' }).click()
  await expect(page.getByText('checking whether play@example.org has joined')).toBeVisible()
  await world.moveClock('30 minutes')
  await page.getByRole('button', { name: 'Check again' }).click()

  await page.getByRole('button', { name: 'Onboarding 50/100 · Step 3' }).click()
  await page.getByRole('button', { name: 'Open the question' }).click()
  for (let point = 0; point < 4; point++) await page.getByRole('button', { name: 'Got it' }).first().click()
  await expect(page.getByText('You received +30 points for this question.').first()).toBeVisible()
  await page.goBack()
  await expect(page.getByText('80 / 100 points')).toBeVisible()
})
