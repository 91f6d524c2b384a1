// @vitest-environment node
import { beforeAll, describe, expect, it } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

/**
 * Values stay unknown because the columns differ from procedure to procedure, so a test has to
 * compare or convert a field before it relies on its type.
 */
type Answer = Record<string, unknown>

/**
 * One database serves every test here. Clock, settings, members and log lines carry over from test
 * to test, so whoever changes a setting puts it back, and exact counts depend on what ran before.
 */
let db: Awaited<ReturnType<typeof openTestDatabase>>
let admin: string
beforeAll(async () => {
  db = await openTestDatabase()
  admin = await db.person({ is_admin: true, display_name: 'Ha' })
}, 60_000)

/**
 * The cast hides that an unknown id gives undefined, so a wrong id fails at the field access and
 * not in here.
 */
const row = async (user: string) => (await db.rows('select * from profiles where id = $1', [user]))[0] as Answer
/**
 * The newest line comes first. Checks on `[0]` mean the action just taken, and longer lists read
 * backwards in time.
 */
const log = async () => (await db.call<Answer[]>(admin, 'admin_audit_log'))
/**
 * The interval is added to how far the clock is already ahead, so calls add up: '1 day' twice is
 * two days. Then settle_due() does the work that has fallen due, without which a moved clock alone
 * would show nothing.
 */
const pass = (interval: string) => db.rows(`select set_app_clock((select ahead + $1::interval from app_clock)), settle_due()`, [interval])
/**
 * Oldest first and with repeats kept, so an exact comparison also proves that no notice was sent
 * twice.
 */
const kindsOf = async (user: string) =>
  (await db.rows<{ kind: string }>('select kind from notifications where user_id = $1 order by id', [user])).map(({ kind }) => kind)

/**
 * Read from the catalogue, so a new admin procedure is tested without being named here. The
 * doubled backslash reaches SQL as one and makes the underscore literal. A function without named
 * parameters has null there, which callers turn into an empty list.
 */
const allProcedures = () => db.rows<{ name: string; parameters: string[] | null }>(
  `select proname as name, proargnames as parameters from pg_proc
   where pronamespace = 'public'::regnamespace and (proname like 'admin\\_%' or proname = 'server_info') and prorettype <> 'trigger'::regtype`)

it('refuses everybody but administrators in every procedure of the console, before it looks at anything', async () => {
  const procedures = await allProcedures()
  // With an empty list the loops below would pass without testing anything.
  expect(procedures.length).toBeGreaterThan(30)
  // Has the administrator's flag and a lock at once: the lock must win.
  const locked = await db.person({ is_admin: true, banned: true })
  // Each pair is a caller and whether the session is a guest's. Null stands for nobody signed in.
  const callers: [string | null, boolean][] = [[null, false], [await db.person({ is_anonymous: true }), true], [await db.person(), false], [locked, false]]
  // The number of logged actions and the whole settings row in one string, so a single comparison
  // shows whether a refused call left a trace in either.
  const state = async () => JSON.stringify(await db.rows('select (select count(*) from admin_actions), s.* from app_settings s'))
  const before = await state()
  for (const { name, parameters } of procedures) {
    // Nulls everywhere make the order of checks visible: a procedure that looked at its values
    // before the caller would complain of them, and that message would not match below.
    const values = Object.fromEntries((parameters ?? []).map((parameter) => [parameter, null]))
    for (const [caller, isGuest] of callers) {
      // Either the procedure refuses by itself, or PostgreSQL does because the role may not
      // execute it. The procedure's name is attached, or a failure in the loop could not be
      // placed.
      await expect(db.call(caller, name, values, isGuest), `${name} by ${caller}`).rejects.toThrow(/^forbidden$|^permission denied/)
    }
  }
  expect(await state()).toBe(before)
})

it('tells administrators in words what they left out', async () => {
  const member = await db.person({ gold_bars: 1, gold_bonus: 1 })
  for (const { name, parameters } of await allProcedures()) {
    // Only the member is real, so procedures get past finding him and reach their other checks.
    const values = Object.fromEntries((parameters ?? []).map((parameter) => [parameter, parameter === 'p_user' ? member : null]))
    // A call may succeed; only failures are examined. P0001 is the code of an exception raised on
    // purpose in PL/pgSQL, so a bare constraint or cast error, which has another code, fails the
    // test.
    await db.call(admin, name, values).catch(({ code }) => expect(code, name).toBe('P0001'))
  }
})

