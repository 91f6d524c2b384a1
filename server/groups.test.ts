// @vitest-environment node
import { beforeAll, describe, expect, it } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

/**
 * Answers keep whatever else the procedures return, so the types below name only the fields that
 * the tests read by themselves.
 */
type Answer = Record<string, unknown>
interface Group extends Answer { id: string; status: string }
interface Detail extends Answer { group: Group; members: (Answer & { user_id: string; display_name: string })[]; votes: (Answer & { id: string })[] }
/**
 * A person with the app that he brings; joining needs both ids.
 */
interface Member { id: string; app: string }

let db: Awaited<ReturnType<typeof openTestDatabase>>
beforeAll(async () => {
  db = await openTestDatabase()
  // Small numbers keep the groups short of hands: four fill a queue, three are enough to start
  // early. All tests share this database, so whoever is left waiting in the queue would count in
  // the next test; that is why some of them end with group_leave.
  await db.set('group_size = 4, group_early_min = 3, report_min_interval_sec = 0, inactive_pause_hours = 0, perk_reports_per_slot = 0, quota_gate = false')
}, 60_000)

/**
 * gold_bars is what a member can still spend, gold_held what lies in deposit: one bar given and
 * then queued with reads as 0 and 1.
 */
const bars = async (user: string) => (await db.rows('select gold_bars, gold_held from profiles where id = $1', [user]))[0]
const give = (user: string, count: number) => db.rows(`select book_gold($1, $2, 'test')`, [user, count])

/** In the Google Group, with an app that takes testers. */
async function member(changes: Answer = {}): Promise<Member> {
  // The changes come last and so win over the defaults. The app is made afterwards because it
  // needs its owner's id.
  const id = await db.person({ group_joined_verified_at: '2029-12-01', points: 1000, ...changes })
  return { id, app: await db.app(id) }
}
async function members(count: number, changes?: Answer): Promise<Member[]> {
  const people = []
  while (people.length < count) people.push(await member(changes))
  return people
}

/**
 * A group appears under one of three names by its stage: forming while it gathers, current while
 * it installs or tests, recent once it has run and ended.
 */
const status = (user: Member) => db.call<Answer & { current?: Group; recent?: Group; forming?: Group }>(user.id, 'my_group_status')
const detail = (user: Member, id: string) => db.call<Detail>(user.id, 'group_detail', { p_group: id })
/**
 * The answer has a group_id only for the person whose arrival fills the queue; those before get
 * null and learn of the group by their status.
 */
const queue = (user: Member) => db.call<Answer>(user.id, 'join_group_queue', { p_app: user.app })
const quota = async (user: Member) => db.call<{ quota: number; done: number; mode: string }>(user.id, 'my_today_progress')
const settle = () => db.rows('select settle_due()')

/** A running queue of four, each with one gold bar in deposit. */
async function startedQueue() {
  // Needs an empty queue: with somebody already waiting, the third of these four would fill it,
  // and the group would hold a stranger. The answers overwrite each other because only the last
  // one carries the group's id.
  const people = await members(4)
  for (const person of people) await give(person.id, 1)
  let answer: Answer = {}
  for (const person of people) answer = await queue(person)
  return { people, id: String(answer.group_id) }
}
/**
 * The second argument limits who installs, not whose apps are installed. With four people and no
 * limit it makes 12 marks, three by each, since nobody marks his own app.
 */
async function installAll(people: Member[], by = people) {
  for (const person of by) for (const other of people) {
    if (other !== person) await db.call(person.id, 'mark_installed', { p_app: other.app })
  }
}
/**
 * One day's work for those in the second argument: a report on each app but their own, which for
 * four people is the whole quota of 3.
 */
async function testAll(people: Member[], by = people) {
  for (const person of by) for (const other of people) {
    if (other !== person) await db.submit(person.id, other.app)
  }
}
/** What groups have cost a member. */
const paid = async ({ id }: Member) => (await db.rows<{ sum: number }>(
  `select coalesce(-sum(delta), 0)::int as sum from point_ledger where user_id = $1 and reason in ('group_fee', 'group_refund')`, [id]))[0]?.sum
