import type { Page } from '@playwright/test'
import { fling, longestFrame, scrollThrough, slowedFrameTimes } from './frames.ts'
import type { Measurement } from './measurement.ts'

const appCount = 300
const icon = new URL('../../src/assets/images/gem.png', import.meta.url).pathname

const uuid = (index: number) => `70000000-0000-4000-8000-${String(index).padStart(12, '0')}`

type App = Record<string, unknown>

/** The backend's apps of others again and again, each time as new ones, with icons such as the store has them. */
function fill(apps: readonly App[], first: number, origin: string): App[] {
  const full = apps.filter((app) => 'name' in app && app.is_owner !== true)
  return Array.from({ length: appCount }, (_, index) => {
    const app = full[index % full.length] ?? { status: 'active' }
    const name = `${String(app.name ?? 'App')} ${index + 1}`
    const id = uuid(first + index)
    return { ...app, id, h: id, name, icon_url: `${origin}/icons/${id}.png`, bonus_active: index % 2 === 0, bonus_points: 2, bonus_max_users: 9 }
  })
}

/** Moves through the Today tab with 300 apps in each list, on a processor four times slower than this one. */
export async function benchToday(page: Page, origin: string): Promise<Measurement[]> {
  await page.route('**/rpc/today_bundle_lite', async (route) => {
    if (route.request().method() === 'OPTIONS') return route.continue()
    const response = await route.fetch({ postData: JSON.stringify({ p_have: [] }) })
    const bundle = await response.json() as { today_apps: App[]; production_apps: App[] }
    await route.fulfill({
      response,
      json: { ...bundle, today_apps: fill(bundle.today_apps, 0, origin), production_apps: fill(bundle.production_apps, appCount, origin) },
    })
  })
  await page.route('**/icons/*.png', (route) => route.fulfill({ path: icon }))
  const [switching = Number.NaN, scrolling = Number.NaN] = await slowedFrameTimes(page, async () => {
    await page.goto(origin)
    await page.locator('text=/ 8$/').first().waitFor()
    await page.waitForTimeout(3_000)
  }, async (devtools) => {
    for (const distance of [-220, -220, -220, 220, 220, 220]) await fling(page, devtools, distance, 0)
  }, (devtools) => scrollThrough(page, devtools))
  const measurement = (name: string, value: number) => ({ name, value, limit: longestFrame, unit: 'ms a frame' })
  return [measurement('scroll through 300 apps', scrolling), measurement('move between sections of 300 apps', switching)]
}
