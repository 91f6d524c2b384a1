-- What members read of groups: their own place in them, one group with its members, and the groups that look for some.

create or replace function group_member_name(p_user uuid) returns text
language sql stable security definer set search_path = public as $$ select display_name from profiles where id = p_user $$;

-- A group as one member sees it; of the others it tells how many they are and who leads them.
create or replace function group_record(p_group test_groups, p_viewer uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  g test_groups := p_group;
  s app_settings;
  me group_members;
  leader uuid := group_leader(g.id);
  installs record;
  tests record;
  vote group_votes;
  waiting int;
begin
  select * into s from app_settings;
  select * into me from group_members where group_id = g.id and user_id = p_viewer;
  select * into installs from group_installs(g.id, coalesce(g.ended_at, app_time()), p_viewer);
  select * into tests from group_tests(g.id, quota_day(), p_viewer);
  select * into vote from group_votes where group_id = g.id and result is null;
  waiting := group_count(g.id);
  return jsonb_strip_nulls(jsonb_build_object(
    'id', g.id, 'seq', g.seq, 'kind', g.kind, 'status', g.status, 'size', g.size, 'member_count', waiting,
    'install_deadline', g.install_deadline, 'start_day', g.start_day, 'end_day', g.end_day,
    'dissolved_at', case when g.status = 'dissolved' then g.ended_at end,
    'day_index', least(greatest(quota_day() - g.start_day + 1, 0), g.end_day - g.start_day + 1),
    'total_days', coalesce(g.end_day - g.start_day + 1, s.group_days),
    'installed_all_at', installs.complete_at, 'apps_total', installs.required, 'apps_installed', installs.done,
    'today_required', tests.required, 'today_done', tests.done,
    'penalized', me.penalized, 'gold_held', case when me.gold_result is null then me.deposit end, 'gold_result', me.gold_result,
    'needs_rating', case when g.status = 'completed' and me.left_at is null then unrated_group_apps(g.id, p_viewer) end,
    'open_vote_id', vote.id,
    'my_ballot', (select agree from group_ballots where vote_id = vote.id and user_id = p_viewer)
  ) || case when g.kind = 'custom' then jsonb_build_object(
    'title', g.title, 'leader_name', group_member_name(leader), 'is_leader', leader = p_viewer, 'has_password', g.password is not null,
    'min_points', g.min_points, 'min_stars', g.min_stars, 'min_hearts', g.min_hearts, 'min_gold', g.min_gold,
    'refund_if_cancel', case when g.status = 'forming' then refund_to(p_viewer, g, self_run_refund(g)) end,
    'cancel_days', (self_run_terms()).custom_cancel_days
  ) else jsonb_build_object(
    'early_min', s.group_early_min, 'early_vote_open', g.status = 'forming' and waiting >= s.group_early_min,
    'start_now_votes', (select count(*) from group_members where group_id = g.id and left_at is null and start_now),
    'my_start_vote', me.start_now
  ) end);
end
$$;

create or replace function my_group_status() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  s app_settings;
  mine test_groups;
  recent test_groups;
  seat group_members;
  deposit record;
  queues record;
  apps jsonb;
  record jsonb;
  waits boolean;
  missing text;
begin
  perform settle_due();
  select * into me from profiles where id = require_account();
  select * into s from app_settings;
  select * into deposit from deposit_terms(me.id);
  mine := group_of(me.id);
  waits := coalesce(mine.status = 'forming', false);
  if mine.id is not null then record := group_record(mine, me.id); end if;
  select * into seat from group_members where group_id = mine.id and user_id = me.id;
  recent := finished_group(me.id);
  select coalesce(max(group_count(id)) filter (where kind = 'std'), 0) as std, coalesce(max(group_count(id)) filter (where kind = 'mam_non'), 0) as mam_non
  into queues from test_groups where status = 'forming' and kind <> 'custom';
  select coalesce(jsonb_agg(jsonb_build_object('id', id, 'name', name, 'icon_url', icon_url, 'package_name', package_name,
    'status', status) order by created_at, id), '[]')
  into apps from apps a where owner_id = me.id and may_join_group(a);
  missing := concat_ws(', ',
    case when me.group_joined_verified_at is null then 'Google Group' end,
    case when apps = '[]' then 'app' end,
    case when has_group_seat(me.id) then 'group' end,
    case when me.gold_bars < deposit.gold_need then 'gold' end);

  return to_jsonb(self_run_terms()) || jsonb_build_object(
    'group_size', s.group_size, 'group_days', s.group_days, 'install_hours', s.group_install_hours, 'vote_hours', s.group_vote_hours,
    'early_min', s.group_early_min, 'mam_non_enabled', s.mam_non_enabled, 'custom_enabled', s.custom_enabled,
    'gold_bars', me.gold_bars, 'gold_held', me.gold_held, 'gold_need', deposit.gold_need, 'gold_deposit', deposit.gold_deposit,
    'penalty_kind', deposit.penalty_kind, 'eligible', missing = '', 'blocker', nullif(missing, ''), 'eligible_apps', apps,
    'std_count', queues.std, 'mam_non_count', queues.mam_non,
    'my_points', me.points, 'my_stars', me.play_stars, 'my_hearts', me.hearts, 'my_gems', gem_count(me.id),
    'in_queue', waits, 'queue_count', case when waits then group_count(mine.id) else queues.std end,
    'current', case when not waits then record end,
    'recent', case when recent.id is not null then group_record(recent, me.id) end
  ) || case when waits then jsonb_build_object(
    'forming', record, 'queue_position', queue_position(mine.id, me.id),
    'queue_app_id', seat.app_id, 'queue_app_name', (select a.name from apps a where a.id = seat.app_id),
    'early_vote_open', record -> 'early_vote_open', 'start_now_votes', record -> 'start_now_votes', 'my_start_vote', record -> 'my_start_vote'
  ) else '{}' end;
end
$$;

-- Whoever was ever a member may read it, also after leaving.
create or replace function group_detail(p_group uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := require_account();
  g test_groups;
  leader uuid;
begin
  perform settle_due();
  if not exists (select from group_members where group_id = p_group and user_id = viewer) then perform refuse('forbidden'); end if;
  select * into g from test_groups where id = p_group;
  leader := group_leader(g.id);
  return jsonb_build_object(
    'group', group_record(g, viewer),
    'is_leader', coalesce(leader = viewer, false),
    'can_open_vote', can_open_group_vote(g) and exists (
      select from group_members where group_id = g.id and user_id = viewer and left_at is null),
    'members', (
      select jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
        'user_id', p.id, 'display_name', p.display_name, 'avatar_url', p.avatar_url, 'is_me', p.id = viewer, 'is_leader', p.id = leader,
        'joined_at', m.joined_at, 'left_at', m.left_at, 'kicked_at', m.kicked_at, 'kick_reason', m.kick_reason,
        'penalized', m.penalized, 'start_now', m.start_now, 'installed_all_at', i.complete_at,
        'done_today', t.done, 'required_today', t.required,
        'app', case when a.key is not null then jsonb_build_object('id', a.key, 'name', a.record -> 'name', 'icon_url', a.record -> 'icon_url',
          'status', a.record -> 'status') end,
        'installed_by_me', a.record -> 'installed_by_me', 'my_streak', a.record -> 'my_streak',
        'tested_by_me_today', is_valid_report(a.record #>> '{my_report,status}'),
        'my_stars', (select stars from app_reviews where app_id = a.key and reviewer_id = viewer)
      )) order by m.left_at is not null, m.joined_at, p.id)
      from group_members m
        join profiles p on p.id = m.user_id
        left join app_records(array(select app_id from group_members where group_id = g.id and app_id is not null), viewer) a on a.key = m.app_id
        left join group_installs(g.id, coalesce(g.ended_at, app_time())) i on i.user_id = m.user_id
        left join group_tests(g.id, quota_day()) t on t.user_id = m.user_id
      where m.group_id = g.id),
    'votes', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', v.id, 'opened_by_name', group_member_name(v.opened_by), 'reason', v.reason, 'closes_at', v.closes_at, 'closed_at', v.closed_at,
        'result', v.result, 'agree', b.agree, 'disagree', b.disagree, 'my_ballot', b.mine) order by v.opened_at desc), '[]')
      from group_votes v, lateral (
        select count(*) filter (where agree) as agree, count(*) filter (where not agree) as disagree,
          bool_or(agree) filter (where user_id = viewer) as mine
        from group_ballots where vote_id = v.id) b
      where v.group_id = g.id)
  );
