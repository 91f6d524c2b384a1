/*
 * Races the life of a report: submitting, reviewing, settling by time or council, gifts and
 * replies. Preparation goes through the same procedures that are raced, so reports start in a
 * state that the database itself produced. The check runs after rounds of other subsystems' races,
 * too, and the sums after their last round. The actions draw random members, apps and recent
 * reports for the mixed race.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, type Call, type Race, type Subsystem } from './runner/race.ts'

/**
 * Each query lists what is wrong, so an empty result passes. The condition a.id < b.id shows a
 * pair of gifts once and keeps a gift from matching itself. Two gifts between the same members
 * must lie at least 3 * 86400 - 1 = 259199 seconds apart, one second less than three days.
 */
export const sums = {
  'a review was paid twice': `
    select ref_id from point_ledger where reason = 'review_bonus' group by 1 having count(*) > 1`,
  'a report and its points differ': `
    select id from reports r where points_awarded <> (
      select coalesce(sum(delta), 0) from point_ledger
      where user_id = r.tester_id and reason = 'test_report' and ref_id = r.id::text)`,
  'a gift was given twice': `
    select a.giver_id, a.receiver_id from feedback_gifts a
    join feedback_gifts b on a.giver_id = b.giver_id and a.receiver_id = b.receiver_id and a.id < b.id
    where abs(extract(epoch from a.created_at - b.created_at)) < 3 * 86400 - 1`,
}

/**
 * A submission that answered without an error must have left its report in the table. A round
 * without submissions passes an empty list and finds nothing.
 */
export const check: Subsystem['check'] = async (answers, world) => {
  const sent = done(answers).filter(({ procedure }) => procedure === 'submit_report').map(({ value }) => value?.id)
  expect(await world.sql('select id from unnest($1::uuid[]) id where id not in (select id from reports)', [sent])).toEqual([])
}

/**
 * Runs once for each round, before the calls go out. The reports are read here and not in each
 * call, so up to 60 of them are shared by all the calls about received reports, which makes
 * several hit the same one.
 */
export const actions: Subsystem['actions'] = async ({ world, members, apps }) => {
  const reports = await world.sql<{ id: string; owner_id: string }>(
    `select r.id, a.owner_id from reports r join apps a on a.id = r.app_id
     where a.id = any ($1) order by r.created_at desc limit 60`, [apps.map(({ id }) => id)])
  // The caller is the owner of the drawn report, so the call gets past the question of whose
  // report it is. An empty list would give no report to read from, which is why the list below
  // leaves these actions out then.
  const received = (procedure: string, values: object) => (): Call => {
    const report = oneOf(reports)
    return [report.owner_id, procedure, { p_report: report.id, ...values }]
  }
  // The values come from a function so that each call gets new pictures; a plain object would
  // share them among all twenty. Member and app are drawn independently, so members may also hit
  // their own app.
  const tested = (procedure: string, values?: () => object) => (): Call =>
    [oneOf(members), procedure, { p_app: oneOf(apps).id, ...values?.() }]
  const comment = 'It starts and all of its buttons do what they say on this phone'
  return [
    tested('submit_report', () => ({ p_images: world.shots(), p_comment: comment })),
    tested('submit_report', () => ({ p_images: world.shots() })),
    tested('mark_installed'),
    tested('report_block'),
    () => [oneOf(members), 'owner_pending_reports'],
    ...(reports.length === 0 ? [] : [
      received('review_report', { p_accept: true }),
      received('review_report', { p_accept: false, p_reason: 'wrong app' }),
      received('gift_points', { p_amount: 3 }),
      received('reply_report', { p_message: 'Thanks' }),
    ]),
  ]
}

