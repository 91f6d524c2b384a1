// @vitest-environment node
import { beforeAll, describe, expect, it } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

type Answer = Record<string, unknown>
interface Payout extends Answer { id: string; status: string }
interface Vnd extends Answer { owe: Payout[]; receive: Payout[]; wallet: Answer; escrows: Answer[]; ledger: Answer[] }

let db: Awaited<ReturnType<typeof openTestDatabase>>
let others: string
// These settings hold for the whole file. Ten reports earn a gem, the fee is a tenth, and nobody
// is paused for inactivity. A test that changes one of them has to set it back, because the tests
// share this database.
beforeAll(async () => {
  db = await openTestDatabase()
  await db.set(`perk_reports_per_slot = 10, inactive_pause_hours = 0, quota_gate = false, vnd_mission_enabled = true, donate_enabled = true,
    vnd_fee_percent = 10, vnd_bank_code = '970436', vnd_bank_account = '123', vnd_bank_holder = 'HA'`)
  // The app to which all members made below have sent their earlier reports.
  others = await db.app(await db.person())
}, 60_000)

const refusal = (message: string) => expect.objectContaining({ message })
/**
 * Calls a function with the rights of the test's own connection, not as a member, which is how the
 * bank and the administrator's desk are played here. Each value becomes a numbered parameter: two
 * values give `call($1, $2)`.
 */
const desk = async (call: string, ...values: unknown[]) =>
  (await db.rows<{ answer: unknown }>(`select ${call}(${values.map((_, index) => `$${index + 1}`).join(', ')}) as answer`, values))[0]?.answer
/**
 * Moves the clock on and lets settle_due act on the new time. Shifts add up within the file, so
 * tests speak of spans and not of dates.
 */
const pass = (interval: string) => db.rows(`select set_app_clock((select ahead + $1::interval from app_clock)), settle_due()`, [interval])

/** Has an app that counts, five gems and a report of this week. */
async function member(changes: Answer = {}) {
  const id = await db.person(changes)
  await db.app(id, { status: 'active', production_at: '2020-01-01' })
  // n runs from 0 to 49 and gives one accepted report for each of 50 days. At ten reports a gem
  // that makes five gems; n = 0 to 6 supply the recent ones.
  await db.rows(`insert into reports (app_id, tester_id, day, status, created_at)
    select $1, $2, quota_day() - n, 'accepted', app_time() - make_interval(days => n) from generate_series(0, 49) n`, [others, id])
  return id
}

/**
 * The mission on which most sums below rest: 2 places x 10,000 = 20,000, and a tenth as fee, so
 * the full deposit is 22,000.
 */
const wishes = {
  p_kind: 'daily', p_title: 'Test the search', p_description: null, p_max_participants: 2, p_days: 3, p_reward_vnd: 10_000, p_min_screens: 1,
  p_min_words: 3, p_streak_days: null, p_terms: true, p_gem_deposit: 2,
}
async function mission(changes: Answer = {}, isApproved = true) {
  const owner = await member()
  const app = await db.app(owner)
  // The changes are spread last and so win over the wishes.
  const { id } = await db.call<{ id: string }>(owner, 'create_vnd_mission', { p_app: app, ...wishes, ...changes })
  // A null reason approves the mission; a text would reject it.
  if (isApproved) await desk('desk_decide_mission', id, null)
  return { owner, app, id }
}
const detail = (user: string, id: string) => db.call<Answer & { reports: Answer[] }>(user, 'mission_detail', { p_mission: id })
const vnd = (user: string) => db.call<Vnd>(user, 'my_vnd')
const join = (user: string, id: string, p_accept_risk = true) => db.call(user, 'join_vnd_mission', { p_mission: id, p_terms: true, p_accept_risk })
const gemsSpent = async (user: string) => (await db.rows<{ gems_spent: number }>('select gems_spent from profiles where id = $1', [user]))[0]?.gems_spent
/**
 * The default reference consists of mission and amount, so paying the same amount twice looks like
 * one bank transfer reported twice. Pass a reference of your own for a second real one. The code
 * is written in small letters with a blank inside, so each deposit also tests that it is still
 * recognised.
 */
const deposit = async (owner: string, id: string, amount: number, reference = `${id}${amount}`) =>
  desk('receive_transfer', reference, `ck tu an ${String((await detail(owner, id)).escrow_code).toLowerCase().replace('q', 'q ')} cam on`, amount)
/**
 * Holder and numbers are untidy on purpose; the test of a payout checks the tidied forms that are
 * stored.
 */
