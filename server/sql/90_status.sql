-- What a member sees of himself: the status record and the statistics, gathered from every subsystem.

-- The settings that everybody may read, as the column rights of the table say.
create or replace function public_settings() returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_object_agg(key, value)
  from app_settings s, jsonb_each(to_jsonb(s))
  where has_column_privilege('anon', 'app_settings', key, 'select')
$$;

-- What every screen knows about the signed-in user. A subsystem's own part comes from its function, called by name below.
create or replace function my_status() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  my_apps uuid[];
  blocked text;
  admin boolean := is_admin(caller());
  answer jsonb;
begin
  update profiles set last_seen_at = app_time()
  where id = caller() and (last_seen_at is null or last_seen_at < app_time() - interval '5 minutes');
  -- A released phone goes to the next account that opens the application there, which has registered it long ago.
  update devices set owner_id = caller()
  where owner_id is null and device_id = (select device_id from profiles where id = caller());
  perform settle_due();
  select * into me from profiles where id = caller();
  if me.id is null then return '{"has_profile": false}'; end if;
  select coalesce(array_agg(id), '{}') into my_apps from apps where owner_id = me.id;
  blocked := device_block_reason(me.id);

  answer := jsonb_build_object(
    'has_profile', true, 'id', me.id, 'display_name', me.display_name, 'email', me.email, 'avatar_url', me.avatar_url,
    'created_at', me.created_at, 'role', case when admin then 'admin' else 'member' end, 'is_admin', admin,
    'banned', is_locked(me), 'banned_until', case when is_locked(me) then me.banned_until end,
    'points', me.points, 'gold_bars', me.gold_bars, 'chips', me.chips, 'play_stars', me.play_stars,
    'gems', gem_balance(me.id), 'donate_show', me.donate_show, 'donate_badge', me.donate_badge,
    'name_changes', me.name_changes, 'name_change_fee', name_change_fee(me),
    'rules_accepted_at', me.rules_accepted_at, 'group_email', me.group_email,
    'group_join_claimed_at', me.group_join_claimed_at, 'group_joined_verified_at', me.group_joined_verified_at,
    'onboarding', me.onboarding
  ) || jsonb_build_object(
    'device_id', me.device_id, 'is_emulator', me.is_emulator, 'device_blocked', blocked is not null,
    'device_block_reason', blocked, 'device_owner_name', (
      select p.display_name from devices d join profiles p on p.id = d.owner_id
      where d.device_id = me.device_id and d.owner_id <> me.id),
    'daily_streak', me.daily_streak, 'daily_streak_day', me.daily_streak_day, 'longest_streak', me.longest_streak,
    'qualifying_streaks', me.gold_streak, 'apps_completed', me.apps_completed,
    'last_penalty', (
      select jsonb_build_object('day', day, 'missing', missing, 'percent', percent, 'points_cut', points_cut)
      from quota_penalties where user_id = me.id and day >= quota_day() - 7 order by day desc limit 1),
    'unread_notifications', (select count(*) from notifications where user_id = me.id and read_at is null),
    'reports_total', (select count(*) from reports where tester_id = me.id and status not in ('self', 'guest')),
    'my_apps_count', cardinality(my_apps),
    'pending_reviews', (
      select count(*) from reports where app_id = any (my_apps) and status in ('pending', 'suspect')),
    -- An accepted one waits, too: for the first tester who can install the app.
    'proof_pending', exists (
      select from (select distinct on (app_id) status from app_proofs where app_id = any (my_apps) and kind = 'group'
        order by app_id, created_at desc) latest
      where status <> 'rejected'),
    'proof_rejected', coalesce((
      select status = 'rejected' from app_proofs where app_id = any (my_apps) and kind = 'group'
      order by created_at desc limit 1), false),
    'rank_all', leaderboard_rank('all', me.id), 'rank_week', leaderboard_rank('week', me.id),
    'strike_locked_until', case when me.strike_locked_until > app_time() then me.strike_locked_until end
  ) || jsonb_build_object(
    'mission_reports_missing', mission_reports_missing(me.id),
    'admin_pending_completion', 0, 'admin_pending_proofs', 0, 'admin_hidden_apps', 0,
    'settings', public_settings()
  );
  select answer || jsonb_build_object('strike_limit', council_strikes, 'required_streaks', 1,
    'streak_for_group', streak_for_group, 'group_size', group_size) into answer from app_settings;
  if admin then
    answer := answer || jsonb_build_object(
      'admin_pending_completion', (select count(*) from app_proofs f where kind = 'completion' and awaits_admin(f)),
      'admin_pending_proofs', (select count(*) from app_proofs where kind = 'group' and status = 'pending'),
      'admin_hidden_apps', (select count(*) from apps where apps.status = 'hidden'));
  end if;

  return answer || status_missions(me.id) || status_groups(me.id) || status_council(me.id);
