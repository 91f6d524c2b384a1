// @vitest-environment node
import { beforeAll, describe, expect, it } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

type Answer = Record<string, unknown>
type Submission = Answer & { id: string }
/**
 * Types the few fields that the tests walk through. Everything else stays unknown, which is why a
 * date needs String() before Date.parse.
 */
type Mission = Answer & { id: string; reports: Submission[]; members: Answer[] }

/**
 * One database serves the whole file, so time passed and settings changed in one test are still
 * there in the next. A test that changes a setting therefore has to put it back.
 */
let db: Awaited<ReturnType<typeof openTestDatabase>>
let others: string
beforeAll(async () => {
  db = await openTestDatabase()
  // The baseline that the tests rely on: with these at zero or false, an owner needs no reports
  // for a slot and no mission pauses for inactivity. Tests about those rules switch them on for
  // themselves.
  await db.set('perk_reports_per_slot = 0, inactive_pause_hours = 0, quota_gate = false')
  // An app of somebody unrelated, to hang the testers' past reports on. They must not belong to
  // the app whose mission is being tested.
  others = await db.app(await db.person())
}, 60_000)

/** Has tested enough to see missions, and lately enough to join. */
async function tester(changes: Answer = {}) {
  const id = await db.person(changes)
  // Twelve accepted reports, one a day from today (n = 0) back to eleven days ago (n = 11). Twelve
  // is also the number that the refusal for few_reports carries, so one row less could close
  // joining to the testers here.
  await db.rows(`insert into reports (app_id, tester_id, day, status, created_at)
    select $1, $2, quota_day() - n, 'accepted', app_time() - make_interval(days => n) from generate_series(0, 11) n`, [others, id])
  await db.rows('update profiles set last_seen_at = app_time() where id = $1', [id])
  return id
}

/**
 * A valid daily mission that tests change one value at a time. It locks 2 x 20 = 40 points, and
 * being instant it costs a fee of 344, where the same mission opened later costs 94.
 */
const wishes = {
  p_kind: 'daily', p_title: 'Test the search', p_description: null, p_max_participants: 2, p_days: 3, p_reward: 20, p_min_screens: 1,
  p_min_words: 3, p_instant: true, p_streak_days: null, p_rating_block_repeat: false,
}
/**
 * Spread over the wishes above, so the reward stays 20 and the length three days. Five places lock
 * 100 points; a losing vote costs 10 and a draw pays 5.
 */
const vote = {
  p_kind: 'ab', p_max_participants: 5, p_reward_lose: -10, p_reward_draw: 5, p_image_a: 'https://a.example/a.jpg', p_image_b: 'https://a.example/b.jpg',
}

/**
 * Makes a new owner and a new app for each mission, so that ledger sums and duplicate checks of
 * one test don't mix with another's. The changes come last and win over the defaults.
 */
async function missionWith(changes: Answer = {}) {
  const owner = await db.person({ points: 50_000 })
  const app = await db.app(owner)
  const mission = await db.call<Mission>(owner, 'create_mission', { p_app: app, ...wishes, ...changes })
  return { owner, app, id: mission.id, mission }
}

/**
 * What comes back depends on who asks: an owner sees points and all reports, a stranger sees
 * neither. The tests choose the user for that reason.
 */
const detail = (user: string, id: string) => db.call<Mission>(user, 'mission_detail', { p_mission: id })
const join = (user: string, id: string) => db.call<Mission>(user, 'join_mission', { p_mission: id })
const picture = { url: 'https://a.example/1.jpg', path: 'a/1.jpg' }
/**
 * The pictures go as JSON text, not as an array, which lets the tests for bad input send malformed
 * values through the same helper.
 */
const submit = (user: string, id: string, changes: Answer = {}) =>
  db.call(user, 'submit_mission_report', { p_mission: id, p_comment: 'It works well', p_images: JSON.stringify([picture]), ...changes })
/**
 * A rejection gets a default reason, and accepting sends null. The explicit parameter is there for
 * a test that wants another one.
 */
const review = (user: string, id: string, accept: boolean, reason: string | null = accept ? null : 'Too dark') =>
  db.call(user, 'review_mission_report', { p_id: id, p_accept: accept, p_reason: reason })
/**
 * Relies on reports coming newest first. The cast hides an empty list: without a report this gives
 * undefined, and reading its id throws.
 */
const latest = async (user: string, id: string) => (await detail(user, id)).reports[0] as Submission
/** What a mission left each of them with. */
const gains = (id: string, ...users: string[]) => Promise.all(users.map(async (user) =>
  (await db.rows<{ sum: number }>('select coalesce(sum(delta), 0)::int as sum from point_ledger where ref_id = $1 and user_id = $2', [id, user]))[0]?.sum))
/** What a mission moved, by reason. */
const ledger = async (id: string, user: string) => (await db.rows<{ line: string }>(
  `select reason || ' ' || delta as line from point_ledger where ref_id = $1 and user_id = $2 order by id`, [id, user])).map(({ line }) => line)

