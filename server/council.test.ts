// @vitest-environment node
import { beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

type Answer = Record<string, unknown>
type Case = Answer & { id: string }

/**
 * One database is opened for the whole run and shared by all tests, so rows from earlier tests are
 * still there. That is why the tests make fresh people, compare totals before and after, or
 * restrict a query to their own users, instead of expecting absolute counts over a table.
 */
let db: Awaited<ReturnType<typeof openTestDatabase>>
beforeAll(async () => {
  db = await openTestDatabase()
}, 60_000)
// Puts four settings back before a test starts, since the tests change some of them, quota_gate
// for example. Emptying council_judges matters for the leaderboard tests: totals such as 7 or 102
// hold just the judges that the test itself brought onto the board.
beforeEach(async () => {
  await db.set(`quota_gate = false, report_min_interval_sec = 0, perk_reports_per_slot = 0, inactive_pause_hours = 0`)
  // Each test has a board of its own.
  await db.rows('delete from council_judges')
})

/**
 * Creates the people one after another, so the ids come back in order of creation. The changes go
 * to each person alike. Callers that destructure the result give '' as a default, because to the
 * type checker an array element may be undefined.
 */
async function people(count: number, changes: Answer = {}) {
  const ids: string[] = []
  while (ids.length < count) ids.push(await db.person(changes))
  return ids
}
/**
 * Answers with the case as the voter sees it after the vote, so the vote that closes a case also
 * carries closed_now and the verdict. A second vote by the same user replaces the first and does
 * not add to votes_total. For a proof, true means "Disagree".
 */
const vote = (user: string, id: string, duplicate: boolean, note: string | null = null) =>
  db.call<Case>(user, 'cast_council_vote', { p_case: id, p_duplicate: duplicate, p_note: note })
/**
 * After db.pass the tests read a case directly and expect it to be closed already, so no separate
 * settling step is needed between moving the time and reading.
 */
const read = (user: string, id: string) => db.call<Case>(user, 'council_case', { p_case: id })
const listed = async (user: string) => (await db.call<Case[]>(user, 'council_cases_for_me')).map(({ id }) => id)
/**
 * Some tests call this and drop the answer. There it matters for what the call sets going in the
 * database, such as sending notifications or ending what is overdue, before the test looks at the
 * result.
 */
const status = (user: string) => db.call<Answer & { strikes: Answer[] }>(user, 'my_status')
/**
 * Promise.all keeps the order of the users, so the expected arrays can be compared position by
 * position with the people who voted.
 */
const points = (users: string[]) => Promise.all(users.map((user) => db.points(user)))
/** What the council brought and cost each of them. */
const gains = (users: string[]) => Promise.all(users.map(async (user) => (await db.rows<{ sum: number }>(
  `select coalesce(sum(delta), 0)::int as sum from point_ledger where user_id = $1 and reason like 'council%'`, [user]))[0]?.sum))
/** How many cases the days' numbers know as closed. */
const counted = async () => {
  // Settles first, so that cases whose time is up are in the sum. The sum runs over all days and
  // includes cases from earlier tests, so callers compare a value taken before with one taken
  // after.
  await db.rows('select settle_due()')
  return (await db.rows<{ sum: number }>(`select coalesce(sum((stats ->> 'council_closed')::int), 0)::int as sum from daily_runs`))[0]?.sum ?? 0
}
/**
 * Gives a list of texts for each user and an empty list for someone who was told nothing, so a
 * test can tell silence from a message.
 */
const told = (users: string[]) => Promise.all(users.map(async (user) => (await db.rows<{ text: string }>(
  `select data ->> 'body_en' as text from notifications where user_id = $1 and kind = 'council_result'`, [user])).map(({ text }) => text)))
/**
 * Sets the balance to the amount and does not add to it. give(judges, 3) leaves each of them with
 * exactly 3 points, whatever they had before.
 */
const give = (users: string[], amount: number) => db.rows('update profiles set points = $2 where id = any ($1)', [users, amount])

/** An app with a tester whose report waits, and seven others who tested it. */
async function tested(isRepeated = false) {
  const [owner = '', tester = ''] = await people(2)
  const app = await db.app(owner)
  const judges = await people(7)
  // A report of their own on the app is what gives the seven their place on the council. Someone
  // without one is refused as a stranger in the tests about who may vote.
  for (const judge of judges) await db.submit(judge, app)
  const picture = db.image()
  // The tester sends the picture once, a day passes, and the second report below sends it again.
  // Without the passing of 24 hours both would fall on the same day, where a new submission takes
  // the place of the earlier report.
  if (isRepeated) {
    await db.submit(tester, app, null, [picture])
    await db.pass(24)
  }
  // The repeated picture keeps all its fields but gets another public_id, so it arrives as a
  // separate upload with the same content. The case then shows a similarity of 100.
  const report = await db.submit(tester, app, 'It works', [isRepeated ? { ...picture, public_id: `${picture.public_id} again` } : picture])
  // The default applies when no row comes back; a null in the column stays null. A report without
  // a repeated picture is therefore looked up again by rejected() once the owner's review has
  // opened a case.
  const [{ council_case_id: id } = { council_case_id: '' }] = await db.rows<{ council_case_id: string }>(
    'select council_case_id from reports where id = $1', [report.id])
  return { owner, tester, app, judges, report: report.id, id }
}

/**
 * Builds on tested() without a repeat, so the case comes from the owner's rejection and not from
 * similarity. The id found after the review is spread in last and replaces the one that tested()
 * returned.
 */
async function rejected() {
  const world = await tested()
  await db.call(world.owner, 'review_report', { p_report: world.report, p_accept: false, p_reason: 'Another app' })
  const [{ council_case_id: id } = { council_case_id: '' }] = await db.rows<{ council_case_id: string }>(
    'select council_case_id from reports where id = $1', [world.report])
  return { ...world, id }
}

/**
 * The votes go in one by one, because the seventh closes the case and its answer is the one
 * returned. The sides need an entry for each judge; the cast hides a missing one from the type
 * checker.
 */
async function voteAll(judges: string[], id: string, sides: boolean[]) {
  let answer: Answer = {}
  for (const [index, judge] of judges.entries()) answer = await vote(judge, id, sides[index] as boolean)
  return answer
}
/**
 * True stands for "duplicate", so this is a 5 to 2 majority for the owner, and the list below
 * turns it into 2 to 5 for the tester. The last entry is on the losing side, which is why the
 * closing answer in the first test has my_vote false and my_vote_correct false.
 */
const owners = [true, true, true, true, true, false, false]
const testers = owners.map((side) => !side)

describe('a picture that was sent before', () => {
  it('is judged by the owner and other testers; the seventh vote sends the report back', async () => {
    const { owner, tester, app, judges, report, id } = await tested(true)
    expect(await listed(judges[0] ?? '')).toEqual([id])
    expect(await listed(owner)).toEqual([id])
    expect(await status(judges[0] ?? '')).toMatchObject({ council_pending: 1, council_my_open: 0 })
    expect(await status(tester)).toMatchObject({ council_pending: 0, council_my_open: 1 })
    // Eight may vote here: the seven judges and the owner, who is no party as long as similarity
    // alone opened the case. The tester may read it but not vote.
    expect(await read(judges[0] ?? '', id)).toMatchObject({
      kind: 'duplicate', origin: 'similarity', similarity: 100, is_open: true, can_vote: true, votes_total: 0, eligible_count: 8,
      images: [{ flagged: true, ref_similarity: 100, ref_url: expect.any(String) }], ref_images: { length: 1 }, images_replaced: false,
    })
    expect(await read(tester, id)).toMatchObject({ is_mine: true, can_vote: false })

    const before = await db.points(tester)
    // Three points are fewer than the 5 that a wrong vote costs. The winners end at 3 + 5 = 8,
    // while the losers stop at 0 and do not go below it.
    await give(judges, 3)
    const closing = await voteAll(judges, id, owners)
    expect(closing).toMatchObject({ closed_now: true, verdict: 'duplicate', votes_dup: 5, votes_ok: 2, my_vote: false, my_vote_correct: false })
    // Whoever has only 3 points pays 3.
    expect(await points(judges)).toEqual([8, 8, 8, 8, 8, 0, 0])
    expect(await db.rows('select status, rejected_by, council_verdict, council_open from reports where id = $1', [report]))
      .toEqual([{ status: 'rejected', rejected_by: 'council', council_verdict: 'duplicate', council_open: false }])
    expect((await db.points(tester) ?? 0) - (before ?? 0)).toBeLessThan(0)
    // A duplicate found by similarity costs the tester points but no strike. Strikes come with a
    // case that the owner's rejection opened, or with an appeal.
    expect(await status(tester)).toMatchObject({ strikes: [] })
    // The five winners have one win each and so are level. The rank is therefore checked to be a
    // number and not for a certain value.
    expect(await db.call(judges[0] ?? '', 'council_leaderboard')).toMatchObject({
      total: 7, entries: { length: 7 }, me: { wins: 1, losses: 0, ties: 0, is_me: true, rank: expect.any(Number) } })

    // The next attempt is none of the old case's.
    await db.submit(tester, app)
    // The same report row is used again: it goes back to pending and loses its link to the case.
    // The closed case then shows no pictures and says they were replaced, so it cannot display the
    // new attempt under the old verdict.
    expect(await db.rows('select status, council_case_id from reports where id = $1', [report])).toEqual([{ status: 'pending', council_case_id: null }])
    expect(await read(owner, id)).toMatchObject({ images: [], images_replaced: true })
  })

  it('without votes is a tie, dated when its time was over', async () => {
    const { tester, judges, id } = await tested(true)
    await vote(judges[0] ?? '', id, true)
    await db.pass(40)
    // One vote is too few for a verdict, so the case ends as a tie, which counts as 'ok' for the
    // tester. The lone voter pays 2 for it, less than the 5 for a wrong vote, and those who did
    // not vote pay nothing.
    expect(await read(tester, id)).toMatchObject({ is_open: false, verdict: 'ok', closed_by: 'tie', votes_total: 1 })
    expect(await gains(judges)).toEqual([-2, 0, 0, 0, 0, 0, 0])
    // 40 hours have passed before anyone looks, yet the case must carry the end of its own time
    // and not the moment of the read.
    expect(await db.rows('select closed_at = closes_at as punctual from council_cases where id = $1', [id])).toEqual([{ punctual: true }])
  })

  it('is sent back when the verdict was due on its own day, however late that is found out', async () => {
    // The short time applies just while the case is opened. Setting it back to 24 right after
    // shows that a case keeps the closing time it was given and does not follow later changes of
    // the setting.
    await db.set('council_hours = 2')
    const { judges, report, id } = await tested(true)
    await db.set('council_hours = 24')
    // Three votes on one side are enough for a verdict once the time is up, where the single vote
    // of the test before ended in a tie.
    for (const judge of judges.slice(0, 3)) await vote(judge, id, true)
    await db.pass(24)
    expect(await read(judges[0] ?? '', id)).toMatchObject({ verdict: 'duplicate', closed_by: 'time' })
    expect(await db.rows(`select r.status, reviewed_at = closes_at as punctual from reports r join council_cases c on c.id = council_case_id
      where r.id = $1`, [report])).toEqual([{ status: 'rejected', punctual: true }])
  })

  it('is no longer judged once the owner rejects the report: that is a case of its own', async () => {
    const { owner, tester, judges, report, id } = await tested(true)
    const before = await counted()
    await vote(judges[0] ?? '', id, true)
    await db.call(owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'Sent before' })
    const first = await read(owner, id)
    expect(first).toMatchObject({ verdict: 'void', is_open: false, votes_dup: 1, votes_ok: 0, pair_case_id: expect.any(String) })
    // The four are the owner, the tester, the judge who voted and one who did not. The last has an
    // empty list: a voided case is reported to the parties and its voters, not to everyone who
    // could have voted.
    expect(await told([owner, tester, ...judges.slice(0, 2)])).toEqual([['Voided'], ['Voided'], ['Voided'], []])
    expect(await counted()).toBe(before + 1)
    // The two cases point to each other through pair_case_id. In the new one the owner is a party,
    // so he may no longer vote, although he could in the first.
    expect(await read(owner, first.pair_case_id as string)).toMatchObject({
      origin: 'owner_reject', pair_case_id: id, owner_reject_reason: 'Sent before', can_vote: false, is_owner: true, images: [{ flagged: true }] })
    expect(await gains(judges)).toEqual(judges.map(() => 0))
  })

  it('is judged to its end when the owner rejects the report after that, though nobody called in between', async () => {
    await db.set('council_hours = 2')
    const { owner, tester, judges, report, id } = await tested(true)
    await db.set('council_hours = 24')
    // The comparison makes the votes false, false, true, so 'ok' leads by 2 to 1. Those two gain 5
    // and the third loses 5 when the case is settled.
    for (const judge of judges.slice(0, 3)) await vote(judge, id, judge === judges[2])
    await db.pass(3)
    // This is the first call after the two hours ran out. It has to settle the overdue case by its
    // votes before it opens the owner's case; otherwise the first one would be voided and its
    // judges would get nothing, as in the test before.
    await db.call(owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'Another app' })
    expect(await gains(judges.slice(0, 3))).toEqual([5, 5, -5])
    const first = await read(owner, id)
    expect(first).toMatchObject({ verdict: 'ok', closed_by: 'time', pair_case_id: expect.any(String) })
    expect(await read(owner, first.pair_case_id as string)).toMatchObject({ origin: 'owner_reject', is_open: true })
    expect(await told([owner, tester])).toEqual([['The screenshot is no duplicate'], ['The screenshot is no duplicate']])
  })
})

