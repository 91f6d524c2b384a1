-- How a mission goes on after a pause, and how it ends: by its owner, by an administrator, or with its app.

create or replace function resume_mission(p_mission uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  m missions := lock_mission(p_mission, me);
  block text := mission_resume_block(m);
begin
  if m.owner_id <> me then perform refuse('forbidden'); end if;
  if m.status = 'paused' then
    if block is not null then perform refuse(block); end if;
    perform resume_mission_now(m.id);
  elsif m.status <> 'open' then
    perform refuse_sentence('Nhiệm vụ đã kết thúc.', 'The mission is over.');
  end if;
  return mission_record(m.id, me);
end
$$;

-- Only as long as nobody has joined. The fee comes back only for a mission that nobody has seen.
create or replace function cancel_mission(p_mission uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  m missions := lock_mission(p_mission, me);
  locked int := m.reward * m.max_participants;
begin
  if m.owner_id <> me then perform refuse('forbidden'); end if;
  if m.status = 'cancelled' then return; end if;
  if m.status = 'finished' or m.places_gone > 0 or exists (select from mission_members where mission_id = m.id) then
    perform refuse_sentence('Chỉ hủy được khi chưa ai tham gia.', 'Only possible while nobody has joined.');
  end if;
  update missions set status = 'cancelled', finished_at = app_time(), refunded = locked, next_step = null where id = m.id;
  perform book_points(me, locked, 'mission_refund', 'missions', m.id::text, m.title);
  if m.status = 'scheduled' then perform book_points(me, m.fee, 'mission_refund', 'missions', m.id::text, m.title);
  elsif m.status = 'pending_approval' then perform return_gems(me, gem_fee) from paid_missions where mission_id = m.id;
  end if;
  if m.currency = 'vnd' then perform settle_escrow(m.id); end if;
end
$$;

create or replace function admin_end_mission(p_mission uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions;
begin
  perform require_admin();
  select * into m from missions where id = p_mission for no key update;
  m := lock_mission(p_mission, variadic people_of_mission(m));
  if m.status in ('finished', 'cancelled') then return; end if;
  perform finish_mission(m.id, app_time(), false);
  perform schedule_mission(m.id);
end
$$;

-- ---------------------------------------------------------------------------------------------- the own list

-- Ended missions leave a member's list after two days, or when the member wants it; kept ones stay.
create or replace function mark_mission(p_mission uuid, p_kept boolean, p_hidden boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
begin
  if not exists (
    select from missions m where id = p_mission and status in ('finished', 'cancelled')
      and (owner_id = me or exists (select from mission_members where mission_id = m.id and user_id = me))
  ) then perform refuse('forbidden'); end if;
  insert into mission_marks values (p_mission, me, p_kept, p_hidden)
  on conflict (mission_id, user_id) do update set (kept, hidden) = (excluded.kept, excluded.hidden);
end
$$;

create or replace function set_mission_keep(p_mission uuid, p_on boolean) returns void
language sql security definer set search_path = public as $$ select mark_mission(p_mission, coalesce(p_on, false), false) $$;

create or replace function hide_mission(p_mission uuid) returns void
language sql security definer set search_path = public as $$ select mark_mission(p_mission, false, true) $$;

grant execute on function resume_mission(uuid), cancel_mission(uuid), admin_end_mission(uuid), set_mission_keep(uuid, boolean),
  hide_mission(uuid) to authenticated;

-- ---------------------------------------------------------------------------------------------- leaving apps

-- Missions leave with their apps. What testers still have in them comes back first, and work that waits for a verdict is
-- paid.
create or replace function pay_out_missions(p_apps uuid[]) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions;
  people uuid[];
begin
  perform from missions where app_id = any (p_apps) order by id for no key update;
  people := array(select unnest(people_of_mission(missions)) from missions where app_id = any (p_apps));
  perform lock_profiles(variadic people);
  for m in select * from missions where app_id = any (p_apps) order by id loop
    perform return_mission_deposit(m.id, user_id) from mission_members
    where mission_id = m.id and (m.status in ('open', 'paused') or exists (
      select from mission_reports r where r.mission_id = m.id and r.user_id = mission_members.user_id and open_until is not null));
    if m.kind <> 'ab' or m.winner is not null then
      perform accept_mission_report(id, app_time()) from mission_reports
      where mission_id = m.id and open_until is not null and (status = 'pending' or disputed_at is not null and verdict is null);
    end if;
    update missions set status = 'finished', next_step = null where id = m.id and status <> 'cancelled';
    update mission_reports set open_until = null where mission_id = m.id;
    perform refund_mission(m.id);
    delete from feedback_replies where subject_id in (select id from mission_reports where mission_id = m.id);
  end loop;
end
$$;

-- Before an account goes, with its work. What nobody had decided can't earn anything any more: its reward goes back with
-- the mission's next step. A place that was paid stays taken, or its owner would pay for it again.
create or replace function leave_missions(p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  left_behind uuid[] := array(
    select m.id from mission_reports r join missions m on m.id = r.mission_id
    where r.user_id = p_user and (open_until is not null or r.status = 'accepted' and m.status in ('open', 'paused')));
begin
  perform from missions where id = any (left_behind) order by id for no key update;
  update missions m set next_step = app_time(), places_gone = places_gone + (kind <> 'ab' and exists (
    select from mission_reports r where r.mission_id = m.id and r.user_id = p_user and r.status = 'accepted'))::int
  where id = any (left_behind);
end
$$;