it('runs its course: opened by lot, rejected, corrected, accepted by time, and the rest refunded', async () => {
  const { owner, id, mission } = await missionWith({ p_instant: false })
  // The two take different ways: the first sends work and gets paid, the second joins, stays
  // silent and forfeits the deposit. Together they also fill both places.
  const [member, idle] = [await tester(), await tester()]
  // 2 x 20 locked; 10 % and 20 + 30 + 40 for three days.
  expect(mission).toMatchObject({ status: 'scheduled', escrow_points: 40, fee_points: 94, is_owner: true })
  expect(mission).not.toHaveProperty('ends_at')
  // 40 locked and 94 as the fee leave at once, when the mission is created and not when it opens:
  // 50,000 - 134 = 49,866.
  expect(await db.points(owner)).toBe(50_000 - 134)
  // Until it opens, nobody but the owner may learn of the mission, neither from the list nor by
  // its id. Its end isn't told to the owner either.
  expect(await db.call(member, 'open_missions')).toEqual([])
  await expect(detail(member, id)).rejects.toThrow('Không tìm thấy')

  await db.pass(24)
  // No call opened the mission in between. Reading the list is enough to bring what was due up to
  // date, and the notification below is sent exactly once.
  expect(await db.call(member, 'open_missions')).toMatchObject([{ id, status: 'open' }])
  expect(await db.rows(`select kind from notifications where user_id = $1`, [member])).toEqual([{ kind: 'mission_open' }])
  expect(await join(member, id)).toMatchObject({ is_member: true, can_submit: true, members_count: 1 })
  await join(idle, id)
  // With both places taken the status changes from open to running, which is why the second tester
  // has to join first.
  expect(await detail(owner, id)).toMatchObject({ status: 'running' })
  await submit(member, id)
  await review(owner, (await latest(owner, id)).id, false)
  // After a rejection the tester has two ways on, a corrected submission or a dispute. Taking the
  // first gives up the second, as the two false values below show.
  expect(await detail(member, id)).toMatchObject({ my_rejected: { reason: 'Too dark' }, can_submit: true, reports: [{ can_dispute: true }] })
  await submit(member, id, { p_comment: 'Brighter pictures now' })
  expect((await detail(member, id)).reports.map(({ can_dispute }) => can_dispute)).toEqual([false, false])
  // Neither a rejection nor a new submission moves points. Up to here the deposit of 20 is all
  // that has left the account.
  expect(await gains(id, member)).toEqual([-20])

  await db.pass(24)
  expect(await latest(member, id)).toMatchObject({ status: 'accepted', auto_accepted: true, points_awarded: 20 })
  // The deposit comes back as an entry of its own, apart from the reward, so the tester ends 20
  // above the start and not 40.
  expect(await ledger(id, member)).toEqual(['mission_escrow -20', 'mission_refund 20', 'mission_reward 20'])
  await db.pass(72)
  expect(await detail(owner, id)).toMatchObject({ status: 'finished', paid_points: 20, refunded_points: 20 })
  // Of the 40 locked, 20 went to the accepted tester and 20 came back for the place of the silent
  // one. The fee of 94 stays spent.
  expect(await ledger(id, owner)).toEqual(['mission_escrow -40', 'mission_fee -94', 'mission_refund 20'])
  // Whoever joined and sent nothing has lost the deposit.
  expect(await gains(id, idle)).toEqual([-20])
})

it('keeps a run of days through a pause and breaks it for a missed day', async () => {
  await db.app(await db.person())
  await db.set('inactive_pause_hours = 20')
  // Three places at 60 lock 180 points, and each tester puts down 60 as well. One day is the time
  // for joining here, not the length of the run.
  const { owner, id } = await missionWith({ p_kind: 'streak', p_streak_days: 3, p_reward: 60, p_max_participants: 3, p_days: 1 })
  const [steady, careless, late] = [await tester(), await tester(), await tester()]
  await join(steady, id)
  await join(careless, id)
  await submit(steady, id)
  expect(await detail(steady, id)).toMatchObject({ can_submit: false, my_today: true, my_reports_done: 1, my_max_reports: 3 })

  // Paused on the first day, resumed three days later.
  await db.pass(21)
  // The limit of 20 hours has passed, so the mission pauses by itself. The owner must first test
  // an app of somebody else before it can be resumed.
  expect(await detail(owner, id)).toMatchObject({ status: 'paused', resume_block: 'report_required_to_reopen' })
  await expect(submit(steady, id)).rejects.toMatchObject({ hint: 'mission_paused' })
  await expect(db.call(owner, 'resume_mission', { p_mission: id })).rejects.toMatchObject({ hint: 'report_required_to_reopen' })
  // Now 72 hours have passed since the start. The pause counts from hour 20, when the limit was
  // reached, and not from hour 21, when it was noticed. It has lasted 52 hours, and the deadline
  // for joining moves from hour 24 to hour 76.
  await db.pass(51)
  await db.submit(owner, await db.app(await db.person()))
  // Switched off before resuming, since the days that follow would otherwise pause the mission
  // again.
  await db.set('inactive_pause_hours = 0')
  const resumed = await db.call(owner, 'resume_mission', { p_mission: id })
  expect(resumed).toMatchObject({ status: 'open' })
  // One day to join, of which the pause took nothing.
  expect((Date.parse(String(resumed.join_until)) - Date.parse(String(resumed.created_at))) / 3_600_000).toBeCloseTo(24 + 52, 2)
  // Hour 72 is still before the moved deadline at hour 76, so a third tester gets in.
  await join(late, id)

  await submit(steady, id)
  await submit(late, id)
  await db.pass(24)
  await submit(steady, id)
  // The days of the pause don't count as missed. The submissions of the first and second day have
  // been accepted by time, and the third still waits.
  expect(await detail(steady, id)).toMatchObject({ my_failed: false, my_reports_done: 2, my_pending: 1, can_submit: false })
  await submit(late, id)
  await db.pass(24)
  // This tester joined before the pause and has sent nothing since, so the run is broken and can't
  // be taken up again.
  expect(await detail(careless, id)).toMatchObject({ my_failed: true, can_submit: false })
  await submit(late, id)
  const reports = (await detail(owner, id)).reports
  expect(reports.filter(({ status }) => status === 'pending')).toHaveLength(1) // the other was accepted by time
  // Rejects the last day of the late tester's run. The fallback to an empty id is there for the
  // type; the length was checked just above.
  await review(owner, reports.find(({ status }) => status === 'pending')?.id ?? '', false)
  expect(await detail(late, id)).toMatchObject({ can_submit: false, reports: [{ can_dispute: true }, {}, {}] })

  // All places are taken and nobody has anything left to do.
  expect(await detail(owner, id)).toMatchObject({ status: 'finished', paid_points: 60, refunded_points: 60 })
  await db.pass(24)
  // After 24 hours without a dispute the late tester's reward goes back too: 60 + 60 = 120
  // refunded, and 60 + 120 accounts for all 180.
  expect(await detail(owner, id)).toMatchObject({ refunded_points: 120 })
  expect(await gains(id, steady, careless, late)).toEqual([60, -60, -60])
})

it('goes by the real days in a run, whatever day the debug mode forces', async () => {
  const { id } = await missionWith({ p_kind: 'streak', p_streak_days: 2, p_reward: 40, p_days: 1 })
  const member = await tester()
  // With the forced date, both submissions below would fall on the same day, and the second one
  // would be refused if runs were counted by it.
  await db.set(`debug = true, fake_today = '2020-01-01'`)
  await join(member, id)
  await submit(member, id)
  await db.pass(24)
  await submit(member, id)
  expect(await detail(member, id)).toMatchObject({ my_failed: false, my_reports_done: 1, my_pending: 1 })
  // Both values go back, or the tests after this one would run on the forced date.
  await db.set(`debug = false, fake_today = '-'`)
})

