-- Opening and pausing apps, and what keeping them open costs.

-- One reopening after a pause for inactivity needs a report on somebody else's app since then.
create or replace function can_reopen_app(p_app apps) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return p_app.status = 'draft' and (p_app.paused_reason is distinct from 'inactive' or exists (
    select from reports r
    where r.tester_id = p_app.owner_id and r.created_at > p_app.paused_at and is_valid_report(r.status)));
end
$$;

-- Only an open app can be paused. The reasons: inactive, fee, production, group, strike; none when its owner did it.
create or replace function pause_app(p_app uuid, p_reason text default null) returns void
language sql security definer set search_path = public as $$
  update apps set status = 'draft', paused_reason = p_reason where id = p_app and status = 'active'
$$;

-- Opens a paused app again, or only when it was paused for a certain reason. What it owes for the day is charged with
-- the day's fees, unlike an opening by its owner, who agrees to them first.
create or replace function resume_app(p_app uuid, p_reason text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  charged date;
begin
  select fees_day into charged from apps
  where id = p_app and status = 'draft' and (p_reason is null or paused_reason = p_reason) for no key update;
  if not found then return; end if;
  update apps set status = 'active' where id = p_app;
  update apps set fees_day = charged where id = p_app;
end
$$;

-- ---------------------------------------------------------------------------------------------- several apps

create or replace function app_day_fee(p_rank bigint) returns int
language sql stable security definer set search_path = public as $$
  select case when p_rank <= multi_app_free then 0
    else multi_app_fee_start + multi_app_fee_step * (p_rank - multi_app_free - 1)::int end
  from app_settings
$$;

-- The points that must be there while this many apps are open.
create or replace function app_min_points(p_count bigint) returns int
language sql stable security definer set search_path = public as $$
  select greatest(multi_app_min_factor * app_day_fee(p_count) * (p_count - multi_app_free), 0)::int from app_settings
$$;

create or replace function fee_accounts(p_user uuid) returns uuid[]
language sql stable security definer set search_path = public as $$
  select case when multi_app_by_device then accounts_of(p_user) else array[p_user] end from app_settings
$$;

-- What the apps of these accounts have been charged today.
create or replace function paid_today(p_accounts uuid[], p_kind text, p_app uuid default null) returns int
language sql stable security definer set search_path = public as $$
  select coalesce(sum(points), 0)::int from app_day_fees
  where owner_id = any (p_accounts) and day = day_at(app_time()) and kind = p_kind and (p_app is null or app_id = p_app)
$$;

create or replace function charge_day_fee(p_app apps, p_kind text, p_points int) returns void
language plpgsql security definer set search_path = public as $$
begin
  if p_points <= 0 then return; end if;
  perform book_points(p_app.owner_id, -p_points,
    case p_kind when 'bonus' then 'app_bonus_fee' when 'production' then 'production_fee' else 'multi_app_fee' end,
    'apps', p_app.id::text, p_app.name);
  insert into app_day_fees as f (owner_id, day, kind, app_id, points)
  values (p_app.owner_id, day_at(app_time()), p_kind, p_app.id, p_points)
  on conflict (owner_id, day, kind, app_id) do update set points = f.points + excluded.points;
end
$$;

-- The first app is free, each further one costs points every day. The owner has to agree to exactly what is due.
create or replace function charge_further_app(p_app apps, p_fee_ack int) returns void
language plpgsql security definer set search_path = public as $$
declare
  accounts uuid[] := fee_accounts(p_app.owner_id);
  running int := (select count(*) from apps where owner_id = any (accounts) and status = 'active' and mode = 'pool');
  fees int[] := array(select app_day_fee(n) from generate_series(1, running + 1) n order by n);
  daily int := (select sum(fee) from unnest(fees) fee);
  due int := greatest(daily - paid_today(accounts, 'multi_app'), 0);
  together int := (select sum(points) from profiles where id = any (accounts));
  least_points int := app_min_points(running + 1);
begin
  if fees[running + 1] = 0 then return; end if;
  if together < least_points then
    perform refuse('multi_app_min_points', jsonb_build_object('accounts', cardinality(accounts),
      'count', running + 1, 'min_points', least_points, 'balance', together)::text);
  elsif p_fee_ack is distinct from due then
    perform refuse('multi_app_fee_confirm', jsonb_build_object(
      'due', due, 'fees', fees, 'running', running, 'rank', running + 1, 'app_fee', fees[running + 1], 'daily', daily,
      'enrolled', exists (select from app_day_fees where owner_id = any (accounts) and kind = 'multi_app'),
      'balance', (select points from profiles where id = p_app.owner_id), 'min_points', least_points,
      'active', running + 1, 'accounts', cardinality(accounts), 'device_points', together)::text);
  end if;
  perform charge_day_fee(p_app, 'multi_app', due);
end
$$;

-- ---------------------------------------------------------------------------------------------- open and pause

create or replace function set_app_status(p_id uuid, p_status text, p_fee_ack int default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  app apps;
  owner profiles;
  accounts uuid[] := fee_accounts(require_member());
  is_first boolean;
begin
  perform from apps where owner_id = any (accounts) order by id for no key update;
  perform lock_paused_missions(array[p_id]);
  perform lock_profiles(variadic accounts);
  -- The day's fees of the running apps come first, or this opening would pay them too.
  perform charge_open_app(id) from apps where owner_id = any (accounts) order by opened_at nulls first, id;
  app := require_owned_app(p_id);
  is_first := app.opened_at is null;
  if p_status not in ('active', 'draft') or p_status is null then perform refuse('forbidden'); end if;
  if p_status = app.status then return app_page_record(p_id, app.owner_id); end if;
  if app.status not in ('active', 'draft') then
    perform refuse_sentence('App này chưa mở hay dừng được lúc này.', 'This app can’t be opened or paused right now.');
  elsif p_status = 'draft' then
    if app.mode = 'group' then
      perform refuse_sentence('Không tạm dừng được khi nhóm đang chạy.', 'Can’t pause while the group is running.');
    end if;
    perform pause_app(p_id);
    return app_page_record(p_id, app.owner_id);
  end if;

  perform require_device_ok(app.owner_id);
  if is_strike_locked(app.owner_id) then perform refuse('strike_locked'); end if;
  select * into owner from profiles where id = app.owner_id;
  if not can_reopen_app(app) then perform refuse('report_required_to_reopen'); end if;
  -- After a pause for inactivity the owner's report is all that it takes.
  if app.paused_reason is distinct from 'inactive'
      and (group_check(p_id) ->> 'needed')::boolean and not (group_check(p_id) ->> 'shot_ok')::boolean then
    perform refuse('group_shot_required');
  end if;
  -- Whoever takes back a pause of the same day asks for nothing new.
  if owner.first_open_at is not null and not coalesce(was_open(app, quota_day()), false) then
    perform require_quota(app.owner_id, 'open_app');
  end if;
  if app.mode = 'pool' then
    perform charge_further_app(app, p_fee_ack);
    if app.production_at is not null then
      perform charge_day_fee(app, 'production',
        (select production_day_fee from app_settings) - paid_today(array[app.owner_id], 'production', app.id));
    end if;
  end if;

  update apps set status = 'active' where id = p_id;
  update profiles set first_open_at = app_time() where id = app.owner_id and first_open_at is null;
  if is_first then
    perform notify_members('app_new', format('App mới cần test: %s', app.name), format('New app to test: %s', app.name),
      null, null, jsonb_build_object('route', '/apps/' || p_id), array[app.owner_id]);
  end if;
  return app_page_record(p_id, app.owner_id);
end
$$;

-- ---------------------------------------------------------------------------------------------- hidden apps

-- Opens a hidden app and asks those who could not download it to try again. Answers how many heard of it.
create or replace function unhide_app(p_app uuid) returns int
language plpgsql security definer set search_path = public as $$
declare
  app apps;
  asked int;
begin
  update apps set status = 'active' where id = p_app and status = 'hidden' returning * into app;
  with reporters as (delete from app_blocks where app_id = app.id returning reporter_id)
  select count(*) filter (where notify_user(reporter_id, 'app_reopened', format('%s đã mở lại', app.name),
    format('%s is open again', app.name), 'Chủ app đã sửa lỗi tải. Bạn thử cài lại nha.',
    'The owner fixed the download. Please try to install it again.', jsonb_build_object('route', '/apps/' || p_app)))
  into asked from reporters;
  return asked;
end
$$;

create or replace function reopen_app(p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
  wait interval := (select make_interval(hours => reopen_cooldown_hours) from app_settings);
  asked int;
begin
  -- The same call again, whose answer got lost.
  if app.status = 'active' and is_just_done(app.reopened_at) then return jsonb_build_object('notified', app.told_of_reopening); end if;
  if is_strike_locked(app.owner_id) then
    perform refuse('strike_locked');
  elsif app.status <> 'hidden' then
    perform refuse_sentence('App này không bị ẩn.', 'This app is not hidden.');
  elsif app.reopened_at + wait > app_time() then
    perform refuse_sentence('Mỗi 24h chỉ mở lại được 1 lần. Đổi link Play thì mở lại ngay.',
      'You can reopen once every 24h. A new Play link reopens the app at once.');
  end if;
  asked := unhide_app(p_app);
  update apps set reopened_at = app_time(), told_of_reopening = asked where id = p_app;
  return jsonb_build_object('notified', asked);
end
$$;

grant execute on function set_app_status(uuid, text, int), reopen_app(uuid) to authenticated;
