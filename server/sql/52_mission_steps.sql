-- What time does to missions. Everything happens in its order and counts from its own moment, also when nobody called
-- for days: opened, accepted, missed, paused, counted, ended.

-- The owner is away from then on. Whoever has nothing to test can't be.
create or replace function mission_owner_idle_at(p_mission missions) returns timestamptz
language sql stable security definer set search_path = public as $$
  select greatest(p_mission.opens_at, p_mission.resumed_at, (
    select max(created_at) from reports where tester_id = any (accounts_of(p_mission.owner_id)) and is_valid_report(status)
  )) + make_interval(hours => inactive_pause_hours)
  from app_settings
  where inactive_pause_hours > 0 and exists (select from apps where status = 'active' and owner_id <> p_mission.owner_id)
$$;

-- A mission ends early when all places are taken and nobody has anything left to do in it.
create or replace function mission_end_at(p_mission missions) returns timestamptz
language sql stable security definer set search_path = public as $$
  select case when bool_or(failed_at is null and not is_done) or count(*) + p_mission.places_gone < p_mission.max_participants
    then p_mission.ends_at else '-infinity' end
  from mission_members, lateral (
    select exists (select from mission_reports r where r.mission_id = mission_members.mission_id
      and r.user_id = mission_members.user_id
      and (r.status = 'accepted' or r.status = 'rejected' and p_mission.kind = 'streak')) as is_done) work
  where mission_id = p_mission.id
$$;

create or replace function next_mission_step(p_mission missions, out at timestamptz, out step text, out subject uuid)
language sql stable security definer set search_path = public as $$
  select steps.at, steps.step, steps.subject
  from (
    select p_mission.opens_at as at, 1 as place, 'open' as step, null::uuid as subject where p_mission.status = 'scheduled'
    union all
    select open_until, 2, 'decide', id from mission_reports where mission_id = p_mission.id and open_until is not null
    union all
    select day_start(next_day + 1), 3, 'miss', user_id from mission_members
    where mission_id = p_mission.id and next_day is not null and p_mission.status = 'open'
    union all
    select mission_owner_idle_at(p_mission), 4, 'pause', null where p_mission.status = 'open'
    union all
    select mission_end_at(p_mission), 5, 'end', null where p_mission.status = 'open'
    union all
    select p_mission.paused_at + make_interval(days => mission_paused_max_days), 5, 'give up', null from app_settings
    where p_mission.status = 'paused'
  ) steps
  where steps.at is not null
  order by steps.at, steps.place limit 1
$$;

-- To be called after every change of a mission. What is due already is done with the next call that looks at deadlines.
-- p_since: when the change took effect, if that was earlier; what follows from it at once dates from then.
drop function if exists schedule_mission(uuid);
create or replace function schedule_mission(p_mission uuid, p_since timestamptz default '-infinity') returns void
language sql security definer set search_path = public as $$
  update missions m set next_step = (select greatest(at, p_since) from next_mission_step(m) where at is not null)
  where id = p_mission
$$;

-- Does everything that was due in one mission at a moment; all its people must be locked.
drop function if exists advance_mission(uuid);
create or replace function advance_mission(p_mission uuid, p_until timestamptz default app_time()) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions;
  due record;
  at timestamptz := '-infinity';
begin
  loop
    select * into m from missions where id = p_mission;
    select * into due from next_mission_step(m);
    exit when due.at is null or due.at > p_until;
    -- What follows from a step happens at the same moment; what a member has just brought about, now.
    at := greatest(at, due.at);
    if at = '-infinity' then at := coalesce(nullif(m.next_step, '-infinity'), p_until); end if;
    case due.step
      when 'open' then perform publish_mission(m, at);
      when 'decide' then perform decide_mission_report(due.subject, at);
      when 'miss' then
        update mission_members set failed_at = at, next_day = null where mission_id = m.id and user_id = due.subject;
        perform tell_about_mission(due.subject, m, 'mission_failed', 'Đứt chuỗi', 'Streak broken',
          'Bỏ lỡ 1 ngày nên cọc đã mất.', 'You missed a day, so the deposit is lost.');
      when 'pause' then perform pause_mission(m.id, at);
      when 'end' then perform finish_mission(m.id, at, true);
      when 'give up' then perform finish_mission(m.id, at, false);
    end case;
  end loop;
  perform refund_mission(p_mission); -- a tester may have left with work that nobody had decided
  perform schedule_mission(p_mission);
