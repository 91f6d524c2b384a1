-- A mission as the application reads it. What is null is left out.

-- What keeps a viewer out of every mission: before anything else, and when nothing else does.
create or replace function mission_barriers(p_viewer uuid, out locked text, out untested text)
language sql stable security definer set search_path = public as $$
  select case when is_locked(p_viewer) or p.strike_locked_until > app_time() then 'banned'
      when device_block_reason(p_viewer) is not null then 'device' end,
    case when mission_reports_missing(p_viewer) > 0 then 'few_reports'
      when not exists (select from reports where tester_id = p_viewer and is_valid_report(status)
        and created_at > app_time() - make_interval(days => s.mission_eligible_days)) then 'no_report' end
  from profiles p, app_settings s where p.id = p_viewer
$$;

create or replace function has_rated_in_mission(p_user uuid, p_app uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from mission_reports r join missions m on m.id = r.mission_id
    where r.user_id = p_user and r.status = 'accepted' and m.kind = 'rating' and m.app_id = p_app)
$$;

-- Each day of a run counts when it was sent, other work when it was accepted.
create or replace function is_mission_work_done(r mission_reports) returns boolean
language sql immutable as $$ select r.status = 'accepted' or r.status = 'logged' and r.streak_index is not null $$;

-- Why the owner can't resume a paused mission yet.
create or replace function mission_resume_block(p_mission missions) returns text
language sql stable security definer set search_path = public as $$
  select case when a.status = 'draft' and a.paused_reason = 'inactive' then 'app_paused_inactive'
    when not exists (select from reports
      where tester_id = a.owner_id and created_at > p_mission.paused_at and is_valid_report(status)) then 'report_required_to_reopen' end
  from apps a where a.id = p_mission.app_id
$$;

-- `rows`: the missions that its callers join are then found by their keys, however many there are.
create or replace function mission_records(p_missions uuid[], p_viewer uuid) returns table (key uuid, record jsonb)
language plpgsql stable security definer set search_path = public rows 10 as $$
declare
  me profiles;
  people uuid[] := accounts_of(p_viewer);
  administrator boolean := is_admin(p_viewer);
  today date := day_at(app_time());
  barrier record;
begin
  select * into me from profiles where id = p_viewer;
  select * into barrier from mission_barriers(p_viewer);

  return query
  select m.id, jsonb_strip_nulls(jsonb_build_object(
    'id', m.id, 'app_id', m.app_id, 'app_name', a.name, 'app_icon', a.icon_url, 'package_name', a.package_name,
    'app_production', a.production_at is not null, 'owner_name', o.display_name,
    'kind', m.kind, 'title', m.title, 'description', m.description, 'instant', m.instant,
    'status', case when m.status = 'open' and joined.members >= m.max_participants then 'running' else m.status end,
    'max_participants', m.max_participants, 'members_count', joined.members,
    'days', m.days, 'open_days', m.days, 'streak_days', m.streak_days,
    'days_left', case when m.status = 'open' then ceil(extract(epoch from m.ends_at - app_time()) / 86400)::int end,
    'join_until', m.join_until, 'created_at', m.created_at, 'finished_at', m.finished_at,
    'reward_per_day', m.reward, 'reward_per_person', m.reward, 'reward_lose', m.reward_lose, 'reward_draw', m.reward_draw,
    'min_screens', m.min_screens, 'min_words', m.min_words, 'rating_block_repeat', m.block_repeat,
    'ab_image_a', m.image_a, 'ab_image_b', m.image_b, 'ab_winner', m.winner, 'ab_votes_a', m.votes_a, 'ab_votes_b', m.votes_b,
    'can_admin_end', administrator and m.status in ('scheduled', 'open', 'paused'),
    'my_kept', mark.kept, 'my_max_reports', coalesce(m.streak_days, 1),
    'join_block', case
      when me.is_anonymous is not false then 'guest'
      when m.owner_id = p_viewer then 'owner'
      when mine.user_id is not null then 'joined'
      when m.status = 'open' and joined.members >= m.max_participants then 'full'
      when m.status <> 'open' or m.join_until <= app_time() then 'not_open'
      when barrier.locked is not null then barrier.locked
      when m.owner_id = any (people) or joined.by_same_phone then 'same_device'
      when m.block_repeat and has_rated_in_mission(p_viewer, m.app_id) then 'already_rated'
      when barrier.untested is not null then barrier.untested
      when m.currency = 'vnd' then paid_join_block(m.id, me)
      when me.points < m.reward then 'no_points' end
  ) || case when m.owner_id = p_viewer then jsonb_build_object(
    'is_owner', true, 'form_id', replace(m.wishes, '-', ''),
    'escrow_points', m.reward * m.max_participants, 'fee_points', m.fee, 'paid_points', m.paid, 'refunded_points', m.refunded,
    'pending_reviews', (select count(*) from mission_reports r where r.mission_id = m.id and r.status = 'pending'),
    'resume_block', case when m.status = 'paused' then mission_resume_block(m) end
  ) else '{}' end || case when mine.user_id is not null then jsonb_build_object(
    'is_member', true,
    'my_reports_done', work.done, 'my_pending', work.pending,
    'my_today', work.today, 'my_failed', mine.failed_at is not null, 'my_points', mine.earned,
    'my_deposit_points', mine.deposit, 'my_deposit_refunded', mine.refunded, 'my_choice', last.choice,
    'my_rejected', case when last.status = 'rejected' then jsonb_build_object(
      'reason', last.review_reason, 'dispute_open', last.is_disputed) end,
    'can_submit', m.status = 'open' and mine.failed_at is null and case when m.kind = 'streak'
      then mine.next_day is not null and not work.today
      else work.done + work.pending = 0 and last.is_disputed is not true end
  ) else '{}' end || case when m.currency = 'vnd' then paid_mission_record(m, me) else '{}' end)
  from missions m
    join apps a on a.id = m.app_id
    join profiles o on o.id = m.owner_id
    left join mission_members mine on mine.mission_id = m.id and mine.user_id = p_viewer
    left join mission_marks mark on mark.mission_id = m.id and mark.user_id = p_viewer
    left join lateral (
      select count(*)::int + m.places_gone as members, bool_or(user_id = any (people)) as by_same_phone
      from mission_members where mission_id = m.id) joined on true
    left join lateral (
      select count(*) filter (where is_mission_work_done(r)) as done, count(*) filter (where status = 'pending') as pending,
        coalesce(bool_or(day = today and status <> 'rejected'), false) as today
      from mission_reports r where mission_id = m.id and user_id = mine.user_id) work on mine.user_id is not null
    left join lateral (
      select status, choice, review_reason, disputed_at is not null and verdict is null as is_disputed
      from mission_reports where mission_id = m.id and user_id = mine.user_id
      order by status = 'accepted' desc, created_at desc limit 1) last on mine.user_id is not null -- the one that counts
  where m.id = any (p_missions);
