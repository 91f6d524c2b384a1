// @vitest-environment node
import { beforeAll, describe, expect, it } from 'vitest'
import { notificationKinds } from '../src/core/kinds.ts'
import { openTestDatabase } from './sqlHarness.ts'

let db: Awaited<ReturnType<typeof openTestDatabase>>
let admin: string
// One database and one administrator serve all tests of this file. Each test makes its own
// members, and some move the application's clock forward without setting it back, so a new test
// should measure time from the current clock and not count rows across the whole table.
beforeAll(async () => {
  db = await openTestDatabase()
  admin = await db.person({ is_admin: true, display_name: 'Ha' })
}, 60_000)

/**
 * Ordering by id gives the kinds in the order in which they were written. Tests compare the whole
 * list, so a notification that is sent twice fails them just as a missing one does.
 */
const kindsOf = async (user: string) =>
  (await db.rows<{ kind: string }>('select kind from notifications where user_id = $1 order by id', [user])).map(({ kind }) => kind)
const pointsOf = async (user: string) => (await db.rows<{ points: number }>('select points from profiles where id = $1', [user]))[0]?.points
/**
 * Compares the whole message, whereas toThrow with a string is content with a part of it. Other
 * fields of the error may hold anything.
 */
const refusal = (message: string) => expect.objectContaining({ message })