/**
 * A group of four unless the changes say otherwise. The founder takes the first seat with his own
 * app, so a group of two needs one more person.
 */
const found = (user: Member, changes: Answer = {}) =>
  db.call<{ group_id: string }>(user.id, 'create_custom_group', { p_app: user.app, p_size: 4, ...changes })
const join = (user: Member, id: string, password: string | null = null) =>
  db.call<Answer>(user.id, 'join_custom_group', { p_group: id, p_app: user.app, p_password: password })

describe('a queue', () => {
  it('fills, installs, tests for 15 days, completes the apps and lets everybody rate', async () => {
    const people = await members(4)
    // late misses the deadline for installing and lazy misses the ninth day, so that each penalty
    // can be told from the other; careful is the measure without any.
    const [careful, late, lazy, last] = people as [Member, Member, Member, Member]
    for (const person of people) await give(person.id, 1)
    expect(await queue(careful)).toMatchObject({ position: 1, count: 1, size: 4, group_id: null })
    // Joining moves the bar into deposit and does not spend it.
    expect(await bars(careful.id)).toEqual({ gold_bars: 0, gold_held: 1 })
    await queue(late)
    await queue(lazy)
    // Three wait, which is the least for an early start, so the vote is open although a place is
    // still free.
    expect(await status(lazy)).toMatchObject({
      in_queue: true, queue_count: 3, queue_position: 3, queue_app_id: lazy.app, gold_held: 1, early_vote_open: true,
      forming: { kind: 'std', status: 'forming', member_count: 3 },
    })
    // The fourth fills the queue and starts the group in the same call. Only the three others'
    // apps count for a member, so apps_total is 3 and not 4.
    const { group_id: id } = await queue(last) as { group_id: string }
    expect(await status(last)).toMatchObject({ in_queue: false, current: { id, status: 'installing', apps_total: 3, apps_installed: 0, day_index: 0 } })

    // Until the first day nothing is owed.
    expect(await quota(lazy)).toMatchObject({ quota: 0, mode: 'group' })
    await installAll(people, [careful, lazy, last])
    await db.call(late.id, 'mark_installed', { p_app: careful.app })
    const before = await db.points(late.id)
    // One hour past the day that is given for installing.
    await db.pass(25)
    expect((await status(late)).current).toMatchObject({ status: 'active', penalized: true, apps_installed: 1, gold_held: 1 })
    // 2 of 3 missing at 1 %.
    expect(await db.points(late.id)).toBe((before ?? 0) - 6)
    // The penalty took points only: the bar in deposit is still held.
    expect(await bars(late.id)).toEqual({ gold_bars: 1, gold_held: 1 })
    // late marks the first app a second time here, which has to pass without an error.
    await installAll(people, [late])

    for (let day = 1; day <= 15; day++) {
      await db.pass(24)
      await settle()
      // Read after the close of the day before and before the new reports, so done starts at 0
      // again. The quota is 3, one for each other app.
      expect(await quota(careful)).toEqual(expect.objectContaining({ quota: 3, done: 0 }))
      // lazy sends nothing on the ninth day but is back on the tenth, so the group has one missed
      // day to go on with.
      await testAll(people, day === 9 ? [careful, late, last] : people)
      if (day !== 9) continue
      // The members come in the order of joining, so the third pair, 0 of 3, is lazy's.
      expect((await detail(careful, id)).members.map(({ done_today, required_today }) => [done_today, required_today]))
        .toEqual([[3, 3], [3, 3], [0, 3], [3, 3]])
    }
    // The last day is running and its reports are in, yet the group is still current: it ends only
    // when this day is over. The missed ninth day keeps lazy marked as penalized.
    expect((await status(lazy)).current).toMatchObject({ day_index: 15, total_days: 15, penalized: true, today_done: 3 })
    expect((await status(careful)).current).toMatchObject({ penalized: false })

    await db.pass(24)
    expect(await status(lazy)).not.toHaveProperty('current.id')
    // A penalty along the way does not cost the deposit, as long as the group reaches its end. The
    // three ratings that are still owed are for the other members' apps.
    expect((await status(lazy)).recent).toMatchObject({ id, status: 'completed', gold_result: 'refunded', needs_rating: 3 })
    expect(await bars(lazy.id)).toEqual({ gold_bars: 2, gold_held: 0 })
    // With distinct, a single row proves that all four apps ended in the same state and are back
    // in the pool.
    expect(await db.rows('select distinct status, mode, group_id, pause_count from apps where id = any ($1)', [people.map(({ app }) => app)]))
      .toEqual([{ status: 'completed', mode: 'pool', group_id: null, pause_count: 0 }])
    expect(await db.call(lazy.id, 'my_status')).toMatchObject({ group_needs_rating: 3, group_id: null })
    // The three ratings bring the count of what is owed from 3 down to 0.
    for (const { app } of [careful, late, last]) await db.call(lazy.id, 'review_app', { p_app: app, p_stars: 4 })
    expect(await db.call(lazy.id, 'my_status')).toMatchObject({ group_needs_rating: 0 })
    expect(await db.call(lazy.id, 'my_hub')).toMatchObject({ groups_completed: 1 })
  }, 60_000)

  it('starts early when more than half of enough people want it, with everybody who waits', async () => {
    const people = await members(3)
    const [first, second, third] = people as [Member, Member, Member]
    const vote = (person: Member, now: boolean) => db.call<Answer>(person.id, 'set_queue_start_vote', { p_start_now: now })
    for (const person of people) await give(person.id, 1)
    await queue(first)
    await queue(second)
    // A choice made too early is kept.
    expect(await vote(first, true)).toEqual({ group_id: null, queue_count: 2, start_now_votes: 1, my_start_vote: true })
    // Two wait and three are needed, so the vote is not open yet, but the choice is remembered.
    expect(await status(first)).toMatchObject({ early_vote_open: false, my_start_vote: true })
    await queue(third)
    // Three wait now, but one yes against one no is not more than half of three.
    expect(await vote(second, false)).toMatchObject({ group_id: null })
    // Asking for a group directly gets round neither the vote nor the missing fourth person.
    expect(await db.rows('select form_group() as id')).toEqual([{ id: null }])
    // The second yes makes two of three. The member who voted no is taken along as well, and the
    // size shrinks from 4 to the 3 who are there.
    const { group_id: id } = await vote(third, true) as { group_id: string }
    expect((await status(second)).current).toMatchObject({ id, status: 'installing', size: 3, member_count: 3 })
  })

  it('gives seat and deposit back to who leaves, deletes the app or the account, or can bring it no longer', async () => {
    const [leaves, deletesApp, deletesAccount, pausedByStrike] = await members(4) as [Member, Member, Member, Member]
    for (const { id } of [leaves, deletesApp, pausedByStrike]) await give(id, 1)
    await give(deletesAccount.id, 1)
    // Only three of the four queue, one short of a full queue, so that all of them can still go.
    for (const person of [leaves, deletesApp, deletesAccount]) await queue(person)
    await db.call(leaves.id, 'group_leave')
    await db.call(deletesApp.id, 'delete_app', { p_app: deletesApp.app })
    await db.call(deletesAccount.id, 'delete_my_account')
    for (const { id } of [leaves, deletesApp]) expect(await bars(id)).toEqual({ gold_bars: 1, gold_held: 0 })
    // All three seats are free again, not only the one that was left by group_leave.
    expect(await status(leaves)).toMatchObject({ in_queue: false, std_count: 0 })

    await queue(pausedByStrike)
    await db.rows(`select pause_app($1, 'strike')`, [pausedByStrike.app])
    // With the paused member's seat still counted, the third of these would be the fourth in the
    // queue and start a group.
    const others = await members(3)
    for (const { id } of others) await give(id, 1)
    for (const person of others) expect(await queue(person)).toMatchObject({ queued: true })
    expect(await bars(pausedByStrike.id)).toEqual({ gold_bars: 1, gold_held: 0 })
    // Leaving is refused once a group has started, so this also shows that none has, and it
    // empties the queue for the next test.
    for (const person of others) await db.call(person.id, 'group_leave')
  })
})

