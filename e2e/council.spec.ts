/*
 * Plays whole journeys through council cases: judging, appealing, confirming a proof, running out
 * of time and scoring a trap. Each test first switches off the quota gate, then finds its case
 * through SQL and asks who may still vote on it. Most votes go straight to the backend, and where
 * the page itself matters the deciding vote is cast in a browser. Balances are read before and
 * after a verdict, so the expectations are differences and not fixed totals. Because the steps of
 * a test build on one database, their order matters: a case must exist before it is looked up, and
 * a balance must be read before the vote that changes it.
 */
import type { Page } from '@playwright/test'
import { openForm, pickNewest } from './reporting.ts'
import { call, expect, openPhone, signIn, test, type World } from './world.ts'

/** Judging waits for the day's tests, which other journeys do. */
const openTheGate = (world: World) => world.backend.sql('update app_settings set quota_gate = false')

/**
 * The result follows the order of the names passed in, not that of the rows, so callers can
 * destructure it or compare it by index. A name without a profile yields NaN in its own place and
 * doesn't shift the others.
 */
const pointsOf = async (world: World, ...people: string[]): Promise<number[]> => {
  const rows = await world.backend.sql<{ who: string; points: number }>(
    `select split_part(email, '@', 1) as who, points from profiles where email like '%@demo.example'`)
  return people.map((who) => rows.find((row) => row.who === who)?.points ?? NaN)
}

/**
 * One app and tester can have several cases over time, so the one opened last is taken. The lookup
 * must therefore come after the step that opens the case.
 */
async function caseAbout(world: World, app: string, tester: string): Promise<string> {
  const [found] = await world.backend.sql<{ id: string }>(
    'select id from council_cases where app_name = $1 and tester_name = $2 order by opened_at desc limit 1', [app, tester])
  return found?.id ?? ''
}

/** Members who may judge a case and haven't yet. */
async function judgesOf(world: World, caseId: string, ...without: string[]): Promise<string[]> {
  // Leaves out administrators, those for whom cases_to_judge gives no row, and those who have
  // voted already. The result starts with the most points, so callers that slice it or take its
  // first element get the highest-ranked members. Names in `without` are dropped afterwards.
  const rows = await world.backend.sql<{ who: string }>(
    `select split_part(email, '@', 1) as who from profiles p
     where email like '%@demo.example' and not is_admin and exists (select from cases_to_judge(p.id, $1))
       and not exists (select from council_votes where case_id = $1 and voter_id = p.id) order by points desc`, [caseId])
  return rows.map(({ who }) => who).filter((who) => !without.includes(who))
}

/**
 * The votes run side by side, so nothing may depend on which arrives first. A case about a proof
 * uses the same procedure: there false stands for agreeing, as the Paper Planes journey shows.
 */
const judge = (world: World, judges: string[], caseId: string, duplicate: boolean) =>
  Promise.all(judges.map((who) => call(world, who, 'cast_council_vote', { p_case: caseId, p_duplicate: duplicate })))

async function vote(page: Page, side: string): Promise<void> {
  // A page that has just come takes no taps. Playwright would try again and scroll, which turns to the next case.
  await page.waitForFunction(() => Array.from(document.querySelectorAll('.late-taps:not([data-beneath])'))
    .every((each) => getComputedStyle(each, '::after').visibility === 'hidden'))
  // The same label appears twice, first on the page and then in the dialog that asks for
  // confirmation. Exact matching is needed because names otherwise match by part and without
  // regard to case, so "Agree" would find "Disagree" too.
  await page.getByRole('button', { name: side, exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: side, exact: true }).click()
}

/** How often the member of this phone won, lost and tied, as the ranking shows it. */
async function recordOf(page: Page): Promise<number[]> {
  // Leaves the page on the Ranking tab, so a caller that wants to judge next has to switch tabs
  // again.
  await page.getByRole('tab', { name: 'Ranking' }).click()
  // Gives won, lost and tied in this order: "Won 3 · Lost 1 · Tie 0" becomes [3, 1, 0].
  return (await page.getByText(/^Won \d+ · Lost \d+ · Tie \d+$/).innerText()).match(/\d+/g)?.map(Number) ?? []
}