it('waits for the end of a run of days as long as places are free', async () => {
  const { owner, id } = await missionWith({ p_kind: 'streak', p_streak_days: 2, p_reward: 40, p_days: 1 })
  // Elapsed are 25, 48 and then 96 hours. Joining closes at hour 24, but someone who joined at the
  // last moment would still have a run of two days ahead, so the mission may not finish early.
  for (const [hours, status] of [[25, 'open'], [23, 'open'], [48, 'finished']] as const) {
    await db.pass(hours)
    expect(await detail(owner, id)).toMatchObject({ status })
  }
})

it('pays voters by the result, out of what the owner locked', async () => {
  const { owner, id } = await missionWith(vote)
  const voters = [await tester(), await tester(), await tester(), await tester(), await tester()]
  // The first two vote a, the next two b, and the fifth joins without voting. The third changes to
  // a afterwards, which makes it three against one.
  for (const [index, voter] of voters.entries()) {
    await join(voter, id)
    if (index < 4) await submit(voter, id, { p_choice: index < 2 ? 'a' : 'b', p_comment: null, p_images: '[]' })
  }
  await submit(voters[2] ?? '', id, { p_choice: 'a', p_images: '[]' }) // changes the mind
  const seen = await detail(voters[0] ?? '', id)
  expect(seen).toMatchObject({ my_choice: 'a', reports: [{ choice: 'a' }] })
  // While voting goes on, a voter sees the own choice but no count, so that the standing can't
  // sway anyone.
  expect(seen).not.toHaveProperty('ab_votes_a')
  // The three days of the mission. Votes are paid when it ends, not when they are sent, because
  // the amount depends on the result.
  await db.pass(72)
  expect(await detail(voters[0] ?? '', id)).toMatchObject({ ab_winner: 'a', ab_votes_a: 3, ab_votes_b: 1, reports: [{ settled: true, points_awarded: 20 }] })
  // Three winners gain 20 each, the loser pays 10, and the one who never voted loses the whole
  // deposit of 20.
  expect(await gains(id, ...voters)).toEqual([20, 20, 20, -10, -20])
  expect(await ledger(id, voters[3] ?? '')).toEqual(['mission_escrow -20', 'mission_refund 20', 'mission_ab_penalty -10'])
  // From the 100 locked, the three winners took 60. The places of the loser and of the silent
  // voter come back to the owner as 40.
  expect(await ledger(id, owner)).toEqual(['mission_escrow -100', 'mission_fee -410', 'mission_refund 40'])
})

