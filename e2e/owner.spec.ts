/*
 * Covers what owners do with their apps: announce a release, pay a bonus, move between production
 * and closed testing, reopen, delete, and prove a new app with photos. The tests begin in
 * `openOwnApp`, which ends on the app's page, and go on through dialogs answered by `choose`. They
 * run on one page each, and the outcome is read from the messages and buttons shown there.
 */
import type { Page } from '@playwright/test'
import { expect, signIn, test } from './world.ts'

/**
 * Waits for "Delete app" at the end, so that callers start on the loaded page of the app and not
 * in the list.
 */
async function openOwnApp(page: Page, owner: string, name: string): Promise<void> {
  await signIn(page, owner)
  await page.getByRole('navigation', { name: 'Home' }).getByRole('button', { name: /My apps/ }).click()
  await page.getByRole('button', { name, exact: true }).click()
  await expect(page.getByRole('button', { name: 'Delete app' })).toBeVisible()
}

/**
 * Many dialogs repeat the name of the button that opened them, so the search is kept to the
 * dialog.
 */
const choose = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

/**
 * Returns as soon as the picture is taken. What becomes of it differs from button to button, so
 * the caller checks the message.
 */
async function sendPhoto(page: Page, button: string): Promise<void> {
  await page.getByRole('button', { name: button }).click()
  await choose(page, 'Photograph your computer screen')
  await page.frameLocator('[title="Simulated phone"]').getByRole('button', { name: 'Take picture' }).click()
}

test('an owner announces a release, and pays testers a bonus', async ({ page }) => {
  await openOwnApp(page, 'minh', 'Focus Garden')
  await page.getByRole('button', { name: 'I just released a new version' }).click()
  await page.getByLabel('Version name').fill('9.1.0')
  await page.getByLabel('What’s new').fill('Rain sounds')
  await choose(page, 'Announce release')
  // How many testers are told depends on the data in the world, so any number will do.
  await expect(page.getByText(/^Announced version 9\.1\.0 · notified \d+ testers$/)).toBeVisible()
  await expect(page.getByText(/Version 9\.1\.0 .*0 testers confirmed/)).toContainText('Rain sounds')

  await page.getByRole('button', { name: 'Bonus reward for testers' }).click()
  await page.getByLabel('Bonus points per tester').fill('2')
  await page.getByLabel('Max rewarded testers').fill('10')
  // The fee is part of the button's name: 2 points for up to 10 testers must cost 12, and the
  // message below must give the same sum.
  await choose(page, 'Turn on · fee 12 pts')
  await expect(page.getByText('Bonus turned on (12 pts fee charged)')).toBeVisible()
  await page.getByRole('button', { name: 'Bonus reward for testers' }).click()
  await choose(page, 'Stop bonus')
  await expect(page.getByText('Off — turn on to list the app')).toBeVisible()
})

test('an owner leaves production and returns, opens the app for its fees, and deletes it', async ({ page }) => {
  await openOwnApp(page, 'minh', 'Invoice Pad')
  // The app begins as live in production. It goes back to closed testing, is marked live again,
  // and is then opened to testers in that state.
  await page.getByRole('button', { name: 'Marked by mistake?' }).click()
  await choose(page, 'Back to closed testing')
  await page.getByRole('button', { name: 'App is live in production' }).click()
  await choose(page, 'It’s live')

  await page.getByRole('button', { name: 'Resume accepting testers' }).click()
  await expect(page.getByRole('dialog')).toContainText('Keeping it open costs 3 pts/day')
  await choose(page, 'Resume accepting testers')
  // The day's fee for several apps is paid already; the owner agrees to it all the same.
  await expect(page.getByRole('dialog', { name: 'Fee for testing several apps' })).toContainText('Today is already paid')
  // The second dialog has a button of the same name as the first. The check above waits for its
  // title, so this click cannot land on the first one.
  await choose(page, 'Resume accepting testers')
  await expect(page.getByText('App reopened')).toBeVisible()

  await page.getByRole('button', { name: 'Delete app' }).click()
  await choose(page, 'Delete app')
  await expect(page.getByText(/^App deleted · notified/)).toBeVisible()
  // Seeing the other app first shows that the list has loaded, which gives the missing Invoice Pad
  // its meaning.
  await expect(page.getByRole('button', { name: 'Focus Garden', exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Invoice Pad', exact: true })).toHaveCount(0)
})

test('a new app opens to testers once its Google Group is proven', async ({ page }) => {
  await openOwnApp(page, 'phuc', 'Nhật Ký Khóa Vân Tay')
  await sendPhoto(page, 'Upload Play Console screenshot')
  await expect(page.getByText('Screenshot accepted. You can now tap')).toBeVisible()
  await expect(page.getByAltText('The screenshot that was sent')).toBeVisible()
  // Unlike the first photo, which is accepted at once, this one goes to a review.
  await sendPhoto(page, 'Upload Google’s confirmation')
  await expect(page.getByText('The Judgement Council is reviewing the screenshot')).toBeVisible()
  await page.getByRole('button', { name: 'Resume accepting testers' }).click()
  await expect(page.getByRole('dialog')).toContainText('Has Google approved your changes?')
  // The app opens while that review is still running, once the owner has answered the question in
  // the dialog.
  await choose(page, 'Resume accepting testers')
  await expect(page.getByRole('button', { name: 'Pause accepting testers' })).toBeVisible()
})
