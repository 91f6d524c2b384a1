-- Strikes of the council, for pictures that were no test (kind tester) or for wrong rejections (kind owner), and the lock
-- that comes with too many of them.

create table if not exists strikes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  kind text not null default 'tester' check (kind in ('tester', 'owner')),
  app_name text,
  case_id uuid,
  struck_at timestamptz not null default app_time(),
  expires_at timestamptz not null,
  lifted_at timestamptz                          -- other members vouched for the member
);
create index if not exists strikes_of_user on strikes (user_id);
create index if not exists strikes_of_case on strikes (case_id);
alter table strikes enable row level security;
create index if not exists profiles_strike_locked on profiles (strike_locked_until) where strike_locked_until is not null;
create index if not exists apps_paused_by_strikes on apps (owner_id) where paused_reason = 'strike';

create or replace function active_strikes(p_user uuid, p_at timestamptz default app_time()) returns setof strikes
language sql stable security definer set search_path = public rows 5 as $$
  select * from strikes where user_id = p_user and lifted_at is null and expires_at > p_at
$$;

-- Strikes date from the verdict that gave them, and the lock from the strike, however late that is found out.
drop function if exists add_strike(uuid, text, text, uuid);
create or replace function add_strike(
  p_user uuid, p_kind text, p_app_name text, p_case uuid default null, p_at timestamptz default app_time()
) returns void
language plpgsql security definer set search_path = public as $$
declare
  s app_settings;
begin
  select * into s from app_settings;
  insert into strikes (user_id, kind, app_name, case_id, struck_at, expires_at)
  values (p_user, p_kind, p_app_name, p_case, p_at, p_at + make_interval(days => s.council_strike_days));
  if s.council_strikes <= (select count(*) from active_strikes(p_user, p_at)) then
    update profiles set strike_locked_until = greatest(strike_locked_until, p_at + make_interval(hours => s.strike_lock_hours))
    where id = p_user;
  end if;
end
$$;

-- After a strike was cleared: with fewer than it takes the lock is over.
create or replace function end_strike_lock(p_user uuid) returns void
language sql security definer set search_path = public as $$
  update profiles set strike_locked_until = null
  where id = p_user and strike_locked_until is not null
    and (select council_strikes from app_settings) > (select count(*) from active_strikes(p_user))
$$;

-- The open apps of locked members pause with them, and open again afterwards.
create or replace function settle_strike_locks() returns void
language plpgsql security definer set search_path = public as $$
declare
  app uuid;
begin
  for app in
    select a.id from profiles p join apps a on a.owner_id = p.id
    where p.strike_locked_until > app_time() and a.status = 'active' and a.mode = 'pool'
    order by a.id limit 200 for no key update of a skip locked
  loop
    perform pause_app(app, 'strike');
  end loop;
  for app in
    select a.id from apps a join profiles p on p.id = a.owner_id
    where a.paused_reason = 'strike' and a.status = 'draft' and coalesce(p.strike_locked_until <= app_time(), true)
    order by a.id limit 200 for no key update of a skip locked
  loop
    perform resume_app(app, 'strike');
  end loop;
end
$$;