describe('a dispute', () => {
  /** One submission, rejected and taken to the council. */
  async function disputed(changes: Answer = {}) {
    const { owner, id } = await missionWith(changes)
    const member = await tester()
    await join(member, id)
    // A rating needs stars and a vote needs a side; any other kind falls through to null. With no
    // changes given, the lookup uses the text undefined as its key and finds nothing either.
    await submit(member, id, { p_choice: { rating: '2', ab: 'b' }[String(changes.p_kind)] ?? null })
    const { id: report } = await latest(owner, id)
    await review(owner, report, false)
    const dispute = () => db.call(member, 'dispute_mission_report', { p_id: report, p_reason: 'I did all of it' })
    const opened = await dispute()
    expect(opened).toEqual({ case_id: expect.any(String) })
    // A repeated dispute has to give the same case and no second one, because the first answer may
    // have been lost on its way.
    expect(await dispute()).toEqual(opened)
    return { owner, id, member, report }
  }
  // Puts a verdict straight into the database, without any judge voting. The last argument marks
  // the verdict of an appeal, which may replace an earlier one.
  const settle = (report: string, verdict: string, final = false) => db.rows('select settle_mission_dispute($1, $2, $3)', [report, verdict, final])

  it('that the tester wins pays the reward, and an appeal can turn it round', async () => {
    const { owner, id, member, report } = await disputed({ p_kind: 'rating' })
    expect(await detail(member, id)).toMatchObject({ my_rejected: { dispute_open: true }, can_submit: false })
    await settle(report, 'tester')
    // The same verdict a second time must change nothing. The sum stays at 20: the deposit back
    // and one reward.
    await settle(report, 'tester')
    expect(await gains(id, member)).toEqual([20])
    expect(await db.rows('select play_stars from profiles where id = $1', [member])).toEqual([{ play_stars: 1 }])
    await db.pass(72)
    expect(await detail(owner, id)).toMatchObject({ status: 'finished' })
    // 40 locked, 344 fee and 10 for the lost dispute, less the 20 that came back for the place
    // nobody took.
    expect(await gains(id, owner)).toEqual([-40 - 344 - 10 + 20])

    await db.rows('update profiles set points = 25 where id = $1', [member]) // has spent some of it
    // The appeal goes the other way, so the reward and the star are taken back. A balance of 25
    // doesn't cover it, and the account stops at zero instead of going negative.
    await settle(report, 'owner', true)
    expect(await latest(member, id)).toMatchObject({ status: 'rejected', points_awarded: 0, can_dispute: false })
    expect(await db.rows('select points, play_stars from profiles where id = $1', [member])).toEqual([{ points: 0, play_stars: 0 }])
    // The reward taken back makes the refund 20 + 20 = 40. The owner's 10 from the first verdict
    // stays in the sum.
    expect(await gains(id, owner)).toEqual([-40 - 344 - 10 + 40])
  })

  it('that the owner wins costs the tester, and keeps the reward there until nobody can appeal', async () => {
    const { owner, id, member, report } = await disputed({ p_days: 1 })
    await settle(report, 'owner')
    await db.pass(24)
    // The mission is over, but only the free place is refunded. The other 20 wait, since an appeal
    // could still award them to the tester.
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', refunded_points: 20 })
    // The verdict above was set without a council, so the test sets the time for which the reward
    // is held. It must last through hour 71 and end with hour 72.
    await db.rows(`select hold_mission_reward($1, app_time() + interval '72 hours')`, [report])
    await db.pass(71)
    expect(await detail(owner, id)).toMatchObject({ refunded_points: 20 })
    await db.pass(1)
    expect(await detail(owner, id)).toMatchObject({ refunded_points: 40 })
    // The deposit of 20 and 10 more for losing the dispute.
    expect(await gains(id, member)).toEqual([-30])
  })

  it('that a voter wins after the end is paid by the result, also when no other vote was counted', async () => {
    const { owner, id, member, report } = await disputed({ ...vote, p_days: 1 })
    await db.pass(24)
    // The only vote is in dispute and isn't counted yet. Of the 100 locked, 80 go back and 20 stay
    // for that one voter.
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', ab_votes_a: 0, refunded_points: 80 })
    await settle(report, 'tester')
    // The late verdict adds the vote to a result that was already out, so b wins by one to nothing
    // and the held 20 are paid.
    expect(await detail(owner, id)).toMatchObject({ ab_winner: 'b', ab_votes_b: 1, paid_points: 20 })
    expect(await gains(id, member)).toEqual([20])
  })

  /** The council's first judge is for the tester, all others for the owner. */
  async function lost(changes: Answer = {}) {
    const world = await disputed(changes)
    const [{ id: dispute } = { id: '' }] = await db.rows<{ id: string }>('select id from council_cases where subject_id = $1', [world.report])
    const council: string[] = []
    while (council.length < 7) council.push(await db.person())
    // A true p_duplicate is a vote for the owner here, false one for the tester. Index 0 is the
    // lone dissenter, and the six others decide the case.
    for (const [index, judge] of council.entries()) await db.call(judge, 'cast_council_vote', { p_case: dispute, p_duplicate: index > 0 })
    return { ...world, dispute, council }
  }

  it('moves every stake to the point, and an appeal turns it round', async () => {
    const { owner, id, member, dispute, council } = await lost()
    const points = () => Promise.all(council.slice(0, 2).map((judge) => db.points(judge)))
    // Judges start at 100. The first was outvoted and lost 12, the second was with the majority
    // and won 12.
    expect(await points()).toEqual([88, 112])
    // The tester is down the deposit and the stake of 10, while the owner, having won, pays
    // nothing beyond the locked points and the fee.
    expect(await gains(id, member, owner)).toEqual([-20 - 10, -40 - 344])
    expect(await db.call(member, 'supreme_appeal_info', { p_case: dispute })).toMatchObject({ role: 'plaintiff', deposit: 20, can_file: true })
    // Taken after the lost verdict and before the appeal's deposit is paid, so the difference
    // further down covers the appeal as a whole.
    const before = await db.points(member) ?? 0
    const appeal = await db.call(member, 'supreme_file', { p_case: dispute, p_reason: 'Look again' })
    const jury: string[] = []
    while (jury.length < 9) jury.push(await db.person({ rules_accepted_at: '2029-01-01' }))
    // All nine vote for the tester, against the council. Each of them earns 24, from 100 to 124.
    for (const judge of jury) await db.call(judge, 'supreme_vote', { p_id: appeal.id, p_duplicate: false })
    expect(await db.points(jury[0] ?? '')).toBe(124)
    // The winners give back 12 and pay 24.
    expect(await points()).toEqual([100, 76])
    // The stake once more, the reward, and the mission's deposit.
    expect((await db.points(member) ?? 0) - before).toBe(20 + 20 + 20)
    expect(await gains(id, owner)).toEqual([-40 - 344 - 10])
    // The appeal shows each person their own change from it, not their balance. For the first
    // judge that is 88 to 100, or 12; for the second 112 to 76, or -36.
    for (const [user, my_points] of [[member, 60], [owner, -10], [council[0], 12], [council[1], -36], [jury[0], 24]] as const) {
      expect(await db.call(user ?? '', 'supreme_case', { p_id: appeal.id })).toMatchObject({ my_points })
    }
  })

  it('shows the council what was asked for, what was sent, and why the tester defends it', async () => {
    // Opens a new dispute for every kind of mission and reads its case as the tester sees it.
    const evidence = async (changes: Answer) => {
      const { member, report } = await disputed(changes)
      const [{ id } = {}] = await db.rows('select id from council_cases where subject_id = $1', [report])
      return db.call(member, 'council_case', { p_case: id })
    }
    // The submission and the reason for the dispute come as one comment, separated by a blank
    // line. Requirements for pictures are shown for a daily mission, but left out for a rating or
    // a vote.
    expect(await evidence({})).toMatchObject({
      mission_reward: 20, mission_min_screens: 1, mission_min_words: 3, mission_entries: [{ comment: 'It works well\n\nI did all of it' }] })
    for (const kind of [{ p_kind: 'rating' }, vote]) expect(await evidence(kind)).not.toHaveProperty('mission_min_screens')
  })

  it.each([
    ['accepted', ['accepted', 'logged']], ['pending', ['logged', 'accepted']],
    ['rejected', ['logged', 'accepted']], ['disputed', ['rejected', 'accepted']],
  ])('won on appeal counts once, when the next attempt is %s', async (status, after) => {
    const { owner, id, member, report } = await disputed()
    await settle(report, 'owner')
    // Losing the dispute doesn't end the tester's part: the day may be tried again, and this
    // second attempt is what the four cases vary.
    await submit(member, id)
    const { id: next } = await latest(owner, id)
    // A pending attempt is left alone, an accepted one is accepted, and both others are rejected;
    // the next line then takes the disputed one to the council.
    if (status !== 'pending') await review(owner, next, status === 'accepted')
    if (status === 'disputed') await db.call(member, 'dispute_mission_report', { p_id: next, p_reason: 'I did it again' })
    await settle(report, 'tester', true)
    const seen = await detail(member, id)
    // Two pieces of work could now count for one day. Whichever case it is, one is counted and
    // nothing is left waiting, so the tester can't be paid twice.
    expect(seen).toMatchObject({ my_reports_done: 1, my_pending: 0, can_submit: false, members: [{ reports_done: 1 }] })
    expect(seen).not.toHaveProperty('my_rejected')
    // Newest first. An attempt accepted earlier keeps its place and the work won on appeal is
    // merely logged; otherwise the appeal's work is accepted and the later attempt gives way.
    expect(seen.reports.map((work) => work.status)).toEqual(after)
    expect(seen.reports.filter((work) => work.can_dispute)).toEqual([])
    expect(await detail(owner, id)).toMatchObject({ paid_points: 20, pending_reviews: 0 })
    await expect(submit(member, id)).rejects.toThrow('chưa nộp được')
  })

  it('won on appeal counts after all, when the attempt that was accepted meanwhile is lost', async () => {
    const { owner, id, member, report } = await disputed()
    await settle(report, 'owner')
    await submit(member, id)
    const { id: next } = await latest(owner, id)
    await review(owner, next, false)
    await db.call(member, 'dispute_mission_report', { p_id: next, p_reason: 'I did it again' })
    await settle(next, 'tester')
    // The second attempt is already paid at this point, so this win brings no second reward. It
    // comes into effect when the next line takes the second attempt away.
    await settle(report, 'tester', true)
    await settle(next, 'owner', true)
    expect((await detail(member, id)).reports.map((work) => work.status)).toEqual(['rejected', 'accepted'])
    // Still 20 and not 40: the reward passed from the second attempt to the first.
    expect(await detail(owner, id)).toMatchObject({ paid_points: 20 })
    // The reward, less two lost disputes.
    expect(await gains(id, member)).toEqual([0])
  })

  it('won on appeal is accepted as of the end of the appeal’s time, however late that is found out', async () => {
    const { owner, id, member, dispute } = await lost({ p_days: 1 })
    const appeal = await db.call(member, 'supreme_file', { p_case: dispute, p_reason: 'Look again' })
    await db.call(await db.person({ rules_accepted_at: '2029-01-01' }), 'supreme_vote', { p_id: appeal.id, p_duplicate: false })
    // Long enough for the appeal's time to run out with a single vote in. Nothing is called
    // meanwhile, so the next read has to settle it all.
    await db.pass(24 * 5)
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', paid_points: 20, refunded_points: 20 })
    // Compares the stored times with each other: the review must carry the closing time of the
    // appeal, and the mission its planned end, not the moment of the late read.
    expect(await db.rows(`select r.reviewed_at = s.closes_at and m.finished_at = m.ends_at as punctual from supreme_cases s
      join mission_reports r on r.case_id = s.case_id join missions m on m.id = r.mission_id where s.id = $1`, [appeal.id])).toEqual([{ punctual: true }])
    // What the mission did meanwhile is no gain of the appeal's.
    expect(await db.call(owner, 'supreme_case', { p_id: appeal.id })).toMatchObject({ outcome: 'overturned', my_points: -10 })
  })

  it('doesn’t keep the reward for an appeal whose appellant has left', async () => {
    const { owner, id, dispute, council } = await lost({ p_days: 1 })
    // The appellant is the outvoted judge. It takes no party to the dispute to file an appeal, and
    // so none to withdraw from it.
    await db.call(council[0] ?? '', 'supreme_file', { p_case: dispute, p_reason: 'Look again' })
    await db.pass(24 * 2)
    await db.call(council[0] ?? '', 'delete_my_account')
    await db.pass(1)
    // With the appellant gone the held 20 are released, though the appeal was never voted on.
    // Together with the free place that makes 40.
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', refunded_points: 40 })
  })

  it('that a voter wins after an uncounted end leaves the vote a record: no result will come', async () => {
    const { id, member, report } = await disputed(vote)
    await db.call(await db.person({ is_admin: true }), 'admin_end_mission', { p_mission: id })
    await settle(report, 'tester')
    expect(await detail(member, id)).toMatchObject({ status: 'finished', reports: [{ status: 'logged' }] })
    // The deposit is returned and nothing is paid: the mission was ended without counting, so
    // there is no winning side to pay by.
    expect(await gains(id, member)).toEqual([0])
  })

  it('without a verdict is a tie: nobody pays, and the deposit comes back once the mission is over', async () => {
    const { owner, id, member } = await disputed({ p_days: 1 })
    // A week without a single vote lets the council's time run out. The reward goes back to the
    // owner, and neither side loses the 10 a verdict would cost.
    await db.pass(24 * 7)
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', refunded_points: 40 })
    expect(await gains(id, member)).toEqual([0])
  })

  /** Two judges have voted and the council's day is over, but nobody has called since then. */
  async function overdue(changes: Answer, forOwner: boolean) {
    // The case takes its closing time from this setting when it is opened. Setting it back to 7
    // right afterwards leaves this one case at one day.
    await db.set('council_mission_days = 1')
    const world = await disputed(changes)
    await db.set('council_mission_days = 7')
    const [{ id: dispute } = {}] = await db.rows('select id from council_cases where subject_id = $1', [world.report])
    for (const judge of [await db.person(), await db.person()]) {
      // Two votes on the same side aren't enough to close the case at once. It stays open until
      // its day is over and somebody calls.
      await db.call(judge, 'cast_council_vote', { p_case: dispute, p_duplicate: forOwner })
    }
    return { ...world, dispute }
  }

  it.each([
    ['reads the mission', (user: string, id: string) => detail(user, id)],
    ['locks it at once', (user: string, _: string, report: string) => db.call(user, 'dispute_mission_report', { p_id: report })],
  ])('is decided before the votes are counted that were due later, when the next call %s', async (_, next) => {
    // The case was due after one day and the mission after two, but both are found out on day
    // five. They must be settled in that order.
    const { owner, id, member, report } = await overdue({ ...vote, p_days: 2 }, false)
    const rival = await tester()
    await join(rival, id)
    await submit(rival, id, { p_choice: 'a' })
    await db.pass(24 * 5)
    await next(member, id, report)
    // With the disputed b counted first it is one against one, a draw that pays 5 each. Counting
    // the votes before the verdict would leave a as the winner by one to nothing.
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', ab_winner: 'draw', ab_votes_a: 1, ab_votes_b: 1 })
    expect(await gains(id, member, rival)).toEqual([5, 5])
  })

  it.each([
    [false, 'm.finished_at = c.closed_at and r.reviewed_at = c.closed_at'],
    [true, `r.open_until = c.closed_at + interval '72 hours' and m.finished_at = m.ends_at`],
  ])('is decided as of the end of its time, however late that is found out (for the owner: %s)', async (forOwner, punctual) => {
    // The case closes after one day and the mission would run for two. If the tester wins, both
    // places are paid and the mission finishes with the case; if the owner wins, it runs to its
    // planned end.
    const { owner, id, dispute } = await overdue({ p_days: 2 }, forOwner)
    const rival = await tester()
    await join(rival, id)
    await submit(rival, id)
    await review(owner, (await latest(rival, id)).id, true)
    await db.pass(24 * 3)
    await detail(owner, id)
    // The condition from the table is put into the query, so that the times are compared in the
    // database at full precision.
    expect(await db.rows(`select c.closed_at = c.closes_at and ${punctual} as punctual from council_cases c
      join mission_reports r on r.id = c.subject_id join missions m on m.id = r.mission_id where c.id = $1`, [dispute])).toEqual([{ punctual: true }])
  })
})

