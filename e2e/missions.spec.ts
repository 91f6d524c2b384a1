/*
 * Plays out special missions of three kinds (deep test, streak and A/B vote) and the two ways of
 * ending one early. Steps of interest go through the interface, while `call` and `send` let other
 * members act without a page. `world.moveClock` brings on the openings, deadlines and missed days.
 * The checks compare what the pages say with the rows a mission leaves in `point_ledger`, where
 * the order of the lines counts too. The tests share helpers but no rows they create themselves,
 * and the hook that switches off the quota gate runs before each of them.
 */
import type { Page } from '@playwright/test'
import { pickNewest } from './reporting.ts'
import { call, expect, openPhone, signIn, test, type World } from './world.ts'

const phoneOf = (page: Page) => page.frameLocator('iframe[title="Simulated phone"]')
/**
 * The exact flag applies to string names. With a regular expression the pattern alone decides.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
/**
 * Presses a button inside the open dialog. Titles such as "Join" or "Cancel mission" stand on the
 * page and in the dialog alike, and an unscoped search would find both.
 */
const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
/**
 * Takes the first match, because Playwright refuses an assertion on a locator that finds several
 * elements.
 */
const says = (page: Page, text: string | RegExp) => expect(page.getByText(text).first()).toBeVisible()
const openTab = (page: Page, name: RegExp) => page.getByRole('navigation', { name: 'Home' }).getByRole('button', { name }).click()

/**
 * Takes the id of the first row. A query that finds nothing does not throw here, so a mistyped
 * title or name shows up later, in whatever uses the id.
 */
const idOf = async (world: World, query: string, values: unknown[] = []): Promise<string> =>
  (await world.backend.sql<{ id: string }>(query, values))[0]?.id ?? ''
const memberId = (world: World, name: string) => idOf(world, 'select id from profiles where email = $1', [`${name}@demo.example`])
const missionId = (world: World, title: string) => idOf(world, 'select id from missions where title = $1', [title])

/** What a member has to spend. */
const purseOf = async (world: World, name: string) => (await world.backend.sql<{ points: number; gems_spent: number }>(
  'select points, gems_spent from profiles where email = $1', [`${name}@demo.example`]))[0]
/** What a mission moved on somebody's account, in its order. */
const bookingsOf = async (world: World, mission: string, name: string) => (await world.backend.sql<{ line: string }>(
  `select reason || ' ' || delta as line from point_ledger where ref_id = $1 and user_id = $2 order by id`,
  [mission, await memberId(world, name)])).map(({ line }) => line)

/** What is sent from a phone that no journey looks at. */
async function send(world: World, name: string, mission: string, choice?: string) {
  // The address is merely composed, in the member's own folder. No picture is uploaded for it.
  const url = `${world.backend.url}/storage/v1/object/public/proofs/${await memberId(world, name)}/1.jpg`
  // p_choice is the side of an A/B vote and goes out as null for the other kinds.
  await call(world, name, 'submit_mission_report', { p_mission: mission, p_comment: 'Done', p_images: [{ url, path: '1.jpg' }], p_choice: choice ?? null })
}

/**
 * Fills the phone's gallery from the given app, leaving that app at the end so that the page can
 * be used again. The pictures are awaited one by one, which keeps them in order.
 */
async function takePictures(page: Page, packageName: string, count: number): Promise<void> {
  // evaluate passes a single argument, so both values travel in one array. `as const` keeps it a
  // pair of string and number rather than a mixed list.
  await page.evaluate(async ([name, pictures]) => {
    window.simulatedPhone?.install(name)
    window.simulatedPhone?.launch(name)
    for (let picture = 0; picture < pictures; picture++) await window.simulatedPhone?.screenshot()
    window.simulatedPhone?.back()
  }, [packageName, count] as const)
}

// Several people, over several days.
test.beforeEach(async ({ world }) => {
  // Inside a hook this triples the timeout of the test about to run.
  test.slow()
  // Each day would begin with everybody's own tests.
  await world.backend.sql('update app_settings set quota_gate = false')
})

