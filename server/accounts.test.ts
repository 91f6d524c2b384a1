// @vitest-environment node
import { beforeAll, describe, expect, it } from 'vitest'
import { openMemoryDatabase } from './database.ts'
import { openTestDatabase } from './sqlHarness.ts'

type Database = Awaited<ReturnType<typeof openTestDatabase>>
type Answer = Record<string, unknown>

let db: Database
beforeAll(async () => { db = await openTestDatabase() }, 60_000)

const status = (user: string) => db.call<Answer>(user, 'my_status')
const register = (user: string, phone: string, emulator = false) =>
  db.call(user, 'register_device', { p_device_id: phone, p_is_emulator: emulator, p_model: 'Test phone' })

describe('starter points', () => {
  it('go to one account on each phone, even after that account is gone', async () => {
    const [first, second, third] = [await db.person({ points: 0 }), await db.person({ points: 0 }), await db.person({ points: 0 })]
    await register(first, 'shared phone')
    expect(await db.call(first, 'accept_rules', { p_name: null })).toEqual({ award: 'awarded' })
    expect(await db.call(first, 'accept_rules', { p_name: null })).toEqual({ award: 'already' })

    await register(second, 'shared phone')
    expect(await db.call(second, 'accept_rules', { p_name: null })).toEqual({ award: 'device_used' })
    const seen = await status(second)
    expect(seen).toMatchObject({ points: 0, onboarding: {}, device_blocked: true, device_owner_name: (await status(first)).display_name })
    expect(seen.rules_accepted_at).toEqual(expect.any(String))

    await db.call(first, 'delete_my_account')
    expect(await status(first)).toEqual({ has_profile: false })
    await register(third, 'shared phone')
    const items = ['rank', 'help', 'heart', 'feedback']
    expect(await db.call(third, 'ack_faq_app_tested', { p_items: items })).toEqual({ award: 'device_used' })
    expect(await db.points(third)).toBe(0)
  })

  it('come for the Google Group once the address is found among its members', async () => {
    const [member, stranger] = [await db.person({ points: 0 }), await db.person({ points: 0, email: 'other@example.org' })]
    await db.database.query(`insert into google_group_members values ('play@example.org')`)
    await db.database.query(`update group_sync set last_run = app_time(), secret_hash = encode(sha256('s'), 'hex')`)
    await db.call(member, 'claim_group_joined', { p_email: ' Play@Example.org ' })
    await db.call(stranger, 'claim_group_joined', { p_email: null })
    expect(await status(member)).toMatchObject({ onboarding: { group: 25 }, points: 25, unread_notifications: 1 })
    expect(await status(stranger)).toMatchObject({ onboarding: {}, group_joined_verified_at: null })

    // Another one can't use the address as well, until it turns out to be the one that he signs in with.
    await expect(db.call(stranger, 'claim_group_joined', { p_email: 'play@example.org' })).rejects.toThrow('tài khoản khác')
    const owner = await db.person({ points: 0, email: 'play@example.org' })
    await db.call(owner, 'claim_group_joined', { p_email: null })
    expect(await status(owner)).toMatchObject({ onboarding: { group: 25 }, group_email: 'play@example.org' })
    // The points go where the address goes. Of those that are spent, none is given twice.
    await db.call(member, 'claim_group_joined', { p_email: 'mine@example.org' })
    expect(await status(member)).toMatchObject({ points: 0, onboarding: {}, group_joined_verified_at: null })
    await db.rows(`select sync_group_members('s', '{mine@example.org}')`)
    expect(await status(member)).toMatchObject({ points: 25, onboarding: { group: 25 } })
    await db.rows(`select book_points($1, -20, 'gift_sent')`, [member])
    await db.call(await db.person({ email: 'mine@example.org' }), 'claim_group_joined', { p_email: null })
    expect(await status(member)).toMatchObject({ points: 0, onboarding: {} })
    await db.rows(`select award_onboarding($1, 'group')`, [member])
    expect(await status(member)).toMatchObject({ points: 5 })
  })

  it('for the own app wait for its first tester, without asking for the screenshot again', async () => {
    const owner = await db.person()
    const app = await db.app(owner, { status: 'draft' })
    expect(await status(owner)).toMatchObject({ onboarding: {}, proof_pending: false })
    await db.call(owner, 'submit_app_group_proof', {
      p_app: app, p_image_url: `http://files.example/proofs/${owner}/${app}.jpg`, p_public_id: 'x', p_manual: false, p_ocr_ok: true,
    })
    expect(await status(owner)).toMatchObject({ onboarding: {}, proof_pending: true, proof_rejected: false })
  })
})

