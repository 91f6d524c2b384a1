-- Members as administrators find, read and correct them.

create or replace function find_member(p_user text) returns profiles
language plpgsql stable security definer set search_path = public as $$
declare
  found_one profiles;
begin
  select * into found_one from profiles where id = id_within(p_user) and not is_anonymous;
  if found_one.id is null then
    perform refuse_sentence('Không tìm thấy người dùng này.', 'This member does not exist.');
  end if;
  return found_one;
end
$$;

-- The latest seen first. Only the members of one page are looked at more closely.
create or replace function admin_users(p_query text default null, p_filter text default 'all', p_limit int default 100, p_offset int default 0)
returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  pattern text;
begin
  perform require_admin();
  pattern := '%' || regexp_replace(text_within(p_query, 200), '([\\%_])', '\\\1', 'g') || '%';
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', p.id, 'display_name', p.display_name, 'email', p.email, 'avatar_url', p.avatar_url,
      'role', case when p.is_admin then 'admin' else 'member' end, 'points', p.points, 'banned', is_locked(p.id), 'banned_until', p.banned_until,
      'is_emulator', p.is_emulator, 'last_seen_at', p.last_seen_at, 'created_at', p.created_at, 'daily_streak', p.daily_streak,
      'rules_accepted', p.rules_accepted_at is not null, 'group_verified', p.group_joined_verified_at is not null,
      'apps_count', (select count(*) from apps where owner_id = p.id),
      'reports_total', (select count(*) from reports where tester_id = p.id and status not in ('self', 'guest')),
      'device_id', p.device_id, 'device_model', p.device_model,
      'device_accounts', (select count(*) from profiles o where o.device_id = p.device_id and o.id <> p.id and not o.is_anonymous),
      'device_owner', (select owner_id = p.id from devices where device_id = p.device_id)) order by p.last_seen_at desc nulls last, p.id), '[]')
    from (
      select * from profiles
      where not is_anonymous
        and (pattern is null or display_name ilike pattern or email ilike pattern or device_id ilike pattern)
        and case p_filter when 'emulator' then is_emulator when 'banned' then is_locked(profiles) when 'admin' then is_admin
          when 'dupe_device' then exists (
            select from profiles o where o.device_id = profiles.device_id and o.id <> profiles.id and not o.is_anonymous)
          else true end
      order by last_seen_at desc nulls last, id
      limit least(greatest(p_limit, 0), 200) offset greatest(p_offset, 0)) p);
end
$$;

create or replace function admin_user_detail(p_user text) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  p profiles;
  limits app_settings;
  terms record;
begin
  perform require_admin();
  p := find_member(p_user);
  select * into limits from app_settings;
  select * into terms from deposit_terms(p.id);
  return jsonb_build_object(
    'id', p.id, 'display_name', p.display_name, 'email', p.email, 'avatar_url', p.avatar_url, 'points', p.points, 'play_stars', p.play_stars,
    'role', case when p.is_admin then 'admin' else 'member' end, 'banned', is_locked(p.id), 'banned_until', p.banned_until,
    'device_check', device_block_reason(p.id), 'device_id', p.device_id, 'device_model', p.device_model, 'is_emulator', p.is_emulator,
    'created_at', p.created_at, 'last_seen_at', p.last_seen_at, 'rules_accepted_at', p.rules_accepted_at,
    'group_joined_verified_at', p.group_joined_verified_at, 'group_join_claimed_at', p.group_join_claimed_at, 'group_email', p.group_email,
    'onboarding', p.onboarding, 'daily_streak', p.daily_streak, 'longest_streak', p.longest_streak
  ) || jsonb_build_object(
    'gold', jsonb_build_object('bars', p.gold_bars, 'held', p.gold_held, 'deposit', terms.gold_deposit, 'need', terms.gold_need),
    'gold_streaks', p.gold_streak, 'gold_bonus', p.gold_bonus, 'required_streaks', 1, 'apps_completed', p.apps_completed,
    'reports_total', counted_reports(p.id),
    'reports_rejected', (select count(*) from reports where tester_id = p.id and status = 'rejected'),
    'reports_invalid', (select count(*) from reports where tester_id = p.id and status = 'invalid'),
    'council_strikes', (select count(*) from active_strikes(p.id)),
    'strike', jsonb_build_object('limit', limits.council_strikes,
      'locked_until', case when p.strike_locked_until > app_time() then p.strike_locked_until end),
    'group_id', (group_of(p.id)).id
  ) || (
    select jsonb_build_object('device_owner', d.owner_id = p.id, 'device_owner_name', o.display_name)
    from (select 1) one left join devices d on d.device_id = p.device_id left join profiles o on o.id = d.owner_id
  ) || jsonb_build_object(
    'devices', (select coalesce(jsonb_agg(jsonb_build_object('device_id', device_id, 'model', model, 'current', device_id = p.device_id,
      'last_seen_at', last_seen_at, 'is_emulator', is_emulator) order by last_seen_at desc), '[]') from devices where owner_id = p.id),
    'same_device', (select coalesce(jsonb_agg(jsonb_build_object('id', id, 'display_name', display_name, 'banned', is_locked(id), 'email', email,
      'points', points, 'created_at', created_at) order by created_at), '[]')
      from profiles where device_id = p.device_id and id <> p.id and not is_anonymous),
    'apps', (select coalesce(jsonb_agg(jsonb_build_object('id', id, 'name', name, 'package_name', package_name, 'status', status, 'mode', mode,
      'block_count', (select count(*) from app_blocks where app_id = apps.id)) order by created_at), '[]') from apps where owner_id = p.id),
    'penalties', (select coalesce(jsonb_agg(jsonb_build_object('day', day, 'missing', missing, 'percent', percent, 'app_mult', app_mult,
      'points_cut', points_cut) order by day desc), '[]')
      from (select * from quota_penalties where user_id = p.id order by day desc limit 30) latest),
    'ledger', (select coalesce(jsonb_agg(jsonb_build_object('id', id, 'delta', delta, 'reason', reason, 'note', note, 'ref_table', ref_table,
      'ref_id', ref_id, 'created_at', created_at) order by id desc), '[]')
      from (select * from point_ledger where user_id = p.id order by id desc limit 40) latest),
    'admin_actions', (select coalesce(jsonb_agg(jsonb_build_object('action', action, 'admin_name', admin_name, 'data', data,
      'created_at', created_at) order by id desc), '[]')
      from (select * from admin_actions where target_id = p.id::text order by id desc limit 40) latest));