// The sums to follow: minh locks 40, which is two rewards of 20. One place is taken by linh and
// pays 20, the other stays empty and its 20 return to him. The fee is counted apart.
test('a deep test is opened by lot, rejected, corrected and accepted by time; what nobody earned comes back', async ({ page, browser, world }) => {
  // Read before the mission exists, because the fee is worked out below from the difference.
  const before = await purseOf(world, 'minh')
  await signIn(page, 'minh')
  await openTab(page, /My apps/)
  await press(page, 'New mission')
  await answer(page, 'Focus Garden')
  await page.getByText('Deep test', { exact: true }).click()
  await page.getByLabel('Mission title').fill('Grow a garden')
  await press(page, 'New mission')
  await answer(page, 'Create')
  await says(page, 'Created. It opens automatically within 24h.')
  await says(page, /^Locked 40 · fee \d+ · paid 0 · refunded 0$/)
  const mission = await missionId(world, 'Grow a garden')
  const after = await purseOf(world, 'minh')
  expect(after?.gems_spent).toBe((before?.gems_spent ?? 0) + 1)
  // The fee is what the balance lost beyond the 40 locked. With 500 points before and 450 after,
  // the difference is -50, and adding 40 leaves a fee line of -10. The gem spent is counted
  // separately.
  expect(await bookingsOf(world, mission, 'minh')).toEqual(['mission_escrow -40', `mission_fee ${(after?.points ?? 0) - (before?.points ?? 0) + 40}`])

  const tester = await openPhone(browser, world)
  await signIn(tester, 'linh')
  // Waiting for this heading first shows that the section has loaded, so the missing title below
  // means hidden and not merely late.
  await says(tester, 'Special missions')
  await expect(tester.getByText('Grow a garden')).toHaveCount(0)
  await expect(call(world, 'linh', 'mission_detail', { p_mission: mission })).rejects.toThrow()
  // The page promised an opening within 24 hours, so the whole span is let pass.
  await world.moveClock('24 hours')
  await tester.goto('/notifications')
  await tester.getByText('New special mission: Grow a garden').click()
  await press(tester, 'Join')
  await answer(tester, 'Join')
  await says(tester, 'Joined the mission')

  // The phone ends the application while the app is tested.
  const note = tester.getByLabel('Notes')
  await note.fill('The roses need more sun')
  // The pictures must exist before the form is filled, as pickNewest chooses from the gallery.
  await takePictures(tester, 'com.example.focus_garden', 2)
  await press(tester, 'Open app')
  await expect(phoneOf(tester).getByRole('main', { name: 'Focus Garden' })).toBeVisible()
  await tester.reload()
  // The note has not been sent yet, so it has to survive the reload on the phone's side.
  await expect(note).toHaveValue('The roses need more sun')
  await pickNewest(tester, 1, 'Add images')
  // Breaks one upload and lets the next through. The pattern has no "public" in it and so leaves
  // the display addresses of pictures alone.
  await tester.route('**/storage/v1/object/proofs/**', (route) => route.abort(), { times: 1 })
  // The locator is kept and looked up anew on each click, which lets it serve the failed try, the
  // second try and the corrected submission after the page has been opened again.
  const submit = tester.getByRole('button', { name: 'Submit for the mission' }).last()
  await submit.click()
  await says(tester, 'No network connection')
  await submit.click()
  await says(tester, 'Sent — waiting for the owner')

  await page.goto(`/missions/${mission}`)
  await press(page, 'Reject')
  await page.getByRole('dialog').getByRole('textbox').fill('Too dark')
  await answer(page, 'Mark as not confirmed')
  await says(page, 'Marked as not confirmed')
  await tester.goto(`/missions/${mission}`)
  // The reason minh typed must reach the tester word for word, and the form must be open again.
  await says(tester, /^The owner rejected your submission: Too dark\. Fix it and submit again\./)
  await pickNewest(tester, 1, 'Add images')
  await submit.click()
  await says(tester, 'Waiting for the owner to confirm.')

  // This time minh does nothing. A day without an answer counts as confirmation.
  await world.moveClock('24 hours')
  await tester.goto(`/missions/${mission}`)
  await says(tester, 'The owner did not respond in time, so the system confirmed it.')
  // The deposit of 20 goes out and comes back, then the reward is added, so linh ends 20 points
  // up.
  expect(await bookingsOf(world, mission, 'linh')).toEqual(['mission_escrow -20', 'mission_refund 20', 'mission_reward 20'])
  await world.moveClock('3 days')
  await page.goto(`/missions/${mission}`)
  // By now the mission is over and the empty place is settled: 20 paid and 20 refunded make up the
  // 40 locked.
  await says(page, /^Locked 40 · fee \d+ · paid 20 · refunded 20$/)
})

