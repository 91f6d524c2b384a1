/*
 * Walks a tester through sending a report: which screenshots are let in, what survives a broken
 * connection, and what happens without a launch on this phone. The steps come from reporting.ts,
 * while pictures are put on the phone through `window.simulatedPhone` inside the page. The form
 * must be open before pictures are picked, and the test of the app comes before the sending unless
 * the missing launch is itself the subject.
 */
import { openForm, picked, pickNewest, startTesting, testFor } from './reporting.ts'
import { expect, signIn, test } from './world.ts'

test('only fresh, unchanged screenshots of the test get into a report', async ({ page }) => {
  await startTesting(page, 'linh', 'com.example.vocab_cards')
  await openForm(page, 'Học Từ Vựng')
  // Five seconds are too few, so the form still shows its countdown. The 15 seconds added below
  // make 20, the figure that the next test passes in one go.
  await testFor(page, 5)
  await expect(page.getByText(/Wait \d+s$/)).toBeVisible()
  await page.clock.fastForward(15_000)
  await page.evaluate(async () => {
    const { simulatedPhone } = window
    // This runs in the page, so `Date.now()` is the page's clock, which has already been moved on;
    // the ages count back from there.
    const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000)
    await simulatedPhone?.screenshot({ takenAt: minutesAgo(5) })
    // 1441 minutes, one more than a full day.
    await simulatedPhone?.screenshot({ takenAt: minutesAgo(24 * 60 + 1) })
    await simulatedPhone?.screenshot({ software: 'Snapseed 2.0' })
    await simulatedPhone?.screenshot()
    await simulatedPhone?.screenshot()
  })
  await pickNewest(page, 5)
  // Five were picked: one is edited and two are too old, which leaves the two counted below. The
  // `s` flag lets `.*` run across a line break between the two messages.
  await expect(page.getByText(/Removed 1 screenshot\(s\) edited with photo-editing software.*Removed 2 screenshot\(s\) taken before 15 seconds/s)).toBeVisible()
  await expect(picked(page)).toHaveCount(2)
  await page.getByRole('button', { name: 'Send report' }).click()
  await expect(page.getByRole('dialog')).toContainText('Report submitted')
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(page.getByText(/^Submitted today/)).toBeVisible()
})

test('a report cut off from the network comes back whole, and what is written after a lost answer still arrives', async ({ page, world }) => {
  await startTesting(page, 'nam', 'com.example.vocab_cards')
  await openForm(page, 'Học Từ Vựng')
  await testFor(page, 20)
  await page.evaluate(() => window.simulatedPhone?.screenshot())
  await page.evaluate(() => window.simulatedPhone?.screenshot())
  await pickNewest(page, 2)
  await page.getByLabel(/^Feedback/).pressSequentially('The cards turn too fast.')
  // The request is dropped in the browser, so the server has no report yet.
  await page.route('**/rpc/submit_report', (route) => route.abort())
  await page.getByRole('button', { name: 'Send & Home' }).click()
  await expect(page.getByText('Could not send the report for Học Từ Vựng')).toBeVisible()

  await page.unroute('**/rpc/submit_report')
  await page.getByRole('button', { name: 'Học Từ Vựng', exact: true }).click()
  await expect(picked(page)).toHaveCount(2)
  await expect(page.getByLabel(/^Feedback/)).toHaveValue('The cards turn too fast.')

  // This time it arrives, but no answer comes back, not even to the question whether it did.
  await page.route(/rpc\/(submit_report|app_detail)$/, async (route) => {
    // `fetch` carries the report to the server and the abort then hides the answer: the report is
    // stored, yet the page sees a failure.
    if (route.request().url().endsWith('submit_report')) await route.fetch()
    await route.abort()
  })
  const send = page.getByRole('button', { name: 'Send report' })
  await send.click()
  await expect(send).toBeEnabled({ timeout: 30_000 })
  await expect(page.getByText('No network connection')).toBeVisible()
  await page.unroute(/rpc\/(submit_report|app_detail)$/)
  await page.getByLabel(/^Feedback/).fill('The cards turn too fast. The sound is fine.')
  // Both buttons, before the view is drawn again.
  await page.evaluate(() => {
    // Both clicks happen in one call inside the page. Two Playwright clicks would leave time to
    // redraw in between.
    for (const name of ['Send report', 'Send & Home']) [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)?.click()
  })
  await expect(page.getByRole('dialog')).toContainText('Report submitted')
  await expect(page.getByText('Could not send')).toHaveCount(0)
  // The whole list is compared, so a second row for the day fails just as the older text would.
  expect(await world.backend.sql(`select comment from reports where day = quota_day() and comment like 'The cards%'`))
    .toEqual([{ comment: 'The cards turn too fast. The sound is fine.' }])
})

test('whoever tests on another phone needs no launch on this one; a screenshot sent before is recognised', async ({ page, world }) => {
  await signIn(page, 'phuc')
  await page.evaluate(() => window.simulatedPhone?.screenshot())
  const dialog = page.getByRole('dialog')
  for (const [appName, outcome] of [
    ['Học Từ Vựng', 'Report submitted'], ['Vườn Ban Công', 'Screenshot is 100% similar to one you submitted in the last 3 days.'],
  ] as const) {
    await openForm(page, appName)
    await pickNewest(page, 1)
    await page.getByRole('button', { name: 'Send report' }).click()
    // `testFor` is not called in this journey, so the dialog asks about the missing launch and has
    // to be answered in both rounds.
    await dialog.getByRole('button', { name: 'Installed elsewhere — submit anyway' }).click()
    await expect(dialog).toContainText(outcome)
    await dialog.getByRole('button', { name: 'OK' }).click()
    await page.getByRole('button', { name: 'Back', exact: true }).click()
    await world.moveClock('1 minute')
  }
})