describe('a rejection by the owner', () => {
  // With the first row the council sides with the owner and the tester is struck; with the second
  // the owner is. The report stays rejected in both, so a verdict of 'ok' costs the owner a strike
  // but does not accept the report.
  it.each([
    [owners, 'duplicate', 'tester'], [testers, 'ok', 'owner'],
  ])('costs whoever was wrong a strike, and leaves the report rejected (%#)', async (sides, verdict, loser) => {
    const { owner, tester, judges, report, id } = await rejected()
    expect(await voteAll(judges, id, sides)).toMatchObject({ verdict, closed_now: true })
    const struck = loser === 'tester' ? tester : owner
    expect(await status(struck)).toMatchObject({ strikes: [{ kind: loser, case_id: id }], strike_locked_until: null })
    expect(await status(struck === tester ? owner : tester)).toMatchObject({ strikes: [] })
    expect(await db.rows('select status from reports where id = $1', [report])).toEqual([{ status: 'rejected' }])
  })

  it('costs the tester one strike, also when an appeal about the same pictures has given it already', async () => {
    const { owner, tester, judges, report, id } = await tested(true)
    await voteAll(judges, id, testers)
    await db.call(owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'Sent before' })
    const rejection = String((await read(owner, id)).pair_case_id)
    // This judge's side in the list is true, so he voted "duplicate" and lost, which lets him
    // appeal. Nine votes for "duplicate" then turn the verdict and give the tester a strike for
    // the first case. The council's later verdict on the rejection must not add a second one.
    const { id: appeal } = await db.call<Case>(judges[6] ?? '', 'supreme_file', { p_case: id, p_reason: 'Look again' })
    for (const user of await people(9, { rules_accepted_at: '2029-01-01' })) {
      await db.call(user, 'supreme_vote', { p_id: appeal, p_duplicate: true })
    }
    expect(await status(tester)).toMatchObject({ strikes: [{ case_id: id }] })
    await voteAll(judges, rejection, owners)
    expect(await status(tester)).toMatchObject({ strikes: { length: 1 } })
  })

  it('locks with the fifth strike for 4 hours; the apps pause and open again', async () => {
    const { owner, app, judges, id } = await rejected()
    // Four strikes are entered directly and the council's verdict brings the fifth. That way the
    // lock is reached through the ordinary voting path and not through add_strike.
    await db.rows(`select add_strike($1, 'owner', 'Earlier') from generate_series(1, 4)`, [owner])
    await voteAll(judges, id, testers)
    expect(await status(owner)).toMatchObject({ strikes: { length: 5 }, strike_locked_until: expect.any(String) })
    const state = () => db.rows('select status, paused_reason from apps where id = $1', [app])
    expect(await state()).toEqual([{ status: 'draft', paused_reason: 'strike' }])
    await expect(db.call(owner, 'set_app_status', { p_id: app, p_status: 'active' })).rejects.toMatchObject({ hint: 'strike_locked' })
    await expect(db.call(owner, 'upsert_app', { p_package: 'org.example.locked' })).rejects.toMatchObject({ hint: 'strike_locked' })
    // After 4 hours just the lock is gone. The five strikes remain, and the app that was put to
    // 'draft' for the strike is active again without the owner doing anything.
    await db.pass(4)
    expect(await status(owner)).toMatchObject({ strikes: { length: 5 }, strike_locked_until: null })
    expect(await state()).toEqual([{ status: 'active', paused_reason: null }])
  })

  it('weighs the votes of the ten best judges twice', async () => {
    const { judges, id } = await rejected()
    // These two judges with 50 wins and the eight others with 90 fill the ten best places exactly.
    // The votes then weigh 4 × 1 for "duplicate" against 1 + 2 + 2 = 5 for 'ok'. Counted singly it
    // would be 4 to 3 the other way.
    await db.rows('insert into council_judges (user_id, wins) select unnest($1::uuid[]), 50', [judges.slice(5)])
    await db.rows('insert into council_judges (user_id, wins) select unnest($1::uuid[]), 90', [await people(8)])
    // Two of the best and one other against four.
    expect(await voteAll(judges, id, [true, true, true, true, false, false, false])).toMatchObject({ verdict: 'ok', votes_dup: 4, votes_ok: 5 })
  })
})

