-- The owner's bonus: extra points for the first testers of every day, paid by the owner.

-- Multiplied first and divided last, so that no rounding error adds a point.
create or replace function bonus_day_fee(p_points int, p_users int) returns int
language sql stable security definer set search_path = public as $$
  select app_bonus_fee_fixed + (p_points * p_users * app_bonus_fee_percent + 99) / 100 from app_settings
$$;

create or replace function bonus_min_balance(p_points int, p_users int) returns int
language sql stable security definer set search_path = public as $$
  select greatest(bonus_day_fee(p_points, p_users), 20 * p_points * p_users)
$$;

create or replace function set_app_bonus(p_app uuid, p_points int, p_users int) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
  due int;
begin
  perform require_device_ok(app.owner_id);
  if app.bonus_active then
    if (app.bonus_points, app.bonus_max_users) is distinct from (p_points, p_users) then perform refuse('bonus_stop_first'); end if;
    return jsonb_build_object('fee', paid_today(array[app.owner_id], 'bonus', app.id));
  end if;
  if app.mode = 'group' then perform refuse('bonus_app_in_group'); end if;
  if app.status <> 'active' then perform refuse('bonus_app_not_active'); end if;
  if not coalesce(p_points between 1 and 100 and p_users between 1 and 100, false) then
    perform refuse('bonus_invalid');
  end if;
  perform require_quota(app.owner_id, 'bonus');
  perform require_perk_slot(app.owner_id);
  if (select points from profiles where id = app.owner_id for no key update) < bonus_min_balance(p_points, p_users) then
    perform refuse('bonus_insufficient_points');
  end if;
  due := greatest(bonus_day_fee(p_points, p_users) - paid_today(array[app.owner_id], 'bonus', app.id), 0);
  perform charge_day_fee(app, 'bonus', due);
  update apps set bonus_active = true, bonus_points = p_points, bonus_max_users = p_users, bonus_stopped_reason = null
  where id = p_app;
  return jsonb_build_object('fee', due);
end
$$;

create or replace function stop_app_bonus(p_app uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
begin
  update apps set bonus_active = false, bonus_stopped_reason = null where id = app.id;
end
$$;

grant execute on function set_app_bonus(uuid, int, int), stop_app_bonus(uuid) to authenticated;