const account = (user: string, changes: Answer = {}) => db.call<Answer>(user, 'set_payout_account', {
  p_bank_code: '970436', p_bank_name: 'Vietcombank', p_account_no: '0123 456 789', p_holder: ' nguyen  an ', p_phone: '+84901234567', ...changes })

const submit = (user: string, id: string) => db.call(user, 'submit_mission_report', {
  p_mission: id, p_comment: 'It works well', p_images: JSON.stringify([{ url: 'https://a.example/1.jpg', path: 'a' }]) })

/** A tester whose work the owner has accepted. */
async function acceptedTester(owner: string, id: string) {
  const tester = await member()
  await join(tester, id)
  await submit(tester, id)
  // Looks for the tester's own report, since another tester may have sent one to the same mission.
  const work = (await detail(owner, id)).reports.find(({ user_id }) => user_id === tester)
  await db.call(owner, 'review_mission_report', { p_id: work?.id, p_accept: true })
  return { tester, report: String(work?.id) }
}

/** A payment that the owner has to make now. */
async function duePayout() {
  const { owner, id } = await mission()
  const { tester } = await acceptedTester(owner, id)
  await account(tester)
  // An account has to stay unchanged for seven days before a payout to it falls due; the extra
  // minute steps over the limit.
  await pass('7 days 1 minute')
  const [due] = (await vnd(owner)).owe
  return { owner, tester, due }
}

/**
 * Joins title and body of the English text with a colon. concat_ws leaves out a missing one.
 */
const told = async (user: string, kind: string) =>
  (await db.rows<{ text: string }>(`select concat_ws(': ', data ->> 'title_en', data ->> 'body_en') as text from notifications
    where user_id = $1 and kind = $2 order by id`, [user, kind])).map(({ text }) => text)
const proof = (user: string) => `payments/${user}/transfer.jpg`
const payOut = async (owner: string, ids: (string | undefined)[]) => db.call(owner, 'vnd_owner_mark_paid', { p_payout_ids: ids, p_proof_key: proof(owner) })

