-- Creating a mission: what it may ask and offer, and what it costs.

-- The fee of so many days. They follow on the days that the owner's unfinished missions still have, and each costs more.
create or replace function mission_day_fees(p_days int, p_offset int) returns int
language sql stable security definer set search_path = public as $$
  select sum(mission_day_fee + mission_day_fee_step * (day - 1))::int
  from app_settings, generate_series(p_offset + 1, p_offset + p_days) day
$$;

-- One that hasn't opened yet counts as if it did today.
create or replace function mission_days_left(p_mission missions) returns int
language sql stable as $$
  select case when p_mission.status in ('scheduled', 'pending_approval') then p_mission.days + coalesce(p_mission.streak_days, 0)
    when p_mission.status = 'open' then day_at(p_mission.ends_at - interval '1 second') - day_at(app_time())
    when p_mission.status = 'paused' then day_at(p_mission.ends_at - interval '1 second') - day_at(p_mission.paused_at) else 0 end
$$;

drop function if exists mission_day_offset(uuid);
create or replace function mission_day_offset(p_user uuid, p_currency text default 'points', p_without uuid default null) returns int
language sql stable security definer set search_path = public as $$
  select coalesce(sum(greatest(mission_days_left(m), 0)), 0)::int
  from missions m where owner_id = p_user and currency = p_currency and status not in ('finished', 'cancelled') and id is distinct from p_without
$$;

create or replace function my_mission_day_offset() returns jsonb
language sql security definer set search_path = public as $$
  select jsonb_build_object('points', mission_day_offset(caller()), 'vnd', mission_day_offset(caller(), 'vnd'))
$$;

-- Nobody may offer less for a day's work than the five best running missions do on average; missing ones count 0.
create index if not exists missions_best_paid on missions ((reward::numeric / coalesce(streak_days, 1)) desc)
  where status = 'open' and currency = 'points';
create or replace function mission_min_reward_per_day() returns int
language sql stable security definer set search_path = public as $$
  select greatest(20, (select mission_min_reward from app_settings), ceil(sum(per_day) / 5))::int
  from (
    select reward::numeric / coalesce(streak_days, 1) as per_day from missions where status = 'open' and currency = 'points' order by 1 desc limit 5
  ) best
$$;
grant execute on function my_mission_day_offset(), mission_min_reward_per_day() to authenticated;

create or replace function check_new_mission(p_mission missions) returns void
language plpgsql stable security definer set search_path = public as $$
declare
  m missions := p_mission;
  stars int := (select play_stars from profiles where id = m.owner_id);
  most int := case when m.kind = 'rating' then least(greatest(floor(sqrt(greatest(stars, 0)))::int, 2), 201) else 201 end;
  least_reward int := least(mission_min_reward_per_day() * coalesce(m.streak_days, 1), 2000);
begin
  if length(m.title) < 3 then
    perform refuse_sentence('Tên nhiệm vụ phải từ 3 ký tự', 'Title must be at least 3 characters');
  elsif m.kind = 'ab' and (m.max_participants not between 5 and 201 or m.max_participants % 2 = 0) then
    perform refuse_sentence('Số người bình chọn phải là số lẻ từ 5 đến 201.', 'The number of voters must be odd, from 5 to 201.');
  elsif m.max_participants not between 2 and most then
    perform refuse_sentence(format('Số người tham gia phải từ 2 đến %s.', most), format('A mission takes 2 to %s people.', most));
  elsif m.days not between 1 and 14 or m.streak_days not between 2 and 14 or m.kind = 'streak' and m.streak_days is null then
    perform refuse_sentence('Số ngày không hợp lệ (tối đa 14).', 'Invalid number of days (at most 14).');
  elsif m.reward not between least_reward and 2000 then
    perform refuse_sentence(format('Thưởng phải từ %s đến 2000 điểm.', least_reward),
      format('The reward must be %s to 2000 points.', least_reward));
  elsif abs(m.reward_lose) > m.reward or abs(m.reward_draw) > m.reward then
    perform refuse_sentence('Điểm thua / hòa không được vượt quá điểm thắng.',
      'Lose and draw points can’t be more than the win points.');
  elsif m.min_words not between 0 and 200 or m.kind in ('daily', 'streak') and m.min_screens not between 1 and 10 then
    perform refuse_sentence('Mỗi bài cần từ 1 đến 10 ảnh và tối đa 200 từ.', 'A submission needs 1 to 10 images and at most 200 words.');
  elsif m.kind = 'ab' and (m.image_a is null or m.image_b is null) then
    perform refuse_sentence('Chọn đủ ảnh phương án A và B', 'Pick an image for both option A and option B');
  end if;
end
$$;

