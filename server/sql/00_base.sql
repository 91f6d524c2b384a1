-- What every other file builds on: settings, the clock, refusals, and what falls due.
-- All files can be applied again at any time, over data that is there; names sort in the order of application. So
--
-- * a column that joins a table later stands below it as `alter table … add column if not exists`: `create table if not
--   exists` leaves old tables as they are;
-- * a function that changes its parameters or what it returns is dropped first (`drop function if exists …`);
-- * functions in SQL may only name what stands above them, those in PL/pgSQL anything.
--
-- Hosted projects refuse an `update` or `delete` without a `where` in all that members call: one that means every row
-- says `where true`.
--
-- Members' calls run side by side. They lock in one order, or they wait for one another forever: first the case (a group
-- before its apps, an app before its missions, or a council's case), then all members concerned with one lock_profiles,
-- then the rest; `for no key update`, and `for update` only for what is deleted.
--
-- Nothing made here can be read or called from outside until it is granted by name. Functions that only other
-- functions call get no grant.
alter default privileges revoke execute on functions from public;
alter default privileges in schema public revoke execute on functions from anon, authenticated;
alter default privileges in schema public revoke all on tables from anon, authenticated;
alter default privileges in schema public grant execute on functions to service_role;
alter default privileges in schema public grant all on tables to service_role;
alter default privileges in schema public grant all on sequences to service_role;

-- ---------------------------------------------------------------------------------------------- settings

create table if not exists app_settings (
  id int primary key default 1 check (id = 1),
  updated_at timestamptz not null default now(),
  -- daily testing
  daily_quota int not null default 12,
  streak_for_group int not null default 7,
  streak_for_gold2 int not null default 14,
  streak_requires_quota boolean not null default true,
  quota_gate boolean not null default true,
  active_window_days int not null default 14,
  review_hours int not null default 24,
  review_bonus_points int not null default 5,
  report_feedback_points int not null default 3,
  report_feedback_min_words int not null default 12,
  max_report_images int not null default 6,
  gift_cooldown_days int not null default 3,
  similarity_threshold int not null default 70,
  similarity_color_max int not null default 40,
  -- against cheating
  device_lock boolean not null default true,
  emulator_readonly boolean not null default true,
  report_min_interval_sec int not null default 5,
  report_image_max_age_hours int not null default 24,
  block_threshold int not null default 5,
  reopen_cooldown_hours int not null default 24,
  -- groups
  group_size int not null default 15,
  group_days int not null default 15,
  group_early_min int not null default 13,
  group_early_percent int not null default 50,
  group_install_hours int not null default 24,
  group_vote_hours int not null default 48,
  group_vote_cooldown_hours int not null default 24,
  -- council
  council_hours int not null default 24,
  council_votes_to_close int not null default 7,
  council_min_dup_votes int not null default 2,
  council_top_vote_n int not null default 10,
  council_top_vote_weight int not null default 2,
  council_win_bonus int not null default 5,
  council_wrong_penalty int not null default 5,
  council_tie_penalty int not null default 2,
  council_mission_win_bonus int not null default 12,
  council_mission_wrong_penalty int not null default 12,
  council_dispute_penalty int not null default 10,
  council_mission_days int not null default 7,
  council_mission_votes int not null default 7,
  council_strikes int not null default 5,
  council_strike_days int not null default 30,
  council_ban_days int not null default 1,
  council_pool_days int not null default 7,
  council_trap_hours int not null default 24,
  strike_lock_hours int not null default 4,
  -- missions
  mission_fee_percent int not null default 10,
  mission_instant_fee int not null default 120,
  mission_day_fee int not null default 20,
  mission_day_fee_step int not null default 10,
  mission_min_points_x int not null default 12,
  mission_min_reward int not null default 20,
  mission_reward_max int not null default 20,
  mission_max_running int not null default 3,
  perk_reports_per_slot int not null default 48,
  perk_free_apps int not null default 1,
  mission_publish_hours int not null default 24,
  mission_review_hours int not null default 24,
  mission_eligible_days int not null default 7,
  mission_paused_max_days int not null default 7,
  -- apps
  inactive_pause_hours int not null default 48,
  inactive_delete_days int not null default 14,
  app_bonus_fee_fixed int not null default 10,
  app_bonus_fee_percent int not null default 10,
  production_day_fee int not null default 3,
  multi_app_by_device boolean not null default true,
  multi_app_free int not null default 1,
  multi_app_fee_start int not null default 12,
  multi_app_fee_step int not null default 0,
  multi_app_min_factor int not null default 50,
  -- rewards
  review_min_words int not null default 20,
  review_reward_points int not null default 10,
  review_min_days int not null default 14,
  completion_proof_points int not null default 10,
  release_cooldown_minutes int not null default 4320,
  release_confirm_points int not null default 5,
  release_confirm_days int not null default 7,
  leaderboard_size int not null default 100,
  quota_restore_percent int not null default 50,
  -- paid missions and donations
  vnd_mission_enabled boolean not null default false,
  vnd_fee_percent int not null default 0,
  vnd_fee_fixed int not null default 0,
  vnd_min_reward int not null default 5000,
  vnd_max_reward int not null default 200000,
  vnd_owner_pay_days int not null default 3,
  vnd_confirm_days int not null default 3,
  vnd_account_stable_days int not null default 7,
  vnd_prod_min_days int not null default 3,
  vnd_terms_version text,
  vnd_day_fee_free_days int not null default 3,
  vnd_day_fee_step int not null default 1000,
  donate_enabled boolean not null default false,
  donate_vnd_per_chip int not null default 10000,
  -- everything else
  min_build int not null default 0,
  oauth_fallback boolean not null default false,
  day_tz text not null default 'Asia/Ho_Chi_Minh',
  fb_post_url text,
  fb_post_at timestamptz,
  admin_emails text not null default '',
  image_cloud_name text,
  image_folder text,
  rate_limit_window_sec int not null default 60,
  rate_limit_max_table int not null default 120,
  rate_limit_max_total int not null default 600,
  debug boolean not null default false,
  fake_today text not null default '-'
);
-- How the public addresses of members' pictures begin. Until a project names its stores, any web address passes.
alter table app_settings add column if not exists image_stores text[] not null default '{}';
-- Where the edge function `case-picture` answers, with a slash at its end. Without it the council sees where pictures lie.
alter table app_settings add column if not exists case_pictures text;
insert into app_settings (id) values (1) on conflict do nothing;