describe('members', () => {
  it('are found by name, e-mail and phone, with signs as themselves', async () => {
    const ann = await db.person({ display_name: '100%_Ann', email: 'ann@example.org' })
    const find = async (p_query: string, p_filter = 'all') => (await db.call<{ id: string }[]>(admin, 'admin_users', { p_query, p_filter })).map(({ id }) => id)
    // Both signs are wildcards in LIKE. Taken as such, '100__Ann' would find '100%_Ann', one
    // underscore for each sign; the empty result proves they are escaped. The other two searches
    // differ from the stored text in case.
    expect([await find('100%_a'), await find('ANN@'), await find('100__Ann')]).toEqual([[ann], [ann], []])
    expect(await find('', 'admin')).toContain(admin)
    expect(await db.call(admin, 'admin_user_detail', { p_user: ann })).toMatchObject({ display_name: '100%_Ann', same_device: [], device_check: null })
    await expect(db.call(admin, 'admin_user_detail', { p_user: 'nonsense' })).rejects.toThrow(/\S/)
  })

  it('are locked for a time, corrected and made administrators, each with a line in the log', async () => {
    const member = await db.person({ points: 20, play_stars: 2 })
    const change = (procedure: string, values: Answer) => db.call<number>(admin, procedure, { p_user: member, ...values })
    // The second, identical lock is accepted but adds no line to the log, as the list at the end
    // of this test shows.
    for (const _ of [1, 2]) await change('admin_set_ban', { p_banned: true, p_days: 1 })
    // While a lock runs, another length is refused and does not replace the first.
    await expect(change('admin_set_ban', { p_banned: true, p_days: 30 })).rejects.toThrow(/đang bị khóa|already locked/)
    await expect(db.call(member, 'my_perk_slots')).rejects.toThrow(/khóa/)
    expect(await row(member)).toMatchObject({ banned: true })
    // Selects no columns, so each match is an empty object and only the number of rows counts.
    const ranks = () => db.rows(`select from leaderboard_rows where period = 'all' and user_id = $1`, [member])
    expect(await ranks()).toEqual([])
    // One hour more than the lock of one day. The member is free again with his points untouched,
    // and no administrator had to act.
    await pass('25 hours')
    expect(await row(member)).toMatchObject({ banned: false, points: 20 })
    await change('admin_set_ban', { p_banned: true })
    expect(await ranks()).toEqual([])
    await change('admin_set_ban', { p_banned: false })
    expect(await ranks()).toHaveLength(1)

    // 20 - 15 leaves 5. Taking 6 more would end at -1, so it is refused, with the balance in the
    // error's detail.
    expect(await change('admin_adjust_points', { p_delta: -15, p_note: 'Twice the same' })).toBe(5)
    await expect(change('admin_adjust_points', { p_delta: -6 })).rejects.toEqual(expect.objectContaining({ message: 'insufficient_points', detail: '5' }))
    // Zero changes nothing, and the other is beyond a 32-bit integer: it must still reach the
    // procedure's own message about the limit and not fail as an overflow.
    for (const p_delta of [0, 99_999_999_999]) await expect(change('admin_adjust_points', { p_delta })).rejects.toThrow(/100000/)
    await expect(change('admin_adjust_stars', { p_delta: -3 })).rejects.toThrow(/2/)
    // 2 + 3 = 5 stars, the refused -3 having taken nothing. An empty note is accepted and logged
    // as it is.
    expect(await change('admin_adjust_stars', { p_delta: 3, p_note: '' })).toBe(5)
    expect((await log())[0]?.data).toEqual({ delta: 3, note: '', balance: 5 })
    // Switching on what is already on must not hand out a second bar.
    for (const p_on of [true, true]) await change('admin_set_gold_bonus', { p_on })
    expect(await row(member)).toMatchObject({ gold_bars: 1 })
    await change('admin_set_role', { p_role: 'admin' })
    await change('admin_set_role', { p_role: 'member' })
    // Administrators can neither lock nor demote themselves, whoever else they may change.
    for (const [procedure, values] of [['admin_set_ban', { p_banned: true }], ['admin_set_role', { p_role: 'member' }]] as const) {
      await expect(db.call(admin, procedure, { p_user: admin, ...values })).rejects.toThrow(/yourself|chính mình/)
    }
    // Newest first. Three locks succeeded but two are listed, since the repeated one changed
    // nothing; the gold bonus likewise appears once. Refused calls and the lock that ran out by
    // itself leave no line.
    expect((await log()).filter(({ target_id }) => target_id === member).map(({ action }) => action))
      .toEqual(['set_role', 'set_role', 'gold_bonus', 'adjust_stars', 'adjust_points', 'unban', 'ban', 'ban'])
    expect(await kindsOf(member)).toEqual(expect.arrayContaining(['admin_adjust', 'gold_bonus']))
  })

  it('get their phone back, or leave it to the next', async () => {
    const [owner, other] = [await db.person({ device_id: 'shared' }), await db.person({ device_id: 'shared' })]
    await db.rows(`insert into devices (device_id, owner_id) values ('shared', $1)`, [owner])
    // Seen from the second member: 'other_account' while the phone belongs to the first, null once
    // it is his own.
    const check = async () => (await db.call<Answer>(admin, 'admin_user_detail', { p_user: other })).device_check
    expect(await check()).toBe('other_account')
    await db.call(admin, 'admin_assign_device', { p_device_id: 'shared', p_user: other })
    expect(await check()).toBeNull()
    await db.call(admin, 'admin_release_device', { p_device_id: 'shared' })
    // Whoever opens the application next, though the phone knows him since this morning.
    for (const opens of [owner, other]) await db.call(opens, 'my_status')
    // The owner opens first in the loop and so gets the released phone back. With the order
    // reversed the other would have it and the check would be null.
    expect(await check()).toBe('other_account')
    await expect(db.call(admin, 'admin_release_device', { p_device_id: 'nowhere' })).rejects.toThrow(/\S/)
  })
})