test('seven members judge a picture that was sent before; its tester tests again', async ({ page, browser, world }) => {
  test.slow()
  await openTheGate(world)
  // One full pass through the report form, from the picture to the closing OK. The outcome is a
  // parameter because a refusal appears in the same dialog as a success. OK has to be pressed, or
  // the dialog would stay open over whatever comes next.
  const send = async (outcome: string) => {
    await pickNewest(page, 1)
    await page.getByRole('button', { name: 'Send report' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Installed elsewhere — submit anyway' }).click()
    await expect(page.getByRole('dialog')).toContainText(outcome)
    await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click()
  }
  await signIn(page, 'phuc')
  // The only screenshot taken before both of the first two reports. The second report, a day
  // later, therefore carries the same picture and is found to be 100% similar.
  await page.evaluate(() => window.simulatedPhone?.screenshot())
  await openForm(page, 'Học Từ Vựng')
  await send('Report submitted')
  await world.moveClock('1 day')
  await page.goto('/')
  await openForm(page, 'Học Từ Vựng')
  await send('Screenshot is 100% similar to one you submitted in the last 3 days.')

  const id = await caseAbout(world, 'Học Từ Vựng', 'Phúc 2004')
  // The member with the most points is kept back for the browser. Duc is left out of the query and
  // added by hand below, so he votes wherever he ranks and is never picked twice.
  const [last = '', ...others] = await judgesOf(world, id, 'duc')
  // Duc and five others make six votes, one short of the seven that close a case. The seventh is
  // then cast on the page.
  await judge(world, ['duc', ...others.slice(0, 5)], id, true)
  // Read while the case is still open, so the verdict alone accounts for the difference of 5
  // checked later.
  const [before = 0] = await pointsOf(world, last)
  const judgesPhone = await openPhone(browser, world)
  await signIn(judgesPhone, last)
  await judgesPhone.goto('/council')
  // Only the first number may change with a won vote; losses and ties are kept in `rest` to show
  // that they stay as they were.
  const [won = NaN, ...rest] = await recordOf(judgesPhone)
  await judgesPhone.getByRole('tab', { name: /^To judge/ }).click()
  await judgesPhone.getByRole('button', { name: /Học Từ Vựng.*Suspected duplicate · Phúc 2004/ }).click()
  await expect(judgesPhone.getByText('100%', { exact: true })).toBeVisible()
  await vote(judgesPhone, 'Duplicate/Wrong App')
  await expect(judgesPhone.getByText('Enough votes → closed: Verdict: Duplicate')).toBeVisible()
  await expect(judgesPhone.getByText('You voted correctly (won): +5 points.')).toBeVisible()
  expect(await pointsOf(world, last)).toEqual([before + 5])
  await judgesPhone.getByRole('button', { name: 'Back', exact: true }).click()
  // recordOf reads the text once and doesn't wait for a new value, so it is polled until the
  // ranking has caught up. Each attempt clicks the tab again.
  await expect.poll(() => recordOf(judgesPhone)).toEqual([won + 1, ...rest])

  // The home lists no app that was reported on today.
  const [app] = await world.backend.sql<{ id: string }>('select app_id as id from council_cases where id = $1', [id])
  await page.goto(`/apps/${app?.id}`)
  // The first one after a new start shows what the judged one showed.
  for (const _ of [1, 2]) await page.evaluate(() => window.simulatedPhone?.screenshot())
  await page.getByRole('button', { name: 'Resubmit today’s report' }).click()
  await expect(page.getByText('The council rejected the previous report: the screenshot is a duplicate or of another app')).toBeVisible()
  await send('Report submitted')
})

test('a fifth strike locks an owner out, until others have vouched', async ({ page, browser, world }) => {
  // Ten minutes, given outright, for a journey with four phones that also waits up to half a
  // minute for the lock and for its end.
  test.setTimeout(600_000)
  await openTheGate(world)
  const [owner] = await world.backend.sql<{ id: string }>(`select id from profiles where email = 'emma@demo.example'`)
  // One call for each row of the series gives four strikes, so a single lost case brings the
  // fifth.
  await world.backend.sql(`select add_strike($1, 'owner', 'Tiny Budget') from generate_series(1, 4)`, [owner?.id])
  // With `distinct`, a single row in the answer means that all apps of the owner share that
  // status.
  const apps = () => world.backend.sql<{ status: string }>(`select distinct status from apps where owner_id = $1`, [owner?.id])

  await signIn(page, 'emma')
  await page.goto('/reports/inbox')
  const report = page.getByRole('article').first()
  // The label holds the tester and then the app, parted by a dot. Both are needed to find the case
  // that the rejection opens.
  const [tester = '', app = ''] = (await report.getAttribute('aria-label') ?? '').split(' · ')
  await report.getByRole('button', { name: 'Reject' }).click()
  await page.getByLabel('Reason (required)').fill('I don’t like it')
  await page.getByRole('dialog').getByRole('button', { name: 'Reject' }).click()
  await expect(page.getByText(/^Rejected; .* lost \d+ points\.$/)).toBeVisible()
  const id = await caseAbout(world, app, tester)
  // All seven votes go against a duplicate and so against the owner's rejection. That closes the
  // case and adds the fifth strike.
  await judge(world, (await judgesOf(world, id)).slice(0, 7), id, false)

  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Your account is locked' })).toBeVisible({ timeout: 30_000 })
  await expect(page.getByText('5/5 strikes', { exact: true }).last()).toBeVisible()
  // The lock has turned every app of the owner back into a draft; the last line of this test
  // checks that they become active again.
  expect(await apps()).toEqual([{ status: 'draft' }])
  await page.getByRole('button', { name: 'Ask for a vouch', exact: true }).last().click()
  await page.getByRole('button', { name: 'Ask for a vouch to clear 1 strike (5 now)' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Ask for a vouch', exact: true }).click()
  await expect(page.getByText('This is your own request')).toBeVisible()
  // The page now shows the new request, so its path is what the helpers open on their own phones.
  const address = new URL(page.url()).pathname

  // Each way of helping gets a member and a phone of its own, since one member can't use a second
  // hammer on the same request.
  const help = async (who: string) => {
    const helper = await openPhone(browser, world)
    await signIn(helper, who)
    await helper.goto(address)
    return helper
  }
  const judgesPhone = await help('duc')
  const hammer = judgesPhone.getByRole('button', { name: 'Blue hammer: lower the remaining points by 20%' })
  // The button is held down until the thanks appear. A plain click would let go at once and not
  // show that holding is what completes the blow.
  await hammer.hover()
  await judgesPhone.mouse.down()
  await expect(judgesPhone.getByText('Done — thank you!')).toBeVisible()
  await judgesPhone.mouse.up()
  await expect(judgesPhone.getByText('You have already used a hammer on this request.')).toBeVisible()

  const goldPhone = await help('mai')
  await goldPhone.getByRole('button', { name: /^Give 1 gold bar/ }).click()
  await goldPhone.getByRole('dialog').getByRole('button', { name: 'OK' }).click()
  await expect(goldPhone.getByText('Done — thank you!')).toBeVisible()

  const lastPhone = await help('minh')
  await lastPhone.getByRole('button', { name: 'Chip in points' }).click()
  // Covers what the hammer and the gold bar have left, so this contribution is the one that clears
  // the strike.
  await lastPhone.getByRole('button', { name: 'All of it' }).click()
  await lastPhone.getByRole('dialog').getByRole('button', { name: 'Chip in points' }).click()
  await expect(lastPhone.getByText('That did it — the strike is cleared!')).toBeVisible()

  await page.goto('/profile')
  // One request clears one strike: five become four. Waiting for this text first also makes sure
  // the page has loaded before the lock notice is counted as absent.
  await expect(page.getByText('4/5 strikes').last()).toBeVisible({ timeout: 30_000 })
  await expect(page.getByText(/^Strike lock until/)).toHaveCount(0)
  expect(await apps()).toEqual([{ status: 'active' }])
})

test('the Supreme Council overturns a verdict, to the point', async ({ page, browser, world }) => {
  test.slow()
  await openTheGate(world)
  const id = await caseAbout(world, 'Xe Máy Của Tôi', 'Trâm Anh')
  const council = (await judgesOf(world, id)).slice(0, 3)
  // Order matters for the checks by index: the three new judges are 0 to 2, duc is 3 and mai is 4.
  // Mai is the one on the losing side, so index 4 loses 5 where the others gain 5.
  const [tester = 0, ...before] = await pointsOf(world, 'tram', ...council, 'duc', 'mai')
  await judge(world, council, id, true)
  // The four who had voted stand two to two, the best of them count twice.
  expect(await pointsOf(world, ...council, 'duc', 'mai')).toEqual(before.map((points, index) => points + (index === 4 ? -5 : 5)))

  await signIn(page, 'tram')
  await page.goto('/profile')
  await expect(page.getByRole('heading', { name: '1/5 strikes' })).toBeVisible()
  await page.getByRole('button', { name: /^Xe Máy Của Tôi · on / }).click()
  await page.getByRole('button', { name: 'Appeal to the Supreme Council' }).click()
  const file = page.getByRole('button', { name: 'Stake and appeal' })
  // Spaces alone don't count as a reason, so the button has to stay disabled.
  await page.getByLabel(/^Reason for the appeal/).fill('   ')
  await expect(file).toBeDisabled()
  await page.getByLabel(/^Reason for the appeal/).fill('Every picture shows another list')
  await file.click()
  await expect(page.getByText(/^Your appeal is waiting for the Supreme Council · 0\/9 voters\. Stake: 10 points\.$/)).toBeVisible()
  // Compared with the balance from before the first verdict: that verdict cost the tester a strike
  // but no points, and the 10 missing here are the stake.
  expect(await pointsOf(world, 'tram')).toEqual([tester - 10])

  const [appeal] = await world.backend.sql<{ id: string }>(`select id from supreme_cases where appellant_name = 'Trâm Anh'`)
  // Takes the nine highest-ranked members whom neither check blocks. An appeal needs nine voters,
  // so eight vote through the backend and the first of the list closes the case in the browser.
  const rows = await world.backend.sql<{ who: string }>(
    `select split_part(email, '@', 1) as who from profiles p, supreme_cases s
     where s.id = $1 and email like '%@demo.example' and supreme_vote_block(s, p.id, people_of_phone(p.id)) is null
       and device_block_reason(p.id) is null order by points desc limit 9`, [appeal?.id])
  const [last = '', ...jury] = rows.map(({ who }) => who)
  await Promise.all(jury.map((who) => call(world, who, 'supreme_vote', { p_id: appeal?.id, p_duplicate: false })))
  const lastPhone = await openPhone(browser, world)
  await signIn(lastPhone, last)
  await lastPhone.goto('/supreme')
  await lastPhone.getByRole('button', { name: 'Xe Máy Của Tôi' }).click()
  await vote(lastPhone, 'Tester right')
  await expect(lastPhone.getByText('Enough votes — case closed: Overturned')).toBeVisible()
  // Counted from before the first verdict, the tester goes down 10 and up 20, which makes +10. A
  // judge who had won goes up 5 and down 15, which makes -10. Mai went down 5 and gets it back,
  // which makes 0.
  await expect(lastPhone.getByText('You +10 points in this case')).toBeVisible()

  // The stake twice; who had won gives that back and pays 10, who had lost has nothing lost.
  expect(await pointsOf(world, 'tram', ...council, 'duc', 'mai'))
    .toEqual([tester + 10, ...before.map((points, index) => points + (index === 4 ? 0 : -10))])
  // The strike has changed sides. The whole list is compared, so any strike left with the tester
  // would fail this as well.
  expect(await world.backend.sql(
    `select split_part(email, '@', 1) as who, kind from strikes s join profiles p on p.id = s.user_id where email in ('tram@demo.example', 'long@demo.example')`,
  )).toEqual([{ who: 'long', kind: 'owner' }])
  await page.goto('/profile')
  // Waits for the loaded profile; otherwise the missing strikes heading could be mere slowness.
  await expect(page.getByText('Trâm Anh').last()).toBeVisible()
  await expect(page.getByRole('heading', { name: /strikes$/ })).toHaveCount(0)
})

test('seven agree on a proof for production; one who doesn’t leaves it to the administrator', async ({ page, browser, world }) => {
  test.slow()
  await openTheGate(world)
  const [before = 0] = await pointsOf(world, 'sofia')
  // The demo's case already has votes. Duc's and the one thao casts on the page are enough to
  // close it.
  await judge(world, ['duc'], await caseAbout(world, 'Paper Planes', 'Sofia M.'), false)
  await signIn(page, 'thao')
  await page.goto('/council')
  await page.getByRole('button', { name: /Paper Planes/ }).click()
  await vote(page, 'Agree')
  await expect(page.getByText('Enough votes → closed: Production access confirmed')).toBeVisible()
  // The 10 points go to the member whose app was confirmed, not to a voter.
  expect(await pointsOf(world, 'sofia')).toEqual([before + 10])
  const ownersPhone = await openPhone(browser, world)
  await signIn(ownersPhone, 'sofia')
  const [certified] = await world.backend.sql<{ id: string }>(`select id from apps where name = 'Paper Planes'`)
  await ownersPhone.goto(`/apps/${certified?.id}`)
  await expect(ownersPhone.getByText('Confirmed: your app met the closed-test requirement. You received +10 points.')).toBeVisible()

  // A new picture gets a new case.
  const [app] = await world.backend.sql<{ id: string; owner: string }>(`select id, owner_id as owner from apps where name = 'Chạy Bộ Cùng Tuấn'`)
  // Sent by the owner, with a picture address built from the ids of owner and app. This opens the
  // case that is looked up next, where the owner's own name stands as the tester.
  await call(world, 'tuan', 'submit_completion_proof', {
    p_app: app?.id, p_public_id: 'x',
    p_image_url: `${world.backend.url}/storage/v1/object/public/proofs/${app?.owner}/completion_${app?.id}.jpg`,
  })
  const id = await caseAbout(world, 'Chạy Bộ Cùng Tuấn', 'Tuấn_dev')
  // Six agree, so the vote of thao, who is still signed in on `page`, is the seventh. It closes
  // the case without confirming anything.
  await judge(world, ['duc', 'mai', 'minh', 'linh', 'emma', 'yen'], id, false)
  await page.goto(`/council/${id}`)
  // The helper `vote` doesn't fit here, because this dialog wants a reason before it is confirmed.
  await page.getByRole('button', { name: 'Disagree' }).click()
  await page.getByLabel(/^Reason/).fill('Only 11 testers')
  await page.getByRole('dialog').getByRole('button', { name: 'Disagree' }).click()
  await expect(page.getByText('Enough votes → closed: Awaiting admin review')).toBeVisible()
  await expect(page.getByText('Reason: Only 11 testers')).toBeVisible()
})

test('time ends a case as a tie, and a strike in the middle of a vouch: all points return', async ({ page, world }) => {
  test.slow()
  await openTheGate(world)
  // Any pending report will do if its deadline is more than an hour off, so that it can't run out
  // before the owner rejects it.
  const [report] = await world.backend.sql<{ id: string; who: string; app: string; tester: string }>(
    `select r.id, split_part(o.email, '@', 1) as who, a.name as app, p.display_name as tester
     from reports r join apps a on a.id = r.app_id join profiles o on o.id = a.owner_id join profiles p on p.id = r.tester_id
     where r.status = 'pending' and r.review_deadline > app_time() + interval '1 hour' and a.mode = 'pool' limit 1`)
  await call(world, report?.who ?? '', 'review_report', { p_report: report?.id, p_accept: false, p_reason: 'Too few pictures' })
  const id = await caseAbout(world, report?.app ?? '', report?.tester ?? '')
  const [request] = await world.backend.sql<{ id: string }>('select id from vouch_requests')
  // Adds up what each member paid and got back for vouching. Payments are negative and refunds
  // positive, so a full refund shows as 0 and the member stays in the list.
  const paidBack = () => world.backend.sql<{ who: string; sum: number }>(
    `select split_part(email, '@', 1) as who, sum(delta)::int as sum from point_ledger l join profiles p on p.id = l.user_id
     where reason like 'bail%' group by 1 order by 1`)

  await signIn(page, 'minh')
  await page.goto(`/bail/${request?.id}`)
  await page.getByRole('button', { name: 'Chip in points' }).click()
  // One above the upper limit of 60, to bring up the allowed range; 25 then lies within it.
  await page.getByLabel('Points', { exact: true }).fill('61')
  await expect(page.getByText('Enter 10 to 60')).toBeVisible()
  await page.getByLabel('Points', { exact: true }).fill('25')
  await page.getByRole('dialog').getByRole('button', { name: 'Chip in points' }).click()
  await expect(page.getByText('Done — thank you!')).toBeVisible()
  // Minh's 25 have just been paid; thao's 20 were in the demo from the start.
  expect(await paidBack()).toEqual([{ who: 'minh', sum: -25 }, { who: 'thao', sum: -20 }])

  // Long enough for both the unjudged case and the unfinished vouch to run out, so one step of the
  // clock settles the two.
  await world.moveClock('31 days')
  await page.goto(`/bail/${request?.id}`)
  // A month falls due at once.
  await expect(page.getByText('Closed · refunded')).toBeVisible({ timeout: 60_000 })
  expect(await paidBack()).toEqual([{ who: 'minh', sum: 0 }, { who: 'thao', sum: 0 }])
  await page.goto(`/council/${id}`)
  await expect(page.getByRole('heading', { name: 'No verdict (upheld)' })).toBeVisible({ timeout: 30_000 })
})

test('nobody can tell a trap from other cases before it is scored', async ({ page, browser, world }) => {
  test.slow()
  await openTheGate(world)
  await signIn(page, 'ha')
  await page.goto('/council')
  await page.getByRole('button', { name: 'Admin' }).click()
  await page.getByRole('menuitem', { name: 'Create AI trap case (admin)' }).click()
  await page.getByRole('button', { name: '"Duplicate" trap (edited old screenshot)' }).click()
  await expect(page.getByText('Admin: AI trap case (hidden from players while open) — answer "Duplicate/Wrong App".')).toBeVisible()
  // The id is read from the address at once, so the page must have moved on to the new case first.
  await page.waitForURL(/council\/.+/)
  const id = new URL(page.url()).pathname.split('/').at(-1) ?? ''

  const [who = ''] = await judgesOf(world, id)
  const member = await openPhone(browser, world)
  await signIn(member, who)
  // Listening starts before the page is opened, since the picture could otherwise arrive
  // unnoticed. The answer is awaited further down.
  const judged = member.waitForResponse(/\/case-picture\//)
  await member.goto(`/council/${id}`)
  await expect(member.getByText(/^Does the left image show the same screen as before/)).toBeVisible()
  // Checked after the question is visible, because an empty page wouldn't contain the word either.
  await expect(member.getByText(/trap/i)).toHaveCount(0)
  expect((await judged).ok()).toBe(true)
  // Wrong on purpose: the trap's answer is "Duplicate/Wrong App", so this vote must cost 5 points
  // once the case is closed.
  await vote(member, 'Not duplicate')
  await expect(member.getByText('Vote recorded (1/7). You can change it before the case closes.')).toBeVisible()

  await page.getByRole('button', { name: 'Back', exact: true }).click()
  await page.getByRole('button', { name: 'Admin' }).click()
  await page.getByRole('menuitem', { name: 'Show all (admin)' }).click()
  await page.getByRole('tab', { name: /Following/ }).click()
  // Which app and tester the trap uses isn't fixed here, so they are read back to find its row.
  const [trap] = await world.backend.sql<{ app: string; tester: string }>('select app_name as app, tester_name as tester from council_cases where id = $1', [id])
  // The close button lies beside the button that bears the names, not inside it, hence the step up
  // to the parent.
  const row = page.getByRole('button', { name: new RegExp(`${trap?.app}.*${trap?.tester}`) }).first().locator('..')
  // Only one of seven votes is in, so the administrator has to end the case for it to be scored.
  await row.getByRole('button', { name: 'Close now (admin)', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Close case' }).click()
  await expect(page.getByText('Verdict: Duplicate').first()).toBeVisible()
  await member.reload()
  await expect(member.getByText('This was an AI trap case — correct answer: "Duplicate/Wrong App".')).toBeVisible()
  await expect(member.getByText('You voted wrong (lost): −5 points.')).toBeVisible()
})
