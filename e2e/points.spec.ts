import type { Page } from '@playwright/test'
import { openForm, pickNewest, startTesting, testFor } from './reporting.ts'
import { expect, openPhone, signIn, test } from './world.ts'

// Points fall only where motion is wanted.
test.use({ contextOptions: { reducedMotion: 'no-preference' } })

const openTab = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Home' }).getByRole('button', { name }).click()

/** Done once the backend tells this page of new rows. */
async function rowsArrive(page: Page): Promise<void> {
  const socket = await page.waitForEvent('websocket')
  await socket.waitForEvent('framereceived', ({ payload }) => payload.includes('Subscribed to PostgreSQL'))
}

test('points fall when an owner gives them to a tester who looks at the day’s apps', async ({ page, browser, world }) => {
  const joined = rowsArrive(page)
  await signIn(page, 'nhi')
  await joined
  const fall = expect(page.getByText('+4', { exact: true })).toBeVisible({ timeout: 60_000 })

  const owner = await openPhone(browser, world)
  await signIn(owner, 'minh')
  await owner.goto('/reports/inbox')
  await owner.getByRole('article', { name: 'Nhi Tím · Invoice Pad' }).getByRole('button', { name: 'Gift points for feedback' }).click()
  await owner.getByRole('slider').fill('4')
  await owner.getByRole('button', { name: 'Gift 4 points' }).click()
  await fall
})

async function openChest(page: Page): Promise<void> {
  await page.getByRole('button', { name: /^Notifications/ }).click()
  await page.getByRole('button', { name: 'Open gift chest' }).click()
}

test('a notification’s chest is opened once, with its points in the ledger', async ({ page }) => {
  await signIn(page, 'linh')
  await openChest(page)
  await expect(page.getByText('+20 points added to your account!')).toBeVisible()
  await page.getByRole('button', { name: 'Close' }).click()
  await expect(page.getByText('+20 points added to your account!')).toHaveCount(0)
  // Also after the phone has closed the application.
  await page.reload()
  await openChest(page)
  await expect(page.getByText("You've already opened this chest (+20 points)")).toBeVisible()
  // "Back" closes the chest and not the home.
  await page.goBack()
  await expect(page.getByText(/already opened this chest/)).toHaveCount(0)
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()
  await page.goto('/ledger')
  await expect(page.getByRole('main')).toContainText(/Admin gift chest.*\+20/)
})

test('a chest whose code is slow or doesn’t arrive lies over the day’s apps and can be closed', async ({ page }) => {
  let arrive = () => {}
  const slowly = new Promise<void>((resolve) => { arrive = resolve })
  const code = /GiftChestScreen.*\.js/
  await page.route(code, (route) => route.abort())
  await signIn(page, 'linh')
  await openChest(page)
  await expect(page.getByText('No network connection')).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).click()
  await expect(page.getByText('No network connection')).toHaveCount(0)

  await page.unroute(code)
  await page.route(code, (route) => slowly.then(() => route.continue()))
  const list = page.getByRole('main')
  const size = await list.boundingBox()
  await openChest(page)
  await expect(page.getByRole('progressbar', { name: 'Loading…' })).toBeVisible()
  expect(await list.boundingBox()).toEqual(size)
  arrive()
  await expect(page.getByText('+20 points added to your account!')).toBeVisible()
})

test('the gift song is free once, then costs what it says, also after another phone has played it', async ({ page, browser, world }) => {
  const play = (phone: Page, name: string) => phone.getByRole('button', { name }).click()
  await signIn(page, 'linh')
  await play(page, 'Play the gift song')
  await expect(page.getByText(/^A gift from one of the girls/)).toBeVisible()
  await play(page, 'Stop')

  const other = await openPhone(browser, world)
  await signIn(other, 'linh')
  await play(other, 'Replay: 5 points')
  await expect(other.getByText('−5 points · play #2')).toBeVisible()

  await play(page, 'Replay: 5 points')
  await expect(page.getByText('The replay fee is now 10 points — tap again to listen.')).toBeVisible()
  await play(page, 'Replay: 10 points')
  await expect(page.getByText('−10 points · play #3')).toBeVisible()
  await page.goto('/ledger')
  await expect(page.getByRole('main')).toContainText(/Gift song replay.*-10.*Gift song replay.*-5/)
})

test('a report moves the week’s ranking, and from Monday on the week’s best glow once they are approved', async ({ page, browser, world }) => {
  await world.backend.sql(`update profiles set display_name = repeat('Long name ', 9) where display_name = 'Hoa Nhỏ'`)
  await startTesting(page, 'nam', 'com.example.vocab_cards')
  const weekPoints = async () => {
    await openTab(page, 'Ranking')
    await page.getByRole('tab', { name: 'Week' }).click()
    return parseInt(await page.getByText(/^\d+ points/).first().innerText())
  }
  const before = await weekPoints()
  await openTab(page, 'Today')
  await openForm(page, 'Học Từ Vựng')
  await testFor(page, 16)
  await page.evaluate(() => window.simulatedPhone?.screenshot())
  await pickNewest(page, 1)
  await page.getByRole('button', { name: 'Send report' }).click()
  await page.getByRole('button', { name: 'OK' }).click()
  await page.goto('/')
  expect(await weekPoints()).toBeGreaterThan(before)
  const { height = 0 } = await page.getByText(/^Long name/).filter({ visible: true }).first().boundingBox() ?? {}
  expect(height, 'two lines of a long name').toBeCloseTo(48, 0)

  const admin = await openPhone(browser, world)
  await signIn(admin, 'ha')
  await openTab(admin, 'Ranking')
  await admin.getByRole('button', { name: 'Admin: recompute now' }).click()
  await expect(admin.getByText('Leaderboard recomputed')).toBeVisible()

  const best = await world.backend.sql<{ name: string }>(`select display_name as name
    from leaderboard_rows join profiles on id = user_id where period = 'week' order by rank limit 3`)
  const [monday] = await world.backend.sql<{ wait: string }>(
    `select (day_start(date_trunc('week', quota_day())::date + 7) - app_time() + interval '1 minute')::text as wait`)
  await world.moveClock(monday?.wait ?? '')
  // Names glow once an administrator has looked at them.
  await world.backend.sql('select close_ranking_week(last_week())')
  await world.backend.sql(`insert into glow_reviews (user_id, week, status) select user_id, week, 'approved' from week_standings where week = last_week()`)
  const visitor = await openPhone(browser, world)
  await signIn(visitor, 'linh')
  await openTab(visitor, 'Ranking')
  for (const [index, { name }] of best.entries()) {
    await expect(visitor.getByText(`Top ${index + 1} last week 🔥`).last().locator('..')).toContainText(name)
  }
})

test('a gold bar wins back half of what missed quotas have cost', async ({ page }) => {
  await signIn(page, 'minh')
  await page.goto('/hub')
  await expect(page.getByText('Lost 32 · won back 0 · 32 points left')).toBeVisible()
  await page.getByRole('button', { name: /^Trade 1/ }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click()
  await expect(page.getByText('Won back +16 points')).toBeVisible()
  await expect(page.getByText('Lost 32 · won back 16 · 16 points left')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Trade 1/ })).toBeDisabled()
  await page.getByRole('button', { name: 'Gold-bar ledger' }).click()
  await expect(page.getByRole('dialog')).toContainText(/You have 0 .*missed-quota points won back.*-1/)
})
