-- What owners do with their apps: register, edit, mark as live.

-- The app, locked for the change, when the caller owns it.
create or replace function require_owned_app(p_app uuid) returns apps
language plpgsql security definer set search_path = public as $$
declare
  app apps;
begin
  select * into app from apps where id = p_app and owner_id = require_member() for no key update;
  if app.id is null then perform refuse('forbidden'); end if;
  return app;
end
$$;

create or replace function upsert_app(
  p_package text, p_id uuid default null, p_name text default null, p_description text default null,
  p_icon_url text default null, p_play_url text default null, p_optin_url text default null,
  p_icon_source text default 'user'
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  app apps;
  package text := btrim(p_package);
  play_link text := app_link(p_play_url, true);
  optin_link text := app_link(p_optin_url, true);
  icon_link text := nullif(btrim(p_icon_url), '');
  label text := text_within(p_name, 60);
  notes text := text_within(p_description, 5000);
begin
  perform require_device_ok(me);
  -- Of two who register one package at the same moment, the second has to see the first one's.
  perform pg_advisory_xact_lock(7102, hashtext(lower(package)));
  if p_id is null then
    select id into p_id from apps where lower(package_name) = lower(package) and owner_id = me and is_just_done(created_at);
  end if;
  if not exists (select from apps where id = p_id and icon_url = icon_link) then perform app_link(icon_link); end if;
  if package is null or package !~ '^[A-Za-z][A-Za-z0-9_]*(\.[A-Za-z][A-Za-z0-9_]*)+$' or length(package) > 200 then
    perform refuse_sentence('Package không hợp lệ (vd: com.congty.tenapp)',
      'Invalid package (e.g. com.company.appname)');
  elsif exists (select from apps where lower(package_name) = lower(package) and id is distinct from p_id) then
    perform refuse_sentence('App có package này đã được đăng rồi.', 'An app with this package is already listed.');
  end if;

  if p_id is null then
    perform from profiles where id = me for no key update;
    if is_strike_locked(me) then perform refuse('strike_locked'); end if;
    if exists (select from apps where owner_id = me) then perform require_quota(me, 'new_app'); end if;
    if (select perk_free_apps from app_settings) <= (select count(*) from apps where owner_id = me) then
      perform require_perk_slot(me);
    end if;
    insert into apps (owner_id, package_name) values (me, package) returning * into app;
  else
    app := require_owned_app(p_id);
  end if;

  -- Until somebody names the app, it goes by its package.
  update apps set package_name = package, name = coalesce(label, package),
    description = notes, play_url = play_link, optin_url = optin_link, icon_url = icon_link,
    icon_source = case when icon_link is null then null when icon_link = app.icon_url then app.icon_source
      when p_icon_source = 'screenshot' then 'screenshot' else 'user' end
  where id = app.id;
  -- A new link mends an app that could not be downloaded.
  if app.status = 'hidden' and play_link is distinct from app.play_url then perform unhide_app(app.id); end if;
  return app_page_record(app.id, me);
end
$$;

create or replace function set_app_test_account(
  p_app uuid, p_username text default null, p_password text default null
) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
begin
  update apps set test_username = text_within(p_username, 100), test_password = text_within(p_password, 100)
  where id = app.id;
end
$$;

-- A member's phone knows the installed app's name and icon. They fill what is missing and replace makeshift ones; a
-- name the owner chose stays.
create or replace function set_app_icon_from_device(
  p_app uuid, p_icon_url text default null, p_name text default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  icon_link text := own_picture(p_icon_url, 'icons', me);
  label text := left(nullif(btrim(p_name), ''), 60);
  app apps;
  new_icon boolean;
  new_name boolean;
begin
  perform require_device_ok(me);
  select * into app from apps where id = p_app and (owner_id = me or exists (
    select from app_installs i where i.app_id = p_app and i.tester_id = me and i.removed_at is null))
  for no key update;
  if app.id is null then perform refuse('forbidden'); end if;
  new_icon := icon_link is not null and (app.icon_url is null or app.icon_source = 'screenshot');
  new_name := label is not null and lower(btrim(app.name)) in ('', lower(app.package_name));
  if new_icon then update apps set icon_url = icon_link, icon_source = 'device' where id = p_app; end if;
  if new_name then update apps set name = label where id = p_app; end if;
  return jsonb_build_object('updated', new_icon or new_name);
end
$$;

-- An app that went live is paused; its owner may open it again for a daily fee.
create or replace function mark_app_production(p_app uuid, p_on boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  app apps;
begin
  select * into app from apps where id = p_app and (owner_id = me or is_admin(me)) for no key update;
  if app.id is null then perform refuse('forbidden'); end if;
  if p_on then
    if app.production_at is not null then return; end if;
    update apps set production_at = app_time(), production_locked = false,
      production_source = case when app.owner_id = me then 'owner' else 'admin' end
    where id = p_app;
    if app.status = 'active' and app.mode = 'pool' then perform pause_app(p_app, 'production'); end if;
  elsif app.production_at is not null then
    if not is_admin(me) and app.production_source is distinct from 'owner' then
      perform refuse('production_unmark_not_owner');
    end if;
    update apps set production_at = null, production_source = null, production_locked = is_admin(me) where id = p_app;
  end if;
end
$$;

grant execute on function upsert_app(text, uuid, text, text, text, text, text, text),
  set_app_test_account(uuid, text, text), set_app_icon_from_device(uuid, text, text),
  mark_app_production(uuid, boolean) to authenticated;
