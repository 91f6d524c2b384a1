import { type Browser, expect, type Page, test as base } from '@playwright/test'
import { newClient } from '../server/testClients.ts'
import { createWorld, type World } from './createWorld.ts'

/** Each journey has a world of its own, so they neither wait for nor disturb one another. */
export const test = base.extend<{ world: World }>({
  // The runner reads from the pattern which fixtures are wanted: none.
  // oxlint-disable-next-line no-empty-pattern
  world: [async ({}, provide) => {
    const world = await createWorld()
    await provide(world)
    await world.close()
  }, { timeout: 60_000 }],
  baseURL: async ({ world }, provide) => provide(world.url),
})

export { expect }
export type { World }

/** Signs a demo member in, or anybody else by e-mail address, and waits for the home. */
export async function signIn(page: Page, who: string, password = 'quorvel12'): Promise<void> {
  await page.goto('/login')
  await page.getByLabel('Email').fill(who.includes('@') ? who : `${who}@demo.example`)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await expect(page.getByRole('navigation', { name: 'Home' })).toBeVisible()
}

/** A second person, on a phone of their own. */
export async function openPhone(browser: Browser, world: World): Promise<Page> {
  const context = await browser.newContext({ baseURL: world.url, viewport: { width: 412, height: 915 }, locale: 'en-US' })
  return context.newPage()
}

/** What others do on their own phones meanwhile. */
export async function call(world: World, who: string, procedure: string, values: object = {}): Promise<{ id: string }> {
  const client = newClient(world.backend)
  const { error } = await client.auth.signInWithPassword({ email: `${who}@demo.example`, password: 'quorvel12' })
  if (error) throw error
  const { data } = await client.rpc(procedure, values).throwOnError()
  return data
}
