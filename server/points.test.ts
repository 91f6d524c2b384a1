// @vitest-environment node
import { randomUUID } from 'node:crypto'
import { beforeAll, describe, expect, it, vi } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

// Raises the limit for the tests here to 30 seconds, as one test sends many calls in a row. Hooks
// have a limit of their own, which is why beforeAll below carries its own 60 seconds.
vi.setConfig({ testTimeout: 30_000 })

/**
 * One database serves the whole file, and nothing is reset between tests. They stay apart by
 * making their own people, so a new test should do the same and put back any setting it changes.
 */
let db: Awaited<ReturnType<typeof openTestDatabase>>
beforeAll(async () => { db = await openTestDatabase() }, 60_000)

describe('the gift song', () => {
  const status = (user: string) => db.call(user, 'gift_song_status')
  const play = (user: string, fee: number) => db.call(user, 'gift_song_play', { p_fee: fee })

  // The fee is 5 times the plays so far, capped at 10 percent of the balance and rounded to whole
  // points. From 101 points: 0, then 5 leaves 96, the cap of 9.6 gives 10 and leaves 86, the cap
  // of 8.6 gives 9 and leaves 77. The next would be 20, but 7.7 caps it at 8.
  it('is free at first, then costs a step more each time, up to a share of the balance', async () => {
    const member = await db.person({ points: 101 })
    const paid: unknown[] = []
    for (const fee of [0, 5, 10, 9]) paid.push((await play(member, fee)).fee)
    expect(paid).toEqual([0, 5, 10, 9])
    expect(await db.points(member)).toBe(77)
    expect(await status(member)).toEqual({ on: true, plays: 4, fee_step: 5, max_pct: 10, next_fee: 8 })
    // With an empty balance the cap itself is 0, so the song stays free.
    expect(await status(await db.person({ points: 0 }))).toMatchObject({ next_fee: 0 })
  })

  it('is not played for any other price, nor while it is off', async () => {
    const member = await db.person()
    await play(member, 0)
    // After one play the price is 5. Any other offer, lower or higher, is refused, and the detail
    // carries the price that holds now.
    for (const fee of [0, -5, 4, 10]) {
      await expect(play(member, fee)).rejects.toMatchObject({ hint: 'gift_song_fee_changed', detail: '5' })
    }
    await db.set('gift_song_on = false')
    // 5 is the right price here, so the refusal comes from the switch alone.
    await expect(play(member, 5)).rejects.toMatchObject({ hint: 'gift_song_off' })
    await db.set('gift_song_on = true')
    await expect(play(await db.person({ banned: true }), 0)).rejects.toThrow('khóa')
    // None of the refused plays took points or counted: the balance is still the 100 a person
    // starts with, and plays is still 1.
    expect([await db.points(member), await status(member)]).toEqual([100, expect.objectContaining({ plays: 1 })])
  })
})

it('answers a try that is sent again as before, and pays only for another one', async () => {
  const [member, other] = [await db.person({ gold_bars: 3 }), await db.person()]
  // Brings the member from 100 down to 60, so that there is something to restore. The two trades
  // then give 20 and 10, ending at 90.
  await db.rows(`select book_points($1, -40, 'quota_penalty')`, [member])
  const [lost, next] = [randomUUID(), randomUUID()]
  const trade = (p_try: string) => db.call(member, 'quota_restore_gold', { p_try })
  const first = await trade(lost)
  expect(first).toMatchObject({ gained: 20, gold_bars: 2 })
  expect(await trade(next), 'of another phone').toMatchObject({ gained: 10, gold_bars: 1 })
  // The same try id returns the stored answer, still with 2 gold bars though 1 is left by now, and
  // moves neither points nor gold.
  expect(await trade(lost)).toEqual(first)
  expect(await db.rows('select points, gold_bars from profiles where id = $1', [member])).toEqual([{ points: 90, gold_bars: 1 }])

  const play = (user: string, p_fee: number, p_try: string) => db.call(user, 'gift_song_play', { p_fee, p_try })
  const [heard, again] = [randomUUID(), randomUUID()]
  const free = await play(member, 0, heard)
  expect(await play(member, 5, again)).toMatchObject({ fee: 5, plays: 2 })
  // The offered fee differs from the first one, yet a known try is answered before the price
  // matters. Nothing is taken: 90 less the single fee of 5 stays 85.
  expect(await play(member, 9, heard), 'whatever it costs by then').toEqual(free)
  // The id was already used by the member. A try belongs to its user, so for someone else it is a
  // new play.
  expect(await play(other, 0, again), 'nobody else’s').toMatchObject({ fee: 0, plays: 1 })
  expect(await db.points(member)).toBe(85)

  const poor = await db.person({ points: 0 })
  for (let more = 0; more < 25; more++) await play(poor, 0, randomUUID())
  // 25 free plays under different ids leave 20 rows, so the stored tries of one user stay bounded
  // even when playing costs nothing.
  expect(await db.rows('select id from paid_tries where user_id = $1', [poor]), 'what costs nothing fills no table').toHaveLength(20)
})

