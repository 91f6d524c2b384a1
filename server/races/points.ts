/*
 * Sends calls about points, gold bars, chests, the gift song and weekly standings at the same
 * moment and expects the books to stay right. Each race prepares its members one step after
 * another, returns the calls that then go out together, and judges their answers. The queries in
 * sums run after the last round and must return no row, whichever race was played. The actions
 * feed the mixed race, where they run beside those of other subsystems.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, type Call, type Race, type Subsystem } from './runner/race.ts'

/**
 * Each query selects the offenders, and its key becomes the error text when it finds one. With
 * ledger rows of 100 and -40, a balance of 60 passes and 100 is returned. Without ledger rows,
 * coalesce makes the sum 0 instead of null, so a balance of 100 would still be found. A starter
 * step paid once has a sum equal to its maximum; two rows of 10 give 20 > 10. Penalties with a
 * note are left out of the closed days.
 */
export const sums = {
  'a balance differs from the point ledger': `
    select id, points from profiles p where points <> (select coalesce(sum(delta), 0) from point_ledger where user_id = p.id)`,
  'a balance differs from the gold ledger': `
    select id, gold_bars from profiles p where gold_bars <> (select coalesce(sum(delta), 0) from gold_ledger where user_id = p.id)`,
  'a starter step was paid twice': `
    select user_id, reason from point_ledger where reason like 'onboarding%' group by 1, 2 having sum(delta) > max(delta)`,
  'gems were spent on nothing, or came back otherwise than they went': `
    select p.id, gems_spent from profiles p, app_settings, self_run_terms() where gems_spent <>
      (select coalesce(sum(case reason when 'group_fee' then custom_gems when 'mission_fee' then (perk_reports_per_slot > 0)::int end), 0)
        from point_ledger where user_id = p.id)
      + (select coalesce(sum(gem_fee), 0) from paid_missions pm left join missions m on m.id = pm.mission_id
        where pm.owner_id = p.id and (approved_at is not null or m.status is distinct from 'cancelled'))
      + (select coalesce(sum(gems), 0) from mission_members where user_id = p.id and not gems_back)`,
  'chests and their payments differ': `
    select id from profiles p where (select count(*) from gift_chests where user_id = p.id and opened_at is not null and points > 0)
      <> (select count(*) from point_ledger where user_id = p.id and reason = 'gift_chest')`,
  'a day was closed twice': `
    select user_id, day_at(created_at) from point_ledger where reason = 'quota_penalty' and note is null
    group by 1, 2 having count(*) > 1`,
  'more was won back than lost': `
    select user_id from point_ledger where reason in ('quota_penalty', 'quota_restore') group by 1 having sum(delta) > 0`,
}

/**
 * The mixed race runs each function twenty times, and the member is drawn inside it, so the
 * repeats spread over the members instead of hitting one.
 */
export const actions: Subsystem['actions'] = ({ members }) => [
  () => [oneOf(members), 'quota_restore_gold'],
  () => [oneOf(members), 'leaderboard', { p_period: 'week' }],
  () => [oneOf(members), 'glow_names'],
  () => [oneOf(members), 'gift_song_play', { p_fee: 0 }],
]

/**
 * A call may end with a refusal (P0001), but another error, such as a deadlock, fails the race
 * before its check runs. That is why the checks count successes and do not look at the errors.
 */
