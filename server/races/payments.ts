/*
 * Prepares missions paid in dong, with their escrow, payouts and accounts, and builds calls that
 * move the same money or gems at once. Most states are written straight into the tables, since a
 * race needs a mission that is already approved, finished or overdue. Calls with a null caller
 * stand for the desk, the bank and the timed settlement, the others for owners, testers and
 * donors. Checks look at sums of amounts, at whether repeated calls are still answered, and at
 * rows left after an account is gone.
 */
import { expect } from 'vitest'
import { moneySums } from '../moneySums.ts'
import { done, oneOf, repeat, type Call, type Race, type Subsystem } from './runner/race.ts'
import type { World } from './runner/world.ts'

/**
 * The money rules are kept outside the races, so a change in that module also changes what is
 * asked here.
 */
export const sums = moneySums

interface Mission {
  status?: string
  places?: number
  /** Came in by bank. */
  held?: number
}

/** One that pays 10,000 dong a tester. */
async function paidMission(world: World, owner: string, { status = 'open', places = 2, held = 0 }: Mission = {}): Promise<string> {
  // Switches the features on for the whole world, so races that use this helper need not do it
  // themselves.
  await world.sql(`update app_settings set vnd_mission_enabled = true, donate_enabled = true`)
  // Inserted as open even when a finished mission is wanted. The status changes only after the
  // paid_missions row exists, while finished_at is filled at once.
  const [mission] = await world.sql<{ id: string }>(
    `insert into missions (app_id, owner_id, currency, kind, title, max_participants, days, reward, status, opens_at, finished_at)
     values ($1, $2, 'vnd', 'daily', 'Race', $3, 3, 0, 'open', app_time(), case $4 when 'finished' then app_time() end) returning id`,
    [await world.app(owner), owner, places, status])
  const id = mission?.id ?? ''
  // The deposit is 10,000 for each place, so 20,000 with the default of 2, and the fee is 0. A
  // finished mission is also marked as settled, with its money kept.
  await world.sql(
    `insert into paid_missions (mission_id, owner_id, owner_name, title, app_name, reward, per_tester, deposit, fee, code, gem_fee, gem_stake, approved_at, settled_at, keep)
     values ($1, $2, 'Owner', 'Race', 'App', 10000, 10000, 10000 * $3::int, 0, new_transfer_code('QM'), 0, 1, app_time(),
       case $4 when 'finished' then app_time() end, $4 = 'finished')`, [id, owner, places, status])
  await (status === 'finished'
    ? world.sql(`update missions set status = 'finished' where id = $1`, [id])
    : world.sql('select advance_mission($1::uuid)', [id]))
  // Money held is a row in escrow_moves. It is written last, after the status is final, and not at
  // all for 0.
  if (held > 0) await world.sql(`insert into escrow_moves (mission_id, kind, amount) values ($1, 'admin', $2)`, [id, held])
  return id
}

/**
 * Starts a payout in any status without playing through the steps before it. Its report_id is a
 * random uuid, so no report stands behind it, and its stored account is empty although the tester
 * has one in payout_accounts.
 */
async function payout(world: World, status: string, held = 0) {
  const [owner = '', tester = ''] = await world.members(2)
  const mission = await paidMission(world, owner, { held })
  await world.sql(`insert into payout_accounts values ($1, '970436', 'Vietcombank', '12345', 'AN', '0912345678', app_time())`, [tester])
  const [row] = await world.sql<{ id: string }>(
    `insert into payouts (mission_id, report_id, owner_id, tester_id, tester_name, amount, status, account, next_at)
     values ($1, gen_random_uuid(), $2, $3, 'An', 10000, $4, '{}', app_time()) returning id`, [mission, owner, tester, status])
  return { owner, tester, id: row?.id ?? '' }
}

const proof = (member: string) => `payments/${member}/1.jpg`
/**
 * The braces make a Postgres array literal with one element, as the procedure takes a list of
 * payouts.
 */
const markPaid = (owner: string, id: string): Call => [owner, 'vnd_owner_mark_paid', { p_payout_ids: `{${id}}`, p_proof_key: proof(owner) }]
/**
 * A note goes along only when the tester says that nothing came.
 */
const confirm = (tester: string, id: string, received = true): Call =>
  [tester, 'vnd_tester_confirm', { p_payout_id: id, p_received: received, p_note: received ? null : 'Nothing came' }]
const decide = (id: string, status: string): Call => [null, 'desk_decide_payout', { p_payout: id, p_status: status }]
/**
 * Different numbers give different accounts: index 3 becomes 10003, so each call is a real change.
 */
const account = (tester: string, number: number): Call => [tester, 'set_payout_account', {
  p_bank_code: '970436', p_bank_name: 'Vietcombank', p_account_no: String(10_000 + number), p_holder: 'AN', p_phone: '0912345678',
}]

