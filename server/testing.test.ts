// @vitest-environment node
import { beforeAll, describe, expect, test, vi } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

// A month of reports takes a busy machine a while.
vi.setConfig({ testTimeout: 30_000 })

type Backend = Awaited<ReturnType<typeof openTestDatabase>>
/**
 * One database serves all tests here. People, apps and settings outlive the test that made them,
 * so each test makes its own people and apps, and a changed setting stays until somebody sets it
 * again.
 */
let backend: Backend

beforeAll(async () => {
  backend = await openTestDatabase()
  // Most tests send reports one after another and are not about how fast that may be.
  await backend.set('report_min_interval_sec = 0, inactive_pause_hours = 0')
}, 60_000)

type Outcome = { status: string; points_awarded: number; rejected_by: string | null }
/**
 * Reads the stored row directly, without any of the functions under test, and gives undefined if
 * the id does not exist.
 */
const report = async (id: string) =>
  (await backend.rows<Outcome>('select status, points_awarded, rejected_by from reports where id = $1', [id]))[0]

/**
 * Ordering by id lists the ledger entries in the order they were booked.
 */
const reasonsOf = async (user: string) => (await backend.rows<{ reason: string; delta: number; note: string | null }>(
  'select reason, delta, note from point_ledger where user_id = $1 order by id', [user]))

describe('a 14-day test', () => {
  test('earns by streak day, survives paused days and starts again after a missed one', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const app = await backend.app(owner)
    const run: [unknown, unknown][] = []
    // Each round sends one report and moves the clock on by a day, so the next report falls on the
    // following day of the same streak. After the loop it is already day 17, with nothing sent
    // yet.
    for (let day = 1; day <= 16; day += 1) {
      const sent = await backend.submit(tester, app)
      run.push([sent.streak_day, sent.points])
      await backend.pass(24)
    }
    expect(run.map(([day]) => day)).toEqual(Array.from({ length: 16 }, (_, index) => index + 1))
    // Days 1 and 2 give 7 points, days 3 to 8 give 8, days 9 to 13 give 9, days 14 and 15 give 10,
    // and day 16 falls back to 8.
    expect(run.map(([, points]) => points)).toEqual([7, 7, 8, 8, 8, 8, 8, 8, 9, 9, 9, 9, 9, 10, 10, 8])

    // Day 17 passes while the owner has the app paused.
    await backend.call(owner, 'set_app_status', { p_id: app, p_status: 'draft' })
    await backend.pass(48)
    await backend.rows(`update apps set status = 'active' where id = $1`, [app])
    // Although 48 hours went by, the streak goes on from 16 to 17, because the app was paused
    // during that time.
    expect(await backend.submit(tester, app)).toMatchObject({ streak_day: 17, points: 8 })

    // The same 48 hours with the app active leave one day without a report, and that is enough to
    // start again at 1.
    await backend.pass(48)
    expect(await backend.submit(tester, app)).toMatchObject({ streak_day: 1, points: 7 })

    // Nobody reviewed anything: what is older than a day has been accepted.
    const reports = await backend.call<{ status: string }[]>(tester, 'my_reports')
    // The list runs from newest to oldest. Of the 18 reports (16 from the loop and 2 after it)
    // just the last one is still within its day.
    expect(reports.map(({ status }) => status)).toEqual(['pending', ...Array.from({ length: 17 }, () => 'accepted')])
    expect(await backend.call(tester, 'app_detail', { p_app: app })).toMatchObject({ can_review: true, my_streak: 1 })
  })
})

