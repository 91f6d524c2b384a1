/*
 * Opens point missions with their escrow booked, fills them with testers, and builds calls that
 * compete for places, points, verdicts and deadlines. Setup goes through awaited calls or direct
 * SQL, and direct changes to a deadline are followed by schedule_mission before the race is
 * returned. The mission row, its members, its reports and the point ledger are the shared state.
 * The exported queries compare these with each other, and most races add a check on the answers or
 * on the final rows.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, type Call, type Race, type Subsystem } from './runner/race.ts'
import type { World } from './runner/world.ts'

/**
 * Each query selects offenders, so no rows means the rule holds. Places that are gone still count:
 * a maximum of 2 with one gone and 2 members makes 3 and is reported. Deposits are booked as
 * negative amounts and refunds as positive ones: a deposit of 20 stands at 0 - 20 = -20, and at 0
 * once refunded. The filter on user_id keeps the owner's own escrow, booked under the same mission
 * and reason, out of a member's sum.
 */
export const sums = {
  'a mission has more members than places': `
    select id from missions m where max_participants < places_gone + (select count(*) from mission_members where mission_id = m.id)`,
  'a mission gave out more than was locked': `
    select id from missions where paid + refunded > reward * max_participants or paid < 0`,
  'a mission and its payments differ': `
    select id from missions m where paid <> (
      select coalesce(sum(delta), 0) from point_ledger where ref_table = 'missions' and ref_id = m.id::text and reason = 'mission_reward')`,
  'a deposit and its bookings differ': `
    select mission_id, user_id from mission_members m where refunded - deposit <> (
      select coalesce(sum(delta), 0) from point_ledger
      where user_id = m.user_id and ref_table = 'missions' and ref_id = m.mission_id::text and reason in ('mission_escrow', 'mission_refund'))`,
  'two submissions of one member were accepted': `
    select mission_id, user_id from mission_reports where status = 'accepted' group by 1, 2 having count(*) > 1`,
}

/**
 * Places a mission of each kind gets when the caller names no number.
 */
const kinds = { daily: 2, ab: 5, streak: 2 }

/** An open mission of 20 points, and members who may join it. */
async function openMission(world: World, owner: string, app: string, kind: keyof typeof kinds = 'daily', places = kinds[kind]): Promise<string> {
  // Writes the row directly instead of calling create_mission, so the escrow has to be booked by
  // hand below. Only a streak mission gets streak_days.
  const [mission] = await world.sql<{ id: string }>(
    `insert into missions (app_id, owner_id, kind, title, max_participants, days, streak_days, reward, reward_lose, opens_at)
     values ($1, $2, $3, 'Race', $4, 3, case $3 when 'streak' then 2 end, 20, -20, app_time()) returning id`, [app, owner, kind, places])
  const id = mission?.id ?? ''
  // Locks the reward for all places, 2 × 20 = 40 points for a daily mission and 5 × 20 = 100 for
  // an ab one. Without this booking the mission could pay out points that nobody had put in.
  await world.sql(`select book_points($1, -20 * $2::int, 'mission_escrow', 'missions', $3), advance_mission($3::uuid)`, [owner, places, id])
  return id
}

async function testers(world: World, count: number, points = 100): Promise<string[]> {
  const members = await world.members(count, { points })
  await world.experience(members)
  return members
}

/**
 * An omitted kind or number of places is passed on as undefined, which makes the defaults of
 * openMission apply. The owner's 5000 points are far above the largest default escrow of 100.
 */
async function mission(world: World, kind?: keyof typeof kinds, places?: number) {
  const owner = await world.member({ points: 5000 })
  return { owner, id: await openMission(world, owner, await world.app(owner), kind, places) }
}

const join = (member: string, id: string): Call => [member, 'join_mission', { p_mission: id }]
const submit = (member: string, id: string, choice: string | null = null): Call =>
  [member, 'submit_mission_report', { p_mission: id, p_comment: 'Done', p_images: [], p_choice: choice }]

/** One submission that waits for its owner. */
async function submission(world: World) {
  // The single tester joins before submitting, and both calls are awaited, so the query by mission
  // finds just this one report.
  const { owner, id } = await mission(world)
  const [tester = ''] = await testers(world, 1)
  for (const call of [join(tester, id), submit(tester, id)]) await world.call(call)
  const [report] = await world.sql<{ id: string }>('select id from mission_reports where mission_id = $1', [id])
  return { owner, tester, id, report: report?.id }
}

/**
 * The 12 draws may repeat a member, so the set keeps experience from being given twice to the same
 * one.
 */