export const races: Race[] = [
  {
    name: 'one gold bar to win back points twice',
    // With a single bar, the second trade must find nothing to pay with, even when all twenty
    // calls read the balance at the same time.
    async calls(world) {
      const member = await world.member({ gold_bars: 1 })
      // Without a loss there would be nothing to win back. The note keeps this penalty out of the
      // query for days closed twice.
      await world.sql(`select book_points($1, -40, 'quota_penalty', p_note => 'race')`, [member])
      return repeat(20, () => [member, 'quota_restore_gold'])
    },
    check: (answers) => expect(done(answers)).toHaveLength(1),
  },
  {
    name: 'one try to trade a gold bar sent again while it is under way',
    // Unlike the race above, the calls stand for one request that is repeated, so each of them
    // must succeed with the same result.
    async calls(world) {
      const member = await world.member({ gold_bars: 5 })
      await world.sql(`select book_points($1, -40, 'quota_penalty', p_note => 'race')`, [member])
      // Made once, outside the repeat, so that all twenty calls carry the same value. One value
      // for each call would make them separate trades.
      const p_try = crypto.randomUUID()
      return repeat(20, () => [member, 'quota_restore_gold', { p_try }])
    },
    check(answers) {
      expect(done(answers)).toHaveLength(20)
      // 5 - 1 = 4 in each answer. A second trade would show up as a 3 in the set.
      expect(new Set(answers.map(({ value }) => value?.gold_bars))).toEqual(new Set([4]))
    },
  },
  {
    name: 'one chest opened twice',
    // Counts the status and not the missing error, because a late opening may also answer normally
    // with another status.
    async calls(world) {
      const member = await world.member()
      const [chest] = await world.sql(`select give_gift_chest($1, 30, '', '') as id`, [member])
      return repeat(20, () => [member, 'open_gift_chest', { p_id: chest?.id }])
    },
    check: (answers) => expect(answers.filter(({ value }) => value?.status === 'ok')).toHaveLength(1),
  },
  {
    name: 'one price paid twice for the gift song',
    // The play without a fee comes first and alone, so that the twenty paid calls start from the
    // same state. The 100 points would cover twenty fees of 5, so a lack of points cannot be what
    // turns the other nineteen down.
    async calls(world) {
      const member = await world.member({ points: 100 })
      await world.call([member, 'gift_song_play', { p_fee: 0 }])
      return repeat(20, () => [member, 'gift_song_play', { p_fee: 5 }])
    },
    check: (answers) => expect(done(answers)).toHaveLength(1),
  },
  {
    name: 'a new week of glowing names',
    rounds: 3,
    // The points are booked before the clock moves on by 7 * 24 = 168 hours, which makes their
    // week the last one. In the next round the clock moves again, so the twenty members of the
    // round before are not in the standings that are read.
    async calls(world) {
      const members = await world.members(20)
      await world.sql(`select book_points(user_id, 50, 'test_report') from unnest($1::uuid[]) user_id`, [members])
      await world.pass(7 * 24)
      return members.map((member): Call => [member, 'glow_names'])
    },
    // All twenty earned the same, yet the ranks must be exactly 1 to 20. Standings written twice
    // would repeat ranks, and a tie would leave a gap.
    async check(answers, world) {
      expect(done(answers)).toHaveLength(answers.length)
      expect(await world.sql('select rank from week_standings where week = last_week() order by rank')).toEqual(
        repeat(20, (index) => ({ rank: index + 1 })))
    },
  },
  {
    name: 'the first calls of a new day',
    rounds: 2,
    // The two moves of the clock have different ends: the first takes the members past their day
    // of joining, the second ends the day on which the reports were made.
    async calls(world) {
      const owners = await world.members(300, { points: 500 })
      const apps = await world.apps(owners)
      const people = [...owners, ...await world.members(1200, { points: 500 })]
      // Nobody is judged for the day of joining.
      await world.pass(24)
      await world.reports(people, apps)
      // Connections that served the evening before know their queries already.
      await Promise.all(people.slice(0, 40).map((member) => world.call([member, 'today_bundle'])))
      await world.pass(24)
      // Starts at 0, 42, 84, 126 and 168, with steps of 7 inside, so the 30 calls come from 30
      // different people. The highest index is 168 + 35 = 203, below the 300 owners who stand
      // first in people, so each index also has an app.
      return repeat(5, (index) => index * 42).flatMap((first): Call[] => [
        [people[first] as string, 'today_bundle'],
        [people[first + 7] as string, 'my_status'],
        [people[first + 14] as string, 'my_apps'],
        [people[first + 21] as string, 'submit_report', { p_app: apps[first], p_images: world.shots() }],
        [people[first + 28] as string, 'leaderboard', { p_period: 'week' }],
        [people[first + 35] as string, 'set_app_status', { p_id: apps[first + 35], p_status: 'draft' }],
      ])
    },
    // Expects nothing itself: it settles step by step what is still due, so that the sums then
    // judge a day that was closed for more than the callers.
    async check(_, world) {
      // Whoever comes first closes the day for some members only.
      for (let step = 0; step < 30; step++) await world.sql('select settle_due()')
    },
  },
]