describe('display names', () => {
  it('come from the sign-up, whichever call is the first', async () => {
    const long = 'Nguyễn Thị Hoàng Anh'.repeat(2)
    const names: unknown[] = []
    for (const [index, name] of ['An', long, long, '😀 ', 'An'].entries()) {
      const id = `00000000-0000-4000-9000-00000000000${index}`
      const picture = `https://${index === 0 ? 'lh3.googleusercontent.com' : 'elsewhere.example.org'}/a.jpg`
      await db.database.query('insert into auth.users (id, raw_user_meta_data) values ($1, $2)', [id, { display_name: name, avatar_url: picture }])
      await register(id, `first phone ${index}`)
      const profile = await status(id)
      names.push(profile.display_name)
      expect(profile.avatar_url).toBe(index === 0 ? picture : null)
    }
    expect(names).toEqual(['An', long, expect.stringMatching(/^Nguyễn.{30} \d{3}$/), 'Tester', expect.stringMatching(/^An \d{3}$/)])
  })

  it('change free of charge once, then for a fifth of the points', async () => {
    const user = await db.person({ points: 101 })
    const rename = (name: string) => db.call<Answer>(user, 'change_display_name', { p_name: name })
    expect(await rename('  Đức   Anh ')).toMatchObject({ fee: 0, points: 101, display_name: 'Đức Anh' })
    expect(await status(user)).toMatchObject({ name_changes: 1, name_change_fee: 21 })
    expect(await rename('Đức Anh')).toMatchObject({ fee: 0, changed: false })
    expect(await rename('duc_anh-2.0')).toMatchObject({ fee: 21, points: 80 })
  })

  it('are unique and made of letters, digits and a few signs', async () => {
    const [owner, user] = [await db.person(), await db.person()]
    await db.call(owner, 'change_display_name', { p_name: 'Ánh Sáng' })
    for (const name of ['ánh sáng', 'ab', 'x'.repeat(25), 'a<b>c', 'smile 😀', '   ']) {
      await expect(db.call(user, 'change_display_name', { p_name: name }), name).rejects.toThrow()
    }
    expect(await status(user)).toMatchObject({ name_changes: 0, points: 100 })
  })
})

describe('rights', () => {
  it('keep members to their own rows and to the procedures meant for them', async () => {
    const [user, other] = [await db.person(), await db.person()]
    const asUser = (sql: string) => db.database.transaction(async (transaction) => {
      await transaction.query(`select set_config('request.jwt.claims', $1, true)`, [JSON.stringify({ sub: user })])
      await transaction.exec('set local role authenticated')
      return (await transaction.query(sql)).rows
    })
    await db.database.query(`select book_points($1, 5, 'admin_adjust'), notify_user($1, 'x', 'a', 'a', null, null, '{}')`, [other])
    expect(await asUser('select id from profiles')).toEqual([{ id: user }])
    expect(await asUser('select id from point_ledger union all select id from notifications')).toEqual([])
    expect(await asUser(`update profiles set avatar_url = 'x' where id = '${other}' returning id`)).toEqual([])
    for (const sql of ['update profiles set points = 9999', 'select report_feedback_min_words from app_settings',
      `select book_points('${user}', 100, 'admin_adjust')`, `select set_app_clock('1 day')`, 'select * from devices']) {
      await expect(asUser(sql), sql).rejects.toThrow('permission denied')
    }
    const store = (owner: string) => asUser(`insert into storage.objects (bucket_id, name) values ('avatars', '${owner}/avatar.jpg')`)
    await store(user)
    await expect(store(other)).rejects.toThrow('row-level security')
    await expect(db.call(user, 'admin_refresh_leaderboards')).rejects.toThrow('forbidden')
    await expect(db.call(null, 'my_status')).rejects.toThrow('permission denied')
    expect(await db.rows(`select relname from pg_class
      where relnamespace = 'public'::regnamespace and relkind = 'r' and not relrowsecurity`)).toEqual([])
  })

  it('let guests and locked members look on', async () => {
    const [guest, locked] = [await db.person({ is_anonymous: true }), await db.person({ banned: true })]
    expect(await db.call(guest, 'my_status', {}, true)).toMatchObject({ has_profile: true })
    await expect(db.call(guest, 'accept_rules', {}, true)).rejects.toThrow('forbidden')
    await expect(db.call(guest, 'register_device', { p_device_id: 'x', p_is_emulator: false, p_model: '' }, true))
      .rejects.toThrow('forbidden')
    expect(await status(locked)).toMatchObject({ banned: true })
    await expect(db.call(locked, 'change_display_name', { p_name: 'Free again' })).rejects.toThrow('khóa')
    await db.database.query(`update profiles set banned_until = app_time() - interval '1 hour' where id = $1`, [locked])
    expect(await status(locked)).toMatchObject({ banned: false })
  })
})

