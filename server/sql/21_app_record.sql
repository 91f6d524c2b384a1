-- An app as the application reads it.

-- Members write links that others open: nothing but web and store links passes.
create or replace function app_link(p_link text, p_market boolean default false) returns text
language plpgsql immutable as $$
declare
  link text := text_within(p_link, 2000);
begin
  if link is null or link ~* '^https?://[^\s/]+' or (p_market and link ~* '^market://\S+$') then return link; end if;
  perform refuse_sentence('Link không hợp lệ', 'Invalid link');
  return null;
end
$$;

-- The accounts of one phone count as one person. Many rules ask for them, and PL/pgSQL plans the query only once.
create or replace function accounts_of(p_user uuid) returns uuid[]
language plpgsql stable security definer set search_path = public as $$
begin
  return (
    select array_agg(other.id)
    from profiles me join profiles other on other.id = me.id
      or (other.device_id = me.device_id and not other.is_anonymous and not me.is_anonymous)
    where me.id = p_user);
end
$$;

-- Two members who act on each other at the same moment must not wait for one another forever. So every call locks apps
-- first, then profiles, then all else, and several of a kind in the order of their ids. Whoever changes a row twice also
-- locks what it refers to.
create or replace function lock_profiles(variadic p_users uuid[]) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform from profiles where id = any (p_users) order by id for no key update;
end
$$;

-- The same for steps that time has made due: whoever is busy elsewhere may be waiting for the case himself. It then has
-- its turn next time.
create or replace function try_lock_profiles(variadic p_users uuid[]) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  free int;
begin
  select count(*) into free from (
    select from profiles where id = any (p_users) order by id for no key update skip locked) locked;
  return free = (select count(*) from profiles where id = any (p_users));
end
$$;