// Both members join with a deposit of 60. Duc sends day one and nothing more; linh sends days one
// and two, and her third falls into the time when the mission is paused for mai's absence.
test('of two who test on three days one misses a day; the owner’s absence breaks nobody’s run', async ({ page, browser, world }) => {
  // Two moves of one day below reach these 48 hours without mai having signed in.
  await world.backend.sql('update app_settings set inactive_pause_hours = 48')
  const app = await idOf(world, `select id from apps where name = 'Vườn Ban Công'`)
  // Two places at 60 points lock 120. p_instant opens the mission at once, so the members can join
  // without moving the clock.
  const { id: mission } = await call(world, 'mai', 'create_mission', {
    p_app: app, p_kind: 'streak', p_title: 'Water the plants', p_description: null, p_max_participants: 2, p_days: 1, p_reward: 60,
    p_min_screens: 1, p_min_words: 0, p_instant: true, p_streak_days: 3, p_rating_block_repeat: false,
  })
  for (const name of ['linh', 'duc']) await call(world, name, 'join_mission', { p_mission: mission })
  await send(world, 'duc', mission)
  await signIn(page, 'linh')
  await takePictures(page, 'com.example.plant_care', 2)
  await page.goto(`/missions/${mission}`)
  await pickNewest(page, 1, 'Add images')
  await page.getByRole('button', { name: 'Submit for the mission' }).last().click()
  await says(page, 'Day 1/3 logged — come back tomorrow.')
  await world.moveClock('1 day')
  await send(world, 'linh', mission)

  // The second day move brings the third day and the pause together. The move after it passes
  // while the mission is paused and must not count as a day linh missed.
  await world.moveClock('1 day')
  await page.goto(`/missions/${mission}`)
  await says(page, 'Mission paused')
  await world.moveClock('1 day')
  const owner = await openPhone(browser, world)
  await signIn(owner, 'mai')
  await owner.goto(`/missions/${mission}`)
  await press(owner, 'Open the app to reopen it')
  // Writes an accepted report of mai's straight into the table instead of playing one through.
  // quota_day() lets the database name the day, and the reload after it makes the page read the
  // new state.
  await world.backend.sql(`insert into reports (app_id, tester_id, day, status) select id, $1, quota_day(), 'accepted' from apps where name = 'Focus Garden'`, [await memberId(world, 'mai')])
  await owner.reload()
  await owner.getByRole('button', { name: 'Resume accepting testers' }).first().click()
  await says(owner, 'App reopened')

  await page.reload()
  // Three days have gone by since the first submission, yet linh is still offered day three.
  await says(page, 'Submit day 3/3')
  await pickNewest(page, 1, 'Add images')
  // The last day has a button of its own, since it sends the whole run to the owner.
  await press(page, 'Submit final day — send for review')
  await says(page, 'All days submitted — waiting for the owner to confirm completion.')
  await owner.goto(`/missions/${mission}`)
  await says(owner, /streak broken/)
  await press(owner, 'Completed')
  await says(owner, 'Confirmed and reward paid')
  await says(owner, /^Locked 120 · fee \d+ · paid 60 · refunded 60$/)
  // Linh gets her deposit back and 60 on top. Duc has no refund line, so his broken run costs him
  // the 60. The 60 refunded to mai are the reward he did not earn.
  expect(await bookingsOf(world, mission, 'linh')).toEqual(['mission_escrow -60', 'mission_refund 60', 'mission_reward 60'])
  expect(await bookingsOf(world, mission, 'duc')).toEqual(['mission_escrow -60'])
})

