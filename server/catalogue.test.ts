// @vitest-environment node
import { beforeAll, describe, expect, test, vi } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

// Every test runs many database calls one after another, so it gets thirty seconds. This limit
// doesn't cover hooks, which is why `beforeAll` is given a minute of its own.
vi.setConfig({ testTimeout: 30_000 })

type Backend = Awaited<ReturnType<typeof openTestDatabase>>
/**
 * Only `id` and `h` are typed; whatever else a function returns is checked by the assertions at
 * run time.
 */
type Item = Record<string, unknown> & { id: string; h: string }
type Bundle = { today_apps: Item[]; production_apps: Item[]; progress: unknown; cleanup: { items: Item[] } | null }
/**
 * One database serves the whole file, so rows, clock and settings carry over from test to test. A
 * test that changes a setting must put it back. When it fails halfway that step is skipped, and
 * later tests may then fail for no reason of their own.
 */
let backend: Backend

beforeAll(async () => {
  backend = await openTestDatabase()
  // The settings that most tests build on: reports may follow one another at once, no quota is
  // asked, and idle owners keep their apps open. Tests about one of these rules switch it on for
  // themselves.
  await backend.set('report_min_interval_sec = 0, quota_gate = false, inactive_pause_hours = 0')
}, 60_000)

/**
 * Reads the table directly instead of calling a function as a member, so looking at the status
 * can't itself settle fees or pause anything.
 */
const statusOf = async (app: string) => (await backend.rows<{ status: string; paused_reason: string | null }>(
  'select status, paused_reason from apps where id = $1', [app]))[0]
/**
 * Without `fee` the parameter is left out altogether, which is not the same as 0: the fee tests
 * need a missing agreement to be refused and an agreement to 0 to count.
 */
const open = (owner: string, app: string, fee?: number) => backend.call<Item>(
  owner, 'set_app_status', { p_id: app, p_status: 'active', ...(fee === undefined ? {} : { p_fee_ack: fee }) })
/**
 * `more` is spread last, so it can replace any parameter, including `p_id`, which turns the call
 * into a change of an existing app. Package and link both come from `name`, so registering the
 * same name twice collides on the package.
 */
const register = (owner: string, name: string, more = {}) => backend.call<Item>(owner, 'upsert_app', {
  p_id: null, p_package: `com.example.${name}`, p_name: name, p_description: null, p_icon_url: null,
  p_play_url: `https://play.example.com/store/apps/details?id=com.example.${name}`,
  p_optin_url: null, p_icon_source: 'user', ...more,
})
/**
 * The picture's path starts with the member's folder, and the address repeats the same path.
 * Passing another member here therefore builds a proof that the caller may not hand in.
 */
const proof = (owner: string, app: string, kind = '', more = {}) => ({
  p_app: app, p_public_id: `${owner}/${kind}${app}.jpg`,
  p_image_url: `http://127.0.0.1:7000/storage/v1/object/public/proofs/${owner}/${kind}${app}.jpg?v=1`, ...more,
})

