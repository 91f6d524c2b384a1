import type { Page } from '@playwright/test'
import { newMember, password } from '../server/testClients.ts'
import type { World } from './createWorld.ts'
import { expect, signIn, test } from './world.ts'

const phoneOf = (page: Page) => page.frameLocator('[title="Simulated phone"]')
const linkTo = (name: string) => `https://play.google.com/store/apps/details?id=com.example.${name}`

async function signInNewOwner(page: Page, world: World): Promise<void> {
  await signIn(page, (await newMember(world.backend)).email, password)
}

async function openStorePage(page: Page, packageName: string): Promise<void> {
  await phoneOf(page).getByRole('button', { name: 'Show the phone tools' }).click()
  await phoneOf(page).getByLabel('Package name').fill(packageName)
  await phoneOf(page).getByRole('button', { name: 'Open store' }).click()
}

test('an owner shares a store page into the application and posts the app', async ({ page, world }) => {
  await signInNewOwner(page, world)
  await openStorePage(page, 'com.example.sleepy_fox')
  await expect(phoneOf(page).getByRole('button', { name: 'Install' })).toBeVisible()
  await phoneOf(page).getByRole('button', { name: 'Share link' }).click()
  await expect(page.getByText('Name and icon fetched from the Play Store')).toBeVisible()
  await expect(page.getByLabel('App name')).toHaveValue('Cáo Ngủ Ngoan')
  await expect(page.getByLabel('Icon link')).toHaveValue(/sleepy_fox\/icon$/)
  await page.getByLabel('Notes').fill('Try the second story.')

  await page.context().setOffline(true)
  await page.getByRole('button', { name: 'Add app' }).click()
  await expect(page.getByText('No network connection')).toBeVisible()
  await page.context().setOffline(false)
  await page.getByRole('button', { name: 'Add app' }).click()
  await expect(page.getByText('App added. It\'s paused')).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Cáo Ngủ Ngoan' }).first()).toBeVisible()
  await expect(page.getByText('Try the second story.')).toBeVisible()
  // The app has taken the form's place.
  await page.goBack()
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()
})

test('the icon of an app in closed testing is cut out of a screenshot, and a form that is left keeps all of it', async ({ page, world }) => {
  await signInNewOwner(page, world)
  await openStorePage(page, 'com.example.secret_lab')
  await phoneOf(page).getByRole('button', { name: 'Share screenshot' }).click()
  await expect(page.getByText('Icon cropped from the screenshot (temporary icon)')).toBeVisible()
  await page.getByLabel('Play Store link').fill(linkTo('secret_lab'))
  await expect(page.getByText('Play has no public page for this app')).toBeVisible()
  await page.getByLabel('App name').fill('Secret Lab')
  await page.getByLabel('Username').fill('tester')

  await page.getByRole('button', { name: 'Back' }).click()
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()
  await page.goto('/apps/new')
  await expect(page.getByText('What you had typed is back.')).toBeVisible()
  await expect(page.getByLabel('App name')).toHaveValue('Secret Lab')
  await expect(page.getByLabel('Username')).toHaveValue('tester')
  await expect(page.getByText('Temporary icon cropped from a screenshot')).toBeVisible()
})

test('an owner goes to the store for a screenshot, and finds the form again even after the application was ended', async ({ page, world }) => {
  await signInNewOwner(page, world)
  await page.goto('/apps/new')
  await page.getByLabel('Play Store link').fill(linkTo('secret_lab'))
  await page.getByLabel('Notes').fill('Half a note')
  await page.getByRole('button', { name: 'Capture icon from Play' }).click()
  await phoneOf(page).getByRole('button', { name: 'Take screenshot' }).click()
  await expect(phoneOf(page).getByText('Screenshot saved to the gallery')).toBeVisible()

  const restarted = await page.context().newPage()
  await page.close()
  // Nobody has tapped anything yet; the browser takes the steps of a test for taps.
  await restarted.addInitScript(() => Object.defineProperty(navigator, 'userActivation', { value: { isActive: false } }))
  await restarted.goto('/')
  await restarted.getByRole('dialog').getByRole('button', { name: 'Pick it' }).click()
  await phoneOf(restarted).getByRole('button', { name: /^Screenshot_/ }).click()
  await restarted.getByRole('button', { name: 'Use this icon' }).click()
  await expect(restarted.getByText('Temporary icon filled from the screenshot')).toBeVisible()
  await expect(restarted.getByLabel('Notes')).toHaveValue('Half a note')
})