describe('the end before its time', () => {
  it('gives an owner everything back while nobody has seen the mission, later not the fee', async () => {
    const [hidden, seen] = [await missionWith({ p_instant: false }), await missionWith()]
    // The first mission is cancelled twice on purpose: the repeated call must neither fail nor
    // refund again.
    for (const { owner, id } of [hidden, seen, hidden]) await db.call(owner, 'cancel_mission', { p_mission: id })
    expect(await gains(hidden.id, hidden.owner)).toEqual([0])
    // This one was open to testers at once, so the locked 40 came back but the fee of 344 did not.
    expect(await gains(seen.id, seen.owner)).toEqual([-344])
    await db.call(hidden.owner, 'set_mission_keep', { p_mission: hidden.id, p_on: true })
    // After 49 hours a cancelled mission is gone from the owner's list unless it was marked to be
    // kept. Hiding it overrides the mark.
    await db.pass(49)
    expect(await db.call(hidden.owner, 'my_missions')).toMatchObject([{ status: 'cancelled', my_kept: true }])
    expect(await db.call(seen.owner, 'my_missions')).toEqual([])
    await db.call(hidden.owner, 'hide_mission', { p_mission: hidden.id })
    expect(await db.call(hidden.owner, 'my_missions')).toEqual([])
  })

  it('by an administrator returns deposits, but keeps the reward for work that waits', async () => {
    const [admin, sent, idle] = [await db.person({ is_admin: true }), await tester(), await tester()]
    const { owner, id } = await missionWith()
    for (const member of [sent, idle]) await join(member, id)
    await submit(sent, id)
    await expect(db.call(owner, 'admin_end_mission', { p_mission: id })).rejects.toThrow('forbidden')
    await expect(db.call(owner, 'cancel_mission', { p_mission: id })).rejects.toThrow('chưa ai tham gia')
    // The administrator may end the mission but isn't shown the work that was sent in.
    expect(await detail(admin, id)).toMatchObject({ can_admin_end: true, reports: [] })
    await db.call(admin, 'admin_end_mission', { p_mission: id })
    expect(await gains(id, sent, idle)).toEqual([0, 0])
    // The place of the silent tester is refunded, the other 20 wait for the review of the work
    // already sent.
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', refunded_points: 20 })
    // Its answer got lost; but nobody can send something else any more.
    await submit(sent, id, { p_comment: 'Quite another note' })
    await db.pass(1)
    await expect(submit(sent, id)).rejects.toThrow('chưa nộp được')
    expect(await latest(owner, id)).toMatchObject({ comment: 'It works well' })
    await review(owner, (await latest(owner, id)).id, true)
    // The late review still pays out the held reward, so the owner ends with the fee and one
    // reward spent, and nobody lost a deposit.
    expect(await gains(id, sent, idle, owner)).toEqual([20, 0, -344 - 20])
  })

  it('leaves a vote without a result', async () => {
    const [admin, voter] = [await db.person({ is_admin: true }), await tester()]
    const { owner, id } = await missionWith(vote)
    await join(voter, id)
    await submit(voter, id, { p_choice: 'a' })
    await db.call(admin, 'admin_end_mission', { p_mission: id })
    const seen = await detail(voter, id)
    expect(seen).toMatchObject({ status: 'finished', reports: [{ status: 'logged' }] })
    for (const key of ['ab_votes_a', 'ab_winner']) expect(seen).not.toHaveProperty(key)
    // The owner gets all of the locked 100 back and is left with the fee of 410. The voter has the
    // deposit back and no reward.
    expect(await gains(id, voter, owner)).toEqual([0, -410])
  })

  it('neither frees the place nor the reward of a tester who was paid and has left', async () => {
    const { owner, id } = await missionWith({ p_max_participants: 2 })
    const [paid, second, late] = [await tester(), await tester(), await tester()]
    await join(paid, id)
    await submit(paid, id)
    await review(owner, (await latest(owner, id)).id, true)
    await db.call(paid, 'delete_my_account')
    // The paid tester's account is gone, but the mission still counts as joined, so the owner
    // can't cancel it and reclaim the points.
    await expect(db.call(owner, 'cancel_mission', { p_mission: id })).rejects.toThrow('chưa ai tham gia')
    await join(second, id)
    // Two places, one of them held by the deleted account: the third tester finds the mission
    // full.
    expect(await detail(late, id)).toMatchObject({ members_count: 2, join_block: 'full' })
    await submit(second, id)
    await review(owner, (await latest(owner, id)).id, true)
    expect(await detail(owner, id)).toMatchObject({ status: 'finished', paid_points: 40, refunded_points: 0 })
  })

  it('by a deleted account pays what others still have in its missions', async () => {
    const { owner, id } = await missionWith({ p_max_participants: 3 })
    const [sent, rejected, idle] = [await tester(), await tester(), await tester()]
    for (const member of [sent, rejected, idle]) await join(member, id)
    await submit(rejected, id)
    await review(owner, (await latest(owner, id)).id, false)
    await submit(sent, id)
    await db.call(owner, 'delete_my_account')
    // With the owner gone nobody can review, so waiting work is paid. The rejected and the silent
    // tester get their deposits back.
    expect(await gains(id, sent, rejected, idle)).toEqual([20, 0, 0])
  })

  it('by an owner who stays away returns every deposit after a week', async () => {
    await db.app(await db.person())
    await db.set('inactive_pause_hours = 48')
    const { owner, id } = await missionWith({ p_days: 14 })
    const member = await tester()
    await join(member, id)
    // Nobody called for ten days: it was paused after two, and ended a week later.
    await db.pass(24 * 10)
    const ended = await detail(owner, id)
    // Read first, restored next, and compared last, so that a failed expectation doesn't leave the
    // pause switched on for the tests that follow.
    await db.set('inactive_pause_hours = 0')
    expect(ended).toMatchObject({ status: 'finished', refunded_points: 40 })
    // Two days until the pause and seven more until the end make nine, although it was first
    // noticed on day ten.
    expect(Date.parse(String(ended.finished_at)) - Date.parse(String(ended.created_at))).toBe(9 * 24 * 3_600_000)
    expect(await gains(id, member)).toEqual([0])
  })
})

