-- The rules as settings, which administrators change while everybody goes on.

-- What can be changed: a number with its bounds, a flag or a text. Everything else stays with whoever runs the project.
create or replace function setting_rules() returns jsonb language sql immutable as $$
  select '{
    "daily_quota": [1, 30], "streak_for_group": [1, 60], "streak_for_gold2": [1, 60], "streak_requires_quota": "flag",
    "quota_gate": "flag", "active_window_days": [1, 60], "review_hours": [1, 168], "review_bonus_points": [0, 100],
    "report_feedback_points": [0, 100], "report_feedback_min_words": [0, 200], "max_report_images": [1, 10],
    "gift_cooldown_days": [0, 30], "similarity_threshold": [30, 100], "similarity_color_max": [10, 120],
    "device_lock": "flag", "emulator_readonly": "flag", "report_min_interval_sec": [0, 3600],
    "report_image_max_age_hours": [0, 720], "block_threshold": [1, 50], "reopen_cooldown_hours": [0, 720],
    "group_size": [2, 50], "group_days": [1, 60], "group_early_min": [2, 50], "group_early_percent": [50, 100],
    "group_install_hours": [1, 168], "group_vote_hours": [1, 168], "group_vote_cooldown_hours": [0, 168],
    "council_hours": [1, 168], "council_votes_to_close": [1, 50], "council_min_dup_votes": [1, 50],
    "council_top_vote_n": [0, 100], "council_top_vote_weight": [1, 10], "council_win_bonus": [0, 100],
    "council_wrong_penalty": [0, 100], "council_tie_penalty": [0, 100], "council_mission_win_bonus": [0, 100],
    "council_mission_wrong_penalty": [0, 100], "council_dispute_penalty": [0, 100], "council_mission_days": [1, 30],
    "council_mission_votes": [1, 50], "council_strikes": [1, 20], "council_strike_days": [1, 365],
    "council_ban_days": [1, 365], "council_pool_days": [1, 60], "council_trap_hours": [0, 720],
    "mission_fee_percent": [0, 100], "mission_instant_fee": [0, 1000], "mission_day_fee": [0, 1000],
    "mission_day_fee_step": [0, 1000], "mission_min_points_x": [0, 100], "mission_min_reward": [1, 1000],
    "mission_reward_max": [1, 100], "mission_max_running": [1, 20], "perk_reports_per_slot": [0, 1000],
    "perk_free_apps": [0, 50], "mission_publish_hours": [0, 168], "mission_review_hours": [1, 168],
    "mission_eligible_days": [1, 60], "mission_paused_max_days": [1, 60], "inactive_pause_hours": [0, 720],
    "inactive_delete_days": [1, 365], "app_bonus_fee_fixed": [0, 1000], "app_bonus_fee_percent": [0, 100],
    "production_day_fee": [0, 1000], "multi_app_by_device": "flag", "multi_app_free": [0, 50],
    "multi_app_fee_start": [0, 1000], "multi_app_fee_step": [0, 1000], "multi_app_min_factor": [0, 1000],
    "review_min_words": [0, 200], "review_reward_points": [0, 100], "review_min_days": [1, 60],
    "completion_proof_points": [0, 100], "release_cooldown_minutes": [0, 43200], "release_confirm_points": [0, 100],
    "release_confirm_days": [1, 60], "leaderboard_size": [10, 500], "gift_song_on": "flag", "gift_song_fee_step": [0, 1000],
    "gift_song_fee_max_pct": [1, 100], "min_build": [0, 1000000], "oauth_fallback": "flag", "day_tz": "text",
    "rate_limit_window_sec": [0, 3600], "rate_limit_max_table": [1, 1000], "rate_limit_max_total": [1, 5000],
    "debug": "flag", "fake_today": "text"
  }'::jsonb
$$;

create or replace function admin_settings() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select jsonb_object_agg(key, value) from app_settings s, jsonb_each(to_jsonb(s))
    where setting_rules() ? key or key in ('updated_at', 'admin_emails', 'image_cloud_name', 'image_folder'));
end
$$;

-- Whether a text names a day that there is.
create or replace function is_day(p_text text) returns boolean
language plpgsql immutable as $$
begin
  return p_text ~ '^\d{4}-\d{2}-\d{2}$' and p_text::date is not null;
exception when datetime_field_overflow or invalid_datetime_format then
  return false;
end
$$;