describe('settings', () => {
  // The patch travels as JSON text, so numbers, strings and booleans keep their kind and a wrong
  // kind can be refused.
  const update = (p_patch: Answer) => db.call<Answer>(admin, 'admin_update_settings', { p_patch: JSON.stringify(p_patch) })

  it('are all of their kind, and each has the columns that the console shows', async () => {
    const settings = await db.call<Answer>(admin, 'admin_settings')
    // Adding or removing a setting breaks this count on purpose of the comparison with the
    // console: both have to change together.
    expect(Object.keys(settings)).toHaveLength(92)
    expect(await update({ daily_quota: 3 })).toMatchObject({ daily_quota: 3 })
    expect((await log())[0]).toMatchObject({ action: 'update_settings', data: { changed: { daily_quota: 3 }, before: { daily_quota: settings.daily_quota } } })
    await update({ daily_quota: settings.daily_quota })
  })

  // Among the cases are a fraction, a number sent as text, an unknown key, an empty patch and a
  // date that does not exist. A quota of 3 passes in the test above, so where block_threshold
  // accompanies it, that second value causes the refusal.
  it.each([
    [{ daily_quota: 45 }], [{ daily_quota: 4.5 }], [{ daily_quota: '3' }], [{ nonsense: 1 }], [{ daily_quota: 3, block_threshold: 3 }], [{}],
    [{ debug: 'true' }], [{ fake_today: '2030-02-31' }], [{ day_tz: 'UTC' }], [{ donate_enabled: true }], [{ admin_emails: 'me@example.org' }],
  ])('refuse %j', async (patch) => {
    await expect(update(patch)).rejects.toThrow(/\S/)
  })

  it('let a forced day change what members see, and nothing that is charged or closed', async () => {
    const member = await db.person()
    const closed = (await row(member)).closed_day
    await update({ debug: true })
    await update({ fake_today: '2031-05-05' })
    await pass('1 minute')
    // The forced day is years ahead, yet settling leaves the member's closed day where it was,
    // because it follows the application's clock.
    expect((await row(member)).closed_day).toEqual(closed)
    const app = await db.app(member)
    // Both dates must come from app_time() and not from the forced day. Truncating to the week
    // gives its Monday: from Wednesday 2030-01-16 that is the 14th, and a week less is the 7th.
    expect(await db.rows('select last_week()::text, fees_day::text from apps where id = $1', [app]))
      .toEqual(await db.rows(`select (date_trunc('week', day) - interval '1 week')::date::text as last_week, day::text as fees_day from day_at(app_time()) day`))

    // Members see a day on which all is done, and may not test for the real one: nobody is judged for it.
    await db.app(await db.person())
    await update({ inactive_pause_hours: 0 })
    const fines = () => db.rows('select from quota_penalties where user_id = $1', [member])
    await update({ fake_today: '2020-01-01' })
    await pass('1 day')
    await update({ fake_today: '-' })
    await update({ debug: false })
    // The day that closes here was still partly a forced one, so it costs nothing. Only the next,
    // which ran wholly on the real date, brings a fine, and just one: the forgiven days are not
    // made up for.
    await pass('1 day')
    expect(await fines()).toEqual([])
    await pass('1 day')
    expect(await fines()).toHaveLength(1)
    await update({ inactive_pause_hours: 48 })
  })

  it('slow down who writes too much at once', async () => {
    const member = await db.person()
    await update({ rate_limit_max_table: 2 })
    const write = (text: string) => db.call(member, 'submit_bug_report', { p_body: text })
    await write('a')
    await write('b')
    await expect(write('c')).rejects.toThrow(/at once|nhanh quá/)
    // No time passes between the refusal and this. Raising the limit alone lets the same text
    // through, so the limit is read at each write.
    await update({ rate_limit_max_table: 120 })
    await write('c')
  })
})