describe('joining', () => {
  it.each([
    ['owner', {}], ['few_reports', {}], ['no_report', {}], ['no_points', { points: 19 }], ['banned', { strike_locked_until: '2099-01-01' }],
    ['device', { is_emulator: true }], ['same_device', { device_id: 'shared phone' }], ['full', {}], ['already_rated', {}], ['guest', { is_anonymous: true }],
  ])('is refused: %s', async (block, changes) => {
    const { owner, id, app } = await missionWith({ p_kind: 'rating', p_rating_block_repeat: true })
    // An owner tries the own mission, and few_reports takes a person without any reports. All
    // other cases start from a tester who could join but for the one change.
    const member = block === 'owner' ? owner : await (block === 'few_reports' ? db.person() : tester(changes))
    // Keeps the number of reports at twelve but makes the newest eight days old, so the count
    // still suffices and the age alone is refused.
    if (block === 'no_report') await db.rows(`update reports set created_at = app_time() - interval '8 days' where tester_id = $1`, [member])
    if (block === 'same_device') await join(await tester({ device_id: 'shared phone' }), id)
    if (block === 'full') for (const _ of [1, 2]) await join(await tester(), id)
    if (block === 'already_rated') {
      // The earlier mission is for the same app. A rating accepted there is what the later
      // mission, made with p_rating_block_repeat, refuses.
      const earlier = await db.call<Mission>(owner, 'create_mission', { p_app: app, ...wishes, p_kind: 'rating', p_title: 'Earlier' })
      await join(member, earlier.id)
      await submit(member, earlier.id, { p_choice: '5' })
      await review(owner, (await latest(owner, earlier.id)).id, true)
    }
    const isGuest = block === 'guest'
    expect(await db.call(member, 'mission_detail', { p_mission: id }, isGuest)).toMatchObject({ join_block: block })
    const before = await db.points(member)
    // The detail names the reason and the call itself must refuse too. For few_reports the message
    // is the bare number 12; the others need just some text.
    await expect(db.call(member, 'join_mission', { p_mission: id }, isGuest)).rejects.toThrow(block === 'few_reports' ? /^12$/ : /\S/)
    expect(await db.points(member)).toBe(before)
  })

  it('counts once', async () => {
    const { id } = await missionWith()
    const member = await tester()
    await join(member, id)
    // Unlike a repeated submission, a second join is an error. What matters is that the deposit is
    // taken once.
    await expect(join(member, id)).rejects.toThrow('đã tham gia')
    expect(await gains(id, member)).toEqual([-20])
  })
})