describe('a proof for production', () => {
  async function proven() {
    const owner = await db.person()
    const app = await db.app(owner)
    // The version changes the query part of the address and nothing else, so it stands for a new
    // upload to the same place. Sending version 1 twice must leave a single open case; version 2
    // counts as a new picture.
    const send = (version: number) => db.call(owner, 'submit_completion_proof', {
      p_app: app, p_image_url: `https://a.example/proofs/${owner}/completion_${app}.jpg?${version}`, p_public_id: 'x' })
    await send(1)
    await send(1)
    const open = async () => (await db.rows<{ id: string }>(`select id from council_cases where app_id = $1 and is_open`, [app])).map(({ id }) => id)
    expect(await open()).toHaveLength(1)
    return { owner, app, judges: await people(7), id: (await open())[0] ?? '', send, open }
  }
  const proof = async (app: string) => (await db.rows('select status, points_paid, id from app_proofs where app_id = $1 order by created_at desc', [app]))[0]
  // Seven times false, since a vote of true would say that the picture does not prove what it
  // should.
  const agree = Array<boolean>(7).fill(false)

  it('is certified when seven agree, and an administrator can take that back', async () => {
    const { owner, app, judges, id, send } = await proven()
    const before = await counted()
    expect(await read(owner, id)).toMatchObject({ is_mine: true, can_vote: false, proof_status: 'pending', proof_image_url: expect.any(String) })
    expect(await voteAll(judges, id, agree)).toMatchObject({ verdict: 'ok', closed_now: true, my_vote_correct: true })
    expect(await proof(app)).toMatchObject({ status: 'approved', points_paid: 10 })
    // Everyone starts at 100, so the owner has 100 + 10 and the judges 100 + 5. When the
    // administrator reverses the decision, the owner gives back his 10, and the judges return
    // their 5 and pay another 5 for having been wrong, which makes 95.
    expect(await points([owner, ...judges])).toEqual([110, ...judges.map(() => 105)])

    await db.rows('select decide_completion_proof($1, false, $2, $3)', [(await proof(app))?.id, await db.person({ is_admin: true }), 'Another app'])
    expect(await points([owner, ...judges])).toEqual([100, ...judges.map(() => 95)])
    expect(await read(owner, id)).toMatchObject({ verdict: 'duplicate', closed_by: 'admin', proof_status: 'rejected', proof_note: 'Another app' })
    // The reversed case was closed by the council and then again by the administrator, yet it may
    // count just once in the daily numbers.
    expect(await counted()).toBe(before + 1)
    await send(2)
    expect(await read(owner, id)).toMatchObject({ proof_status: 'pending', proof_note: 'Another app' })
  })

  it('waits for the administrator after any "Disagree"; points move with his word', async () => {
    const { owner, app, judges, id } = await proven()
    expect(await vote(judges[0] ?? '', id, true, '  Not this app ')).toMatchObject({ my_vote_note: 'Not this app' })
    for (const judge of judges.slice(1, 6)) await vote(judge, id, false)
    expect(await vote(judges[6] ?? '', id, false)).toMatchObject({ closed_now: true, is_open: false, escalated_at: expect.any(String) })
    // A single "Disagree" among seven votes ends the voting without a verdict. Until the
    // administrator decides, the owner and the seven judges stay at 100. His approval then pays
    // the owner 10 and the six who agreed 5, and takes 5 from the one who did not.
    expect(await points([owner, ...judges])).toEqual(Array(8).fill(100))
    expect(await listed(owner)).toContain(id)
    await db.rows('select decide_completion_proof($1, true, $2)', [(await proof(app))?.id, await db.person({ is_admin: true })])
    expect(await points([owner, ...judges])).toEqual([110, 95, ...Array<number>(6).fill(105)])
  })

  it('waits for the administrator when its file changed while the council looked at it', async () => {
    const { owner, app, judges, id } = await proven()
    // The stored object has the same name as the path in the proof's address, as if the file had
    // been written again under it. Seven votes to agree no longer approve the proof, since they
    // may have been given to different pictures.
    await db.rows(`insert into storage.objects (bucket_id, name) values ('proofs', $1)`, [`${owner}/completion_${app}.jpg`])
    expect(await voteAll(judges, id, agree)).toMatchObject({ is_open: false, escalated_at: expect.any(String) })
    expect(await proof(app)).toMatchObject({ status: 'pending', points_paid: 0 })
  })

  it('goes to the administrator in the end, and a new picture voids the case', async () => {
    const { judges, id, send, open } = await proven()
    await vote(judges[0] ?? '', id, false)
    // After a week with one vote the case is escalated and not decided as a tie. The new picture
    // voids it and opens another case, and the early voter neither gains nor loses.
    await db.pass(24 * 7)
    expect(await read(judges[0] ?? '', id)).toMatchObject({ is_open: false, escalate_reason: 'timeout', votes_ok: 1 })
    await send(2)
    expect(await read(judges[0] ?? '', id)).toMatchObject({ verdict: 'void' })
    expect(await open()).toHaveLength(1)
    expect(await db.points(judges[0] ?? '')).toBe(100)
  })
})