describe('sending a report', () => {
  test('is refused to those who may not test, and with pictures that do not hold', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const [app, paused] = [await backend.app(owner), await backend.app(owner, { status: 'draft' })]
    const emulator = await backend.person({ is_emulator: true })
    const locked = await backend.person({ strike_locked_until: '2999-01-01' })
    // This person carries a device id that is registered to the tester in the next statement,
    // which stands for a second account on the same phone.
    const lookingOn = await backend.person({ device_id: 'shared phone' })
    await backend.rows(`insert into devices (device_id, owner_id) values ('shared phone', $1)`, [tester])

    // A null user calls without being signed in and is stopped by the database's permissions,
    // before the function could give a message of its own.
    await expect(backend.call(null, 'submit_report', { p_app: app, p_images: [backend.image()] }))
      .rejects.toThrow('permission denied')
    await expect(backend.submit(emulator, app)).rejects.toThrow('Máy ảo')
    await expect(backend.submit(lookingOn, app)).rejects.toThrow('tài khoản khác')
    await expect(backend.submit(locked, app)).rejects.toMatchObject({ hint: 'strike_locked' })
    await expect(backend.submit(tester, paused)).rejects.toThrow('không nhận tester')
    await expect(backend.submit(tester, app, null, [])).rejects.toThrow('ảnh')
    // From here on each picture has one thing wrong with it: a malformed hash, an address that is
    // no web link, and a date taken long before the last 24 hours.
    await expect(backend.submit(tester, app, null, [{ ...backend.image(), phash2: 'x' }]))
      .rejects.toThrow('thiếu thông tin')
    await expect(backend.submit(tester, app, null, [{ ...backend.image(), url: 'javascript:alert(1)' }]))
      .rejects.toThrow('Link')
    const old = { ...backend.image(), taken_at: '2020-05-01T10:00:00.000' }
    await expect(backend.submit(tester, app, null, [old])).rejects.toThrow('24 giờ')

    await backend.submit(tester, app)
    await backend.set('report_min_interval_sec = 5')
    // Both rules apply at this moment, since the tester has just reported on this app. The message
    // shows that the daily limit per app is checked before the interval; the next line uses
    // another app to reach the interval.
    await expect(backend.submit(tester, app)).rejects.toThrow('đã nộp báo cáo')
    await expect(backend.submit(tester, await backend.app(owner))).rejects.toThrow('Nộp quá nhanh')
    await backend.set('report_min_interval_sec = 0')
  })

  test('takes pictures from the tester’s own folder of the project’s stores, once these are named', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const app = await backend.app(owner)
    const send = (url: string) => backend.submit(tester, app, null, [{ ...backend.image(), url }])
    // The value is a PostgreSQL array literal holding two address prefixes. Restoring the empty
    // list at the end matters, because the setting would otherwise bind the pictures of the tests
    // below.
    await backend.set(`image_stores = '{https://api.example.org/files/,https://images.example.org/}'`)
    // In order: a foreign host, a host that merely begins like a named one, a named store hidden
    // in the query string, another person's folder, the wrong kind of folder, and two paths that
    // climb out with dots.
    for (const url of [
      `https://elsewhere.example.org/reports/${tester}/a.jpg`, `https://images.example.org.evil.example/reports/${tester}/a.jpg`,
      `https://elsewhere.example.org/?https://images.example.org/reports/${tester}/a.jpg`,
      `https://images.example.org/reports/${owner}/a.jpg`, `https://images.example.org/proofs/${tester}/a.jpg`,
      `https://images.example.org/reports/${tester}/../${owner}/a.jpg`, `https://images.example.org/reports/${tester}/..`,
    ]) await expect(send(url), url).rejects.toThrow('Link không hợp lệ')
    // A query string after the file name is allowed, as the version mark shows.
    expect(await send(`https://images.example.org/reports/${tester}/a-1.jpg?v=2`)).toMatchObject({ status: 'pending' })

    const bringIcon = (store: string) => backend.call(tester, 'set_app_icon_from_device', { p_app: app, p_icon_url: `${store}icons/${tester}/a.png` })
    await expect(bringIcon('https://elsewhere.example.org/')).rejects.toThrow('Link không hợp lệ')
    expect(await bringIcon('https://images.example.org/')).toEqual({ updated: true })

    // The folder is that of the owner unless another user is given. Passing the tester therefore
    // gives a named store but a folder that does not belong to the caller.
    const prove = (store: string, user = owner) => backend.call(owner, 'submit_completion_proof', {
      p_app: app, p_public_id: 'x', p_image_url: `${store}proofs/${user}/completion_${app}.jpg?v=1` })
    await expect(prove('https://elsewhere.example.org/')).rejects.toThrow('Link không hợp lệ')
    await expect(prove('https://api.example.org/files/', tester)).rejects.toThrow('Link không hợp lệ')
    await prove('https://api.example.org/files/')
    await backend.set(`image_stores = '{}'`)
  })

  test('earns nothing for the own app and for a guest', async () => {
    const owner = await backend.person()
    const guest = await backend.person({ is_anonymous: true })
    const app = await backend.app(owner)
    // The report is still taken and stored under a status of its own; it just pays nothing.
    expect(await backend.submit(owner, app)).toMatchObject({ status: 'self', self: true, points: 0 })
    const sent = await backend.call(guest, 'submit_report', { p_app: app, p_images: [backend.image()] }, true)
    expect(sent).toMatchObject({ status: 'guest', guest: true, points: 0 })
    // A person starts with 100 points, so this shows that nothing was booked. Sums further down
    // begin from the same 100.
    expect(await backend.points(guest)).toBe(100)
    expect(await backend.call(null, 'app_detail', { p_app: app })).not.toHaveProperty('testers_today')
  })

  test('books detailed feedback as a row of its own and flags what was hardly typed', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const app = await backend.app(owner)
    const feedback = 'The list jumps back to the top whenever I delete a note, '
      + 'and the search field hides behind the keyboard on my phone.'
    const sent = await backend.submit(tester, app, feedback)
    // The 10 points are 7 for the first streak day plus 3 for the feedback. The ledger keeps them
    // as two rows, so the bonus can be told apart from the report.
    expect(sent).toMatchObject({ points: 10, feedback_bonus: 3 })
    expect(await reasonsOf(tester)).toMatchObject([
      { reason: 'test_report', delta: 7 }, { reason: 'test_report', delta: 3, note: 'Góp ý chi tiết' },
    ])

    // Of the 116 characters in the feedback, 107 were pasted. The flag turns 40000 ms of typing
    // into 40 seconds and keeps the length of the stored text, not the sum of the counters.
    const stats = { screen_ms: 60000, typing_ms: 40000, typed_chars: 10, pasted_chars: 107, paste_count: 2 }
    expect(await backend.call(tester, 'record_report_typing', { p_report: sent.id, p_stats: stats }))
      .toEqual({ feedback_revoked: 0 })
    const [seen] = await backend.call<{ typing_flag: unknown }[]>(owner, 'owner_pending_reports')
    expect(seen?.typing_flag).toEqual({ len: feedback.length, secs: 40, pasted: 107, pastes: 2 })
    // The flag is shown to the owner but costs nothing: 100 + 7 + 3 points remain.
    expect(await backend.points(tester)).toBe(110)
  })

  test('half the points for the 15th tester, and no quota while other apps lack testers', async () => {
    const owner = await backend.person()
    const [full, lacking] = [await backend.app(owner), await backend.app(owner)]
    const test = async (app: string, testers: number) => {
      // Every report comes from a new person, because one tester cannot report twice on the same
      // app in a day.
      for (let index = 0; index < testers; index += 1) await backend.submit(await backend.person(), app)
    }
    await test(full, 14)
    const late = await backend.person()
    // With 14 testers the app is full for today. Half of the usual 7 points is 3.5, which is
    // rounded up to 4.
    expect(await backend.call(late, 'app_detail', { p_app: full })).toMatchObject({ full_today: true, next_points: 4 })
    expect(await backend.submit(late, full)).toMatchObject({ points: 4, over_full: true, quota_free: true })
    // A report marked `quota_free` does not move the daily count, while the one for the app that
    // lacks testers does.
    expect(await backend.call(late, 'my_today_progress')).toMatchObject({ done: 0 })
    await backend.submit(late, lacking)
    expect(await backend.call(late, 'my_today_progress')).toMatchObject({ done: 1 })

    // Apps left over from earlier tests would also count as lacking testers. With them completed,
    // the answer depends on this owner's two apps alone.
    await backend.rows(`update apps set status = 'completed' where status = 'active' and owner_id <> $1`, [owner])
    // The late tester has already reported on this app, so 13 more make 14 and no app lacks
    // testers any longer. A further report on the full app then counts towards the quota.
    await test(lacking, 13)
    expect(await backend.submit(await backend.person(), full)).toMatchObject({ over_full: true, quota_free: false })
    // Any one of the 14 reports will do. Declaring it invalid leaves 13 testers, so the app lacks
    // one again and the full app stops counting.
    await backend.rows(`select settle_report(id, 'invalid', 'council') from reports where app_id = $1 limit 1`, [lacking])
    expect(await backend.submit(await backend.person(), full)).toMatchObject({ over_full: true, quota_free: true })
  })
})