describe('a paid mission', () => {
  it('is seen by nobody before it is approved, costs a gem and asks for the exact deposit', async () => {
    const { owner, app, id } = await mission({ p_days: 7 }, false)
    const stranger = await member()
    await expect(detail(stranger, id)).rejects.toThrow()
    // 2 x 10,000; a tenth; days 4 to 7 at 1,000 to 4,000.
    expect(await detail(owner, id)).toMatchObject({ status: 'pending_approval', currency: 'vnd', escrow_required: 20_000, fee_vnd: 12_000, gold_deposit: 0 })
    expect(await gemsSpent(owner)).toBe(1)
    await pass('50 seconds')
    // The same request 50 seconds later counts as a repetition: it returns the first mission's id
    // and costs no second gem.
    const again = await db.call<{ id: string }>(owner, 'create_vnd_mission', { p_app: app, ...wishes, p_days: 7 })
    expect([again.id, await gemsSpent(owner)]).toEqual([id, 1])
    // A blank reason is neither an approval nor a rejection. It is refused, and the mission stays
    // undecided for the next line.
    await expect(desk('desk_decide_mission', id, ' ')).rejects.toThrow('lý do')
    await desk('desk_decide_mission', id, 'The text is unclear')
    expect(await detail(owner, id)).toMatchObject({ status: 'cancelled', reject_reason: 'The text is unclear' })
    expect(await gemsSpent(owner)).toBe(0)
    // A transfer that comes later goes back, too.
    await deposit(owner, id, 5_000)
    expect((await vnd(owner)).wallet).toMatchObject({ refund_wait: 5_000, locked: 0 })
    // Money that waits for its refund keeps the account from being deleted; the refund below
    // removes this obstacle.
    await expect(db.call(owner, 'delete_my_account')).rejects.toEqual(refusal('vnd_delete_blocked'))
    expect(await desk('desk_refund', owner)).toMatchObject({ amount: 5_000, exists: false })
    expect((await vnd(owner)).wallet).toMatchObject({ refund_wait: 0 })
    // Even when nobody is there any more.
    const { escrow_code } = await detail(owner, id)
    // A mission without a deposit keeps nobody, but work that would be paid does.
    const running = await db.call<{ id: string }>(owner, 'create_vnd_mission', { p_app: app, ...wishes })
    await desk('desk_decide_mission', running.id, null)
    const tester = await member()
    await join(tester, running.id)
    await submit(tester, running.id)
    // This mission has no deposit, but a submitted report might still have to be paid. Once its
    // tester has left, nobody is owed anything, and the owner can go.
    await expect(db.call(owner, 'delete_my_account')).rejects.toEqual(refusal('vnd_delete_blocked'))
    await db.call(tester, 'delete_my_account')
    await db.call(owner, 'delete_my_account')
    // The code was read while the owner still existed. The transfer finds its mission by it, and
    // the desk can still refund by the id of the deleted owner.
    await desk('receive_transfer', 'after the owner', escrow_code, 7_000)
    expect(JSON.stringify(await desk('desk_work'))).toContain('Refund 7.000 đ')
    expect(await desk('desk_refund', owner)).toMatchObject({ amount: 7_000 })
  })

  it('gives gem and deposit back when its owner cancels it before the approval', async () => {
    const { owner, id } = await mission({}, false)
    await deposit(owner, id, 22_000)
    await db.call(owner, 'cancel_mission', { p_mission: id })
    // The repeated cancellation must not give back a second gem, which would take gemsSpent below
    // zero, nor a second 22,000.
    await db.call(owner, 'cancel_mission', { p_mission: id })
    expect(await gemsSpent(owner)).toBe(0)
    expect((await vnd(owner)).wallet).toMatchObject({ refund_wait: 22_000, locked: 0 })
  })

  it('opens with its approval, however long that took, and frees the deposit when the last undecided tester leaves', async () => {
    // With a pause after 48 hours, the three days of waiting would count against a mission whose
    // time ran from its creation. It must open with all its three days instead.
    await db.set('inactive_pause_hours = 48')
    const { owner, id } = await mission({}, false)
    await deposit(owner, id, 22_000)
    await pass('3 days')
    await desk('desk_decide_mission', id, null)
    await pass('1 minute')
    expect(await detail(owner, id)).toMatchObject({ status: 'open', days_left: 3 })
    await db.set('inactive_pause_hours = 0')

    const tester = await member()
    await join(tester, id)
    await submit(tester, id)
    const [work] = (await detail(owner, id)).reports
    // A rejection that the tester disputes leaves the report undecided, so the deposit stays
    // locked even after the mission's three days are over.
    await db.call(owner, 'review_mission_report', { p_id: work?.id, p_accept: false, p_reason: 'Too short' })
    const { case_id } = await db.call(tester, 'dispute_mission_report', { p_id: work?.id, p_reason: 'It is not' })
    expect(await db.call(tester, 'council_case', { p_case: case_id })).toMatchObject({ mission_reward_vnd: 10_000 })
    await pass('4 days')
    expect((await vnd(owner)).wallet).toMatchObject({ locked: 22_000 })
    await db.call(tester, 'delete_my_account')
    await pass('1 minute')
    // The tester's departure ends the dispute. The 20,000 for the two places become free, while
    // the fee of 2,000 is not refunded.
    expect((await vnd(owner)).wallet).toMatchObject({ locked: 0, refund_wait: 20_000 })
  })

  // Each case spoils one wish, so the code tells which rule refused it. For 'ab' missions 4
  // participants fail already on their number; the cases with 5 get past that check to the losing
  // reward, which is above the 10,000 of the winner, and to the missing images.
  it.each<[string, Answer]>([
    ['vnd_reward_range', { p_reward_vnd: 12_500 }], ['vnd_reward_range', { p_reward_vnd: 999_999_000 }],
    ['vnd_terms_required', { p_terms: false }], ['vnd_kind', { p_kind: 'other' }], ['vnd_gem_deposit_range', { p_gem_deposit: 11 }],
    ['vnd_req_range', { p_min_gold: 3 }], ['vnd_ab_people', { p_kind: 'ab', p_max_participants: 4 }],
    ['vnd_ab_reward', { p_kind: 'ab', p_max_participants: 5, p_reward_lose: 20_000 }], ['vnd_ab_images', { p_kind: 'ab', p_max_participants: 5 }],
  ])('is refused with %s', async (code, changes) => {
    await expect(mission(changes, false)).rejects.toEqual(refusal(code))
  })

  it('is joined with gems at stake, which come back with the acceptance and are lost without', async () => {
    const { owner, id } = await mission({ p_min_streak: 3 })
    // Has neither an app nor reports, unlike those made by `member`, and so is refused whatever
    // the streak.
    const newcomer = await db.person()
    await expect(join(newcomer, id)).rejects.toThrow()
    // Meets everything but the streak of 3. The next tester has 5, so what remains to refuse him
    // is the unconfirmed risk.
    await expect(join(await member(), id)).rejects.toEqual(refusal('vnd_req_streak'))
    const tester = await member({ longest_streak: 5 })
    await expect(join(tester, id, false)).rejects.toEqual(refusal('vnd_risk_confirm'))
    // The way into ordinary missions is closed for a paid one, or a tester could avoid the stake
    // and the confirmation.
    await expect(db.call(tester, 'join_mission', { p_mission: id })).rejects.toEqual(refusal('forbidden'))
    await join(tester, id, true)
    // Joining twice stakes the two gems once.
    await join(tester, id, true)
    expect(await gemsSpent(tester)).toBe(2)
    // The mission ends without a report from the tester, so the stake is lost and the two gems
    // stay spent.
    await pass('4 days')
    expect(await detail(tester, id)).toMatchObject({ status: 'finished', my_gem_result: 'lost' })
    expect(await gemsSpent(tester)).toBe(2)
    // A mission that never had a deposit is settled as well, and then asks its owner for nothing
    // more.
    expect(await db.rows('select settled_at is not null as settled from paid_missions where mission_id = $1', [id])).toEqual([{ settled: true }])
    expect((await vnd(owner)).wallet).toMatchObject({ need: 0, locked: 0 })
  })
})