describe('a trap', () => {
  it.each([true, false])('looks like any other case until it is scored by its answer (%s)', async (answer) => {
    const real = await tested(true)
    const [admin, judge = ''] = [await db.person({ is_admin: true }), ...real.judges]
    const world = await tested()
    // Removes today's reports on this app except the judge's own. The tester's second report is
    // from today, while the seven judges sent theirs a day earlier, before tested(true) moved the
    // time on.
    await db.rows(`delete from reports where tester_id <> $1 and app_id = $2 and day = quota_day()`, [judge, real.app])
    // Only one report suits it: the judge's own are left out by testing both apps late.
    const earlier = await db.person()
    await db.submit(earlier, world.app)
    await db.pass(24)
    await db.submit(earlier, world.app)
    await db.submit(judge, world.app)
    await db.pass(48)
    await status(judge)
    const trap = await db.call<Case>(admin, 'admin_open_council_trap', { p_answer: answer })
    expect(trap).toMatchObject({ is_trap: true, trap_answer: answer, is_open: true })
    // The report behind the trap is two days old by now, but the trap must carry today's date like
    // a new case. Asking for another one while it is open returns the same trap.
    expect(await db.rows('select day = quota_day() as is_new from council_cases where id = $1', [trap.id])).toEqual([{ is_new: true }])
    expect((await db.call<Case>(admin, 'admin_open_council_trap', { p_answer: answer })).id).toBe(trap.id)

    await db.set(`case_pictures = 'https://pictures.example/'`)
    const seen = await read(judge, trap.id) as Case & { images: Answer[] }
    // The address tells nothing of the file, which in one kind of trap also stands beside it.
    const [{ id: picture, url, ref_url } = {}] = seen.images
    expect(url).toBe(`https://pictures.example/${trap.id}/${picture}`)
    const [shown] = await db.rows('select case_picture_file($1, $2) as file', [trap.id, picture])
    // When the right answer is "duplicate", the shown picture and its reference are the very same
    // file, so equal addresses would give the trap away. With the other answer they are two files.
    expect(shown?.file === ref_url).toBe(answer)
    // While the trap is open its judge is told is_trap: false and gets no trap_answer. The list of
    // fields is also compared with that of an ordinary case, since an extra or missing field would
    // show the difference as well.
    expect(seen).toMatchObject({ is_trap: false, can_vote: true, images: [{ flagged: true, ref_url: expect.any(String) }] })
    expect(seen).not.toHaveProperty('trap_answer')
    const again = await db.submit(real.tester, real.app, 'It works')
    const [{ council_case_id: other } = {}] = await db.rows<{ council_case_id: string }>('select council_case_id from reports where id = $1', [again.id])
    if (other) expect(Object.keys(seen).sort()).toEqual(Object.keys(await read(judge, other)).sort())
    await expect(vote(admin, trap.id, answer)).rejects.toThrow('hội đồng')
    await expect(read(earlier, trap.id)).rejects.toThrow('Không tìm thấy')

    const before = await db.points(judge) ?? 0
    // The only vote goes against the answer on purpose. The verdict still follows the trap's
    // answer and not the votes, and the voter loses 5. Closing it a second time returns null and
    // changes nothing further.
    await vote(judge, trap.id, !answer)
    expect(await db.call(admin, 'admin_close_council_case', { p_case: trap.id })).toMatchObject({ verdict: answer ? 'duplicate' : 'ok', is_open: false })
    expect(await db.call(admin, 'admin_close_council_case', { p_case: trap.id })).toBeNull()
    expect(await db.points(judge)).toBe(before - 5)
    expect(await read(judge, trap.id)).toMatchObject({ is_trap: true, trap_answer: answer, my_vote_correct: false })
  })
})

