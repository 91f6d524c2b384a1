// Takes a picture of every screen in both languages and both themes, for people to look at: npm run screens [name]
import { mkdirSync } from 'node:fs'
import { type Browser, chromium, type Page } from '@playwright/test'
import { createWorld } from '../e2e/createWorld.ts'

interface Shot {
  name: string
  /** A demo member; none for a visitor. */
  who?: string
  path: string
  /** Buttons to press first, by part of their name in either language. */
  press?: RegExp[]
}

const shots: Shot[] = [
  { name: 'guest-today', path: '/' },
  { name: 'guest-account', path: '/', press: [/(Account|Tài khoản)/] },
  { name: 'sign-in', path: '/login' },
  { name: 'sign-up', path: '/register' },
  { name: 'forgot-password', path: '/forgot' },
  { name: 'rules', path: '/rules' },
  { name: 'faq', path: '/rules?tab=faq' },
  { name: 'today', who: 'linh', path: '/' },
  { name: 'today-new-member', who: 'an', path: '/' },
  { name: 'my-apps', who: 'minh', path: '/', press: [/(My apps|App của tôi)/] },
  { name: 'profile', who: 'linh', path: '/profile' },
  { name: 'hub', who: 'linh', path: '/hub' },
  { name: 'ledger', who: 'linh', path: '/ledger' },
  { name: 'onboarding', who: 'an', path: '/onboarding' },
  { name: 'new-app', who: 'linh', path: '/apps/new' },
  { name: 'search', who: 'linh', path: '/search' },
  { name: 'reports-inbox', who: 'minh', path: '/reports/inbox' },
  { name: 'my-reports', who: 'linh', path: '/reports/mine' },
  { name: 'app-to-test', who: 'linh', path: '/apps/{app}' },
  { name: 'report-form', who: 'linh', path: '/apps/{app}/report' },
  { name: 'troubleshoot', who: 'linh', path: '/apps/{app}/troubleshoot' },
  { name: 'own-app', who: 'minh', path: '/apps/{own}' },
  { name: 'edit-app', who: 'minh', path: '/apps/{own}/edit' },
  { name: 'testers', who: 'minh', path: '/apps/{own}/testers' },
  { name: 'app-reports', who: 'minh', path: '/apps/{own}/reports' },
  { name: 'groups', who: 'linh', path: '/', press: [/(Group test|Test nhóm)/] },
  { name: 'groups-after-one', who: 'mai', path: '/', press: [/(Group test|Test nhóm)/] },
  { name: 'groups-waiting', who: 'tram', path: '/', press: [/(Group test|Test nhóm)/] },
  { name: 'groups-running', who: 'hieu', path: '/', press: [/(Group test|Test nhóm)/] },
  { name: 'group-running', who: 'omar', path: '/group/{group7}' },
  { name: 'group-completed', who: 'mai', path: '/group/{group5}' },
  { name: 'group-waiting', who: 'duc', path: '/group/{group8}' },
  { name: 'group-to-lead', who: 'sofia', path: '/group/{group11}' },
  { name: 'group-preview', who: 'linh', path: '/group/{group10}' },
  { name: 'self-run-groups', who: 'linh', path: '/groups/custom' },
  { name: 'new-group', who: 'mai', path: '/groups/custom/new' },
  { name: 'council', who: 'minh', path: '/council' },
  { name: 'council-following', who: 'minh', path: '/council', press: [/(Following|Theo dõi)/] },
  { name: 'council-ranking', who: 'minh', path: '/council', press: [/(Ranking|Xếp hạng)/] },
  { name: 'council-rules', who: 'minh', path: '/council', press: [/(Council rules|Luật Hội đồng)/] },
  { name: 'council-similarity', who: 'minh', path: '/council/{Long-Apps}' },
  { name: 'council-trap', who: 'minh', path: '/council/{Nam Studio}' },
  { name: 'council-rejection', who: 'jonas', path: '/council/{Jonas B.}' },
  { name: 'council-production', who: 'an', path: '/council/{Sofia M.}' },
  { name: 'council-escalated', who: 'ha', path: '/council/{Tuấn_dev}' },
  { name: 'council-dispute', who: 'linh', path: '/council/{Quân Gamedev}' },
  { name: 'supreme', who: 'emma', path: '/supreme' },
  { name: 'supreme-appeal', who: 'thao', path: '/supreme/{appeal}' },
  { name: 'vouch-list', who: 'minh', path: '/bail' },
  { name: 'vouch-request', who: 'minh', path: '/bail/{vouch}' },
  { name: 'vouch-own', who: 'khoa', path: '/bail/{vouch}' },
  { name: 'vouch-chip-in', who: 'linh', path: '/bail/{vouch}', press: [/^(Chip in points|Góp điểm)$/] },
  { name: 'locked-member', who: 'khoa', path: '/profile' },
  { name: 'strike-lock', who: 'khoa', path: '/strike-lock' },
  { name: 'not-found', who: 'linh', path: '/no/such/page' },
  ...['actions', 'rows', 'input', 'dialogs', 'pictures', 'pages', 'effects', 'status'].map((section) => ({
    name: `gallery-${section}`, path: `/src/ui/gallery/index.html?section=${section}&language={language}&theme={theme}`,
  })),
]

