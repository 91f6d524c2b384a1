/*
 * Fills a PostgreSQL database with an invented community in bulk SQL, so that queries can be timed
 * against large tables. One function lays the base of members, devices, apps, installs and
 * reports. The other puts missions, council cases, vouching and more on top; it has to run second,
 * on the same database and with the same number of members, because it builds on the first one's
 * profiles and apps. Ids are mostly computed from running numbers, so a row can refer to another
 * without looking it up.
 */
import type { Client } from 'pg'

/**
 * Returns SQL text, not an id: the number is an expression that PostgreSQL evaluates for each row.
 * idOf(1)('n') gives 10000000-0000-4000-8000-000000000005 where n is 5. The parentheses around it
 * make the cast apply to the whole expression, and the leading digit keeps the kinds of rows
 * apart.
 */
const idOf = (start: number) => (number: string) => `('${start}0000000-0000-4000-8000-' || lpad((${number})::text, 12, '0'))::uuid`
const [member, app, mission, council, group] = [idOf(0), idOf(1), idOf(2), idOf(3), idOf(4)]

/** Fills a database with members, a tenth as many apps that take testers, and two weeks of four reports a day. */
export async function fillCommunity(client: Client, members: number): Promise<void> {
  // With 1,000 members this is 100: apps 1 to 100 are active and 101 to 300 completed, owned by
  // the members of the same numbers. The number of members should be divisible by ten, since the
  // result goes into the SQL as a count and a divisor.
  const open = members / 10
  // Replica mode also turns off foreign key checks, so the formulas must keep the ids in range
  // themselves. The remainder plus one does that: for 1,000 members, member 1 with k = 1 gets app
  // (7 + 131) % 100 + 1 = 39, an active one, and on day 0 reports on that same app. Days 0 to 14
  // with four reports each make up to 60 a member. Two of today's four wait for review and have a
  // deadline; the others are accepted.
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
  // Runs after the triggers are back on and before the vacuum, so the statistics include whatever
  // it changes.
  await client.query('select settle_due()')
  // A query of its own, because several statements sent together form one transaction and VACUUM
  // refuses to run inside one.
  await client.query('vacuum analyze')
}

/**
 * What members do beside their tests: missions, cases, vouching, groups, payments, feedback. Of what everybody sees there is
 * almost as much as there are members, so that a list which has no end shows.
 */
