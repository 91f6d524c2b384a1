/*
 * Describes the screens of the app as data and opens them on a simulated phone. An entry names the
 * member, a path with slots such as `{own}`, and the buttons to press. `readPlaces` looks up the
 * ids for the slots in the demo database, and `fillPath` puts them in. `openPhoneOf` must come
 * before `openScreen`, because it does the signing in and `openScreen` just navigates, presses and
 * waits. `waitForRest` decides when a screen is finished.
 */
import type { Browser, BrowserContextOptions, Page } from '@playwright/test'
import type { World } from './createWorld.ts'

/**
 * One entry of the list below. `press` is worked through in order, with a wait after each step, so
 * a later pattern may name something that appears through an earlier one: "Week" is there to be
 * pressed once "Ranking" is open.
 */
export interface Screen {
  name: string
  /** A demo member; none for a visitor. */
  who?: string
  /**
   * May hold slots in braces, also in the query. A slot has to match a name from `readPlaces`; an
   * unknown one turns into nothing and the path then leads elsewhere.
   */
  path: string
  /** Buttons and tabs to press first, by part of their name in either language. */
  press?: RegExp[]
}

/** Every screen worth a look. `npm run screens` takes their pictures, and a journey checks that everybody can use them. */
export const screens: readonly Screen[] = [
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
  { name: 'ranking', who: 'linh', path: '/', press: [/(Ranking|Xếp hạng)/] },
  { name: 'ranking-week', who: 'ha', path: '/', press: [/(Ranking|Xếp hạng)/, /^(Week|Tuần)$/] },
  { name: 'ranking-guide', who: 'linh', path: '/', press: [/(Ranking|Xếp hạng)/, /(guide and info|hướng dẫn)/] },
  { name: 'onboarding', who: 'an', path: '/onboarding' },
  { name: 'new-app', who: 'linh', path: '/apps/new' },
  { name: 'search', who: 'linh', path: '/search' },
  { name: 'reports-inbox', who: 'minh', path: '/reports/inbox' },
  { name: 'my-reports', who: 'linh', path: '/reports/mine' },
  { name: 'app-to-test', who: 'linh', path: '/apps/{app}' },
  { name: 'report-form', who: 'linh', path: '/apps/{app}/report' },
  { name: 'troubleshoot', who: 'minh', path: '/apps/{own}/troubleshoot' },
  { name: 'own-app', who: 'minh', path: '/apps/{own}' },
  { name: 'edit-app', who: 'minh', path: '/apps/{own}/edit' },
  { name: 'testers', who: 'minh', path: '/apps/{own}/testers' },
  { name: 'app-reports', who: 'minh', path: '/apps/{own}/reports' },
  { name: 'tester-reports', who: 'minh', path: '/apps/{own}/testers/{tester}?name=Khoa' },
  { name: 'add-images', who: 'linh', path: '/reports/{report}/add-images?app={app}&have=2&name=Notes' },
  { name: 'missions', who: 'minh', path: '/missions' },
  { name: 'missions-done', who: 'minh', path: '/missions?tab=done' },
  { name: 'missions-locked', who: 'an', path: '/missions?tab=open' },
  { name: 'mission-own', who: 'minh', path: '/missions/{mission water_buddy}' },
  { name: 'mission-to-join', who: 'linh', path: '/missions/{mission mood_lines}' },
  { name: 'mission-to-do', who: 'minh', path: '/missions/{mission night_sky}' },
  { name: 'mission-rejected', who: 'tram', path: '/missions/{mission water_buddy}' },
  { name: 'mission-paused', who: 'jonas', path: '/missions/{mission habit_dots}' },
  { name: 'new-mission', who: 'minh', path: '/apps/{own}/missions/new' },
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
  { name: 'vouch-own', who: 'khoa', path: '/bail/{vouch}', press: [/^(Close|Đóng)$/] },
  { name: 'vouch-chip-in', who: 'linh', path: '/bail/{vouch}', press: [/^(Chip in points|Góp điểm)$/] },
  { name: 'cleanup', who: 'minh', path: '/cleanup' },
  { name: 'cleanup-own', who: 'kim', path: '/cleanup' },
  { name: 'notifications', who: 'linh', path: '/notifications' },
  { name: 'bug-report', who: 'linh', path: '/bug-report' },
  { name: 'bug-reports', who: 'linh', path: '/bug-reports' },
  { name: 'bug-report-answered', who: 'linh', path: '/bug-reports/{bug}' },
  { name: 'admin', who: 'ha', path: '/admin' },
  { name: 'admin-users', who: 'ha', path: '/admin/users' },
  { name: 'admin-user', who: 'ha', path: '/admin/users/{vy}' },
  { name: 'admin-settings', who: 'ha', path: '/admin/settings' },
  { name: 'admin-log', who: 'ha', path: '/admin/audit' },
  { name: 'admin-blocks', who: 'ha', path: '/admin/blocks' },
  { name: 'admin-glow', who: 'ha', path: '/admin/glow' },
  { name: 'admin-group-proofs', who: 'ha', path: '/admin/app-proofs' },
  { name: 'admin-certificates', who: 'ha', path: '/admin/completion-proofs' },
  { name: 'admin-google-group', who: 'ha', path: '/admin/group-check' },
  { name: 'admin-bug-reports', who: 'ha', path: '/admin/bug-reports' },
  { name: 'admin-cleanup', who: 'ha', path: '/cleanup' },
  { name: 'new-paid-mission', who: 'minh', path: '/apps/{own}/missions/new-vnd' },
  { name: 'paid-mission', who: 'linh', path: '/missions/{paid}' },
  { name: 'escrow', who: 'minh', path: '/missions/{escrow}/escrow?new=1' },
  { name: 'payments-to-receive', who: 'linh', path: '/vnd' },
  { name: 'payments-to-make', who: 'minh', path: '/vnd?tab=owe' },
  { name: 'payments-escrow', who: 'minh', path: '/vnd?tab=escrow' },
  { name: 'payments-blocked', who: 'quan', path: '/vnd?tab=owe' },
  { name: 'payout-account', who: 'linh', path: '/payout-account' },
  { name: 'donate', who: 'linh', path: '/donate' },
  { name: 'locked-member', who: 'khoa', path: '/profile', press: [/^(Close|Đóng)$/] },
  { name: 'strike-lock', who: 'khoa', path: '/strike-lock' },
  { name: 'not-found', who: 'linh', path: '/no/such/page' },
]

