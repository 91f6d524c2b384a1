-- Special missions: owners pay testers for a bigger job on one of their apps. Their tables, and what comes and goes
-- with a mission's points. Whoever changes a mission locks it first, then its people (`lock_mission`).

create table if not exists missions (
  id uuid primary key default gen_random_uuid(),
  app_id uuid not null references apps (id) on delete cascade,
  owner_id uuid not null,                        -- the app's, which goes with its owner
  kind text not null check (kind in ('daily', 'rating', 'streak', 'ab')), -- deep test, review, days in a row, vote
  wishes text not null default '',               -- the form, or a digest of all it asked for, to know a repeated call
  title text not null,
  description text,
  max_participants int not null,
  days int not null,                             -- for which it is open
  streak_days int,                               -- to test in a row
  reward int not null,                           -- for each tester; in a vote for the winning side
  reward_lose int not null default 0,
  reward_draw int not null default 0,
  min_screens int not null default 0,
  min_words int not null default 0,
  block_repeat boolean not null default false,   -- closed to who has an accepted review of the app
  image_a text,
  image_b text,
  instant boolean not null default false,
  status text not null default 'scheduled',
  opens_at timestamptz not null,                 -- drawn by lot, and a secret until then
  join_until timestamptz,
  ends_at timestamptz,
  paused_at timestamptz,
  resumed_at timestamptz,
  finished_at timestamptz,
  next_step timestamptz,                         -- when time changes something next
  fee int not null default 0,
  paid int not null default 0,                   -- of the locked reward, to testers
  refunded int not null default 0,               -- of it, to the owner
  winner text check (winner in ('a', 'b', 'draw')),
  votes_a int,
  votes_b int,
  created_at timestamptz not null default app_time()
);
alter table missions add column if not exists currency text not null default 'points' check (currency in ('points', 'vnd')); -- money is kept with payments
alter table missions drop constraint if exists missions_status_check, add constraint missions_status_check
  check (status in ('pending_approval', 'scheduled', 'open', 'paused', 'finished', 'cancelled'));
alter table missions add column if not exists places_gone int not null default 0; -- of testers who were paid and have left
create index if not exists missions_of_owner on missions (owner_id);
create index if not exists missions_of_app on missions (app_id);
create index if not exists missions_open on missions (opens_at) where status = 'open';
create index if not exists missions_latest on missions ((coalesce(finished_at, 'infinity')), created_at, id);
create index if not exists missions_due on missions (next_step) where next_step is not null;

create table if not exists mission_members (
  mission_id uuid not null references missions (id) on delete cascade,
  user_id uuid not null references profiles (id) on delete cascade,
  joined_at timestamptz not null default app_time(),
  deposit int not null,
  refunded int not null default 0,               -- of the deposit
  earned int not null default 0,
  next_day date,                                 -- of a run of days: without work on this one it breaks
  failed_at timestamptz,                         -- it broke then, and the deposit was lost
  primary key (mission_id, user_id)
);
create index if not exists mission_members_user on mission_members (user_id);

-- One row for each attempt.
create table if not exists mission_reports (
  id uuid primary key default gen_random_uuid(),
  mission_id uuid not null,
  user_id uuid not null,
  day date not null default day_at(app_time()),
  streak_index int,
  status text not null default 'pending' check (status in ('pending', 'logged', 'accepted', 'rejected')),
  comment text,
  images jsonb not null default '[]',            -- [{url, path}]
  choice text,                                   -- stars, or a side
  points int not null default 0,
  settled boolean not null default false,        -- a vote: paid by the result
  created_at timestamptz not null default app_time(),
  -- The reward is kept for it until then: to be reviewed, disputed, judged or appealed.
  open_until timestamptz,
  reviewed_at timestamptz,
  review_reason text,
  auto_accepted boolean not null default false,
  disputed_at timestamptz,
  dispute_reason text,
  case_id uuid,                                  -- the council's
  verdict text check (verdict in ('tester', 'owner', 'tie')),
  foreign key (mission_id, user_id) references mission_members on delete cascade
);
alter table mission_reports alter column day set default day_at(app_time());
create index if not exists mission_reports_member on mission_reports (mission_id, user_id, created_at desc);
create index if not exists mission_reports_user on mission_reports (user_id);
create index if not exists mission_reports_open on mission_reports (mission_id, open_until) where open_until is not null;

