/*
 * Exercises the council, the appeals against its verdicts and the vouches for strikes. The helpers
 * build on each other: `rejection` brings a report before the council, `appeal` takes such a case
 * through its verdict and files against it, and `vouch` starts from a strike. Each hands back ids
 * and members, from which a race makes its calls or takes further steps first, such as casting all
 * votes but one. Points move in every one of these procedures, so the queries in `sums` mainly
 * hold the votes, stakes and contributions against the ledger.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, type Call, type Race, type Subsystem } from './runner/race.ts'
import type { World } from './runner/world.ts'

/**
 * Each query finds rows that break the rule in its key. For a stake of 50 the ledger must come to
 * -50 while the appeal is open or once the verdict is upheld, to +50 if it was overturned, and to
 * 0 for any other outcome. A vouch must need what its latest move left, or `start_need` if there
 * was none, and it's done exactly when it needs 0. Refunded contributions count as 0, so their
 * bookings have to cancel out.
 */
export const sums = {
  'a judge’s points and their bookings differ': `
    select v.case_id, v.voter_id from council_votes v join council_cases c on c.id = v.case_id
    where c.verdict <> 'void' and not exists (select from supreme_cases where case_id = c.id and outcome = 'overturned') and v.points <> (
      select coalesce(sum(delta), 0) from point_ledger
      where user_id = v.voter_id and ref_table = 'council_cases' and ref_id = v.case_id::text)`,
  'a closed case took votes afterwards, or miscounted': `
    select id from council_cases c where votes_total <> (select count(*) from council_votes where case_id = c.id)
      or votes_total > votes_to_close`,
  'a stake came back wrong': `
    select s.id from supreme_cases s where appellant_id is not null and (
      select coalesce(sum(delta), 0) from point_ledger where ref_table = 'supreme_cases' and ref_id = s.id::text and reason like 'supreme%'
    ) <> deposit * case when is_open or outcome = 'upheld' then -1 when outcome = 'overturned' then 1 else 0 end`,
  'more or less was paid than a vouch needed': `
    select v.id from vouch_requests v where need <> coalesce((
      select need_after from vouch_moves where request_id = v.id order by id desc limit 1), start_need)
      or need < 0 or (need = 0) <> (status = 'done')`,
  'points put into a vouch and their bookings differ': `
    select m.request_id, m.actor_id from vouch_moves m where actor_id is not null group by 1, 2
    having sum(case when refunded_at is null then -points else 0 end) <> (
      select coalesce(sum(delta), 0) from point_ledger
      where user_id = m.actor_id and ref_table = 'vouch_requests' and ref_id = m.request_id::text)`,
  'a submission cost its tester two strikes': `
    select c.subject_id, c.subject_at from strikes s join council_cases c on c.id = s.case_id
    where s.kind = 'tester' group by 1, 2 having count(*) > 1`,
}

const vote = (member: string, id: string, duplicate = true): Call => [member, 'cast_council_vote', { p_case: id, p_duplicate: duplicate }]
const judge = (member: string, id: string, duplicate: boolean): Call => [member, 'supreme_vote', { p_id: id, p_duplicate: duplicate }]

/** A rejected report before the council, with members who may judge it. */
async function rejection(world: World, judges = 12) {
  // The council members report on the same app before the tester does, which is what lets them
  // judge it. The owner's rejection then opens the case, and it's found by the report's id.
  const [owner, tester] = [await world.member(), await world.member()]
  const app = await world.app(owner)
  const council = await world.members(judges)
  for (const member of council) await world.report(member, app)
  const report = await world.report(tester, app)
  await world.call([owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'wrong app' }])
  const [found] = await world.sql<{ id: string }>('select id from council_cases where subject_id = $1', [report])
  return { owner, tester, app, council, report, id: found?.id ?? '' }
}

/** A report whose picture is before the council. */
async function suspicion(world: World) {
  // The case is opened directly in the database, without a rejection by the owner. That rejection
  // is returned as a call not yet made, so a race can choose when it meets the votes.
  const [owner, tester] = [await world.member(), await world.member()]
  const app = await world.app(owner)
  const council = await world.members(7)
  for (const member of council) await world.report(member, app)
  const report = await world.report(tester, app)
  await world.sql(`update reports set status = 'suspect' where id = $1`, [report])
  await world.sql('select open_similarity_case($1)', [report])
  const [found] = await world.sql<{ id: string }>('select id from council_cases where subject_id = $1', [report])
  const reject: Call = [owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'wrong app' }]
  return { council, reject, id: found?.id ?? '' }
}