it('neither a paid mission nor its testers need gems while these are switched off', async () => {
  // Zero reports per gem switches gems off, so the member's reports earn none. Creating the
  // mission and joining it must then cost nothing, or nobody could do either.
  await db.set('perk_reports_per_slot = 0')
  const { owner, id } = await mission({ p_gem_deposit: 0 })
  const tester = await member()
  expect(await detail(tester, id)).toMatchObject({ gem_deposit: 0 })
  await join(tester, id)
  expect([await gemsSpent(owner), await gemsSpent(tester)]).toEqual([0, 0])
  await db.set('perk_reports_per_slot = 10')
})

describe('a payout account', () => {
  // Separators in account and phone numbers are accepted, while 26 digits, a phone number that is
  // too short and blank names are not. A holder of two letters is long enough.
  it.each([
    [{ p_account_no: '1'.repeat(26) }, false], [{ p_account_no: '0123-456.789' }, true], [{ p_phone: '+84 (90) 123-4567' }, true],
    [{ p_phone: '091234567' }, false], [{ p_holder: ' ' }, false], [{ p_holder: 'Bo' }, true],
    [{ p_bank_code: 'b'.repeat(120), p_bank_name: 'b'.repeat(120) }, true], [{ p_bank_code: ' ' }, false],
  ])('with %j: %s', async (changes, isAllowed) => {
    // Not awaited here, so that the next line can expect either the answer or the error. No payout
    // exists yet, hence payouts_reset is 0.
    const saved = account(await db.person(), changes)
    await (isAllowed ? expect(saved).resolves.toMatchObject({ exists: true, payouts_reset: 0 }) : expect(saved).rejects.toThrow())
  })
})

