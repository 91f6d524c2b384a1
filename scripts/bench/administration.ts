/*
 * Times two functions of the administration console on a large database of its own and gives the
 * results as multiples of a plain count over the reports, so that the machine's speed matters
 * less. The server is started and filled, one connection takes on an administrator's identity, and
 * each query is then run repeatedly on it. Without PostgreSQL the list of measurements is empty.
 */
import { applyRules, hasPostgres, startPostgres, withClient } from '../../server/testPostgres.ts'
import { fillCommunity } from './community.ts'
import type { Measurement } from './measurement.ts'

/** As many who have only signed up. */
const newcomers = `
  insert into auth.users (id, email) select gen_random_uuid(), 'new' || n || '@example.org' from generate_series(1, 5000) n;
  insert into profiles (id, display_name, email, device_id, last_seen_at)
  select id, email, email, 'phone of ' || email, app_time() from auth.users where email like 'new%';
  update profiles set is_admin = true where display_name = 'new1@example.org';
  analyze`

/** What the console reads of 10,000 members and 300,000 reports, measured in counts of the reports. */
export async function benchAdministration(): Promise<Measurement[]> {
  if (!hasPostgres) return []
  const server = await startPostgres()
  const times = await withClient(server.reach('postgres'), async (client) => {
    await applyRules(client)
    await fillCommunity(client, 5000)
    await client.query(newcomers)
    // The last argument, false, keeps the claims for the whole session instead of one transaction,
    // so the timed queries on this connection still run as the administrator.
    await client.query(`select set_config('request.jwt.claims', jsonb_build_object('sub', id, 'role', 'authenticated')::text, false) from profiles where is_admin`)
    const usual = async (query: string) => {
      const samples: number[] = []
      while (samples.length < 15) {
        const start = performance.now()
        await client.query(query)
        samples.push(performance.now() - start)
      }
      // The eighth of fifteen sorted samples is the median, so a slow first run doesn't count.
      return samples.toSorted((a, b) => a - b)[7] ?? Number.POSITIVE_INFINITY
    }
    return {
      count: await usual('select count(*) from reports'),
      search: await usual(`select admin_users('P4')`),
      stats: await usual('select admin_stats()'),
    }
  })
  await server.close()
  // If counting takes 20 ms and the search 50 ms, the value is 2.5 and passes its limit of 3.
  const measured = (name: string, time: number, limit: number): Measurement =>
    ({ name: `${name}, ${time.toFixed(0)} ms`, value: time / times.count, limit, unit: 'times as long as counting the reports' })
  return [measured('search among 10,000 members', times.search, 3), measured('figures of the console', times.stats, 8)]
}