describe('a locked account', () => {
  const lock = (user: string, until: string) =>
    db.rows(`update profiles set banned = true, banned_until = ${until}, closed_day = quota_day() - 5 where id = $1`, [user])

  it('leaves the day with its apps and is judged for no day under lock; afterwards it takes part as before', async () => {
    const [member, viewer] = [await db.person({ points: 9999 }), await db.person()]
    const app = await db.app(member)
    const listed = async () => (await db.call<{ id: string }[]>(viewer, 'today_apps')).some(({ id }) => id === app)
    expect([await listed(), await db.call(viewer, 'my_today_progress')]).toEqual([true, expect.objectContaining({ quota: 1 })])
    await lock(member, `app_time() + interval '1 day'`)
    expect([await listed(), await db.call(viewer, 'my_today_progress')]).toEqual([false, expect.objectContaining({ quota: 0 })])

    // It is over before anything has lifted it.
    await lock(member, `app_time() - interval '1 day'`)
    expect(await db.rows('select from today_list($1) app where app ->> $2 = $3', [viewer, 'id', app])).toHaveLength(1)
    expect(await status(member)).toMatchObject({ banned: false, rank_all: 1, last_penalty: null })
    expect(await db.rows('select banned, closed_day = quota_day() - 1 as judged_again from profiles where id = $1', [member]))
      .toEqual([{ banned: false, judged_again: true }])
    expect(await listed()).toBe(true)
    await db.rows('delete from apps where id = $1', [app])
  })

  it('has no administrator’s rights, while others may act on any phone', async () => {
    const [admin, owner] = [await db.person({ is_admin: true, is_emulator: true }), await db.person()]
    const app = await db.app(owner)
    await db.call(await db.person(), 'mark_installed', { p_app: app })
    expect(await status(admin)).toMatchObject({ is_admin: true, device_blocked: false })
    expect(await db.call(admin, 'app_testers', { p_app: app })).toHaveLength(1)
    await lock(admin, 'null')
    expect(await status(admin)).toMatchObject({ is_admin: false, device_blocked: true })
    expect(await db.call(admin, 'app_testers', { p_app: app })).toEqual([])
    await db.rows('delete from apps where id = $1', [app])
  })
})

describe('what falls due', () => {
  it('is done in a chosen order that has every step, and a failing one holds up none of the others', async () => {
    const written = await db.rows<{ name: string }>(`select proname::text as name from pg_proc
      where pronamespace = 'public'::regnamespace and starts_with(proname, 'settle_') and pronargs = 0 and proname <> 'settle_due'`)
    const [listed] = await db.rows<{ steps: string[] }>('select due_steps() as steps')
    expect(listed?.steps.toSorted()).toEqual(written.map(({ name }) => name).sort())

    const member = await db.person({ group_join_claimed_at: '2000-01-01', group_email: 'play@example.org' })
    await db.database.transaction(async (transaction) => {
      await transaction.exec(`create or replace function settle_reports() returns void language plpgsql as
        $$ begin raise exception 'broken'; end $$;
        create or replace function settle_inactive_owners() returns void language sql as
        $$ update profiles set points = 7 where id = '${member}' $$`)
      expect((await transaction.query('select run_due_steps() as failed')).rows).toEqual([{ failed: ['settle_reports'] }])
      expect((await transaction.query('select points from profiles where id = $1', [member])).rows).toEqual([{ points: 7 }])
      await transaction.rollback()
    })
  })
})

it('changes no table without a "where": hosted projects refuse that for the role that members call with', async () => {
  const unlimited: string[] = []
  const bodies = await db.rows<{ name: string; body: string }>(`select proname as name, prosrc as body from pg_proc where pronamespace = 'public'::regnamespace`)
  for (const { name, body } of bodies) {
    const check = (part: string) => {
      for (const statement of part.split(';')) {
        const [, change] = /(?<!\b(?:for|key|do)\s+)\b((?:update|delete\s+from)\s.*)/is.exec(statement) ?? []
        if (change && !/\bwhere\b/i.test(change)) unlimited.push(`${name}: ${change}`)
      }
      return ''
    }
    // What stands in parentheses is checked by itself, from the inside out: its "where" is none of what surrounds it.
    let rest = body.replace(/--.*/g, '').replace(/'(?!update |delete )[^']*'/gi, '')
    for (let outer = ''; outer !== rest;) {
      outer = rest
      rest = outer.replace(/\([^()]*\)/g, check)
    }
    check(rest)
  }
  expect(unlimited).toEqual([])
})