describe('a running group', () => {
  it('is dissolved by the majority: who broke it pays, the others may join again at once', async () => {
    const { people, id } = await startedQueue()
    const [opener, late, steady, other] = people as [Member, Member, Member, Member]
    // late installs nothing, so an hour after the deadline he is the one who broke the group.
    await installAll(people, [opener, steady, other])
    await db.pass(25)
    // Free bars beside the one in deposit, to show below what the end of the group takes from him.
    await give(late.id, 2)
    const open = (person: Member) => db.call<Answer>(person.id, 'open_group_vote', { p_group: id, p_reason: 'Nobody tests' })
    // Takes the first vote of the list, so the newest has to stand first once a second one has
    // been opened.
    const cast = async (person: Member, agree: boolean) => {
      const [vote] = (await detail(person, id)).votes
      return db.call<Answer>(person.id, 'cast_group_vote', { p_vote: vote?.id, p_agree: agree })
    }
    // Opening a vote counts as a yes. A result of null means that it is still undecided.
    expect(await open(opener)).toEqual({ result: null })
    await expect(open(late)).rejects.toThrow('biểu quyết')
    for (const person of [late, steady]) await cast(person, false)
    // Two against two is no majority, so the last ballot lets the vote fail.
    expect(await cast(other, true)).toEqual({ result: 'failed' })
    expect(await detail(opener, id)).toMatchObject({ can_open_vote: false, votes: [{ agree: 2, disagree: 2, result: 'failed', my_ballot: true }] })
    // A failed vote blocks the next one for a while, also for a member who did not open it; after
    // the 24 hours below, the same member succeeds.
    await expect(open(steady)).rejects.toThrow('biểu quyết')

    await db.pass(24)
    // Another open app beside it: going on would cost a fee.
    await db.app(steady.id)
    await open(steady)
    await cast(opener, true)
    // Two of four have agreed, which is only half, so the group goes on and its quota still holds.
    expect(await quota(opener)).toMatchObject({ quota: 3, mode: 'group' })
    expect(await cast(other, true)).toEqual({ result: 'passed' })
    // The same ballot sent again, as after a lost answer, gets the same result; a ballot that was
    // never cast before is refused once the vote is closed.
    expect(await cast(other, true)).toEqual({ result: 'passed' })
    await expect(cast(late, true)).rejects.toThrow('đã đóng')

    // The two bars given after the start are gone together with the one in deposit.
    expect(await bars(late.id)).toEqual({ gold_bars: 0, gold_held: 0 })
    expect(await status(late)).toMatchObject({
      penalty_kind: 'new', gold_need: 2, gold_deposit: 2, eligible: false, recent: { status: 'dissolved', gold_result: 'lost', penalized: true },
    })
    expect(await status(opener)).toMatchObject({ gold_need: 1, eligible: true, recent: { gold_result: 'refunded' } })
    // Sorted in the order of the members. The third is steady, whose other app is open as well, so
    // this one becomes a draft; the other three stay active, even that of the member who broke the
    // group.
    expect(await db.rows('select status, paused_reason from apps where id = any ($1) order by array_position($1, id)', [people.map(({ app }) => app)]))
      .toEqual([null, null, 'group', null].map((reason) => ({ status: reason ? 'draft' : 'active', paused_reason: reason })))
    // The others need no more than the usual bar, which has just come back from the deposit.
    expect(await queue(opener)).toMatchObject({ queued: true })
    await db.call(opener.id, 'group_leave')

    // On the day of its end nothing is owed, and from the next one on the pool's share.
    expect(await quota(opener)).toMatchObject({ quota: 0, mode: 'pool' })
    await db.pass(24)
    expect((await quota(opener)).quota).toBeGreaterThan(3)

    // Only a group that starts with him in it makes up for the broken one.
    await give(late.id, 2)
    await queue(late)
    await db.call(late.id, 'group_leave')
    // These four start without him, since he has left the queue, so his next deposit is still two
    // bars.
    await startedQueue()
    expect(await status(late)).toMatchObject({ penalty_kind: 'new', gold_need: 2 })
  })

  it('changes nothing about the day before, whose close comes minutes later', async () => {
    const people = await members(3)
    const [founder, friend, third] = people as [Member, Member, Member]
    // Sets the test's clock to a time after the start of the next quota day. The clock is kept as
    // a distance from the real time, hence the subtraction of now().
    const night = (time: string) => db.rows(`update app_clock set ahead = day_start(quota_day() + 1) + $1::interval - now()`, [time])
    const fines = async ({ id }: Member) => db.rows('select required, done from quota_penalties where user_id = $1 order by day', [id])
    await db.pass(24)
    // Read before midnight, while all three still owe the pool's share; the fine below has to name
    // this number.
    const { quota: pool } = await quota(founder)
    await night('2 minutes')
    const { group_id: id } = await found(founder, { p_size: 3 })
    // The third person fills the group and starts it, two minutes into the new day, while the
    // missed day before it is not closed yet.
    for (const person of [friend, third]) await join(person, id)
    for (const person of people) expect(await fines(person), 'nobody gets round a missed day by a group').toEqual([{ required: pool, done: 0 }])

    await installAll(people)
    await db.pass(48)
    await settle()
    // Everybody has done the whole quota of this day before the group changes after midnight.
    await testAll(people)
    await night('2 minutes')
    await db.call(founder.id, 'custom_group_kick', { p_group: id, p_user: friend.id, p_reason: 'Never answers' })
    await db.pass(1)
    await settle()
    // The one fine is that of the first day. Sending a member away after midnight must not turn
    // the finished day into a missed one, neither for him nor for those who stay.
    for (const person of people) expect(await fines(person)).toHaveLength(1)
  })
})

