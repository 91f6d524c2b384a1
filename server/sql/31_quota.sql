-- The daily quota: how many apps of others a member has to test, and what waits until that is done.

-- A report that counts: sent, and neither rejected nor a try of a guest or of the owner.
create or replace function is_valid_report(p_status text) returns boolean
language sql immutable as $$ select p_status in ('pending', 'suspect', 'accepted') $$;

-- Whether an app asks its owner for a day's tests. One that he pauses still does for that day: otherwise others would test
-- it until the evening, and he nobody's. The pauses that the rules bring ask for nothing.
create or replace function was_open(p_app apps, p_day date) returns boolean
language sql stable as $$
  select p_app.status = 'active' or p_app.status = 'draft' and p_app.paused_reason is null and p_app.paused_at >= day_start(p_day)
$$;

-- One phone is one person: the tests of all its accounts count, the apps of all its accounts do not.
create or replace function quota_status(p_user uuid, p_day date default quota_day()) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  s app_settings;
  me profiles;
  people uuid[] := accounts_of(p_user);
  my_group uuid := running_group(p_user);
  in_group int := 0;
  done_in_group int := 0;
  pool int;
  done int;
begin
  select * into s from app_settings;
  select * into me from profiles where id = p_user;
  -- Whom a group let go before its end owes nothing more on that day.
  if exists (select from group_members where user_id = p_user and released_on = p_day) then s.daily_quota := 0; end if;
  select count(distinct r.app_id) into done from reports r join apps a on a.id = r.app_id
  where r.tester_id = any (people) and r.day = p_day and is_valid_report(r.status) and not r.quota_free
    and a.owner_id <> all (people);

  select count(*) into pool from (
    select from apps a
    where a.status = 'active' and a.mode = 'pool' and a.owner_id <> all (people)
      and a.owner_id not in (select id from profiles p where is_locked(p))
      and not exists (select from app_blocks b where b.app_id = a.id and b.reporter_id = p_user)
    limit s.daily_quota) enough;
  if not exists (select from apps a where owner_id = any (people) and mode = 'pool' and was_open(a, p_day)) then
    pool := least(pool, case when my_group is null then 1 else 0 end);
  end if;

  if my_group is not null then
    select required, group_tests.done into in_group, done_in_group from group_tests(my_group, p_day, p_user);
    in_group := coalesce(in_group, 0);
    done_in_group := coalesce(done_in_group, 0);
    done := done_in_group + least(pool, done - done_in_group);
  end if;

  return jsonb_build_object(
    'day', p_day, 'quota', in_group + pool, 'done', done,
    'gate', s.quota_gate and not me.is_anonymous and not is_admin(p_user),
    'mode', case when my_group is null then 'pool' else 'group' end, 'group_id', my_group
  );
end
$$;

-- Actions: review, reply, new_app, mission, bonus, council, gift, open_app.
create or replace function require_quota(p_user uuid, p_action text) returns void
language plpgsql stable security definer set search_path = public as $$
declare
  today jsonb := quota_status(p_user);
begin
  if (today ->> 'gate')::boolean and (today ->> 'done')::int < (today ->> 'quota')::int then
    perform refuse('quota_required', jsonb_build_object(
      'required', today -> 'quota', 'done', today -> 'done', 'action', p_action)::text);
  end if;
end
$$;

-- ---------------------------------------------------------------------------------------------- perk slots

-- Special missions that have not ended, of an owner or of one app. The missions replace this answer.
do $$
begin
  if to_regprocedure('public.open_missions(uuid, uuid)') is null then
    create function open_missions(p_owner uuid, p_app uuid default null) returns int
    language sql stable security definer set search_path = public as 'select 0';
  end if;
end $$;

create or replace function perk_slots(p_user uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  s app_settings;
  sent int := counted_reports(p_user);
  posted int;
  used int;
begin
  select * into s from app_settings;
  select count(*), greatest(count(*) - s.perk_free_apps, 0) + count(*) filter (where bonus_active)
  into posted, used from apps where owner_id = p_user;
  return jsonb_build_object(
    'reports', sent, 'per_slot', s.perk_reports_per_slot, 'apps', posted, 'free_apps', s.perk_free_apps,
    'used', used + open_missions(p_user, null),
    'slots', case when s.perk_reports_per_slot > 0 then sent / s.perk_reports_per_slot end,
    'need_for_next', case when s.perk_reports_per_slot > 0
      then (sent / s.perk_reports_per_slot + 1) * s.perk_reports_per_slot else 0 end
  );
end
$$;

create or replace function require_perk_slot(p_user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
declare
  quota jsonb := perk_slots(p_user);
begin
  if (quota ->> 'used')::int >= (quota ->> 'slots')::int then
    perform refuse('perk_slots_full',
      concat_ws('|', quota ->> 'reports', quota ->> 'per_slot', quota ->> 'used', quota ->> 'need_for_next'));
  end if;
end
$$;

create or replace function my_perk_slots() returns jsonb
language sql security definer set search_path = public as $$ select perk_slots(require_member()) $$;
grant execute on function my_perk_slots() to authenticated;