export const actions: Subsystem['actions'] = ({ members }) => [
  () => [oneOf(members), 'my_vnd'],
  () => account(oneOf(members), Math.floor(Math.random() * 1000)),
  () => [oneOf(members), 'donate_start', { p_amount: 5_000 }],
]

export const races: Race[] = [
  {
    name: 'one balance for two missions, while its owner wants it back',
    // The finished mission leaves 30,000 to use, while the two open ones ask for 20,000 each,
    // 40,000 together. The eight uses alternate between them and meet four withdrawals and four
    // requests to keep the money.
    async calls(world) {
      const owner = await world.member()
      await paidMission(world, owner, { status: 'finished', held: 30_000 })
      const missions = [await paidMission(world, owner), await paidMission(world, owner)]
      return repeat(8, (index): Call => [owner, 'vnd_balance_use', { p_mission: missions[index % 2], p_amount: null }])
        .concat(repeat(4, () => [owner, 'vnd_balance_withdraw']), repeat(4, () => [owner, 'vnd_balance_keep']))
    },
    // An upper limit and not an exact sum, since a withdrawal may come first and leave nothing to
    // use.
    check: (answers) => expect(done(answers).reduce((sum, { value }) => sum + Number(value?.used ?? 0), 0)).toBeLessThanOrEqual(30_000),
  },
  {
    name: 'a payment confirmed, disputed and decided at once',
    async calls(world) {
      // The payout is 10,000 and the mission holds exactly that much, so it can be covered only
      // once. Confirming, denying, deciding, cancelling and marking as paid all aim at this one
      // row.
      const { owner, tester, id } = await payout(world, 'overdue', 10_000)
      return repeat(6, () => confirm(tester, id)).concat(
        repeat(3, () => confirm(tester, id, false)), repeat(6, () => decide(id, 'admin_paid')), repeat(3, () => decide(id, 'cancelled')),
        repeat(3, () => markPaid(owner, id)), [[null, 'settle_due']])
    },
  },
  {
    name: 'the last gems staked in two missions',
    async calls(world) {
      const [owner = '', tester = ''] = await world.members(2)
      const missions = [await paidMission(world, owner), await paidMission(world, owner)]
      // Raises the stake from the 1 that paidMission writes to 2 on both missions. It has to
      // happen before the joins are sent.
      await world.sql('update paid_missions set gem_stake = 2 where mission_id = any ($1)', [missions])
      await world.experience([tester])
      await world.sql(`update apps set production_at = '2020-01-01' where id = $1`, [await world.app(tester)])
      return repeat(5, () => missions.map((mission): Call =>
        [tester, 'join_vnd_mission', { p_mission: mission, p_terms: true, p_accept_risk: true }])).flat()
    },
    async check(answers, world) {
      // Makes sure that a join went through, because the next query would also be empty if all
      // were refused.
      expect(done(answers).length).toBeGreaterThan(0)
      expect(await world.sql('select user_id from mission_members where gems > 0 group by 1 having count(*) > 1')).toEqual([])
    },
  },
  {
    name: 'a mission cancelled by its owner and refused by an administrator gives one gem back',
    async calls(world) {
      const owner = await world.member()
      await world.experience([owner])
      // Needed here because this race creates its mission through the procedure and not through
      // paidMission, which otherwise sets it. That way the gem is really taken and can be given
      // back.
      await world.sql('update app_settings set vnd_mission_enabled = true')
      const created = await world.call([owner, 'create_vnd_mission', {
        p_app: await world.app(owner), p_kind: 'daily', p_title: 'Race', p_description: null, p_max_participants: 2, p_days: 3, p_reward_vnd: 10_000,
        p_min_screens: 1, p_min_words: 0, p_streak_days: null, p_terms: true, p_gem_deposit: 1 }])
      const id = created.value?.id
      return repeat(5, (): Call[] => [
        [owner, 'cancel_mission', { p_mission: id }], [null, 'desk_decide_mission', { p_mission: id, p_reject_reason: 'Race' }]]).flat()
    },
    check: async (answers, world) => {
      // All ten calls must be done, so cancelling or refusing a mission that is already closed has
      // to be answered and not fail.
      expect(done(answers)).toHaveLength(answers.length)
      expect(await world.sql('select id from profiles where gems_spent > 0')).toEqual([])
    },
  },
  {
    name: 'an owner reports a transfer while the tester changes the account',
    async calls(world) {
      const { owner, tester, id } = await payout(world, 'waiting_account')
      // The payout waits for an account. Eight transfers are reported while the account changes
      // eight times, and the check accepts no refusal among these or the three calls that follow.
      return repeat(8, () => markPaid(owner, id)).concat(repeat(8, (index) => account(tester, index)), [[null, 'settle_due'], [owner, 'my_vnd'], [tester, 'my_vnd']])
    },
    check: (answers) => expect(done(answers).length).toBe(answers.length),
  },
  {
    name: 'testers leave while their work is accepted',
    // One owner and 12 testers in a mission with 20 places. Members and reports are inserted
    // directly, then 12 account deletions meet 12 acceptances by the owner.
    async calls(world) {
      const [owner = '', ...testers] = await world.members(13)
      const mission = await paidMission(world, owner, { places: 20 })
      await world.sql('insert into mission_members (mission_id, user_id, deposit) select $1, unnest($2::uuid[]), 0', [mission, testers])
      const work = await world.sql<{ id: string }>(
        `insert into mission_reports (mission_id, user_id, open_until) select $1, unnest($2::uuid[]), app_time() + interval '1 day' returning id`, [mission, testers])
      return testers.map((tester): Call => [tester, 'delete_my_account']).concat(
        work.map(({ id }): Call => [owner, 'review_mission_report', { p_id: id, p_accept: true }]))
    },
  },
  {
    name: 'owners leave while testers join, and for some a deposit arrives',
    // Eight owners and eight testers, each tester joining the mission at their own index. Only
    // missions 4 to 7 have their codes read, so four of the leaving owners also get a transfer of
    // 5,000.
    async calls(world) {
      const people = await world.members(16)
      const [owners, testers] = [people.slice(0, 8), people.slice(8)]
      await world.experience(testers)
      const missions = await Promise.all(owners.map(async (owner) => paidMission(world, owner)))
      for (const tester of testers) await world.sql(`update apps set production_at = '2020-01-01' where id = $1`, [await world.app(tester)])
      const codes = await world.sql<{ code: string }>('select code from paid_missions where mission_id = any ($1)', [missions.slice(4)])
      return owners.map((owner): Call => [owner, 'delete_my_account']).concat(
        testers.map((tester, index): Call => [tester, 'join_vnd_mission', { p_mission: missions[index], p_terms: true, p_accept_risk: true }]),
        codes.map(({ code }): Call => [null, 'receive_transfer', { p_reference: crypto.randomUUID(), p_message: code, p_amount: 5_000 }]))
    },
    async check(_, world) {
      // Finds missions whose owner has no profile any more. The mission's money record has to
      // outlive the account for this to return anything, and the count below keeps the test on
      // settled from passing on an empty list.
      const left = await world.sql<{ settled: boolean }>(
        'select settled_at is not null as settled from paid_missions where not exists (select from profiles where id = owner_id)')
      expect(left.length).toBeGreaterThanOrEqual(4)
      // What comes later can be refunded.
      expect(left.every(({ settled }) => settled)).toBe(true)
    },
  },
  {
    name: 'a refund for an owner who has left, sent again and again',
    async calls(world) {
      const mission = await paidMission(world, await world.member(), { status: 'finished', held: 30_000 })
      // A random owner id leaves the row pointing to no profile, as after a deletion, and keep =
      // false releases the 30,000 for a refund.
      const [left] = await world.sql<{ owner: string }>(
        'update paid_missions set owner_id = gen_random_uuid(), keep = false where mission_id = $1 returning owner_id as owner', [mission])
      return repeat(12, () => [null, 'desk_refund', { p_owner: left?.owner }])
    },
    // Comparing whole lists also asks that all 12 calls are done. Each has to name the same
    // 30,000, so a repeated call must give the first answer again.
    check: (answers) => expect(done(answers).map(({ value }) => value?.amount)).toEqual(answers.map(() => 30_000)),
  },
  {
    name: 'one transfer that the bank tells of again and again',
    async calls(world) {
      const owner = await world.member()
      const mission = await paidMission(world, owner)
      const [paid] = await world.sql<{ code: string }>('select code from paid_missions where mission_id = $1', [mission])
      const [reference, donor] = [crypto.randomUUID(), await world.member()]
      const order = await world.call([donor, 'donate_start', { p_amount: 5_000 }])
      // The reference tells one transfer from another. Ten calls repeat the first with the
      // mission's code, and ten repeat a second with the donation's code.
      const arrives = (key: string, message: unknown): Call => [null, 'receive_transfer', { p_reference: key, p_message: message, p_amount: 5_000 }]
      return repeat(10, () => arrives(reference, paid?.code)).concat(
        repeat(10, () => arrives(`${reference} 2`, order.value?.code)), repeat(4, () => [donor, 'donate_start', { p_amount: 6_000 }]),
        [[owner, 'cancel_mission', { p_mission: mission }]])
    },
    // None of the 25 calls may fail: a transfer told of again has to be answered like the first,
    // also when the mission has been cancelled in between.
    check: (answers) => expect(done(answers).length).toBe(answers.length),
  },
]