create or replace function is_valid_setting(p_key text, p_value jsonb) returns boolean
language plpgsql stable as $$
declare
  rule jsonb := setting_rules() -> p_key;
  words text := p_value #>> '{}';
begin
  if rule = '"flag"' then return jsonb_typeof(p_value) = 'boolean'; end if;
  if jsonb_typeof(rule) = 'array' then
    return jsonb_typeof(p_value) = 'number' and words ~ '^\d{1,9}$' and words::int between (rule ->> 0)::int and (rule ->> 1)::int;
  elsif jsonb_typeof(p_value) <> 'string' then
    return false;
  elsif p_key = 'day_tz' then
    return words = 'Asia/Ho_Chi_Minh'; -- both sides count the days by it
  end if;
  return words = '-' or is_day(words);
end
$$;

-- Takes one setting at a time; the key comes out of the list above, never out of the request into a command.
create or replace function admin_update_settings(p_patch jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  name text;
  before jsonb;
begin
  perform require_admin();
  if jsonb_typeof(p_patch) = 'object' then
    select key into name from jsonb_object_keys(setting_rules()) key where p_patch ? key and (select count(*) from jsonb_object_keys(p_patch)) = 1;
  end if;
  if name is null then
    perform refuse_sentence('Mỗi lần chỉ đổi được 1 cấu hình có trong danh sách.', 'Change one of the listed settings at a time.');
  elsif not is_valid_setting(name, p_patch -> name) then
    perform refuse_sentence(
      format('%s không nhận giá trị này%s.', name, case when jsonb_typeof(setting_rules() -> name) = 'array'
        then format(' (từ %s đến %s)', setting_rules() -> name -> 0, setting_rules() -> name -> 1) else '' end),
      format('%s doesn’t take this value%s.', name, case when jsonb_typeof(setting_rules() -> name) = 'array'
        then format(' (%s to %s)', setting_rules() -> name -> 0, setting_rules() -> name -> 1) else '' end));
  end if;
  select to_jsonb(s) -> name into before from app_settings s for no key update;
  if before is distinct from p_patch -> name then
    execute format('update app_settings set %1$I = (jsonb_populate_record(null::app_settings, $1)).%1$I, updated_at = app_time() where id = 1', name) using p_patch;
    perform log_admin_action('update_settings', null, null, name, jsonb_build_object('changed', p_patch, 'before', jsonb_build_object(name, before)));
  end if;
  return admin_settings();
end
$$;
grant execute on function admin_settings(), admin_update_settings(jsonb) to authenticated;

-- ---------------------------------------------------------------------------------------------- too much at once

-- What members wrote lately, by table. Nobody waits for a lock here, so a few calls sent at once may pass together.
create table if not exists member_writes (user_id uuid not null, name text not null, at timestamptz not null default now());
create index if not exists member_writes_of_user on member_writes (user_id, at);
alter table member_writes enable row level security;

create or replace function limit_member_writes() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  writer uuid := auth.uid();
  s app_settings;
  here int;
  total int;
begin
  if writer is null or current_setting('app.settling', true) = 'on' then return null; end if;
  select * into s from app_settings;
  if s.rate_limit_window_sec = 0 then return null; end if;
  delete from member_writes where ctid = any (array(
    select ctid from member_writes where user_id = writer and at < now() - make_interval(secs => s.rate_limit_window_sec) for update skip locked));
  insert into member_writes values (writer, tg_table_name);
  select count(*) filter (where name = tg_table_name), count(*) into here, total from member_writes where user_id = writer;
  if here > s.rate_limit_max_table or total > s.rate_limit_max_total then
    perform refuse_sentence('Bạn thao tác nhanh quá, đợi một chút rồi thử lại nha.', 'That was a lot at once. Please wait a moment and try again.');
  end if;
  return null;
end
$$;

do $$
declare name text;
begin
  foreach name in array array['reports', 'app_reviews', 'feedback_replies', 'feedback_gifts', 'apps', 'app_blocks', 'mission_reports',
    'bug_reports', 'bug_messages'] loop
    execute format('create or replace trigger limit_member_writes after insert on %I for each statement execute function limit_member_writes()', name);
  end loop;
end $$;
-- Administrators hear of each of these.
create or replace trigger limit_member_writes after insert or update of proof_key, keep on paid_missions
  for each statement execute function limit_member_writes();
create or replace trigger limit_member_writes after insert or update of proof_key on donation_orders
  for each statement execute function limit_member_writes();
