/*
 * Gives races their tools: raw SQL for preparing and inspecting, and calls that run as a member or
 * as the service role. Bulk inserts build members, apps and reports in a few statements, so that
 * large cases start quickly. Counters in the closure number what is made, and they go on counting
 * over all rounds played in the same database.
 */
import type { Pool } from 'pg'
import { screenshot } from '../../sqlHarness.ts'
import { repeat, type Answer, type Call } from './race.ts'

/**
 * Number 1 becomes 00000000-0000-4000-8000-000000000001. The padding to twelve digits keeps it a
 * valid UUID, and the SQL below reuses these digits for names and devices.
 */
export const memberId = (number: number): string => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`

export type World = ReturnType<typeof createWorld>

/** Makes members, apps and reports, many in one go, and calls procedures side by side. */
export function createWorld(pool: Pool) {
  // These must not start again between rounds, or the next members and apps would collide with
  // those already in the database.
  let people = 0
  let packages = 0
  let images = 0

  const sql = async <Row = Record<string, string>>(text: string, values?: unknown[]): Promise<Row[]> =>
    (await pool.query(text, values)).rows

  // Runs one procedure in a transaction of its own. A database error becomes part of the answer
  // instead of a rejection, so one refused call does not end the Promise.all around it. The time
  // starts once a connection is there, so waiting for the pool does not count.
  const call = async ([member, procedure, values = {}]: Call): Promise<Answer> => {
    const client = await pool.connect()
    const start = performance.now()
    const answer = (result: Partial<Answer>): Answer => ({ procedure, milliseconds: performance.now() - start, ...result })
    const role = member === null ? 'service_role' : 'authenticated'
    // Names the arguments: { p_fee: 5 } becomes p_fee => $1. Values left out take the defaults of
    // the procedure.
    const list = Object.keys(values).map((name, index) => `${name} => $${index + 1}`).join(', ')
    try {
      await client.query('begin')
      // The last argument, true, limits both settings to this transaction. Otherwise the next user
      // of the pooled connection would inherit the role. For the service role, JSON.stringify
      // drops the undefined sub.
      await client.query(`select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)`,
        [role, JSON.stringify({ sub: member ?? undefined, role })])
      // pg would turn a JavaScript array into a PostgreSQL array literal, so arrays go out as JSON
      // text.
      const { rows } = await client.query(`select ${procedure}(${list}) as value`,
        Object.values(values).map((value) => (Array.isArray(value) ? JSON.stringify(value) : value)))
      await client.query('commit')
      return answer({ value: rows[0]?.value })
    } catch (error) {
      // Ends the failed transaction before the connection returns to the pool; until then
      // PostgreSQL would reject further statements on it.
      await client.query('rollback')
      return answer({ error: error as Answer['error'] })
    } finally {
      client.release()
    }
  }

  const members = async (count: number, { points = 100, gold_bars = 0, name_changes = 0 } = {}): Promise<string[]> => {
    const ids = repeat(count, () => memberId(people += 1))
    await sql(`insert into auth.users (id, email) select id, right(id::text, 12) || '@example.org' from unnest($1::uuid[]) id`, [ids])
    await sql(
      `insert into profiles (id, display_name, device_id, points, gold_bars, name_changes, last_seen_at)
       select id, 'P ' || right(id::text, 12), 'phone-' || right(id::text, 12), $2, $3, $4, app_time() from unnest($1::uuid[]) id`,
      [ids, points, gold_bars, name_changes])
    // The starting balances are booked as well. Without these two inserts, each new member with
    // points or gold would count as a difference between balance and ledger.
    await sql(`insert into point_ledger (user_id, delta, reason) select id, $2, 'race' from unnest($1::uuid[]) id`, [ids, points])
    await sql(`insert into gold_ledger (user_id, delta, reason) select id, $2, 'race' from unnest($1::uuid[]) id`, [ids, gold_bars])
    return ids
  }

  /** One app of each owner that takes testers. */
  const apps = async (owners: string[], status = 'active'): Promise<string[]> => {
    // Ordinality starts at 1, so after three apps the next package ends in a4.
    const known = packages
    packages += owners.length
    const rows = await sql<{ id: string }>(
      `insert into apps (owner_id, package_name, name)
       select id, 'org.race.a' || $2::int + n, 'App' from unnest($1::uuid[]) with ordinality o (id, n) returning id`,
      [owners, known])
    const ids = rows.map(({ id }) => id)
    await sql('update apps set status = $2 where id = any ($1) and status <> $2', [ids, status])
    await sql(`insert into app_proofs (app_id, kind, image_url, public_id) select unnest($1::uuid[]), 'group', '', ''`, [ids])
    return ids
  }

  /** Twelve earlier reports for each member: enough to join missions, and worth three gems. */
  const experience = async (testers: string[]): Promise<void> => {
    // At 4 reports for a slot, 12 / 4 gives the three gems. The series puts one report on each of
    // the twelve days before today and leaves today free.
    await sql('update app_settings set perk_reports_per_slot = 4')
    const [app] = await apps(await members(1), 'completed')
    await sql(`insert into reports (app_id, tester_id, day, status, created_at)
      select $2, id, quota_day() - n, 'accepted', app_time() - make_interval(days => n) from unnest($1::uuid[]) id, generate_series(1, 12) n`,
    [testers, app])
  }

  // Each call makes a new picture. To send the same one twice, a race has to keep the result.
  const shots = () => [screenshot(images += 1)]

  return {
    sql,
    call,
    members,
    member: async (changes?: Parameters<typeof members>[1]) => (await members(1, changes))[0] as string,
    apps,
    experience,
    app: async (owner: string, status?: string) => (await apps([owner], status))[0] as string,
    /** The pictures of a report. */
    shots,
    /** A report that waits for its owner. */
    report: async (tester: string, app: string): Promise<string> => {
      // This is preparation, so an error is thrown here; as a mere answer it would leave the race
      // running without its report.
      const { value, error } = await call([tester, 'submit_report', { p_app: app, p_images: shots() }])
      if (error) throw error
      return String(value?.id)
    },
    /** Four reports of each member, which wait for their owners. */
    reports: (testers: string[], ids: string[]) => sql(
      `with sent as (
         insert into reports (app_id, tester_id, day, points_awarded, review_deadline)
         select ($2::uuid[])[(n * 7 + k * 31) % cardinality($2::uuid[]) + 1], id, quota_day(), 7, app_time() + interval '24 hours'
         from unnest($1::uuid[]) with ordinality t (id, n), generate_series(1, 4) k on conflict do nothing returning *
       ), booked as (
         insert into point_ledger (user_id, delta, reason, ref_table, ref_id)
         select tester_id, 7, 'test_report', 'reports', id from sent
       )
       update profiles p set points = points + n from (select tester_id, 7 * count(*) as n from sent group by 1) s where p.id = s.tester_id`,
      [testers, ids]),
    /** Lets hours go by. */
    pass: (hours: number) => sql('select set_app_clock(ahead + make_interval(hours => $1)) from app_clock', [hours]),
  }
}