it('goes its way at its own times when nobody calls for weeks', async () => {
  const { people, id } = await startedQueue()
  const [careful, late, never] = people as [Member, Member, Member]
  // Only careful and the fourth member install in time.
  await installAll(people, people.filter((person) => person !== late && person !== never))
  // Once the group has started, the seat can no longer be given back.
  await expect(db.call(careful.id, 'group_leave')).rejects.toMatchObject({ hint: 'group_started' })
  await db.pass(30)
  // Nothing has looked at the deadline yet; these marks came after it.
  await installAll(people, [late])
  // Thirty days are far more than the group needs, so installing, testing and completing all have
  // to be caught up at once, each at its own time.
  await db.pass(30 * 24)
  // The marks were made at hour 30, before anything had judged the deadline, and still count as
  // late.
  expect((await status(late)).recent).toMatchObject({ id, status: 'completed', penalized: true, gold_result: 'refunded' })
  expect((await status(careful)).recent).toMatchObject({ penalized: false })
  // One notice for each step and in the order of the steps, although all of them were caught up in
  // one go.
  expect(await db.rows(`select kind from notifications where user_id = $1 and kind like 'group%' order by id`, [never.id]))
    .toEqual(['group_formed', 'group_install_penalty', 'group_active', 'group_completed'].map((kind) => ({ kind })))
})

