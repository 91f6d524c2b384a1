-- The lists of missions: a member's own, those that take testers, all for administrators.

create or replace function my_missions() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := caller();
begin
  perform settle_due();
  return (
    select coalesce(jsonb_agg(record order by m.status in ('finished', 'cancelled'), m.created_at desc), '[]')
    from mission_records(array(
      select id from (
        select id, finished_at, created_at from missions where owner_id = viewer
        union
        select m.id, m.finished_at, m.created_at from mission_members joined join missions m on m.id = joined.mission_id
        where joined.user_id = viewer
      ) mine left join mission_marks mark on mark.mission_id = mine.id and mark.user_id = viewer
      where mark.hidden is not true and (mark.kept or finished_at is null or finished_at > app_time() - interval '48 hours')
    ), viewer) join missions m on m.id = key
  );
end
$$;

-- These two come in pages: `p_after` is the last mission of the one before.
drop function if exists open_missions();
drop function if exists admin_missions();

create or replace function open_missions(p_after uuid default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := caller();
  last_opened timestamptz := coalesce((select opens_at from missions where id = p_after), 'infinity');
begin
  perform settle_due();
  if mission_reports_missing(viewer) > 0 then return '[]'; end if;
  return (
    select coalesce(jsonb_agg(record order by m.opens_at desc, m.id desc), '[]')
    from mission_records(array(
      select id from missions where status = 'open' and (opens_at, id) < (last_opened, p_after)
      order by opens_at desc, id desc limit 200), viewer) join missions m on m.id = key
  );
end
$$;

-- What has not ended comes first; of what has, the latest.
create or replace function admin_missions(p_after uuid default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := require_admin();
  last missions;
begin
  perform settle_due();
  select * into last from missions where id = p_after;
  return (
    select coalesce(jsonb_agg(record order by coalesce(m.finished_at, 'infinity') desc, m.created_at desc, m.id desc), '[]')
    from mission_records(array(
      select id from missions
      where (coalesce(finished_at, 'infinity'), created_at, id)
        < (coalesce(last.finished_at, 'infinity'), coalesce(last.created_at, 'infinity'), last.id)
      order by coalesce(finished_at, 'infinity') desc, created_at desc, id desc limit 100), viewer)
      join missions m on m.id = key
  );
end
$$;

grant execute on function my_missions(), open_missions(uuid), admin_missions(uuid) to authenticated;

-- The missions' part of the status record.
create or replace function status_missions(p_user uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'missions_open', open_missions(p_user, null),
    'missions_joined', (select count(*) from mission_members j join missions m on m.id = j.mission_id
      where j.user_id = p_user and m.status in ('open', 'paused')),
    'mission_pending_reviews', (select count(*) from missions m join mission_reports r on r.mission_id = m.id
      where m.owner_id = p_user and r.status = 'pending'),
    'mission_my_pending', (select count(*) from mission_reports where user_id = p_user and status = 'pending'))
$$;