describe('apps', () => {
  it('that nobody can download are hidden and opened again, with the reports kept in the log', async () => {
    const owner = await db.person()
    const app = await db.app(owner, { status: 'active' })
    await db.rows('insert into app_blocks (app_id, reporter_id, reason) values ($1, $2, $3)', [app, await db.person(), 'Not found'])
    await db.call(admin, 'admin_set_app_status', { p_id: app, p_status: 'hidden' })
    // A hidden app cannot simply be set active; the way back is through clearing its reports.
    await expect(db.call(admin, 'admin_set_app_status', { p_id: app, p_status: 'active' })).rejects.toThrow(/\S/)
    expect(await db.call(admin, 'admin_block_reports')).toMatchObject([{ id: app, block_count: 1, reports: [{ reason: 'Not found' }] }])
    // The second call finds nothing left to delete. Had it written a log line or a notice, the
    // newest line would not say `deleted: 1` and the owner would have two notices.
    for (const p_reactivate of [true, true]) await db.call(admin, 'admin_clear_blocks', { p_app: app, p_reactivate })
    expect(await db.rows('select status from apps where id = $1', [app])).toEqual([{ status: 'active' }])
    expect((await log())[0]).toMatchObject({ action: 'clear_blocks', data: { deleted: 1, reactivate: true } })
    expect(await kindsOf(owner)).toEqual(['app_hidden', 'block_cleared'])
  })

  it('have group proofs that pay once, whoever decides twice', async () => {
    const owner = await db.person()
    const app = await db.app(owner)
    const [proof] = await db.rows<{ id: string }>(
      `insert into app_proofs (app_id, kind, image_url, public_id) values ($1, 'group', 'https://a.example/1.jpg', 'x') returning id`, [app])
    const decide = (p_approve: boolean) => db.call(admin, 'admin_review_app_group_proof', { p_proof: proof?.id, p_approve })
    // The second approval is no error but awards nothing. Rejecting afterwards is one, since the
    // points are already paid.
    expect([await decide(true), await decide(true)]).toEqual([{ award: 'awarded' }, { award: null }])
    await expect(decide(false)).rejects.toThrow(/\S/)
    expect((await row(owner)).points).toBe(115)
  })

  it('leave when their owners stay away, save those that something holds', async () => {
    const apps = [await db.app(await db.person(), { name: 'Gone' }), await db.app(await db.person({ is_admin: true }), { name: 'Held' }),
      await db.app(await db.person(), { name: 'Owing' })]
    const [, held, owing] = apps
    await db.rows(`update apps set status = 'draft', paused_reason = 'inactive' where id = any ($1)`, [apps])
    await db.rows(`update apps set paused_at = app_time() - interval '4 days' where id = any ($1)`, [apps])
    // Held gets a paused mission, Owing a finished one. The finished mission alone would not
    // explain a refusal, so the deposit added next is what holds Owing: 2 testers at 5000 each
    // make 10000.
    await db.rows(`insert into missions (app_id, owner_id, kind, title, max_participants, days, reward, status, opens_at)
      select id, owner_id, 'daily', 'x', 2, 1, 0, case id when $1 then 'paused' else 'finished' end, app_time() from apps where id in ($1, $2)`, [held, owing])
    await db.rows(`insert into paid_missions (mission_id, owner_id, owner_name, title, app_name, reward, per_tester, deposit, fee, code, gem_fee, gem_stake)
      select id, owner_id, '', title, '', 5000, 5000, 10000, 0, 'QV1', 0, 0 from missions where app_id = $1`, [owing])
    const purge = (p_min_days: number) => db.call(admin, 'admin_purge_inactive_apps', { p_min_days })
    await expect(purge(0)).rejects.toThrow(/1/)
    // All three have been paused for 4 days, over the minimum of 3, but only Gone has nothing
    // attached. The patterns become matchers because toMatchObject would otherwise compare a
    // string with a RegExp object.
    expect(await purge(3)).toMatchObject({ deleted: 1, blocked: [{ name: 'Held', reason: /nhiệm vụ/ }, { name: 'Owing', reason: /tiền/ }]
      .map(({ name, reason }) => ({ name, reason: expect.stringMatching(reason) })) })
  })
})

