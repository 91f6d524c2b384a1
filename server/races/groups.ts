/*
 * Prepares group seating in a world and builds competing calls against it: queueing, founding,
 * joining, starting, voting, leaving and deleting. Each race first awaits its setup step by step,
 * then returns an unsent list of calls, so only that list is meant to overlap. The state they
 * share is in the database: seats, gold bars, votes and group status. Some races check their own
 * answers or tables, while the exported queries describe rules for the tables as a whole.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, shuffled, type Call, type Race, type Subsystem } from './runner/race.ts'
import type { World } from './runner/world.ts'

/**
 * Each query selects the rows that break the rule in its key, so an empty result means the rule
 * holds. The sums are wrapped in coalesce because a comparison with null would drop the row: a
 * profile with gold_held 1 and no open deposit must compare 1 with 0 to show up. In the last query
 * "and" binds tighter than "or", so a refund above the fee is reported even when the founder's
 * profile is gone, while the ledger comparison needs that profile.
 */
export const sums = {
  'gold bars in deposit differ from the seats': `
    select id, gold_held from profiles p where gold_held <> (
      select coalesce(sum(deposit), 0) from group_members where user_id = p.id and gold_result is null)`,
  'one phone holds two seats': `
    select device_id from group_members m join profiles p on p.id = m.user_id where holds_seat group by 1 having count(*) > 1`,
  'an app is in a group without a seat': `
    select id from apps a where mode = 'group' and not exists (
      select from group_members where app_id = a.id and holds_seat and group_id = a.group_id)`,
  'a group has more members than seats': `
    select id from test_groups g where size < (select count(*) from group_members where group_id = g.id and left_at is null)`,
  'a running group has an app that is still in the pool': `
    select m.* from group_members m join test_groups g on g.id = m.group_id join apps a on a.id = m.app_id
    where m.holds_seat and g.status in ('installing', 'active') and a.mode = 'pool'`,
  'a group gave back more than it cost, or something else than it says': `
    select id from test_groups g where refunded > fee or refunded <> (
      select coalesce(sum(delta), 0) from point_ledger where ref_id = g.id::text and reason = 'group_refund')
      -- An account takes its bookings along.
      and exists (select from profiles where id = founder_id)`,
}

interface Member { id: string; app: string }

/**
 * Gives each member points, gold bars, a verification time, experience and one app before any
 * group call. The two settings belong to the whole world, not to these members, so a second call
 * sets them again for everybody.
 */
async function seatable(world: World, count: number, gold_bars = 1): Promise<Member[]> {
  await world.sql('update app_settings set group_size = 4, group_early_min = 3')
  const ids = await world.members(count, { points: 1000, gold_bars })
  await world.sql('update profiles set group_joined_verified_at = app_time() where id = any ($1)', [ids])
  await world.experience(ids)
  const apps = await world.apps(ids)
  // Pairs by position, so the apps must come back in the order of the ids.
  return ids.map((id, index) => ({ id, app: apps[index] as string }))
}

/**
 * A call is a tuple of caller, procedure and arguments. Building one sends nothing, which lets the
 * same helper serve awaited setup and the lists that races return.
 */
const queue = ({ id, app }: Member): Call => [id, 'join_group_queue', { p_app: app }]
const found = ({ id, app }: Member, size = 4): Call => [id, 'create_custom_group', { p_app: app, p_size: size }]
const join = ({ id, app }: Member, group: string): Call => [id, 'join_custom_group', { p_group: group, p_app: app }]

/** A self-run group with its founder and some others. */
async function selfRun(world: World, count: number, size = 6) {
  // The count includes the founder, so 5 people in a group of 6 leave one seat free.
  const people = await seatable(world, count)
  const [founder] = people as [Member]
  const id = String((await world.call(found(founder, size))).value?.group_id)
  // Joins one at a time, so who sits in the group is settled before a race begins.
  for (const person of people.slice(1)) await world.call(join(person, id))
  return { id, founder, people }
}

async function running(world: World, count: number) {
  const group = await selfRun(world, count)
  await world.call([group.founder.id, 'custom_group_start', { p_group: group.id }])
  return group
}

/**
 * The setup runs once and the returned functions draw anew at each call. The 12 people and the 5
 * in the running group are separate, because running() makes its own members.
 */
export const actions: Subsystem['actions'] = async ({ world }) => {
  const people = await seatable(world, 12, 3)
  const { id, founder, people: group } = await running(world, 5)
  const some = () => oneOf(people)
  const votes = async () => (await world.sql<{ id: string }>('select id from group_votes where group_id = $1', [id]))[0]?.id
  await world.call([founder.id, 'open_group_vote', { p_group: id }])
  // Read after the vote was opened and then kept, so later ballots all name this one vote.
  const vote = await votes()
  return [
    () => queue(some()),
    () => [some().id, 'group_leave'],
    () => [some().id, 'set_queue_start_vote', { p_start_now: true }],
    () => [oneOf(group).id, 'my_group_status'],
    () => [oneOf(group).id, 'cast_group_vote', { p_vote: vote, p_agree: Math.random() < 0.3 }],
    () => [oneOf(group).id, 'submit_report', { p_app: oneOf(group).app, p_images: world.shots() }],
  ]
}

