/*
 * Follows one test report through a day: linh installs and tests Focus Garden, sends a report with
 * two pictures and feedback, and minh replies and accepts it. Control passes from linh's `page` to
 * minh's `owner` page and back, and the two meet only through the data in `world`. The end checks
 * linh's side again: the status, the reply, the 7 points in the ledger, and the streak on the next
 * day.
 */
import type { Page } from '@playwright/test'
import { expect, openPhone, signIn, test } from './world.ts'

const phoneOf = (page: Page) => page.frameLocator('iframe[title="Simulated phone"]')

test('a member tests an app of another one, who answers and accepts, and both earn points', async ({ page, browser, world }) => {
  // Two people and the next day.
  test.slow()
  // Installed before signing in, so that timers the app starts later run on the clock that
  // fastForward moves.
  await page.clock.install()
  await signIn(page, 'linh')
  // Vocab cards is on the phone from the start, so it can open as the next app without a visit to
  // the store, which Focus Garden has to make.
  await page.evaluate(() => window.simulatedPhone?.install('com.example.vocab_cards'))
  const phone = phoneOf(page)

  // From the list of today's apps to the store and back.
  await page.getByRole('button', { name: 'Focus Garden', exact: true }).click()
  // A locator is looked up anew at each use. The first click leads to the store because the app is
  // missing, the second records the installation.
  const confirmInstalled = page.getByRole('button', { name: 'Confirm installed / Install' })
  await confirmInstalled.click()
  await phone.getByRole('button', { name: 'Install', exact: true }).click()
  await phone.getByRole('button', { name: 'Back to Quorvel' }).click()
  await confirmInstalled.click()
  await expect(page.getByText('Recorded that you installed this app.')).toBeVisible()

  await page.getByRole('button', { name: 'Test app (open it on this device)' }).click()
  await expect(phone.getByRole('main', { name: 'Focus Garden' })).toBeVisible()
  await page.clock.fastForward(16_000)
  // Two pictures are needed, as two are picked from the gallery below and the button there must
  // read "Add (2)".
  for (const _ of [1, 2]) await page.evaluate(() => window.simulatedPhone?.screenshot())
  await phone.getByRole('button', { name: 'Back to Quorvel' }).click()

  await page.getByRole('button', { name: 'Submit today’s report (+7)' }).click()
  await page.getByRole('button', { name: 'Choose a screenshot' }).click()
  for (const index of [0, 1]) await phone.getByRole('listitem').getByRole('button').nth(index).click()
  await phone.getByRole('button', { name: 'Add (2)' }).click()
  await expect(page.getByAltText('Picked screenshot')).toHaveCount(2)
  await page.getByLabel(/^Feedback/).pressSequentially('The rain is calming. Could the timer go on while the phone is locked?')

  // The report goes out while the next app opens by itself.
  const sent = page.waitForResponse((response) => response.url().endsWith('/rpc/submit_report') && response.ok())
  // The wait for the response is set up before this click, since the answer may arrive while the
  // next app is still opening.
  await page.getByRole('button', { name: 'Send & test next app' }).click()
  await expect(phone.getByRole('main', { name: 'Vocab cards' })).toBeVisible()
  await phone.getByRole('button', { name: 'Back to Quorvel' }).click()
  await expect(page.getByRole('heading', { name: 'Report: Học Từ Vựng' })).toBeVisible()
  // Makes sure the server has stored the report before minh looks for it.
  await sent

  const owner = await openPhone(browser, world)
  await signIn(owner, 'minh')
  await owner.getByRole('navigation', { name: 'Home' }).getByRole('button', { name: /My apps/ }).click()
  await owner.getByRole('button', { name: /reports awaiting your review/ }).click()
  const report = owner.getByRole('article', { name: 'Linh Trần · Focus Garden' })
  await expect(report).toContainText('The rain is calming.')
  await report.getByRole('button', { name: 'Reply' }).click()
  await owner.getByRole('textbox').fill('It will from the next version on')
  await owner.getByRole('button', { name: 'Send', exact: true }).click()
  await expect(report).toContainText('It will from the next version on')
  await report.getByRole('button', { name: 'Accept' }).click()
  await expect(owner.getByText('Accepted Linh Trần’s report. You got +5 points for reviewing the same day.')).toBeVisible()
  await expect(report).toHaveCount(0)

  await page.goto('/reports/mine')
  const own = page.getByRole('article', { name: /Focus Garden$/ })
  await expect(own).toContainText('Accepted')
  await expect(own).toContainText('It will from the next version on')
  await page.goto('/ledger')
  // The 7 points are those promised on the submit button.
  await expect(page.getByRole('main')).toContainText(/Focus Garden\s*\+7/)

  await world.moveClock('1 day')
  await page.goto('/')
  // Steps up to the button's parent, where the streak text is looked for.
  const row = page.getByRole('button', { name: 'Focus Garden', exact: true }).locator('..')
  await expect(row).toContainText('1-day streak · submit today')
})
