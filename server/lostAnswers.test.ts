// @vitest-environment node
import { beforeAll, expect, it } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

/**
 * One database serves all the tests here, so rows that an earlier test made are still there in a
 * later one.
 */
let db: Awaited<ReturnType<typeof openTestDatabase>>
beforeAll(async () => {
  db = await openTestDatabase()
  await db.set('quota_gate = false, report_min_interval_sec = 0, perk_reports_per_slot = 0')
}, 60_000)

/** How much of everything there is: what is stored, paid and told. The limit on writes counts every try. */
async function rowCounts() {
  const [query] = await db.rows<{ sql: string }>(`
    select string_agg(format('select %L as name, count(*)::int from %I', relname, relname), ' union all ') as sql
    from pg_class where relnamespace = 'public'::regnamespace and relkind = 'r' and relname <> 'member_writes'`)
  return db.rows(query?.sql ?? '')
}

/** Sends the same call twice, and expects the second one to change nothing. Gives what the first one answered. */
async function sendTwice(user: string, procedure: string, values: Record<string, unknown> = {}) {
  const before = await rowCounts()
  const answer = await db.call<Record<string, string> | null>(user, procedure, values)
  // Counts show rows added or removed, but not a row updated in place. The caller's points are
  // therefore compared too: a second charge that merely lowered the balance would otherwise pass.
  const [after, points] = [await rowCounts(), await db.points(user)]
  // The first call has to change the number of rows somewhere. Without this check, a call that did
  // nothing at all would pass as harmless to repeat. A procedure that merely updates rows fails
  // here.
  expect(after, procedure).not.toEqual(before)
  // The second answer is not compared here; the test of repeated answers below does that for two
  // procedures.
  await db.call(user, procedure, values)
  expect([await rowCounts(), await db.points(user)], `${procedure} again`).toEqual([after, points])
  return answer
}

it('does nothing twice and refuses nothing that succeeded, when a member sends again what had only lost its answer', async () => {
  const [owner, tester] = [await db.person({ points: 5000 }), await db.person({ points: 500, name_changes: 1 })]
  const app = await db.app(owner)
  const { id: report } = await db.submit(tester, app, 'Nice colours')
  // This second report, on another app, is there to be rejected, while the first one gathers
  // images, a reply and a gift.
  const { id: earlier } = await db.submit(tester, await db.app(owner))
  const [gift] = await db.rows<{ chest: number }>(`select give_gift_chest($1, 20, 'Quà', 'Gift')::int as chest`, [tester])
  const calls: [user: string, procedure: string, values: Record<string, unknown>][] = [
    [tester, 'add_report_images', { p_report: report, p_images: [db.image(), db.image()], p_comment: 'And it is fast' }],
    [owner, 'reply_report', { p_report: report, p_message: 'Thank you' }],
    [owner, 'gift_points', { p_report: report, p_amount: 3, p_note: 'For you' }],
    [owner, 'review_report', { p_report: earlier, p_accept: false, p_reason: 'Another app' }],
    [owner, 'announce_release', { p_app: app, p_version: '2.0', p_note: 'Faster' }],
    [owner, 'set_app_bonus', { p_app: app, p_points: 5, p_users: 3 }],
    [owner, 'upsert_app', { p_package: 'org.example.registered', p_name: 'Registered' }],
    [tester, 'report_block', { p_app: app, p_reason: 'Item not found' }],
    [tester, 'change_display_name', { p_name: 'Somebody else' }],
    [tester, 'open_gift_chest', { p_id: gift?.chest }],
  ]
  // One after another, because rowCounts looks at the whole database: a call running alongside
  // would show up in the counts of another.
  for (const call of calls) await sendTwice(...call)
  const [seen] = await db.call<Record<string, unknown>[]>(owner, 'app_reports', { p_app: app })
  // Two of the three images come from add_report_images. Had its repetition stored them again,
  // there would be 1 + 2 + 2 = 5.
  expect(seen).toMatchObject({ images: { length: 3 }, replies: { length: 1 }, gifts: { length: 1 } })
  // Deleting comes last because the calls and the lookup above still need the app.
  await sendTwice(owner, 'delete_app', { p_app: app })
})

it('answers a repeated call like the first one where members read from it what they paid or caused', async () => {
  // With a threshold of 1, a single block report hides the app, so the first answer already says
  // hidden with a count of 1.
  await db.set('block_threshold = 1')
  const [owner, tester] = [await db.person(), await db.person({ points: 500, name_changes: 1 })]
  const name = { p_name: 'Somebody new' }
  expect(await db.call(tester, 'change_display_name', name)).toMatchObject({ fee: 100, points: 400 })
  // The fee is told again but not taken again: 500 - 100 = 400 both times, where a second charge
  // would leave 300.
  expect(await db.call(tester, 'change_display_name', name)).toMatchObject({ fee: 100, points: 400 })
  const report = { p_app: await db.app(owner) }
  const hidden = await db.call(tester, 'report_block', report)
  expect(hidden).toEqual({ block_count: 1, hidden: true, deducted: true })
  expect(await db.call(tester, 'report_block', report)).toEqual(hidden)
})