describe('the today bundle', () => {
  test('sends what a phone already holds in short, until one of its fixed members changes', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const app = await backend.app(owner, { description: 'Please try the map' })
    // A draft with a production time is looked for in `production_apps`, so the short form is
    // checked in both lists.
    const live = await backend.app(owner, { status: 'draft', production_at: 'now' })
    // `p_have` carries the `h` values the phone already holds; an item whose `h` is among them
    // comes back without its fixed members.
    const load = (have: string[]) => backend.call<Bundle>(tester, 'today_bundle_lite', { p_have: have })
    const find = (items: Item[], id: string): Item => items.find((item) => item.id === id) ?? { id: '', h: '' }

    const full = await load([])
    const [held, heldLive] = [find(full.today_apps, app), find(full.production_apps, live)]
    expect(held)
      .toMatchObject({ name: expect.any(String), description: 'Please try the map', owner_name: expect.any(String), status: 'active' })
    // Compares distinct `h` values with distinct ids, so an app may be in both lists. Two apps
    // sharing one `h` would make the first number smaller, and a phone holding one of them would
    // be sent the other in short.
    expect(new Set([...full.today_apps, ...full.production_apps].map(({ h }) => h)).size)
      .toBe(new Set([...full.today_apps, ...full.production_apps].map(({ id }) => id)).size)
    // With nothing held, the lite bundle must equal the full one, so a phone can start with
    // either.
    expect(await backend.call(tester, 'today_bundle')).toEqual(full)

    // The report changes what the tester sees of the app, but not its `h`. That is why such
    // members have to be sent even in the short form.
    await backend.submit(tester, app)
    const compact = await load([held.h, heldLive.h])
    // `toEqual` also fails on extra members, so this proves that name, description and owner name
    // are left out. A member added to the short form must be added here too.
    expect(find(compact.today_apps, app)).toEqual({
      id: app, h: held.h, status: 'active', owner_points: 100, install_count: 1, testers_today: 1, installed_by_me: true,
      tested_today: true, my_streak: 1, my_report: { id: expect.any(String), status: 'pending' },
    })
    expect(find(compact.production_apps, live)).toEqual({ id: live, h: heldLive.h, status: 'draft', owner_points: 100 })

    // The name is stored in the profile, not with the app. `h` must cover it all the same, or
    // phones would go on showing the old name.
    await backend.rows(`update profiles set display_name = 'Renamed' where id = $1`, [owner])
    const changed = find((await load([held.h, heldLive.h])).today_apps, app)
    expect(changed).toMatchObject({ owner_name: 'Renamed', name: held.name })
    expect(changed.h).not.toBe(held.h)
  })

  test('lists what is left to do first and richer owners before others; a group sees its own apps', async () => {
    // Apps of earlier tests are still in the shared database; as drafts they stay out of the exact
    // lists expected below.
    await backend.rows(`update apps set status = 'draft'`)
    const [rich, poor] = [await backend.person({ points: 900 }), await backend.person({ points: 20 })]
    const viewer = await backend.person()
    // The group is written straight into its table, running for fourteen days from today's quota
    // day, so the test needs no matching of members.
    const [{ id: group }] = await backend.rows(`insert into test_groups (kind, status, size, start_day, end_day)
      values ('std', 'active', 2, quota_day(), quota_day() + 14) returning id`) as [{ id: string }]
    const inGroup = { mode: 'group', group_id: group, group_seq: 7 }
    const seat = (owner: string, app: string) =>
      backend.rows('insert into group_members (group_id, user_id, app_id) values ($1, $2, $3)', [group, owner, app])
    const [done, first, second] = [await backend.app(rich), await backend.app(rich), await backend.app(poor)]
    const grouped = await backend.app(poor, inGroup)
    const today = async (user: string | null) => (await backend.call<Item[]>(user, 'today_apps')).map(({ id }) => id)
    await backend.submit(viewer, done)
    // `done` goes last although its owner has 900 points, because the viewer has tested it: what
    // is left to do outranks wealth. Between the other two, 900 points come before 20. `grouped`
    // is absent, as the viewer isn't in its group yet.
    expect(await today(viewer)).toEqual([first, second, done])
    // A guest gets the same three apps; the grouped one stays hidden here as well.
    expect(await today(null)).toHaveLength(3)

    const own = await backend.app(viewer, inGroup)
    await seat(poor, grouped)
    await seat(viewer, own)
    expect(await today(viewer)).toEqual(expect.arrayContaining([own, grouped]))
    // Two seats make a quota of 1, since the viewer's own app is nothing the viewer can test.
    expect(await backend.call(viewer, 'my_today_progress'))
      .toMatchObject({ mode: 'group', group_id: group, quota: 1, done: 0 })
    await backend.submit(viewer, grouped)
    expect(await backend.call(viewer, 'my_today_progress')).toMatchObject({ quota: 1, done: 1 })
    // Both days now lie fourteen days ahead, so the group has nothing due today: the quota falls
    // to 0 while the mode stays `group`.
    await backend.rows('update test_groups set start_day = end_day where id = $1', [group])
    expect(await backend.call(viewer, 'my_today_progress')).toMatchObject({ mode: 'group', quota: 0 })
    // The apps leave the group before it is deleted, so none is left pointing at a missing group,
    // and later tests start from the pool.
    await backend.rows(`update apps set status = 'draft', mode = 'pool', group_id = null`)
    await backend.rows('delete from test_groups')
  })

  test('gives guests the apps only, and members no more than a page shows them', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const app = await backend.app(owner, { test_username: 'demo', test_password: 'secret' })
    expect(await backend.call<Bundle>(null, 'today_bundle_lite', { p_have: [] }))
      .toMatchObject({ progress: null, cleanup: null })
    // The bundle goes to everyone who looks at the list, so the test account must not be in it. A
    // member gets it only with the detail of that one app.
    expect(JSON.stringify(await backend.call(tester, 'today_bundle'))).not.toContain('secret')
    const seen = await backend.call(tester, 'app_detail', { p_app: app })
    expect(seen).toMatchObject({ test_account: { username: 'demo', password: 'secret' } })
    // Who reported a problem is for the owner, who does get `blocks` in the download test further
    // down.
    expect(seen).not.toHaveProperty('blocks')
    for (const table of ['apps', 'reports', 'report_images', 'app_proofs']) {
      // A refused query aborts its transaction, so each table gets a new one. `set local` ends
      // with the transaction, and the shared connection returns to its former role.
      await expect(backend.database.transaction(async (transaction) => {
        await transaction.exec('set local role authenticated')
        await transaction.query(`select * from ${table}`)
      })).rejects.toThrow('permission denied')
    }
  })
})

