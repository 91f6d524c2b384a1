-- What testers say about an app: installed, not downloadable, a favourite.

-- Somebody has the app on the phone: blocks by others clear once two people could download it after them.
create or replace function confirm_download(p_app uuid, p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  insert into app_installs (app_id, tester_id) values (p_app, p_user)
  on conflict (app_id, tester_id) do update set installed_at = excluded.installed_at, removed_at = null
  where app_installs.removed_at is not null;
  delete from app_blocks b where b.app_id = p_app and (b.reporter_id = p_user or 2 <= (
    select count(distinct able.tester_id) from (
      select i.tester_id from app_installs i where i.app_id = p_app and i.installed_at > b.created_at
      union all
      select r.tester_id from reports r where r.app_id = p_app and r.created_at > b.created_at
    ) able join profiles p on p.id = able.tester_id
    where able.tester_id <> b.reporter_id and not p.is_anonymous
      and able.tester_id <> (select owner_id from apps where id = p_app)));
end
$$;

create or replace function mark_installed(p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  app apps := require_tester(me, p_app);
  proof record;
begin
  perform lock_profiles(me, app.owner_id);
  perform confirm_download(p_app, me);
  if app.owner_id <> me and not is_anonymous_session() and not is_same_phone(me, app.owner_id) then
    select * into proof from confirm_group_proof(app);
    return jsonb_build_object('proof_auto_approved', proof.approved, 'owner_award', proof.award);
  end if;
  return jsonb_build_object('proof_auto_approved', false, 'owner_award', null);
end
$$;

create or replace function unmark_installed(p_app uuid) returns void
language sql security definer set search_path = public as $$
  update app_installs set removed_at = app_time() where app_id = p_app and tester_id = caller() and removed_at is null
$$;

create or replace function report_block(p_app uuid, p_reason text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  app apps;
  threshold int := (select block_threshold from app_settings);
  reports_so_far int;
  is_new boolean;
  hides boolean;
  deducted boolean;
begin
  -- The same call again, whose answer got lost, may find the app hidden by its first report.
  perform from apps where id = p_app for no key update;
  is_new := not exists (select from app_blocks where app_id = p_app and reporter_id = me and is_just_done(created_at));
  if is_new then app := require_tester(me, p_app); else select * into app from apps where id = p_app; end if;
  if app.owner_id = me or is_same_phone(me, app.owner_id) then perform refuse('forbidden'); end if;
  insert into app_blocks (app_id, reporter_id, reason) values (p_app, me, text_within(p_reason, 300))
  on conflict do nothing;
  is_new := found;
  if is_new then
    perform unmark_installed(p_app);
    perform book_points(me, -1, 'test_report', 'apps', p_app::text, 'Báo không tải được · ' || app.name);
  end if;
  deducted := exists (select from point_ledger
    where user_id = me and reason = 'test_report' and ref_id = p_app::text and delta < 0 and is_just_done(created_at));
  select count(*) into reports_so_far from app_blocks where app_id = p_app;
  hides := reports_so_far >= threshold and app.mode = 'pool';
  if hides and app.status <> 'hidden' then
    update apps set status = 'hidden', hidden_at = app_time() where id = p_app;
    perform notify_user(app.owner_id, 'app_hidden', format('%s đang bị ẩn', app.name), format('%s is hidden', app.name),
      format('%s người báo không tải được.', reports_so_far),
      format('%s people reported they can’t download it.', reports_so_far),
      jsonb_build_object('route', format('/apps/%s/troubleshoot', p_app)));
  elsif is_new then
    perform notify_user(app.owner_id, 'block_report', format('Có người không tải được %s', app.name),
      format('Somebody can’t download %s', app.name), format('%s người đã báo. Bạn xem cách sửa nha.', reports_so_far),
      format('%s reported so far. See how to fix it.', reports_so_far), jsonb_build_object('route', format('/apps/%s/troubleshoot', p_app)));
  end if;
  return jsonb_build_object('block_count', reports_so_far, 'hidden', hides, 'deducted', deducted);
end
$$;

create or replace function withdraw_block(p_app uuid) returns void
language sql security definer set search_path = public as $$
  delete from app_blocks where app_id = p_app and reporter_id = require_member()
$$;

-- The owner's list of those who have the app installed; nobody else sees it.
create or replace function app_testers(p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := auth.uid();
  today date := quota_day();
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'tester_id', p.id, 'display_name', p.display_name, 'avatar_url', p.avatar_url, 'installed_at', i.installed_at,
      'reports_total', t.sent, 'pending_count', t.pending, 'tested_today', coalesce(t.last_day = today, false),
      'streak_day', coalesce(running_streak(p_app, l.day, l.streak_day, today), 0),
      'last_report_day', t.last_day, 'last_report_at', t.last_at) order by i.installed_at desc), '[]')
    from app_installs i
      join apps a on a.id = i.app_id
      join profiles p on p.id = i.tester_id
      cross join lateral (
        select count(*) as sent, count(*) filter (where status in ('pending', 'suspect')) as pending,
          max(day) as last_day, max(created_at) as last_at
        from reports r where r.app_id = p_app and r.tester_id = p.id) t
      left join lateral (
        select r.day, r.streak_day from reports r
        where r.app_id = p_app and r.tester_id = p.id and is_valid_report(r.status) order by r.day desc limit 1) l on true
    where i.app_id = p_app and i.removed_at is null and i.tester_id <> a.owner_id
      and (a.owner_id = viewer or is_admin(viewer))
  );
end
$$;

-- ---------------------------------------------------------------------------------------------- favourites

create or replace function my_favorites() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
begin
  return jsonb_build_object(
    'favorites', (
      select coalesce(jsonb_agg(jsonb_build_object('app_id', app_id, 'at', created_at) order by created_at desc), '[]')
      from app_favorites where user_id = me),
    'returned', (
      select coalesce(jsonb_agg(jsonb_build_object('owner_id', tester_id, 'owner_name', display_name, 'day', day,
        'my_app_name', name, 'my_app_id', app_id) order by created_at desc), '[]')
      from (
        select distinct on (r.tester_id) r.tester_id, p.display_name, r.day, a.name, r.app_id, r.created_at
        from apps a join reports r on r.app_id = a.id join profiles p on p.id = r.tester_id
        where a.owner_id = me and r.day >= quota_day() - 1 and is_valid_report(r.status)
        order by r.tester_id, r.created_at desc
      ) favors)
  );
end
$$;

create or replace function set_app_favorite(p_app uuid, p_on boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
begin
  if not p_on then
    delete from app_favorites where user_id = me and app_id = p_app;
    return;
  end if;
  -- The new row will need the app, which may be about to go: it comes before the member, as everywhere.
  perform from apps where id = p_app for key share;
  perform from profiles where id = me for no key update;
  if exists (select from apps where id = p_app and owner_id = me) then perform refuse('favorites_own_app'); end if;
  if (select count(*) from app_favorites where user_id = me) >= 200 then perform refuse('favorites_full'); end if;
  insert into app_favorites (user_id, app_id) select me, id from apps where id = p_app on conflict do nothing;
end
$$;

grant execute on function app_testers(uuid) to anon, authenticated;
grant execute on function mark_installed(uuid), unmark_installed(uuid), report_block(uuid, text), withdraw_block(uuid),
  my_favorites(), set_app_favorite(uuid, boolean) to authenticated;