describe('a self-run group', () => {
  it('costs points by its size, and gives back what nobody uses', async () => {
    const [founder, friend, third] = await members(3) as [Member, Member, Member]
    const { group_id: id } = await found(founder, { p_title: 'Bạn bè 100%', p_password: 'secret', p_min_stars: 2 })
    // Four seats cost 120 and 90 more. The amounts in these tests fit 120 plus 20, 50, 90 or 140
    // for two, three, four or five seats; password and least stars cost nothing extra.
    expect(await db.points(founder.id)).toBe(1000 - 120 - 90)
    // What is stored must not be the password as it was typed.
    expect(await db.rows('select password from test_groups where id = $1', [id])).not.toEqual([{ password: 'secret' }])
    // Somebody outside sees only the peek, which tells that there is a password and what is asked
    // of him.
    await expect(db.call(friend.id, 'group_detail', { p_group: id })).rejects.toMatchObject({ message: 'forbidden' })
    expect(await db.call(friend.id, 'group_forming_peek', { p_group: id })).toMatchObject({
      title: 'Bạn bè 100%', leader_name: expect.stringContaining('Person'), has_password: true, min_stars: 2, member_count: 1, is_member: false,
    })
    const search = (words: string) => db.call<Answer[]>(friend.id, 'list_custom_groups', { p_query: words })
    const [{ seq }] = await search('') as [{ seq: number }]
    // A number finds the group with or without the hash sign, and case does not matter. The signs
    // % and _ are wildcards in SQL but have to be taken literally here: "0%" is in the title, "%%"
    // and "_" are not.
    for (const [words, count] of [[`#${seq}`, 1], [String(seq), 1], ['0%', 1], ['%%', 0], ['bạn', 1], ['_', 0]] as const) {
      expect(await search(words), words).toHaveLength(count)
    }

    await expect(join(friend, id, 'secret')).rejects.toMatchObject({ hint: 'group_below_min' })
    await db.rows('update profiles set play_stars = 2 where id = any ($1)', [[friend.id, third.id]])
    // A wrong password is an answer, not an error, unlike the other refusals.
    expect(await join(friend, id, 'wrong')).toMatchObject({ ok: false })
    await expect(db.call(founder.id, 'custom_group_start', { p_group: id })).rejects.toMatchObject({ hint: 'group_need_two' })
    // Spaces around the password do not count. Two of four seats are taken, so the group is still
    // forming and group_id stays null.
    expect(await join(friend, id, ' secret ')).toMatchObject({ ok: true, forming_id: id, group_id: null })
    // Null takes the password away, so the third person joins without one.
    await db.call(founder.id, 'custom_group_set_password', { p_group: id, p_new: null })
    await join(third, id)
    // The group starts with three of four seats, so the founder gets back the difference of 210
    // and 170.
    expect(await db.call(founder.id, 'custom_group_start', { p_group: id })).toEqual({ refund: 40 })
    expect(await detail(third, id)).toMatchObject({ is_leader: false, group: { status: 'installing', size: 3, leader_name: expect.anything() } })

    const kick = (user: Member, reason = 'Never answers') =>
      db.call(founder.id, 'custom_group_kick', { p_group: id, p_user: user.id, p_reason: reason })
    await db.pass(49)
    // Spaces do not count towards the length, so this reason has a single letter.
    await expect(kick(friend, '  a ')).rejects.toMatchObject({ hint: 'group_kick_reason' })
    await expect(kick(founder)).rejects.toMatchObject({ hint: 'group_kick_self' })
    await settle()
    // Two others are in the group, so two reports are due; being sent away lifts them at once.
    expect(await quota(friend)).toMatchObject({ quota: 2 })
    const points = await db.points(friend.id)
    await kick(friend)
    expect(await quota(friend)).toMatchObject({ quota: 0 })
    await db.pass(21)
    await settle()
    // The day on which he was sent away has closed, and its reports were never made, yet it costs
    // him nothing.
    expect(await db.points(friend.id)).toBe(points)
    // He still has access to the group's page and finds the reason there, listed after those who
    // stayed.
    expect(await detail(friend, id)).toMatchObject({ members: [{}, {}, { kick_reason: 'Never answers', kicked_at: expect.anything() }] })
    await expect(join(friend, id)).rejects.toMatchObject({ hint: 'group_kicked' })
    // One alone is no group, and has nothing to vote about.
    expect(await db.call(third.id, 'open_group_vote', { p_group: id })).toEqual({ result: null })
    // This leaves the founder alone, which ends the group and the vote that was still open.
    await kick(third)
    expect((await status(founder)).recent).toMatchObject({ id, status: 'dissolved' })
    // The only yes came from the member who has gone, so none is left. The founder gets no notice
    // about a vote that had lost its purpose.
    expect(await detail(founder, id)).toMatchObject({ votes: [{ result: 'failed', agree: 0 }] })
    expect(await db.rows(`select id from notifications where kind = 'group_vote_failed' and user_id = $1`, [founder.id])).toEqual([])
  })

  it('is paid back by the day, to who founded it, and ends by itself after a week', async () => {
    const [founder, heir] = await members(2) as [Member, Member]
    const { group_id: id } = await found(founder, { p_size: 5 })
    await join(heir, id)
    await db.pass(50)
    // Five seats cost 260. After 50 hours two of the seven days are used up, and five sevenths of
    // 260 are 185 when rounded down.
    expect((await status(founder)).forming).toMatchObject({ is_leader: true, refund_if_cancel: 185, cancel_days: 7 })
    await db.call(founder.id, 'group_leave')
    // The lead passes to the next member, but the claim to the fee does not: he has paid nothing.
    expect(await detail(heir, id)).toMatchObject({ is_leader: true, group: { refund_if_cancel: 0 } })
    await expect(db.call(founder.id, 'custom_group_cancel', { p_group: id })).rejects.toMatchObject({ hint: 'group_not_leader' })
    expect(await db.call(heir.id, 'custom_group_cancel', { p_group: id })).toEqual({ refund: 0 })
    // The founder got 185 back although another member cancelled, so the group cost him 75 and the
    // heir nothing.
    expect([await paid(founder), await paid(heir)]).toEqual([260 - 185, 0])

    const gone = await member()
    const { group_id: left } = await found(gone)
    await join(heir, left)
    // The one who paid no longer exists, and his fee does not fall to the heir either.
    await db.call(gone.id, 'delete_my_account')
    expect(await detail(heir, left)).toMatchObject({ is_leader: true, group: { refund_if_cancel: 0 } })
    expect(await db.call(heir.id, 'custom_group_cancel', { p_group: left })).toEqual({ refund: 0 })

    const { group_id: forgotten } = await found(heir, { p_size: 2 })
    await db.pass(7 * 24)
    expect(await status(heir)).toMatchObject({ in_queue: false })
    // A group that ended without ever starting is not shown as a recent one; its own page still
    // knows it.
    expect(await status(heir)).not.toHaveProperty('recent.id')
    expect(await detail(heir, forgotten)).toMatchObject({ group: { status: 'dissolved' } })
    // After the full week nothing is left to give back: two seats cost 140. The two groups that he
    // inherited add nothing to the sum.
    expect(await paid(heir)).toBe(140)
  })

  it('starts without who can bring nothing any more, but never without the leader who starts it', async () => {
    const [founder, friend, third] = await members(3) as [Member, Member, Member]
    const { group_id: id } = await found(founder)
    for (const person of [friend, third]) await join(person, id)
    const start = () => db.call(founder.id, 'custom_group_start', { p_group: id })
    // The leader and one other can bring nothing now, but the leader's case is judged first.
    await db.rows(`update apps set status = 'hidden' where id = any ($1)`, [[founder.app, third.app]])
    await expect(start()).rejects.toMatchObject({ hint: 'group_app_not_ok' })
    // The refused start has moved nothing: the third member, whose app is hidden as well, still
    // has his seat.
    expect(await detail(founder, id)).toMatchObject({ is_leader: true, group: { status: 'forming', member_count: 3 } })
    await db.call(founder.id, 'group_change_app', { p_app: await db.app(founder.id) })
    // With his new app the leader can start. The third member drops out, and two seats instead of
    // four give back 210 less 140.
    expect(await start()).toEqual({ refund: 70 })
    expect(await detail(founder, id)).toMatchObject({ is_leader: true, group: { status: 'installing', member_count: 2 } })
  })

  it('takes the seat for good from who can bring nothing, also when too few are left to start', async () => {
    const [founder, friend] = await members(2) as [Member, Member]
    const { group_id: id } = await found(founder)
    await join(friend, id)
    await db.rows(`update apps set status = 'hidden' where id = $1`, [friend.app])
    const start = () => db.call(founder.id, 'custom_group_start', { p_group: id })
    // Answered as a value and not as an error: an error would undo the whole call in the database,
    // and with it the removal of the friend's seat.
    expect(await start()).toEqual({ error: 'group_need_two' })
    expect(await detail(founder, id)).toMatchObject({ group: { status: 'forming', member_count: 1 } })
    // This time there is no seat to take away, so the same reason comes as an error.
    await expect(start()).rejects.toMatchObject({ hint: 'group_need_two' })
    // Exactly one notice, though the start was tried twice.
    expect(await db.rows(`select kind from notifications where user_id = $1 and kind like 'group%'`, [friend.id])).toEqual([{ kind: 'group_seat_lost' }])
    expect(await status(friend)).toMatchObject({ in_queue: false })
  })

  it('that was cancelled has never started, whoever asks', async () => {
    const [founder, stranger] = await members(2) as [Member, Member]
    const { group_id: id } = await found(founder)
    await db.call(founder.id, 'custom_group_cancel', { p_group: id })
    await db.pass(1)
    // All three hear that the group has ended, the stranger as well as its former leader.
    for (const call of [
      join(stranger, id), db.call(founder.id, 'custom_group_start', { p_group: id }), db.call(founder.id, 'custom_group_cancel', { p_group: id }),
    ]) await expect(call).rejects.toMatchObject({ hint: 'group_ended' })
  })

  it('passes its lead on when the leader’s account is locked', async () => {
    const [founder, heir] = await members(2) as [Member, Member]
    const { group_id: id } = await found(founder)
    await join(heir, id)
    await db.rows('update profiles set banned = true where id = $1', [founder.id])
    expect(await detail(heir, id)).toMatchObject({ is_leader: true })
    // Unlocking the account gives it back to its owner, but not the lead, which stays with the
    // heir.
    await db.rows('select unlock_account($1)', [founder.id])
    expect(await detail(heir, id)).toMatchObject({ is_leader: true })
    await db.call(heir.id, 'custom_group_cancel', { p_group: id })
  })
})