describe('registering and opening an app', () => {
  test('needs a proof, and takes the quota and a free slot from the second app on', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    await expect(register(owner, 'bad', { p_play_url: 'javascript:alert(1)' })).rejects.toThrow('Link không hợp lệ')
    await expect(register(owner, 'bad', { p_package: 'nodots' })).rejects.toThrow('Package không hợp lệ')
    // With no name given, the package name is taken. A `market:` link is accepted beside the web
    // address.
    const app = await register(owner, 'first', { p_name: null, p_play_url: 'market://details?id=com.example.first' })
    expect(app).toMatchObject({ status: 'draft', is_owner: true, name: 'com.example.first' })
    expect(app).not.toHaveProperty('same_device_as_owner')
    await expect(register(tester, 'first')).rejects.toThrow('đã được đăng')

    await backend.set('quota_gate = true')
    // Gives the owner something to test, so that the quota gate has an unmet quota to act on.
    await backend.app(tester)
    await expect(open(tester, app.id)).rejects.toMatchObject({ hint: 'forbidden' })
    await expect(open(owner, app.id)).rejects.toMatchObject({ hint: 'group_shot_required' })
    await expect(backend.call(owner, 'submit_app_group_proof', proof(tester, app.id))).rejects.toThrow('Link')
    // The picture was not recognised, yet it counts as handed in: the app may open, and its proof
    // stays `pending` until a tester confirms it.
    await backend.call(owner, 'submit_app_group_proof', proof(owner, app.id, '', { p_manual: false, p_ocr_ok: false }))
    expect(await backend.call(owner, 'app_group_check', { p_app: app.id }))
      .toEqual({ needed: true, recheck: false, shot_ok: true, manual_pending: false })
    // Opens although the owner has tested nothing: the quota isn't asked for a first app, only at
    // the second registration below.
    expect(await open(owner, app.id)).toMatchObject({ status: 'active', proof_status: 'pending' })

    // The first tester who can install it confirms the proof, once. A guest doesn't.
    const guest = await backend.person({ is_anonymous: true })
    await backend.call(guest, 'mark_installed', { p_app: app.id }, true)
    expect(await backend.call(owner, 'app_group_check', { p_app: app.id })).toMatchObject({ needed: true })
    expect(await backend.call(tester, 'mark_installed', { p_app: app.id }))
      .toEqual({ proof_auto_approved: true, owner_award: 'awarded' })
    // The starting 100 plus an award of 15 for the confirmed proof.
    expect(await backend.points(owner)).toBe(115)
    await expect(register(owner, 'second')).rejects.toMatchObject({ hint: 'quota_required' })
    await backend.set('quota_gate = false')
    await expect(register(owner, 'second')).rejects.toMatchObject({ hint: 'perk_slots_full', detail: '0|48|0|48' })
    // At one report for each slot, the single report below is enough to earn a second app.
    await backend.set('perk_reports_per_slot = 1')
    await backend.submit(owner, await backend.app(tester))
    await register(owner, 'second')
    // Two apps less the free one use one slot, and one report has earned exactly that one. The
    // next slot would take two reports in all.
    expect(await backend.call(owner, 'my_perk_slots'))
      .toMatchObject({ reports: 1, slots: 1, used: 1, apps: 2, free_apps: 1, need_for_next: 2 })
    await backend.set('perk_reports_per_slot = 48')
  })

  test('charges further apps exactly what the owner agreed to, also nothing', async () => {
    const owner = await backend.person({ points: 2000 })
    const apps = [await backend.app(owner), await backend.app(owner, { status: 'draft' })]
    const second = apps[1] ?? ''
    await backend.call(owner, 'submit_app_group_proof', proof(owner, second, '', { p_ocr_ok: true }))
    // The refusal is caught as a value because its `detail` is JSON text that has to be parsed.
    // Should the app open after all, the result has no such `hint` and the next line fails.
    const asked = await open(owner, second).catch((error: { detail: string; hint: string }) => error)
    expect(asked).toMatchObject({ hint: 'multi_app_fee_confirm' })
    // The first app costs 0 and the second 12, so 12 are due on opening it. `rank` is the place
    // the app would take among the open ones.
    expect(JSON.parse(String(asked.detail))).toEqual({
      due: 12, fees: [0, 12], running: 1, rank: 2, app_fee: 12, daily: 12, enrolled: false, balance: 2000, min_points: 600,
      active: 2, accounts: 1, device_points: 2000,
    })
    // Agreeing to 0 when 12 are due is refused, so nobody pays an amount they haven't seen.
    await expect(open(owner, second, 0)).rejects.toMatchObject({ hint: 'multi_app_fee_confirm' })
    await open(owner, second, 12)
    expect(await backend.points(owner)).toBe(1988)

    await backend.call(owner, 'set_app_status', { p_id: second, p_status: 'draft' })
    // The app has already paid for today, so reopening costs nothing. Even so the owner is asked,
    // and must answer with 0.
    await expect(open(owner, second)).rejects.toMatchObject({ detail: expect.stringContaining('"due": 0') })
    await open(owner, second, 0)
    expect(await backend.points(owner)).toBe(1988)

    // Every new day costs again, once, also when the day begins with another app; when the points run low, the newest
    // app pauses.
    const third = await backend.app(owner, { status: 'draft' })
    await backend.call(owner, 'submit_app_group_proof', proof(owner, third, '', { p_ocr_ok: true }))
    await backend.pass(24)
    await expect(open(owner, third)).rejects.toMatchObject({ detail: expect.stringContaining('"due": 12') })
    // Loading the own apps settles the new day: 1988 less 12 is 1976. The second call must find
    // the day paid and take nothing more.
    await backend.call(owner, 'my_apps')
    await backend.call(owner, 'my_apps')
    expect(await backend.points(owner)).toBe(1976)
    // 500 is below the 600 that running several apps requires, so the next settling pauses the
    // second app instead of charging for it.
    await backend.rows('update profiles set points = 500 where id = $1', [owner])
    await backend.pass(24)
    await backend.call(owner, 'my_apps')
    expect(await statusOf(apps[0] ?? '')).toMatchObject({ status: 'active' })
    expect(await statusOf(second)).toEqual({ status: 'draft', paused_reason: 'fee' })
    await expect(open(owner, second)).rejects.toMatchObject({
      hint: 'multi_app_min_points', detail: expect.stringContaining('"min_points": 600'),
    })
  })

  test('charges a new day once, also when another session settles it while a further app opens', async () => {
    const owner = await backend.person({ points: 2000 })
    const [, second = '', third = ''] = [
      await backend.app(owner), await backend.app(owner), await backend.app(owner, { status: 'draft' })]
    await backend.call(owner, 'submit_app_group_proof', proof(owner, third, '', { p_ocr_ok: true }))
    await backend.pass(24)
    // What settle_due does when another session holds its lock: nothing.
    await backend.rows(`select set_config('app.settling', 'on', false)`)
    await open(owner, third, 12)
    await backend.rows(`select set_config('app.settling', 'off', false)`)
    // Settling works again and catches up on the second app; the third, which paid when it opened,
    // must not be charged again.
    await backend.call(owner, 'my_apps')
    // No day is filtered, so any double charge would show up as an extra row. The free first app
    // has no row. Ids sort the same as text here and as ids in the database.
    expect(await backend.rows('select app_id, points from app_day_fees where owner_id = $1 order by points, app_id', [owner]))
      .toEqual([second, third].sort().map((app) => ({ app_id: app, points: 12 })))
  })

  test('pauses only open apps, opens again what was paused for a reason, and keeps the first opening', async () => {
    const owner = await backend.person({ points: 1000 })
    const [app, done] = [await backend.app(owner), await backend.app(owner, { status: 'completed' })]
    const first = await backend.rows('select first_opened_at from apps where id = $1', [app])
    // `pause_app` leaves the completed app as it was, without even noting a reason.
    for (const id of [app, done]) await backend.rows(`select pause_app($1, 'strike')`, [id])
    expect([await statusOf(app), await statusOf(done)])
      .toEqual([{ status: 'draft', paused_reason: 'strike' }, { status: 'completed', paused_reason: null }])
    await backend.pass(24)
    // The app was paused for `strike`, so resuming for `group` must not open it. Otherwise the end
    // of one reason would lift another.
    await backend.rows(`select resume_app($1, 'group')`, [app])
    expect(await statusOf(app)).toMatchObject({ status: 'draft' })
    await backend.rows(`update apps set production_at = now() where id = $1`, [app])
    await backend.rows(`select resume_app($1, 'strike')`, [app])
    expect(await statusOf(app)).toEqual({ status: 'active', paused_reason: null })
    expect(await backend.rows('select first_opened_at from apps where id = $1', [app])).toEqual(first)
    await backend.call(owner, 'my_apps')
    // 1000 less 3. The fee comes with the production mark set above; a first app without one costs
    // nothing in the fee test.
    expect(await backend.points(owner), 'the fee of its new day').toBe(997)
  })

  test('pauses the apps of owners who test nothing, until they do', async () => {
    const [owner, other] = [await backend.person(), await backend.person()]
    const [app, toTest] = [await backend.app(owner), await backend.app(other)]
    await backend.set('inactive_pause_hours = 48')
    await backend.submit(other, app)
    await backend.pass(40)
    // This second report restarts the other owner's 48 hours, while the owner has still tested
    // nothing.
    await backend.submit(other, app)
    const reminders = () => backend.rows(
      `select id from notifications where user_id = $1 and kind = 'remind_inactive'`, [owner])
    await backend.call(owner, 'today_bundle')
    // The reminder is sent while loading the bundle, so a second load checks that it isn't sent
    // twice.
    await backend.call(owner, 'today_bundle')
    expect(await reminders()).toHaveLength(1)
    // 40 and 9 hours make 49, just past the limit for the owner. The other member's last report is
    // only 9 hours old, so that app stays open.
    await backend.pass(9)
    // It is the other member's load that pauses the owner's app. The app then turns up in
    // `cleanup`, as this member still has it installed.
    const { cleanup } = await backend.call<Bundle>(other, 'today_bundle')
    expect(await statusOf(toTest)).toMatchObject({ status: 'active' })
    expect(cleanup?.items.find(({ id }) => id === app))
      .toMatchObject({ installed_by_me: true, is_owner: false, days_paused: 0 })
    await expect(open(owner, app)).rejects.toMatchObject({ hint: 'report_required_to_reopen' })
    await backend.submit(owner, toTest)
    // Without installs the check asks for a proof again, yet the app opens below with none: an app
    // that was open before isn't held back by it.
    await backend.rows('delete from app_installs where app_id = $1', [app])
    expect(await backend.call(owner, 'app_group_check', { p_app: app })).toMatchObject({ needed: true, shot_ok: false })
    expect(await open(owner, app)).toMatchObject({ status: 'active', pause_count: 1 })
    await backend.set('inactive_pause_hours = 0')
  })
})

