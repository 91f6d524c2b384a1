-- Sending a test report: who may, what it earns, and whether its pictures were sent before.

-- Testers' actions need a real phone of one's own and an app that takes testers; it is locked for them. Strikes lock
-- everything outside the member's group.
create or replace function require_tester(p_user uuid, p_app uuid) returns apps
language plpgsql security definer set search_path = public as $$
declare
  app apps;
  me profiles;
begin
  if not is_anonymous_session() then perform require_member(); end if;
  perform require_device_ok(p_user);
  select * into app from apps where id = p_app for no key update;
  select * into me from profiles where id = p_user;
  if app.id is null then
    perform refuse_sentence('Không tìm thấy app này.', 'This app no longer exists.');
  elsif me.id is null then
    perform refuse('forbidden');
  elsif app.status <> 'active' then
    perform refuse_sentence('App này đang không nhận tester.', 'This app is not accepting testers right now.');
  elsif is_strike_locked(me.id) and not (app.mode = 'group'
      and exists (select from apps where owner_id = p_user and group_id = app.group_id)) then
    perform refuse('strike_locked');
  end if;
  return app;
end
$$;

-- The first testers of the day get the owner's bonus, as long as the owner can pay it.
create or replace function pay_app_bonus(p_report uuid) returns int
language plpgsql security definer set search_path = public as $$
declare
  r reports;
  app apps;
begin
  select * into r from reports where id = p_report;
  select * into app from apps where id = r.app_id;
  if not app.bonus_active or r.app_bonus > 0
    or app.bonus_max_users <= (select count(*) from reports where app_id = app.id and day = r.day and app_bonus > 0)
    or app.bonus_points > (select points from profiles where id = app.owner_id)
  then return 0; end if;
  perform book_points(app.owner_id, -app.bonus_points, 'app_bonus_paid', 'reports', r.id::text, app.name);
  perform book_points(r.tester_id, app.bonus_points, 'app_bonus_reward', 'reports', r.id::text, app.name);
  update reports set app_bonus = app.bonus_points where id = p_report;
  return app.bonus_points;
end
$$;

create or replace function submit_report(p_app uuid, p_images jsonb, p_comment text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  app apps := require_tester(me, p_app);
  today date := quota_day();
  s app_settings;
  earned record;
  earlier reports;
  sent reports;
  words text := text_within(p_comment, 2000);
  is_self boolean := app.owner_id = me or is_same_phone(me, app.owner_id);
  is_guest boolean := is_anonymous_session();
begin
  perform lock_profiles(me, app.owner_id);
  select * into s from app_settings;
  if jsonb_typeof(p_images) is distinct from 'array'
      or jsonb_array_length(p_images) not between 1 and s.max_report_images then
    perform refuse_sentence(format('Mỗi báo cáo cần từ 1 đến %s ảnh.', s.max_report_images),
      format('A report needs 1 to %s screenshots.', s.max_report_images));
  end if;
  select * into earlier from reports where app_id = p_app and tester_id = me and day = today;
  if earlier.status <> 'rejected' then
    perform refuse_sentence('Hôm nay bạn đã nộp báo cáo cho app này rồi.', 'You already reported on this app today.');
  elsif exists (select from reports
      where tester_id = me and created_at > app_time() - make_interval(secs => s.report_min_interval_sec)) then
    perform refuse_sentence(format('Nộp quá nhanh: mỗi lần cách nhau ít nhất %s giây.', s.report_min_interval_sec),
      format('Too fast: wait at least %s seconds between two reports.', s.report_min_interval_sec));
  end if;

  select *, over_full and others_lack_testers(p_app, me) as quota_free into earned from next_report(p_app, me);
  if is_self or is_guest then
    earned.streak_day := 1;
    earned.points := 0;
    earned.over_full := false;
    earned.quota_free := false;
  end if;

  -- A rejected report of today starts again from the beginning, under the same id.
  delete from report_images where report_id = earlier.id;
  insert into reports as r (app_id, tester_id, day, streak_day, status, comment, over_full, quota_free, tester_device,
    review_deadline)
  select p_app, me, today, earned.streak_day,
    case when is_guest then 'guest' when is_self then 'self' else 'pending' end, words, earned.over_full, earned.quota_free, device_model,
    case when not is_self and not is_guest then app_time() + make_interval(hours => s.review_hours) end
  from profiles where id = me
  on conflict (app_id, tester_id, day) do update set
    (streak_day, status, comment, over_full, quota_free, tester_device, review_deadline, created_at) =
      (excluded.streak_day, excluded.status, excluded.comment, excluded.over_full, excluded.quota_free,
        excluded.tester_device, excluded.review_deadline, excluded.created_at),
    (points_awarded, feedback_points, points_taken, extra_images, max_similarity, council_open) = (0, 0, 0, 0, 0, false),
    (typing_stats, typing_flag, reject_reason, rejected_by, reviewed_at, council_case_id, council_verdict,
      council_closes_at) = (null, null, null, null, null, null, null, null)
  returning * into sent;

  sent.max_similarity := store_report_images(sent.id, p_images, sent.status = 'pending');
  if sent.status = 'pending' then
    if sent.max_similarity > 0 then sent.status := 'suspect'; end if;
    if cardinality(regexp_split_to_array(words, '\s+')) >= s.report_feedback_min_words then
      sent.feedback_points := s.report_feedback_points;
    end if;
    sent.points_awarded := earned.points + sent.feedback_points;
    perform book_points(me, earned.points, 'test_report', 'reports', sent.id::text, app.name);
    -- The application tells the two rows apart by this note.
    perform book_points(me, sent.feedback_points, 'test_report', 'reports', sent.id::text, 'Góp ý chi tiết');
  end if;
  update reports set status = sent.status, max_similarity = sent.max_similarity,
    feedback_points = sent.feedback_points, points_awarded = sent.points_awarded
  where id = sent.id;
  update apps set full_day = today where id = p_app and full_day is distinct from today and testers_needed() <= (
    select count(*) from reports r where r.app_id = p_app and r.day = today and is_valid_report(r.status));
  perform open_similarity_case(sent.id);

  if not is_self then
    perform confirm_download(p_app, me);
    if not is_guest then perform pay_app_bonus(sent.id); end if;
    perform notify_user(app.owner_id, 'report_feedback', format('Báo cáo mới cho %s', app.name),
      format('New report on %s', app.name), words, words, jsonb_build_object('route', '/apps/' || p_app || '/reports'));
  end if;
  return jsonb_build_object(
    'id', sent.id, 'status', sent.status, 'streak_day', sent.streak_day, 'points', sent.points_awarded,
    'suspect', sent.status = 'suspect', 'similarity', sent.max_similarity, 'resubmitted', earlier.id is not null,
    'self', is_self and not is_guest, 'guest', is_guest, 'feedback_bonus', sent.feedback_points,
    'over_full', sent.over_full, 'quota_free', sent.quota_free
  );
end
$$;

grant execute on function submit_report(uuid, jsonb, text) to authenticated;
