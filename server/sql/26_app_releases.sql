-- Announced versions: testers who update and show it in a report get points.

create or replace function announce_release(p_app uuid, p_version text, p_note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
  s app_settings;
  version text := btrim(p_version);
  note text := text_within(p_note, 500);
  next_at timestamptz;
  release uuid;
  last app_releases;
  reached int;
begin
  select * into s from app_settings;
  select * into last from app_releases where app_id = p_app order by released_at desc limit 1;
  next_at := last.released_at + make_interval(mins => s.release_cooldown_minutes);
  if is_just_done(last.released_at) and last.version_name = version then
    return jsonb_build_object('id', last.id, 'version_name', version, 'notified', last.told);
  end if;
  if app.status <> 'active' then
    perform refuse_sentence('Chỉ khai được khi app đang nhận tester.',
      'You can only announce while the app is accepting testers.');
  elsif coalesce(length(version), 0) not between 1 and 40 then
    perform refuse_sentence('Nhập tên phiên bản (tối đa 40 ký tự).', 'Enter the version name (at most 40 characters).');
  elsif exists (select from app_releases where app_id = p_app and lower(version_name) = lower(version)) then
    perform refuse_sentence('Phiên bản này đã khai rồi.', 'This version was already announced.');
  elsif next_at > app_time() then
    perform refuse_sentence('Bạn vừa khai một bản mới, chưa khai tiếp được.',
      'You announced a version a short time ago. Please wait before the next one.');
  end if;
  select count(*) filter (where notify_user(tester_id, 'release_announced', format('%s có bản mới %s', app.name, version),
    format('%s released %s', app.name, version), note, note, jsonb_build_object('route', '/apps/' || p_app)))
  into reached from app_installs where app_id = p_app and removed_at is null and tester_id <> app.owner_id;
  insert into app_releases (app_id, version_name, note, points, expires_at, told)
  values (p_app, version, note, s.release_confirm_points, app_time() + make_interval(days => s.release_confirm_days), reached)
  returning id into release;
  return jsonb_build_object('id', release, 'version_name', version, 'notified', reached);
end
$$;

create or replace function can_confirm_release(p_release app_releases, p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select coalesce(p_release.expires_at > app_time(), false)
    and not exists (select from release_confirms where release_id = p_release.id and tester_id = p_user)
    and exists (
      select from app_installs i join apps a on a.id = i.app_id join profiles p on p.id = i.tester_id
      where i.app_id = p_release.app_id and i.tester_id = p_user and i.removed_at is null
        and a.owner_id <> p_user and not p.is_anonymous and not is_same_phone(p_user, a.owner_id))
$$;

create or replace function confirm_release(p_release uuid, p_report uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  release app_releases;
begin
  perform from profiles where id = me for no key update;
  select * into release from app_releases r where r.id = p_release
    and not exists (select from app_releases newer where newer.app_id = r.app_id and newer.released_at > r.released_at);
  if exists (select from release_confirms where release_id = p_release and tester_id = me) then
    return jsonb_build_object('points', 0, 'already', true);
  elsif not can_confirm_release(release, me) or not exists (
      select from reports where id = p_report and tester_id = me and app_id = release.app_id and day = quota_day()
        and is_valid_report(status)) then
    perform refuse_sentence('Không xác nhận được bản này nữa.', 'This version can no longer be confirmed.');
  end if;
  insert into release_confirms (release_id, tester_id, report_id, points)
  values (p_release, me, p_report, release.points);
  perform book_points(me, release.points, 'release_confirm', 'reports', p_report::text, release.version_name);
  return jsonb_build_object('points', release.points, 'already', false);
end
$$;

grant execute on function announce_release(uuid, text, text), confirm_release(uuid, uuid) to authenticated;
