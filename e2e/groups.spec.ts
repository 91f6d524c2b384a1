/*
 * Takes test groups through their whole life: queueing or founding, installing, daily reports, and
 * then completion, a vote to dissolve, a removal or a refund. New members are made for each test;
 * one usually acts in the browser while the others call procedures through their own clients. Days
 * go by through `pass`, which moves the clock and settles what is due, so checks on fines and
 * refunds have to come after it. The expected numbers rest on the settings and the balances that
 * newMembers puts in place.
 */
import type { Page } from '@playwright/test'
import type { SupabaseClient } from '@supabase/supabase-js'
import { screenshot } from '../server/sqlHarness.ts'
import { newMember, password } from '../server/testClients.ts'
import { expect, openPhone, signIn, test, type World } from './world.ts'

interface Member {
  id: string
  email: string
  /**
   * Procedures called through this client run as this member, so acting for someone needs no
   * browser.
   */
  client: SupabaseClient
  app: { id: string; name: string; package: string }
}

/** Members in the Google Group, each with an open app and a gold bar. The demo's own queues make room. */
async function newMembers(world: World, count: number, groupSize = count): Promise<Member[]> {
  // With the default size the last of the new members to queue fills the group and starts it. A
  // larger `groupSize` keeps them waiting, as the vote to start early needs.
  const { backend } = world
  await backend.sql(`delete from test_groups where status = 'forming' and kind <> 'custom'`)
  // Reports that no phone sends have pictures from anywhere, one right after the other.
  await backend.sql(`update app_settings set group_size = $1, group_early_min = 3, report_min_interval_sec = 0, image_stores = '{}'`, [groupSize])
  const members: Member[] = []
  for (let number = 1; number <= count; number++) {
    const { client, id, email } = await newMember(backend)
    const app = { name: `Group app ${number}`, package: `com.example.group_app_${number}` }
    const [row] = await backend.sql<{ id: string }>(
      'insert into apps (owner_id, name, package_name) values ($1, $2, $3) returning id', [id, app.name, app.package])
    await backend.sql(`update apps set status = 'active' where id = $1`, [row?.id])
    await backend.sql('update profiles set group_joined_verified_at = app_time() where id = $1', [id])
    // One gold bar for the deposit and 1000 points to spend; later checks on balances count from
    // these.
    await backend.sql(`select book_gold($1, 1, 'streak'), book_points($1, 1000, 'gift_chest')`, [id])
    members.push({ id, email, client, app: { id: row?.id ?? '', ...app } })
  }
  return members
}

/**
 * A refused procedure throws, so a setup step that fails ends the test there instead of passing on
 * missing data.
 */
const call = async (member: Member, procedure: string, values: object = {}) =>
  (await member.client.rpc(procedure, values).throwOnError()).data as Record<string, never>
const queue = (member: Member) => call(member, 'join_group_queue', { p_app: member.app.id })
const status = (member: Member) => call(member, 'my_group_status')
const others = (member: Member, members: Member[]) => members.filter(({ id }) => id !== member.id)

/**
 * Counts across all tests of the file, so each report gets a picture of its own and isn't taken
 * for one sent before.
 */
let pictures = 0
async function testOthers(member: Member, members: Member[]): Promise<void> {
  // One report for each app but the member's own: three a day in a group of four.
  for (const { app } of others(member, members)) {
    await call(member, 'submit_report', { p_app: app.id, p_images: [screenshot(pictures += 1)] })
  }
}
async function install(member: Member, members: Member[]): Promise<void> {
  for (const { app } of others(member, members)) await call(member, 'mark_installed', { p_app: app.id })
}

/** Time that passes, and what it brings. */
async function pass(world: World, interval: string): Promise<string> {
  // The order counts: first the time moves, then what has fallen due is settled, and then the day
  // is read. The day comes back as text such as 2030-01-09, which can be compared with other days
  // as a string.
  await world.moveClock(interval)
  await world.backend.sql('select settle_due()')
  const [today] = await world.backend.sql<{ day: string }>('select quota_day()::text as day')
  return today?.day ?? ''
}

