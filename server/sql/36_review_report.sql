-- What becomes of a report: the owner's review, the automatic acceptance, and the points that follow.
-- The council judges reports that turn 'suspect' or that their owner rejects, and decides with settle_report.

-- Takes back what a report earned, or gives it again when its rejection is overturned.
create or replace function take_report_points(p_report uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  r reports;
  app apps;
  confirm record;
  note text;
begin
  select * into r from reports where id = p_report;
  select * into app from apps where id = r.app_id;
  note := 'Thu lại điểm · ' || app.name;
  update reports set points_awarded = 0,
    points_taken = -book_points(r.tester_id, -r.points_awarded, 'test_report', 'reports', r.id::text, note)
  where id = r.id;

  -- An update confirmed with this report can be confirmed again with the next one.
  for confirm in
    delete from release_confirms c where c.report_id = r.id returning c.points
  loop
    perform book_points(r.tester_id, -confirm.points, 'release_confirm', 'reports', r.id::text, note);
  end loop;

  if r.app_bonus > 0 then
    perform book_points(app.owner_id,
      -book_points(r.tester_id, -r.app_bonus, 'app_bonus_reward', 'reports', r.id::text, app.name),
      'app_bonus_paid', 'reports', r.id::text, app.name);
    update reports set app_bonus = 0 where id = r.id;
  end if;

  -- Later days of the same run on this app count from after the gap.
  update reports later set streak_day = later.streak_day - r.streak_day
  where later.app_id = r.app_id and later.tester_id = r.tester_id and later.day > r.day
    and later.streak_day > r.streak_day and not exists (
      select from reports restart where restart.app_id = r.app_id and restart.tester_id = r.tester_id
        and restart.day > r.day and restart.day < later.day and restart.streak_day <= r.streak_day);
end
$$;

-- The report, locked to decide about it together with its app and both members.
create or replace function lock_report(p_report uuid) returns reports
language plpgsql security definer set search_path = public as $$
declare
  r reports;
begin
  select * into r from reports where id = p_report;
  perform from apps where id = r.app_id for key share;
  perform lock_profiles(r.tester_id, (select owner_id from apps where id = r.app_id));
  select * into r from reports where id = p_report for no key update;
  return r;
end
$$;

-- The same for the owner's answer, which also concerns the council's cases about the report. One whose time is over is
-- decided first: the answer came later.
create or replace function lock_report_to_review(p_report uuid) returns reports
language plpgsql security definer set search_path = public as $$
begin
  perform from apps where id = (select app_id from reports where id = p_report) for key share;
  perform from council_cases where subject_id = p_report order by id for no key update;
  perform close_case(c.id, c.closes_at, 'time') from council_cases c join reports r on r.council_case_id = c.id
  where r.id = p_report and c.is_open and c.closes_at <= app_time();
  return lock_report(p_report);
end
$$;

-- The one way a report's status is decided. p_status: accepted, rejected or invalid; p_by: owner, council, admin or
-- auto; p_at: when that was due. Answers what review_report answers.
drop function if exists settle_report(uuid, text, text, text);
create or replace function settle_report(
  p_report uuid, p_status text, p_by text, p_reason text default null, p_at timestamptz default app_time()
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  r reports := lock_report(p_report);
  app apps;
  decided text := p_status;
  award text;
  bonus int := 0;
begin
  select * into app from apps where id = r.app_id;
  -- The council sends a report back on its own day only, so that the tester can test again; later the owner decides.
  if p_by = 'council' and decided <> 'accepted' then
    decided := case when r.day = quota_day(p_at) then 'rejected' else r.status end;
  end if;
  if r.id is null or r.status = decided or r.status in ('self', 'guest') then
    return jsonb_build_object('status', r.status, 'changed', false, 'tester_award', null, 'owner_bonus', 0);
  end if;

  if decided = 'accepted' then
    if r.status in ('rejected', 'invalid') then
      update reports set points_taken = 0, points_awarded =
        book_points(r.tester_id, r.points_taken, 'test_report', 'reports', r.id::text, 'Trả lại điểm · ' || app.name)
      where id = r.id;
    end if;
    award := award_onboarding(r.tester_id, 'report');
    if p_by = 'owner' and r.day = quota_day() then
      bonus := book_points(app.owner_id, (select review_bonus_points from app_settings), 'review_bonus', 'reports',
        r.id::text, app.name);
    end if;
  elsif is_valid_report(r.status) then
    perform take_report_points(r.id);
  end if;

  update reports set status = decided, reviewed_at = p_at, owner_bonus = r.owner_bonus + bonus,
    reject_reason = case when decided <> 'accepted' then p_reason end,
    rejected_by = case when decided <> 'accepted' then p_by end
  where id = r.id;
  if decided <> 'accepted' then
    perform notify_user(r.tester_id, 'report_rejected', format('Báo cáo cho %s bị từ chối', app.name),
      format('Your report on %s was rejected', app.name), p_reason, p_reason, '{"route": "/reports/mine"}');
  end if;
  if decided = 'rejected' and p_by = 'owner' then perform open_rejection_case(r.id); end if;
  return jsonb_build_object('status', decided, 'changed', true, 'tester_award', award, 'owner_bonus', bonus);
end
$$;

create or replace function review_report(p_report uuid, p_accept boolean, p_reason text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  reason text := nullif(btrim(p_reason), '');
  r reports := lock_report_to_review(p_report);
begin
  if p_accept is null or not exists (select from apps where id = r.app_id and owner_id = me) then
    perform refuse('forbidden');
  end if;
  perform require_device_ok(me);
  perform require_quota(me, 'review');
  if r.status not in ('pending', 'suspect') then
    return jsonb_build_object('status', r.status, 'changed', false, 'tester_award', null, 'owner_bonus', 0);
  elsif not p_accept and r.review_deadline <= app_time() then
    perform refuse_sentence('Đã quá hạn duyệt nên không từ chối được nữa.',
      'The review time is over, so this report can no longer be rejected.');
  elsif not p_accept and coalesce(length(reason), 0) not between 3 and 300 then
    perform refuse_sentence('Lý do từ chối cần từ 3 đến 300 ký tự.',
      'A rejection needs a reason of 3 to 300 characters.');
  end if;
  return settle_report(r.id, case when p_accept then 'accepted' else 'rejected' end, 'owner', reason);
end
$$;

-- Reports that nobody reviewed in time are accepted, those before the council after its verdict.
create or replace function settle_reports() returns void
language plpgsql security definer set search_path = public as $$
declare
  late uuid;
begin
  foreach late in array array(
    select r.id from reports r join apps a on a.id = r.app_id
      join profiles tester on tester.id = r.tester_id join profiles owner on owner.id = a.owner_id
    where r.status in ('pending', 'suspect') and r.review_deadline <= app_time() and not r.council_open
    order by r.review_deadline limit 200
    for no key update of r, tester, owner skip locked for key share of a skip locked
  ) loop
    perform settle_report(late, 'accepted', 'auto');
  end loop;
end
$$;

create or replace function reply_report(p_report uuid, p_message text) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  r reports;
begin
  select r2.* into r from reports r2 join apps a on a.id = r2.app_id where r2.id = p_report and a.owner_id = me;
  if r.id is null then perform refuse('forbidden'); end if;
  perform send_reply(me, r.tester_id, r.id, p_message, 'report_reply', '/reports/mine');
end
$$;

create or replace function gift_points(p_report uuid, p_amount int, p_note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  r reports;
begin
  select r2.* into r from reports r2 join apps a on a.id = r2.app_id
  where r2.id = p_report and a.owner_id = me and is_valid_report(r2.status);
  if r.id is null then perform refuse('forbidden'); end if;
  return send_gift(me, r.tester_id, r.id, p_amount, p_note, '/reports/mine');
end
$$;

grant execute on function review_report(uuid, boolean, text), reply_report(uuid, text), gift_points(uuid, int, text)
  to authenticated;
