import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { Page } from '@playwright/test'
import type axe from 'axe-core'
import { openPhoneOf, openScreen, readPlaces, screens } from './screens.ts'
import { expect, test } from './world.ts'

/** A bright red belongs to how the application looks, the blue of its letter to a company whose account signs people in. */
const settledColours = ['[class*="_required_"]', '[class*="_glyph_"]']

/** Layers that take the taps on a card: through them the colours below can't be measured. */
const tapLayers = '*::before, *::after, [class*="_touchArea_"] { display: none !important }'

/** Its own types leave out what a single check can be told. */
type RunOptions = axe.RunOptions & { checks?: Record<string, { options: object }> }

const checks = readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

/** A single digit is a text, too. */
const colours: RunOptions = {
  runOnly: { type: 'rule', values: ['color-contrast'] },
  checks: { 'color-contrast': { options: { ignoreLength: true } } },
}

/** What keeps people from using the page, and where. */
async function findBarriers(page: Page): Promise<string[]> {
  const check = async (rules: RunOptions) => {
    const { violations } = await page.evaluate(([settled, options]) => (window as unknown as { axe: typeof axe }).axe.run({
      exclude: [['iframe[title="Simulated phone"]'], ...settled.map((selector) => [selector])],
    }, { resultTypes: ['violations'], ...options }), [settledColours, rules] as const)
    return violations.filter(({ impact }) => impact === 'serious' || impact === 'critical').flatMap(({ id, nodes }) =>
      nodes.map(({ target, failureSummary }) => `${id}: ${target.join(' ')} ${failureSummary?.split('\n')[1]?.trim() ?? ''}`))
  }
  await page.evaluate(await checks)
  const barriers = await check({ rules: { 'color-contrast': { enabled: false } } })
  await page.addStyleTag({ content: tapLayers })
  for (const theme of ['light', 'dark']) {
    await page.evaluate((name) => { document.documentElement.dataset.theme = name }, theme)
    barriers.push(...(await check(colours)).map((barrier) => `${theme} ${barrier}`))
  }
  return barriers
}

// Each with many screens is looked at apart from the others, so that they can be checked side by side.
const members = ['linh', 'minh', 'ha', 'others']
for (const member of members) {
  test(`everybody can use the main screens, in both themes: ${member}`, async ({ browser, world }) => {
    // Each screen opens as after a start of the application.
    test.setTimeout(600_000)
    const places = await readPlaces(world)
    const barriers: Record<string, string[]> = {}
    const seen = screens.filter(({ who = '' }) => member === (members.includes(who) ? who : 'others'))
    for (const who of new Set(seen.map((screen) => screen.who))) {
      const page = await openPhoneOf(who, browser, world, { locale: 'en-US', colorScheme: 'light', reducedMotion: 'reduce' })
      for (const screen of seen.filter((each) => each.who === who)) {
        await openScreen(page, screen, places)
        const found = await findBarriers(page)
        if (found.length > 0) barriers[screen.name] = found
      }
      await page.context().close()
    }
    expect(barriers).toEqual({})
  })
}
