-- Rankings by week, month and all time.

-- What counts as earned: rewards and whatever is taken back of them. Refunds, fees, fines and points won back for gold
-- bars are none.
create or replace function is_earning(p_reason text) returns boolean
language sql immutable as $$
  select p_reason like 'onboarding\_%' or p_reason in ('test_report', 'review_bonus', 'review_reward', 'completion_proof',
    'release_confirm', 'gift_received', 'council_vote_reward', 'council_win_bonus', 'mission_reward', 'bug_report',
    'bug_report_bonus', 'app_bonus_reward', 'gift_chest')
$$;

-- Rankings are kept, since every status call reads its ranks. They are worked out again when somebody looks at them and
-- points have moved; with over a thousand members, at most once a minute.
create table if not exists leaderboards (
  period text primary key check (period in ('week', 'month', 'all')),
  starts date,
  refreshed_at timestamptz not null,
  last_entry bigint not null
);
create table if not exists leaderboard_rows (
  period text not null,
  user_id uuid not null,                         -- may be gone since the last run
  rank int not null,
  points int not null,
  primary key (period, user_id)
);
create index if not exists leaderboard_rows_rank on leaderboard_rows (period, rank);
alter table leaderboard_rows drop constraint if exists leaderboard_rows_user_id_fkey,
  drop constraint if exists leaderboard_rows_period_fkey;
alter table leaderboards add column if not exists members int not null default 0; -- full accounts that aren't locked
alter table leaderboards enable row level security;
alter table leaderboard_rows enable row level security;

drop function if exists earned_between(date, date);
create or replace function refresh_leaderboards() returns void
language plpgsql security definer set search_path = public as $$
declare
  week date := date_trunc('week', quota_day());
  month date := date_trunc('month', quota_day());
  newest bigint := coalesce((select max(id) from point_ledger), 0);
begin
  if not pg_try_advisory_xact_lock(7101) then return; end if; -- another call is at it
  delete from leaderboard_rows where true;
  delete from leaderboards where true;
  insert into leaderboards (period, starts, refreshed_at, last_entry, members)
  select period, starts, app_time(), newest, members
  from (values ('week', week), ('month', month), ('all', null)) shown (period, starts),
    (select count(*) as members from profiles p where not is_anonymous and not is_locked(p)) community;
  insert into leaderboard_rows (period, user_id, rank, points)
  select standing.period, p.id,
    row_number() over (partition by standing.period
      order by standing.points desc, p.longest_streak desc, p.apps_completed desc, p.created_at, p.id),
    standing.points
  from profiles p left join (
    select user_id, sum(delta) filter (where created_at >= day_start(week)) as week,
      sum(delta) filter (where created_at >= day_start(month)) as month
    from point_ledger
    where created_at >= day_start(least(week, month)) and created_at < day_start(quota_day() + 1) and is_earning(reason)
    group by user_id
  ) earned on earned.user_id = p.id,
    lateral (values ('week', earned.week), ('month', earned.month), ('all', p.points)) standing (period, points)
  where standing.points > 0 and not is_locked(p) and not p.is_anonymous;
  perform keep_judge_ranks();
end
$$;

create or replace function leaderboard_rank(p_period text, p_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select rank from leaderboard_rows where period = p_period and user_id = p_user
$$;

create or replace function refresh_leaderboards_if_moved() returns void
language plpgsql security definer set search_path = public as $$
begin
  if (select min(last_entry) from leaderboards) is distinct from coalesce((select max(id) from point_ledger), 0)
    and not exists (
      select from leaderboards l join leaderboard_rows r on r.period = l.period and r.rank = 1000
      where l.period = 'all' and l.refreshed_at between app_time() - interval '1 minute' and app_time())
  then
    perform refresh_leaderboards();
  end if;
end
$$;

create or replace function settle_leaderboards() returns void
language plpgsql security definer set search_path = public as $$
begin
  -- A new week or month begins at once, also when nobody has earned anything in it.
  if (select count(*) from leaderboards
    where refreshed_at between app_time() - interval '10 minutes' and app_time()
      and case when period = 'all' then true else starts = date_trunc(period, quota_day())::date end) < 3
  then
    perform refresh_leaderboards();
  end if;
end
$$;

create or replace function leaderboard(p_period text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  shown leaderboards;
begin
  perform settle_due();
  if p_period not in ('week', 'month', 'all') then perform refuse_sentence('Không có bảng này', 'No such ranking'); end if;
  perform refresh_leaderboards_if_moved();
  select * into shown from leaderboards where period = p_period;
  return jsonb_build_object(
    'period', p_period, 'period_start', shown.starts, 'refreshed_at', shown.refreshed_at,
    'total', (select coalesce(max(rank), 0) from leaderboard_rows where period = p_period),
    'my_rank', leaderboard_rank(p_period, me),
    'my_points', (select points from leaderboard_rows where period = p_period and user_id = me),
    'my_stars', coalesce((select play_stars from profiles where id = me), 0),
    'my_hearts', coalesce((select hearts from profiles where id = me), 0),
    'entries', coalesce((
      select jsonb_agg(jsonb_build_object(
        'rank', r.rank, 'user_id', r.user_id, 'display_name', p.display_name, 'avatar_url', p.avatar_url,
        'points', r.points, 'longest_streak', p.longest_streak, 'apps_completed', p.apps_completed,
        'stars', p.play_stars, 'hearts', p.hearts, 'gold_bars', p.gold_bars, 'chips', p.chips,
        'donate_show', p.donate_show, 'is_me', r.user_id = me) order by r.rank)
      from leaderboard_rows r join profiles p on p.id = r.user_id
      where r.period = p_period and r.rank <= (select leaderboard_size from app_settings)), '[]'));
end
$$;

create or replace function admin_refresh_leaderboards() returns void
language plpgsql security definer set search_path = public as $$
begin
  perform require_admin();
  perform refresh_leaderboards();
end
$$;

grant execute on function leaderboard(text), admin_refresh_leaderboards() to authenticated;
