-- The lists of apps: to test, live in production, left by their owners. Those of locked accounts are in none of the
-- day's lists, and no quota counts them.

-- The apps to test: those of the pool, those of the viewer's group and the viewer's own. Done ones and those with
-- enough testers come last; otherwise the owner with more points comes first.
create or replace function today_list(p_viewer uuid) returns setof jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  shown uuid[] := array(
    select a.id from apps a
    where a.status = 'active' and a.owner_id not in (select id from profiles p where is_locked(p))
      and (a.mode = 'pool' or a.owner_id = p_viewer
        or exists (select from apps mine where mine.owner_id = p_viewer and mine.group_id = a.group_id))
  );
begin
  return query
  select record from app_records(shown, p_viewer)
  order by record ? 'tested_today' or record ? 'blocked_by_me', record ? 'full_today' and not record ? 'my_streak',
    coalesce((record ->> 'owner_points')::int, 0) desc, record ->> 'created_at', key;
end
$$;

-- Apps that went live stay listed while their owners take no testers, except for owners who no longer come.
create or replace function production_list(p_viewer uuid) returns setof jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  shown uuid[] := array(
    select id from apps
    where production_at is not null and status <> 'hidden' and paused_reason is distinct from 'inactive'
      and owner_id not in (select id from profiles p where is_locked(p))
  );
begin
  return query select record from app_records(shown, p_viewer) order by record ->> 'production_at' desc, key;
end
$$;

-- Apps paused because their owners stopped coming, for the testers to remove from their phones.
create or replace function cleanup_list(p_viewer uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  s app_settings;
begin
  select * into s from app_settings;
  return jsonb_build_object(
    'delete_days', s.inactive_delete_days,
    'pause_hours', s.inactive_pause_hours,
    'is_admin', is_admin(p_viewer),
    'items', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', a.id, 'name', a.name, 'package_name', a.package_name, 'icon_url', a.icon_url,
        'owner_id', a.owner_id, 'owner_name', o.display_name, 'owner_avatar', o.avatar_url,
        'production_at', a.production_at, 'paused_at', a.paused_at,
        'days_paused', floor(extract(epoch from app_time() - a.paused_at) / 86400)::int,
        'installed_by_me', exists (
          select from app_installs i where i.app_id = a.id and i.tester_id = p_viewer and i.removed_at is null),
        'is_owner', a.owner_id = p_viewer,
        'can_reopen', a.owner_id = p_viewer and can_reopen_app(a),
        'owner_last_seen_at', o.last_seen_at,
        'last_report_at', (select max(r.created_at) from reports r where r.app_id = a.id),
        'pause_count', a.pause_count,
        'active_missions', open_missions(a.owner_id, a.id),
        'install_count', (
          select count(*) from app_installs i
          where i.app_id = a.id and i.removed_at is null and i.tester_id <> a.owner_id)
      ) order by a.paused_at desc), '[]')
      from apps a join profiles o on o.id = a.owner_id
      where a.status = 'draft' and a.paused_reason = 'inactive'
    )
  );
end
$$;

-- ---------------------------------------------------------------------------------------------- procedures

create or replace function today_bundle_lite(p_have text[]) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := auth.uid();
  known text[] := '{name,package_name,icon_url,play_url,optin_url,description,mode,group_id,owner_id,owner_name,'
    'owner_avatar,created_at,production_at}';
begin
  perform settle_due();
  return jsonb_build_object(
    'today_apps', (
      select coalesce(jsonb_agg(case when app ->> 'h' in (select unnest(p_have)) then app - known else app end), '[]')
      from today_list(viewer) app),
    'production_apps', (
      select coalesce(jsonb_agg(case when app ->> 'h' in (select unnest(p_have)) then app - known else app end), '[]')
      from production_list(viewer) app),
    'progress', case when viewer is not null then quota_status(viewer) end,
    'cleanup', case when viewer is not null and not is_anonymous_session() then cleanup_list(viewer) end
  );
end
$$;

create or replace function today_bundle() returns jsonb
language sql security definer set search_path = public as $$ select today_bundle_lite('{}') $$;

create or replace function today_apps() returns jsonb
language sql security definer set search_path = public as $$
  select coalesce(jsonb_agg(app), '[]') from today_list(auth.uid()) app
$$;

create or replace function production_apps() returns jsonb
language sql security definer set search_path = public as $$
  select coalesce(jsonb_agg(app), '[]') from production_list(auth.uid()) app
$$;

create or replace function my_today_progress() returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  return quota_status(caller());
end
$$;

create or replace function cleanup_apps() returns jsonb
language sql security definer set search_path = public as $$ select cleanup_list(require_member()) $$;

create or replace function my_apps() returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform settle_due();
  return (select coalesce(jsonb_agg(app_page_record(id, owner_id) order by created_at, id), '[]')
    from apps where owner_id = caller());
end
$$;

create or replace function app_detail(p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform settle_due();
  return app_page_record(p_app, auth.uid());
end
$$;

grant execute on function today_bundle_lite(text[]), today_bundle(), today_apps(), production_apps(), app_detail(uuid)
  to anon, authenticated;
grant execute on function my_today_progress(), cleanup_apps(), my_apps() to authenticated;