end
$$;

-- ---------------------------------------------------------------------------------------------- for everybody else

-- Faces only; the leader alone is named.
create or replace function group_summary(p_group test_groups, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('id', p_group.id, 'seq', p_group.seq, 'kind', p_group.kind, 'status', p_group.status, 'size', p_group.size,
    'member_count', count(*), 'avatars', coalesce(jsonb_agg(p.avatar_url order by m.joined_at, p.id) filter (where p.id is not null), '[]'),
    'is_member', coalesce(bool_or(p.id = p_viewer), false), 'title', p_group.title, 'leader_name', group_member_name(group_leader(p_group.id)),
    'has_password', p_group.password is not null, 'min_points', p_group.min_points, 'min_stars', p_group.min_stars,
    'min_hearts', p_group.min_hearts, 'min_gold', p_group.min_gold)
  from group_members m join profiles p on p.id = m.user_id where m.group_id = p_group.id and m.left_at is null
$$;

create or replace function group_forming_peek(p_group uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  g test_groups;
begin
  perform require_account();
  select * into g from test_groups where id = p_group;
  if g.id is null then perform refuse('group_not_found'); end if;
  return group_summary(g, caller());
end
$$;

-- Self-run groups that look for members: all of them, or those with this number or these words in their name.
create or replace function list_custom_groups(p_query text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  words text := text_within(p_query, 100);
  like_words text := '%' || replace(replace(replace(words, '\', '\\'), '%', '\%'), '_', '\_') || '%';
begin
  perform settle_due();
  return (
    select coalesce(jsonb_agg(group_summary(g, me) order by g.seq desc), '[]')
    from (
      select * from test_groups
      where kind = 'custom' and status = 'forming' and (words is null or title ilike like_words or seq::text = ltrim(words, '#'))
      order by seq desc limit 100
    ) found join test_groups g on g.id = found.id
  );
end
$$;

grant execute on function my_group_status(), group_detail(uuid), group_forming_peek(uuid), list_custom_groups(text) to authenticated;

-- ---------------------------------------------------------------------------------------------- the member's status

create or replace function status_groups(p_user uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  g test_groups := group_of(p_user);
  finished test_groups := finished_group(p_user);
  waits boolean := coalesce(g.status = 'forming', false);
begin
  return jsonb_build_object('group_id', case when not waits then g.id end, 'group_seq', case when not waits then g.seq end,
    'group_status', g.status, 'in_group_queue', waits, 'group_queue_count', case when waits then group_count(g.id) else 0 end,
    'group_needs_rating', case when finished.status = 'completed' then unrated_group_apps(finished.id, p_user) else 0 end);
end
$$;

create or replace function hub_groups(p_user uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('groups_completed', count(*))
  from group_members m join test_groups g on g.id = m.group_id
  where m.user_id = p_user and m.left_at is null and g.status = 'completed'
$$;