describe('a notification to everybody', () => {
  it('reaches each member once, some at a time behind the call that caused it', async () => {
    const [owner, idle] = [await db.person(), await db.person({ last_seen_at: '2000-01-01' })]
    await db.rows(`insert into auth.users (id) select md5('crowd ' || n)::uuid from generate_series(1, 450) n`)
    await db.rows(`insert into profiles (id, display_name, last_seen_at) select md5('crowd ' || n)::uuid, 'Crowd ' || n, app_time()
      from generate_series(1, 450) n`)
    const tell = (kind: string, activeOnly: boolean) => db.rows(
      `select notify_members($1, 'Chào', 'Hello', null, null, '{"route": "/"}', array[$2::uuid], $3)`, [kind, owner, activeOnly])
    const reached = async (kind: string) => (await db.rows<{ user_id: string }>(
      'select user_id from notifications where kind = $1', [kind])).map(({ user_id }) => user_id)
    await tell('to_active', true)
    await tell('to_all', false)
    expect(await reached('to_active')).toEqual([])
    await db.rows('select settle_due()')
    expect(await reached('to_active')).toHaveLength(200)
    for (let round = 0; round < 6; round += 1) await db.rows('select settle_due()')
    const [active, all] = [await reached('to_active'), await reached('to_all')]
    expect([new Set(active).size, new Set(all).size]).toEqual([active.length, all.length])
    expect([active.includes(idle), all.includes(idle), all.includes(owner)]).toEqual([false, true, false])
    expect(active.length).toBeGreaterThanOrEqual(450)
    expect(await db.rows('select from member_notices')).toEqual([])
    await db.rows(`delete from auth.users where email is null`)
  })
})

describe('balances', () => {
  it('give only what is there when a member chooses to spend, and end at zero when points are taken', async () => {
    const book = (user: string, delta: number, reason: string) =>
      db.rows('select book_points($1, $2, $3) as booked', [user, delta, reason])
    const member = await db.person()
    for (const reason of ['mission_escrow', 'group_fee', 'supreme_stake']) {
      await expect(book(member, -101, reason), reason).rejects.toMatchObject({ hint: 'insufficient_points', detail: '100' })
    }
    await expect(book(member, -1, 'a_new_reason')).rejects.toThrow('a_new_reason')
    expect(await book(member, -101, 'quota_penalty')).toEqual([{ booked: -100 }])
    expect(await db.points(member)).toBe(0)
    expect(await db.rows(`select from unnest('{mission_refund,group_refund,supreme_refund,bail_refund}'::text[]) r where is_earning(r)`))
      .toEqual([])
  })

  it('pay one gem for a number of reports, give back what was taken, and cost none while gems are off', async () => {
    const [member, owner] = [await db.person(), await db.person()]
    const gems = async () => (await status(member)).gems
    const take = (count: number) => db.rows(`select spend_gems($1, $2, 'group_no_gems') as taken`, [member, count])
    await db.set('perk_reports_per_slot = 1, report_min_interval_sec = 0')
    for (const _ of [1, 2]) await db.submit(member, await db.app(owner))
    await expect(take(3)).rejects.toMatchObject({ hint: 'group_no_gems', detail: '2|1|0|1' })
    expect(await take(2)).toEqual([{ taken: 2 }])
    await expect(take(1)).rejects.toMatchObject({ detail: '2|1|2|1' })
    await db.rows('select return_gems($1, 1)', [member])
    expect(await gems()).toMatchObject({ spent: 1 })
    await db.set('perk_reports_per_slot = 0')
    expect(await take(10)).toEqual([{ taken: 0 }])
    expect(await gems()).toMatchObject({ spent: 1 })
    await db.set('perk_reports_per_slot = 48, report_min_interval_sec = 5')
    await db.rows('delete from apps where owner_id = $1', [owner])
  })
})

