-- Missions that pay money: created for an administrator to approve, joined with gems at stake.

-- The fee of so many days, in one count with those of the owner's unfinished paid missions: the first are free, each
-- further one costs a step more.
drop function if exists paid_day_fees(int, int);
create or replace function paid_day_fees(p_days int, p_offset int) returns bigint
language sql stable security definer set search_path = public as $$
  select coalesce(sum(vnd_day_fee_step * (day - vnd_day_fee_free_days)), 0)::bigint
  from app_settings, generate_series(p_offset + 1, p_offset + p_days) day
  where day > vnd_day_fee_free_days
$$;

create or replace function check_paid_mission(m missions, pm paid_missions) returns void
language plpgsql stable security definer set search_path = public as $$
declare
  s app_settings;
begin
  select * into s from app_settings;
  if length(m.title) < 3 then
    perform refuse_sentence('Tên nhiệm vụ phải từ 3 ký tự', 'Title must be at least 3 characters');
  elsif pm.reward % 1000 <> 0 or pm.reward not between s.vnd_min_reward and s.vnd_max_reward then
    perform refuse('vnd_reward_range');
  elsif pm.gem_stake not between gem_price(1) and 10 then
    perform refuse('vnd_gem_deposit_range');
  elsif pm.min_points not between 0 and 10000000 or pm.min_hearts not between 0 and 100000 or pm.min_gold not between 0 and 2
    or pm.min_streak not between 0 and 3650 then
    perform refuse('vnd_req_range');
  elsif m.kind = 'ab' and (m.max_participants not between 5 and 49 or m.max_participants % 2 = 0) then
    perform refuse('vnd_ab_people');
  elsif m.kind = 'ab' and (pm.reward_lose not between 0 and pm.reward or pm.reward_draw not between 0 and pm.reward
    or pm.reward_lose % 1000 <> 0 or pm.reward_draw % 1000 <> 0) then
    perform refuse('vnd_ab_reward');
  elsif m.kind = 'ab' and (m.image_a is null or m.image_b is null) then
    perform refuse('vnd_ab_images');
  elsif m.max_participants not between 1 and 50 then
    perform refuse_sentence('Số người tham gia phải từ 1 đến 50.', 'A mission takes 1 to 50 people.');
  elsif m.days not between 1 and 90 or m.kind = 'streak' and coalesce(m.streak_days, 0) not between 2 and 14 then
    perform refuse_sentence('Số ngày không hợp lệ.', 'Invalid number of days.');
  elsif m.min_words not between 0 and 200 or m.kind in ('daily', 'streak') and m.min_screens not between 1 and 10 then
    perform refuse_sentence('Mỗi bài cần từ 1 đến 10 ảnh và tối đa 200 từ.', 'A submission needs 1 to 10 images and at most 200 words.');
  end if;
end
$$;

drop function if exists create_vnd_mission(uuid, text, text, text, int, int, int, int, int, int, boolean, int, int, int, int, int,
  boolean, int, int, text, text);