-- Half a minute between two reports refused brisk testers: it goes where nobody chose it.
do $$
begin
  if exists (select from information_schema.columns where table_schema = 'public' and table_name = 'app_settings'
      and column_name = 'report_min_interval_sec' and column_default = '30') then
    alter table app_settings alter column report_min_interval_sec set default 5;
    update app_settings set report_min_interval_sec = 5 where report_min_interval_sec = 30;
  end if;
end $$;

alter table app_settings enable row level security;
drop policy if exists "everybody reads the settings" on app_settings;
create policy "everybody reads the settings" on app_settings for select using (true);
-- Members must not learn the word limits, nor who the administrators are.
grant select (
  id, min_build, group_size, daily_quota, streak_for_group, day_tz, oauth_fallback, review_bonus_points,
  report_feedback_points, fb_post_url, fb_post_at, app_bonus_fee_percent, app_bonus_fee_fixed, production_day_fee,
  mission_fee_percent, mission_instant_fee, mission_min_points_x, mission_min_reward, mission_reward_max,
  mission_max_running, mission_publish_hours, mission_review_hours, mission_eligible_days, mission_day_fee,
  mission_day_fee_step, council_dispute_penalty, vnd_mission_enabled, vnd_fee_percent, vnd_fee_fixed, vnd_min_reward,
  vnd_max_reward, vnd_owner_pay_days, vnd_confirm_days, vnd_account_stable_days, vnd_prod_min_days, vnd_terms_version,
  vnd_day_fee_free_days, vnd_day_fee_step, donate_enabled, donate_vnd_per_chip,
  -- the other figures that the application's rules state
  active_window_days, review_hours, gift_cooldown_days, report_min_interval_sec, report_image_max_age_hours,
  block_threshold, reopen_cooldown_hours, inactive_pause_hours, group_days, group_early_min, group_install_hours,
  group_vote_hours, council_hours, council_votes_to_close, council_min_dup_votes, council_top_vote_n,
  council_top_vote_weight, council_win_bonus, council_wrong_penalty, council_tie_penalty, council_mission_win_bonus,
  council_mission_wrong_penalty, council_strikes, council_strike_days, strike_lock_hours, completion_proof_points,
  review_reward_points, release_cooldown_minutes, release_confirm_points, release_confirm_days, perk_reports_per_slot
) on app_settings to anon, authenticated;

-- ---------------------------------------------------------------------------------------------- the clock

-- Rules that wait for days are tried out by moving this clock; nobody but the service role can.
create table if not exists app_clock (
  id int primary key default 1 check (id = 1),
  ahead interval not null default '0'
);
insert into app_clock (id) values (1) on conflict do nothing;
alter table app_clock enable row level security;

create or replace function app_time() returns timestamptz
language sql stable security definer set search_path = public as $$
  select now() + (select ahead from app_clock)
$$;

create or replace function set_app_clock(p_ahead interval) returns timestamptz
language sql security definer set search_path = public as $$
  update app_clock set ahead = p_ahead where id = 1 returning now() + ahead
$$;

-- The quota day ends at 3 in the morning in Vietnam: the date at UTC plus 4 hours.
create or replace function day_at(at timestamptz) returns date
language sql immutable as $$
  select (at at time zone 'UTC' + interval '4 hours')::date
$$;

create or replace function day_start(day date) returns timestamptz
language sql immutable as $$
  select (day + time '00:00') at time zone 'UTC' - interval '4 hours'
