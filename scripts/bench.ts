// Prints what must be fast, each figure beside its yardstick of the same run: npm run bench [part of a name]
import { chromium } from '@playwright/test'
import { createWorld } from '../e2e/createWorld.ts'
import { benchAdministration } from './bench/administration.ts'
import { benchBundle } from './bench/bundle.ts'
import { benchCouncilCases, benchVouchPage } from './bench/council.ts'
import { benchDecorations } from './bench/decorations.ts'
import { benchFirstContent, benchFirstViewSize, benchMemory } from './bench/firstView.ts'
import { benchGroupPage, benchGroupSettling } from './bench/groups.ts'
import { benchGrowth } from './bench/growth.ts'
import type { Measurement } from './bench/measurement.ts'
import { benchMissionList, benchMissionPage } from './bench/missions.ts'
import { benchInbox } from './bench/notifications.ts'
import { benchMoney, benchQrCodes } from './bench/payments.ts'
import { benchPhotoSearch } from './bench/photoSearch.ts'
import { benchPictures } from './bench/pictures.ts'
import { benchRankings, benchRewards } from './bench/points.ts'
import { benchToday } from './bench/today.ts'

/**
 * One world and one browser serve the whole run, so what a benchmark writes to this world is still
 * there for those after it.
 */
const world = await createWorld()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })

/**
 * A context of its own gives the page separate cookies and storage, so a sign-in doesn't carry
 * over from one benchmark to the next.
 */
async function openPage() {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, isMobile: true, hasTouch: true, locale: 'en-US' })
  return context.newPage()
}

/**
 * Signs in through the real form and returns only once the address is the home, so the caller gets
 * a page whose login has gone through.
 */
async function signedIn(who = 'linh') {
  const page = await openPage()
  await page.goto(`${world.url}/login`)
  await page.getByLabel('Email').fill(`${who}@demo.example`)
  await page.getByLabel('Password', { exact: true }).fill('quorvel12')
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await page.waitForURL((url) => url.pathname === '/')
  return page
}

/**
 * The keys are what the command's argument is compared with, and their order is the order of the
 * run. The values are functions, so a page is opened and signed in only when its benchmark is
 * chosen.
 */
const benches: Record<string, () => Promise<Measurement | Measurement[]>> = {
  size: async () => benchFirstViewSize('dist/bench'),
  content: async () => benchFirstContent(await signedIn(), world.url),
  memory: async () => benchMemory(await signedIn(), world.url),
  bundle: async () => benchBundle(),
  today: async () => benchToday(await signedIn(), world.url),
  rewards: async () => benchRewards(await signedIn(), world),
  rankings: async () => benchRankings(await signedIn(), world),
  inbox: async () => benchInbox(await signedIn(), world),
  decorations: async () => benchDecorations(await openPage(), world.url),
  pictures: async () => benchPictures(await openPage(), world.url),
  codes: async () => benchQrCodes(await openPage(), world.url),
  money: async () => benchMoney(world),
  photos: benchPhotoSearch,
  growth: benchGrowth,
  council: benchCouncilCases,
  // The address of a vouch page contains the request's id, so it is read from the world's database
  // first.
  vouch: async () => {
    const [request] = await world.backend.sql<{ id: string }>('select id from vouch_requests')
    return benchVouchPage(await signedIn('minh'), `${world.url}/bail/${request?.id}`)
  },
  groups: benchGroupSettling,
  administration: benchAdministration,
  groupPage: async () => benchGroupPage(await signedIn(), world.url),
  missions: benchMissionList,
  missionPage: async () => benchMissionPage(await signedIn(), world.url),
}

let isGood = true
for (const [name, measure] of Object.entries(benches)) {
  // Any part of a key will do: "group" runs both groups and groupPage, while "groupPage" runs just
  // the one.
  if (process.argv[2] !== undefined && !name.includes(process.argv[2])) continue
  // A benchmark may return one measurement or a list; flat() makes both a list, and an empty one
  // prints nothing.
  for (const { name: what, value, limit, unit } of [await measure()].flat()) {
    // A single miss keeps this false to the end, yet the remaining figures are still measured and
    // printed. The limit itself passes, and NaN fails because comparing it gives false.
    isGood &&= value <= limit
    console.log(`${value <= limit ? '✓' : '✗'} ${what}: ${value.toFixed(1)} ${unit} (at most ${limit})`)
  }
  // Pages that stay open go on moving, and the next one's frames are taken for theirs.
  await Promise.all(browser.contexts().map((context) => context.close()))
}
await browser.close()
await world.close()
process.exit(isGood ? 0 : 1)
