// Takes pictures of every screen for people to look at, in both languages and themes, also on a small phone and with large
// text: npm run screens [part of a name]
import { mkdirSync } from 'node:fs'
import { chromium, type Page } from '@playwright/test'
import { createWorld } from '../e2e/createWorld.ts'
import { openPhoneOf, openScreen, readPlaces, type Screen, screens, waitForRest } from '../e2e/screens.ts'
import { mapWithConcurrency } from '../src/core/concurrency.ts'

const gallery = ['actions', 'rows', 'input', 'dialogs', 'pictures', 'pages', 'effects', 'status'].map((section): Screen => ({
  name: `gallery-${section}`, path: `/src/ui/gallery/index.html?section=${section}&language={language}&theme={theme}`,
}))
const wanted = [...screens, ...gallery].filter(({ name }) => name.includes(process.argv[2] ?? ''))

async function takePictures(page: Page, path: string): Promise<void> {
  const take = async (kind: string) => {
    await waitForRest(page)
    await page.screenshot({ path: `${path}${kind}.png` })
  }
  await take('')
  await page.setViewportSize({ width: 360, height: 640 })
  await take('-small')
  await page.setViewportSize({ width: 412, height: 915 })
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  await take('-large-text')
}

const world = await createWorld()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })
const places = await readPlaces(world)
for (const [locale, language] of [['vi-VN', 'vi'], ['en-US', 'en']] as const) {
  for (const colorScheme of ['light', 'dark'] as const) {
    const folder = `screens/${language}-${colorScheme}`
    mkdirSync(folder, { recursive: true })
    await mapWithConcurrency([...new Set(wanted.map(({ who }) => who))], 4, async (who) => {
      const page = await openPhoneOf(who, browser, world, { locale, colorScheme, deviceScaleFactor: 2 })
      for (const screen of wanted.filter((each) => each.who === who)) {
        await openScreen(page, screen, { ...places, language, theme: colorScheme })
        await takePictures(page, `${folder}/${screen.name}`)
      }
      await page.context().close()
    })
    console.log(folder)
  }
}
await browser.close()
await world.close()
