-- What every new day brings for open apps: their fees, and a pause when the owner stays away.

-- Charges today's fees of an open app, once.
create or replace function charge_open_app(p_app uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps;
  accounts uuid[];
  rank bigint;
  fee int;
  balance int;
begin
  update apps set fees_day = day_at(app_time())
  where id = p_app and status = 'active' and mode = 'pool' and fees_day is distinct from day_at(app_time())
  returning * into app;
  if not found then return; end if;
  accounts := fee_accounts(app.owner_id);
  select points into balance from profiles where id = app.owner_id for no key update;

  -- Older apps go first, so it is the newest that pause when the points run out.
  select count(*) into rank from apps other
  where other.owner_id = any (accounts) and other.status = 'active' and other.mode = 'pool'
    and (coalesce(other.opened_at, '-infinity'), other.id) <= (coalesce(app.opened_at, '-infinity'), app.id);
  fee := app_day_fee(rank) - paid_today(accounts, 'multi_app', app.id);
  if fee > 0 and (balance < fee
      or (select sum(points) from profiles where id = any (accounts)) < app_min_points(rank)) then
    perform pause_for_points(app, 'fee');
    return;
  end if;
  perform charge_day_fee(app, 'multi_app', fee);
  balance := balance - greatest(fee, 0);

  if app.production_at is not null then
    fee := (select production_day_fee from app_settings) - paid_today(accounts, 'production', app.id);
    if balance < fee then
      perform pause_for_points(app, 'production');
      return;
    end if;
    perform charge_day_fee(app, 'production', fee);
    balance := balance - greatest(fee, 0);
  end if;

  if app.bonus_active and balance < bonus_min_balance(app.bonus_points, app.bonus_max_users) then
    update apps set bonus_active = false, bonus_stopped_reason = 'insufficient' where id = app.id;
  elsif app.bonus_active then
    perform charge_day_fee(app, 'bonus',
      bonus_day_fee(app.bonus_points, app.bonus_max_users) - paid_today(accounts, 'bonus', app.id));
  end if;
end
$$;

create or replace function settle_app_fees() returns void
language plpgsql security definer set search_path = public as $$
declare
  due uuid;
begin
  foreach due in array array(
    select a.id from apps a join profiles o on o.id = a.owner_id
    where a.status = 'active' and a.mode = 'pool' and coalesce(a.fees_day, '-infinity') < day_at(app_time())
    order by a.opened_at nulls first, a.id limit 200 for no key update skip locked
  ) loop
    perform charge_open_app(due);
  end loop;
end
$$;

create or replace function pause_for_points(p_app apps, p_reason text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform pause_app(p_app.id, p_reason);
  perform notify_user(p_app.owner_id, 'app_paused', format('%s đã tạm dừng', p_app.name),
    format('%s was paused', p_app.name),
    'Đầu ngày không đủ điểm để giữ app mở.', 'There were not enough points to keep it open today.',
    jsonb_build_object('route', '/apps/' || p_app.id));
end
$$;

-- Owners who test nothing for two days get no testers either. A reminder comes 12 hours before. Every app is looked at
-- only when one of the two can be due.
create or replace function settle_inactive_owners() returns void
language plpgsql security definer set search_path = public as $$
declare
  hours int := (select inactive_pause_hours from app_settings);
  due uuid;
  app apps;
  idle_since timestamptz;
  late boolean;
begin
  if hours = 0 then return; end if;
  foreach due in array array(
    select id from apps
    where status = 'active' and mode = 'pool' and coalesce(idle_check, '-infinity') <= app_time()
    order by opened_at limit 200 for no key update skip locked
  ) loop
    select * into app from apps where id = due and status = 'active';
    continue when not found or not exists (select from apps where status = 'active' and owner_id <> app.owner_id);
    idle_since := greatest(coalesce(app.opened_at, app.created_at), (
      select max(created_at) from reports where tester_id = any (accounts_of(app.owner_id)) and is_valid_report(status)));
    late := idle_since < app_time() - make_interval(hours => hours - 12);
    if idle_since < app_time() - make_interval(hours => hours) then
      continue when not try_lock_open_missions(app.owner_id); -- they pause, too
      perform pause_app(id, 'inactive') from (
        select id from apps
        where owner_id = app.owner_id and status = 'active' and mode = 'pool'
          and coalesce(opened_at, created_at) < app_time() - make_interval(hours => hours)
        for no key update skip locked) idle;
      perform notify_user(app.owner_id, 'app_paused', 'App của bạn đã tạm dừng', 'Your apps were paused',
        'Nộp ít nhất 1 báo cáo cho app khác rồi mở lại nha.',
        'Submit at least 1 report for another app, then reopen them.',
        '{"route": "/"}');
      continue;
    elsif late and not exists (
        select from notifications
        where user_id = app.owner_id and kind = 'remind_inactive' and created_at > idle_since) then
      perform notify_user(app.owner_id, 'remind_inactive', 'App của bạn sắp tạm dừng', 'Your apps will be paused soon',
        'Hôm nay test ít nhất 1 app khác để app của bạn vẫn nhận tester.',
        'Test at least 1 other app today to keep yours open for testers.', '{"route": "/"}');
    end if;
    update apps set idle_check = idle_since + make_interval(hours => case when late then hours else hours - 12 end)
    where id = due;
  end loop;
end
$$;