describe('who may vote', () => {
  // Of the nine, the owner and the tester are parties and one has left, so six may vote. None of
  // the six has sent a report on the owner's app; being in the group is enough here.
  it('are the members of a group, also once it has ended, but for those who left it', async () => {
    const [owner = '', tester = '', gone = '', ...judges] = await people(9)
    const members = [owner, tester, gone, ...judges]
    const apps: string[] = []
    for (const member of members) apps.push(await db.app(member))
    const [group] = await db.rows<{ id: string }>(`insert into test_groups (kind, status, size, started_at, start_day, end_day)
      values ('std', 'active', 9, app_time(), quota_day(), quota_day() + 14) returning id`)
    await db.rows('insert into group_members (group_id, user_id, app_id) select $1, * from unnest($2::uuid[], $3::uuid[])', [group?.id, members, apps])
    await db.rows(`update apps set mode = 'group', group_id = $1 where id = any ($2)`, [group?.id, apps])
    await db.rows('update group_members set left_at = app_time(), holds_seat = false where user_id = $1', [gone])
    const { id: report } = await db.submit(tester, apps[0] ?? '')
    await db.call(owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'Another app' })
    const [{ id } = { id: '' }] = await db.rows<{ id: string }>('select id from council_cases where subject_id = $1', [report])
    expect(await read(tester, id)).toMatchObject({ group_id: group?.id, eligible_count: 6 })

    await db.rows('select complete_group(g, app_time()) from test_groups g where id = $1', [group?.id])
    expect(await listed(judges[0] ?? '')).toEqual([id])
    await expect(vote(gone, id, true)).rejects.toThrow('hội đồng')
    // Six votes stay below the seven that close a case at once, so the time has to run out before
    // the verdict can be read.
    for (const judge of judges) await vote(judge, id, true)
    await db.pass(24)
    expect(await read(tester, id)).toMatchObject({ verdict: 'duplicate', votes_dup: 6 })
  })

  it('refuses strangers, parties, guests, late votes and whoever has not tested today', async () => {
    const { owner, tester, judges, id } = await rejected()
    const stranger = await db.person()
    for (const user of [owner, tester, stranger]) await expect(vote(user, id, true)).rejects.toThrow('hội đồng')
    const phone = await db.rows<{ device_id: string }>('select device_id from profiles where id = $1', [tester])
    // Giving the judge the tester's device makes him count as that party, so he is refused like
    // the tester himself although he has tested the app.
    await db.rows('update profiles set device_id = $2 where id = $1', [judges[0], phone[0]?.device_id])
    await expect(vote(judges[0] ?? '', id, true)).rejects.toThrow('hội đồng')
    await expect(db.call(stranger, 'cast_council_vote', { p_case: id, p_duplicate: true }, true)).rejects.toThrow('forbidden')
    await db.rows(`update profiles set strike_locked_until = app_time() + interval '1 hour' where id = $1`, [judges[1]])
    await expect(vote(judges[1] ?? '', id, true)).rejects.toMatchObject({ hint: 'strike_locked' })
    await db.set('quota_gate = true')
    // Having an app of his own brings this judge under the quota gate. The same judge gets through
    // once the gate is off, which shows that nothing else stood in his way.
    await db.app(judges[2] ?? '')
    await expect(vote(judges[2] ?? '', id, true)).rejects.toMatchObject({ hint: 'quota_required' })
    await db.set('quota_gate = false')
    await vote(judges[2] ?? '', id, true)
    expect(await vote(judges[2] ?? '', id, false)).toMatchObject({ my_vote: false, votes_total: 1 })
    expect(await read(judges[2] ?? '', id)).not.toHaveProperty('votes')
    await db.pass(24)
    await expect(vote(judges[3] ?? '', id, true)).rejects.toThrow('đã đóng')
    // An id that is no UUID must lead to the same "not found" as an unknown case and not to a type
    // error from the database.
    await expect(read(owner, 'nonsense')).rejects.toThrow('Không tìm thấy')
    for (const procedure of ['admin_council_cases', 'admin_open_council_trap']) await expect(db.call(owner, procedure)).rejects.toThrow('forbidden')
    await expect(db.call(owner, 'admin_close_council_case', { p_case: id })).rejects.toThrow('forbidden')
  })
})