describe('a closed quota day', () => {
  it('costs more with each missed day, and a gold bar wins half of it back outside the weekly ranking', async () => {
    const noon = new Date()
    noon.setUTCHours(29, 0, 0, 0)
    await db.pass((noon.getTime() - Date.now()) / 3_600_000)
    await db.set('inactive_pause_hours = 0')
    const owner = await db.person({ points: 1000, gold_bars: 1 })
    const ranking = async (period: string) =>
      (await db.call<Answer>(owner, 'leaderboard', { p_period: period })).my_points as number
    await db.app(owner)
    await db.app(await db.person())
    const tested = await db.app(await db.person())

    await db.pass(24)
    expect(await status(owner), 'the day of joining').toMatchObject({ last_penalty: null, points: 1000 })
    await db.pass(24)
    expect(await status(owner)).toMatchObject({ points: 990, last_penalty: { missing: 2, percent: 1, points_cut: 10 } })
    await db.submit(owner, tested)
    await db.pass(24)
    const balance = 990 + 7 + 5 - 15   // the report, the starter points for the first one, the penalty
    expect(await status(owner)).toMatchObject({ points: balance, last_penalty: { missing: 1, percent: 3, points_cut: 15 } })

    await db.submit(owner, tested)
    const earned = await ranking('week')
    expect(await db.call(owner, 'quota_restore_gold')).toMatchObject({ lost: 25, gained: 13, remaining: 12, gold_bars: 0 })
    expect(await ranking('week')).toBe(earned)
    expect(await ranking('all')).toBe(balance + 7 + 13)
    await expect(db.call(owner, 'quota_restore_gold')).rejects.toThrow('quota_restore_no_gold')
  })

  it('asks for all its tests, also when the owner pauses the app before it ends', async () => {
    const [owner, other] = [await db.person({ points: 1000 }), await db.person()]
    const [app, tested] = [await db.app(owner), await db.app(other)]
    const change = (to: string) => db.call(owner, 'set_app_status', { p_id: app, p_status: to, p_fee_ack: 0 })
    const quota = async () => (await db.call<{ quota: number }>(owner, 'my_today_progress')).quota
    await db.rows('update profiles set first_open_at = app_time() where id = $1', [owner])
    await db.pass(24)
    await db.submit(other, app)
    await db.submit(owner, tested)
    const asked = await quota()
    expect(asked).toBeGreaterThan(1)
    await change('draft')
    await change('active')
    await change('draft')
    expect(await quota()).toBe(asked)
    await db.pass(24)
    expect(await status(owner)).toMatchObject({ daily_streak: 0, last_penalty: { missing: asked - 1 } })
    expect(await quota()).toBe(1)
  })
})

describe('texts that are too long', () => {
  const long = 'x '.repeat(15_000)

  it('are refused in words, whatever they are for', async () => {
    const [owner, tester] = [await db.person(), await db.person()]
    const app = await db.app(owner)
    const { id: report } = await db.submit(tester, app)
    await db.rows('update reports set streak_day = 14 where id = $1', [report])
    const calls: [user: string, procedure: string, values: Answer][] = [
      [owner, 'upsert_app', { p_package: 'org.example.long', p_name: long }],
      [owner, 'upsert_app', { p_package: 'org.example.long', p_description: long }],
      [owner, 'upsert_app', { p_package: 'org.example.long', p_play_url: `https://play.example.org/${'x'.repeat(3000)}` }],
      [owner, 'set_app_test_account', { p_app: app, p_password: long }],
      [owner, 'announce_release', { p_app: app, p_version: '1', p_note: long }],
      [owner, 'gift_points', { p_report: report, p_amount: 1, p_note: long }],
      [owner, 'claim_group_joined', { p_email: `${'x'.repeat(300)}@example.org` }],
      [owner, 'register_push_token', { p_token: long, p_platform: 'android', p_lang: 'vi' }],
      [tester, 'submit_report', { p_app: app, p_images: [db.image()], p_comment: long }],
      [tester, 'add_report_images', { p_report: report, p_images: [], p_comment: long }],
      [tester, 'record_report_typing', { p_report: report, p_stats: { typing_ms: 1, note: long } }],
      [tester, 'review_app', { p_app: app, p_stars: 5, p_text: long }],
      [tester, 'report_block', { p_app: app, p_reason: long }],
    ]
    for (const [user, procedure, values] of calls) {
      await expect(db.call(user, procedure, values), procedure).rejects.toThrow('Nội dung dài quá')
    }
  })

  it('enter no table, but old ones hold up no other change', async () => {
    const app = await db.app(await db.person())
    const store = (text: string) => db.rows('update apps set description = $2 where id = $1 returning id', [app, text])
    await expect(store(long)).rejects.toThrow('dài quá')
    await db.database.exec('alter table apps disable trigger refuse_large_value')
    await store(long)
    await db.database.exec('alter table apps enable trigger refuse_large_value')
    expect(await db.rows(`update apps set description = description, name = 'New' where id = $1 returning name`, [app])).toEqual([{ name: 'New' }])
    await expect(store(`${long}!`)).rejects.toThrow('dài quá')
  })
})