/** An appeal against a verdict, and members who may judge it. */
async function appeal(world: World) {
  // All seven members vote against the tester, so there is a verdict before the appeal is filed.
  // The twelve of the jury are new members who took no part in the first case, and their
  // acceptance of the rules is set by hand.
  const first = await rejection(world, 7)
  for (const member of first.council) await world.call(vote(member, first.id))
  const { value } = await world.call([first.tester, 'supreme_file', { p_case: first.id, p_reason: 'Look again' }])
  const jury = await world.members(12)
  await world.sql('update profiles set rules_accepted_at = app_time() where id = any ($1)', [jury])
  return { ...first, jury, supreme: String(value?.id) }
}

/**
 * The strike has to exist before `bail_open`, which answers with the id of the request. The eight
 * helpers have far more points than they offer in any race, so their balance never decides the
 * outcome.
 */
async function vouch(world: World) {
  const asker = await world.member()
  await world.sql(`select add_strike($1, 'tester', 'Race')`, [asker])
  const { value } = await world.call([asker, 'bail_open'])
  return { asker, id: String(value?.id), helpers: await world.members(8, { points: 1000, gold_bars: 1 }) }
}

/**
 * The open cases and appeals are read once, while the list is built. An empty list leaves its
 * action out, because `oneOf` would have nothing to draw from. The new vouch makes sure that there
 * is a request to pay into.
 */
export const actions: Subsystem['actions'] = async ({ world, members }) => {
  const cases = await world.sql<{ id: string }>('select id from council_cases where is_open limit 20')
  const appeals = await world.sql<{ id: string }>('select id from supreme_cases where is_open limit 5')
  const { id } = await vouch(world)
  return [
    () => [oneOf(members), 'council_cases_for_me'],
    () => [oneOf(members), 'bail_contribute', { p_case: id, p_points: 10 }],
    ...(cases.length === 0 ? [] : [() => vote(oneOf(members), oneOf(cases).id, Math.random() < 0.5)]),
    ...(appeals.length === 0 ? [] : [() => judge(oneOf(members), oneOf(appeals).id, Math.random() < 0.5)]),
  ]
}