describe('a payout', () => {
  it('waits for a stable account, is paid, reported and confirmed, and frees the deposit', async () => {
    const { owner, id } = await mission()
    await deposit(owner, id, 10_000)
    // Has the same reference as the line before and counts once: 10,000 are locked, and 22,000 -
    // 10,000 = 12,000 are still needed.
    await deposit(owner, id, 10_000)
    expect((await vnd(owner)).wallet).toMatchObject({ locked: 10_000, need: 12_000 })
    await deposit(owner, id, 12_000, 'second')
    expect(await detail(owner, id)).toMatchObject({ escrow_full: true })
    const { tester } = await acceptedTester(owner, id)
    // The two gems staked on joining came back with the acceptance.
    expect(await gemsSpent(tester)).toBe(0)
    const [early] = (await vnd(tester)).receive
    expect(early).toMatchObject({ status: 'waiting_account', amount: 10_000 })
    // Without an account the payout isn't due, so the owner can't report it as paid.
    await expect(payOut(owner, [early?.id])).rejects.toEqual(refusal('forbidden'))

    expect(await account(tester)).toMatchObject({ holder: 'NGUYEN AN', phone: '0901234567', account_no: '0123456789', stable: false })
    await pass('7 days 1 minute')
    const [due] = (await vnd(owner)).owe
    expect(due).toMatchObject({ status: 'due', can_mark_paid: true, account: { account_no: '0123456789' } })
    // The owner needs the account number for the transfer; the tester's view of the same payout
    // leaves it out.
    expect((await vnd(tester)).receive[0]).toMatchObject({ account: null, can_mark_paid: false })

    // The screenshot has to lie in the payer's own folder. In the next line it does, but the payer
    // is not the owner.
    await expect(db.call(owner, 'vnd_owner_mark_paid', { p_payout_ids: [due?.id], p_proof_key: proof(tester) })).rejects.toThrow()
    await expect(payOut(tester, [due?.id])).rejects.toEqual(refusal('forbidden'))
    // The tester changes the account while the transfer is on its way: it still counts. What was never due can't be paid.
    expect(await account(tester, { p_account_no: '999999' })).toMatchObject({ payouts_reset: 1 })
    await payOut(owner, [due?.id])
    // Payment and confirmation are each sent twice and must leave the payout as one call would.
    await payOut(owner, [due?.id])
    const confirm = () => db.call(tester, 'vnd_tester_confirm', { p_payout_id: due?.id, p_received: true, p_note: null })
    await confirm()
    await confirm()
    expect((await vnd(owner)).owe[0]).toMatchObject({ status: 'confirmed' })

    // All but the fee of 2,000 is free by now, and secures the next mission.
    expect((await vnd(owner)).wallet).toMatchObject({ locked: 0, refund_wait: 20_000 })
    // Moves the 20,000 from the waiting refund to a balance that can secure another mission. With
    // nothing waiting, the second call is refused.
    expect(await db.call(owner, 'vnd_balance_keep')).toEqual({ moved: 20_000 })
    await expect(db.call(owner, 'vnd_balance_keep')).rejects.toEqual(refusal('vnd_no_refund_wait'))
    const app = await db.app(owner)
    const next = await db.call<{ id: string }>(owner, 'create_vnd_mission', { p_app: app, ...wishes })
    // A null amount means as much as possible. The new mission needs 22,000, so the whole balance
    // of 20,000 goes into it and 2,000 remain to be paid.
    expect(await db.call(owner, 'vnd_balance_use', { p_mission: next.id, p_amount: null })).toEqual({ used: 20_000 })
    await expect(db.call(owner, 'vnd_balance_use', { p_mission: next.id, p_amount: null })).rejects.toEqual(refusal('vnd_no_balance'))
    // The first mission is over and can't take a deposit any more.
    await expect(db.call(owner, 'vnd_balance_use', { p_mission: id, p_amount: null })).rejects.toEqual(refusal('vnd_balance_target'))
    // paid_in counts what came from the bank, 10,000 + 12,000. Moving money between missions
    // doesn't raise it.
    expect((await vnd(owner)).wallet).toMatchObject({ balance: 0, locked: 20_000, need: 2_000, paid_in: 22_000 })
    await expect(db.call(owner, 'delete_my_account')).rejects.toEqual(refusal('vnd_delete_blocked'))
  })

  it('is paid by the administrator when the owner is silent; without a deposit the owner is blocked', async () => {
    // Both missions run the same course; the deposit is what decides between payment by the
    // administrator and a blocked owner.
    const [secured, bare] = [await mission(), await mission()]
    await deposit(secured.owner, secured.id, 22_000)
    for (const { owner, id } of [secured, bare]) await account((await acceptedTester(owner, id)).tester)
    await pass('7 days 1 minute')
    // The step before made the payouts due. This one lets the three days for paying run out, and
    // the minute steps over the limit.
    await pass('3 days 1 minute')
    const [first] = (await vnd(secured.owner)).owe
    expect(first).toMatchObject({ status: 'overdue' })
    expect(await vnd(secured.owner)).toMatchObject({ blocked: null })
    // Answers with the account to which the administrator has to transfer the money. The
    // repetition below pays nothing more.
    expect(await desk('desk_decide_payout', first?.id, 'admin_paid', null)).toMatchObject({ account_no: '0123456789' })
    await desk('desk_decide_payout', first?.id, 'admin_paid', null)
    // Of 22,000 the tester got 10,000 and the fee took 2,000; the 10,000 of the empty place go
    // back.
    expect((await vnd(secured.owner)).wallet).toMatchObject({ locked: 0, refund_wait: 10_000 })

    expect(await vnd(bare.owner)).toMatchObject({ blocked: { at: expect.any(String) } })
    expect(await db.rows(`select data ->> 'body_en' as why from notifications where user_id = $1 and kind = 'vnd_blocked'`, [bare.owner]))
      .toEqual([{ why: expect.stringContaining('overdue') }])
    await expect(db.call(bare.owner, 'create_vnd_mission', { p_app: bare.app, ...wishes, p_title: 'Another' })).rejects.toEqual(refusal('vnd_blocked'))
  })

  it('is made once for a place, though an appeal takes the acceptance back and the tester earns another', async () => {
    const { owner, id } = await mission()
    const tester = await member()
    await join(tester, id)
    const [work] = await submit(tester, id).then(async () => (await detail(owner, id)).reports)
    await db.call(owner, 'review_mission_report', { p_id: work?.id, p_accept: false, p_reason: 'Too short' })
    await db.call(tester, 'dispute_mission_report', { p_id: work?.id, p_reason: 'It is not' })
    // The dispute ends in the tester's favour, which makes the rejected report an accepted one and
    // earns the payout.
    await desk('settle_mission_dispute', work?.id, 'tester', false)
    await account(tester)
    await pass('7 days 1 minute')
    await payOut(owner, (await vnd(owner)).owe.map((payout) => payout.id))
    // The week before the payout took the mission past its end, so it is opened by hand to allow
    // another report.
    await db.rows(`update missions set status = 'open', ends_at = app_time() + interval '1 day' where id = $1`, [id])
    // Reverses the decision after the owner has paid. The tester then has a second report accepted
    // for the same place.
    await desk('settle_mission_dispute', work?.id, 'owner', true)
    await submit(tester, id)
    const next = (await detail(owner, id)).reports.find(({ status }) => status === 'pending')
    await db.call(owner, 'review_mission_report', { p_id: next?.id, p_accept: true })
    // toMatchObject also compares the length of an array, so this proves that the second
    // acceptance made no further payout.
    expect((await vnd(tester)).receive).toMatchObject([{ status: 'owner_paid' }])
  })

  it('that is cancelled leaves the deposit alone while another attempt earns one instead', async () => {
    const { owner, id } = await mission()
    await deposit(owner, id, 22_000)
    const tester = await member()
    await join(tester, id)
    // Goes through one attempt up to the dispute and gives back its id. Looking for 'pending'
    // finds the new report among those already decided.
    const dispute = async () => {
      await submit(tester, id)
      const work = (await detail(owner, id)).reports.find(({ status }) => status === 'pending')
      await db.call(owner, 'review_mission_report', { p_id: work?.id, p_accept: false, p_reason: 'Too short' })
      await db.call(tester, 'dispute_mission_report', { p_id: work?.id, p_reason: 'It is not' })
      return work?.id
    }
    const first = await dispute()
    await desk('settle_mission_dispute', first, 'owner', false)
    const second = await dispute()
    await desk('settle_mission_dispute', second, 'tester', false)
    await pass('4 days')
    // Both attempts have now been decided for the tester, though the place pays once. Taking back
    // the second makes the first the one that earns.
    await desk('settle_mission_dispute', first, 'tester', false)
    await desk('settle_mission_dispute', second, 'owner', true)
    // Sorted, because it matters that one payout is cancelled and one waits, not which comes
    // first.
    expect((await vnd(tester)).receive.map(({ status }) => status).toSorted()).toEqual(['cancelled', 'waiting_account'])
    // The cancelled payout must not release its money, since the other one needs it: all 22,000
    // stay locked.
    expect((await vnd(owner)).wallet).toMatchObject({ locked: 22_000, refund_wait: 0 })
  })

  it('can be cancelled at the desk when the tester has had no account for a month', async () => {
    const { owner, id } = await mission()
    await deposit(owner, id, 22_000)
    const { tester } = await acceptedTester(owner, id)
    // 29 days are too few for the desk to be asked; with the two days below it is 31, and the
    // payout appears in its work.
    await pass('29 days')
    expect(JSON.stringify(await desk('desk_work'))).not.toContain('waiting_account')
    await pass('2 days')
    expect(JSON.stringify(await desk('desk_work'))).toContain('waiting_account: 10.000 đ')
    await desk('desk_decide_payout', (await vnd(tester)).receive[0]?.id, 'cancelled', null)
    // No place was paid in the end, so everything but the fee of 2,000 goes back.
    expect((await vnd(owner)).wallet).toMatchObject({ locked: 0, refund_wait: 20_000 })
  })

  it('that never arrived ends at the desk, and silence counts as received', async () => {
    const { owner, id } = await mission()
    const { tester } = await acceptedTester(owner, id)
    // Fills the second place, so that one owner has a tester who complains and one who says
    // nothing.
    const silent = (await acceptedTester(owner, id)).tester
    for (const user of [tester, silent]) await account(user)
    await pass('7 days 1 minute')
    await payOut(owner, (await vnd(owner)).owe.map((payout) => payout.id))
    const [payout] = (await vnd(tester)).receive
    const dispute = (p_note: string | null) => db.call(tester, 'vnd_tester_confirm', { p_payout_id: payout?.id, p_received: false, p_note })
    // A complaint needs a note. The refused attempt leaves the payout as it was, and the next one
    // succeeds.
    await expect(dispute('  ')).rejects.toThrow()
    await dispute('Nothing came')
    // After three days silence confirms a payout, but a disputed one stays with the desk. Its
    // tester can still confirm it should the money turn up.
    await pass('3 days 1 minute')
    expect((await vnd(silent)).receive[0]).toMatchObject({ status: 'confirmed' })
    expect((await vnd(tester)).receive[0]).toMatchObject({ status: 'disputed', can_confirm: true })
    expect(JSON.stringify(await desk('desk_work'))).toContain('Nothing came')
    await desk('desk_decide_payout', payout?.id, 'failed', 'No trace of it')
    expect((await vnd(tester)).receive[0]).toMatchObject({ status: 'failed', admin_note: 'No trace of it' })
  })

  it('that came late and was missed by its tester leaves the desk the screenshot', async () => {
    const { owner, tester, due } = await duePayout()
    await pass('3 days 1 minute')
    // The complaint comes before the owner has reported any payment, so there is no screenshot
    // yet.
    await db.call(tester, 'vnd_tester_confirm', { p_payout_id: due?.id, p_received: false, p_note: 'Nothing came' })
    await payOut(owner, [due?.id])
    // Reporting the payment late must not end the dispute. It adds the screenshot to what the desk
    // sees.
    expect((await vnd(owner)).owe[0]).toMatchObject({ status: 'disputed' })
    expect(JSON.stringify(await desk('desk_work'))).toContain(proof(owner))
  })

  it('that the desk finds received ends no dispute without a word to its tester', async () => {
    const { owner, tester, due } = await duePayout()
    await payOut(owner, [due?.id])
    await db.call(tester, 'vnd_tester_confirm', { p_payout_id: due?.id, p_received: false, p_note: 'Nothing came' })
    await desk('desk_decide_payout', due?.id, 'confirmed', 'The bank shows it')
    // The repeated decision sends no second message; the list below holds exactly one.
    await desk('desk_decide_payout', due?.id, 'confirmed', 'The bank shows it')
    expect(await told(tester, 'vnd_confirmed')).toEqual(['The admin decided that you received 10.000 đ: The bank shows it'])
  })
})