describe('an app that cannot be downloaded', () => {
  test('hides after five reports, and opens again once a day or with a new link', async () => {
    const owner = await backend.person()
    const app = (await register(owner, 'hidden')).id
    await backend.rows(`update apps set status = 'active' where id = $1`, [app])
    // Each report comes from a new member and they run one after another, so the counts arrive in
    // order from 1. The blanks around the reason check that it is trimmed.
    const block = async (count: number) => {
      const answers: unknown[] = []
      for (let index = 0; index < count; index += 1) {
        answers.push(await backend.call(await backend.person(), 'report_block', { p_app: app, p_reason: ' Item not found ' }))
      }
      return answers
    }
    expect(await block(5))
      .toEqual([1, 2, 3, 4, 5].map((count) => ({ block_count: count, hidden: count === 5, deducted: true })))
    const page = await backend.call<{ blocks: unknown[] }>(owner, 'app_detail', { p_app: app })
    expect(page).toMatchObject({ status: 'hidden', block_count: 5 })
    expect(page.blocks[0]).toMatchObject({ reason: 'Item not found', reporter: expect.any(String) })
    expect(await backend.call(owner, 'reopen_app', { p_app: app })).toEqual({ notified: 5 })
    await block(5)
    await expect(backend.call(owner, 'reopen_app', { p_app: app })).rejects.toThrow('24h')
    // Same package, new link: the app opens at once and its count restarts, although reopening by
    // hand was just refused for the day.
    const changed = await register(owner, 'hidden', { p_id: app, p_play_url: 'https://play.example.com/new' })
    expect(changed).toMatchObject({ status: 'active', block_count: 0 })

    // A single report clears once two others could install it. Who has no point loses none.
    expect(await backend.call(await backend.person({ points: 0 }), 'report_block', { p_app: app })).toMatchObject({ deducted: false })
    // The first install leaves the report standing; the second clears it.
    for (const expected of [1, 0]) {
      await backend.call(await backend.person(), 'mark_installed', { p_app: app })
      expect(await backend.call(owner, 'app_detail', { p_app: app })).toMatchObject({ block_count: expected })
    }
  })
})