// Five places at 20 points lock 100. Three voters pick the winner and two the loser, whose pay is
// set to minus 5.
test('voters are paid by the result, and it all adds up to what the owner locked', async ({ page, browser, world }) => {
  await signIn(page, 'mai')
  await takePictures(page, 'com.example.plant_care', 2)
  await page.goto(`/apps/${await idOf(world, `select id from apps where name = 'Vườn Ban Công'`)}/missions/new`)
  await page.getByText('A/B', { exact: true }).click()
  await page.getByLabel('Mission title').fill('Leaf or drop?')
  for (const [index, option] of ['Option A', 'Option B'].entries()) {
    await press(page, option)
    await phoneOf(page).getByRole('listitem').getByRole('button').nth(index).click()
    // Counts the filled options before going on, so the second picture is not chosen while the
    // first is still being taken over.
    await expect(page.getByRole('button', { name: 'Change' })).toHaveCount(index + 1)
  }
  // Two steps down shorten the vote enough for one day on the clock to end it.
  for (const _ of [1, 2]) await page.getByRole('group', { name: 'Voting days' }).getByRole('button', { name: 'Less' }).click()
  await page.getByRole('group', { name: 'Points for picking the loser' }).getByRole('button', { name: '0' }).click()
  await page.getByRole('dialog').getByRole('textbox').fill('-5')
  await answer(page, 'OK')
  // Without the wait for a random opening the voters can join straight away.
  await page.getByRole('switch', { name: 'Open immediately' }).click()
  await press(page, 'New mission')
  await answer(page, 'Create')
  await says(page, 'Mission created and opened')

  const mission = await missionId(world, 'Leaf or drop?')
  // Three votes for A and one for B. The vote linh gives through the page makes it 3 to 2.
  for (const [name, side] of [['minh', 'a'], ['duc', 'a'], ['hoa', 'a'], ['yen', 'b']] as const) {
    await call(world, name, 'join_mission', { p_mission: mission })
    await send(world, name, mission, side)
  }
  const voter = await openPhone(browser, world)
  await signIn(voter, 'linh')
  await voter.goto(`/missions/${mission}`)
  await press(voter, 'Join')
  await answer(voter, 'Join')
  await voter.getByRole('radio', { name: 'Option B' }).click()
  await voter.getByRole('button', { name: 'Send vote' }).last().click()
  await says(voter, 'Vote counts stay hidden until the mission ends.')
  await says(voter, 'Your vote: B')

  await world.moveClock('1 day')
  await voter.goto(`/missions/${mission}`)
  await says(voter, 'Option A wins')
  await says(voter, 'Votes: A 3 – 2 B')
  // Winners end 20 points up: -20, +20, +20. The losers below end 5 down: -20, +20, -5.
  for (const name of ['minh', 'duc', 'hoa']) expect(await bookingsOf(world, mission, name)).toEqual(['mission_escrow -20', 'mission_refund 20', 'mission_reward 20'])
  for (const name of ['yen', 'linh']) expect(await bookingsOf(world, mission, name)).toEqual(['mission_escrow -20', 'mission_refund 20', 'mission_ab_penalty -5'])
  // Of the 100 locked, three rewards of 20 are paid, which leaves the refund of 40. The fee does
  // not come back.
  expect(await bookingsOf(world, mission, 'mai')).toEqual(['mission_escrow -100', 'mission_fee -270', 'mission_refund 40'])
  await voter.goto('/ledger')
  await says(voter, 'A/B test: deducted by result')
})

test('a newcomer learns what is missing, an administrator ends a mission, an owner cancels one', async ({ page, browser, world }) => {
  await signIn(page, 'an')
  await says(page, 'Do 12 more test reports to unlock special missions.')

  const admin = await openPhone(browser, world)
  await signIn(admin, 'ha')
  await admin.goto('/missions?tab=admin')
  // The labels of the administrator's tools are Vietnamese, whatever language the rest of the page
  // uses.
  await press(admin, /Để app nhắc bạn cả ngày/)
  await press(admin, 'Admin: kết thúc nhiệm vụ')
  await answer(admin, 'Kết thúc')
  await says(admin, 'Đã kết thúc nhiệm vụ')
  // An empty list means that no member of the ended mission has got back less than the deposit.
  expect(await world.backend.sql('select user_id from mission_members where refunded < deposit and mission_id = $1', [await missionId(world, 'Để app nhắc bạn cả ngày')])).toEqual([])

  const owner = await openPhone(browser, world)
  const scheduled = await missionId(world, 'Đi chợ thật với danh sách của app')
  await signIn(owner, 'yen')
  await owner.goto(`/missions/${scheduled}`)
  await press(owner, 'Cancel mission')
  await answer(owner, 'Cancel mission')
  await says(owner, 'Mission cancelled, points refunded')
  // Sums the bookings of everybody under this mission, so a zero means that the lock and any fee
  // are returned. A mission without bookings would give null and fail. The cast is there because
  // PostgreSQL widens a sum of integers.
  expect(await world.backend.sql('select sum(delta)::int from point_ledger where ref_id = $1', [scheduled])).toEqual([{ sum: 0 }])
})
