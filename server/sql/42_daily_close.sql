-- The close of a quota day, at 03:05 in Vietnam: who met the quota keeps the run of days and earns gold bars with it,
-- who missed it loses points.

create table if not exists quota_penalties (
  user_id uuid not null references profiles on delete cascade,
  day date not null,
  required int not null,
  done int not null,
  missing int not null,
  percent int not null,                          -- the rate: 1, 3, 5 ... 20 for days missed in a row
  app_mult int not null default 1,               -- how many apps of the member were running
  points_cut int not null,
  primary key (user_id, day)
);
alter table quota_penalties enable row level security;

create table if not exists daily_runs (
  day date primary key,
  runs int not null default 1,                   -- how often its members were judged; 0 as long as the day runs
  finished_at timestamptz not null default app_time(),
  stats jsonb not null default '{}'
);
alter table daily_runs enable row level security;

-- The last day that was closed for a member. Nobody is judged for the day he joined on.
alter table profiles add column if not exists closed_day date not null default day_at(app_time());
create index if not exists profiles_closed_day on profiles (closed_day) where not is_anonymous;

-- For whom a day is still to be closed. A lock keeps members from being judged until it is lifted, also when it has run
-- out: unlock_account sets from which day on they are.
create or replace function is_to_close(p_member profiles, p_day date) returns boolean
language sql stable as $$
  select p_member.closed_day < p_day and not p_member.is_anonymous and not p_member.banned
$$;

-- The last day on which the debug mode forced another one, infinity while it does. Members then see and send the tests of
-- the forced day, so nobody is judged for the real one.
alter table app_settings add column if not exists forced_until date;

create or replace function keep_forced_days() returns trigger
language plpgsql set search_path = public as $$
begin
  new.forced_until := case when new.debug and new.fake_today <> '-' then 'infinity' else day_at(app_time()) end;
  return new;
end
$$;
create or replace trigger keep_forced_days before update of debug, fake_today on app_settings
  for each row when (old.debug and old.fake_today <> '-' or new.debug and new.fake_today <> '-') execute function keep_forced_days();

-- What missing tests cost: a rate that grows with the days missed in a row, for each app that others tested for the member.
drop function if exists quota_fine(uuid, int, int);
create or replace function quota_fine(
  p_user uuid, p_day date, p_missing int, p_required int, out rate int, out running int, out cut int)
language sql stable security definer set search_path = public as $$
  select r, n, least(points::bigint * r * p_missing * n / (100 * p_required), points)::int
  from profiles p, lateral (
    select least(p.missed_days * 2 + 1, 20) as r, greatest(count(*), 1)::int as n
    from apps a where owner_id = any (accounts_of(p.id)) and was_open(a, p_day)) basis
  where p.id = p_user
$$;

-- Closes the day for one member. Answers the points cut.
create or replace function close_day_of(p_user uuid, p_day date) returns int
language plpgsql security definer set search_path = public as $$
declare
  s app_settings;
  me profiles;
  quota jsonb := quota_status(p_user, p_day);
  required int := (quota ->> 'quota')::int;
  done int := least((quota ->> 'done')::int, required);
  bars int;
  fine record;
begin
  select * into s from app_settings;
  update profiles set closed_day = p_day where id = p_user returning * into me;
  if required = 0 or p_day <= s.forced_until then return 0; end if;
  perform judge_group_day(p_user, p_day);

  if done > 0 then
    update profiles set apps_completed = (
      select count(*) from (
        select app_id from reports where tester_id = p_user and is_valid_report(status)
        group by app_id having count(*) >= 14
      ) finished
    ) where id = p_user;
  end if;

  if done = required or done > 0 and not s.streak_requires_quota then
    bars := me.gold_bars + me.gold_held;
    update profiles
    set daily_streak = daily_streak + 1, daily_streak_day = p_day, longest_streak = greatest(longest_streak, daily_streak + 1),
      gold_streak = case when bars < 2 then gold_streak + 1 else 0 end
    where id = p_user returning * into me;
    if me.gold_streak >= (case bars when 0 then s.streak_for_group else s.streak_for_gold2 end) then
      update profiles set gold_streak = 0 where id = p_user;
      perform book_gold(p_user, 1, 'streak');
      perform notify_user(p_user, 'streak_qualified', 'Bạn nhận 1 thỏi vàng', 'You earned a gold bar',
        format('%s ngày liên tục test đủ quota.', me.daily_streak),
        format('You met the daily quota %s days in a row.', me.daily_streak), '{"route": "/hub"}');
    end if;
  else
    update profiles set daily_streak = 0, gold_streak = 0 where id = p_user;
  end if;

  if done = required then
    update profiles set quota_streak = quota_streak + 1, missed_days = 0 where id = p_user;
    return 0;
  end if;
  update profiles set quota_streak = 0 where id = p_user;

  if not exists (select from apps a where owner_id = any (accounts_of(p_user)) and was_open(a, p_day)) and not exists (
    select from reports where tester_id = p_user and is_valid_report(status)
      and day > p_day - s.active_window_days and day <= p_day
  ) then
    return 0;
  end if;
  select * into fine from quota_fine(p_user, p_day, required - done, required);
  update profiles set missed_days = missed_days + 1 where id = p_user;
  insert into quota_penalties
  values (p_user, p_day, required, done, required - done, fine.rate, fine.running, fine.cut) on conflict do nothing;
  if fine.cut > 0 then
    perform book_points(p_user, -fine.cut, 'quota_penalty');
    perform notify_user(p_user, 'quota_penalty', format('Thiếu quota: −%s điểm', fine.cut), format('Quota missed: −%s points', fine.cut),
      format('Ngày %s bạn test %s/%s app.', to_char(p_day, 'DD/MM'), done, required),
      format('On %s you tested %s of %s apps.', to_char(p_day, 'DD/MM'), done, required), '{"route": "/hub"}');
  end if;
  return fine.cut;
