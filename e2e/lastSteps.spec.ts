/*
 * Takes one newly made member from 80 to 100 onboarding points with three pages that share one
 * `world`. The newcomer's `page` adds an app and opens it, `tester` (linh) confirms installing it
 * for the 15 points that make 95, and the newcomer then reports on Focus Garden, which `owner`
 * (minh) accepts for the last 5. The stages cannot be swapped, because the score shown after a
 * stage rests on what the stage before it stored. The first onboarding steps go through RPC calls,
 * the rest through the interface and the simulated phone in its iframe.
 */
import type { Page } from '@playwright/test'
import { newMember, password } from '../server/testClients.ts'
import { expect, openPhone, signIn, test } from './world.ts'

const phoneOf = (page: Page) => page.frameLocator('iframe[title="Simulated phone"]')

test('the own app’s first tester and the first accepted report bring the last starter points', async ({ page, browser, world }) => {
  // Three people.
  test.slow()
  const { client, email } = await newMember(world.backend)
  await signIn(page, email, password)
  // The Supabase client resolves with an error object when a call is refused, so without
  // throwOnError a failure here would surface later as a wrong score.
  await client.rpc('accept_rules', { p_name: null }).throwOnError()
  await client.rpc('ack_faq_app_tested', { p_items: ['rank', 'help', 'heart', 'feedback'] }).throwOnError()
  await client.rpc('claim_group_joined', { p_email: null }).throwOnError()
  await world.moveClock('30 minutes')

  await page.goto('/onboarding')
  await expect(page.getByText('80 / 100 points')).toBeVisible()
  await page.getByRole('button', { name: 'Add app', exact: true }).click()
  await page.getByLabel('Play Store link').fill('https://play.google.com/store/apps/details?id=com.example.sleepy_fox')
  await expect(page.getByLabel('App name')).toHaveValue('Cáo Ngủ Ngoan')
  await page.getByRole('button', { name: 'Add app', exact: true }).click()
  await expect(page.getByText('App added. It\'s paused')).toBeVisible()
  // Waits for a 36-character id in the address, so the path below is that of the stored app and
  // not of the form.
  await page.waitForURL(/apps\/[0-9a-f-]{36}/)
  const ownApp = new URL(page.url()).pathname
  await page.getByRole('button', { name: 'Upload Play Console screenshot' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Photograph your computer screen', exact: true }).click()
  await phoneOf(page).getByRole('button', { name: 'Take picture' }).click()
  await expect(page.getByText('Screenshot accepted. You can now tap')).toBeVisible()
  await page.getByRole('button', { name: 'Resume accepting testers' }).click()
  // The confirming button has the same name as the one that opened the dialog, hence the search
  // inside the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Resume accepting testers', exact: true }).click()
  await expect(page.getByRole('button', { name: 'Pause accepting testers' })).toBeVisible()

  const tester = await openPhone(browser, world)
  await signIn(tester, 'linh')
  await tester.evaluate(() => window.simulatedPhone?.install('com.example.sleepy_fox'))
  await tester.goto(ownApp)
  await tester.getByRole('button', { name: 'Confirm installed / Install' }).click()
  await expect(tester.getByText('Your confirmation just earned the app owner +15 onboarding points!')).toBeVisible()

  await page.goto('/onboarding')
  await expect(page.getByText('95 / 100 points')).toBeVisible()

  // The first report: on Minh's app, who accepts it.
  await page.clock.install()
  await page.evaluate(() => window.simulatedPhone?.install('com.example.focus_garden'))
  await page.getByRole('button', { name: 'Open the Today tab' }).last().click()
  await page.getByRole('button', { name: 'Focus Garden', exact: true }).click()
  await page.getByRole('button', { name: 'Confirm installed / Install' }).click()
  await page.getByRole('button', { name: 'Test app (open it on this device)' }).click()
  // Moves the page's timers 16 seconds on without waiting for them. This needs the clock installed
  // above.
  await page.clock.fastForward(16_000)
  await page.evaluate(async () => {
    await window.simulatedPhone?.screenshot()
    window.simulatedPhone?.back()
  })
  await page.getByRole('button', { name: /^Submit today’s report/ }).click()
  await page.getByRole('button', { name: 'Choose a screenshot' }).click()
  await phoneOf(page).getByRole('listitem').getByRole('button').first().click()
  await phoneOf(page).getByRole('button', { name: /^Add \(/ }).click()
  await page.getByRole('button', { name: 'Send report' }).click()
  await expect(page.getByRole('dialog')).toContainText('Report submitted')

  const owner = await openPhone(browser, world)
  await signIn(owner, 'minh')
  await owner.goto('/reports/inbox')
  // The newcomer passed null as name to accept_rules, so the report is found under "Member" and a
  // number.
  const report = owner.getByRole('article', { name: /^Member \d+ · Focus Garden$/ })
  await report.getByRole('button', { name: 'Accept' }).click()
  // The report leaves the inbox once accepted. Waiting for that keeps the score below from being
  // read too early.
  await expect(report).toHaveCount(0)

  await page.goto('/onboarding')
  await expect(page.getByText('100 / 100 points')).toBeVisible()
  await page.getByRole('button', { name: 'Enter the app' }).click()
  await expect(page.getByText('Apps to test').first()).toBeVisible()
  await expect(page.getByRole('button', { name: /^Onboarding/ })).toHaveCount(0)
})