const openGroupTab = (page: Page) => page.getByRole('navigation', { name: 'Home' }).getByRole('button', { name: /Group test/ }).click()
/**
 * Looks only inside the dialog, since the page behind often has a button of the same name, such as
 * Join.
 */
const confirm = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

test('four members test one another’s apps to the end; who installs too little or misses a day pays and rates all the same', async ({ page, world }) => {
  // Seventeen days.
  test.slow()
  const members = await newMembers(world, 4)
  const [first, late, forgetful, last] = members as [Member, Member, Member, Member]
  // Three of four wait in the queue; the fourth joins on the page and so sees the group being
  // created.
  for (const member of [first, late, forgetful]) await queue(member)

  // The page's clock has to be under control before the application starts, or it couldn't be
  // moved forward with the backend's later.
  await page.clock.install()
  await signIn(page, last.email, password)
  await openGroupTab(page)
  await page.getByRole('button', { name: 'Join', exact: true }).first().click()
  await confirm(page, 'Join')
  await expect(page.getByText('Group is full! It has been created')).toBeVisible()
  await expect(page.getByText('Installed 0/3', { exact: true })).toBeVisible()
  const group = new URL(page.url()).pathname
  for (const { app } of others(last, members)) {
    // The simulated phone gets the package first, so that the app is there when the page is asked
    // to confirm it.
    await page.evaluate((name) => window.simulatedPhone?.install(name), app.package)
    await page.getByRole('button', { name: new RegExp(`· ${app.name}$`) }).click()
    await page.getByRole('button', { name: 'Confirm installed / Install' }).click()
    await expect(page.getByText('Recorded that you installed this app.')).toBeVisible()
    await page.getByRole('button', { name: 'Back', exact: true }).click()
  }
  await expect(page.getByText('Installed 3/3', { exact: true })).toBeVisible()
  // `late` is left out on purpose and passes the install deadline with nothing installed.
  for (const member of [first, forgetful]) await install(member, members)

  let today = await pass(world, '25 hours')
  const { current } = await status(late) as unknown as { current: { penalized: boolean; end_day: string; start_day: string } }
  expect(current.penalized).toBe(true)
  // Installing after the fine still counts, so this member can go on testing with the others.
  await install(late, members)
  const { data: fines } = await late.client.from('point_ledger').select('delta').eq('reason', 'quota_penalty')
  expect(fines).toEqual([{ delta: -10 }])

  // Days are compared as text. `day` counts from the passed deadline and not from the first day of
  // testing, so the group may not have started yet in the first rounds. On round 8 `forgetful`
  // sends nothing, which makes nine reports instead of twelve.
  for (let day = 0; today <= current.end_day; day++) {
    if (today >= current.start_day) {
      for (const member of members) if (member !== forgetful || day !== 8) await testOthers(member, members)
    }
    today = await pass(world, '1 day')
  }

  // The missed day leaves a penalty, yet the group counts as completed, no gold is held any longer
  // and three ratings are due.
  expect(await status(forgetful)).toMatchObject({ gold_held: 0, gold_bars: 2, recent: { status: 'completed', penalized: true, needs_rating: 3 } })
  // The application has its own idea of what day it is.
  await page.clock.fastForward(Date.parse(`${today}T12:00Z`) - Date.now())
  await page.goto('/')
  const tabs = page.getByRole('navigation', { name: 'Home' })
  // The number on the tab is that of the ratings still owed; it has to vanish once all three are
  // given.
  await expect(tabs.getByRole('button', { name: '3 Group test' })).toBeVisible()
  await page.goto(group)
  // The index moves on because a rated app keeps its button in the list.
  for (const index of [0, 1, 2]) {
    await page.getByRole('button', { name: 'Rate with stars' }).nth(index).click()
    await page.locator('label', { has: page.getByRole('radio', { name: '5 stars' }) }).click()
    await confirm(page, 'Send')
    await expect(page.getByText('Rated 5 stars')).toBeVisible()
  }
  await expect(page.getByText('Thank you! All rated.')).toBeVisible()
  await page.goto('/')
  await expect(tabs.getByRole('button', { name: 'Group test', exact: true })).toBeVisible()
  // A penalized member may rate too; a refusal would throw here.
  for (const { app } of others(forgetful, members)) await call(forgetful, 'review_app', { p_app: app.id, p_stars: 4 })
})