describe('what members are told', () => {
  // Calls notify_user directly and gives back its verdict, true if the member was told. Both
  // bodies are null, and the titles and the route reappear in the push messages further down.
  const tell = async (user: string, kind: string) =>
    (await db.rows(`select notify_user($1, $2, 'Chào', 'Hello', null, null, '{"route": "/hub"}') as told`, [user, kind]))[0]?.told

  it('leaves out what they switched off, by the categories that the application shows', async () => {
    const [{ categories } = {}] = await db.rows('select notification_categories() as categories')
    // The list in the database and the one in the application are kept separately, so a kind added
    // to one of them alone fails here.
    expect(categories).toEqual(notificationKinds)
    const member = await db.person()
    expect(await db.call(member, 'set_notification_push_off', { p_cats: ['app', 'nonsense'] })).toEqual({ push_off: ['app'] })
    // Switching off 'app' silences app_new but neither gift nor quota_penalty. The unknown
    // category was dropped when the choice was saved, not refused.
    expect([await tell(member, 'app_new'), await tell(member, 'gift'), await tell(member, 'quota_penalty')]).toEqual([false, true, true])
    await db.call(member, 'set_notification_push_off', { p_cats: [] })
    expect(await tell(member, 'app_new')).toBe(true)
    // Four calls leave three rows: app_new stands last, so the one that was switched off left
    // nothing in the inbox either.
    expect(await kindsOf(member)).toEqual(['gift', 'quota_penalty', 'app_new'])
  })

  it('counts those who heard of a new version, a reopened and a deleted app, and not who switched that off', async () => {
    const [owner, ann, ben] = [await db.person(), await db.person(), await db.person()]
    const app = await db.app(owner)
    // Ben does all that Ann does from here on. His switch is the one difference between them,
    // which is why each count below is 1 and not 2.
    await db.call(ben, 'set_notification_push_off', { p_cats: ['app'] })
    for (const tester of [ann, ben]) await db.call(tester, 'mark_installed', { p_app: app })
    const announce = () => db.call(owner, 'announce_release', { p_app: app, p_version: '2.0' })
    // The second round repeats the request of a client that never received the answer. It must get
    // the same count again, while Ann's list at the end shows a single release_announced.
    for (const _ of ['', 'its answer got lost']) expect(await announce()).toMatchObject({ notified: 1 })
    for (const tester of [ann, ben]) await db.call(tester, 'report_block', { p_app: app })
    // Hides the app directly, so the reopening does not depend on two blocks being enough for
    // that.
    await db.rows(`update apps set status = 'hidden' where id = $1`, [app])
    for (const _ of ['', 'its answer got lost']) expect(await db.call(owner, 'reopen_app', { p_app: app })).toEqual({ notified: 1 })
    for (const tester of [ann, ben]) await db.call(tester, 'mark_installed', { p_app: app })
    expect(await db.call(owner, 'delete_app', { p_app: app })).toEqual({ notified: 1 })
    expect([await kindsOf(ann), await kindsOf(ben)]).toEqual([['release_announced', 'app_reopened', 'app_deleted'], []])
  })

  it('is marked as read by its own reader only, and keeps its first time', async () => {
    const [ann, ben] = [await db.person(), await db.person()]
    for (const user of [ann, ann, ben]) await tell(user, 'gift')
    // Counts the unread rows of both members together, so marking one of Ben's by mistake would
    // show in the number.
    const unread = async () => (await db.rows<{ count: number }>(
      'select count(*)::int as count from notifications where read_at is null and user_id = any ($1)', [[ann, ben]]))[0]?.count
    const ids = (await db.rows<{ id: number }>('select id from notifications where user_id = any ($1) order by id', [[ann, ben]])).map(({ id }) => id)
    // An empty list marks nothing, whereas null, further down, marks everything the caller has.
    await db.call(ann, 'mark_notifications_read', { p_ids: [] })
    expect(await unread()).toBe(3)
    // Ann names her first notification twice and Ben's, which is ids[2]. Just her own one counts,
    // so three unread become two; null then marks her second, and Ben's remains.
    await db.call(ann, 'mark_notifications_read', { p_ids: [ids[0], ids[0], ids[2]] })
    expect(await unread()).toBe(2)
    await db.call(ann, 'mark_notifications_read', { p_ids: null })
    expect(await unread()).toBe(1)
  })

  it('reaches each phone once, in its language, and not after an hour', async () => {
    const member = await db.person()
    const take = async () => (await db.rows<{ messages: unknown[] }>('select take_push_messages(10) as messages'))[0]?.messages
    await tell(member, 'gift')
    // No phone was registered when this gift was told, so there is nothing to push.
    expect(await take()).toEqual([])
    await db.call(member, 'register_push_token', { p_token: 'phone-vi', p_platform: 'android', p_lang: 'vi' })
    await db.call(member, 'register_push_token', { p_token: 'phone-en', p_platform: 'android', p_lang: 'en' })
    await tell(member, 'gift')
    // The order of the two phones is left open. The missing body arrives as an empty string, not
    // as null.
    expect(await take()).toEqual(expect.arrayContaining([
      { token: 'phone-vi', title: 'Chào', body: '', route: '/hub' }, { token: 'phone-en', title: 'Hello', body: '', route: '/hub' }]))
    // Taking messages uses them up: a second call must not deliver them again.
    expect(await take()).toEqual([])
    await tell(member, 'gift')
    // Adds to whatever the clock is already ahead, so shifts add up. After 61 minutes the waiting
    // message is past its hour and is no longer handed out.
    await db.rows(`select set_app_clock((select ahead + interval '61 minutes' from app_clock))`)
    expect(await take()).toEqual([])
    await expect(db.call(member, 'take_push_messages')).rejects.toThrow('permission denied')
  })

  it('reaches phones with the beginning of a long text, for their service refuses large messages', async () => {
    const member = await db.person()
    await db.call(member, 'register_push_token', { p_token: 'phone-of-reader', p_platform: 'android', p_lang: 'vi' })
    // 2,000 pairs make 4,000 characters. What arrives is 149 pairs and one more letter, 299
    // characters, and the ellipsis as the 300th. The emoji takes two units in a JavaScript string,
    // so a cut that counted those could split it.
    await db.rows(`select notify_user($1, 'notice', 'Chào', null, $2, null, '{}')`, [member, 'ế🎁'.repeat(2_000)])
    const [{ messages: [message] = [] } = {}] = await db.rows<{ messages: { body: string }[] }>('select take_push_messages(10) as messages')
    expect(message?.body).toBe(`${'ế🎁'.repeat(149)}ế…`)
  })

  it('holds a notice above the inbox until its end, and tells of it once although its answer got lost', async () => {
    const [member, locked] = [await db.person(), await db.person({ banned: true })]
    // The same notice is pinned twice with different ends. The later call moves the end to an hour
    // and makes no second notice. The blank after the title is trimmed, as the list below shows.
    for (const end of ['1 minute', '1 hour']) {
      await db.rows(`select pin_notice('Bảo trì ', 'Tối nay', 'Maintenance', 'Tonight', null, app_time() + $1::interval)`, [end])
    }
    await db.rows(`select pin_notice('Cập nhật', 'Bản mới', p_until => app_time() + interval '1 hour')`)
    await db.rows('select settle_member_notices()')
    // Two minutes are past the first end of one minute but within the hour, so the maintenance
    // notice is still listed because of its second call. The notice pinned last comes first.
    await db.rows(`select set_app_clock((select ahead + interval '2 minutes' from app_clock))`)
    expect(await db.call(member, 'pinned_notices')).toMatchObject([
      { title: 'Cập nhật', title_en: null }, { title: 'Bảo trì', title_en: 'Maintenance' }])
    // Three calls made two notices, hence two notifications for each member. A locked member is
    // told as well.
    for (const told of [member, locked]) expect(await kindsOf(told)).toEqual(['notice', 'notice'])
    await db.rows(`select set_app_clock((select ahead + interval '2 hours' from app_clock))`)
    expect(await db.call(member, 'pinned_notices')).toEqual([])
  })
})

