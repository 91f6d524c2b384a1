-- What every other file builds on: settings, the clock, refusals, profiles, devices, points and notifications.
-- All files can be applied again at any time; names sort in the order of application.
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
  report_min_interval_sec int not null default 30,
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
insert into app_settings (id) values (1) on conflict do nothing;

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
  update app_clock set ahead = p_ahead returning now() + ahead
$$;

-- The quota day ends at 3 in the morning in Vietnam: the date at UTC plus 4 hours.
create or replace function day_at(at timestamptz) returns date
language sql immutable as $$
  select (at at time zone 'UTC' + interval '4 hours')::date
$$;

-- The same with the forced day of the debug mode. It replaces today only, so that earlier rows keep their own day.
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

-- A refusal without a code is shown as it stands, so it has to be a sentence the member can read. The language is
-- the one the caller's browser asks for.
create or replace function refuse_sentence(vietnamese text, english text default null) returns void
language plpgsql as $$
declare
  languages text := nullif(current_setting('request.headers', true), '')::json ->> 'accept-language';
begin
  raise exception using message =
    case when english is not null and languages is not null and languages !~* '^vi' then english else vietnamese end;
end
$$;

-- ---------------------------------------------------------------------------------------------- profiles

create table if not exists profiles (
  id uuid primary key references auth.users on delete cascade,
  display_name text not null default '',
  email text,
  avatar_url text,
  created_at timestamptz not null default app_time(),
  last_seen_at timestamptz,
  first_open_at timestamptz,
  is_anonymous boolean not null default false,
  is_admin boolean not null default false,
  banned boolean not null default false,
  banned_until timestamptz,
  -- what the member owns; changed only by book_points, book_gold and the like
  points int not null default 0 check (points >= 0),
  gold_bars int not null default 0 check (gold_bars >= 0),
  gold_held int not null default 0 check (gold_held >= 0),
  gold_bonus int not null default 0,
  chips int not null default 0,
  gems_spent int not null default 0,
  play_stars int not null default 0,
  hearts int not null default 0,
  -- names and onboarding
  name_changes int not null default 0,
  name_changed_at timestamptz,
  rules_accepted_at timestamptz,
  group_email text,
  group_join_claimed_at timestamptz,
  group_joined_verified_at timestamptz,
  onboarding jsonb not null default '{}',
  -- the phone in use now
  device_id text,
  device_model text,
  is_emulator boolean not null default false,
  -- runs of days
  quota_streak int not null default 0,
  daily_streak int not null default 0,
  daily_streak_day date,
  longest_streak int not null default 0,
  gold_streak int not null default 0,
  missed_days int not null default 0,
  apps_completed int not null default 0,
  strike_locked_until timestamptz,
  -- donors
  donate_show text not null default 'badge' check (donate_show in ('off', 'count', 'badge')),
  donate_badge boolean not null default true
);
create unique index if not exists profiles_name on profiles (lower(display_name)) where not is_anonymous;
create index if not exists profiles_device on profiles (device_id);

alter table profiles enable row level security;
drop policy if exists "members see their own profile" on profiles;
create policy "members see their own profile" on profiles for select to authenticated using (id = auth.uid());
drop policy if exists "members change their own picture" on profiles;
create policy "members change their own picture" on profiles for update to authenticated
  using (id = auth.uid()) with check (id = auth.uid());
grant select on profiles to authenticated;
grant update (avatar_url) on profiles to authenticated;

-- ---------------------------------------------------------------------------------------------- who calls

create or replace function is_anonymous_session() returns boolean
language sql stable set search_path = public as $$
  select coalesce((nullif(current_setting('request.jwt.claims', true), '')::jsonb ->> 'is_anonymous')::boolean, false)
$$;

create or replace function caller() returns uuid
language plpgsql stable set search_path = public as $$
begin
  if auth.uid() is null then perform refuse('forbidden'); end if;
  return auth.uid();
end
$$;

-- A full account with a profile that no administrator has locked.
create or replace function require_member() returns uuid
language plpgsql stable security definer set search_path = public as $$
declare
  member profiles;
begin
  select * into member from profiles where id = caller();
  if member.id is null or is_anonymous_session() then perform refuse('forbidden'); end if;
  if member.banned and (member.banned_until is null or member.banned_until > app_time()) then
    perform refuse_sentence('Tài khoản của bạn đang bị khóa.', 'Your account is locked.');
  end if;
  return member.id;
end
$$;

create or replace function require_admin() returns uuid
language plpgsql stable security definer set search_path = public as $$
declare
  member uuid := require_member();
begin
  if not (select is_admin from profiles where id = member) then perform refuse('forbidden'); end if;
  return member;
end
$$;

-- ---------------------------------------------------------------------------------------------- points

create table if not exists point_ledger (
  id bigint generated always as identity primary key,
  user_id uuid not null references profiles on delete cascade,
  delta int not null,
  reason text not null,
  note text,
  ref_table text,
  ref_id text,
  created_at timestamptz not null default app_time()
);
create index if not exists point_ledger_of_user on point_ledger (user_id, id desc);
create index if not exists point_ledger_by_time on point_ledger (created_at);

alter table point_ledger enable row level security;
drop policy if exists "members see their own points" on point_ledger;
create policy "members see their own points" on point_ledger for select to authenticated using (user_id = auth.uid());
grant select on point_ledger to authenticated;

-- The only way to change a balance: the ledger row and the balance in one. What a member chooses to spend must be
-- there ('insufficient_points'); what is taken back or fined ends at zero. Answers the points really booked.
create or replace function book_points(
  p_user uuid, p_delta int, p_reason text,
  p_ref_table text default null, p_ref_id text default null, p_note text default null
) returns int
language plpgsql security definer set search_path = public as $$
declare
  balance int;
  booked int := p_delta;
