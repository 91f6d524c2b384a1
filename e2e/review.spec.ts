/*
 * Follows reports after they were sent: the owner's inbox, the history of one app, the comparison
 * of similar photos, and the list of a tester's own reports. The journeys sign in as demo members
 * and rely on reports that are already in the demo data. The first one opens a second phone on the
 * same world, so that the tester sees what the owner has just done.
 */
import type { Page } from '@playwright/test'
import { expect, openPhone, signIn, test } from './world.ts'

const reports = (page: Page) => page.getByRole('article')

test('an owner answers, rewards and rejects a report, and its tester sees why', async ({ page, browser, world }) => {
  await signIn(page, 'minh')
  await page.goto('/reports/inbox')
  const report = page.getByRole('article', { name: 'Nhi Tím · Invoice Pad' })
  await report.getByRole('button', { name: 'Reply' }).click()
  await page.getByRole('textbox').fill('Which button do you mean?')
  // "Back" by accident: the text is still there.
  await page.goBack()
  await report.getByRole('button', { name: 'Reply' }).click()
  // Nothing was typed again, so the reply expected below can only come from the text that was
  // kept.
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await expect(page.getByText('Reply sent to Nhi Tím.')).toBeVisible()
  await expect(report).toContainText(/Minh Phạm replied \(.*\): Which button do you mean\?/)

  await report.getByRole('button', { name: 'Gift points for feedback' }).click()
  // Filling a slider sets its value, and the button below takes the amount into its name.
  await page.getByRole('slider').fill('2')
  await page.getByRole('button', { name: 'Gift 2 points' }).click()
  await expect(page.getByText(/^Gifted 2 points to Nhi Tím\. You have \d+ points left\.$/)).toBeVisible()
  await expect(report.getByRole('button', { name: /^Gifted 2 · again after/ })).toBeDisabled()

  await report.getByRole('button', { name: 'Reject' }).click()
  // The report has a button of the same name, so this one is looked up inside the dialog.
  const reject = page.getByRole('dialog').getByRole('button', { name: 'Reject' })
  // Four characters with the blanks but two without them: not enough of a reason, so the button
  // stays disabled.
  await page.getByLabel('Reason (required)').fill(' no ')
  await expect(reject).toBeDisabled()
  await page.getByLabel('Reason (required)').fill('This is another app')
  await reject.click()
  await expect(page.getByText(/^Rejected; Nhi Tím lost \d+ points\.$/)).toBeVisible()
  // A rejected report leaves the inbox.
  await expect(report).toHaveCount(0)

  const tester = await openPhone(browser, world)
  await signIn(tester, 'nhi')
  await tester.goto('/reports/mine')
  // The reason typed by the owner singles out the report among the tester's own.
  const own = reports(tester).filter({ hasText: 'Rejected by the app owner: This is another app' })
  await expect(own).toContainText('Minh Phạm gifted +2 points')
  await own.getByRole('button', { name: 'Resubmit today' }).click()
  await expect(tester).toHaveURL(/\/apps\/[^/]+\/report$/)
})

test('an owner goes through one app’s reports, back in time and tester by tester', async ({ page }) => {
  await signIn(page, 'minh')
  await page.goto('/reports/inbox')
  await page.getByRole('button', { name: /Tuấn_dev.*Invoice Pad$/ }).click()
  await expect(page).toHaveURL(/\/apps\//)
  // The id is taken from the address: `/apps/x` becomes `/apps/x/reports`, and a query would be
  // dropped. The check above has to pass first, or the address could still be that of the inbox.
  await page.goto(`${new URL(page.url()).pathname}/reports`)
  const summary = page.getByText(/\(50 reports loaded\)$/)
  await expect(summary).toBeVisible()

  await page.getByRole('button', { name: 'Show reports awaiting review first' }).click()
  // A locator looks again at each use, so after the report is accepted this may stand for another
  // one.
  const first = reports(page).first()
  await expect(first).toContainText('Awaiting owner review')
  await first.getByRole('button', { name: 'Accept' }).click()
  await expect(page.getByText(/^Accepted .*’s report\. You got \+5 points for reviewing the same day\.$/)).toBeVisible()

  await page.getByRole('button', { name: 'Load older days' }).click()
  // Either a second batch of 50 arrives and more may follow, or the history ends there and the
  // summary gives totals without the note about loading.
  await expect(page.getByText(/\(100 reports loaded\)$|^\d+ days with reports · \d+ testers$/)).toBeVisible()

  await page.getByRole('button', { name: 'Group by tester' }).click()
  await page.getByRole('button', { name: 'Tuấn_dev', exact: true }).click()
  await expect(page.getByRole('heading', { name: 'Tuấn_dev’s reports' })).toBeVisible()
  await page.getByRole('button', { name: 'Compare photos by day' }).click()
  await page.getByRole('button', { name: /^Photo 1\// }).first().click()
  await expect(page.getByRole('dialog')).toContainText(/\d\d\/\d\d\/\d{4} · photo 1\/\d/)
  // Going back closes the photo.
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a suspected photo leads to the earlier one it is like', async ({ page }) => {
  await signIn(page, 'minh')
  await page.goto('/reports/inbox')
  await page.getByRole('button', { name: /^Photo \d\/\d is \d+% similar to photo/ }).first().click()
  const viewer = page.getByRole('dialog')
  // Percentages and photo numbers are matched by pattern, as they depend on the demo pictures.
  await expect(viewer).toContainText(/\d+% similar to photo \d\/\d from/)
  await viewer.getByRole('button', { name: 'Show matching photo' }).click()
  // The same dialog now shows the other side of the pair, and its text turns from "similar to"
  // into "Matched by".
  await expect(viewer).toContainText(/Matched by photo \d\/\d from/)
})

test('reports on one’s own apps wait for the day’s tests, one’s own reports don’t', async ({ page }) => {
  await signIn(page, 'linh')
  await page.goto('/reports/inbox')
  // The number of tests still to do is left open. The list of one's own reports is opened next, by
  // the same member on the same day, and shows its entries regardless.
  await expect(page.getByText(/^Quota not met: test \d+ more apps today before you can see reports on your apps\.$/)).toBeVisible()
  await page.goto('/reports/mine')
  await expect(reports(page).first()).toBeVisible()
})