-- What a member did with an ended mission in the own list.
create table if not exists mission_marks (
  mission_id uuid not null references missions (id) on delete cascade,
  user_id uuid not null references profiles (id) on delete cascade,
  kept boolean not null default false,
  hidden boolean not null default false,
  primary key (mission_id, user_id)
);
create index if not exists mission_marks_user on mission_marks (user_id);

do $$
declare name text;
begin
  foreach name in array array['missions', 'mission_members', 'mission_reports', 'mission_marks']
  loop
    execute format('alter table %I enable row level security', name);
    execute format('revoke all on table %I from anon, authenticated', name);
  end loop;
end $$;

-- Missions that have not ended: those of an owner take slots, save the paid ones; each keeps its app from being deleted.
create or replace function open_missions(p_owner uuid, p_app uuid default null) returns int
language sql stable security definer set search_path = public as $$
  select count(*)::int from missions
  where owner_id = p_owner and status not in ('finished', 'cancelled')
    and case when p_app is null then currency = 'points' else app_id = p_app end
$$;

-- Newcomers see no missions before so many reports.
create or replace function mission_reports_missing(p_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select 12 - count(*)::int
  from (select from reports where tester_id = p_user and is_valid_report(status) limit 12) enough
$$;

-- The pictures of a vote, and those of submissions that were decided or are part of an earlier day.
create or replace function is_judged_mission_picture(p_path text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from mission_reports r, jsonb_array_elements(images) image
    where user_id = id_within(split_part(p_path, '/', 1)) and shows_proof(image ->> 'url', p_path)
      and status <> 'pending' and not (status = 'logged' and day = day_at(app_time()))
  ) or exists (
    select from missions
    where owner_id = id_within(split_part(p_path, '/', 1)) and (shows_proof(image_a, p_path) or shows_proof(image_b, p_path)))
$$;

-- ---------------------------------------------------------------------------------------------- points

-- Gives a tester's deposit back, once, unless a broken run has lost it.
create or replace function return_mission_deposit(p_mission uuid, p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  held int;
begin
  update mission_members set refunded = deposit
  where mission_id = p_mission and user_id = p_user and refunded = 0 and failed_at is null
  returning deposit into held;
  perform book_points(p_user, held, 'mission_refund', 'missions', p_mission::text, title)
  from missions where id = p_mission and held is not null;
  perform return_gem_stake(p_mission, p_user);
end
$$;

-- Pays for one submission out of what the owner has locked; a vote's negative points are the tester's own.
create or replace function pay_mission_report(p_report uuid, p_points int) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
  m missions;
  amount int;
begin
  select * into r from mission_reports where id = p_report;
  select * into m from missions where id = r.mission_id;
  if m.currency = 'vnd' then
    perform open_payout(p_report);
    return;
  end if;
  amount := least(p_points, m.reward * m.max_participants - m.paid - m.refunded);
  amount := book_points(r.user_id, amount, case when amount < 0 then 'mission_ab_penalty' else 'mission_reward' end,
    'missions', m.id::text, m.title);
  update missions set paid = paid + greatest(amount, 0) where id = m.id;
  update mission_members set earned = earned + amount where mission_id = m.id and user_id = r.user_id;
  update mission_reports set points = amount where id = r.id;
end
$$;

-- A vote is paid by the result, also one that a verdict accepts later.
create or replace function pay_vote(p_report uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
  m missions;
begin
  update mission_reports set settled = true where id = p_report returning * into r;
  select * into m from missions where id = r.mission_id;
  perform return_mission_deposit(m.id, r.user_id);
  perform pay_mission_report(r.id,
    case m.winner when 'draw' then m.reward_draw when r.choice then m.reward else m.reward_lose end);
end
$$;

-- After the end the owner gets back what nobody can earn any more. More follows as submissions are decided.
create or replace function refund_mission(p_mission uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions;
  rest int;
begin
  select * into m from missions where id = p_mission and status = 'finished';
  if m.currency = 'vnd' then perform settle_escrow(p_mission); end if;
  rest := m.reward * m.max_participants - m.paid - m.refunded - m.reward * (
    select count(distinct user_id)::int from mission_reports where mission_id = m.id and open_until is not null);
  if coalesce(rest, 0) <= 0 then return; end if;
  update missions set refunded = refunded + rest where id = m.id;
  perform book_points(m.owner_id, rest, 'mission_refund', 'missions', m.id::text, m.title);
end
$$;