const wanted = process.argv[2]
const world = await createWorld()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })
const [app] = await world.backend.sql<{ id: string }>(`select a.id from apps a join app_installs i on i.app_id = a.id
  join profiles p on p.id = i.tester_id where p.email = 'linh@demo.example' and a.status = 'active' limit 1`)
const [own] = await world.backend.sql<{ id: string }>(`select a.id from apps a join profiles p on p.id = a.owner_id
  where p.email = 'minh@demo.example' and a.status = 'active' order by a.created_at limit 1`)

const groups = Object.fromEntries((await world.backend.sql<{ seq: number; id: string }>('select seq, id from test_groups'))
  .map(({ seq, id }) => [`group${seq}`, id]))

/** The latest case about each tester, by name. */
const cases = Object.fromEntries((await world.backend.sql<{ name: string; id: string }>(
  'select tester_name as name, id from council_cases order by opened_at')).map(({ name, id }) => [name, id]))
const [requests] = await world.backend.sql<Record<'appeal' | 'vouch', string>>(
  'select (select id from supreme_cases limit 1) as appeal, (select id from vouch_requests limit 1) as vouch')

/** The phone has the apps that its owner has marked as installed. */
async function installApps(page: Page, who: string): Promise<void> {
  const apps = await world.backend.sql<{ package_name: string }>(`select a.package_name from apps a
    join app_installs i on i.app_id = a.id and i.removed_at is null
    join profiles p on p.id = i.tester_id where p.email = $1`, [`${who}@demo.example`])
  await page.evaluate((names) => names.forEach((name) => window.simulatedPhone?.install(name)), apps.map((each) => each.package_name))
}

async function openAs(instance: Browser, who: string | undefined, locale: string, colorScheme: 'light' | 'dark'): Promise<Page> {
  const context = await instance.newContext({
    baseURL: world.url, viewport: { width: 412, height: 915 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true, locale, colorScheme,
  })
  const page = await context.newPage()
  if (who) {
    await page.goto('/login')
    await page.getByLabel('Email').fill(`${who}@demo.example`)
    await page.getByLabel(/^(Password|Mật khẩu)$/).fill('quorvel12')
    await page.getByRole('button', { name: /^(Sign in|Đăng nhập)$/ }).click()
    await page.waitForURL((url) => url.pathname !== '/login')
    await installApps(page, who)
    await page.waitForTimeout(1_000)
  }
  return page
}

const fill = (path: string, values: Record<string, string | undefined>) =>
  path.replace(/\{([^}]+)\}/g, (_, name: string) => values[name] ?? '')

for (const [locale, language] of [['vi-VN', 'vi'], ['en-US', 'en']] as const) {
  for (const theme of ['light', 'dark'] as const) {
    const folder = `screens/${language}-${theme}`
    mkdirSync(folder, { recursive: true })
    const people = new Set(shots.map(({ who }) => who))
    await Promise.all(Array.from(people, async (who) => {
      const mine = shots.filter((shot) => shot.who === who && (!wanted || shot.name.includes(wanted)))
      if (mine.length === 0) return
      const page = await openAs(browser, who, locale, theme)
      for (const { name: shot, path, press = [] } of mine) {
        await page.goto(fill(path, { ...groups, ...cases, ...requests, app: app?.id, own: own?.id, language, theme }))
        await page.waitForLoadState('networkidle')
        await page.addStyleTag({ content: 'iframe[title="Simulated phone"] { visibility: hidden }' })
        for (const name of press) await page.getByRole('button', { name }).or(page.getByRole('tab', { name })).first().click()
        await page.waitForTimeout(1_200)
        await page.screenshot({ path: `${folder}/${shot}.png` })
      }
      await page.context().close()
    }))
    console.log(folder)
  }
}
await browser.close()
await world.close()
