-- The owner's answers to submissions: reviews, replies and gifts; and what a rejected tester can do.

-- Locks a submission's mission and both members, and answers the submission as it is now.
create or replace function lock_mission_report(p_report uuid) returns mission_reports
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
begin
  select * into r from mission_reports where id = p_report;
  if r.id is null then perform refuse('forbidden'); end if;
  perform lock_mission(r.mission_id, r.user_id);
  select * into r from mission_reports where id = p_report;
  return r;
end
$$;

create or replace function review_mission_report(p_id uuid, p_accept boolean, p_reason text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  r mission_reports := lock_mission_report(p_id);
  m missions;
  reason text := text_within(p_reason, 500);
begin
  select * into m from missions where id = r.mission_id and owner_id = me;
  if m.id is null or p_accept is null then perform refuse('forbidden'); end if;
  perform require_device_ok(me);
  if not p_accept then perform require_quota(me, 'review'); end if;
  if r.status = (case when p_accept then 'accepted' else 'rejected' end) then return; end if;
  if r.status <> 'pending' then
    perform refuse_sentence('Bài này đã được xử lý rồi.', 'This submission has already been decided.');
  elsif not p_accept and reason is null then
    perform refuse_sentence('Hãy ghi rõ lý do.', 'Please give a reason.');
  elsif p_accept then
    perform accept_mission_report(r.id, app_time());
  else
    -- The reward stays there for as long as the tester can dispute it.
    update mission_reports set status = 'rejected', review_reason = reason, reviewed_at = app_time(),
      open_until = app_time() + make_interval(hours => mission_review_hours)
    from app_settings where mission_reports.id = r.id;
    perform tell_about_mission(r.user_id, m, 'mission_rejected', 'Bài của bạn bị từ chối', 'Your submission was rejected',
      reason, reason);
  end if;
  perform refund_mission(m.id);
  perform schedule_mission(m.id);
end
$$;

-- Takes a rejection to the council, once.
create or replace function dispute_mission_report(p_id uuid, p_reason text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  r mission_reports := lock_mission_report(p_id);
  reason text := text_within(p_reason, 500);
begin
  if r.user_id <> me then perform refuse('forbidden'); end if;
  if r.disputed_at is null then
    perform require_device_ok(me);
    if r.status <> 'rejected' or r.open_until is null then
      perform refuse_sentence('Bài này không kiện được nữa.', 'This submission can no longer be disputed.');
    elsif reason is null then
      perform refuse_sentence('Hãy ghi rõ lý do.', 'Please give a reason.');
    end if;
    -- The reward stays there until the council has decided.
    update mission_reports set disputed_at = app_time(), dispute_reason = reason, open_until = 'infinity' where id = r.id;
    update mission_reports set case_id = open_mission_case(id) where id = r.id returning case_id into r.case_id;
    perform schedule_mission(r.mission_id);
  end if;
  return jsonb_build_object('case_id', r.case_id);
end
$$;

create or replace function reply_mission_report(p_id uuid, p_message text) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  r mission_reports;
begin
  select work.* into r from mission_reports work join missions m on m.id = work.mission_id where work.id = p_id and m.owner_id = me;
  if r.id is null then perform refuse('forbidden'); end if;
  perform send_reply(me, r.user_id, r.id, p_message, 'mission_reply', '/missions/' || r.mission_id);
end
$$;

create or replace function gift_mission_points(p_id uuid, p_amount int, p_note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  r mission_reports;
begin
  select work.* into r from mission_reports work join missions m on m.id = work.mission_id
  where work.id = p_id and m.owner_id = me and work.status <> 'rejected';
  if r.id is null then perform refuse('forbidden'); end if;
  return send_gift(me, r.user_id, r.id, p_amount, p_note, '/missions/' || r.mission_id);
end
$$;

grant execute on function review_mission_report(uuid, boolean, text), dispute_mission_report(uuid, text),
  reply_mission_report(uuid, text), gift_mission_points(uuid, int, text) to authenticated;
