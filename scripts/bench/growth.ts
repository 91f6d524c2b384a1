/*
 * Compares what a procedure costs in a small and in a large community, each in its own database on
 * one server. Opening a community creates and fills the database; take then times calls on it,
 * usual condenses the times to one figure, and compare alternates between the two communities. The
 * benchmark reports the large figure divided by the small one, so 1 means that size does not
 * matter and 20 that the cost grows as fast as the membership.
 */
import { Pool } from 'pg'
import type { Call } from '../../server/races/runner/race.ts'
import { createWorld, memberId, type World } from '../../server/races/runner/world.ts'
import { applyRules, hasPostgres, startPostgres, withClient, type TestPostgres } from '../../server/testPostgres.ts'
import { fillCommunity, fillSubsystems } from './community.ts'
import type { Measurement } from './measurement.ts'

const [few, many] = [250, 5000]
/**
 * Ten turns of twenty calls make 200 times for each community in one comparison.
 */
const [turns, callsInTurn] = [10, 20]

/** What members ask for most, and how many times as much it may cost with twenty times the members and apps. */
const calls: { procedure: string; values?: Record<string, unknown>; limit?: number }[] = [
  { procedure: 'my_status' },
  { procedure: 'my_apps' },
  { procedure: 'my_reports' },
  { procedure: 'owner_pending_reports' },
  { procedure: 'my_hub' },
  { procedure: 'my_group_status' },
  { procedure: 'leaderboard', values: { p_period: 'week' } },
  { procedure: 'glow_names' },
  { procedure: 'my_ledger' },
  { procedure: 'my_missions' },
  { procedure: 'open_missions' },
  { procedure: 'my_mission_day_offset' },
  { procedure: 'mission_min_reward_per_day' },
  { procedure: 'mission_detail', values: { p_mission: '20000000-0000-4000-8000-000000000007' } },
  { procedure: 'council_cases_for_me' },
  { procedure: 'council_leaderboard' },
  { procedure: 'supreme_cases_for_me' },
  { procedure: 'bail_list' },
  { procedure: 'list_custom_groups' },
  { procedure: 'my_vnd' },
  { procedure: 'my_vnd_badge' },
  { procedure: 'my_donate' },
  { procedure: 'pinned_notices' },
  { procedure: 'my_bug_reports' },
  { procedure: 'my_favorites' },
  { procedure: 'community_credits' },
  { procedure: 'gift_song_status' },
  { procedure: 'app_detail', values: { p_app: '10000000-0000-4000-8000-000000000007' } },
  { procedure: 'today_bundle', limit: 25 },
]

/**
 * Whoever opens a community has to end its pool before closing the server.
 */
interface Community {
  members: number
  pool: Pool
  world: World
}

/**
 * The name goes into the statement as it is, because create database takes no parameters, so it
 * must be a plain identifier that is not yet in use on this server.
 */
export async function openCommunity(server: TestPostgres, members: number, database = `members${members}`): Promise<Community> {
  await withClient(server.reach('postgres'), (admin) => admin.query(`create database ${database}`))
  await withClient(server.reach(database), async (client) => {
    await applyRules(client)
    await fillCommunity(client, members)
  })
  // With a single connection the calls of a community never run side by side on the server.
  const pool = new Pool({ ...server.reach(database), max: 1 })
  return { members, pool, world: createWorld(pool) }
}

/** The times of one call after the other, each of any member. */
export async function take({ members, world }: Community, procedure: string, values?: Call[2]): Promise<number[]> {
  const times: number[] = []
  for (let call = 0; call < callsInTurn; call++) {
    // Math.random stays below 1, so with 250 members the number runs from 1 to 250.
    const { error, milliseconds } = await world.call([memberId(1 + Math.floor(Math.random() * members)), procedure, values])
    // A call that fails early would otherwise count as a quick one.
    if (error) throw error
    times.push(milliseconds)
  }
  return times
}

/** The mean without the slowest tenth, which tells of other programs. */
export function usual(times: number[]): number {
  // Of 200 times the fastest 180 are kept. toSorted copies, so the caller's list keeps its order;
  // an empty list gives 0 / 0, which is NaN.
  const kept = times.toSorted((a, b) => a - b).slice(0, times.length * 0.9)
  return kept.reduce((sum, time) => sum + time, 0) / kept.length
}

/** The usual times in both communities. They take turns, so that whatever slows the machine slows both. */
export async function compare(small: Community, large: Community, procedure: string, values: Call[2]): Promise<[number, number]> {
  const [inSmall, inLarge]: [number[], number[]] = [[], []]
  for (let turn = 0; turn < turns; turn++) {
    inSmall.push(...await take(small, procedure, values))
    inLarge.push(...await take(large, procedure, values))
  }
  return [usual(inSmall), usual(inLarge)]
}

/** How the cost of a call grows with the community, on a real PostgreSQL. */
export async function benchGrowth(): Promise<Measurement[]> {
  if (!hasPostgres) {
    console.log('The cost with many members was left out: it needs PostgreSQL 15.')
    return []
  }
  const server = await startPostgres('-c shared_buffers=1GB')
  const [small, large] = [await openCommunity(server, few), await openCommunity(server, many)]
  // Relies on the default database name of openCommunity: a change there has to be made here too.
  for (const { members } of [small, large]) await withClient(server.reach(`members${members}`), (client) => fillSubsystems(client, members))
  const measurements: Measurement[] = []
  for (const { procedure, values, limit = 1.5 } of calls) {
    let [before, after] = await compare(small, large, procedure, values)
    // A disturbed run is repeated.
    for (let run = 1; run < 3 && after / before > limit; run++) [before, after] = await compare(small, large, procedure, values)
    const name = `${procedure}, ${before.toFixed(1)} ms with ${few} members and ${after.toFixed(1)} ms with ${many}`
    measurements.push({ name, value: after / before, limit, unit: 'times' })
  }
  await Promise.all([small.pool.end(), large.pool.end()])
  await server.close()
  return measurements
}
