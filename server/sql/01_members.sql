-- Members as every subsystem knows them: profiles, who calls, points, phones and notifications.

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
create index if not exists profiles_admins on profiles (id) where is_admin;
create index if not exists profiles_locked_until on profiles (banned_until) where banned;

alter table profiles enable row level security;
drop policy if exists "members see their own profile" on profiles;
create policy "members see their own profile" on profiles for select to authenticated using (id = auth.uid());
grant select on profiles to authenticated;
grant update (avatar_url) on profiles to authenticated; -- as a policy of 11_storage.sql allows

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

-- A full account, also a locked one: for what has to stay open to it, feedback and payments.
create or replace function require_account() returns uuid
language plpgsql stable security definer set search_path = public as $$
begin
  if is_anonymous_session() or not exists (select from profiles where id = caller()) then perform refuse('forbidden'); end if;
  return caller();
end
$$;

-- Whether an administrator has locked the account. A lock that has run out is none, also before settle_locks lifts it.
-- Queries over many members ask for the row: PostgreSQL puts the condition in their place, and finds locked ones by index.
create or replace function is_locked(p_member profiles) returns boolean
language sql stable as $$
  select p_member.banned and (p_member.banned_until is null or p_member.banned_until > app_time())
$$;
create or replace function is_locked(p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from profiles p where id = p_user and is_locked(p))
$$;

-- Too many strikes of the council close everything outside the member's own group for some hours.
create or replace function is_strike_locked(p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from profiles where id = p_user and strike_locked_until > app_time())
$$;

create or replace function require_member() returns uuid
language plpgsql stable security definer set search_path = public as $$
begin
  if is_locked(require_account()) then
    perform refuse_sentence('Tài khoản của bạn đang bị khóa.', 'Your account is locked.');
  end if;
  return caller();
end
$$;

-- Whoever has an administrator's rights now; the column alone only says who has the role.
create or replace function is_admin(p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from profiles where id = p_user and is_admin) and not is_locked(p_user)
$$;

create or replace function require_admin() returns uuid
language plpgsql stable security definer set search_path = public as $$
begin
  if not is_admin(require_account()) then perform refuse('forbidden'); end if;
  return caller();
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
create index if not exists point_ledger_credits on point_ledger (user_id) where reason = 'bug_report_bonus';

alter table point_ledger enable row level security;
drop policy if exists "members see their own points" on point_ledger;
create policy "members see their own points" on point_ledger for select to authenticated using (user_id = auth.uid());
grant select on point_ledger to authenticated;

-- Reasons for which a member chooses to spend: the points must be there.
create or replace function is_spending(p_reason text) returns boolean
language sql immutable as $$
  select p_reason in ('name_change', 'gift_sent', 'gift_song', 'app_bonus_fee', 'app_bonus_paid', 'production_fee',
    'multi_app_fee', 'mission_escrow', 'mission_fee', 'group_fee', 'bail_contribution', 'supreme_stake', 'admin_adjust',
    'bug_report_bonus')
$$;

-- Reasons for which points are fined or taken back, as far as they are there.
create or replace function is_taken(p_reason text) returns boolean
language sql immutable as $$
  select p_reason in ('quota_penalty', 'test_report', 'release_confirm', 'app_bonus_reward', 'completion_proof',
    'mission_reward', 'mission_refund', 'mission_ab_penalty', 'council_vote_reward', 'council_win_bonus', 'council_wrong_vote',
    'council_tie_penalty', 'council_dispute_lost', 'onboarding_group')
$$;

-- The only way to change a balance: the ledger row and the balance in one. What a member chooses to spend must be
-- there ('insufficient_points'); what is taken ends at zero. Answers the points really booked. A new reason that costs
-- points belongs into one of the two lists above, and each gets its label in src/points/ledgerReason.ts.
create or replace function book_points(
  p_user uuid, p_delta int, p_reason text,
  p_ref_table text default null, p_ref_id text default null, p_note text default null
) returns int
language plpgsql security definer set search_path = public as $$
declare
  balance int;
  booked int := p_delta;
begin
  if p_delta < 0 and not is_spending(p_reason) and not is_taken(p_reason) then
    raise exception 'book_points does not know whether "%" is spent or taken', p_reason;
  end if;
  select points into balance from profiles where id = p_user for no key update;
  if not found then return 0; end if;
  if balance + booked < 0 then
    if is_spending(p_reason) then perform refuse('insufficient_points', balance::text); end if;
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
create index if not exists devices_of_owner on devices (owner_id);
alter table devices enable row level security;

-- Which account a phone's starter points went to. Rows outlive the account: a new one on that phone gets none.
create table if not exists device_awards (
  device_id text primary key,
  user_id uuid not null
);
alter table device_awards enable row level security;

-- Why the member may only look on: 'emulator', 'other_account' or null. Administrators may act on any phone.
create or replace function device_block_reason(p_user uuid) returns text
language sql stable security definer set search_path = public as $$
  select case
    when is_admin(p.id) then null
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

create or replace function onboarding_points(p_user uuid, p_step text) returns int
language sql stable security definer set search_path = public as $$
  select coalesce(sum(delta), 0)::int from point_ledger where user_id = p_user and reason = 'onboarding_' || p_step
$$;

-- Gives the points of one starter step ('rules', 'group', 'app', 'report', 'faq') once for each member, and to one
-- member only on each phone, as far as the phone is known. Answers 'awarded', 'device_used' or 'already'.
create or replace function award_onboarding(p_user uuid, p_step text) returns text
language plpgsql security definer set search_path = public as $$
declare
  member profiles;
  step_points int := ('{"rules": 25, "group": 25, "app": 15, "report": 5, "faq": 30}'::jsonb ->> p_step)::int;
begin
  select * into member from profiles where id = p_user for no key update;
  if member.onboarding ? p_step then return 'already'; end if;
  if member.device_id is not null then
    insert into device_awards values (member.device_id, p_user) on conflict do nothing;
    if not exists (select from device_awards where device_id = member.device_id and user_id = p_user) then
      return 'device_used';
    end if;
  end if;
  update profiles set onboarding = onboarding || jsonb_build_object(p_step, step_points) where id = p_user;
  perform book_points(p_user, step_points - onboarding_points(p_user, p_step), 'onboarding_' || p_step);
  return 'awarded';
end
$$;

-- For who turns out not to have done a step. What is already spent stays with him, and is missing from the next award.
create or replace function take_back_onboarding(p_user uuid, p_step text) returns void
language plpgsql security definer set search_path = public as $$
begin
  update profiles set onboarding = onboarding - p_step where id = p_user and onboarding ? p_step;
  if found then perform book_points(p_user, -onboarding_points(p_user, p_step), 'onboarding_' || p_step); end if;
end
$$;