export const actions: Subsystem['actions'] = async ({ world, members, apps }) => {
  const some = repeat(12, () => oneOf(members))
  await world.experience([...new Set(some)])
  const missions = await Promise.all((['daily', 'ab', 'streak'] as const).map(async (kind) => {
    const { id, owner } = oneOf(apps)
    // A kind that cannot be opened on the drawn app becomes an empty id and is filtered out below,
    // so one failure does not end the whole setup.
    return { owner, id: await openMission(world, owner, id, kind).catch(() => '') }
  }))
  const open = missions.filter(({ id }) => id !== '')
  if (open.length === 0) return []
  // Takes the owner along with each report, because the review has to be called by the owner of
  // that very mission.
  const reports = () => world.sql<{ id: string; owner_id: string }>(
    'select r.id, m.owner_id from mission_reports r join missions m on m.id = r.mission_id order by r.created_at desc limit 20')
  // Read once during setup. Reports sent later are not reviewed by these actions, and with none at
  // this point the review action is left out, so it never draws from an empty list.
  const sent = await reports()
  return [
    () => join(oneOf(some), oneOf(open).id),
    () => submit(oneOf(some), oneOf(open).id, 'a'),
    () => [oneOf(some), 'my_missions'],
    () => [oneOf(members), 'open_missions'],
    ...(sent.length === 0 ? [] : [(): Call => {
      const { id, owner_id: owner } = oneOf(sent)
      return [owner, 'review_mission_report', { p_id: id, p_accept: true }]
    }]),
  ]
}