/** What stands for the ids in the paths of the screens. */
export async function readPlaces({ backend }: World): Promise<Record<string, string>> {
  // Each branch yields rows of a name and an id, and the first branch names the columns. Branches
  // with their own `order by` or `limit` need the parentheses, or these would apply to the whole
  // union. Some names are put together: a package `com.example.mood_lines` gives `mission
  // mood_lines`, and a group with `seq` 7 gives `group7`. For paid missions `and` binds tighter
  // than `or`, so the owner narrows down just the pending ones, not the open ones.
  const places = await backend.sql<{ name: string; id: string }>(`
    (select 'app' as name, a.id from apps a join app_installs i on i.app_id = a.id join profiles p on p.id = i.tester_id
      where p.email = 'linh@demo.example' and a.status = 'active' limit 1)
    union all
    (select 'own', a.id from apps a join profiles p on p.id = a.owner_id
      where p.email = 'minh@demo.example' and a.status = 'active' order by a.created_at limit 1)
    union all
    select 'mission ' || split_part(package_name, '.', 3), m.id from missions m join apps a on a.id = m.app_id where currency = 'points'
    union all
    select 'group' || seq, id from test_groups
    union all
    select case status when 'open' then 'paid' else 'escrow' end, id from missions m join paid_missions on mission_id = m.id
      where status = 'open' or status = 'pending_approval' and owner_name = 'Minh Phạm'
    union all
    -- The latest case about each tester, by name.
    (select tester_name, id from council_cases order by opened_at)
    union all
    (select 'appeal', id from supreme_cases limit 1)
    union all
    (select 'bug', b.id from bug_reports b join profiles p on p.id = user_id where p.email = 'linh@demo.example' limit 1)
    union all
    (select 'tester', r.tester_id from reports r join apps a on a.id = r.app_id join profiles p on p.id = a.owner_id
      where p.email = 'minh@demo.example' and a.status = 'active' order by a.created_at limit 1)
    union all
    (select 'report', r.id from reports r join profiles p on p.id = r.tester_id where p.email = 'linh@demo.example' limit 1)
    union all
    (select 'vouch', id from vouch_requests limit 1)
    union all
    select 'vy', id from profiles where email = 'vy@demo.example'`)
  // Where a name occurs more than once, the last row wins. That is why the council cases are
  // sorted by opening time: the latest case about a tester replaces the earlier ones.
  return Object.fromEntries(places.map(({ name, id }) => [name, id]))
}

/**
 * Replaces the slots of a path, several in one path if need be. With `own` standing for `7`,
 * `/apps/{own}/edit` becomes `/apps/7/edit`. A name may contain blanks and dots, as it runs up to
 * the closing brace.
 */