-- Whoever hires testers must hold a multiple of the charge.
create or replace function require_mission_points(p_user uuid, p_charge int) returns void
language plpgsql stable security definer set search_path = public as $$
declare
  needed int := p_charge * (select greatest(mission_min_points_x, 1) from app_settings);
  balance int := (select points from profiles where id = p_user);
begin
  if balance < needed then perform refuse('insufficient_points', format('%s / %s', balance, needed)); end if;
end
$$;

-- The mission that came of the same call before, when only its answer got lost. A form names itself, and whatever it sends
-- makes one mission. Other calls are known by all that they ask for, but not for long: another mission like it may be meant.
create or replace function find_created_mission(p_owner uuid, p_wishes text, p_form uuid) returns uuid
language sql stable security definer set search_path = public as $$
  select id from missions
  where owner_id = p_owner and wishes = p_wishes and status not in ('finished', 'cancelled')
    and (p_form is not null or created_at > app_time() - interval '1 minute')
$$;

drop function if exists create_mission(uuid, text, text, text, int, int, int, int, int, boolean, int, boolean, int, int, text, text);
-- The reward of all places is locked; the fee, a gem and a slot pay for the mission.
create or replace function create_mission(
  p_app uuid, p_kind text, p_title text, p_description text, p_max_participants int, p_days int, p_reward int,
  p_min_screens int, p_min_words int, p_instant boolean, p_streak_days int, p_rating_block_repeat boolean,
  p_reward_lose int default 0, p_reward_draw int default 0, p_image_a text default null, p_image_b text default null,
  p_form uuid default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
  me uuid := app.owner_id;
  s app_settings;
  m missions;
  day_fees int;
  is_vote boolean := p_kind = 'ab';
  earlier uuid;
  asked text := coalesce(p_form::text, md5(row(p_app, p_kind, p_title, p_description, p_max_participants, p_days, p_reward,
    p_min_screens, p_min_words, p_instant, p_streak_days, p_rating_block_repeat, p_reward_lose, p_reward_draw,
    p_image_a, p_image_b)::text));
begin
  perform require_device_ok(me);
  perform lock_profiles(me);
  select * into s from app_settings;
  earlier := find_created_mission(me, asked, p_form);
  if earlier is not null then return mission_record(earlier, me); end if;

  if app.status not in ('active', 'draft', 'completed') or coalesce(p_kind, '') not in ('daily', 'rating', 'streak', 'ab') then
    perform refuse_sentence('App này chưa tạo nhiệm vụ được lúc này.', 'This app can’t host a mission right now.');
  elsif app.paused_reason = 'inactive' then
    perform refuse('app_paused_inactive');
  end if;
  perform require_quota(me, 'mission');
  perform require_perk_slot(me);

  insert into missions (app_id, owner_id, wishes, kind, title, description, max_participants, days, streak_days, reward,
    reward_lose, reward_draw, min_screens, min_words, block_repeat, image_a, image_b, instant, opens_at)
  values (app.id, me, asked, p_kind, coalesce(text_within(p_title, 80), ''), text_within(p_description, 1000),
    coalesce(p_max_participants, 0), coalesce(p_days, 0), case when p_kind = 'streak' then coalesce(p_streak_days, 0) end,
    coalesce(p_reward, 0), case when is_vote then coalesce(p_reward_lose, 0) else 0 end,
    case when is_vote then coalesce(p_reward_draw, 0) else 0 end,
    case when p_kind in ('daily', 'streak') then coalesce(p_min_screens, 0) else 0 end,
    case when is_vote then 0 else coalesce(p_min_words, 0) end, p_kind = 'rating' and coalesce(p_rating_block_repeat, false),
    case when is_vote then own_picture(p_image_a, 'proofs', me) end,
    case when is_vote then own_picture(p_image_b, 'proofs', me) end, coalesce(p_instant, false),
    app_time() + case when p_instant then 0 else random() end * make_interval(hours => s.mission_publish_hours))
  returning * into m;
  perform check_new_mission(m);

  day_fees := mission_day_fees(m.days, mission_day_offset(me, 'points', m.id));
  m.fee := ceil(m.reward * m.max_participants * s.mission_fee_percent / 100.0) + day_fees
    + case when m.instant then s.mission_instant_fee + m.reward * m.max_participants + day_fees else 0 end;
  perform require_mission_points(me, m.reward * m.max_participants + m.fee);
  perform spend_gems(me, 1);
  perform book_points(me, -m.reward * m.max_participants, 'mission_escrow', 'missions', m.id::text, m.title);
  perform book_points(me, -m.fee, 'mission_fee', 'missions', m.id::text, m.title);
  update missions set fee = m.fee where id = m.id;
  perform advance_mission(m.id);
  return mission_record(m.id, me);
end
$$;
grant execute on function create_mission(
  uuid, text, text, text, int, int, int, int, int, boolean, int, boolean, int, int, text, text, uuid) to authenticated;