begin
  select points into balance from profiles where id = p_user for update;
  if not found then return 0; end if;
  if balance + booked < 0 then
    if p_reason = any ('{name_change,gift_sent,mission_escrow,mission_fee,app_bonus_fee,app_bonus_paid,production_fee,
        multi_app_fee,gift_song,bail_contribution,admin_adjust,bug_report_bonus}'::text[]) then
      perform refuse('insufficient_points', balance::text);
    end if;
    booked := -balance;
  end if;
  if booked = 0 then return 0; end if;
  update profiles set points = points + booked where id = p_user;
  insert into point_ledger (user_id, delta, reason, ref_table, ref_id, note)
  values (p_user, booked, p_reason, p_ref_table, p_ref_id, p_note);
  return booked;
end
$$;

-- ---------------------------------------------------------------------------------------------- devices

-- Every phone belongs to the first full account that registered it; other accounts only look on there.
create table if not exists devices (
  device_id text primary key,
  owner_id uuid references profiles on delete set null,
  model text,
  is_emulator boolean not null default false,
  created_at timestamptz not null default app_time(),
  last_seen_at timestamptz not null default app_time()
);
alter table devices enable row level security;

-- Which account a phone's starter points went to. Rows outlive the account: a new one on that phone gets none.
create table if not exists device_awards (
  device_id text primary key,
  user_id uuid not null
);
alter table device_awards enable row level security;

-- Why the member may only look on: 'emulator', 'other_account' or null.
create or replace function device_block_reason(p_user uuid) returns text
language sql stable security definer set search_path = public as $$
  select case
    when p.is_emulator and s.emulator_readonly then 'emulator'
    when d.owner_id <> p.id and s.device_lock then 'other_account'
  end
  from app_settings s, profiles p left join devices d on d.device_id = p.device_id
  where p.id = p_user
$$;

create or replace function require_device_ok(p_user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  case device_block_reason(p_user)
    when 'emulator' then
      perform refuse_sentence('Máy ảo chỉ xem được thôi, hãy dùng điện thoại thật.',
        'Emulators can only look on. Please use a real phone.');
    when 'other_account' then
      perform refuse_sentence('Máy này thuộc về tài khoản khác nên bạn chỉ xem được thôi.',
        'This phone belongs to another account, so you can only look on.');
    else null;
  end case;
end
$$;

-- Gives the points of one starter step ('rules', 'group', 'app', 'report', 'faq') once for each member, and to one
-- member only on each phone, as far as the phone is known. Answers 'awarded', 'device_used' or 'already'.
create or replace function award_onboarding(p_user uuid, p_step text) returns text
language plpgsql security definer set search_path = public as $$
declare
  member profiles;
  step_points int := ('{"rules": 25, "group": 25, "app": 15, "report": 5, "faq": 30}'::jsonb ->> p_step)::int;
begin
  select * into member from profiles where id = p_user for update;
  if member.onboarding ? p_step then return 'already'; end if;
  if member.device_id is not null then
    insert into device_awards values (member.device_id, p_user) on conflict do nothing;
    if not exists (select from device_awards where device_id = member.device_id and user_id = p_user) then
      return 'device_used';
    end if;
  end if;
  update profiles set onboarding = onboarding || jsonb_build_object(p_step, step_points) where id = p_user;
  perform book_points(p_user, step_points, 'onboarding_' || p_step);
  return 'awarded';
end
$$;

-- ---------------------------------------------------------------------------------------------- notifications

create table if not exists notifications (
  id bigint generated always as identity primary key,
  user_id uuid not null references profiles on delete cascade,
  kind text,
  title text not null,
  body text,
  data jsonb not null default '{}',
  read_at timestamptz,
  created_at timestamptz not null default app_time()
);
create index if not exists notifications_of_user on notifications (user_id, id desc);

alter table notifications enable row level security;
drop policy if exists "members see their own notifications" on notifications;
create policy "members see their own notifications" on notifications for select to authenticated
  using (user_id = auth.uid());
grant select on notifications to authenticated;

-- p_data may hold what a tap opens: route, pin_id, chest_id, fb_url, bug_id.
create or replace function notify_user(
  p_user uuid, p_kind text, p_title_vi text, p_title_en text, p_body_vi text, p_body_en text, p_data jsonb default '{}'
) returns void
language sql security definer set search_path = public as $$
  insert into notifications (user_id, kind, title, body, data)
  select id, p_kind, p_title_vi, p_body_vi,
    p_data || jsonb_strip_nulls(jsonb_build_object('title_en', p_title_en, 'body_en', p_body_en))
  from profiles
  where id = p_user
$$;

-- ---------------------------------------------------------------------------------------------- what falls due

-- Does whatever time has made due since the last call: every function named settle_<something> without parameters
-- is one step. Procedures whose answer depends on deadlines call it first; a hosted project can also schedule it.
-- A failing step is undone and reported; it keeps neither the other steps nor the caller from going on.
create or replace function settle_due() returns void
language plpgsql security definer set search_path = public as $$
declare
  step text;
begin
  if current_setting('app.settling', true) = 'on' or not pg_try_advisory_xact_lock(7100) then return; end if;
  perform set_config('app.settling', 'on', true);
  for step in
    select proname from pg_proc
    where pronamespace = 'public'::regnamespace and proname like 'settle\_%' and proname <> 'settle_due' and pronargs = 0
    order by proname
  loop
    begin
      execute format('select public.%I()', step);
    exception when others then
      raise warning '% failed: %', step, sqlerrm;
    end;
  end loop;
  perform set_config('app.settling', 'off', true);
end
$$;