test('a group that votes itself away costs only who broke it; the others join again at once', async ({ page, world }) => {
  const members = await newMembers(world, 4)
  const [late, ...steady] = members as [Member, ...Member[]]
  for (const member of members) await queue(member)
  // Everyone but `late` installs, so when the deadline passes there is one member to blame.
  for (const member of steady) await install(member, members)
  await pass(world, '25 hours')

  const [opener, second, third] = steady as [Member, Member, Member]
  await signIn(page, opener.email, password)
  await openGroupTab(page)
  await page.getByRole('button', { name: 'View group' }).click()
  await page.getByRole('button', { name: 'Open', exact: true }).click()
  await page.getByLabel('Reason (optional)').fill('One of us has installed nothing')
  await confirm(page, 'Open vote')
  await expect(page.getByText('Needs 3/4')).toBeVisible()
  const [vote] = await world.backend.sql<{ id: string }>('select id from group_votes where result is null')
  // Opening the vote counts as agreeing. This is the second vote of the three needed, so there is
  // no result yet; the next one passes it.
  expect(await call(second, 'cast_group_vote', { p_vote: vote?.id, p_agree: true })).toEqual({ result: null })
  expect(await call(third, 'cast_group_vote', { p_vote: vote?.id, p_agree: true })).toEqual({ result: 'passed' })
  // The notice brings it to whoever looks on.
  await expect(page.getByText(/^Dissolved at /)).toBeVisible()

  // The one bar that was put down is lost, and the next deposit is two, so this member can't join
  // again for now.
  expect(await status(late)).toMatchObject({ gold_bars: 0, gold_held: 0, gold_need: 2, gold_deposit: 2, eligible: false, recent: { gold_result: 'lost' } })
  await page.goto('/')
  await openGroupTab(page)
  await expect(page.getByText('You weren’t penalized and your deposit was refunded')).toBeVisible()
  await page.getByRole('button', { name: 'Join', exact: true }).first().click()
  await confirm(page, 'Join')
  await expect(page.getByText('Joined the queue: 1/4 · position #1')).toBeVisible()
  // Their deposits are back, so they can queue again at once without new gold.
  for (const member of [second, third]) expect(await queue(member)).toMatchObject({ queued: true })
})