describe('the demo community', () => {
  const text = expect.any(String)
  const whole = expect.toSatisfy(Number.isInteger)
  const flag = expect.any(Boolean)
  const textOrNull = expect.toSatisfy((value) => value === null || typeof value === 'string')
  const wholeOrNull = expect.toSatisfy((value) => value === null || Number.isInteger(value))
  const timeOrNull = expect.toSatisfy((value) => value === null || !Number.isNaN(Date.parse(value)))
  const everyKey = {
    has_profile: true, id: text, display_name: text, email: textOrNull, avatar_url: textOrNull, group_email: textOrNull,
    device_id: textOrNull, group_id: textOrNull, device_block_reason: textOrNull, device_owner_name: textOrNull,
    points: whole, name_changes: whole, name_change_fee: whole, longest_streak: whole, apps_completed: whole, my_apps_count: whole,
    pending_reviews: whole, reports_total: whole, unread_notifications: whole, group_needs_rating: whole, council_pending: whole,
    council_my_open: whole, admin_pending_completion: whole, admin_pending_proofs: whole, admin_hidden_apps: whole,
    play_stars: whole, mission_reports_missing: whole, strike_limit: whole,
    group_seq: wholeOrNull, rank_all: wholeOrNull, rank_week: wholeOrNull,
    banned: flag, is_admin: flag, is_emulator: flag, proof_pending: flag, proof_rejected: flag, device_blocked: flag, donate_badge: flag,
    rules_accepted_at: timeOrNull, group_join_claimed_at: timeOrNull, group_joined_verified_at: timeOrNull,
    banned_until: timeOrNull, strike_locked_until: timeOrNull,
    onboarding: expect.toSatisfy((steps: object) => Object.values(steps).every(Number.isInteger)),
    gems: { reports: whole, per_gem: whole, spent: whole, missing: whole },
    strikes: expect.any(Array), settings: expect.objectContaining({ min_build: 0, daily_quota: 12, donate_enabled: true }),
  }

  it('has a status of the right types for everybody, and the stories it promises', async () => {
    const demo = await openMemoryDatabase({ demo: true })
    const ask = (id: string, call: string) => demo.as({ role: 'authenticated', claims: { sub: id } }, async (query) =>
      (await query<{ answer: Answer }>(`select ${call} as answer`))[0]?.answer ?? {})
    const people = await demo.sql<{ id: string; email: string }>(`select id, email from profiles where email like '%@demo.example'`)
    expect(people.length).toBeGreaterThan(20)
    const seen: Record<string, Answer> = {}
    for (const { id, email } of people) {
      const record = await ask(id, 'my_status()')
      expect(record, email).toMatchObject(everyKey)
      seen[email.split('@')[0] ?? ''] = record
    }
    // One browser after the other's sign-in must not turn two members into one.
    for (const { id } of people) {
      await ask(id, `register_device('browser', false, 'Browser')`)
    }
    const phones = await demo.sql<{ blocked: number }>(
      `select count(*)::int as blocked from profiles where device_block_reason(id) is not null`)
    expect(phones).toEqual([{ blocked: 2 }])
    expect(seen.linh).toMatchObject({ my_apps_count: 1, reports_total: expect.toSatisfy((count: number) => count > 50) })
    expect(seen.minh?.pending_reviews).toBeGreaterThan(5)
    expect(seen.an).toMatchObject({ points: 0, rules_accepted_at: null, onboarding: {} })
    expect(seen.ha).toMatchObject({ is_admin: true, admin_hidden_apps: 1 })
    expect(seen.khoa).toMatchObject({ strikes: { length: 5 }, strike_locked_until: text })
    expect(seen.vy).toMatchObject({ device_blocked: true, device_owner_name: 'Hoa Nhỏ' })
    expect(await demo.sql(`select display_name from profiles p where email like '%@demo.example'
      and points <> (select coalesce(sum(delta), 0) from point_ledger where user_id = p.id)`)).toEqual([])
    await demo.close()
  }, 60_000)
})