it('a broadcast arrives once, also when it is sent again', async () => {
  const member = await db.person()
  const send = () => db.call<number>(admin, 'admin_broadcast', { p_message: ' Good morning ' })
  const reached = await send()
  // The answer is the same number although nothing new arrives, so it must not be read as a count
  // of notices created by this call.
  expect(await send()).toBe(reached)
  await db.rows('select settle_member_notices()')
  expect(await kindsOf(member)).toEqual(['broadcast'])
})

it('the daily close judges nobody twice and takes no other day', async () => {
  await db.person()
  // What the council decides says nothing of whether the day is closed.
  const decide = () => db.rows(`select count_in_daily_run(day_at(app_time()), '{"council_closed": 1}')`)
  // Entered once before the day passes and once after, so the day to be closed and the one
  // following both have figures that no close has written.
  await decide()
  await db.pass(24)
  await decide()
  const run = (p_day: string | null = null) => db.call<Answer>(admin, 'admin_run_daily_settlement', { p_day })
  const { day } = await run()
  const latest = async () => (await db.call<Answer[]>(admin, 'admin_daily_runs'))[0]
  // `runs: 1` shows that the council's entry was not counted as a run, and its figure survives
  // beside those of the close.
  expect(await latest()).toMatchObject({ day, runs: 1, stats: { council_closed: 1 } })
  // A repeat raises the run counter but finds nobody left to judge, so no points are cut again.
  expect(await run()).toEqual({ day, users: 0, penalized: 0, points_cut: 0 })
  expect(await latest()).toMatchObject({ day, runs: 2 })
  await expect(run('2030-01-20')).rejects.toThrow(/\S/)
  expect(await db.call(admin, 'admin_ledger_audit')).toMatchObject({ users: expect.any(Number) })
  expect(await db.call(admin, 'admin_stats')).toMatchObject({ users_total: expect.any(Number), points_today: expect.any(Number), last_daily_run: day })
})

it('names glow once they are approved, and a reserve moves up', async () => {
  const people: string[] = []
  for (let place = 1; place <= 12; place += 1) {
    const id = await db.person()
    people.push(id)
    // Points fall from 4999 to 4988, so there are no ties and a person's index in the array is his
    // rank less one.
    await db.rows(`select book_points($1, $2, 'test_report')`, [id, 5_000 - place])
  }
  await pass('7 days')
  const list = () => db.call<{ week_start: string; pending: number; rows: Answer[] }>(admin, 'admin_glow_list')
  const { week_start: p_week, pending } = await list()
  const glowing = async () => (await db.call<{ user_id: string }[]>(null, 'glow_names')).map(({ user_id }) => user_id)
  expect([pending, await glowing()]).toEqual([10, []])
  await db.call(admin, 'admin_glow_review', { p_week, p_user: people[2], p_status: 'rejected' })
  expect((await list()).rows[2]).toMatchObject({ eff_rank: null, status: 'rejected', in_top: false })
  expect(await db.call(admin, 'admin_glow_approve_all', { p_week })).toMatchObject({ pending: 0 })
  // Ten places: indexes 0 to 10 without the rejected 2. The person at index 10, eleventh by
  // points, has moved up; index 11 stays out.
  expect(await glowing()).toEqual(people.slice(0, 11).filter((_, index) => index !== 2))
  await db.call(admin, 'admin_glow_review', { p_week, p_user: people[2], p_status: 'pending' })
  expect((await list()).pending).toBe(1)
  expect(await kindsOf(people[0] ?? '')).toEqual(['name_glow'])
  // The last of all stays in the list, or nobody could take that back.
  const last = (await list()).rows.at(-1)?.user_id
  await db.call(admin, 'admin_glow_review', { p_week, p_user: last, p_status: 'rejected' })
  expect((await list()).rows.at(-1)).toMatchObject({ user_id: last, status: 'rejected' })
  await expect(db.call(admin, 'admin_glow_approve_all', { p_week: '2020-01-06' })).rejects.toThrow(/\S/)
})

