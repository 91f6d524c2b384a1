-- Money: paid missions, whose owners pay testers by bank transfer and may deposit the sum with the administrator (the
-- escrow). Amounts are Vietnamese dong. Rows about money outlive accounts, apps and missions: they keep names and titles
-- of their own. All money of an owner moves under the lock of the owner's profile.

-- Where deposits and donations go, and whose pictures prove transfers. An empty host is the backend's own object store.
alter table app_settings add column if not exists vnd_bank_code text not null default '';
alter table app_settings add column if not exists vnd_bank_account text not null default '';
alter table app_settings add column if not exists vnd_bank_holder text not null default '';
alter table app_settings add column if not exists proof_host text not null default '';

create table if not exists paid_missions (
  mission_id uuid primary key,
  owner_id uuid not null,
  owner_name text not null,
  title text not null,
  app_name text not null,
  reward bigint not null,                    -- a day of a run; in a vote for the winning side
  reward_lose bigint not null default 0,
  reward_draw bigint not null default 0,
  per_tester bigint not null,
  deposit bigint not null,                   -- for all places
  fee bigint not null,
  code text not null unique,                 -- what a transfer's message holds
  gem_fee int not null,                      -- the gems that creating it took
  gem_stake int not null,
  min_points int not null default 0,
  min_hearts int not null default 0,
  min_gold int not null default 0,
  min_streak int not null default 0,
  terms_version text,
  proof_key text,                            -- the owner's last screenshot of a deposit
  approved_at timestamptz,
  reject_reason text,
  keep boolean,                              -- what is left stays as balance; unless chosen, as it came
  settled_at timestamptz,                    -- nothing of the deposit is needed any more
  created_at timestamptz not null default app_time()
);
create index if not exists paid_missions_of_owner on paid_missions (owner_id, created_at);
alter table paid_missions alter column per_tester type bigint, alter column deposit type bigint, alter column fee type bigint,
  alter column reward type bigint, alter column reward_lose type bigint, alter column reward_draw type bigint;

-- The only place where deposits live: every other figure is a sum of it.
create table if not exists escrow_moves (
  id bigint generated always as identity primary key,
  mission_id uuid not null references paid_missions,
  kind text not null check (kind in ('sepay', 'admin', 'carry', 'pay_tester', 'refund_owner', 'carry_over', 'fee')),
  amount bigint not null check (amount > 0),
  other_id uuid,                             -- the other mission of a carry, or the payout
  proof_key text,
  created_at timestamptz not null default app_time()
);
create index if not exists escrow_moves_of_mission on escrow_moves (mission_id);

create table if not exists payout_accounts (
  user_id uuid primary key references profiles on delete cascade,
  bank_code text not null,
  bank_name text not null,
  account_no text not null,
  holder text not null,
  phone text not null,
  stable_at timestamptz not null             -- before that nobody pays into it
);

-- What an owner owes a tester for accepted work.
create table if not exists payouts (
  id uuid primary key default gen_random_uuid(),
  mission_id uuid not null references paid_missions,
  report_id uuid not null unique,
  owner_id uuid not null,
  tester_id uuid not null,
  tester_name text not null,
  amount bigint not null check (amount > 0),
  status text not null default 'waiting_account' check (status in (
    'waiting_account', 'due', 'overdue', 'owner_paid', 'disputed', 'confirmed', 'admin_paid', 'failed', 'cancelled')),
  account jsonb,                             -- the one that the owner was last shown
  due_at timestamptz,
  owner_paid_at timestamptz,
  owner_proof_key text,
  tester_note text,
  admin_proof_key text,
  admin_note text,
  next_at timestamptz,                       -- when time changes its status
  created_at timestamptz not null default app_time()
);
alter table payouts alter column amount type bigint;
create index if not exists payouts_of_owner on payouts (owner_id, created_at desc);
create index if not exists payouts_of_tester on payouts (tester_id, created_at desc);
create index if not exists payouts_of_mission on payouts (mission_id);
create index if not exists payouts_next on payouts (next_at) where next_at is not null;

-- Owners who left testers unpaid.
create table if not exists payment_blocks (
  user_id uuid primary key,
  reason text not null,
  created_at timestamptz not null default app_time()
);

-- The rules' own reasons come in both languages, an administrator's as he wrote it.
alter table payment_blocks add column if not exists reason_en text;

alter table mission_members add column if not exists gems int not null default 0;         -- staked in a paid mission
alter table mission_members add column if not exists gems_back boolean not null default false;

do $$
declare name text;
begin
  foreach name in array array['paid_missions', 'escrow_moves', 'payout_accounts', 'payouts', 'payment_blocks'] loop
    execute format('alter table %I enable row level security', name);
  end loop;
end $$;

-- ---------------------------------------------------------------------------------------------- sums

-- What came in for a mission, what is left of it, and how the owner wants to have the rest.
create or replace function escrow_of(p_mission uuid, out received bigint, out held bigint, out carried boolean)
language sql stable security definer set search_path = public as $$
  select coalesce(sum(amount) filter (where is_in), 0), coalesce(sum(case when is_in then amount else -amount end), 0),
    coalesce(bool_or(kind = 'carry'), false)
  from (select kind, amount, kind in ('sepay', 'admin', 'carry') as is_in from escrow_moves where mission_id = p_mission) moves
$$;

create or replace function is_open_payout(p_status text) returns boolean language sql immutable as $$
  select p_status in ('waiting_account', 'due', 'overdue', 'owner_paid', 'disputed')
$$;

-- ---------------------------------------------------------------------------------------------- words

create or replace function vnd_text(p_amount bigint) returns text language sql immutable as $$
  select replace(to_char(p_amount, 'FM999,999,999,999'), ',', '.') || ' đ'
$$;

-- Codes for a transfer's message hold nothing that can be mistaken for something else.
create or replace function new_transfer_code(p_start text) returns text language sql volatile as $$
  select p_start || string_agg(substr('23456789ABCDEFGHJKMNPQRSTUVWXYZ', 1 + floor(random() * 31)::int, 1), '')
  from generate_series(1, 8)
$$;

create or replace function tell_about_money(
  p_user uuid, p_kind text, p_vi text, p_en text, p_body_vi text default null, p_body_en text default null, p_route text default '/vnd'
) returns void
language sql security definer set search_path = public as $$
  select notify_user(p_user, p_kind, p_vi, p_en, p_body_vi, p_body_en, jsonb_build_object('route', p_route))
$$;

create or replace function is_payment_blocked(p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from payment_blocks where user_id = any (accounts_of(p_user)))
$$;

-- ---------------------------------------------------------------------------------------------- leaving

-- Money keeps people here until it has found its way, and an app until nobody can earn any with it. An owner's account may
-- leave before that: its missions end with it, and whatever testers earn by that is asked for again (`delete_my_account`).
create or replace function require_no_open_money(p_user uuid default null, p_app uuid default null) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if exists (
    select from paid_missions pm left join missions m on m.id = pm.mission_id
    where pm.owner_id = p_user and (escrow_of(mission_id)).held > 0 or m.app_id = p_app and settled_at is null
  ) or exists (select from payouts where (owner_id = p_user or tester_id = p_user) and is_open_payout(status))
    or exists (select from payment_blocks where user_id = p_user)
  then perform refuse('vnd_delete_blocked'); end if;
end
$$;