describe('repeated pictures', () => {
  test('are found on the same app for 7 days, on others for 3, and never between two testers', async () => {
    const owner = await backend.person({ points: 100_000 })
    const [first, other, third] = [await backend.app(owner), await backend.app(owner), await backend.app(owner)]
    const [tester, somebody] = [await backend.person(), await backend.person()]
    // The number stands for a particular picture: the same number gives the same picture again,
    // while a call without one gives a picture that matches nothing.
    const sent = await backend.submit(tester, first, null, [backend.image(4711)])
    expect(await backend.submit(somebody, first, null, [backend.image(4711)])).toMatchObject({ suspect: false })

    // Exactly three days later the picture is still found on another app. It is the second of two
    // pictures, so the first has no match and the second points to the report it came from.
    await backend.pass(72)
    const repeated = await backend.submit(tester, other, null, [backend.image(), backend.image(4711)])
    expect(repeated).toMatchObject({ suspect: true, status: 'suspect', similarity: 100, points: 7 })
    const [seen] = await backend.call<{ images: Record<string, unknown>[] }[]>(tester, 'my_reports')
    expect(seen?.images.map((image) => image.similar_to_report_id)).toEqual([null, sent.id])
    // The repeated report has to go, as its picture would be a more recent match for the
    // submissions that follow.
    await backend.rows('delete from reports where id = $1', [repeated.id])

    // Four days after the first report, the picture is free to use on another app.
    await backend.pass(24)
    expect(await backend.submit(tester, third, null, [backend.image(4711)])).toMatchObject({ suspect: false })
    // The report on the third app would be three days old at the next step and match under the
    // rule for other apps. Deleting it leaves the seven-day rule for the same app as the only
    // possible cause.
    await backend.rows('delete from reports where tester_id = $1 and id <> $2', [tester, sent.id])
    await backend.pass(72)
    expect(await backend.submit(tester, first, null, [backend.image(4711)])).toMatchObject({ suspect: true })
    await backend.rows('delete from reports where tester_id = $1 and id <> $2', [tester, sent.id])
    // The steps add up to 72 + 24 + 72 = 168 hours for the match above, the last day of the seven.
    // One more day ends it.
    await backend.pass(24)
    expect(await backend.submit(tester, first, null, [backend.image(4711)])).toMatchObject({ suspect: false })
  })

  test('are also found among pictures added later, of which there are at most five', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const [first, second] = [await backend.app(owner), await backend.app(owner)]
    await backend.submit(tester, first, null, [backend.image(99)])
    const sent = await backend.submit(tester, second)
    const add = (images: unknown[], comment: string | null = null) => backend.call(
      tester, 'add_report_images', { p_report: sent.id, p_images: images, p_comment: comment })
    // A comment can be changed without adding pictures. Its outer spaces are trimmed, as the
    // stored "Works well" shows below.
    expect(await add([], ' Works well ')).toMatchObject({ added: 0, comment_changed: true, suspect: false })
    // A null comment leaves the stored one alone. The added picture is compared like those sent
    // with a report, so the match on the first app turns this one suspect.
    expect(await add([backend.image(99)]))
      .toMatchObject({ added: 1, image_count: 2, suspect: true, comment_changed: false })
    // The limit counts pictures added later: one is there already, and five more would make six.
    // The call fails as a whole, so the counts below are unchanged.
    await expect(add(Array.from({ length: 5 }, () => backend.image()))).rejects.toThrow('tối đa 5')
    expect(await backend.call(tester, 'add_images_info', { p_report: sent.id }))
      .toEqual({ image_count: 2, extra_images: 1, max_extra: 5, comment: 'Works well' })
    await expect(backend.call(owner, 'add_images_info', { p_report: sent.id }))
      .rejects.toMatchObject({ hint: 'forbidden' })
  })

  test('are searched among 30,000 stored ones in less than 50 look-ups by key', async () => {
    const [owner, tester] = [await backend.person(), await backend.person()]
    const sent = await backend.submit(tester, await backend.app(owner))
    // Integer division puts 300 consecutive pictures under one invented tester, and the remainder
    // by 7 spreads them over seven days. Two MD5 values side by side fill the 256 bits of a shape.
    // `analyze` gives the planner statistics for the new rows, so the timing reflects a settled
    // table.
    await backend.database.exec(`
      insert into report_images (report_id, tester_id, app_id, day, position, public_id, url, shape, colors)
      select r.id, md5((n / 300)::text)::uuid, r.app_id, r.day - n % 7, n, 'stored', 'https://images.example.org/stored.jpg',
        ('x' || md5(n::text) || md5((-n)::text))::bit(256), decode(repeat(md5(n::text), 12), 'hex')
      from reports r, generate_series(1, 30000) n where r.id = '${sent.id}';
      analyze report_images;`)
    // The tester made from 7 owns the rows 2100 to 2399, a full set of 300 pictures.
    const busiest = (await backend.rows<{ id: string }>(`select md5('7')::uuid::text as id`))[0]?.id
    type Plan = { 'QUERY PLAN': { 'Execution Time': number }[] }
    const timeOf = async (sql: string) => {
      const times: number[] = []
      for (let round = 0; round < 15; round += 1) {
        const plan = await backend.rows<Plan>(`explain (analyze, format json) ${sql}`)
        times.push(plan[0]?.['QUERY PLAN'][0]?.['Execution Time'] ?? Infinity)
      }
      // Index 7 of 15 sorted times is the median, so a few slow rounds on a busy machine do not
      // decide the result.
      return times.sort((a, b) => a - b)[7] ?? Infinity
    }
    // The limit is a multiple of this look-up, measured on the same machine and database, and not
    // a fixed number of milliseconds.
    const byKey = await timeOf(`select * from report_images where id = (select id from report_images limit 1)`)
    const bySearch = await timeOf(`select * from similar_photo('${busiest}', '${sent.id}',
      (select app_id from reports where id = '${sent.id}'), quota_day(), ('x' || repeat('5a', 32))::bit(256), '\\x00')`)
    expect(bySearch).toBeLessThan(50 * byKey)
  })
})

