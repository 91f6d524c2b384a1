-- Runs of days on an app, and what the next report on it earns.

-- The run that ended on a day, or 0 once a day was missed on which the app took testers.
create or replace function running_streak(p_app uuid, p_last_day date, p_streak int, p_today date) returns int
language plpgsql stable as $$
begin
  if p_today - p_last_day > 1 and exists (
    select from generate_series(p_last_day + 1, p_today - 1, interval '1 day') missed
    where not exists (select from app_pauses p
      where p.app_id = p_app and p.from_day <= missed::date and coalesce(p.to_day, p_today) >= missed::date)
  ) then return 0; end if;
  return p_streak;
end
$$;

create or replace function report_points(p_streak_day int) returns int
language sql immutable as $$
  select case when p_streak_day <= 2 then 7 when p_streak_day <= 8 then 8 when p_streak_day <= 13 then 9
    when p_streak_day <= 15 then 10 else 8 end
$$;

-- What a report sent now earns. An app of the pool that has enough testers today pays half.
drop function if exists next_report(uuid, uuid);
create or replace function next_report(
  p_app uuid, p_user uuid, out streak_day int, out points int, out over_full boolean
) language plpgsql stable security definer set search_path = public as $$
declare
  today date := quota_day();
begin
  select running_streak(p_app, r.day, r.streak_day, today) into streak_day from reports r
  where r.app_id = p_app and r.tester_id = p_user and r.day < today and is_valid_report(r.status)
  order by r.day desc limit 1;
  streak_day := coalesce(streak_day, 0) + 1;
  points := report_points(streak_day);

  over_full := (select mode = 'pool' from apps where id = p_app) and testers_needed() <= (
    select count(*) from reports r
    where r.app_id = p_app and r.day = today and r.tester_id <> p_user and is_valid_report(r.status));
  if over_full then points := (points + 1) / 2; end if;
end
$$;

-- Whether another one's app of the pool still lacks testers today, and the member could be one of them.
create or replace function lacks_tester(p_app apps, p_user uuid, p_today date) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return not is_locked(p_app.owner_id)
    and not exists (select from app_blocks where app_id = p_app.id and reporter_id = p_user)
    and not exists (select from reports
      where app_id = p_app.id and tester_id = p_user and day = p_today and is_valid_report(status))
    and testers_needed() > (select count(*) from reports
      where app_id = p_app.id and day = p_today and is_valid_report(status));
end
$$;

-- Until no other app lacks testers, a full one does not count toward the quota. Towards the evening hardly any does: only
-- those are looked at that haven't been full today, and those that have lost a report since.
create or replace function others_lack_testers(p_app uuid, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = public as $$
declare
  today date := quota_day();
  people uuid[] := accounts_of(p_user);
begin
  return exists (
    select from apps a
    where a.status = 'active' and a.mode = 'pool' and coalesce(a.full_day, '-infinity') < today and a.id <> p_app
      and a.owner_id <> all (people) and lacks_tester(a, p_user, today)
  ) or exists (
    select from reports r join apps a on a.id = r.app_id
    where r.day = today and r.status in ('rejected', 'invalid') and a.status = 'active' and a.mode = 'pool' and a.id <> p_app
      and a.owner_id <> all (people) and lacks_tester(a, p_user, today));
end
$$;