describe('bad input', () => {
  // Many values lie just past a limit: 81 characters of title, 15 days, a reward of 19 or 2001. A
  // run of three days needs 3 x 20 = 60, so 59 fails, and a loss of 21 is more than the deposit of
  // 20.
  it.each<Answer>([
    { p_title: '     ' }, { p_title: 'x'.repeat(81) }, { p_description: 'x'.repeat(1001) }, { p_kind: 'gold' }, { p_max_participants: 300 },
    { p_max_participants: 1 }, { p_max_participants: null }, { p_days: 15 }, { p_days: 2_000_000_000 }, { p_reward: 19 }, { p_reward: -20 }, { p_reward: 2001 }, { p_min_words: 201 },
    { p_min_screens: 0 }, { p_kind: 'streak', p_streak_days: null }, { p_kind: 'streak', p_streak_days: 3, p_reward: 59 },
    { p_kind: 'rating', p_max_participants: 3 }, { ...vote, p_max_participants: 6 }, { ...vote, p_reward_lose: -21 }, { ...vote, p_image_b: null },
    { ...vote, p_image_a: 'javascript:alert(1)' },
  ])('creates no mission (%#)', async (changes) => {
    const owner = await db.person({ points: 50_000 })
    const app = await db.app(owner)
    // The pattern asks for a message of at least two words, so a bare error code doesn't pass.
    await expect(db.call(owner, 'create_mission', { p_app: app, ...wishes, ...changes })).rejects.toThrow(/\S \S/)
    await expect(db.call(await db.person({ points: 50_000 }), 'create_mission', { p_app: app, ...wishes })).rejects.toThrow('forbidden')
    // A refused mission must not cost anything, neither the fee nor the locked points.
    expect(await db.points(owner)).toBe(50_000)
  })

  it.each<[Answer, Answer]>([
    [{}, { p_images: '[]' }], [{}, { p_images: '{}' }], [{}, { p_images: '["x"]' }], [{}, { p_images: '[{"url": "file:///etc"}]' }],
    [{}, { p_images: JSON.stringify(Array.from({ length: 11 }, () => picture)) }], [{}, { p_comment: 'too short' }], [{}, { p_comment: 'long word '.repeat(1000) }],
    [{ p_kind: 'rating' }, { p_choice: '6' }], [{ p_kind: 'rating' }, { p_choice: null }], [vote, { p_choice: 'c' }],
  ])('sends no work (%#)', async (kind, changes) => {
    const { id } = await missionWith(kind)
    const member = await tester()
    // Tried before joining and again after it. The second refusal is the one that proves the input
    // was checked, since by then the tester is a member.
    await expect(submit(member, id, { p_choice: '1', ...changes })).rejects.toThrow(/\S \S/)
    await join(member, id)
    await expect(submit(member, id, { p_choice: '1', ...changes })).rejects.toThrow(/\S \S/)
    expect(await detail(member, id)).toMatchObject({ reports: [], my_pending: 0 })
  })

  it('takes a review as long as its owner asked for', async () => {
    const { id } = await missionWith({ p_kind: 'rating', p_min_words: 200 })
    const member = await tester()
    await join(member, id)
    // 200 times ten characters is 2,000, which must pass where the 10,000 of the long comment
    // above are refused.
    await submit(member, id, { p_choice: '4', p_comment: 'nine char '.repeat(200) })
    expect(await latest(member, id)).toMatchObject({ status: 'pending', choice: '4' })
  })
})

it('does nothing twice when an answer was lost', async () => {
  const { owner, app, id } = await missionWith()
  // The same wishes again, without a form id and without any time passed, return the mission that
  // is already there.
  const again = await db.call<Mission>(owner, 'create_mission', { p_app: app, ...wishes })
  expect(again.id).toBe(id)
  const member = await tester()
  await join(member, id)
  await submit(member, id)
  // Sent again while the first is still waiting, the work replaces it: one report with the new
  // text, and one notification to the owner.
  await submit(member, id, { p_comment: 'And three more words' })
  const report = await latest(owner, id)
  expect(await detail(owner, id)).toMatchObject({ reports: [{ comment: 'And three more words' }], pending_reviews: 1 })
  expect(await db.rows(`select from notifications where user_id = $1 and kind = 'mission_report'`, [owner])).toHaveLength(1)
  for (const _ of [1, 2]) await review(owner, report.id, true)
  // Accepting twice is harmless, but the opposite decision after that is refused, or a reward
  // already paid would be in doubt.
  await expect(review(owner, report.id, false)).rejects.toThrow('đã được xử lý')
  await expect(submit(member, id)).rejects.toThrow('chưa nộp được')
  expect(await gains(id, member)).toEqual([20])
})