describe('the desk', () => {
  it('hears of whatever an owner wants back, and refunds it once though the answer gets lost', async () => {
    const admin = await db.person({ is_admin: true })
    const { owner, id } = await mission({}, false)
    await deposit(owner, id, 22_000)
    await desk('desk_decide_mission', id, 'Unclear')
    await deposit(owner, id, 5_000)
    // Turns the 27,000 that wait into balance, so that the owner can ask for them back afterwards.
    await db.call(owner, 'vnd_balance_keep')
    const refund = () => db.call(owner, 'vnd_escrow_keep', { p_mission: id, p_keep: false })
    await refund()
    await refund()
    // One message for each reason: the rejected mission's 22,000, the late 5,000, and the whole
    // 27,000 once the owner wants the balance back. The second call of `refund` adds none.
    expect((await told(admin, 'vnd_desk')).filter((text) => text.startsWith('An escrow to refund')))
      .toEqual(['22.000 đ', '5.000 đ', '27.000 đ'].map((amount) => `An escrow to refund: ${amount}`))

    const answer = await desk('desk_refund', owner) as { amount: number; moves: number[] }
    expect(answer).toMatchObject({ amount: 27_000, moves: [expect.any(Number)] })
    // The desk may have missed the first answer. It gets the same amount and the same move again,
    // not a refund of zero, and the owner is told once.
    expect(await desk('desk_refund', owner)).toEqual(answer)
    expect(await told(owner, 'vnd_refunded')).toHaveLength(1)
    await desk('desk_attach_proof', String(answer.moves[0]), 'payments/desk/1.jpg')
    expect((await vnd(owner)).ledger[0]).toMatchObject({ kind: 'refund_owner', proof_key: 'payments/desk/1.jpg' })
    // A screenshot for a move that doesn't exist is refused, not silently ignored.
    await expect(desk('desk_attach_proof', '987654321', 'payments/desk/1.jpg')).rejects.toThrow()
  })

  it('takes a decision again, but none that comes after another one', async () => {
    const [approved, rejected] = [await mission(), await mission({}, false)]
    await desk('desk_decide_mission', rejected.id, 'Unclear')
    // Repeating a decision is accepted for a rejection as for an approval. The opposite decision
    // is refused in both directions, and its message names the one that stands.
    await desk('desk_decide_mission', rejected.id, 'Unclear')
    await desk('desk_decide_mission', approved.id, null)
    await expect(desk('desk_decide_mission', approved.id, 'Unclear')).rejects.toThrow('đã được duyệt')
    await expect(desk('desk_decide_mission', rejected.id, null)).rejects.toThrow('từ chối')
  })
})