describe('the review', () => {
  const pair = async () => {
    const [owner, tester] = [await backend.person({ first_open_at: 'now' }), await backend.person()]
    return { owner, tester, app: await backend.app(owner) }
  }
  // Without a reason the parameter is left out altogether, so the function falls back on its own
  // default.
  const review = (user: string, id: string, accept: boolean, reason?: string) => backend.call(
    user, 'review_report', { p_report: id, p_accept: accept, ...(reason === undefined ? {} : { p_reason: reason }) })

  test('pays the owner for accepting on the same day and the tester for the first report', async () => {
    // Reviewing would otherwise wait for the owner's daily quota. The next two tests rely on the
    // gate staying off, until the quota test turns it on.
    await backend.set('quota_gate = false')
    const { owner, tester, app } = await pair()
    const sent = await backend.submit(tester, app)
    await expect(review(tester, sent.id, true)).rejects.toMatchObject({ hint: 'forbidden' })
    expect(await review(owner, sent.id, true))
      .toEqual({ status: 'accepted', changed: true, tester_award: 'awarded', owner_bonus: 5 })
    // Accepting twice changes nothing and pays nothing, which keeps the sums at 100 + 5 for the
    // owner and 100 + 7 + 5 for the tester.
    expect(await review(owner, sent.id, true)).toMatchObject({ changed: false, owner_bonus: 0 })
    expect([await backend.points(owner), await backend.points(tester)]).toEqual([105, 112])

    await backend.pass(24)
    const late = await backend.submit(tester, app)
    // After 23 hours the report can still be reviewed, but the bonus for reviewing on the same day
    // is gone. The tester's award for a first report is not given a second time.
    await backend.pass(23)
    expect(await review(owner, late.id, true)).toMatchObject({ tester_award: 'already', owner_bonus: 0 })
  })

  test('takes everything back on a rejection, after which the day can be tried again', async () => {
    const { owner, tester, app } = await pair()
    await backend.rows(`update apps set bonus_active = true, bonus_points = 4, bonus_max_users = 1 where id = $1`, [app])
    const sent = await backend.submit(tester, app)
    // The app's bonus of 4 moves from the owner to the tester: 100 - 4 = 96 and 100 + 7 + 4 = 111.
    // The rejection below has to undo both sides.
    expect([await backend.points(owner), await backend.points(tester)]).toEqual([96, 111])
    // A reason this short is refused, and the report stays open for the proper rejection that
    // follows.
    await expect(review(owner, sent.id, false, 'no')).rejects.toThrow('Lý do')
    expect(await review(owner, sent.id, false, 'Not from this app'))
      .toMatchObject({ status: 'rejected', owner_bonus: 0 })
    expect([await backend.points(owner), await backend.points(tester)]).toEqual([100, 100])
    const listed = await backend.call<{ id: string }[]>(tester, 'today_apps')
    expect(listed.find(({ id }) => id === app)).not.toHaveProperty('tested_today')

    // The rejected row is used again instead of a second one for the same day: the id stays, the
    // streak day is still 1, and the mark of who rejected it is cleared. The single bonus place is
    // not handed out again, hence 7 points.
    expect(await backend.submit(tester, app))
      .toMatchObject({ id: sent.id, resubmitted: true, streak_day: 1, points: 7 })
    expect(await report(sent.id)).toMatchObject({ status: 'pending', rejected_by: null, points_awarded: 7 })
    await backend.pass(24)
    await expect(review(owner, sent.id, false, 'Too late now')).rejects.toThrow('quá hạn')
    // Time alone does not change the stored status. Asking for the owner's list settles what is
    // overdue, and `report` then reads the result from the table.
    await backend.call(owner, 'owner_pending_reports')
    expect(await report(sent.id)).toMatchObject({ status: 'accepted' })
  })

  test('the council overturns a rejection, and sends a duplicate back only on its own day', async () => {
    const { owner, tester, app } = await pair()
    const sent = await backend.submit(tester, app)
    await review(owner, sent.id, false, 'Not from this app')
    await backend.rows(`select settle_report($1, 'accepted', 'council')`, [sent.id])
    expect(await report(sent.id)).toEqual({ status: 'accepted', points_awarded: 7, rejected_by: null })
    // Overturning the rejection restores the 7 points and adds the 5 for a first accepted report.
    expect(await backend.points(tester)).toBe(112)
    await backend.rows(`select settle_report($1, 'invalid', 'council', 'Duplicate')`, [sent.id])
    expect(await report(sent.id)).toMatchObject({ status: 'rejected', rejected_by: 'council', points_awarded: 0 })

    const next = await backend.submit(await backend.person(), app)
    // A day later the same verdict leaves the report as it was, still pending.
    await backend.pass(24)
    await backend.rows(`select settle_report($1, 'invalid', 'council', 'Duplicate')`, [next.id])
    expect(await report(next.id)).toMatchObject({ status: 'pending' })
  })

  test('waits for the quota, as gifts and replies do; reading never does', async () => {
    await backend.set('quota_gate = true, daily_quota = 2')
    const { owner, tester, app } = await pair()
    const sent = await backend.submit(tester, app, 'Nice colours')
    // The detail is compared as text, so the order of its keys and its spacing are part of what is
    // expected.
    const refusal = (action: string) => (
      { hint: 'quota_required', detail: `{"done": 0, "action": "${action}", "required": 2}` })
    await expect(review(owner, sent.id, true)).rejects.toMatchObject(refusal('review'))
    await expect(backend.call(owner, 'reply_report', { p_report: sent.id, p_message: 'Thanks' }))
      .rejects.toMatchObject(refusal('reply'))
    await expect(backend.call(owner, 'gift_points', { p_report: sent.id, p_amount: 5 }))
      .rejects.toMatchObject(refusal('gift'))
    expect(await backend.call(owner, 'owner_pending_reports')).toHaveLength(1)

    // Each report goes to a new app of the tester, which brings the owner to the quota of 2 and
    // opens the three refused actions.
    for (const _ of [1, 2]) await backend.submit(owner, await backend.app(tester))
    expect(await backend.call(owner, 'my_today_progress'))
      .toMatchObject({ quota: 2, done: 2, gate: true, mode: 'pool' })
    await backend.call(owner, 'reply_report', { p_report: sent.id, p_message: ' Thanks ' })
    // The owner has earned points with the two reports by now, so the gift is checked as a
    // difference of 5 and not against a fixed sum.
    const before = await backend.points(owner) ?? 0
    expect(await backend.call(owner, 'gift_points', { p_report: sent.id, p_amount: 5, p_note: '' }))
      .toEqual({ my_points: before - 5 })
    await expect(backend.call(owner, 'gift_points', { p_report: sent.id, p_amount: 1 })).rejects.toThrow('vừa tặng')
    const [seen] = await backend.call<Record<string, unknown>[]>(owner, 'app_reports', { p_app: app, p_limit: 50 })
    // The reply was trimmed and the empty note was stored as null. `can_gift` is false because a
    // gift has just been made, which is also why the second one was refused.
    expect(seen).toMatchObject({
      is_owner: true, can_review: true, can_reject: true, can_gift: false, last_gift_amount: 5,
      replies: [{ message: 'Thanks' }], gifts: [{ amount: 5, note: null }],
    })
    await backend.set('daily_quota = 12')
  })
})