test('a member founds a group, friends join by the link, and the leader starts it and removes one of them', async ({ page, browser, world }) => {
  // Two people in the browser.
  test.slow()
  const [friend, other] = await newMembers(world, 2) as [Member, Member]
  await signIn(page, 'mai')
  await openGroupTab(page)
  await page.getByRole('button', { name: 'Create group' }).click()
  await page.getByRole('button', { name: 'Choose the app to bring into the group' }).click()
  await confirm(page, 'Vườn Ban Công')
  await page.getByLabel('Points', { exact: true }).fill('500')
  await page.getByLabel('Group name (optional)').fill('Balcony friends')
  await page.getByLabel('Password (optional)').fill('basil')
  await page.getByRole('button', { name: 'Create · 3 gems + 260 points' }).click()
  await confirm(page, 'Pay & create')
  await expect(page.getByText('Group created — invite your friends')).toBeVisible()
  await expect(page.getByRole('heading', { name: /· Balcony friends$/ }).first()).toBeVisible()
  // This path is the link that the friends use; its last part is the id of the group.
  const group = new URL(page.url()).pathname

  const phone = await openPhone(browser, world)
  await signIn(phone, friend.email, password)
  await phone.goto(group)
  await expect(phone.getByText('Names and apps are visible after joining.')).toBeVisible()
  // A wrong password first, then the right one. Each round waits for the dialog to close, as it
  // would otherwise cover the Join button in the next.
  for (const [typed, answer] of [['mint?', 'Wrong group password'], ['basil', 'Joined — waiting for the group to fill']] as const) {
    await phone.getByRole('button', { name: 'Join', exact: true }).click()
    await phone.getByRole('dialog').getByLabel('Password', { exact: true }).fill(typed)
    await confirm(phone, 'Join')
    await expect(phone.getByText(answer)).toBeVisible()
    await expect(phone.getByRole('dialog')).toHaveCount(0)
  }
  await expect(phone.getByRole('heading', { name: 'Members (2)' })).toBeVisible()
  await call(other, 'join_custom_group', { p_group: group.split('/').at(-1), p_app: other.app.id, p_password: 'basil' })

  // The third member joined through the backend, so the founder's page is loaded anew before the
  // start.
  await page.getByRole('button', { name: 'Reload' }).click()
  await page.getByRole('button', { name: 'Start now' }).click()
  await expect(page.getByRole('dialog')).toContainText('The group starts with 3/5 members. 90 points for empty seats are refunded.')
  await confirm(page, 'Start now')
  await expect(page.getByText('Group started · 90 points refunded')).toBeVisible()

  // On a day of testing: what the friend owes today is forgiven.
  await pass(world, '49 hours')
  // Taken on a day when the friend still owes reports. The same points a day later show that the
  // removal cost nothing.
  const before = await call(friend, 'my_status')
  await page.getByRole('button', { name: 'Reload' }).click()
  await page.getByRole('button', { name: 'Kick' }).first().click()
  await page.getByLabel('Reason (required)').fill('Never answers')
  await confirm(page, 'Kick')
  await expect(page.getByText(/^Kicked Member/)).toBeVisible()
  expect(await call(friend, 'my_today_progress')).toMatchObject({ quota: 0, mode: 'pool' })
  await pass(world, '1 day')
  expect(await call(friend, 'my_status')).toMatchObject({ points: before.points, group_id: null })
})

test('a group that never starts is paid back by the day, and ends by itself after a week', async ({ page, world }) => {
  const [founder, forgetful] = await newMembers(world, 2) as [Member, Member]
  // With no daily quota nobody is fined for days without reports, so the balances below change
  // through the group alone.
  await world.backend.sql('update app_settings set perk_reports_per_slot = 0, daily_quota = 0')
  for (const member of [founder, forgetful]) await call(member, 'create_custom_group', { p_app: member.app.id, p_size: 5 })
  await pass(world, '3 days')
  await signIn(page, founder.email, password)
  await openGroupTab(page)
  await page.getByRole('button', { name: 'Members', exact: true }).click()
  await page.getByRole('button', { name: 'Cancel group' }).click()
  // Of the 260 points paid, three sevenths are lost after three days: 260 × 4 / 7 is 148.57,
  // rounded down to 148.
  await expect(page.getByRole('dialog')).toContainText('Cancelling today refunds 148 points (1/7 lost per day).')
  await confirm(page, 'Cancel group')
  await expect(page.getByText('Group cancelled · 148 points refunded')).toBeVisible()
  await pass(world, '4 days')
  // Three days and four make the full week, so nothing of the 260 points is left to refund: 1000 -
  // 260 = 740.
  expect(await status(forgetful)).toMatchObject({ in_queue: false, my_points: 740 })
})

test('those who wait in a queue vote to start without the others', async ({ page, world }) => {
  const [first, second, third] = await newMembers(world, 3, 15) as [Member, Member, Member]
  for (const member of [first, second, third]) await queue(member)
  // One for and one against leaves the group waiting. The third member's choice makes it two of
  // three, and the one who was against is taken along, as the three members at the end show.
  await call(first, 'set_queue_start_vote', { p_start_now: true })
  await call(second, 'set_queue_start_vote', { p_start_now: false })
  await signIn(page, third.email, password)
  await openGroupTab(page)
  await expect(page.getByText('1 chose to start now')).toBeVisible()
  await page.getByText('Start now', { exact: true }).click()
  await expect(page.getByText('The group is starting now! Install the members’ apps.')).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Members (3)' })).toBeVisible()
})