export const races: Race[] = [
  {
    name: 'the last places of a mission',
    // Eight testers send 16 joins for 2 places. The check wants exactly 2 done, so a repeated join
    // by somebody already in must not count as done either.
    async calls(world) {
      const { id } = await mission(world)
      return (await testers(world, 8)).flatMap((member) => [join(member, id), join(member, id)])
    },
    check: (answers) => expect(done(answers)).toHaveLength(2),
  },
  {
    name: 'the last points spent on two missions',
    async calls(world) {
      const [one, other] = [await mission(world), await mission(world)]
      // With 30 points and 20 to lose on each mission, one join leaves 10, too little for the
      // other.
      const [member = ''] = await testers(world, 1, 30)
      return repeat(5, () => [join(member, one.id), join(member, other.id)]).flat()
    },
    check: (answers) => expect(done(answers)).toHaveLength(1),
  },
  {
    name: 'a submission accepted, rejected, and accepted by time',
    async calls(world) {
      const { owner, id, report } = await submission(world)
      // The deadline falls 10 ms ahead, so settle_due may meet it before, between or after the
      // owner's two verdicts. Any of them may win, and therefore no check names a winner.
      await world.sql(`update mission_reports set open_until = app_time() + interval '10 ms' where id = $1`, [report])
      await world.sql('select schedule_mission($1)', [id])
      return repeat(6, (): Call[] => [
        [owner, 'review_mission_report', { p_id: report, p_accept: true }],
        [owner, 'review_mission_report', { p_id: report, p_accept: false, p_reason: 'Too dark' }],
        [null, 'settle_due'],
      ]).flat()
    },
  },
  {
    name: 'a rejected submission sent again, disputed and decided',
    async calls(world) {
      const { owner, tester, id, report } = await submission(world)
      // Rejected beforehand, so that sending again and disputing both start from a rejected
      // report.
      await world.call([owner, 'review_mission_report', { p_id: report, p_accept: false, p_reason: 'Too dark' }])
      return repeat(5, (): Call[] => [
        submit(tester, id),
        [tester, 'dispute_mission_report', { p_id: report, p_reason: 'I did it' }],
        [null, 'settle_mission_dispute', { p_report: report, p_verdict: 'tester' }],
      ]).flat()
    },
  },
  {
    name: 'disputes whose time ends shortly before their mission',
    // Four testers vote 'a'. Three of their reports are rejected and disputed, and the fourth is
    // left alone. Six judges vote on every case before the race.
    async calls(world) {
      const { owner, id } = await mission(world, 'ab')
      const voters = await testers(world, 4)
      for (const voter of voters) for (const call of [join(voter, id), submit(voter, id, 'a')]) await world.call(call)
      const reports = await world.sql<{ id: string; user_id: string }>('select id, user_id from mission_reports where mission_id = $1', [id])
      const judges = await world.members(6)
      const cases: string[] = []
      for (const report of reports.slice(0, 3)) {
        await world.call([owner, 'review_mission_report', { p_id: report.id, p_accept: false, p_reason: 'Too dark' }])
        const { value } = await world.call([report.user_id, 'dispute_mission_report', { p_id: report.id, p_reason: 'I did it' }])
        cases.push(String(value?.case_id))
        for (const judge of judges) await world.call([judge, 'cast_council_vote', { p_case: value?.case_id, p_duplicate: false }])
      }
      // Only the first two cases close, 10 ms ahead, and the mission ends 10 ms after them. The
      // third keeps its own closing time, so votes can still come in for it.
      await world.sql(`update council_cases set closes_at = app_time() + interval '10 ms' where id = any ($1)`, [cases.slice(0, 2)])
      await world.sql(`update missions set ends_at = app_time() + interval '20 ms', join_until = app_time() where id = $1`, [id])
      await world.sql('select schedule_mission($1)', [id])
      // Has not voted in any case yet, unlike the six judges, who send their vote on the third
      // case a second time.
      const last = await world.member()
      return [
        ...reports.slice(0, 3).flatMap((report): Call[] => [
          [report.user_id, 'dispute_mission_report', { p_id: report.id }], [null, 'settle_due'], [report.user_id, 'my_status'],
        ]),
        ...judges.map((judge): Call => [judge, 'cast_council_vote', { p_case: cases[2], p_duplicate: false }]),
        [last, 'cast_council_vote', { p_case: cases[2], p_duplicate: false }],
      ]
    },
    check: async (_, world) => {
      // Settles once more, so that whatever came due during the calls is dealt with before the
      // count is read.
      await world.sql('select settle_due()')
      // The vote that nobody disputed, and the two whose time ended first.
      expect(await world.sql(`select m.id from missions m where kind = 'ab' and coalesce(votes_a, 0) < 3
        and 3 = (select count(*) from mission_reports where mission_id = m.id and case_id is not null)`)).toEqual([])
    },
  },
  {
    name: 'a mission cancelled while somebody joins',
    async calls(world) {
      const { owner, id } = await mission(world)
      const [member = ''] = await testers(world, 1)
      return repeat(5, (): Call[] => [[owner, 'cancel_mission', { p_mission: id }], join(member, id)]).flat()
    },
    // Either order is fine as long as no member remains: the join is refused, or the member is
    // taken out again by the cancellation.
    check: async (_, world) => expect(await world.sql(
      `select id from missions m where status = 'cancelled' and exists (select from mission_members where mission_id = m.id)`)).toEqual([]),
  },
  {
    name: 'apps reopened while their paused missions are reviewed',
    async calls(world) {
      // Six separate submissions, so each owner has one paused app and one mission. They are
      // prepared side by side because they share no rows of their own.
      const cases = await Promise.all(repeat(6, () => submission(world)))
      const other = await world.app(await world.member())
      const calls = await Promise.all(cases.map(async ({ owner, tester, id, report }): Promise<Call[]> => {
        const [app] = await world.sql<{ id: string }>('select app_id as id from missions where id = $1', [id])
        await world.sql(`select pause_app($1, 'inactive')`, [app?.id])
        await world.report(owner, other)
        return [
          [owner, 'review_mission_report', { p_id: report, p_accept: false, p_reason: 'Too dark' }],
          [owner, 'set_app_status', { p_id: app?.id, p_status: 'active' }],
          ...repeat(3, () => join(tester, id)),
        ]
      }))
      return calls.flat()
    },
    // One reopening for each of the six owners, and none may be refused because of the review or
    // the joins running beside it.
    check: (answers) => expect(done(answers).filter(({ procedure }) => procedure === 'set_app_status')).toHaveLength(6),
  },
  {
    name: 'votes counted while the last ones come in',
    async calls(world) {
      const { id } = await mission(world, 'ab')
      const voters = await testers(world, 5)
      // All five join before join_until is set to the present, which would shut out later joins.
      for (const voter of voters) await world.call(join(voter, id))
      await world.sql(`update missions set ends_at = app_time() + interval '20 ms', join_until = app_time() where id = $1`, [id])
      await world.sql('select schedule_mission($1)', [id])
      // Indexes 1 and 3 choose 'a' and 0, 2 and 4 choose 'b', so 2 votes stand against 3 if all
      // arrive in time. The end is 20 ms ahead, and each vote comes with its own settle_due.
      return voters.flatMap((voter, index): Call[] => [submit(voter, id, index % 2 ? 'a' : 'b'), [voter, 'my_status'], [null, 'settle_due']])
    },
  },
]