it('refuses what makes no sense, and moves nothing by it', async () => {
  const [person, poor, seated] = await members(3) as [Member, Member, Member]
  // Leaves 100 points, too few for even the smallest group at 140.
  await db.rows('select book_points($1, -900, $2)', [poor.id, 'admin_adjust'])
  const { group_id: id } = await found(seated, { p_size: 2 })
  // The app needs the person's id, so it is filled in afterwards. The device is shared with
  // somebody who already sits in a group, which blocks this person too.
  const twin = { id: await db.person({ device_id: 'shared', points: 1000 }), app: '' }
  twin.app = await db.app(twin.id)
  await db.rows(`update profiles set device_id = 'shared' where id = $1`, [seated.id])
  expect(await status(twin), 'one phone is one person').toMatchObject({ eligible: false, blocker: expect.stringContaining('group') })
  const stranger = await db.app(await db.person())
  // Taken after all gifts and fees of the preparation, so that any difference at the end comes
  // from a refused call.
  const before = await db.rows('select id, points, gold_bars, gems_spent from profiles order by id')
  const refused: [Promise<unknown>, string][] = [
    [found(person, { p_size: 1 }), 'group_bad_size'],
    [found(person, { p_size: 21 }), 'group_bad_size'],
    [found(person, { p_min_gold: -1 }), 'group_bad_min'],
    [found(person, { p_title: 'x'.repeat(61) }), 'group_bad_title'],
    [found(person, { p_password: 'abc' }), 'group_bad_password_len'],
    [found(poor), 'group_no_points'],
    [found({ ...person, app: stranger }), 'group_app_not_ok'],
    [found({ ...person, app: await db.app(person.id, { status: 'hidden' }) }), 'group_app_not_ok'],
    [found({ ...person, app: await db.app(person.id, { status: 'draft' }) }), 'group_app_not_ok'],
    [found(twin), 'group_already_in'],
    [join(twin, id), 'group_already_in'],
    [queue(person), 'group_no_gold'],
    [db.call(person.id, 'group_join', { p_kind: 'std', p_app: person.app }), 'group_kind_off'],
    [db.call(person.id, 'group_leave'), 'group_not_in'],
    [db.call(person.id, 'group_change_app', { p_app: person.app }), 'group_not_in'],
    [db.call(person.id, 'custom_group_start', { p_group: id }), 'group_not_leader'],
    [db.call(person.id, 'group_forming_peek', { p_group: person.id }), 'group_not_found'],
    [db.call(seated.id, 'set_queue_start_vote', { p_start_now: true }), 'group_custom_vote'],
    [db.call(person.id, 'group_detail', { p_group: id }), 'forbidden'],
  ]
  // The hint also serves as the label, so a failure tells which of the cases it was.
  for (const [call, hint] of refused) await expect(call, hint).rejects.toMatchObject({ hint })
  expect(await db.rows('select id, points, gold_bars, gems_spent from profiles order by id')).toEqual(before)
})