describe('who is called', () => {
  // Calls my_status for the first of them before reading the notifications. The query is limited
  // to the given people because others in the shared database may have been called too.
  const called = async (kind: string, among: string[]) => {
    await status(among[0] ?? '')
    const told = await db.rows<{ user_id: string }>('select user_id from notifications where kind = $1 and user_id = any ($2)', [kind, among])
    return told.map(({ user_id }) => user_id)
  }
  const twinOf = async (user: string) => {
    const [phone] = await db.rows<{ device_id: string }>('select device_id from profiles where id = $1', [user])
    return db.person({ ...here, device_id: phone?.device_id })
  }
  // Put into a person's fields, these values make someone who is called to judge. The tests change
  // one thing at a time from there: the device, a lock, or the accepted rules. Although it stands
  // below twinOf, it is set by the time a test runs that function.
  const here = { last_seen_at: '2031-01-01', rules_accepted_at: '2029-01-01' }

  it('to judge a proof is everybody but the accounts on its owner’s phone', async () => {
    const owner = await db.person(here)
    const app = await db.app(owner)
    const [twin, member] = [await twinOf(owner), await db.person(here)]
    await db.call(owner, 'submit_completion_proof', { p_app: app, p_image_url: `https://a.example/proofs/${owner}/completion_${app}.jpg`, p_public_id: 'x' })
    expect(await called('council_open', [owner, twin, member])).toEqual([member])
    // The expected number is counted in the database, because people from earlier tests are
    // eligible too. The 2 taken off are the owner and the second account on his phone.
    expect(await db.rows(
      `select eligible_count = (select count(*) - 2 from profiles p where not is_anonymous and not is_locked(p)) as is_right
       from council_cases where app_id = $1`, [app])).toEqual([{ is_right: true }])
  })

  it('to judge an appeal is nobody who may not', async () => {
    const { tester, judges, id } = await rejected()
    await voteAll(judges, id, owners)
    // The twin shares a phone with someone who voted in the council, and that alone keeps him from
    // being called. The two others fail on a lock and on rules they have not accepted.
    const [twin, member] = [await twinOf(judges[0] ?? ''), await db.person(here)]
    const others = [await db.person({ ...here, strike_locked_until: '2031-01-01' }), await db.person({ ...here, rules_accepted_at: null })]
    await db.call(tester, 'supreme_file', { p_case: id, p_reason: 'Look again' })
    expect(await called('supreme_open', [twin, member, ...others])).toEqual([member])
    // Lets the appeal run out. In the shared database it would otherwise stay open, while a later
    // test expects a juror's list to hold just its own appeal.
    await db.pass(72)
  })
})

it('ranks judges behind the first hundred as the rankings last kept them', async () => {
  const judges = await people(103)
  // The position n starts at 1, so the wins fall from 199 to 98 and no two judges are level. The
  // 103rd person is left out and has no rank, although the total still reads 102.
  await db.rows('insert into council_judges (user_id, wins) select id, 200 - n from unnest($1::uuid[]) with ordinality j (id, n)', [judges.slice(0, 102)])
  const place = async (user = '') => {
    const { total, me } = await db.call<{ total: number; me?: Answer }>(user, 'council_leaderboard', { p_limit: 3 })
    return [me?.rank, total]
  }
  await db.rows('select refresh_leaderboards()')
  expect([await place(judges[0]), await place(judges[99]), await place(judges[101]), await place(judges[102])])
    .toEqual([[1, 102], [100, 102], [102, 102], [undefined, 102]])
  // This judge joins after the rankings were refreshed, so no kept place exists for him. He still
  // gets rank 103 of 103 right away, without another refresh.
  await db.rows('insert into council_judges (user_id, wins) values ($1, 1)', [judges[102]])
  expect(await place(judges[102])).toEqual([103, 103])
})