$$;

-- The same with the forced day of the debug mode. It replaces today only, so that earlier rows keep their own day. It is for
-- what members see and send of tests: whatever ends with a day, or costs something, goes by day_at.
create or replace function quota_day(at timestamptz default app_time()) returns date
language plpgsql stable security definer set search_path = public as $$
declare
  day date := day_at(at);
  forced text;
begin
  if day = day_at(app_time()) then
    select fake_today into forced from app_settings where debug;
    if forced ~ '^\d{4}-\d{2}-\d{2}$' then return forced::date; end if;
  end if;
  return day;
end
$$;
grant execute on function app_time(), day_at(timestamptz), quota_day(timestamptz) to anon, authenticated;

-- ---------------------------------------------------------------------------------------------- refusals

-- A refusal that the application knows: the code stands in the message and in the hint, its figures in the details.
create or replace function refuse(code text, details text default null) returns void
language plpgsql as $$
begin
  if details is null then raise exception using message = code, hint = code; end if;
  raise exception using message = code, hint = code, detail = details;
end
$$;

-- The one of two texts that the caller's browser asks for.
create or replace function in_callers_language(vietnamese text, english text) returns text
language sql stable as $$
  select case when english is not null and languages is not null and languages !~* '^vi' then english else vietnamese end
  from (select nullif(current_setting('request.headers', true), '')::json ->> 'accept-language' as languages) headers
$$;

-- A refusal without a code is shown as it stands, so it has to be a sentence the member can read.
create or replace function refuse_sentence(vietnamese text, english text default null) returns void
language plpgsql as $$
begin
  raise exception using message = in_callers_language(vietnamese, english);
end
$$;

-- The id in a text that came with a link; null when it is none.
create or replace function id_within(p_text text) returns uuid
language sql immutable as $$
  select case when p_text ~* '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then p_text::uuid end
$$;

-- Takes in a text that a member wrote: without the spaces around it, null when nothing is left, refused when it is too
-- long. What one member sends may reach everybody's phone.
create or replace function text_within(p_text text, p_most int) returns text
language plpgsql immutable as $$
declare
  words text := nullif(btrim(p_text, e' \t\n\r'), '');
begin
  if length(words) > p_most then
    perform refuse_sentence(format('Nội dung dài quá %s ký tự, bạn viết ngắn lại nha.', p_most),
      format('This text is too long: it can have at most %s characters.', p_most));
  end if;
  return words;
end
$$;

-- ---------------------------------------------------------------------------------------------- lost answers

-- A connection that breaks may lose only the answer, and the member sends the same again. What was done just now is then
-- answered as done: neither done twice nor refused.
create or replace function is_just_done(p_at timestamptz) returns boolean
language sql stable security definer set search_path = public as $$
  select coalesce(p_at > app_time() - interval '10 minutes', false)
$$;

-- ---------------------------------------------------------------------------------------------- what falls due

-- The steps in their order. A new one gets its line where it belongs: locks that ran out, group joins, council, reports,
-- missions, payments, idle owners, app fees, the day's close and numbers, groups, rankings, reminders, what is told to
-- everybody.
-- A step takes no parameters, finds what is due by a partial index, takes at most 200 rows and passes over those that
-- others are changing (`limit 200 for no key update skip locked`), so that it costs nothing when nothing is due.
create or replace function due_steps() returns text[] language sql immutable as $$
  select array[
    'settle_locks',
    'settle_group_joins',
    'settle_council',
    'settle_supreme_council',
    'settle_vouching',
    'settle_strike_locks',
    'settle_reports',
    'settle_missions',
    'settle_payments',
    'settle_inactive_owners',
    'settle_app_fees',
    'settle_quota_days',
    'settle_case_counts',
    'settle_groups',
    'settle_leaderboards',
    'settle_quota_reminders',
    'settle_member_notices'
  ]
$$;

-- Does whatever time has made due since the last call, and answers the steps that failed: such a step is undone and
-- reported; it keeps neither the others nor the caller from going on. Null: somebody else is at it.
create or replace function run_due_steps() returns text[]
language plpgsql security definer set search_path = public set lock_timeout = '100ms' as $$
declare
  step text;
  failed text[] := '{}';
begin
  if current_setting('app.settling', true) = 'on' or not pg_try_advisory_xact_lock(7100) then return null; end if;
  perform set_config('app.settling', 'on', true);
  foreach step in array due_steps() loop
    begin
      execute format('select %I()', step);
    exception when others then
      raise warning '% failed: %', step, sqlerrm;
      failed := failed || step;
    end;
  end loop;
  perform set_config('app.settling', 'off', true);
  return failed;
end
$$;

-- Procedures whose answer depends on deadlines call it first; a hosted project also schedules it. Whoever settles keeps
-- many rows locked until the own call ends, so callers lock nothing afterwards.
create or replace function settle_due() returns void
language sql security definer set search_path = public as $$ select run_due_steps() $$;
