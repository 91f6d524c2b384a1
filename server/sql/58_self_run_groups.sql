-- Groups that a member founds, pays and leads.

-- Kept as a salted hash.
create or replace function group_password(p_text text) returns text
language plpgsql volatile set search_path = public as $$
declare
  words text := nullif(btrim(p_text), '');
begin
  if length(words) not between 4 and 32 then perform refuse('group_bad_password_len'); end if;
  return extensions.crypt(words, extensions.gen_salt('bf', 6));
end
$$;

create or replace function create_custom_group(
  p_app uuid, p_size int, p_title text default null, p_password text default null,
  p_min_points int default 0, p_min_stars int default 0, p_min_hearts int default 0, p_min_gold int default 0
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  terms record;
  least_of int[] := array[p_min_points, p_min_stars, p_min_hearts, p_min_gold];
  name text := nullif(btrim(p_title), '');
  price int;
  created uuid;
begin
  perform require_device_ok(me);
  perform begin_seat_change(me);
  perform from apps where id = p_app for no key update;
  perform lock_profiles(variadic accounts_of(me));
  if has_just_joined(me, p_app, 'custom') then
    select id into created from group_of(me) where founder_id = me and size = p_size;
    if created is null then perform refuse('group_already_in'); end if;
    return jsonb_build_object('group_id', created);
  end if;
  select * into terms from self_run_terms();
  if not (select custom_enabled from app_settings) then perform refuse('group_kind_off'); end if;
  if not coalesce(p_size between 2 and terms.custom_max, false) then perform refuse('group_bad_size'); end if;
  if 0 > any (least_of) or 9999999 < any (least_of) or array_position(least_of, null) is not null then perform refuse('group_bad_min'); end if;
  if length(name) > 60 then perform refuse('group_bad_title'); end if;
  price := terms.custom_points + seat_fees(p_size);
  if (select points from profiles where id = me) < price then perform refuse('group_no_points'); end if;
  perform spend_gems(me, terms.custom_gems, 'group_no_gems');

  insert into test_groups (kind, size, founder_id, fee, title, password, min_points, min_stars, min_hearts, min_gold)
  values ('custom', p_size, me, price, name, group_password(p_password), p_min_points, p_min_stars, p_min_hearts, p_min_gold)
  returning id into created;
  perform book_points(me, -price, 'group_fee', 'test_groups', created::text, name);
  perform take_seat(created, me, p_app);
  return jsonb_build_object('group_id', created);
end
$$;

-- For what a group allows until its start. One that was cancelled has never started.
create or replace function refuse_after_forming(p_group test_groups) returns void
language plpgsql as $$
begin
  if p_group.status <> 'forming' then perform refuse(case when p_group.ended_at is null then 'group_started' else 'group_ended' end); end if;
end
$$;

-- A wrong password isn't refused, so that the application can ask again.
create or replace function join_custom_group(p_group uuid, p_app uuid, p_password text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  g test_groups;
begin
  perform require_device_ok(require_member());
  perform begin_seat_change(caller());
  g := lock_group(p_group, caller(), p_app);
  if has_just_joined(caller(), p_app, 'custom', g.id) then return seat_answer(caller()); end if;
  select * into me from profiles where id = caller();
  if g.kind <> 'custom' then perform refuse('group_not_found'); end if;
  if not (select custom_enabled from app_settings) then perform refuse('group_kind_off'); end if;
  if exists (select from group_members where group_id = g.id and user_id = any (accounts_of(me.id)) and kicked_at is not null) then
    perform refuse('group_kicked');
  end if;
  -- Of two who want the last seat, one reads that it is taken.
  if g.status = 'installing' and is_just_done(g.started_at) then perform refuse('group_full'); end if;
  perform refuse_after_forming(g);
  if me.points < g.min_points or me.play_stars < g.min_stars or me.hearts < g.min_hearts or me.gold_bars < g.min_gold then
    perform refuse('group_below_min');
  end if;
  if g.password <> extensions.crypt(coalesce(btrim(p_password), ''), g.password) then
    return '{"ok": false, "error": "password"}';
  end if;
  return take_seat(g.id, me.id, p_app);
end
$$;

-- ---------------------------------------------------------------------------------------------- the leader

create or replace function require_leader(p_group uuid) returns test_groups
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  g test_groups := lock_group(p_group, me);
begin
  if group_leader(g.id) is distinct from me then perform refuse('group_not_leader'); end if;
  return g;
end
$$;

create or replace function custom_group_cancel(p_group uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  g test_groups := require_leader(p_group);
begin
  if g.status = 'forming' then
    perform cancel_group(g, app_time());
    g := advance_group(g.id);
  elsif g.started_at is not null or not is_just_done(g.ended_at) then
    perform refuse_after_forming(g);
  end if;
  return jsonb_build_object('refund', refund_to(caller(), g, g.refunded));
end
$$;

-- The empty seats are paid back. Others who can bring nothing make room first; when too few are left by that, the answer
-- holds the refusal, since raising it would give them their seats again.
create or replace function custom_group_start(p_group uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  g test_groups := require_leader(p_group);
  too_few constant text := 'group_need_two';
begin
  if g.status = 'forming' then
    -- The leader is told instead, and may change the app.
    perform require_group_app(app_id, user_id) from group_members where group_id = g.id and user_id = caller();
    if group_count(g.id) < 2 then perform refuse(too_few); end if;
    perform free_broken_seats(g);
    if group_count(g.id) < 2 then return jsonb_build_object('error', too_few); end if;
    perform refund_founder(g, seat_fees(g.size) - seat_fees(group_count(g.id)));
    perform start_group(g.id, app_time());
    g := advance_group(g.id);
  elsif not coalesce(is_just_done(g.started_at), false) then
    perform refuse_after_forming(g);
  end if;
  return jsonb_build_object('refund', refund_to(caller(), g, g.refunded));
end
$$;

create or replace function custom_group_set_password(p_group uuid, p_new text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  g test_groups := require_leader(p_group);
begin
  update test_groups set password = group_password(p_new) where id = g.id;
end
$$;

-- Also while the group tests. Whoever is removed loses no points and can't come back.
create or replace function custom_group_kick(p_group uuid, p_user uuid, p_reason text) returns void
language plpgsql security definer set search_path = public as $$
declare
  g test_groups := require_leader(p_group);
  reason text := text_within(p_reason, 300);
  member group_members;
begin
  select * into member from group_members where group_id = g.id and user_id = p_user;
  if is_just_done(member.kicked_at) then return; end if;
  if p_user = caller() then perform refuse('group_kick_self'); end if;
  if g.ended_at is not null then perform refuse('group_ended'); end if;
  if member.user_id is null or member.left_at is not null then perform refuse('group_not_member'); end if;
  if coalesce(length(reason), 0) < 3 then perform refuse('group_kick_reason'); end if;
  if g.status = 'forming' then perform give_up_seat(g.id, p_user);
  else perform leave_running_group(g.id, p_user); end if;
  update group_members set kicked_at = app_time(), kick_reason = reason where group_id = g.id and user_id = p_user;
  perform tell_about_group(p_user, g, 'group_kicked', 'Bạn đã bị mời ra khỏi nhóm #%s', 'You were removed from group #%s', reason, reason);
  perform advance_group(g.id);
end
$$;

grant execute on function create_custom_group(uuid, int, text, text, int, int, int, int), join_custom_group(uuid, uuid, text),
  custom_group_cancel(uuid), custom_group_start(uuid), custom_group_set_password(uuid, text),
  custom_group_kick(uuid, uuid, text) to authenticated;