describe('an appeal', () => {
  const info = (user: string, id: string) => db.call<Answer>(user, 'supreme_appeal_info', { p_case: id })
  const file = (user: string, id: string, reason = 'Look again') => db.call<Case>(user, 'supreme_file', { p_case: id, p_reason: reason })
  const judge = (user: string, id: string, duplicate: boolean) => db.call<Case>(user, 'supreme_vote', { p_id: id, p_duplicate: duplicate })
  const jury = () => people(9, { rules_accepted_at: '2029-01-01' })

  it('that turns a verdict round moves stake, points and strikes', async () => {
    const { owner, tester, judges, id } = await rejected()
    await give(judges, 3)
    await give([owner, tester], 100)
    await voteAll(judges, id, owners)
    expect(await points(judges)).toEqual([8, 8, 8, 8, 8, 0, 0])
    // The tester lost the verdict and can appeal for 10. The judge on the losing side could too,
    // for 6, but has 0 points left. The owner won and has no role at all.
    expect(await info(tester, id)).toMatchObject({ can_file: true, role: 'defendant', deposit: 10, win: 10, my_strike: true })
    expect(await info(judges[6] ?? '', id)).toMatchObject({ can_file: false, role: 'judge', deposit: 6, block: 'points' })
    expect(await info(owner, id)).not.toHaveProperty('role')

    const appeal = await file(tester, id)
    // Filing again returns the same appeal and takes no second deposit: the balance is 90 and not
    // 80.
    expect(await file(tester, id)).toMatchObject({ id: appeal.id })
    await expect(file(judges[6] ?? '', id)).rejects.toThrow('đã có người kiện')
    expect(await db.points(tester)).toBe(90)
    const supreme = await jury()
    for (const user of [owner, judges[0] ?? '']) await expect(judge(user, appeal.id, true)).rejects.toThrow('chỉ xem')
    expect(await db.call<Case[]>(supreme[0] ?? '', 'supreme_cases_for_me')).toMatchObject([{ id: appeal.id, can_vote: true }])
    for (const [index, user] of supreme.entries()) await judge(user, appeal.id, index < 3)
    expect(await db.call(tester, 'supreme_case', { p_id: appeal.id })).toMatchObject(
      { outcome: 'overturned', verdict: 'ok', votes_dup: 3, votes_ok: 6, votes: { length: 9 }, is_appellant: true })
    // The tester gets his 10 back and wins 10 more: 90 + 20 = 110. Of the jury, the three on the
    // losing side pay 10 and the other six gain 10.
    expect(await points([tester, ...supreme])).toEqual([110, 90, 90, 90, 110, 110, 110, 110, 110, 110])
    // The winners give back 5 and lose 10, as far as they have them; the others get back the 3 they paid.
    expect(await points(judges)).toEqual([0, 0, 0, 0, 0, 3, 3])
    // my_points holds what really moved. A council judge who owed 5 + 10 but had just 8 shows -8,
    // not -15.
    for (const [user = '', my_points] of [[tester, 10], [judges[0], -8], [judges[6], 3], [supreme[0], -10], [owner, 0]] as const) {
      expect(await db.call(user, 'supreme_case', { p_id: appeal.id })).toMatchObject({ my_points })
      expect(await db.call(user, 'supreme_cases_for_me')).toMatchObject([{ id: appeal.id }])
    }
    const [stranger = ''] = await people(1)
    expect(await db.call(stranger, 'supreme_cases_for_me')).toEqual([])
    expect(await status(tester)).toMatchObject({ strikes: [] })
    expect(await status(owner)).toMatchObject({ strikes: [{ kind: 'owner' }] })
    // The appeal does not rewrite the council's own verdict, which still reads 'duplicate'. Its
    // effect shows in the outcome, the points, and the strike that has moved from the tester to
    // the owner.
    expect(await read(owner, id)).toMatchObject({ verdict: 'duplicate' })
  })

  it('about a picture stakes twice all that its verdict took, and brings that back once', async () => {
    const { tester, app, judges, report, id } = await tested(true)
    await give([tester], 100)
    const [{ points_awarded: earned } = { points_awarded: 0 }] = await db.rows<{ points_awarded: number }>(
      'update reports set app_bonus = 4 where id = $1 returning points_awarded', [report])
    await db.rows(`with release as (
        insert into app_releases (app_id, version_name, points, expires_at) values ($1, '2', 3, app_time() + interval '1 day') returning id)
      insert into release_confirms (release_id, tester_id, report_id, points) select id, $2, $3, 3 from release`, [app, tester, report])
    await voteAll(judges, id, owners)
    // The verdict takes the report's points, its bonus of 4 and the 3 for the confirmed release.
    // If the report had earned 10, that would be 17, the stake 34 and the final balance left + 34.
    // That gain already contains the 17 lost; they are not paid back on top of it.
    const lost = earned + 4 + 3
    const left = await db.points(tester) ?? 0
    expect(await told([tester])).toEqual([['The screenshot is a duplicate']])
    expect(await info(tester, id)).toMatchObject({ role: 'defendant', deposit: 2 * lost, win: 2 * lost })
    const appeal = await file(tester, id)
    for (const user of await jury()) await judge(user, appeal.id, false)
    expect(await db.points(tester)).toBe(left + 2 * lost)
  })

  it.each([
    [[true, true, false], 'upheld', 90], [[], 'no_votes', 100], [[true, false], 'tie', 100],
  ])('%j ends as %s', async (sides, outcome, left) => {
    // The council struck the tester before the appeal. None of the three endings turns the
    // verdict, so the strike stays. They differ in the deposit: it is lost when the verdict is
    // upheld, and returned after a tie or when nobody voted.
    const { tester, judges, id } = await rejected()
    await voteAll(judges, id, owners)
    await give([tester], 100)
    const appeal = await file(tester, id)
    const supreme = await jury()
    for (const [index, side] of sides.entries()) await judge(supreme[index] ?? '', appeal.id, side)
    await db.pass(72)
    expect(await db.call(tester, 'supreme_case', { p_id: appeal.id })).toMatchObject({ outcome, my_points: left - 100 })
    expect(await db.points(tester)).toBe(left)
    expect(await status(tester)).toMatchObject({ strikes: { length: 1 } })
  })

  it('is refused to strangers, without a reason, too late, and for ties', async () => {
    const { owner, tester, judges, id } = await rejected()
    await expect(file(tester, id)).rejects.toThrow('không kiện được')
    await voteAll(judges, id, owners)
    const before = await db.points(tester)
    // The owner won, so he has nothing to appeal; a reason of blanks counts as none; and 10,000
    // characters are too many. The balance checked at the end shows that no refused attempt kept a
    // deposit.
    for (const [user, reason, text] of [[owner, 'No', 'không kiện được'], [tester, '   ', 'lý do'], [tester, 'x'.repeat(10_000), 'ký tự']]) {
      await expect(file(user as string, id, reason)).rejects.toThrow(text)
    }
    await db.pass(72)
    expect(await info(tester, id)).toMatchObject({ block: 'late', can_file: false })
    await expect(file(tester, id)).rejects.toThrow('hết hạn')
    expect(await db.points(tester)).toBe(before)
    const tie = await tested(true)
    await db.pass(24)
    await status(tie.tester)
    expect(await info(tie.tester, tie.id)).toMatchObject({ can_file: false, block: 'role' })
  })
})

