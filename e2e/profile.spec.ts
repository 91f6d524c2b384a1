import type { Page } from '@playwright/test'
import { expect, signIn, test } from './world.ts'

async function openProfile(page: Page, who: string): Promise<void> {
  await signIn(page, who)
  await page.getByRole('navigation', { name: 'Home' }).getByRole('button', { name: 'Profile' }).click()
}

test('the first new name is free, the next one costs points that the ledger shows', async ({ page }) => {
  await openProfile(page, 'minh')
  const field = page.getByLabel('New name')
  await page.getByRole('button', { name: 'Rename' }).click()
  await expect(page.getByText('First rename: free')).toBeVisible()
  await field.fill('Hoa Nhỏ')
  await page.getByRole('dialog').getByRole('button', { name: 'Rename' }).click()
  // Somebody else has it: the dialog stays open for another try.
  await expect(field).toHaveAttribute('aria-invalid', 'true')
  await field.fill(' Minh One ')
  await page.getByRole('dialog').getByRole('button', { name: 'Rename' }).click()
  await expect(page.getByText('Name changed for free')).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Minh One', exact: true })).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await page.getByRole('button', { name: 'Rename' }).click()
  const paid = page.getByRole('dialog').getByRole('button', { name: /^Rename \(−\d+\)$/ })
  const fee = /\d+/.exec(await paid.innerText())?.[0]
  await field.fill('Minh Two')
  await paid.click()
  await expect(page.getByText(`Name changed (−${fee} points`)).toBeVisible()
  await page.getByRole('button', { name: 'Point ledger' }).click()
  await expect(page.getByText(/ · Minh Two$/)).toBeVisible()
  await expect(page.getByText(`-${fee}`, { exact: true })).toBeVisible()
})

test('a photo becomes a small square for everybody to see, until it is removed', async ({ page, world }) => {
  const saved = async () => {
    const [row] = await world.backend.sql(`select avatar_url from profiles where email = 'linh@demo.example'`)
    return row?.avatar_url as string | null
  }
  await openProfile(page, 'linh')
  const photo = page.getByRole('button', { name: 'Profile photo', exact: true })
  await photo.click()
  await page.getByRole('button', { name: 'Take a photo' }).click()
  await page.frameLocator('[title="Simulated phone"]').getByRole('button', { name: 'Take picture' }).click()
  await expect(page.getByText('Profile photo updated')).toBeVisible()
  const size = await page.evaluate(async (address) => {
    const { width, height } = await createImageBitmap(await (await fetch(address)).blob())
    return [width, height]
  }, String(await saved()))
  expect(size).toEqual([256, 256])
  await photo.click()
  const remove = page.getByRole('button', { name: 'Remove profile photo' })
  await remove.click()
  await expect.poll(saved).toBeNull()
  await expect(photo).not.toHaveAttribute('aria-busy')
  await photo.click()
  await expect(page.getByRole('button', { name: 'Take a photo' })).toBeVisible()
  await expect(remove).toBeHidden()
})

test('signing out works without network and leaves nothing of the member on the phone', async ({ page, context }) => {
  await openProfile(page, 'hoa')
  await context.route(/\/(rest|auth)\/v1\//, (route) => route.abort())
  await page.getByRole('button', { name: 'Sign out' }).click()
  await expect(page.getByText('Sign in to post your app')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Sign in to post your app')).toBeVisible()
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('hoa@demo.example')
})

test('deleting the account takes a typed word and ends the account', async ({ page, world }) => {
  await openProfile(page, 'an')
  await page.getByRole('button', { name: 'Delete account' }).click()
  const confirm = page.getByRole('button', { name: 'Delete permanently' })
  await expect(confirm).toBeDisabled()
  await page.getByLabel('Type DELETE to confirm').fill('delete ')
  await confirm.click()
  await expect(page.getByText('Sign in to post your app')).toBeVisible()
  expect(await world.backend.sql(`select from auth.users where email = 'an@demo.example'`)).toHaveLength(0)
})