end
$$;

-- The member's own statistics.
create or replace function my_hub(p_days int default 30) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  today date := quota_day();
  first_day date := today - least(greatest(p_days, 1), 366) + 1;
  restore jsonb;
begin
  perform settle_due();
  select * into me from profiles where id = caller();
  if me.id is null then perform refuse('forbidden'); end if;
  perform refresh_leaderboards_if_moved();
  restore := quota_restore_status(me.id);

  return jsonb_build_object(
    'points', me.points, 'longest_streak', me.longest_streak, 'apps_completed', me.apps_completed,
    'daily_streak', me.daily_streak,
    'quota_restore', case when (restore ->> 'lost')::int > 0 then restore end,
    'ranks', (
      select coalesce(jsonb_object_agg(r.period, jsonb_build_object('rank', r.rank, 'points', r.points,
        'total', (select max(rank) from leaderboard_rows t where t.period = r.period))), '{}')
      from leaderboards l join leaderboard_rows r on r.period = l.period and r.user_id = me.id),
    'by_reason', (
      select coalesce(jsonb_object_agg(reason, points), '{}')
      from (select reason, sum(delta) as points from point_ledger where user_id = me.id group by reason) sums),
    'days', (
      select jsonb_agg(jsonb_build_object('day', day, 'earned', earned, 'lost', lost, 'net', earned + lost,
        'reports', reports) order by day)
      from (
        select d::date as day,
          coalesce(sum(l.delta) filter (where l.delta > 0), 0) as earned,
          coalesce(sum(l.delta) filter (where l.delta < 0), 0) as lost,
          (select count(*) from reports r where r.tester_id = me.id and r.day = d::date and r.status <> 'self') as reports
        from generate_series(first_day, today, interval '1 day') d
        left join point_ledger l on l.user_id = me.id and day_at(l.created_at) = d::date
        group by d
      ) days),
    'penalties', (
      select coalesce(jsonb_agg(jsonb_build_object('day', day, 'required', required, 'done', done, 'missing', missing,
        'percent', percent, 'points_cut', points_cut) order by day desc), '[]')
      from quota_penalties where user_id = me.id),
    'penalties_count', (select count(*) from quota_penalties where user_id = me.id),
    'penalties_points', (select coalesce(sum(points_cut), 0) from quota_penalties where user_id = me.id)
  ) || (
    select jsonb_build_object('reports_total', count(*), 'reports_valid', count(*) filter (where status = 'accepted'),
      'reports_rejected', count(*) filter (where status = 'rejected'),
      'reports_invalid', count(*) filter (where status = 'invalid'),
      'days_active', count(distinct day), 'apps_tested', count(distinct app_id))
    from reports where tester_id = me.id and status not in ('self', 'guest')
  ) || jsonb_build_object(
    'gifts_received', (select coalesce(sum(amount), 0) from feedback_gifts where receiver_id = me.id),
    'gifts_sent', (select coalesce(sum(amount), 0) from feedback_gifts where giver_id = me.id),
    'reviews_written', (select count(*) from app_reviews where reviewer_id = me.id),
    'reviews_rewarded', (select count(*) from app_reviews where reviewer_id = me.id and rewarded),
    'releases_confirmed', (select count(*) from release_confirms where tester_id = me.id),
    'my_apps', (select count(*) from apps where owner_id = me.id),
    'reports_received', (
      select count(*) from reports r join apps a on a.id = r.app_id where a.owner_id = me.id and r.tester_id <> me.id),
    'completion_proofs_approved', (
      select count(*) from app_proofs f join apps a on a.id = f.app_id
      where a.owner_id = me.id and f.kind = 'completion' and f.status = 'approved')
  ) || hub_groups(me.id);
end
$$;
grant execute on function my_status(), my_hub(int) to authenticated;
