-- The console's figures and the jobs that an administrator can start by hand.

create or replace function admin_stats() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select jsonb_build_object(
      'users_total', count(*), 'users_active_7d', count(*) filter (where last_seen_at > app_time() - interval '7 days'),
      'users_new_7d', count(*) filter (where created_at > app_time() - interval '7 days'), 'users_banned', count(*) filter (where is_locked(p)),
      'users_emulator', count(*) filter (where is_emulator),
      'users_unverified', count(*) filter (where group_join_claimed_at is not null and group_joined_verified_at is null),
      'points_total', coalesce(sum(points), 0))
    from profiles p where not is_anonymous
  ) || (
    select jsonb_build_object('apps_active', count(*) filter (where status = 'active'), 'apps_hidden', count(*) filter (where status = 'hidden'),
      'apps_group', count(*) filter (where mode = 'group')) from apps
  ) || (
    select jsonb_build_object('groups_installing', count(*) filter (where status = 'installing'), 'groups_active', count(*) filter (where status = 'active'))
    from test_groups where status in ('installing', 'active')
  ) || jsonb_build_object(
    'dupe_devices', (select count(*) from (
      select from profiles where device_id is not null and not is_anonymous group by device_id having count(*) > 1) shared),
    'reports_today', (select count(*) from reports where day = quota_day() and status not in ('self', 'guest')),
    'reports_pending', (select count(*) from reports where status = 'pending'),
    'reports_suspect', (select count(*) from reports where status = 'suspect'),
    'reports_total', (select count(*) from reports where status not in ('self', 'guest')),
    'group_queue', (select count(*) from group_members m join test_groups g on g.id = m.group_id
      where g.status = 'forming' and g.kind = 'std' and m.holds_seat),
    'points_today', (select coalesce(sum(delta), 0) from point_ledger where created_at >= day_start(quota_day())),
    'council_open', (select count(*) from council_cases where is_open),
    'play_meta_pending', 0, 'play_cookie_status', null,
    'last_daily_run', (select max(day) from daily_runs where runs > 0), 'leaderboard_refreshed_at', (select max(refreshed_at) from leaderboards));
end
$$;

create or replace function server_info() returns text
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return format('%s · PostgreSQL %s', current_database(), split_part(current_setting('server_version'), ' ', 1));
end
$$;

-- ---------------------------------------------------------------------------------------------- jobs

create or replace function admin_daily_runs() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (select coalesce(jsonb_agg(to_jsonb(r) order by day desc), '[]') from (select * from daily_runs where runs > 0 order by day desc limit 30) r);
end
$$;

-- Only yesterday can be closed: today isn't over, and older days are never made up for. Nobody is closed twice. Answers also
-- how many were busy with calls of their own to the end; they have their turn by themselves.
create or replace function admin_run_daily_settlement(p_day text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  yesterday date := last_full_day();
  before daily_runs;
  after daily_runs;
  members uuid[];
  busy int;
begin
  perform require_admin();
  if p_day is not null and p_day <> yesterday::text then
    perform refuse_sentence('Chỉ chốt được ngày hôm qua.', 'Only yesterday can be closed.');
  end if;
  -- Nothing else that is due is settled meanwhile, and a second call comes after this one.
  perform pg_advisory_xact_lock(7100);
  select * into before from daily_runs where day = yesterday;
  -- Whoever is busy may be waiting for somebody who is closed here: he is asked for again, not waited for.
  for attempt in 1..5 loop
    loop
      members := lock_members_to_close(yesterday);
      exit when members = '{}';
      perform close_days(members, yesterday);
    end loop;
    select count(*) into busy from profiles p where is_to_close(p, yesterday);
    exit when busy = 0;
    perform pg_sleep(0.1);
  end loop;
  insert into daily_runs (day) values (yesterday)
  on conflict (day) do update set runs = coalesce(before.runs, 0) + 1, finished_at = excluded.finished_at returning * into after;
  perform log_admin_action('daily_settlement', null, null, null, jsonb_build_object('day', yesterday));
  return jsonb_build_object('day', yesterday) || (
    select jsonb_object_agg(name, coalesce((after.stats ->> name)::int, 0) - coalesce((before.stats ->> name)::int, 0))
    from unnest(array['users', 'penalized', 'points_cut']) name
  ) || case when busy > 0 then jsonb_build_object('busy', busy) else '{}' end;
end
$$;

create or replace function admin_form_group() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  formed uuid;
begin
  perform require_admin();
  formed := form_group();
  return (select jsonb_build_object('group', seq) from test_groups where id = formed);
end
$$;

-- Does what is due, and names the steps that failed.
create or replace function admin_group_tick() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  failed text[];
begin
  perform require_admin();
  failed := run_due_steps();
  if failed is null then
    perform refuse_sentence('Server đang tự chạy việc này, đợi một chút rồi thử lại nha.', 'The server is doing this right now. Please try again in a moment.');
  end if;
  return to_jsonb(nullif(failed, '{}'));
end
$$;

create or replace function admin_ledger_audit() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select jsonb_build_object('users', count(*), 'ledger_rows', coalesce(sum(entries), 0), 'ledger_total', coalesce(sum(total), 0),
      'mismatches', coalesce(jsonb_agg(jsonb_build_object('display_name', display_name, 'diff', points - total)) filter (where points <> total), '[]'))
    from (
      select p.display_name, p.points, coalesce(l.total, 0) as total, coalesce(l.entries, 0) as entries
      from profiles p left join (select user_id, sum(delta) as total, count(*) as entries from point_ledger group by user_id) l on l.user_id = p.id
      where not p.is_anonymous
    ) balances);
end
$$;

-- To everybody who isn't locked, at once and for good. The same message within ten minutes is a call whose answer got lost.
create or replace function admin_broadcast(p_message text) returns int
language plpgsql security definer set search_path = public as $$
declare
  words text;
  reached int;
begin
  perform require_admin();
  words := text_within(p_message, 300);
  if words is null then perform refuse_sentence('Hãy nhập nội dung.', 'Please enter a message.'); end if;
  perform pg_advisory_xact_lock(7120);
  select (data ->> 'reached')::int into reached from admin_actions
  where action = 'broadcast' and data ->> 'message' = words and is_just_done(created_at) order by id desc limit 1;
  if reached is not null then return reached; end if;
  select count(*) into reached from profiles p where not is_anonymous and not is_locked(p);
  perform notify_members('broadcast', 'Thông báo từ admin', 'A message from the admin', words, words, '{"route": "/notifications"}',
    p_active_only => false);
  perform log_admin_action('broadcast', null, null, null, jsonb_build_object('message', words, 'reached', reached));
  return reached;
end
$$;

grant execute on function admin_stats(), server_info(), admin_daily_runs(), admin_run_daily_settlement(text), admin_form_group(),
  admin_group_tick(), admin_ledger_audit(), admin_broadcast(text) to authenticated;