export const fillPath = (path: string, places: Record<string, string>): string =>
  path.replace(/\{([^}]+)\}/g, (_, name: string) => places[name] ?? '')


/** A phone of a member of the demo, with the apps that its owner has marked as installed. */
export async function openPhoneOf(who: string | undefined, browser: Browser, world: World, options: BrowserContextOptions): Promise<Page> {
  // A context of its own keeps the sign-in apart from other phones open in the same browser. The
  // caller's options are spread last, so they override the size and touch settings here. Touch
  // matters to `openScreen`, whose taps fail in a context without it.
  const context = await browser.newContext({
    baseURL: world.url, viewport: { width: 412, height: 915 }, hasTouch: true, isMobile: true, ...options,
  })
  const page = await context.newPage()
  // A visitor gets a blank page, with no address opened yet and no apps installed.
  if (who === undefined) return page
  await page.goto('/login')
  await page.getByLabel('Email').fill(`${who}@demo.example`)
  // Labels and buttons are matched in both languages, since the options may open the phone in
  // either.
  await page.getByLabel(/^(Password|Mật khẩu)$/).fill('quorvel12')
  await page.getByRole('button', { name: /^(Sign in|Đăng nhập)$/ }).click()
  // Leaving the sign-in page is the sign that the member is in. The apps are installed after that,
  // on the page that follows.
  await page.waitForURL((url) => url.pathname !== '/login')
  // Installs that carry a removal date are left out, so the phone matches what the member's list
  // still counts as installed.
  const apps = await world.backend.sql<{ package_name: string }>(`select a.package_name from apps a
    join app_installs i on i.app_id = a.id and i.removed_at is null
    join profiles p on p.id = i.tester_id where p.email = $1`, [`${who}@demo.example`])
  // The names are handed over as an argument because the function runs in the page and can't see
  // variables of the test. Without a simulated phone the call does nothing.
  await page.evaluate((names) => names.forEach((name) => window.simulatedPhone?.install(name)), apps.map((each) => each.package_name))
  return page
}

/** Opens the screen and waits until nothing on it is loading any more. */
export async function openScreen(page: Page, { path, press = [] }: Screen, places: Record<string, string>): Promise<void> {
  await page.goto(fillPath(path, places))
  // Has to follow the navigation, which would discard the style. Hiding by `visibility` leaves the
  // frame loaded and in its place, but out of the picture and out of the way of taps.
  await page.addStyleTag({ content: 'iframe[title="Simulated phone"] { visibility: hidden }' })
  await waitForRest(page)
  for (const name of press) {
    // The same pattern may fit a button or a tab, and the first match in the page is taken.
    await page.getByRole('button', { name }).or(page.getByRole('tab', { name })).first().tap()
    // The next pattern may name something that this tap has yet to bring, and the caller expects a
    // finished screen at the end.
    await waitForRest(page)
  }
}

/** Quiet for thirty frames: no placeholder and no ring in sight, and every picture there. A busy machine draws them slower. */
export async function waitForRest(page: Page): Promise<void> {
  // The function runs in the page once per animation frame until it returns true. It starts afresh
  // each time, so the count of quiet frames is kept in a data attribute on the root element.
  await page.waitForFunction(() => {
    const { dataset } = document.documentElement
    // The gallery of controls shows rings and placeholders for good.
    const unfinished = location.pathname.includes('/gallery/') ? 'img' : '[data-loading], img'
    // A visible placeholder counts as loading for as long as it is there, a visible picture until
    // it is `complete`. That is also true of a picture that failed to load, so a broken one
    // doesn't hold up the wait. What is hidden by `visibility` is passed over, such as a
    // placeholder kept for later.
    const isLoading = [...document.querySelectorAll(unfinished)].some((part) =>
      part.checkVisibility({ visibilityProperty: true }) && !(part instanceof HTMLImageElement && part.complete))
    // One loading frame sets the count back to 0, so the quiet frames must follow one another
    // without a gap. A missing attribute counts as 0 and makes this frame the first.
    const quietFrames = isLoading ? 0 : Number(dataset.quietFrames ?? 0) + 1
    dataset.quietFrames = String(quietFrames)
    // The count ends at 31, as 30 is not yet above 30. Without removing it, the next wait on the
    // same page would go on from 31 and end at its first quiet frame; `openScreen` waits again
    // after each press. The result below uses the local number, since the attribute is gone by
    // then.
    if (quietFrames > 30) delete dataset.quietFrames
    return quietFrames > 30
  }, undefined, { polling: 'raf', timeout: 60_000 })
}
