/*
 * Races the changes that owners make to their apps against reports and the daily fees. The queries
 * in `sums` compare what the app tables say with the bookings in `point_ledger`, so a payment made
 * twice or lost shows up as a difference. The races aim at the moments when both sides change
 * together: a bonus being stopped, an app being opened, a package being registered.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, type Call, type Race, type Subsystem } from './runner/race.ts'

/**
 * Amounts paid are negative in the ledger, hence the minus before the sum, and `coalesce` lets a
 * member without bookings count as 0. The first query sets a ceiling: an owner of three apps may
 * be charged at most the fees for the first, second and third app per day.
 */
export const sums = {
  'a day’s fee was paid twice': `
    select f.owner_id, f.day, sum(points) from app_day_fees f where kind = 'multi_app' group by f.owner_id, f.day
    having sum(points) > (select sum(app_day_fee(n)) from generate_series(1, (select count(*) from apps where owner_id = f.owner_id)) n)`,
  'fees and their payments differ': `
    select id from profiles p where (select coalesce(sum(points), 0) from app_day_fees where owner_id = p.id) <> (
      select coalesce(-sum(delta), 0) from point_ledger
      where user_id = p.id and reason in ('multi_app_fee', 'production_fee', 'app_bonus_fee'))`,
  'a bonus and its payment differ': `
    select id from reports r where app_bonus <> (
      select coalesce(sum(delta), 0) from point_ledger
      where user_id = r.tester_id and reason = 'app_bonus_reward' and ref_id = r.id::text)`,
  'more bonuses than the owner promised': `
    select a.id, r.day from reports r join apps a on a.id = r.app_id
    where r.app_bonus > 0 group by a.id, r.day having count(*) > max(a.bonus_max_users)`,
}

/**
 * `owned` draws an app and calls in the name of its owner, so these calls aren't made by a
 * stranger to the app.
 */
export const actions: Subsystem['actions'] = ({ members, apps }) => {
  const owned = (procedure: string, name: string, values = {}) => (): Call => {
    const { id, owner } = oneOf(apps)
    return [owner, procedure, { [name]: id, ...values }]
  }
  return [
    owned('set_app_status', 'p_id', { p_status: 'draft' }),
    owned('set_app_status', 'p_id', { p_status: 'active' }),
    owned('set_app_bonus', 'p_app', { p_points: 2, p_users: 3 }),
    owned('stop_app_bonus', 'p_app'),
    () => [oneOf(members), 'today_bundle'],
    () => [oneOf(members), 'my_apps'],
  ]
}

export const races: Race[] = [
  {
    name: 'one package registered by many',
    async calls(world) {
      const people = await world.members(10)
      return people.map((owner) => [owner, 'upsert_app', { p_package: `org.race.n${people[0]?.slice(-6)}` }])
    },
    check: (answers) => expect(done(answers)).toHaveLength(1),
  },
  {
    name: 'a bonus set and stopped, a pause, and reports',
    // The bonus is in force before the race starts and is promised to 4 members, while 20 report.
    // Stopping it, setting it again and pausing the app all fall between those reports.
    async calls(world) {
      const owner = await world.member({ points: 1000 })
      const app = await world.app(owner)
      const testers = await world.members(20)
      const bonus: Call = [owner, 'set_app_bonus', { p_app: app, p_points: 5, p_users: 4 }]
      await world.call(bonus)
      return [
        ...testers.map((tester): Call => [tester, 'submit_report', { p_app: app, p_images: world.shots() }]),
        ...repeat(4, (): Call => [owner, 'stop_app_bonus', { p_app: app }]),
        ...repeat(8, () => bonus),
        ...['draft', 'active'].map((status): Call => [owner, 'set_app_status', { p_id: app, p_status: status }]),
      ]
    },
  },
  {
    name: 'apps opened while the day’s fees are charged',
    async calls(world) {
      const calls: Call[] = []
      for (const owner of await world.members(5, { points: 5000 })) {
        await world.apps([owner, owner])
        const third = await world.app(owner, 'draft')
        calls.push(
          // What is due depends on whether the running apps were charged.
          ...[12, 24].map((fee): Call => [owner, 'set_app_status', { p_id: third, p_status: 'active', p_fee_ack: fee }]),
          [owner, 'my_apps'], [owner, 'my_status'])
      }
      // Time moves on only after all five owners are set up, so the ten settlements find a day's
      // fees due for two running apps each.
      await world.pass(24)
      return [...calls, ...repeat(10, (): Call => [null, 'settle_due'])]
    },
  },
]
