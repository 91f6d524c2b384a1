import { expect, openPhone, signIn, test } from './world.ts'

test('a member finds an app without accents, likes it, and tells that it can’t be downloaded', async ({ page }) => {
  await signIn(page, 'minh')
  await page.getByRole('button', { name: 'Search apps / testers' }).click()
  await page.getByRole('searchbox').fill('so tay ca phe')
  await page.getByRole('button', { name: 'Add to favorites' }).click()
  await expect(page.getByRole('button', { name: 'Remove from favorites' })).toBeVisible()

  const app = page.getByRole('button', { name: 'Sổ Tay Cà Phê', exact: true })
  await app.click()
  await page.getByRole('button', { name: 'Can’t download', exact: true }).click()
  await page.getByLabel('Reason (optional)').fill('Item not found')
  await page.getByRole('button', { name: 'Send report' }).click()
  await expect(page.getByText('Reported (1/5). You lost 1 point.')).toBeVisible()
  await page.getByRole('button', { name: 'Withdraw "can’t download" report' }).click()
  await expect(page.getByRole('button', { name: 'Can’t download', exact: true })).toBeVisible()

  const openFavorites = async () => {
    await page.goto('/')
    await page.getByRole('button', { name: 'Showing: apps to test' }).click()
    await page.getByRole('button', { name: 'Showing: apps with bonus rewards' }).click()
    await expect(page.getByRole('heading', { name: 'Favorites', exact: true })).toBeVisible()
  }
  await openFavorites()
  await page.getByRole('button', { name: 'Remove from favorites' }).click()
  await page.getByRole('button', { name: 'Undo' }).click()
  await expect(page.getByRole('button', { name: 'Remove from favorites' })).toBeVisible()
  // The server has heard of both.
  await openFavorites()
  await expect(page.getByRole('button', { name: 'Remove from favorites' })).toBeVisible()
})

test('a tester rates an app; its owner answers with words and points, and sorts the testers', async ({ page, browser, world }) => {
  const [app] = await world.backend.sql<{ id: string }>(`select id from apps where name = 'Nhắc Uống Nước'`)
  const path = `/apps/${app?.id}`
  await signIn(page, 'mai')
  await page.goto(path)
  await page.getByRole('button', { name: 'Rate this app' }).click()
  const words = 'It reminds me every hour, also at night. A quiet time in the settings would help me a lot, and so would a widget.'
  await page.getByLabel('Your review').fill(words)
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Rate this app' }).click()
  await expect(page.getByLabel('Your review')).toHaveValue(words)
  await page.locator('label', { has: page.getByRole('radio', { name: '4 stars' }) }).click()
  await page.getByRole('button', { name: 'Send' }).click()
  await expect(page.getByText('Rated 4 stars · +10 points for a detailed review!')).toBeVisible()
  await expect(page.getByRole('button', { name: 'You rated 4 stars' })).toBeVisible()

  const owner = await openPhone(browser, world)
  await signIn(owner, 'minh')
  await owner.goto(path)
  const review = owner.getByRole('listitem').filter({ hasText: words })
  await review.getByRole('button', { name: 'Reply' }).click()
  await owner.getByRole('textbox').fill('A quiet time comes next week')
  await owner.getByRole('button', { name: 'Send' }).click()
  await expect(review).toContainText('A quiet time comes next week')
  await review.getByRole('button', { name: 'Gift points for feedback' }).click()
  await owner.getByRole('button', { name: 'Gift 3 points' }).click()
  await expect(review.getByRole('button', { name: /^Gifted 3 · again after/ })).toBeDisabled()

  await owner.goto(`${path}/testers`)
  for (const order of ['Recent activity', 'Most reports', 'Longest streak', 'Pending review first', 'Name A→Z']) {
    await owner.getByRole('button', { name: 'Sort' }).click()
    await owner.getByRole('menuitem', { name: order }).click()
    await expect(owner.getByText(`Sorted: ${order}`)).toBeVisible()
  }
  const testers = await owner.getByRole('main').getByRole('button').evaluateAll((rows) => rows.map((row) => row.ariaLabel ?? ''))
  expect(testers).toContain('Mai Phương')
  expect(testers).toEqual(testers.toSorted((a, b) => (a.toLowerCase() < b.toLowerCase() ? -1 : 1)))

  await page.reload()
  await expect(page.getByText('Minh Phạm replied')).toBeVisible()
  await expect(page.getByText('Minh Phạm gifted +3 points')).toBeVisible()
})