describe('the lists of reports', () => {
  test('show an owner everything page by page, a tester the own ones and a stranger nothing', async () => {
    const [owner, tester, stranger] = [await backend.person(), await backend.person(), await backend.person()]
    const app = await backend.app(owner)
    const ids: string[] = []
    for (const user of [tester, await backend.person(), tester]) {
      // Adding at the front keeps the newest report first, as the lists do. Positions 0 and 2
      // therefore belong to the tester and position 1 to the other person.
      ids.unshift((await backend.submit(user, app)).id)
      // The day in between lets the same tester report on this app again, and gives the reports
      // distinct times to page by.
      await backend.pass(24)
    }
    const list = async (user: string | null, more = {}) =>
      backend.call<{ id: string; created_at: string }[]>(user, 'app_reports', { p_app: app, p_limit: 2, ...more })
    const firstPage = await list(owner)
    expect(firstPage.map(({ id }) => id)).toEqual(ids.slice(0, 2))
    // The time of the last row on one page is the exclusive start of the next, so the third report
    // follows without repeating the second.
    expect((await list(owner, { p_before: firstPage[1]?.created_at })).map(({ id }) => id)).toEqual(ids.slice(2))
    expect((await list(owner, { p_tester: tester })).map(({ id }) => id)).toEqual([ids[0], ids[2]])
    expect((await list(tester)).map(({ id }) => id)).toEqual([ids[0], ids[2]])
    // Somebody without a report here gets an empty list, signed in or not, and no error.
    expect([await list(stranger), await list(null)]).toEqual([[], []])
  })
})