describe("the Google Group's list", () => {
  it('shows every declaration in pages, those that wait first, also when one is confirmed meanwhile', async () => {
    // An md5 has 32 hex digits and so casts to a uuid. The same n gives the same id in both
    // inserts, which saves passing ids along.
    await db.rows(`insert into auth.users (id) select md5('claim ' || n)::uuid from generate_series(1, 230) n`)
    // Numbers 1 to 150 wait and 151 to 230 are confirmed. The exact totals below need a database
    // in which nobody else has claimed yet, so this test has to run before the next one.
    await db.rows(`insert into profiles (id, display_name, group_join_claimed_at, group_joined_verified_at)
      select md5('claim ' || n)::uuid, 'Claim ' || n, app_time(), case when n > 150 then app_time() end from generate_series(1, 230) n`)
    const seen = new Map<string, boolean>()
    for (let last: Answer = {}; ;) {
      const page = await db.call<Answer[]>(admin, 'admin_group_claims', last)
      if (page.length === 0) break
      // Keeps the state at first sight, since a row confirmed meanwhile may turn up again among
      // the confirmed.
      for (const { id, verified_at } of page) if (!seen.has(String(id))) seen.set(String(id), verified_at === null)
      const { id: p_after, verified_at } = page.at(-1) ?? {}
      // The position consists of the id and the state as the page showed it. The next line
      // confirms that very row, so a position looked up afresh would jump to the confirmed ones
      // and skip those still waiting.
      last = { p_after, p_waiting: verified_at === null }
      await db.rows('update profiles set group_joined_verified_at = app_time() where id = $1', [p_after])
    }
    const waited = [...seen.values()]
    // 149 is the index of the 150th entry: nobody is missing and no waiting member comes after it.
    // One page ended on a waiting row, which the loop confirmed, hence 149 and 81 in the counts.
    expect([seen.size, waited.lastIndexOf(true)]).toEqual([230, 149])
    expect(await db.call(admin, 'admin_group_claim_counts')).toEqual({ waiting: 149, verified: 81 })
    await db.rows(`delete from auth.users where email is null`)
  })

  it('confirms who is in it, and lets newcomers be believed until a script reads all of it', async () => {
    const [ann, ben] = [await db.person({ email: 'Ann.G@example.org' }), await db.person({ email: 'ben.g@example.org' })]
    // The address is stored with capitals and listed without them, and still matches. Unknown
    // addresses come back, so the administrator sees whom the list did not reach.
    expect(await db.call(admin, 'admin_verify_group_members', { p_emails: ['ann.g@example.org', 'nobody@example.org'] }))
      .toEqual({ total: 2, matched: 1, awarded: 1, unmatched: ['nobody@example.org'] })
    expect((await row(ann)).points).toBe(125)
    // No script has reported yet, so this claim is believed once the clock has moved a minute.
    await db.call(ben, 'claim_group_joined', { p_email: null })
    await pass('1 minute')
    expect((await row(ben)).group_joined_verified_at).not.toBeNull()

    // Only the hash is stored; the caller sends the plain text, which is compared through it.
    await db.rows(`update group_sync set secret_hash = encode(sha256('long secret'), 'hex')`)
    const sync = (p_secret: string, p_emails: string[] | null) => db.call(null, 'sync_group_members', { p_secret, p_emails, p_result: '{"members": 1}' })
    await expect(sync('guess', [])).rejects.toThrow('forbidden')
    // She has no account yet, so nothing matches. The same list sent again after she joins finds
    // her and pays her the same 125 total as a confirmation by hand.
    expect(await sync('long secret', ['cara@example.org'])).toEqual({ matched: 0, awarded: 0, pending: 0 })
    const cara = await db.person({ email: 'cara@example.org' })
    expect(await sync('long secret', ['cara@example.org'])).toEqual({ matched: 1, awarded: 1, pending: 0 })
    expect((await row(cara)).points).toBe(125)
    const dan = await db.person()
    await db.call(dan, 'claim_group_joined', { p_email: 'dan@example.org' })
    await pass('1 hour')
    // He claimed like the member before, but now the script reads the list and his address is not
    // on it: even an hour does not confirm him.
    expect((await row(dan)).group_joined_verified_at).toBeNull()
    // The stored result joins what the script sent (`members`) with what the database counted
    // itself (`matched`).
    expect(await db.call(admin, 'admin_group_sync_status')).toMatchObject({ configured: true, last_result: { members: 1, matched: 1 } })
  })
})