describe('rewards', () => {
  test('the bonus charges its fee, pays the first testers and stops when the points run low', async () => {
    const owner = await backend.person({ points: 200 })
    const app = await backend.app(owner)
    const turnOn = (points: number, users: number) => backend.call(
      owner, 'set_app_bonus', { p_app: app, p_points: points, p_users: users })
    await expect(turnOn(0, 5)).rejects.toMatchObject({ message: 'bonus_invalid' })
    await expect(turnOn(5, 1)).rejects.toMatchObject({ hint: 'perk_slots_full' })
    await backend.set('perk_reports_per_slot = 0')
    await expect(turnOn(5, 3)).rejects.toMatchObject({ message: 'bonus_insufficient_points' })
    // 10 plus the percentage, rounded up: 5 points for one tester at 10 per cent are 0.5, which
    // becomes 1, so 11.
    expect(await turnOn(5, 1)).toEqual({ fee: 11 })
    await backend.call(owner, 'stop_app_bonus', { p_app: app })
    // The fee for today was paid before the stop, so turning the bonus on again costs nothing,
    // even with other numbers.
    expect(await turnOn(4, 2)).toEqual({ fee: 0 })
    // 100 points in all at 7 per cent are 7 points, not 8.
    await backend.set('app_bonus_fee_percent = 7')
    expect(await backend.rows('select bonus_day_fee(10, 10) as fee')).toEqual([{ fee: 17 }])
    await backend.set('app_bonus_fee_percent = 10, perk_reports_per_slot = 48')

    const testers = [await backend.person(), await backend.person(), await backend.person()]
    for (const tester of testers) await backend.submit(tester, app)
    // A report pays 7. The first two testers get 4 more, and the third comes too late for the two
    // places.
    expect(await Promise.all(testers.map(backend.points))).toEqual([111, 111, 107])
    // 200 less the fee of 11 and two bonuses of 4.
    expect(await backend.points(owner)).toBe(181)
    expect(await backend.call(testers[0] ?? '', 'app_detail', { p_app: app }))
      .toMatchObject({ bonus_active: true, bonus_given_today: 2, bonus_mine: 4 })

    // The remaining balance no longer carries the bonus, so the new day ends it instead of
    // charging the owner.
    await backend.rows('update profiles set points = 100 where id = $1', [owner])
    await backend.pass(24)
    expect(await backend.call(owner, 'app_detail', { p_app: app }))
      .toMatchObject({ bonus_active: false, bonus_stopped_reason: 'insufficient' })
  })

  test('an announced version pays each tester once, and the points go with a rejected report', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const app = await backend.app(owner)
    // The report comes before the announcement: it makes the tester one of those notified, and it
    // is what the confirmation refers to.
    const sent = await backend.submit(tester, app)
    const announce = (version: string) => backend.call<{ id: string }>(
      owner, 'announce_release', { p_app: app, p_version: version })
    const release = await announce(' 1.2.0 ')
    expect(release).toMatchObject({ version_name: '1.2.0', notified: 1 })
    await expect(announce('1.3.0')).rejects.toThrow('vừa khai')
    const confirm = () => backend.call(tester, 'confirm_release', { p_release: release.id, p_report: sent.id })
    expect(await backend.call(tester, 'app_detail', { p_app: app }))
      .toMatchObject({ release_can_confirm: true, release_version: '1.2.0' })
    // Confirming twice is no error, so a phone may repeat the call; the answer says that nothing
    // more was paid.
    expect([await confirm(), await confirm()]).toEqual([{ points: 5, already: false }, { points: 0, already: true }])
    expect(await backend.points(tester)).toBe(112)
    await backend.call(owner, 'review_report', { p_report: sent.id, p_accept: false, p_reason: 'Old version' })
    // 112 less the 7 for the report and the 5 for the confirmation, which hangs on that report.
    expect(await backend.points(tester)).toBe(100)
  })

  test('a detailed review pays once, after enough days of testing', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const app = await backend.app(owner)
    const text = Array.from({ length: 30 }, (_, index) => `word${index}`).join(' ')
    const review = (stars: number, words: string | null) => backend.call(
      tester, 'review_app', { p_app: app, p_stars: stars, p_text: words })
    await backend.submit(tester, app)
    await expect(review(5, text)).rejects.toThrow('ngày rồi mới đánh giá')
    // Sets the streak directly instead of moving the clock through fourteen days of reports.
    await backend.rows('update reports set streak_day = 14 where app_id = $1', [app])
    expect(await review(4, 'Good')).toMatchObject({ rewarded_now: false, reward_points: 0 })
    expect(await review(4, text)).toMatchObject({ rewarded_now: true, reward_points: 10 })
    // Editing keeps `rewarded` but pays nothing new. The reward came with the first text that was
    // long enough, even though a short one had been saved before.
    expect(await review(3, `${text} more`)).toMatchObject({ rewarded_now: false, rewarded: true })
    // The average is 3 with a count of 1: a later review replaces the tester's earlier one.
    expect(await backend.call(owner, 'app_detail', { p_app: app })).toMatchObject({ rating_avg: 3, rating_count: 1 })

    const [seen] = await backend.call<Item[]>(owner, 'app_reviews_list', { p_app: app })
    expect(seen).toMatchObject({ stars: 3, can_reply: true, can_gift: true, is_mine: false })
    await backend.call(owner, 'reply_review', { p_review: seen?.id, p_message: 'Thank you' })
    expect(await backend.call(owner, 'gift_review_points', { p_review: seen?.id, p_amount: 3 }))
      .toEqual({ my_points: 97 })
    await expect(backend.call(tester, 'reply_review', { p_review: seen?.id, p_message: 'No' }))
      .rejects.toMatchObject({ hint: 'forbidden' })
    expect(await backend.call<Item[]>(null, 'app_reviews_list', { p_app: app }))
      .toMatchObject([{ can_reply: false, replies: [{ message: 'Thank you' }], gifts: [{ amount: 3 }] }])
  })
})