export const races: Race[] = [
  {
    name: 'more votes than close a case, some sent twice',
    // Each of the twelve members votes twice with the same opinion. The remainder by 3 makes
    // indexes 0, 3, 6 and 9 vote false and the other eight true, so the case gets mixed votes.
    async calls(world) {
      const { council, id } = await rejection(world)
      return council.flatMap((member, index) => [vote(member, id, index % 3 > 0), vote(member, id, index % 3 > 0)])
    },
    // The first line proves that a vote did close the case, without which the race would show
    // nothing. The second finds cases that have enough votes but stayed open.
    check: async (answers, world) => {
      expect(answers.filter(({ value }) => value?.closed_now).length).toBeGreaterThan(0)
      expect(await world.sql('select id from council_cases where is_open and votes_total >= votes_to_close')).toEqual([])
    },
  },
  {
    name: 'the last vote while time closes the case and its report is sent again',
    // Six of seven votes are cast beforehand, and the time limit is set 10 ms ahead. The seventh
    // vote, the settlement and a new report can therefore each come before or after the end.
    async calls(world) {
      const { council, tester, app, id } = await rejection(world, 7)
      for (const member of council.slice(1)) await world.call(vote(member, id))
      await world.sql(`update council_cases set closes_at = app_time() + interval '10 ms' where id = $1`, [id])
      return repeat(5, (): Call[] => [
        vote(council[0] as string, id), [null, 'settle_due'], [tester, 'submit_report', { p_app: app, p_images: world.shots() }],
        [tester, 'my_status'],
      ]).flat()
    },
  },
  {
    name: 'a suspect report rejected while the council votes',
    // Seven votes meet three rejections by the owner. Both sides want to decide about the same
    // report, so they need the case and the report at once.
    async calls(world) {
      const { council, reject, id } = await suspicion(world)
      return [...council.map((member) => vote(member, id)), ...repeat(3, () => reject)]
    },
  },
  {
    name: 'a suspect report rejected when the council’s time is over',
    // Six votes are in and the time is up before the first call is made. The case is still open
    // then, so whichever call comes first finds it overdue.
    async calls(world) {
      const { council, reject, id } = await suspicion(world)
      for (const member of council.slice(1)) await world.call(vote(member, id, false))
      await world.sql('update council_cases set closes_at = app_time() where id = $1', [id])
      return [...repeat(3, () => reject), ...council.flatMap((member): Call[] => [vote(member, id, false), [member, 'my_status']]), [null, 'settle_due']]
    },
    // A rejection by the owner may void a case only while its time runs. One that closed after
    // `closes_at` has to carry a verdict from the votes already cast.
    check: async (_, world) =>
      expect(await world.sql(`select id from council_cases where verdict = 'void' and closed_at > closes_at`)).toEqual([]),
  },
  {
    name: 'one case appealed by everybody who lost',
    // Five votes against two give a verdict with losers on the council as well as the tester. All
    // eight people file twice, which makes 16 attempts on one case.
    async calls(world) {
      const { council, tester, id } = await rejection(world, 7)
      for (const [index, member] of council.entries()) await world.call(vote(member, id, index < 5))
      return [tester, ...council].flatMap((member) => repeat(2, (): Call => [member, 'supreme_file', { p_case: id, p_reason: 'Look again' }]))
    },
    // Several answers may succeed, but they must all name the same appeal. The size would be 0 if
    // none had succeeded, so that fails too.
    check: (answers) => expect(new Set(done(answers).map(({ value }) => value?.id)).size).toBe(1),
  },
  {
    name: 'the last votes on an appeal, while the strike is vouched for',
    // The tester's strike comes from the verdict that the appeal attacks. If the jury overturns
    // it, the vouch loses its reason while six helpers are paying 20 points each into it.
    async calls(world) {
      const { tester, jury, supreme } = await appeal(world)
      const { value } = await world.call([tester, 'bail_open'])
      const helpers = await world.members(6, { points: 1000 })
      return [
        ...jury.flatMap((member) => [judge(member, supreme, false), judge(member, supreme, false)]),
        ...helpers.map((member): Call => [member, 'bail_contribute', { p_case: value?.id, p_points: 20 }]),
      ]
    },
    // At least one vote must report that it closed the appeal, otherwise the race never reached
    // the moment it is about.
    check: (answers) => expect(answers.filter(({ value }) => value?.closed_now).length).toBeGreaterThan(0),
  },
  {
    name: 'the last points of a vouch paid by many',
    async calls(world) {
      const { id, helpers } = await vouch(world)
      return helpers.map((member): Call => [member, 'bail_contribute', { p_case: id, p_points: 50 }])
    },
    // Eight helpers offer 50 points each. The first payment has to leave a rest and the second has
    // to end it, so the six others must be turned down.
    check: (answers) => expect(done(answers)).toHaveLength(2),
  },
  {
    name: 'hammers, gold bars and points on one vouch',
    // The first two helpers get 1000 wins as judges, and `on conflict do nothing` keeps a row that
    // exists already. Every helper then tries all the ways to move the need, among them two
    // judgements in opposite directions.
    async calls(world) {
      const { id, helpers } = await vouch(world)
      await world.sql('insert into council_judges (user_id, wins) select unnest($1::uuid[]), 1000 on conflict do nothing', [helpers.slice(0, 2)])
      return helpers.flatMap((member): Call[] => [
        [member, 'bail_contribute', { p_case: id, p_points: 40 }], [member, 'bail_gold', { p_case: id }],
        [member, 'bail_judge', { p_case: id, p_up: true }], [member, 'bail_judge', { p_case: id, p_up: false }],
      ])
    },
  },
  {
    name: 'a strike that runs out while others pay for it',
    // The request runs out 10 ms after the preparation, so payments fall on both sides of its end.
    // Each is paired with a settlement, which may close the request between two of them.
    async calls(world) {
      const { id, helpers } = await vouch(world)
      await world.sql(`update vouch_requests set expires_at = app_time() + interval '10 ms' where id = $1`, [id])
      return helpers.flatMap((member): Call[] => [[member, 'bail_contribute', { p_case: id, p_points: 30 }], [null, 'settle_due']])
    },
  },
  {
    name: 'an app and accounts leave while their case is judged',
    deletes: true,
    // Two separate cases run side by side. In the first the app under judgement is deleted, in the
    // second the accounts of its owner and of a juror who also votes.
    async calls(world) {
      const one = await rejection(world, 7)
      const other = await appeal(world)
      return [
        ...one.council.map((member) => vote(member, one.id)), [one.owner, 'delete_app', { p_app: one.app }],
        ...other.jury.map((member) => judge(member, other.supreme, false)), [other.owner, 'delete_my_account'], [other.jury[0] as string, 'delete_my_account'],
      ]
    },
  },
]