it('does the same for the council, appeals and vouching', async () => {
  const [owner, tester] = [await db.person({ points: 5000 }), await db.person({ points: 500 })]
  const app = await db.app(owner)
  const council: string[] = []
  while (council.length < 8) council.push(await db.person({ points: 5000, gold_bars: 1 }))
  for (const judge of council) await db.submit(judge, app)
  const { id: report } = await db.submit(tester, app)
  // Of the eight, six vote once, the seventh votes through sendTwice, and helper casts no vote on
  // the case but takes part in the bail calls.
  const [last = '', helper = '', ...others] = council
  // The case in mark is filled in with the id that bail_open returns, so the calls that use mark
  // have to come after that one.
  const [proof, mark] = [`https://a.example/proofs/${owner}/completion_${app}.jpg`, { p_case: '' }]
  await sendTwice(owner, 'submit_completion_proof', { p_app: app, p_image_url: proof, p_public_id: 'x' })
  await sendTwice(owner, 'review_report', { p_report: report, p_accept: false, p_reason: 'Another app' })
  const [{ id } = { id: '' }] = await db.rows<{ id: string }>('select id from council_cases where subject_id = $1', [report])
  for (const judge of others) await db.call(judge, 'cast_council_vote', { p_case: id, p_duplicate: true })
  await sendTwice(last, 'cast_council_vote', { p_case: id, p_duplicate: true })
  await sendTwice(tester, 'supreme_file', { p_case: id, p_reason: 'Look again' })
  mark.p_case = (await sendTwice(tester, 'bail_open'))?.id ?? ''
  await sendTwice(last, 'bail_judge', { ...mark, p_up: false })
  await sendTwice(helper, 'bail_gold', mark)
  await sendTwice(helper, 'bail_contribute', { ...mark, p_points: 10 })
  // The request may be read before the same try arrives again.
  const moves = [['bail_judge', { p_up: true }], ['bail_gold', {}], ['bail_contribute', { p_points: 10 }]] as const
  for (const [move, values] of moves) {
    // Built once and sent twice, so that both sends carry the same p_try; a random one made for
    // each send would differ. bail_judge goes without.
    const tried = { ...mark, ...values, ...(move === 'bail_judge' ? {} : { p_try: crypto.randomUUID() }) }
    const judge = others[0] ?? ''
    await db.call(judge, move, tried)
    // Here the request is read between the two sends, and what the judge sees of it is compared
    // along with the balance, instead of the row counts that sendTwice uses.
    const paid = [await db.points(judge), await db.call(judge, 'bail_detail', mark)]
    await db.call(judge, move, tried)
    expect([await db.points(judge), await db.call(judge, 'bail_detail', mark)], move).toEqual(paid)
  }
})

it('does the same for testing groups', async () => {
  await db.rows('update app_settings set group_size = 3')
  const people: { id: string; app: string }[] = []
  while (people.length < 3) {
    const id = await db.person({ points: 5000, gold_bars: 1, group_joined_verified_at: '2029-12-01' })
    people.push({ id, app: await db.app(id) })
  }
  const [first, second, third] = people as [typeof people[0], typeof people[0], typeof people[0]]
  await sendTwice(first.id, 'join_group_queue', { p_app: first.app })
  await sendTwice(first.id, 'group_leave')
  // Used twice with the same values, the first group being cancelled in between. As sendTwice
  // demands that its first send changes the counts, the later founding must not pass for a
  // repetition of the earlier one.
  const found = () => sendTwice(first.id, 'create_custom_group', { p_app: first.app, p_size: 4 })
  await sendTwice(first.id, 'custom_group_cancel', { p_group: (await found())?.group_id })
  await db.pass(1)
  const group = { p_group: (await found())?.group_id }
  for (const { id, app } of [second, third]) await sendTwice(id, 'join_custom_group', { ...group, p_app: app })
  // The group was created with a size of 4 but is started after just two others have joined its
  // founder.
  await sendTwice(first.id, 'custom_group_start', group)
  await sendTwice(second.id, 'open_group_vote', { ...group, p_reason: 'Nobody tests' })
  // This needs no filter as long as no other test here opens a group vote.
  const [vote] = await db.rows<{ id: string }>('select id from group_votes')
  await sendTwice(third.id, 'cast_group_vote', { p_vote: vote?.id, p_agree: false })
  // The third member votes before being removed. The vote has to outlast the removal, because the
  // first member's voice below must still change the counts.
  await sendTwice(first.id, 'custom_group_kick', { ...group, p_user: third.id, p_reason: 'Never answers' })
  await sendTwice(first.id, 'cast_group_vote', { p_vote: vote?.id, p_agree: true })
})