export async function fillSubsystems(client: Client, members: number): Promise<void> {
  // The number of open missions and of open council cases, and also of strikes and groups: 800 for
  // 1,000 members.
  const cases = members * 0.8
  // Must equal the number of apps that fillCommunity made, three times a tenth of the members. If
  // it were larger, the joins on apps would silently drop the missions and cases whose app doesn't
  // exist.
  const apps = members * 0.3
  const later = `app_time() + interval '3 days'`
  // The order matters, since later inserts select from earlier ones: reports from mission members,
  // payouts from reports, supreme cases from closed council cases, vouch requests from strikes.
  // For 1,000 members there are 1,600 missions, half of them open and every third one paid in
  // money, and 2,400 council cases, of which 1,600 are closed and appealed. A paid mission's
  // deposit of 120,000 is its 12 places at 10,000 each. Each member has 40 notifications, five of
  // them unread.
  await client.query(`
    set session_replication_role = replica;
    insert into notifications (user_id, kind, title, read_at)
    select ${member('m')}, 'gift', 'Gift', case when k > 5 then app_time() end from generate_series(1, ${members}) m, generate_series(1, 40) k;

    insert into missions (id, app_id, owner_id, currency, kind, title, max_participants, days, reward, status, opens_at, join_until, ends_at, finished_at, next_step)
    select ${mission('n')}, a.id, a.owner_id, case when n % 3 = 0 then 'vnd' else 'points' end, 'daily', 'Mission ' || n, 12, 7, 20,
      case when n <= ${cases} then 'open' else 'finished' end, app_time() - make_interval(secs => n), ${later}, ${later},
      case when n > ${cases} then app_time() - interval '1 day' end, case when n <= ${cases} then ${later} end
    from generate_series(1, ${cases * 2}) n join apps a on a.id = ${app(`n % ${apps} + 1`)};
    insert into mission_members (mission_id, user_id, deposit)
    select ${mission('n')}, ${member(`(n * 7 + k * 31) % ${members} + 1`)}, 20 from generate_series(1, ${cases * 2}) n, generate_series(1, 4) k;
    insert into mission_reports (mission_id, user_id, status, open_until)
    select mission_id, user_id, 'pending', ${later} from mission_members;

    insert into paid_missions (mission_id, owner_id, owner_name, title, app_name, reward, per_tester, deposit, fee, code, gem_fee, gem_stake, approved_at)
    select id, owner_id, 'Owner', title, 'App', 10000, 10000, 120000, 0, new_transfer_code('QM'), 1, 1, app_time() from missions where currency = 'vnd';
    insert into escrow_moves (mission_id, kind, amount) select mission_id, 'sepay', 120000 from paid_missions;
    insert into payouts (mission_id, report_id, owner_id, tester_id, tester_name, amount, status)
    select r.mission_id, r.id, m.owner_id, r.user_id, 'Tester', 10000, 'confirmed'
    from mission_reports r join missions m on m.id = r.mission_id where currency = 'vnd';
    insert into donations (user_id, amount, chips, source) select id, 5000, 5, 'transfer' from profiles;
    update profiles set donate_badge = false;

    insert into council_cases (id, kind, app_id, app_name, tester_id, owner_id, subject_id, subject_at, day, is_open, closes_at, closed_at, verdict, closed_by)
    select ${council('n')}, case when n % 2 = 0 then 'production' else 'duplicate' end, a.id, a.name, ${member(`n * 13 % ${members} + 1`)}, a.owner_id,
      gen_random_uuid(), app_time(), quota_day(), n <= ${cases}, ${later}, case when n > ${cases} then app_time() - interval '1 day' end,
      case when n > ${cases} then 'ok' end, case when n > ${cases} then 'votes' end
    from generate_series(1, ${cases * 3}) n join apps a on a.id = ${app(`n % ${apps} + 1`)};
    insert into council_votes (case_id, voter_id, duplicate)
    select ${council('n')}, ${member(`(n * 11 + k * 37) % ${members} + 1`)}, false from generate_series(1, ${cases * 3}) n, generate_series(1, 5) k;
    insert into council_judges (user_id, wins, losses) select id, n % 40, n % 7 from (select id, row_number() over (order by id) as n from profiles) p;
    insert into supreme_cases (case_id, appellant_id, appellant_name, role, reason, deposit, votes_to_close, is_open, closes_at, closed_at)
    select id, tester_id, 'Appellant', 'defendant', 'Reason', 10, 9, n <= ${cases}, ${later}, case when n > ${cases} then app_time() - interval '1 day' end
    from (select *, row_number() over (order by id) as n from council_cases where not is_open) c;
    insert into supreme_votes (supreme_id, voter_id, duplicate)
    select id, ${member(`(n * 3 + k * 41) % ${members} + 1`)}, false from (select id, row_number() over (order by id) as n from supreme_cases) s, generate_series(1, 3) k;

    insert into strikes (user_id, expires_at) select ${member('n')}, ${later} from generate_series(1, ${cases}) n;
    insert into vouch_requests (user_id, strike_id, points_at_open, start_need, need, expires_at)
    select user_id, id, 1000, 100, 100, expires_at from strikes;
    insert into vouch_moves (request_id, actor_id, kind, points, need_before, need_after)
    select id, ${member(`(n * 5 + k * 43) % ${members} + 1`)}, 'contribute', 10, 100, 90
    from (select id, row_number() over (order by id) as n from vouch_requests) v, generate_series(1, 3) k;

    insert into test_groups (id, kind, size, founder_id, title, next_step)
    select ${group('n')}, 'custom', 8, ${member('n')}, 'Group ' || n, ${later} from generate_series(1, ${cases}) n;
    insert into group_members (group_id, user_id) select ${group('n')}, ${member('n')} from generate_series(1, ${cases}) n;

    insert into bug_reports (user_id, body, status) select id, 'Idea', case when k = 1 then 'open' else 'done' end from profiles, generate_series(1, 2) k;
    set session_replication_role = origin`)
  await client.query('vacuum analyze')
}
