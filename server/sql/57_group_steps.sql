-- What time and the members' choices do to groups. Everything happens in its order and counts from its own moment, also
-- when nobody called for days.

create or replace function next_group_step(p_group test_groups, out at timestamptz, out step text)
language sql stable security definer set search_path = public as $$
  with members as (
    select count(*) as n, count(*) filter (where start_now) as ready from group_members where group_id = p_group.id and left_at is null
  ), votes as (
    select v.closes_at, count(b.user_id) as cast, count(b.user_id) filter (where b.agree) as agree
    from group_votes v left join group_ballots b on b.vote_id = v.id where v.group_id = p_group.id and v.result is null group by v.id
  )
  select steps.at, steps.step
  from (
    -- What members have decided is due at once.
    select '-infinity'::timestamptz as at, 1 as place, 'start' as step from members, app_settings s
    where p_group.status = 'forming' and (n >= p_group.size
      or p_group.kind <> 'custom' and n >= s.group_early_min and (ready = n or ready * 100 > n * s.group_early_percent))
    union all
    select case when n = 0 then '-infinity' else p_group.created_at + make_interval(days => custom_cancel_days) end, 2, 'cancel'
    from members, self_run_terms()
    where p_group.status = 'forming' and p_group.kind = 'custom'
    union all
    select '-infinity', 3, 'dissolve' from members, votes where agree * 2 > n
    union all
    -- One alone is no group.
    select '-infinity', 4, 'break up' from members where p_group.status in ('installing', 'active') and n < 2
    union all
    select case when votes.cast >= n then '-infinity' else closes_at end, 5, 'go on' from members, votes
    union all
    select p_group.install_deadline, 6, 'test' where p_group.status = 'installing'
    union all
    select day_start(p_group.end_day + 1) + interval '5 minutes', 7, 'complete' where p_group.status = 'active'
  ) steps
  order by steps.at, steps.place limit 1
$$;

-- Does everything that is due in one group, after every change of it too; its apps and people must be locked.
create or replace function advance_group(p_group uuid) returns test_groups
language plpgsql security definer set search_path = public as $$
declare
  g test_groups;
  due record;
  at timestamptz := '-infinity';
begin
  loop
    select * into g from test_groups where id = p_group;
    select * into due from next_group_step(g);
    exit when due.at is null or due.at > app_time();
    at := greatest(at, due.at);
    if at = '-infinity' then at := app_time(); end if;
    case due.step
      when 'start' then
        if free_broken_seats(g) = 0 then perform start_group(g.id, at); end if;
      when 'cancel' then perform cancel_group(g, at);
      when 'dissolve' then
        perform close_group_vote(g, 'passed', at);
        perform dissolve_group(g, at);
      when 'break up' then perform dissolve_group(g, at);
      when 'go on' then
        perform close_group_vote(g, 'failed', at);
        perform tell_group(g, 'group_vote_failed', 'Nhóm #%s tiếp tục', 'Group #%s goes on',
          'Biểu quyết tan rã không đạt.', 'The vote to dissolve it failed.');
      when 'test' then perform open_group_tests(g);
      when 'complete' then perform complete_group(g, at);
    end case;
  end loop;
  update test_groups set next_step = due.at where id = p_group returning * into g;
  return g;
end
$$;

-- ---------------------------------------------------------------------------------------------- locks

create or replace function people_of_group(p_group test_groups) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array(select user_id from group_members where group_id = p_group.id and left_at is null) || p_group.founder_id
$$;

create or replace function apps_of_group(p_group uuid) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array(select app_id from group_members where group_id = p_group and left_at is null and app_id is not null)
$$;

-- The group as it is now, locked with its apps and people, and with a member and the app that he would bring.
create or replace function lock_group(p_group uuid, p_user uuid, p_app uuid default null) returns test_groups
language plpgsql security definer set search_path = public as $$
declare
  g test_groups;
  app_ids uuid[];
begin
  select * into g from test_groups where id = p_group for no key update;
  if g.id is null then perform refuse('group_not_found'); end if;
  app_ids := apps_of_group(g.id) || p_app;
  perform from apps where id = any (app_ids) order by id for no key update;
  perform lock_paused_missions(app_ids);
  perform lock_profiles(variadic people_of_group(g) || accounts_of(p_user));
  return case when g.next_step <= app_time() then advance_group(g.id) else g end;
end
$$;

-- Comes before the group's lock when a member takes or leaves a seat, also with the account or the app.
create or replace function begin_seat_change(p_user uuid) returns void
language sql as $$ select pg_advisory_xact_lock(7104, hashtext(p_user::text)) $$;

-- The group in which a member holds a seat, locked.
create or replace function lock_seat(p_user uuid) returns test_groups
language plpgsql security definer set search_path = public as $$
declare
  group_id uuid;
begin
  perform begin_seat_change(p_user);
  select id into group_id from group_of(p_user);
  if group_id is not null then perform lock_group(group_id, p_user); end if;
  return group_of(p_user);
end
$$;

-- Starts a queue that is full by the settings as they are now, and answers its group.
create or replace function form_group(p_kind text default 'std') returns uuid
language plpgsql security definer set search_path = public as $$
declare
  queue uuid;
  g test_groups;
begin
  update test_groups set size = (select group_size from app_settings) where kind = p_kind and status = 'forming' returning id into queue;
  if queue is null then return null; end if;
  perform lock_group(queue, null);
  g := advance_group(queue);
  return case when g.status <> 'forming' then g.id end;
end
$$;

create or replace function settle_groups() returns void
language plpgsql security definer set search_path = public as $$
declare
  due uuid;
  app_ids uuid[];
  people uuid[];
begin
  foreach due in array array(
    select id from test_groups where next_step <= app_time() order by next_step limit 15 for no key update skip locked
  ) loop
    app_ids := apps_of_group(due);
    people := array(select id from profiles where id = any ((select people_of_group(g) from test_groups g where g.id = due)::uuid[]));
    -- Whoever is busy elsewhere may be waiting for the group himself. It has its turn next time.
    if (select count(*) from (select from apps where id = any (app_ids) for no key update skip locked) free) = cardinality(app_ids)
      and (select count(*) from (select from profiles where id = any (people) for no key update skip locked) free) = cardinality(people)
    then perform advance_group(due); end if;
  end loop;
end
$$;