it('opens a gift chest once, and for nobody but its member', async () => {
  const [member, other] = [await db.person(), await db.person()]
  const [row] = await db.rows<{ chest: number }>(`select give_gift_chest($1, 20, 'Quà', 'Gift')::int as chest`, [member])
  const open = (user: string, chest = row?.chest) => db.call(user, 'open_gift_chest', { p_id: chest })
  // Someone else's chest and an id that does not exist get the same answer, so the reply does not
  // tell which ids are real.
  expect(await open(other)).toEqual({ status: 'locked', points: 0 })
  expect(await open(member, 999_999)).toEqual({ status: 'locked', points: 0 })
  expect(await open(member)).toMatchObject({ status: 'ok', points: 20 })
  // A second opening pays nothing but still reports the 20 points. just_opened holds shortly after
  // the first one and is gone an hour later.
  expect(await open(member)).toEqual({ status: 'opened', points: 20, just_opened: true })
  await db.pass(1)
  expect(await open(member)).toEqual({ status: 'opened', points: 20, just_opened: false })
  expect([await db.points(member), await db.points(other)]).toEqual([120, 100])
})

it('tells a member, and nobody else, where gold bars came from and went', async () => {
  const [member, other] = [await db.person({ gold_held: 1 }), await db.person()]
  for (const [delta, reason] of [[1, 'streak'], [1, 'group_gift'], [-1, 'group_deposit']]) {
    await db.rows('select book_gold($1, $2, $3)', [member, delta, reason])
  }
  const ledger = (user: string, p_limit = 50) => db.call<{ entries: object[] }>(user, 'my_gold_ledger', { p_limit })
  // Newest entries come first. The array must match in length too, so exactly three entries are
  // expected; 1 + 1 - 1 leaves one bar, and the held bar is counted apart.
  expect(await ledger(member)).toMatchObject({
    gold_bars: 1, gold_held: 1, entries: [{ delta: -1, reason: 'group_deposit', note: null }, { delta: 1 }, { reason: 'streak' }],
  })
  expect((await ledger(member, 1)).entries).toHaveLength(1)
  expect(await ledger(other)).toEqual({ gold_bars: 0, gold_held: 0, entries: [] })
  await expect(db.call(null, 'my_gold_ledger')).rejects.toThrow()
})

describe("last week's best", () => {
  /** Nobody glows before an administrator has looked at the week. */
  const approve = () => db.rows(`insert into glow_reviews (user_id, week, status) select user_id, week, 'approved' from week_standings
    on conflict do nothing`)
  const glowing = async (user: string | null = null) =>
    (await db.call<{ user_id: string; rank: number }[]>(user, 'glow_names')).map(({ user_id, rank }) => `${rank} ${user_id}`)
  const earn = (user: string, points: number, reason = 'test_report') =>
    db.rows('select book_points($1, $2, $3)', [user, points, reason])

  it('glow from Monday at 3 on, by what they earned, without locked members and guests', async () => {
    // The clock stands at a Tuesday: to its next Monday, 3 in the morning in Vietnam.
    await db.rows(`update app_clock set ahead = day_start(date_trunc('week', quota_day())::date + 7) - now()`)
    const people: string[] = []
    for (let index = 0; index < 12; index++) people.push(await db.person())
    const [locked, bought, guest] = [await db.person(), await db.person(), await db.person({ is_anonymous: true })]
    // The twelve earn 50 down to 39, so the first ten are those with 50 to 41.
    for (const [index, person] of people.entries()) await earn(person, 50 - index)
    await earn(locked, 49)
    // 500 points would lead the week, but points from quota_restore do not count as earned.
    await earn(bought, 500, 'quota_restore')
    await earn(guest, 500)

    // The clock moves in hours: this stops six minutes before the next Monday at 3, and the 0.2
    // below ends six minutes after it.
    await db.pass(7 * 24 - 0.1)
    expect(await glowing()).not.toContain(`1 ${people[0]}`)
    await db.pass(0.2)
    // Booked after the turn, so these 900 count for the new week and leave last week's order
    // alone.
    await earn(people[11] ?? '', 900)
    await db.rows('update profiles set banned = true where id = $1', [locked])
    expect(await glowing()).toEqual([])
    await approve()
    expect(await glowing(people[0])).toEqual(people.slice(0, 10).map((person, index) => `${index + 1} ${person}`))
    await db.rows('update profiles set banned = true where id = $1', [people[1]])
    // A ban takes effect even after approval, and the ranks close up: the third person now holds
    // rank 2.
    expect((await glowing()).slice(1, 2)).toEqual([`2 ${people[2]}`])
    await db.pass(7 * 24)
    // The names are asked for before approving, as in the first week, since approve reaches only
    // standings that are already there.
    await glowing()
    await approve()
    expect(await glowing()).toEqual([`1 ${people[11]}`])
  })
})