describe('vouching', () => {
  const detail = (user: string, id: string) => db.call<{ case: Answer; me: Answer; moves: Answer[] }>(user, 'bail_detail', { p_case: id })
  const chip = (user: string, id: string, amount: number) => db.call<Case>(user, 'bail_contribute', { p_case: id, p_points: amount })
  const gold = (user: string, id: string) => db.call<Case>(user, 'bail_gold', { p_case: id })
  const hammer = (user: string, id: string, up: boolean) => db.call<Case>(user, 'bail_judge', { p_case: id, p_up: up })
  const bars = async (user: string) => (await db.rows<{ gold_bars: number }>('select gold_bars from profiles where id = $1', [user]))[0]?.gold_bars

  // Gives the asker the wanted number of strikes and opens one request. Five strikes also bring
  // the lock, while a single one leaves the account and its app usable.
  async function struck(count = 1, changes: Answer = {}) {
    const asker = await db.person({ points: 3000, ...changes })
    const app = await db.app(asker)
    await db.rows(`select add_strike($1, 'tester', 'Notes') from generate_series(1, $2)`, [asker, count])
    const { id } = await db.call<Case>(asker, 'bail_open')
    return { asker, app, id }
  }

  it('clears a strike and with it the lock, by hammer, gold and points', async () => {
    const { asker, app, id } = await struck(5)
    expect(await status(asker)).toMatchObject({ strike_locked_until: expect.any(String), strikes: { length: 5 } })
    expect((await status(asker)).strikes.filter(({ bail_case_id }) => bail_case_id === id)).toMatchObject([{ bail_need: 150 }])
    expect(await db.call(asker, 'bail_list')).toMatchObject({ my_strikes: 5, can_open: false, mine: { id, need: 150, is_mine: true } })
    // The poor helper has 749 points, one below the 750 needed to help, so even his gold bar is
    // blocked. The judge's wins put him among the top 3, which the hammer requires.
    const [judge = '', rich = '', poor = ''] = [await db.person(), await db.person({ points: 1000, gold_bars: 2 }), await db.person({ points: 749, gold_bars: 1 })]
    await db.rows('insert into council_judges (user_id, wins) values ($1, 9)', [judge])

    expect((await detail(poor, id)).me).toMatchObject({ contribute_block: 'points', gold_block: 'points', judge_block: 'not_top' })
    expect((await detail(asker, id)).me).toMatchObject({ contribute_block: 'own', judge_block: 'own' })
    // The hammer lowers the need from 150 to 120. The same blow again changes nothing, and one in
    // the other direction is refused, so a judge has a single use for the request.
    expect(await hammer(judge, id, false)).toMatchObject({ need: 120 })
    expect(await hammer(judge, id, false)).toMatchObject({ need: 120 })
    await expect(hammer(judge, id, true)).rejects.toThrow('đã dùng búa')
    await expect(hammer(rich, id, true)).rejects.toThrow('top 3')
    expect(await gold(rich, id)).toMatchObject({ need: 60, gold_paid: 1 })
    // The amount must be a whole number from 10 up to what is still needed, here 60. The list
    // tries zero, a negative number, both values just outside the range, a fraction, and a number
    // too large for an ordinary integer.
    for (const amount of [0, -5, 9, 10.5, 61, 1e12]) await expect(chip(rich, id, amount)).rejects.toThrow('Nhập từ 10 tới 60')
    await expect(chip(poor, id, 20)).rejects.toThrow('ít nhất 750')
    expect(await points([rich, poor])).toEqual([1000, 749])

    expect(await chip(rich, id, 20)).toMatchObject({ need: 40 })
    expect(await chip(rich, id, 20)).toMatchObject({ need: 40 }) // the answer got lost
    // The same amount sent twice without a read in between is taken for a retry, so the need stays
    // at 40. After a read it is a new contribution: 40 to 20, then 20 to 0. In all 60 points are
    // paid, which leaves 940.
    for (const need of [20, 0]) {
      await detail(rich, id) // whoever has read of the first means a second one
      expect(await chip(rich, id, 20)).toMatchObject({ need })
    }
    expect((await detail(rich, id)).case).toMatchObject({ status: 'done', points_paid: 60 })
    expect([await db.points(rich), await bars(rich)]).toEqual([940, 1])
    // Clearing one strike leaves four, below the five that lock an account, so the lock ends at
    // once and the app is active again.
    expect(await status(asker)).toMatchObject({ strike_locked_until: null, strikes: { length: 4 } })
    expect(await db.rows('select status from apps where id = $1', [app])).toEqual([{ status: 'active' }])
    expect((await detail(rich, id)).moves).toHaveLength(5)
  })

  it('gives points and gold back when the strike ends in another way', async () => {
    const { asker, id } = await struck()
    const helper = await db.person({ points: 1000, gold_bars: 1 })
    await gold(helper, id)
    await chip(helper, id, 30)
    // Thirty days let the strike itself expire, so the request closes without having been paid in
    // full. The 30 points and the gold bar both go back to the helper.
    await db.pass(24 * 30)
    expect((await detail(helper, id))).toMatchObject({ case: { status: 'closed', close_reason: 'expired' }, moves: [{ refunded_at: expect.any(String) }, {}] })
    expect([await db.points(helper), await bars(helper)]).toEqual([1000, 1])
    expect(await db.call(asker, 'bail_list')).toMatchObject({ can_open: false, my_strikes: 0 })

    const leaving = await struck()
    await chip(helper, leaving.id, 30)
    // Here the asker leaves instead. Whoever has already paid must get the points back although
    // the account they helped is gone.
    await db.call(leaving.asker, 'delete_my_account')
    expect(await db.points(helper)).toBe(1000)
  })

  it('blocks a gold bar that would change nothing', async () => {
    const { id } = await struck()
    const helper = await db.person({ points: 1000, gold_bars: 1 })
    // With a need of 1 a gold bar cannot lower it further and would be wasted, so it is blocked.
    // The smallest contribution follows the need below 10, otherwise the last point could not be
    // paid.
    await db.rows('update vouch_requests set need = 1 where id = $1', [id])
    expect((await detail(helper, id)).me).toMatchObject({ gold_block: 'useless' })
    await expect(gold(helper, id)).rejects.toThrow('không giảm thêm')
    expect(await chip(helper, id, 1)).toMatchObject({ status: 'done' })
  })
})

it('ends what is open about an app or an account that leaves, with nobody scored', async () => {
  const { owner, tester, app, judges, id } = await rejected()
  await vote(judges[0] ?? '', id, true)
  await db.call(owner, 'delete_app', { p_app: app })
  // The pictures are gone because the app was deleted, not because a new attempt took their place,
  // so images_replaced stays false. The one vote given brings and costs nothing.
  expect(await read(tester, id)).toMatchObject({ verdict: 'void', images: [], images_replaced: false })
  expect(await gains(judges)).toEqual(judges.map(() => 0))

  const appealed = await rejected()
  await voteAll(appealed.judges, appealed.id, owners)
  await give([appealed.tester], 100)
  await db.call(appealed.tester, 'supreme_file', { p_case: appealed.id, p_reason: 'Look again' })
  await db.call(appealed.owner, 'delete_my_account')
  // The deposit was taken when the appeal was filed, and the owner's leaving ends that appeal
  // undecided. A balance of 100 means the deposit came back in full.
  expect(await db.points(appealed.tester)).toBe(100)
})