create or replace function is_same_phone(p_user uuid, p_owner uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select p_user <> p_owner and exists (
    select from profiles me left join devices d on d.device_id = me.device_id, profiles owner
    where me.id = p_user and owner.id = p_owner and (me.device_id = owner.device_id or d.owner_id = owner.id)
  )
$$;

-- Testers after whom an app has enough for the day.
create or replace function testers_needed() returns int language sql immutable as $$ select 14 $$;

-- What every list shows of the apps. Values that equal the reader's default are left out, which keeps lists small.
-- `h` names the version of the 13 unchanging members for one app.
create or replace function app_records(p_apps uuid[], p_viewer uuid) returns table (key uuid, record jsonb)
language plpgsql stable security definer set search_path = public as $$
declare
  today date := quota_day();
  phone text;
  phone_owner uuid;
begin
  select p.device_id, d.owner_id into phone, phone_owner
  from profiles p left join devices d on d.device_id = p.device_id where p.id = p_viewer;

  return query
  with installs as (
    select i.app_id, count(*) filter (where i.tester_id <> a.owner_id)::int as testers,
      bool_or(i.tester_id = p_viewer) as mine
    from unnest(p_apps) shown join apps a on a.id = shown join app_installs i on i.app_id = shown
    where i.removed_at is null group by i.app_id
  ), tests as (
    select r.app_id, count(*) filter (where is_valid_report(r.status))::int as testers,
      count(*) filter (where r.app_bonus > 0)::int as bonuses
    from unnest(p_apps) shown join reports r on r.app_id = shown and r.day = today group by r.app_id
  ), mine as (
    select r.app_id, r.id, r.status, r.app_bonus from reports r where r.tester_id = p_viewer and r.day = today
  ), last_tests as (
    select distinct on (r.app_id) r.app_id, r.day, r.streak_day
    from unnest(p_apps) shown join reports r on r.app_id = shown
    where r.tester_id = p_viewer and is_valid_report(r.status) order by r.app_id, r.day desc
  ), fixed as (
    select a.id, jsonb_build_object(
      'name', a.name, 'package_name', a.package_name, 'icon_url', a.icon_url, 'play_url', a.play_url,
      'optin_url', a.optin_url, 'description', a.description, 'mode', a.mode, 'group_id', a.group_id,
      'owner_id', a.owner_id, 'owner_name', o.display_name, 'owner_avatar', o.avatar_url,
      'created_at', a.created_at, 'production_at', a.production_at
    ) as members
    from unnest(p_apps) shown join apps a on a.id = shown join profiles o on o.id = a.owner_id
  )
  select a.id, f.members || jsonb_strip_nulls(jsonb_build_object(
    'id', a.id,
    'h', left(md5(a.id || f.members::text), 16),
    'status', a.status,
    'group_seq', a.group_seq,
    'owner_points', nullif(o.points, 0),
    'install_count', nullif(installs.testers, 0),
    'testers_today', nullif(tests.testers, 0),
    'full_today', nullif(tests.testers >= testers_needed(), false),
    'installed_by_me', nullif(installs.mine, false),
    'blocked_by_me', nullif(b.reporter_id is not null, false),
    'tested_today', nullif(mine.status <> 'rejected', false), -- a rejected one can be sent again
    'my_report', case when mine.id is not null then jsonb_build_object('id', mine.id, 'status', mine.status) end,
    'my_streak', nullif(running_streak(a.id, t.day, t.streak_day, today), 0),
    'is_owner', nullif(a.owner_id = p_viewer, false),
    'same_device_as_owner',
      nullif(a.owner_id <> p_viewer and (o.device_id = phone or phone_owner = a.owner_id), false),
    'bonus_active', case when a.bonus_points is not null then a.bonus_active end,
    'bonus_points', a.bonus_points,
    'bonus_max_users', a.bonus_max_users,
    'bonus_given_today', nullif(tests.bonuses, 0),
    'bonus_mine', nullif(mine.app_bonus, 0)
  ))
  from apps a
    join fixed f on f.id = a.id
    join profiles o on o.id = a.owner_id
    left join installs on installs.app_id = a.id
    left join tests on tests.app_id = a.id
    left join mine on mine.app_id = a.id
    left join last_tests t on t.app_id = a.id
    left join app_blocks b on b.app_id = a.id and b.reporter_id = p_viewer;
end
$$;

-- What only the app's own page and its owner's list show in addition.
create or replace function app_page_record(p_app uuid, p_viewer uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  base jsonb := (select record from app_records(array[p_app], p_viewer));
  s app_settings;
  app apps;
  release app_releases;
  next_release timestamptz;
  completion app_proofs;
  group_proof app_proofs;
  owned boolean;
begin
  if base is null then
    perform refuse_sentence('Không tìm thấy app này.', 'This app no longer exists.');
  end if;
  select * into s from app_settings;
  select * into app from apps where id = p_app;
  owned := app.owner_id = p_viewer;
  select * into release from app_releases where app_id = p_app order by released_at desc limit 1;
  next_release := release.released_at + make_interval(mins => s.release_cooldown_minutes);

  base := base || jsonb_build_object(
    'icon_source', app.icon_source,
    'play_name', app.play_name,
    'rating_avg', (select round(avg(stars), 1)::float from app_reviews where app_id = p_app),
    'rating_count', (select count(*) from app_reviews where app_id = p_app),
    'reports_total', (select count(*) from reports where app_id = p_app and status not in ('self', 'guest')),
    'block_count', (select count(*) from app_blocks where app_id = p_app),
    'block_threshold', s.block_threshold,
    'max_report_images', s.max_report_images,
    'next_points', (select points from next_report(p_app, p_viewer)),
    'my_report', (select report_json(r, p_viewer) from reports r
      where r.app_id = p_app and r.tester_id = p_viewer and r.day = quota_day()),
    'test_account', case when app.test_username is not null or app.test_password is not null then
      jsonb_build_object('username', app.test_username, 'password', app.test_password) end,
    'release_id', release.id,
    'release_version', release.version_name,
    'release_note', release.note,
    'released_at', release.released_at,
    'release_expires_at', release.expires_at,
    'release_points', coalesce(release.points, s.release_confirm_points),
    'release_confirms', (select count(*) from release_confirms where release_id = release.id),
    'release_confirmed_by_me',
      exists (select from release_confirms where release_id = release.id and tester_id = p_viewer),
    'release_can_confirm', can_confirm_release(release, p_viewer),
    'can_review', can_review_app(app, p_viewer),
    'my_review', (select jsonb_build_object('stars', stars, 'text', text, 'rewarded', rewarded, 'created_at', created_at)
      from app_reviews where app_id = p_app and reviewer_id = p_viewer),
    'review_min_days', s.review_min_days,
    'review_points', s.review_reward_points,
    'production_source', app.production_source,
    'paused_reason', app.paused_reason,
    'paused_at', app.paused_at,
    'inactive_pause_hours', s.inactive_pause_hours,
    'pause_count', app.pause_count
  );
  if not coalesce(owned, false) and not is_admin(p_viewer) then
    return base;
  end if;

  select * into group_proof from app_proofs where app_id = p_app and kind = 'group' order by created_at desc limit 1;
  select * into completion from app_proofs
  where app_id = p_app and kind = 'completion' order by created_at desc limit 1;
  return base || jsonb_build_object(
    'blocks', (select coalesce(jsonb_agg(jsonb_build_object(
        'reporter', p.display_name, 'reason', b.reason, 'created_at', b.created_at) order by b.created_at desc), '[]')
      from app_blocks b join profiles p on p.id = b.reporter_id where b.app_id = p_app),
    'pending_reviews', (select count(*) from reports where app_id = p_app and status in ('pending', 'suspect')),
    'proof_status', group_proof.status,
    'proof_image_url', group_proof.image_url,
    'completion_status', completion.status,
    'completion_image_url', completion.image_url,
    'completion_note', completion.review_note,
    'completion_case_id', completion.case_id,
    'completion_points', s.completion_proof_points,
    'can_announce_release', owned and app.status = 'active' and coalesce(next_release <= app_time(), true),
    'release_cooldown_minutes', s.release_cooldown_minutes,
    'next_release_at', next_release,
    'can_reopen', can_reopen_app(app),
    'bonus_stopped_reason', app.bonus_stopped_reason
  );
end
$$;