// Corrections of points and stars are missing: two equal ones may be meant. Whoever lost their answer sees the balance anew.
it('does the same for administrators', async () => {
  const [admin, owner, member] = [await db.person({ is_admin: true }), await db.person(), await db.person({ device_id: 'phone' })]
  const [app, paused] = [await db.app(owner), await db.app(owner)]
  // The member's profile names the phone while the device row gives it to the owner, so assigning
  // it to the member has something to change.
  await db.rows(`insert into devices (device_id, owner_id) values ('phone', $1)`, [owner])
  const [proof] = await db.rows<{ id: string }>(`insert into app_proofs (app_id, kind, image_url, public_id) values ($1, 'group', '', '') returning id`, [app])
  await db.rows(`update apps set status = 'draft', paused_reason = 'inactive' where id = $1`, [paused])
  // Nine days is more than the p_min_days of 7 given to admin_purge_inactive_apps, so this app is
  // old enough for it.
  await db.rows(`update apps set paused_at = app_time() - interval '9 days' where id = $1`, [paused])
  // The order matters: the ban comes before its lifting, and the device is assigned before it is
  // released. Lifting is a call of its own, not a repetition, as p_banned differs.
  const calls: [procedure: string, values: Record<string, unknown>][] = [
    ['admin_set_ban', { p_user: member, p_banned: true, p_days: 3 }],
    ['admin_set_ban', { p_user: member, p_banned: false }],
    ['admin_set_gold_bonus', { p_user: member, p_on: true }],
    ['admin_set_role', { p_user: member, p_role: 'admin' }],
    ['admin_assign_device', { p_device_id: 'phone', p_user: member }],
    ['admin_release_device', { p_device_id: 'phone' }],
    ['admin_update_settings', { p_patch: '{"gift_cooldown_days": 9}' }],
    ['admin_review_app_group_proof', { p_proof: proof?.id, p_approve: true }],
    ['admin_set_app_status', { p_id: app, p_status: 'hidden' }],
    ['admin_clear_blocks', { p_app: app, p_reactivate: true }],
    ['admin_purge_inactive_apps', { p_min_days: 7 }],
    ['admin_broadcast', { p_message: 'Good morning' }],
  ]
  for (const call of calls) await sendTwice(admin, ...call)
})

it('does the same for money', async () => {
  await db.set('vnd_mission_enabled = true, donate_enabled = true')
  const [owner, tester] = [await db.person(), await db.person()]
  const [app, proof] = [await db.app(owner), { p_proof_key: `payments/${owner}/1.jpg` }]
  const { id } = await db.call<{ id: string }>(owner, 'create_vnd_mission', {
    p_app: app, p_kind: 'daily', p_title: 'Test it', p_description: null, p_max_participants: 1, p_days: 3, p_reward_vnd: 5_000, p_min_screens: 1,
    p_min_words: 0, p_streak_days: null, p_terms: true, p_gem_deposit: 1,
  })
  // The payout is inserted as already due, with a random report id, so the test reaches payment
  // without any report. Its amount equals the mission's reward of 5,000.
  const [due] = await db.rows<{ id: string }>(`insert into payouts (mission_id, report_id, owner_id, tester_id, tester_name, amount, status, account)
    values ($1, gen_random_uuid(), $2, $3, 'An', 5000, 'due', '{}') returning id`, [id, owner, tester])
  // Called just once, because its answer supplies the id that donate_proof needs below.
  const order = await db.call<{ id: string }>(tester, 'donate_start', { p_amount: 5_000 })
  // The tester first denies and then confirms the same payout. These are two different calls, so
  // each must change something once, and its own repetition nothing.
  const calls: [user: string, procedure: string, values: Record<string, unknown>][] = [
    [tester, 'set_payout_account', { p_bank_code: '970436', p_bank_name: 'Vietcombank', p_account_no: '12345', p_holder: 'An', p_phone: '0912345678' }],
    [owner, 'vnd_escrow_proof', { p_mission: id, p_key: proof.p_proof_key }],
    [owner, 'vnd_owner_mark_paid', { p_payout_ids: [due?.id], ...proof }],
    [tester, 'vnd_tester_confirm', { p_payout_id: due?.id, p_received: false, p_note: 'Nothing came' }],
    [tester, 'vnd_tester_confirm', { p_payout_id: due?.id, p_received: true }],
    [tester, 'donate_proof', { p_id: order.id, p_key: `payments/${tester}/1.jpg` }],
  ]
  await db.rows(`update profiles set is_admin = true where id = $1`, [await db.person()])
  for (const call of calls) await sendTwice(...call)
})