export const races: Race[] = [
  {
    name: 'the last seats of a group, and its start',
    // Two of 4 seats are taken, so 8 others send 16 joins for the 2 left, mixed with 3 starts.
    // Each join is sent twice, to make a member also compete with themselves.
    async calls(world) {
      const { id, founder } = await selfRun(world, 2, 4)
      const others = await seatable(world, 8)
      return shuffled([
        ...others.flatMap((person) => [join(person, id), join(person, id)]),
        ...repeat(3, (): Call => [founder.id, 'custom_group_start', { p_group: id }]),
      ])
    },
  },
  {
    name: 'queues that fill while some leave and vote',
    // With 16 people, indexes 0, 3, 6, 9, 12 and 15 vote against an early start and the other ten
    // for it. Indexes 0, 4, 8 and 12 also leave, which makes 52 calls.
    async calls(world) {
      const people = await seatable(world, 16)
      return shuffled(people.flatMap((person, index): Call[] => [
        queue(person), queue(person), [person.id, 'set_queue_start_vote', { p_start_now: index % 3 > 0 }],
        ...(index % 4 === 0 ? [[person.id, 'group_leave'] as Call] : []),
      ]))
    },
  },
  {
    name: 'one gold bar and one phone for two seats',
    async calls(world) {
      const people = await seatable(world, 2)
      // Both profiles get the same device. The first member's id is part of it, so that another
      // run with new members does not share the phone.
      await world.sql(`update profiles set device_id = 'twins' || $1::text where id = any ($2)`, [people[0]?.id, people.map(({ id }) => id)])
      return people.flatMap((person) => repeat(4, () => [queue(person), found(person)]).flat())
    },
    // Several calls may succeed, but they must all be of one procedure: a queue seat and a founded
    // group together give a set of 2. No success at all gives 0 and fails too.
    check: (answers) => expect(new Set(done(answers).map(({ procedure }) => procedure)).size).toBe(1),
  },
  {
    name: 'the last gems for a group and for missions',
    // Four foundings and four missions draw on the same member's gems, 8 calls in all.
    async calls(world) {
      const [founder] = await seatable(world, 1) as [Member]
      await world.sql(`select book_points($1, 9000, 'gift_received')`, [founder.id])
      return repeat(4, (index): Call[] => [found(founder), [founder.id, 'create_mission', {
        p_app: founder.app, p_kind: 'daily', p_title: `Race ${index}`, p_description: null, p_max_participants: 2, p_days: 1, p_reward: 100,
        p_min_screens: 1, p_min_words: 0, p_instant: false, p_streak_days: null, p_rating_block_repeat: false }]]).flat()
    },
    async check(answers, world) {
      // If every call were refused, the query below would find nothing and prove nothing.
      expect(done(answers).length).toBeGreaterThan(0)
      expect(await world.sql('select id from profiles where gems_spent > 3')).toEqual([])
    },
  },
  {
    name: 'a group voted away while its leader removes members and everybody tests',
    // All 6 seats are taken. Each member reports on the next one's app, and the remainder brings
    // index 5 back to 0, so nobody reports on their own. Only indexes 4 and 5 are removed, so the
    // founder at index 0 is not a target.
    async calls(world) {
      const { id, founder, people } = await running(world, 6)
      await world.call([founder.id, 'open_group_vote', { p_group: id }])
      const [vote] = await world.sql('select id from group_votes where group_id = $1', [id])
      return shuffled(people.flatMap((person, index): Call[] => [
        [person.id, 'cast_group_vote', { p_vote: vote?.id, p_agree: true }],
        [person.id, 'submit_report', { p_app: people[(index + 1) % people.length]?.app, p_images: world.shots() }],
        [person.id, 'my_status'],
        ...(index > 3 ? [[founder.id, 'custom_group_kick', { p_group: id, p_user: person.id, p_reason: 'Race' }] as Call] : []),
      ]))
    },
  },
  {
    name: 'a group that comes to its end while its members call',
    rounds: 2,
    async calls(world) {
      const { id, people } = await running(world, 6)
      // Time moves before the calls are built and sent, so they meet a group that is already late
      // in its run.
      await world.pass(24 * 18)
      return shuffled(people.flatMap((person): Call[] => [
        [person.id, 'my_group_status'], [person.id, 'open_group_vote', { p_group: id }], [person.id, 'today_bundle'], queue(person),
        [null, 'settle_due'],
      ]))
    },
    // Leaves one day of grace: on quota day 20 an active group that ended on day 19 passes, and
    // one that ended on day 18 is reported.
    check: async (_, world) => expect(await world.sql(`select id from test_groups where status = 'active' and end_day < quota_day() - 1`)).toEqual([]),
  },
  {
    name: 'accounts and apps deleted while a group fills and starts',
    deletes: true,
    // One seat of 4 is free. Four outsiders join and delete the app they join with, while the
    // three seated members, founder included, delete their accounts.
    async calls(world) {
      const { id, people } = await selfRun(world, 3, 4)
      const others = await seatable(world, 4)
      return shuffled([
        ...others.flatMap((person): Call[] => [join(person, id), [person.id, 'delete_app', { p_app: person.app }]]),
        ...people.map((person): Call => [person.id, 'delete_my_account']),
      ])
    },
  },
]