end
$$;

create or replace function mission_record(p_mission uuid, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select record from mission_records(array[p_mission], p_viewer)
$$;

-- ---------------------------------------------------------------------------------------------- one mission's page

create or replace function mission_members_json(p_mission uuid, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
    'user_id', p.id, 'display_name', p.display_name, 'avatar_url', p.avatar_url, 'play_stars', p.play_stars,
    'reports_done', (select count(*) from mission_reports r
      where r.mission_id = m.mission_id and r.user_id = m.user_id and is_mission_work_done(r)),
    'points_earned', m.earned, 'failed_at', m.failed_at, 'is_me', p.id = p_viewer)) order by m.joined_at), '[]')
  from mission_members m join profiles p on p.id = m.user_id where m.mission_id = p_mission
$$;

-- The owner reads everybody's submissions, a tester the own. Those of testers who wait for a review come first, the
-- newest of each on top: a run of days is judged as a whole.
create or replace function mission_reports_json(p_mission missions, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
      'id', r.id, 'user_id', r.user_id, 'display_name', t.display_name, 'avatar_url', t.avatar_url,
      'day', r.day, 'streak_index', r.streak_index, 'status', r.status, 'comment', r.comment, 'images', r.images,
      'choice', r.choice, 'points_awarded', r.points, 'settled', r.settled, 'review_reason', r.review_reason,
      'auto_accepted', r.auto_accepted, 'due_at', case when r.status = 'pending' then r.open_until end, 'case_id', r.case_id,
      'is_mine', r.user_id = p_viewer,
      'can_review', t.owned and r.status = 'pending',
      'can_reply', t.owned,
      'can_dispute', r.user_id = p_viewer and r.status = 'rejected' and r.disputed_at is null
        and coalesce(r.open_until > app_time(), false),
      'replies', case when f.answered then replies_json(r.id) end,
      'gifts', case when f.answered then gifts_json(r.id) end
    ) || t.gift) order by t.waits desc, t.latest desc, r.user_id, r.created_at desc), '[]')
  from (
    select m.user_id, p.display_name, p.avatar_url, p_mission.owner_id = p_viewer as owned, max(r.created_at) as latest,
      bool_or(r.status = 'pending') as waits,
      case when p_mission.owner_id = p_viewer then gift_state(p_viewer, m.user_id) else '{}' end as gift
    from mission_members m join profiles p on p.id = m.user_id join mission_reports r using (mission_id, user_id)
    where m.mission_id = p_mission.id and p_viewer in (p_mission.owner_id, m.user_id)
    group by m.user_id, p.id
  ) t
    join mission_reports r on r.mission_id = p_mission.id and r.user_id = t.user_id,
    lateral (select exists (select from feedback_replies where subject_id = r.id)
      or exists (select from feedback_gifts where subject_id = r.id) as answered) f
$$;

create or replace function mission_detail(p_mission uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := caller();
  m missions;
begin
  perform settle_due();
  select * into m from missions where id = p_mission and (status not in ('scheduled', 'pending_approval') or owner_id = viewer or is_admin(viewer));
  if m.id is null then
    perform refuse_sentence('Không tìm thấy nhiệm vụ này.', 'This mission no longer exists.');
  end if;
  return mission_record(m.id, viewer) || jsonb_build_object(
    'members', mission_members_json(m.id, viewer), 'reports', mission_reports_json(m, viewer));
end
$$;
grant execute on function mission_detail(uuid) to authenticated;