end
$$;

-- Adds to a day's numbers. Some come before it ends; with the first members who are judged it counts as closed.
create or replace function count_in_daily_run(p_day date, p_stats jsonb) returns void
language sql security definer set search_path = public as $$
  insert into daily_runs as run (day, runs, stats) values (p_day, (p_stats ? 'users')::int, p_stats)
  on conflict (day) do update set runs = greatest(run.runs, excluded.runs),
    finished_at = case excluded.runs when 0 then run.finished_at else excluded.finished_at end,
    stats = run.stats || (
      select jsonb_object_agg(key, value::int + coalesce((run.stats ->> key)::int, 0)) from jsonb_each_text(excluded.stats))
$$;

create or replace function close_days(p_users uuid[], p_day date) returns void
language plpgsql security definer set search_path = public as $$
declare
  member uuid;
  cut int;
  penalized int := 0;
  total int := 0;
begin
  if cardinality(p_users) = 0 then return; end if;
  foreach member in array p_users loop
    cut := close_day_of(member, p_day);
    penalized := penalized + (cut > 0)::int;
    total := total + cut;
  end loop;
  perform count_in_daily_run(p_day, jsonb_build_object('users', cardinality(p_users), 'penalized', penalized, 'points_cut', total,
    'qualified', (select count(*) from gold_ledger where user_id = any (p_users) and reason = 'streak' and created_at = app_time())));
end
$$;

-- Before a group changes what its members owe, yesterday is judged by what they owed then.
create or replace function close_yesterday_of_group(p_group uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  yesterday date := day_at(app_time()) - 1;
begin
  perform close_days(array(
    select p.id from group_members m join profiles p on p.id = m.user_id
    where m.group_id = p_group and m.left_at is null and is_to_close(p, yesterday)
  ), yesterday);
end
$$;

-- The last day that can be closed: the next one is five minutes old.
create or replace function last_full_day() returns date
language sql stable security definer set search_path = public as $$ select day_at(app_time() - interval '5 minutes') - 1 $$;

-- Some of the members for whom a day is still to be closed.
create or replace function lock_members_to_close(p_day date) returns uuid[]
language sql security definer set search_path = public as $$
  select array(select id from profiles p where is_to_close(p, p_day) limit 200 for no key update skip locked)
$$;

-- Closes yesterday for some members at a time, so that no single request waits for everybody. Days on which nobody
-- used the server are never made up for.
create or replace function settle_quota_days() returns void
language plpgsql security definer set search_path = public as $$
declare
  yesterday date := last_full_day();
begin
  perform close_days(lock_members_to_close(yesterday), yesterday);
end
$$;

-- ---------------------------------------------------------------------------------------------- reminders

alter table profiles add column if not exists reminded_at timestamptz not null default app_time();
create index if not exists profiles_reminded_at on profiles (reminded_at) where not is_anonymous;

-- At 9 and at 20 o'clock in Vietnam, members with apps to test are told how many are left. A reminder that is more
-- than two hours late is left out.
create or replace function settle_quota_reminders() returns void
language plpgsql security definer set search_path = public as $$
declare
  today timestamptz := date_trunc('day', app_time(), 'UTC');
  evening boolean := app_time() >= today + interval '13 hours';
  due timestamptz := today + case when evening then interval '13 hours' else interval '2 hours' end;
  member uuid;
  quota jsonb;
  missing int;
begin
  if app_time() not between due and due + interval '2 hours' then return; end if;
  foreach member in array array(
    select id from profiles where reminded_at < due and not is_anonymous limit 200 for no key update skip locked
  ) loop
    update profiles set reminded_at = due where id = member;
    continue when is_locked(member) or not (
      exists (select from apps where owner_id = member and status = 'active')
      or exists (select from reports where tester_id = member and day > quota_day() - 14 and day <= quota_day()));
    quota := quota_status(member);
    missing := (quota ->> 'quota')::int - (quota ->> 'done')::int;
    if missing > 0 then
      perform notify_user(member, case when evening then 'remind_evening' else 'remind_morning' end,
        format('Hôm nay còn %s app cần test', missing), format('Apps left to test today: %s', missing),
        'Test đủ trước 3 giờ sáng để không bị trừ điểm nha.', 'Finish before 3 AM (Vietnam time) to keep your points.',
        '{"route": "/"}');
    end if;
  end loop;
end
$$;