end
$$;

-- "20 points", or "15.000 đ".
create or replace function mission_reward_text(p_mission missions, p_points text) returns text
language plpgsql stable security definer set search_path = public as $$
begin
  if p_mission.currency = 'points' then return p_mission.reward || ' ' || p_points; end if;
  return vnd_text((select per_tester from paid_missions where mission_id = p_mission.id));
end
$$;

create or replace function publish_mission(p_mission missions, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  closes timestamptz := p_at + make_interval(days => p_mission.days);
begin
  -- Whoever joins a run of days last can still finish it.
  update missions set status = 'open', opens_at = p_at, join_until = closes, ends_at =
    case when kind = 'streak' then day_start(day_at(closes) + streak_days + 1) else closes end
  where id = p_mission.id;
  perform notify_members('mission_open', 'Nhiệm vụ đặc biệt mới: ' || p_mission.title, 'New special mission: ' || p_mission.title,
    format('Thưởng %s.', mission_reward_text(p_mission, 'điểm')), format('It pays %s.', mission_reward_text(p_mission, 'points')),
    jsonb_build_object('route', '/missions/' || p_mission.id), array[p_mission.owner_id], p_testers_only => true);
end
$$;

-- The time for a submission is over: for the owner to review it, to dispute that, or to appeal.
create or replace function decide_mission_report(p_report uuid, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
begin
  select * into r from mission_reports where id = p_report;
  if r.status = 'pending' then
    perform accept_mission_report(r.id, p_at, true);
  else
    update mission_reports set open_until = null where id = r.id;
  end if;
  perform refund_mission(r.mission_id);
end
$$;

create or replace function finish_mission(p_mission uuid, p_at timestamptz, p_counted boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions;
begin
  update missions set status = 'finished', finished_at = p_at, paused_at = null where id = p_mission;
  update mission_members set next_day = null where mission_id = p_mission;
  if p_counted then
    update missions set (votes_a, votes_b) = (
      select count(*) filter (where choice = 'a'), count(*) filter (where choice = 'b')
      from mission_reports where mission_id = p_mission and status in ('pending', 'accepted'))
    where id = p_mission and kind = 'ab';
    update missions set winner = case sign(votes_a - votes_b) when 1 then 'a' when -1 then 'b' else 'draw' end
    where id = p_mission and votes_a + votes_b > 0;
    if found then
      perform pay_vote(id) from mission_reports where mission_id = p_mission and status = 'accepted' order by created_at;
    end if;
  else
    -- Ended before its time: nobody loses anything by it, and votes have no result.
    perform return_mission_deposit(p_mission, user_id) from mission_members where mission_id = p_mission;
    update mission_reports r set status = 'logged', open_until = null from missions
    where missions.id = p_mission and kind = 'ab' and mission_id = p_mission and r.status in ('pending', 'accepted');
  end if;
  perform refund_mission(p_mission);

  select * into m from missions where id = p_mission;
  perform tell_about_mission(person, m, 'mission_end', 'Nhiệm vụ đã kết thúc', 'The mission has ended',
    case when m.winner = 'draw' then 'Kết quả bình chọn: Hòa' when m.winner <> '' then
      format('Kết quả bình chọn: Phương án %s thắng', upper(m.winner)) end,
    case when m.winner = 'draw' then 'Vote result: Tie' when m.winner <> '' then
      format('Vote result: Option %s wins', upper(m.winner)) end)
  from (select m.owner_id as person union all select user_id from mission_members where mission_id = m.id) people;
end
$$;

-- ---------------------------------------------------------------------------------------------- pauses

create or replace function pause_mission(p_mission uuid, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions;
begin
  update missions set status = 'paused', paused_at = p_at where id = p_mission and status = 'open' returning * into m;
  perform tell_about_mission(m.owner_id, m, 'mission_paused', 'Nhiệm vụ tạm dừng', 'Mission paused',
    'Nộp 1 báo cáo cho app người khác rồi chạy lại nha.', 'Submit 1 report for someone else’s app, then resume it.')
  where m.id is not null;
end
$$;

-- Everybody gets the time that was lost. A run of days goes on with the next one, as if the paused ones didn't exist:
-- its end moves by each day of which a part was lost, or whoever joins last couldn't finish it.
create or replace function resume_mission_now(p_mission uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions;
  lost interval;
begin
  select * into m from missions where id = p_mission;
  lost := app_time() - m.paused_at;
  update missions set status = 'open', paused_at = null, resumed_at = app_time(), join_until = join_until + lost,
    ends_at = ends_at + case when kind = 'streak' then make_interval(days => day_at(app_time()) - day_at(m.paused_at) + 1) else lost end
  where id = m.id;
  update mission_members set next_day = greatest(next_day, day_at(app_time()) + 1) where mission_id = m.id and next_day is not null;
  perform schedule_mission(m.id);
end
$$;

-- An app that pauses because its owner stays away takes its missions along, and brings them back when it reopens.
create or replace function follow_app_pause() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  if new.status = 'active' and old.paused_reason = 'inactive' then
    perform resume_mission_now(id) from missions where app_id = new.id and status = 'paused';
  elsif new.status = 'draft' and new.paused_reason = 'inactive' then
    perform pause_mission(id, app_time()), schedule_mission(id) from missions where app_id = new.id and status = 'open';
  end if;
  return null;
end
$$;
drop trigger if exists follow_app_pause on apps;
create trigger follow_app_pause after update of status on apps
  for each row when (old.status <> new.status) execute function follow_app_pause();

-- ---------------------------------------------------------------------------------------------- locks

create or replace function people_of_mission(p_mission missions) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array(select user_id from mission_members where mission_id = p_mission.id) || p_mission.owner_id
$$;

-- The mission as it was at a moment, locked with its owner and the given people: what was due by then is done, the rest
-- waits. Verdicts that were due earlier come first, for what the mission does next may depend on them.
create or replace function lock_mission_at(p_mission uuid, p_at timestamptz, variadic p_users uuid[]) returns missions
language plpgsql security definer set search_path = public as $$
declare
  m missions;
  people uuid[];
  is_due boolean;
begin
  select * into m from missions where id = p_mission for no key update;
  if m.id is null then
    perform refuse_sentence('Không tìm thấy nhiệm vụ này.', 'This mission no longer exists.');
  end if;
  is_due := m.next_step <= p_at;
  people := p_users || m.owner_id;
  if is_due then
    perform from council_cases where id in (select id from late_disputes(m.id, p_at)) order by id for no key update;
    people := people || people_of_mission(m) || array(select unnest(people_of_case(c)) from late_disputes(m.id, p_at) c);
  end if;
  perform lock_profiles(variadic people);
  if is_due then
    perform close_case(id, closes_at, 'time') from late_disputes(m.id, p_at);
    perform advance_mission(m.id, p_at);
    select * into m from missions where id = p_mission;
  end if;
  return m;
end
$$;

create or replace function lock_mission(p_mission uuid, variadic p_users uuid[]) returns missions
language sql security definer set search_path = public as $$ select * from lock_mission_at(p_mission, app_time(), variadic p_users) $$;

-- Comes after the lock of apps that may reopen, and before that of members: their paused missions go on with them.
create or replace function lock_paused_missions(p_apps uuid[]) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform from missions where app_id = any (p_apps) and status = 'paused' order by id for no key update;
end
$$;

create or replace function try_lock_open_missions(p_owner uuid) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  return (select count(*) from missions where owner_id = p_owner and status = 'open') = (
    select count(*) from (select from missions where owner_id = p_owner and status = 'open' for no key update skip locked) free);
end
$$;

create or replace function settle_missions() returns void
language plpgsql security definer set search_path = public as $$
declare
  due uuid;
  people uuid[];
  free int;
begin
  foreach due in array array(
    select id from missions where next_step <= app_time() order by next_step limit 200 for no key update skip locked
  ) loop
    -- The council was busy with a verdict that comes first.
    continue when exists (select from late_disputes(due, app_time()));
    select people_of_mission(m) into people from missions m where id = due;
    -- Whoever is busy elsewhere may be waiting for a mission himself. It has its turn next time.
    select count(*) into free from (
      select from profiles where id = any (people) for no key update skip locked) locked;
    continue when free < cardinality(people);
    begin
      perform advance_mission(due);
    exception when others then
      raise warning 'mission % could not go on: %', due, sqlerrm;
    end;
  end loop;
end
$$;