// Banks and people alter a code on its way: small letters, blanks, hyphens, Vietnamese accents.
// NFD splits most accented letters into a letter and its marks, but Đ has no such form and must be
// replaced by itself.
it.each(['QDAEOUYABC', 'qd-aeo uyabc', 'cám ơn QĐÂÊỢƯỶABC nhé', 'QĐÂÊỢƯỶABC'.normalize('NFD')])('finds a code in the message "%s"', async (message) => {
  const donor = await db.person()
  await db.call(donor, 'donate_start', { p_amount: 5_000 })
  await db.rows(`update donation_orders set code = 'QDAEOUYABC' where user_id = $1`, [donor])
  // The message serves as the reference, too, which makes each case a transfer of its own. Three
  // thousand million exceed a signed 32-bit integer, so the amounts need a wider type.
  expect(await desk('receive_transfer', message, message, 3_000_000_000)).toBe('QDAEOUYABC')
  expect(await db.call(donor, 'my_donate')).toMatchObject({ recent: [{ amount: 3_000_000_000 }] })
  // Frees the fixed code for the next case, which gives it to another donor.
  await db.rows('delete from donation_orders where user_id = $1', [donor])
})

it('a donation becomes chips, also with a second transfer, and without a code waits for the administrator', async () => {
  const donor = await db.person({ email: 'donor@example.org' })
  const start = (p_amount: number) => db.call<{ code: string; id: string }>(donor, 'donate_start', { p_amount })
  await expect(start(1_000)).rejects.toThrow()
  const { code } = await start(5_000)
  // An order that still waits is used again, with its code, even if the amount differs.
  expect((await start(7_000)).code).toBe(code)
  expect(await desk('receive_transfer', 'r1', `Ung ho ${code}`, 7_500)).toBe(code)
  // The same reference again is the same transfer and counts once. The next one has a reference of
  // its own and adds chips, although the order was already paid.
  await desk('receive_transfer', 'r1', `Ung ho ${code}`, 7_500)
  await desk('receive_transfer', 'r2', code, 2_000)
  // Without a code the transfer is kept with none assigned, and null is returned.
  expect(await desk('receive_transfer', 'r3', 'cam on', 3_000)).toBeNull()
  const mine = await db.call<Answer & { thanks: { id: string }[] }>(donor, 'my_donate')
  // Each full 1,000 gives a chip, rounded down for each transfer: 7,500 give 7 and 2,000 give 2,
  // together 9.
  expect(mine).toMatchObject({ chips: 9, pending: null, thanks: [{ amount: 7_500, chips: 7 }, { amount: 2_000, chips: 2 }] })
  await db.call(donor, 'donate_thanked', { p_id: mine.thanks[0]?.id })
  expect(await db.call(donor, 'my_donate')).toMatchObject({ thanks: [{ amount: 2_000 }] })
  const [kept] = await db.rows<{ id: number }>('select id from bank_transfers where code is null')
  // Assigning the kept 3,000 adds three chips, 9 + 3 = 12. Doing so again adds nothing, and a
  // different code is refused.
  await desk('desk_assign_transfer', kept?.id, code)
  expect(await db.call(donor, 'my_donate')).toMatchObject({ chips: 12 })
  await desk('desk_assign_transfer', kept?.id, code)
  await expect(desk('desk_assign_transfer', kept?.id, 'QDOTHER234')).rejects.toThrow('mã khác')
  // The second 8,000 is taken for a repetition of the first, so 8 + 1 chips are added to the 12,
  // which gives 21. The address is found despite its capital letter.
  for (const amount of [8_000, 8_000, 1_000]) await desk('desk_donation', 'Donor@example.org', amount)
  expect(await db.call(donor, 'my_donate')).toMatchObject({ chips: 21 })
  // A member must not be able to report a transfer himself, for that would create chips without
  // money.
  await expect(db.call(donor, 'receive_transfer', { p_reference: 'x', p_message: code, p_amount: 5_000 })).rejects.toThrow('permission denied')
})