create or replace function create_vnd_mission(
  p_app uuid, p_kind text, p_title text, p_description text, p_max_participants int, p_days int, p_reward_vnd int, p_min_screens int,
  p_min_words int, p_streak_days int, p_terms boolean, p_gem_deposit int, p_min_points int default 0, p_min_hearts int default 0,
  p_min_gold int default 0, p_min_streak int default 0, p_rating_block_repeat boolean default false, p_reward_lose int default 0,
  p_reward_draw int default 0, p_image_a text default null, p_image_b text default null, p_form uuid default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
  me uuid := app.owner_id;
  s app_settings;
  m missions;
  pm paid_missions;
  is_vote boolean := p_kind = 'ab';
  is_run boolean := p_kind = 'streak';
  earlier uuid;
  asked text := coalesce(p_form::text, md5(row('vnd', p_app, p_kind, p_title, p_description, p_max_participants, p_days, p_reward_vnd,
    p_min_screens, p_min_words, p_streak_days, p_gem_deposit, p_min_points, p_min_hearts, p_min_gold, p_min_streak, p_rating_block_repeat,
    p_reward_lose, p_reward_draw, p_image_a, p_image_b)::text));
begin
  perform require_device_ok(me);
  perform lock_profiles(me);
  select * into s from app_settings;
  earlier := find_created_mission(me, asked, p_form);
  if earlier is not null then return mission_record(earlier, me); end if;

  if not s.vnd_mission_enabled then perform refuse('vnd_disabled');
  elsif is_payment_blocked(me) then perform refuse('vnd_blocked');
  elsif p_terms is not true then perform refuse('vnd_terms_required');
  elsif coalesce(p_kind, '') not in ('daily', 'rating', 'streak', 'ab') then perform refuse('vnd_kind');
  elsif app.status not in ('active', 'draft', 'completed') then
    perform refuse_sentence('App này chưa tạo nhiệm vụ được lúc này.', 'This app can’t host a mission right now.');
  elsif app.paused_reason = 'inactive' then perform refuse('app_paused_inactive');
  end if;

  insert into missions (app_id, owner_id, wishes, currency, kind, title, description, max_participants, days, streak_days, reward,
    min_screens, min_words, block_repeat, image_a, image_b, status, opens_at)
  values (app.id, me, asked, 'vnd', p_kind, coalesce(text_within(p_title, 80), ''), text_within(p_description, 1000),
    coalesce(p_max_participants, 0), coalesce(p_days, 0), case when is_run then p_streak_days end, 0,
    case when p_kind in ('daily', 'streak') then coalesce(p_min_screens, 0) else 0 end,
    case when is_vote then 0 else coalesce(p_min_words, 0) end, p_kind = 'rating' and coalesce(p_rating_block_repeat, false),
    case when is_vote then own_picture(p_image_a, 'proofs', me) end, case when is_vote then own_picture(p_image_b, 'proofs', me) end,
    'pending_approval', app_time())
  returning * into m;

  pm.reward := coalesce(p_reward_vnd, 0);
  pm.reward_lose := case when is_vote then coalesce(p_reward_lose, 0) else 0 end;
  pm.reward_draw := case when is_vote then coalesce(p_reward_draw, 0) else 0 end;
  pm.gem_stake := gem_price(coalesce(p_gem_deposit, 0));
  pm.min_points := coalesce(p_min_points, 0);
  pm.min_hearts := coalesce(p_min_hearts, 0);
  pm.min_gold := coalesce(p_min_gold, 0);
  pm.min_streak := coalesce(p_min_streak, 0);
  perform check_paid_mission(m, pm);
  pm.per_tester := pm.reward * coalesce(m.streak_days, 1);
  pm.deposit := pm.per_tester * m.max_participants;
  pm.fee := s.vnd_fee_fixed + ceil(pm.deposit * s.vnd_fee_percent / 100.0)
    + paid_day_fees(m.days + coalesce(m.streak_days, 0), mission_day_offset(me, 'vnd', m.id));
  insert into paid_missions (mission_id, owner_id, owner_name, title, app_name, reward, reward_lose, reward_draw, per_tester, deposit, fee,
    code, gem_fee, gem_stake, min_points, min_hearts, min_gold, min_streak, terms_version)
  select m.id, me, display_name, m.title, app.name, pm.reward, pm.reward_lose, pm.reward_draw, pm.per_tester, pm.deposit, pm.fee,
    new_transfer_code('QM'), spend_gems(me, 1), pm.gem_stake, pm.min_points, pm.min_hearts, pm.min_gold, pm.min_streak, s.vnd_terms_version
  from profiles where id = me;
  perform notify_admins('vnd_desk', 'Nhiệm vụ trả tiền chờ duyệt: ' || m.title, 'A paid mission to approve: ' || m.title, null, null,
    jsonb_build_object('route', '/missions/' || m.id), me);
  return mission_record(m.id, me);
end
$$;

-- ---------------------------------------------------------------------------------------------- joining

create or replace function has_proven_app(p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from apps a, app_settings s
    where owner_id = p_user and (a.production_at <= app_time() - make_interval(days => vnd_prod_min_days)
      or day_at(app_time()) - day_at(first_opened_at) - (
        select coalesce(sum(coalesce(to_day, day_at(app_time())) - from_day), 0) from app_pauses p where p.app_id = a.id) >= vnd_prod_min_days))
$$;

create or replace function paid_join_block(p_mission uuid, p_user profiles) returns text
language sql stable security definer set search_path = public as $$
  select case
    when not has_proven_app(p_user.id) then 'vnd_no_app'
    when exists (select from quota_penalties where user_id = p_user.id and day = quota_day() - 1) then 'vnd_quota_yesterday'
    when p_user.points < min_points then 'vnd_req_points'
    when p_user.hearts < min_hearts then 'vnd_req_hearts'
    when p_user.gold_bars < min_gold then 'vnd_req_gold'
    when p_user.longest_streak < min_streak then 'vnd_req_streak'
    when gem_count(p_user.id) < gem_price(gem_stake) then 'vnd_no_gem' end
  from paid_missions where mission_id = p_mission
$$;

create or replace function join_vnd_mission(p_mission uuid, p_terms boolean, p_accept_risk boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  m missions := lock_mission(p_mission, me);
  pm paid_missions;
  block text;
begin
  select * into pm from paid_missions where mission_id = m.id;
  if pm.mission_id is null then perform refuse('forbidden'); end if;
  -- The same call again, whose answer got lost.
  if exists (select from mission_members where mission_id = m.id and user_id = me and is_just_done(joined_at)) then return; end if;
  if m.status = 'paused' then perform refuse('mission_paused'); end if;
  block := mission_record(m.id, me) ->> 'join_block';
  if block like 'vnd\_%' then perform refuse(block);
  elsif block is not null then perform refuse_to_join(block, m, me);
  elsif p_terms is not true then perform refuse('vnd_terms_required');
  elsif p_accept_risk is not true and (escrow_of(m.id)).received < pm.deposit + pm.fee then perform refuse('vnd_risk_confirm');
  end if;
  insert into mission_members (mission_id, user_id, deposit, next_day, gems)
  values (m.id, me, 0, case when m.kind = 'streak' then day_at(app_time()) + 1 end, spend_gems(me, pm.gem_stake, 'vnd_no_gem'));
  perform schedule_mission(m.id);
end
$$;

-- ---------------------------------------------------------------------------------------------- stakes

-- With the last acceptance, or when nobody is to lose anything by the mission's end.
create or replace function return_gem_stake(p_mission uuid, p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  staked int;
begin
  update mission_members set gems_back = true
  where mission_id = p_mission and user_id = p_user and gems > 0 and not gems_back and failed_at is null
  returning gems into staked;
  perform return_gems(p_user, coalesce(staked, 0));
end
$$;

-- The Supreme Council has overturned the acceptance: takes what the tester still has of it.
create or replace function take_back_gem_stake(p_mission uuid, p_user uuid) returns void
language sql security definer set search_path = public as $$
  with taken as (
    update mission_members set gems_back = false, gems = least(gems, gem_count(p_user))
    where mission_id = p_mission and user_id = p_user and gems_back returning gems)
  update profiles set gems_spent = gems_spent + gems from taken where id = p_user
$$;

-- ---------------------------------------------------------------------------------------------- the record

-- What a paid mission's record has beside that of others. Where the deposit goes is for its owner.
create or replace function paid_mission_record(p_mission missions, p_viewer profiles) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'currency', 'vnd', 'reward_vnd', pm.reward, 'reward_vnd_per_person', pm.per_tester, 'reward_vnd_lose', pm.reward_lose,
    'reward_vnd_draw', pm.reward_draw, 'escrow_required', pm.deposit, 'fee_vnd', pm.fee, 'escrow_total', pm.deposit + pm.fee,
    'escrow_received', e.received, 'escrow_full', e.received >= pm.deposit + pm.fee, 'gold_deposit', 0, 'gem_deposit', gem_price(pm.gem_stake),
    'terms_version', pm.terms_version,
    'req', jsonb_build_object('min_points', pm.min_points, 'min_hearts', pm.min_hearts, 'min_gold', pm.min_gold, 'min_streak', pm.min_streak,
      'mine', jsonb_build_object('points', p_viewer.points, 'hearts', p_viewer.hearts, 'gold', p_viewer.gold_bars,
        'streak', p_viewer.longest_streak))
  ) || case when p_mission.owner_id = p_viewer.id then jsonb_build_object(
    'escrow_held', e.held, 'escrow_code', pm.code, 'transfer_content', pm.code, 'reject_reason', pm.reject_reason,
    'bank', jsonb_build_object('code', s.vnd_bank_code, 'account', s.vnd_bank_account, 'holder', s.vnd_bank_holder),
    'payouts_open', (select count(*) from payouts where mission_id = pm.mission_id and is_open_payout(status))
  ) else '{}' end || coalesce((
    select jsonb_build_object('my_gem_held', case when result is null then gems else 0 end, 'my_gem_result', result, 'my_payouts', (
      select coalesce(jsonb_agg(jsonb_build_object('id', id, 'report_id', report_id, 'amount', amount, 'status', status) order by created_at), '[]')
      from payouts where mission_id = pm.mission_id and tester_id = p_viewer.id))
    from (
      select gems, case when gems = 0 then null when gems_back then 'refunded' when failed_at is not null or p_mission.status = 'finished'
        and not exists (select from mission_reports r where r.mission_id = pm.mission_id and r.user_id = p_viewer.id and open_until is not null)
        then 'lost' end as result
      from mission_members where mission_id = pm.mission_id and user_id = p_viewer.id) mine), '{}')
  from paid_missions pm, escrow_of(pm.mission_id) e, app_settings s
  where pm.mission_id = p_mission.id
$$;

grant execute on function create_vnd_mission(uuid, text, text, text, int, int, int, int, int, int, boolean, int, int, int, int, int,
  boolean, int, int, text, text, uuid), join_vnd_mission(uuid, boolean, boolean) to authenticated;