end
$$;

-- ---------------------------------------------------------------------------------------------- corrections

-- Two administrators may act on each other at the same moment: who has the role is asked once more behind the locks.
create or replace function lock_member(p_user text) returns profiles
language plpgsql security definer set search_path = public as $$
declare
  target profiles := find_member(p_user);
begin
  perform lock_profiles(caller(), target.id);
  perform require_admin();
  return find_member(p_user);
end
$$;

create or replace function refuse_for_oneself(p_user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if p_user = caller() then
    perform refuse_sentence('Không làm việc này với chính mình được.', 'You can’t do this to yourself.');
  end if;
end
$$;

create or replace function admin_set_ban(p_user text, p_banned boolean, p_days int default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  target profiles;
begin
  perform require_admin();
  target := lock_member(p_user);
  perform refuse_for_oneself(target.id);
  if p_banned is null then perform refuse_sentence('Hãy chọn khóa hoặc mở khóa.', 'Lock or unlock the member.');
  elsif p_days not between 1 and 365 then
    perform refuse_sentence('Số ngày khóa phải từ 1 đến 365.', 'A lock lasts 1 to 365 days.');
  elsif p_banned and is_locked(target) then
    -- The same again is a call whose answer got lost; another time would shorten what somebody else has decided.
    if not exists (select from admin_actions where target_id = target.id::text and action = 'ban' and is_just_done(created_at)
        and data = jsonb_build_object('days', p_days)) then
      perform refuse_sentence('Người này đang bị khóa rồi.', 'This member is already locked.');
    end if;
  elsif p_banned then
    update profiles set banned = true, banned_until = app_time() + make_interval(days => p_days) where id = target.id;
    perform refresh_leaderboards();
    perform log_admin_action('ban', 'profiles', target.id::text, target.display_name, jsonb_build_object('days', p_days));
  elsif is_locked(target) then
    perform unlock_account(target.id);
    perform refresh_leaderboards();
    perform log_admin_action('unban', 'profiles', target.id::text, target.display_name);
  end if;
end
$$;

create or replace function tell_of_correction(p_user uuid, p_kind text, p_vi text, p_en text, p_note text) returns void
language sql security definer set search_path = public as $$
  select notify_user(p_user, p_kind, p_vi, p_en, p_note, p_note, '{"route": "/ledger"}')
$$;

-- Points and stars alike: within limits, never below 0, told to the member, and with a line in the log. Answers what is left.
create or replace function correct_balance(p_user text, p_what text, p_delta bigint, p_note text) returns int
language plpgsql security definer set search_path = public as $$
declare
  note text := text_within(p_note, 300);
  unit text := case p_what when 'points' then 'điểm' else 'sao' end;
  target profiles;
  balance int;
begin
  if p_delta = 0 or p_delta not between -100000 and 100000 or p_delta is null then
    perform refuse_sentence(format('Mỗi lần chỉnh từ 1 đến 100000 %s.', unit), format('Correct 1 to 100000 %s at a time.', p_what));
  end if;
  target := lock_member(p_user);
  if p_what = 'points' then
    balance := target.points + p_delta;
    perform book_points(target.id, p_delta::int, 'admin_adjust', p_note => note);
  else
    balance := target.play_stars + p_delta;
    if balance < 0 then
      perform refuse_sentence(format('Người này chỉ có %s sao.', target.play_stars), format('This member has only %s stars.', target.play_stars));
    end if;
    update profiles set play_stars = balance where id = target.id;
  end if;
  perform tell_of_correction(target.id, 'admin_adjust',
    format(case when p_delta > 0 then 'Admin cộng %s %s' else 'Admin trừ %s %s' end, abs(p_delta), unit),
    format(case when p_delta > 0 then 'The admin added %s %s' else 'The admin deducted %s %s' end, abs(p_delta), p_what), note);
  perform log_admin_action('adjust_' || p_what, 'profiles', target.id::text, target.display_name,
    jsonb_build_object('delta', p_delta, 'note', coalesce(note, ''), 'balance', balance));
  return balance;
end
$$;

create or replace function admin_adjust_points(p_user text, p_delta bigint, p_note text default null) returns int
language plpgsql security definer set search_path = public as $$
begin
  perform require_admin();
  return correct_balance(p_user, 'points', p_delta, p_note);
end
$$;

create or replace function admin_adjust_stars(p_user text, p_delta bigint, p_note text default null) returns int
language plpgsql security definer set search_path = public as $$
begin
  perform require_admin();
  return correct_balance(p_user, 'stars', p_delta, p_note);
end
$$;

create or replace function admin_set_gold_bonus(p_user text, p_on boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  target profiles;
begin
  perform require_admin();
  target := lock_member(p_user);
  if p_on is null then perform refuse_sentence('Hãy chọn tặng hoặc thu lại thỏi vàng.', 'Give the gold bar or take it back.'); end if;
  if (target.gold_bonus > 0) = p_on then return; end if;
  if not p_on and target.gold_bars < 1 then
    perform refuse_sentence('Thỏi vàng này đã dùng hoặc đang cọc, không thu lại được.', 'This gold bar is spent or in deposit and can’t be taken back.');
  end if;
  update profiles set gold_bonus = p_on::int where id = target.id;
  perform book_gold(target.id, case when p_on then 1 else -1 end, 'gold_bonus');
  perform tell_of_correction(target.id, 'gold_bonus', case when p_on then 'Admin tặng bạn 1 thỏi vàng' else 'Admin thu lại 1 thỏi vàng' end,
    case when p_on then 'The admin gave you a gold bar' else 'The admin took back a gold bar' end, null);
  perform log_admin_action('gold_bonus', 'profiles', target.id::text, target.display_name, jsonb_build_object('on', p_on));
end
$$;

create or replace function admin_set_role(p_user text, p_role text) returns void
language plpgsql security definer set search_path = public as $$
declare
  target profiles;
begin
  perform require_admin();
  if coalesce(p_role, '') not in ('admin', 'member') then perform refuse_sentence('Vai trò không hợp lệ.', 'There is no such role.'); end if;
  target := lock_member(p_user);
  perform refuse_for_oneself(target.id);
  if target.is_admin = (p_role = 'admin') then return; end if;
  update profiles set is_admin = p_role = 'admin' where id = target.id;
  perform log_admin_action('set_role', 'profiles', target.id::text, target.display_name, jsonb_build_object('role', p_role));
end
$$;

-- ---------------------------------------------------------------------------------------------- phones

create or replace function give_device(p_device_id text, p_owner profiles, p_action text) returns void
language plpgsql security definer set search_path = public as $$
declare
  device devices;
  before text;
begin
  select * into device from devices where device_id = p_device_id for no key update;
  if device.device_id is null then perform refuse_sentence('Không tìm thấy thiết bị này.', 'This phone is not known.'); end if;
  if device.owner_id is not distinct from p_owner.id then return; end if;
  select display_name into before from profiles where id = device.owner_id;
  update devices set owner_id = p_owner.id where device_id = p_device_id;
  perform log_admin_action(p_action, 'devices', p_device_id, coalesce(p_owner.display_name, before), jsonb_build_object('before', before));
end
$$;

create or replace function admin_assign_device(p_device_id text, p_user text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform require_admin();
  perform give_device(p_device_id, find_member(p_user), 'assign_device');
end
$$;

-- The next account that opens the application there becomes the owner.
create or replace function admin_release_device(p_device_id text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform require_admin();
  perform give_device(p_device_id, null, 'release_device');
end
$$;

grant execute on function admin_users(text, text, int, int), admin_user_detail(text), admin_set_ban(text, boolean, int),
  admin_adjust_points(text, bigint, text), admin_adjust_stars(text, bigint, text), admin_set_gold_bonus(text, boolean),
  admin_set_role(text, text), admin_assign_device(text, text), admin_release_device(text) to authenticated;