describe('reports to the administrator', () => {
  const report = (user: string, p_body: string | null, p_images: string[] = []) => db.call(user, 'submit_bug_report', { p_body, p_images })
  // Gives undefined for a member without reports, which the tests of refused reports rely on.
  const only = async (user: string) => (await db.call<{ id: string; status: string; unread: boolean }[]>(user, 'my_bug_reports'))[0]
  const thread = (user: string, p_id: string) => db.call<{ report: object; messages: object[] }>(user, 'bug_report_thread', { p_id })

  it('pay three points once, five a day, and nothing to whoever is locked or only looks on', async () => {
    const member = await db.person()
    const picture = `${member}/bug_1_0.jpg`
    expect(await report(member, ' The list jumps ', [picture])).toEqual({ points: 3 })
    // Without the blanks around it, this text equals the first one, so it is the same report sent
    // again: the answer repeats the three points, but the balance grows once, from 100 to 103.
    expect(await report(member, 'The list jumps', [picture])).toEqual({ points: 3 })
    expect(await pointsOf(member)).toBe(103)
    // Together with the first report these four make five, the limit of a day. The repetition
    // above did not use up a place, or 'e' would be refused already.
    for (const text of ['b', 'c', 'd', 'e']) await report(member, text)
    await expect(report(member, 'f')).rejects.toEqual(refusal('bug_report_limit'))
    const locked = await db.person({ banned: true })
    const guest = await db.person({ is_emulator: true })
    // Both reports are accepted without an error; they just pay nothing.
    expect([await report(locked, 'Why?'), await report(guest, 'Why?')]).toEqual([{ points: 0 }, { points: 0 }])
  })

  // The pictures are functions of the member's id, because the member is created inside the test
  // and a valid path begins with that id.
  it.each<[string, string | null, (user: string) => string[]]>([
    ['nothing but blanks', '  \n ', () => []],
    ["another member's picture", 'Look', () => [`${admin}/bug_1_0.jpg`]],
    ['a path that climbs', 'Look', (user) => [`${user}/../bug_1.jpg`]],
    ['six pictures', 'Look', (user) => Array.from({ length: 6 }, (_, index) => `${user}/bug_1_${index}.jpg`)],
    ['5,000 characters', 'x'.repeat(5_000), () => []],
  ])('refuse %s, and pay nothing', async (_, text, pictures) => {
    const member = await db.person()
    // Any error with a text will do. What matters is the next line: the balance is still the
    // initial 100 and no report was stored.
    await expect(report(member, text, pictures(member))).rejects.toThrow(/\S/)
    expect([await pointsOf(member), await only(member)]).toEqual([100, undefined])
  })

  it('go to and fro: asked, answered, rewarded, closed, each told once and to the right side', async () => {
    const member = await db.person({ display_name: 'Linh' })
    await report(member, 'The list jumps')
    const { id = '' } = await only(member) ?? {}
    const reply = (user: string, p_body: string) => db.call(user, 'reply_bug_report', { p_id: id, p_body })
    await reply(admin, 'Which phone?')
    // The same answer sent twice is stored once, so n_messages stays 1.
    await reply(admin, 'Which phone?')
    expect(await only(member)).toMatchObject({ status: 'waiting', unread: true, n_messages: 1 })
    // Reading the thread also clears the member's unread mark, so the check for unread has to come
    // before it. The member isn't shown who answered: sender_name is null here, but 'Ha' for the
    // administrator.
    expect((await thread(member, id)).messages).toEqual([expect.objectContaining({ from_admin: true, mine: false, sender_name: null })])
    expect(await only(member)).toMatchObject({ unread: false })
    expect((await thread(admin, id)).messages).toEqual([expect.objectContaining({ mine: true, sender_name: 'Ha' })])

    await reply(member, 'A small one')
    expect(await db.call(admin, 'admin_bug_reports', { p_status: 'open' })).toContainEqual(
      expect.objectContaining({ id, admin_unread: true, display_name: 'Linh' }))

    const reward = (p_points: number, p_reason = 'Found a fault') => db.call(admin, 'admin_reward_bug_report', { p_id: id, p_points, p_reason })
    // A reward may be negative. Zero and 1,001 are out of range, and 'ab' is too short once
    // trimmed. Minus 1,000 passes the range but exceeds the balance of 103, which the error
    // carries as its detail.
    await expect(reward(0)).rejects.toEqual(refusal('bug_reward_zero'))
    await expect(reward(1_001)).rejects.toEqual(refusal('bug_reward_too_big'))
    await expect(reward(5, '  ab ')).rejects.toEqual(refusal('bug_reward_reason'))
    await expect(reward(-1_000)).rejects.toEqual(expect.objectContaining({ message: 'insufficient_points', detail: '103' }))
    await reward(20)
    // Unlike a repeated answer, a repeated reward is refused openly. The member has 103 + 20 = 123
    // points.
    await expect(reward(20)).rejects.toEqual(refusal('bug_reward_duplicate'))
    expect(await pointsOf(member)).toBe(123)

    // A second administrator, whose list still has it open, words it differently.
    for (const p_note of ['Mended', 'Mended', 'In the next version', null]) {
      // Four calls lead to two bug_report_done notifications, so closing a report that is already
      // closed doesn't by itself tell the member again.
      await db.call(admin, 'admin_set_bug_report', { p_id: id, p_done: true, p_note })
    }
    expect(await only(member)).toMatchObject({ status: 'done', reward_total: 20, n_messages: 5 })
    expect(await kindsOf(member)).toEqual(['bug_reply', 'bug_reward', 'bug_report_done', 'bug_report_done'])
    // An answer from the member opens a closed report again.
    await reply(member, 'It is back')
    expect(await only(member)).toMatchObject({ status: 'open' })
  })

  it("are nobody else's business, and no administrator pays himself", async () => {
    const [member, stranger] = [await db.person(), await db.person()]
    await report(member, 'Mine')
    const { id = '' } = await only(member) ?? {}
    // A stranger gets the same refusal for a report that exists, for text that is no UUID and for
    // a UUID without a report, so the error doesn't reveal which ids exist.
    for (const asked of [id, 'nonsense', '00000000-0000-4000-8000-999999999999']) {
      await expect(thread(stranger, asked)).rejects.toEqual(refusal('forbidden'))
      await expect(db.call(stranger, 'reply_bug_report', { p_id: asked, p_body: 'Hi' })).rejects.toEqual(refusal('forbidden'))
    }
    // The member asks about his own report here, so it is the missing administrator's right that
    // refuses him, not the ownership.
    for (const [procedure, values] of [
      ['admin_bug_reports', { p_status: 'open' }], ['admin_set_bug_report', { p_id: id, p_done: true, p_note: null }],
      ['admin_reward_bug_report', { p_id: id, p_points: 5, p_reason: 'Please' }],
    ] as const) await expect(db.call(member, procedure, values)).rejects.toEqual(refusal('forbidden'))
    await report(admin, 'My own')
    const own = await only(admin)
    await expect(db.call(admin, 'admin_reward_bug_report', { p_id: own?.id, p_points: 5, p_reason: 'Well done' })).rejects.toEqual(refusal('bug_reward_self'))
  })
})