it('makes one mission of each form, and another one like it when that is meant', async () => {
  const { owner, app, id } = await missionWith()
  const create = async (changes: Answer) => (await db.call<Mission>(owner, 'create_mission', { p_app: app, ...wishes, ...changes })).id
  const [form, next] = [{ p_form: 'a'.repeat(32) }, { p_form: 'b'.repeat(32) }]
  const created = await create(form)
  await db.pass(1)
  // The form id decides, not the content: an hour later and with another reward it is still the
  // same mission, and its reward stays 20.
  expect(await create({ ...form, p_reward: 30 })).toBe(created)
  // As the phone knows it: so it finds what came of a form that never heard an answer.
  expect(await detail(owner, created)).toMatchObject({ form_id: form.p_form, reward_per_person: 20 })
  const vote1 = await create(vote)
  expect(await create(vote)).toBe(vote1)
  // A new form id, a different picture, or the first wishes repeated an hour later each make a
  // mission of their own, six in all.
  const all = [id, created, vote1, await create(next), await create({}), await create({ ...vote, p_image_b: 'https://a.example/c.jpg' })]
  expect(new Set(all).size).toBe(6)
  expect(await db.call(owner, 'my_missions')).toHaveLength(6)
})

it('keeps members to what is theirs', async () => {
  const { owner, id } = await missionWith()
  const [member, stranger] = [await tester(), await tester()]
  await join(member, id)
  await submit(member, id)
  const { id: report } = await latest(owner, id)
  // A stranger may see how many take part, but neither their work nor the points behind the
  // mission.
  expect(await detail(stranger, id)).toMatchObject({ reports: [], members: [{ is_me: false }] })
  expect(await detail(stranger, id)).not.toHaveProperty('escrow_points')
  const calls: [string, Answer][] = [
    ['review_mission_report', { p_id: report, p_accept: true }], ['reply_mission_report', { p_id: report, p_message: 'Hi' }],
    ['gift_mission_points', { p_id: report, p_amount: 3 }], ['dispute_mission_report', { p_id: report, p_reason: 'No' }],
    ['edit_mission_report', { p_id: report, p_comment: 'Changed it all', p_images: null }], ['cancel_mission', { p_mission: id }],
    ['resume_mission', { p_mission: id }], ['admin_end_mission', { p_mission: id }], ['hide_mission', { p_mission: id }], ['admin_missions', {}],
  ]
  // The name goes along as the message of the expectation, so that a failure tells which of the
  // calls let the stranger through.
  for (const [name, values] of calls) await expect(db.call(stranger, name, values), name).rejects.toThrow('forbidden')
  await db.call(member, 'edit_mission_report', { p_id: report, p_comment: 'Changed it all', p_images: null })
  expect(await db.call(owner, 'gift_mission_points', { p_id: report, p_amount: 3 })).toEqual({ my_points: expect.any(Number) })
  await db.call(owner, 'reply_mission_report', { p_id: report, p_message: 'Thanks' })
  expect(await latest(member, id)).toMatchObject({ comment: 'Changed it all', gifts: [{ amount: 3 }], replies: [{ message: 'Thanks' }] })
})

it('costs a gem and a slot, days on top of those that still run, and as much as others pay', async () => {
  await db.set('perk_reports_per_slot = 12')
  const owner = await tester({ points: 50_000 })
  const app = await db.app(owner)
  const create = (changes: Answer) => db.call<Mission>(owner, 'create_mission', { p_app: app, ...wishes, p_instant: false, ...changes })
  expect(await create({})).toMatchObject({ fee_points: 94 })
  // The owner's twelve reports are worth one slot at twelve each, and the first mission holds it.
  await expect(create({ p_title: 'One more' })).rejects.toMatchObject({ hint: 'perk_slots_full' })
  await db.set('perk_reports_per_slot = 0')
  expect(await db.call(owner, 'my_mission_day_offset')).toEqual({ points: 3, vnd: 0 })
  // The three days of the first mission still run, so these count as days four to six. They cost
  // 50, 60 and 70 after the 20, 30 and 40 of the first three.
  expect(await create({ p_title: 'One more' })).toMatchObject({ fee_points: 4 + 50 + 60 + 70 })
  await db.rows('update profiles set points = 12 * 224 - 1 where id = $1', [owner])
  await expect(create({ p_title: 'A third one' })).rejects.toMatchObject({ hint: 'insufficient_points' })

  // The smallest reward allowed follows the missions of others that still run. All those left by
  // earlier tests are finished here, so that it starts from its floor of 20.
  await db.rows(`update missions set status = 'finished', next_step = null`)
  expect(await db.call(owner, 'mission_min_reward_per_day')).toBe(20)
  await missionWith({ p_reward: 151 })
  expect(await db.call(owner, 'mission_min_reward_per_day')).toBe(31)
  await missionWith({ p_kind: 'streak', p_streak_days: 5, p_reward: 200 })
  expect(await db.call(owner, 'mission_min_reward_per_day')).toBe(39)
})

it('lists the missions of a large community in pages, each of them once', async () => {
  const [admin, member] = [await db.person({ is_admin: true }), await tester()]
  const { id } = await missionWith({ p_reward: 100 })
  // Copies one mission 320 times, 210 open and 110 finished, more than one page of 200 holds.
  // Whole-number division gives n = 2 and n = 3 the same time, so paging must also keep equal
  // times apart.
  await db.rows(`insert into missions (app_id, owner_id, kind, title, max_participants, days, reward, status, opens_at, created_at, join_until, ends_at, finished_at)
    select app_id, owner_id, kind, title, 2, 3, 20, case when n > 210 then 'finished' else 'open' end, opens_at - n / 2 * interval '1 s', created_at,
      join_until, ends_at, case when n > 210 then created_at - n / 2 * interval '1 s' end
    from missions, generate_series(1, 320) n where id = $1`, [id])
  for (const [user, list, status] of [[member, 'open_missions', 'open'], [admin, 'admin_missions', null]] as const) {
    const seen: string[] = []
    // The dummy page lets the loop start. Each round asks for what follows the last id seen, and
    // an empty page ends it.
    for (let page: Answer[] = [{}]; page.length > 0; seen.push(...page.map((mission) => String(mission.id)))) {
      page = await db.call<Answer[]>(user, list, seen.length > 0 ? { p_after: seen.at(-1) } : {})
      expect(page.length).toBeLessThanOrEqual(200)
    }
    // A null status makes the condition compare the status with itself, so the administrator's
    // list is checked against all missions.
    const [all] = await db.rows<{ count: number }>('select count(*)::int from missions where status = coalesce($1, status)', [status])
    // The number of different ids shows that none is missing, and the length of the list that none
    // came twice.
    expect([new Set(seen).size, seen.length]).toEqual([all?.count, all?.count])
  }
})
