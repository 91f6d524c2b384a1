import type { Client } from 'pg'

/** Fills a database with members, a tenth as many apps that take testers, and two weeks of four reports a day. */
export async function fillCommunity(client: Client, members: number): Promise<void> {
  const open = members / 10
  const member = (number: string) => `('00000000-0000-4000-8000-' || lpad((${number})::text, 12, '0'))::uuid`
  const app = (number: string) => `('10000000-0000-4000-8000-' || lpad((${number})::text, 12, '0'))::uuid`
  await client.query(`
    -- No triggers: opening an app would write to every member.
    set session_replication_role = replica;
    insert into auth.users (id, email) select ${member('n')}, n || '@example.org' from generate_series(1, ${members}) n;
    insert into profiles (id, display_name, device_id, points, rules_accepted_at, group_joined_verified_at, last_seen_at, created_at)
    select id, 'P' || email, 'phone' || email, 1000, app_time(), app_time(), app_time(), app_time() - interval '60 days' from auth.users;
    insert into devices (device_id, owner_id) select device_id, id from profiles;

    insert into apps (id, owner_id, package_name, name, status, opened_at, created_at)
    select ${app('n')}, ${member('n')}, 'org.example.a' || n, 'App ' || n, case when n <= ${open} then 'active' else 'completed' end,
      app_time() - interval '50 days', app_time() - interval '50 days'
    from generate_series(1, ${open * 3}) n;
    insert into app_installs (app_id, tester_id)
    select distinct ${app(`(m * 7 + k * 131) % ${open} + 1`)}, ${member('m')}
    from generate_series(1, ${members}) m, generate_series(1, 12) k;

    insert into reports (app_id, tester_id, day, status, points_awarded, created_at, reviewed_at, review_deadline)
    select ${app(`(m * 7 + k * 131 + d * 17) % ${open} + 1`)}, ${member('m')}, quota_day() - d,
      case when waits then 'pending' else 'accepted' end, 5, app_time() - make_interval(days => d),
      case when waits then null else app_time() end, case when waits then app_time() + interval '1 day' end
    from generate_series(1, ${members}) m, generate_series(1, 4) k, generate_series(0, 14) d, lateral (select d = 0 and k < 3 as waits) w
    on conflict do nothing;
    insert into point_ledger (user_id, delta, reason, created_at)
    select tester_id, 5, 'test_report', created_at from reports order by created_at;
    set session_replication_role = origin`)
  await client.query('select settle_due()')
  await client.query('vacuum analyze')
}