export const races: Race[] = [
  {
    name: 'the same report submitted twice',
    // Each call brings a different picture, so the one success has to come from the rule about
    // tester and app, not from a repeated picture.
    async calls(world) {
      const [owner, tester] = [await world.member(), await world.member()]
      const app = await world.app(owner)
      return repeat(20, () => [tester, 'submit_report', { p_app: app, p_images: world.shots() }])
    },
    check: (answers) => expect(done(answers)).toHaveLength(1),
  },
  {
    name: 'a report accepted, rejected, and accepted by time',
    async calls(world) {
      const [owner, tester] = [await world.member(), await world.member()]
      const report = await world.report(tester, await world.app(owner))
      // Brings the deadline so close that it passes around the time of the calls, and settle_due
      // competes with both reviews.
      await world.sql(`update reports set review_deadline = app_time() + interval '10 ms' where id = $1`, [report])
      return repeat(10, (): Call[] => [
        [owner, 'review_report', { p_report: report, p_accept: true }],
        [owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'wrong app' }],
        [null, 'settle_due'],
      ]).flat()
    },
    // One decision may change the report. None is allowed as well, since the deadline can settle
    // it before a review arrives.
    check: (answers) => expect(answers.filter(({ value }) => value?.changed).length).toBeLessThan(2),
  },
  {
    name: 'a rejected report sent again while the council overturns it',
    // The rejection comes before the race, so that the council has something to overturn. There is
    // no check: either side may win, as long as each call succeeds or is refused and the sums
    // still hold.
    async calls(world) {
      const [owner, tester] = [await world.member(), await world.member()]
      const app = await world.app(owner)
      const report = await world.report(tester, app)
      await world.call([owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'wrong app' }])
      return repeat(6, (): Call[] => [
        [tester, 'submit_report', { p_app: app, p_images: world.shots() }],
        [null, 'settle_report', { p_report: report, p_status: 'accepted', p_by: 'council' }],
      ]).flat()
    },
  },
  {
    name: 'an app that gets its last testers while others are turned down',
    // Twelve reports already wait when four newcomers submit and three of the twelve are rejected,
    // so places are taken and freed on the same app at once. If all seven calls succeed, 12 + 4 -
    // 3 = 13 reports remain that were not rejected.
    async calls(world) {
      const app = await world.app(await world.member())
      const reports: string[] = []
      for (const tester of await world.members(12)) reports.push(await world.report(tester, app))
      return [
        ...(await world.members(4)).map((tester): Call => [tester, 'submit_report', { p_app: app, p_images: world.shots() }]),
        ...reports.slice(0, 3).map((report): Call => [null, 'settle_report', { p_report: report, p_status: 'rejected', p_by: 'council' }]),
      ]
    },
    // Whoever could test it must find it.
    async check(answers, world) {
      expect(done(answers)).toHaveLength(answers.length)
      // Both are made after the race: a member who has tested nothing yet, and an app that is not
      // the raced one.
      const [newcomer, other] = [await world.member(), await world.app(await world.member())]
      // Earlier rounds left active apps in the same database, and one of them could make the
      // answer below true by itself. The first answer belongs to a submission, so its id leads to
      // the app of this round, which stays as it is.
      await world.sql(`update apps set status = 'completed' where id <> $1 and status = 'active'
        and id not in (select app_id from reports where id = $2)`, [other, answers[0]?.value?.id])
      expect(await world.sql('select others_lack_testers($1, $2) as found', [other, newcomer])).toEqual([{ found: true }])
    },
  },
  {
    name: 'one tester on one app: installed, reported, not downloadable',
    // Eight testers send four calls each, 32 in all, on the same app. Their order is open, so
    // refusals are fine; a deadlock or a wait that is too long fails the race.
    async calls(world) {
      const app = await world.app(await world.member())
      return (await world.members(8)).flatMap((tester): Call[] => [
        [tester, 'mark_installed', { p_app: app }],
        [tester, 'submit_report', { p_app: app, p_images: world.shots() }],
        [tester, 'mark_installed', { p_app: app }],
        [tester, 'report_block', { p_app: app }],
      ])
    },
  },
  {
    name: 'the same gift twice',
    async calls(world) {
      // 15 - 10 = 5, which is too little for a second gift of 10. So each of the twenty answers
      // must show 5, whether its call gave the points or came later.
      const [owner, tester] = [await world.member({ points: 15 }), await world.member()]
      const report = await world.report(tester, await world.app(owner))
      return repeat(20, () => [owner, 'gift_points', { p_report: report, p_amount: 10 }])
    },
    // The others count as calls whose answer got lost.
    check: (answers) => expect(done(answers).map(({ value }) => value?.my_points)).toEqual(repeat(20, () => 5)),
  },
  {
    name: 'the same pictures added and the same reply sent twice',
    async calls(world) {
      const [owner, tester] = [await world.member(), await world.member()]
      const report = await world.report(tester, await world.app(owner))
      // Made once for all ten calls, unlike in the races above, so that the same picture arrives
      // again and again.
      const shots = world.shots()
      return repeat(10, (): Call[] => [
        [tester, 'add_report_images', { p_report: report, p_images: shots, p_comment: 'More of it' }],
        [owner, 'reply_report', { p_report: report, p_message: 'Thanks' }],
      ]).flat()
    },
    // The first answer comes from add_report_images, and its id is taken for the report. Ten equal
    // replies must leave one row, and as many different public_ids as rows means that no picture
    // was stored twice.
    async check(answers, world) {
      expect(done(answers)).toHaveLength(answers.length)
      const report = answers[0]?.value?.id
      expect(await world.sql(`select (select count(*)::int from feedback_replies where subject_id = r.id) as replies,
        (select count(distinct public_id) = count(*) from report_images where report_id = r.id) as once from reports r where id = $1`, [report]))
        .toEqual([{ replies: 1, once: true }])
    },
  },
  {
    name: 'members who give to each other',
    // Six members with five others each make 30 gifts, and for each gift there is one in the
    // opposite direction. Such pairs can lock the same two members in opposite order, and a
    // deadlock fails the race.
    async calls(world) {
      const people = await world.members(6)
      const apps = await world.apps(people)
      const calls: Call[] = []
      for (const [index, owner] of people.entries()) {
        for (const tester of people.filter((member) => member !== owner)) {
          calls.push([owner, 'gift_points', { p_report: await world.report(tester, apps[index] as string), p_amount: 3 }])
        }
      }
      return calls
    },
    // Nobody can run out of points: each starts with 100 and gives 5 * 3 = 15.
    check: (answers) => expect(done(answers)).toHaveLength(answers.length),
  },
]
