-- What members owe their group: every app of the others, to install and then to test each day; at the end, to rate.

-- The apps that the others install and test. Those of locked accounts are in nobody's list.
create or replace function group_apps(p_group uuid) returns table (app_id uuid, owner_id uuid)
language sql stable security definer set search_path = public as $$
  select a.id, a.owner_id
  from group_members m join test_groups g on g.id = m.group_id join apps a on a.id = m.app_id
  where m.group_id = p_group and m.left_at is null and (a.status = 'active' or g.ended_at is not null)
    and a.owner_id not in (select id from profiles p where is_locked(p))
$$;

-- How many of them each member, or one, had installed at a moment, and since when it was all of them.
create or replace function group_installs(p_group uuid, p_at timestamptz, p_user uuid default null)
returns table (user_id uuid, required int, done int, complete_at timestamptz)
language sql stable security definer set search_path = public as $$
  select m.user_id, count(*)::int, count(i.app_id)::int, case when count(*) = count(i.app_id) then max(i.installed_at) end
  from group_members m
    join group_apps(p_group) a on a.owner_id <> m.user_id
    left join app_installs i on i.app_id = a.app_id and i.tester_id = m.user_id and i.installed_at <= p_at
      and (i.removed_at is null or i.removed_at > p_at)
  where m.group_id = p_group and m.left_at is null and (p_user is null or m.user_id = p_user)
  group by m.user_id
$$;

-- How many of them each member, or one, had to test on a day, and did.
create or replace function group_tests(p_group uuid, p_day date, p_user uuid default null)
returns table (user_id uuid, required int, done int)
language sql stable security definer set search_path = public as $$
  with members as (
    select m.user_id, accounts_of(m.user_id) as people
    from group_members m join test_groups g on g.id = m.group_id
    where g.id = p_group and m.left_at is null and (p_user is null or m.user_id = p_user) and p_day between g.start_day and g.end_day
  ), tests as (
    select distinct m.user_id, r.app_id
    from members m cross join unnest(m.people) account join reports r on r.tester_id = account and r.day = p_day
    where is_valid_report(r.status)
  )
  select m.user_id, count(*)::int, count(t.app_id)::int
  from members m
    join group_apps(p_group) a on a.owner_id <> m.user_id
    left join tests t on t.user_id = m.user_id and t.app_id = a.app_id
  group by m.user_id
$$;

-- Whoever missed some of them breaks the group, whatever else the day's quota was.
create or replace function judge_group_day(p_user uuid, p_day date) returns void
language sql security definer set search_path = public as $$
  update group_members m set penalized = true
  from group_of(p_user) g, group_tests(g.id, p_day, p_user) t
  where m.group_id = g.id and m.user_id = p_user and t.done < t.required
$$;

-- Who was to the end in a group with the app's owner may rate it, whatever days were missed.
create or replace function finished_group_with(p_app uuid, p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from group_members theirs
      join test_groups g on g.id = theirs.group_id and g.status = 'completed'
      join group_members mine on mine.group_id = g.id and mine.user_id = p_user and mine.left_at is null
    where theirs.app_id = p_app and theirs.left_at is null)
$$;

create or replace function unrated_group_apps(p_group uuid, p_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select count(*)::int
  from group_members m join apps a on a.id = m.app_id
  where m.group_id = p_group and m.left_at is null and a.owner_id <> p_user
    and not exists (select from app_reviews r where r.app_id = a.id and r.reviewer_id = p_user)
    and can_review_app(a, p_user)
$$;
