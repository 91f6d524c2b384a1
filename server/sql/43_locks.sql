-- Accounts that an administrator has locked.

-- The days under lock are judged for nobody: the day on which a lock ends counts like the one of joining.
create or replace function unlock_account(p_user uuid, p_at timestamptz default app_time()) returns void
language sql security definer set search_path = public as $$
  update profiles set banned = false, banned_until = null, closed_day = day_at(p_at) where id = p_user and banned
$$;

create or replace function settle_locks() returns void
language plpgsql security definer set search_path = public as $$
declare
  over record;
begin
  for over in
    select id, banned_until from profiles where banned and banned_until <= app_time()
    order by banned_until limit 200 for no key update skip locked
  loop
    perform unlock_account(over.id, over.banned_until);
  end loop;
  if found then perform refresh_leaderboards(); end if;
end
$$;