describe('changes by others', () => {
  test('a phone fills in a missing icon and name, never what the owner chose', async () => {
    const [owner, tester, stranger] = [await backend.person(), await backend.person(), await backend.person()]
    // The name equals the package name apart from a capital, which counts as no name, and an icon
    // cut from a screenshot counts as missing. Both may therefore be filled in by a phone.
    const app = await backend.app(owner, {
      name: 'org.example.named', package_name: 'org.example.Named',
      icon_url: 'https://x.example/cut.png', icon_source: 'screenshot',
    })
    const sync = (user: string, icon: string | null, name: string) => backend.call(
      user, 'set_app_icon_from_device', { p_app: app, p_icon_url: icon, p_name: name })
    await expect(sync(stranger, 'https://x.example/evil.png', 'Evil')).rejects.toMatchObject({ hint: 'forbidden' })
    await backend.call(tester, 'mark_installed', { p_app: app })
    await expect(sync(tester, 'javascript:alert(1)', 'Notes')).rejects.toThrow('Link')
    expect(await sync(tester, 'https://x.example/icon.png', 'Notes')).toEqual({ updated: true })
    // Once one phone has filled them in, the next changes nothing and gets `updated: false` rather
    // than an error.
    expect(await sync(tester, 'https://x.example/other.png', 'Other')).toEqual({ updated: false })
    expect(await backend.call(null, 'app_detail', { p_app: app }))
      .toMatchObject({ name: 'Notes', icon_url: 'https://x.example/icon.png' })
  })

  test('an owner undoes only the own production mark; a deleted app takes its proof pictures along', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const admin = await backend.person({ is_admin: true })
    const app = await backend.app(owner)
    const mark = (user: string, on: boolean) => backend.call(user, 'mark_app_production', { p_app: app, p_on: on })
    for (const user of [owner, tester]) await backend.call(user, 'mark_installed', { p_app: app })
    // The owner's own install shows in `installed_by_me` but isn't counted, so two installs give a
    // count of 1.
    expect(await backend.call(owner, 'app_detail', { p_app: app })).toMatchObject({ install_count: 1, installed_by_me: true })
    await expect(mark(tester, true)).rejects.toMatchObject({ hint: 'forbidden' })
    await mark(admin, true)
    expect(await statusOf(app)).toEqual({ status: 'draft', paused_reason: 'production' })
    // The admin set this mark, so the owner can't take it back, but may still open the app with
    // the mark on, for 3 points.
    await expect(mark(owner, false)).rejects.toMatchObject({ message: 'production_unmark_not_owner' })
    await open(owner, app)
    expect(await backend.points(owner)).toBe(97)

    // Two pictures belong to the app, one of them with a prefix, and one doesn't. Deleting must
    // find both by their names and leave the third.
    await backend.rows(
      `insert into storage.objects (bucket_id, name) values ('proofs', $1), ('proofs', $2), ('proofs', 'other.jpg')`,
      [`${owner}/${app}.jpg`, `${owner}/completion_${app}.jpg`])
    await expect(backend.call(tester, 'delete_app', { p_app: app })).rejects.toMatchObject({ hint: 'forbidden' })
    expect(await backend.call(admin, 'delete_app', { p_app: app })).toEqual({ notified: 1 })
    expect(await backend.rows(`select name from storage.objects where bucket_id = 'proofs'`))
      .toEqual([{ name: 'other.jpg' }])
    await expect(backend.call(owner, 'app_detail', { p_app: app })).rejects.toThrow('Không tìm thấy')
  })

  test('favourites are other members’ apps; those who tested mine come back as a favour', async () => {
    const [me, friend] = [await backend.person(), await backend.person()]
    const [mine, theirs] = [await backend.app(me), await backend.app(friend)]
    const favor = (app: string, on = true) => backend.call(me, 'set_app_favorite', { p_app: app, p_on: on })
    await expect(favor(mine)).rejects.toMatchObject({ hint: 'favorites_own_app' })
    await favor(theirs)
    await backend.submit(friend, mine)
    // Marking a favourite and being tested by someone are listed apart: the friend is in
    // `returned` because of the report, not because of the mark.
    expect(await backend.call(me, 'my_favorites')).toMatchObject({
      favorites: [{ app_id: theirs }], returned: [{ owner_id: friend, my_app_id: mine }],
    })
    await favor(theirs, false)
    expect(await backend.call(me, 'my_favorites')).toMatchObject({ favorites: [] })
    expect(await backend.call<Item[]>(me, 'app_testers', { p_app: mine }))
      .toMatchObject([{ tester_id: friend, streak_day: 1, tested_today: true, reports_total: 1, pending_count: 1 }])
    // Anyone but the owner gets an empty list instead of a refusal, even a member who is in it.
    expect(await backend.call(friend, 'app_testers', { p_app: mine })).toEqual([])
  })
})
