-- Last week's best, whose names glow until Monday at 3 in the morning in Vietnam.

-- The standing of a week that is over, worked out once: what moves points later counts for a later week.
create table if not exists week_standings (
  user_id uuid not null references profiles on delete cascade,
  week date not null,                            -- its Monday
  rank int not null,                             -- locked members included
  points int not null,
  primary key (user_id, week)
);
create index if not exists week_standings_rank on week_standings (week, rank);
alter table week_standings enable row level security;

-- By the real day, also while another one is forced: a week is closed for good.
create or replace function last_week() returns date
language sql stable as $$
  select date_trunc('week', day_at(app_time()))::date - 7
$$;

create or replace function close_ranking_week(p_week date) returns void
language plpgsql security definer set search_path = public as $$
begin
  if exists (select from week_standings where week = p_week) then return; end if;
  insert into week_standings (user_id, week, rank, points)
  select p.id, p_week, row_number() over (
    order by earned.points desc, p.longest_streak desc, p.apps_completed desc, p.created_at, p.id) as place, earned.points
  from profiles p join (
    select user_id, sum(delta) as points from point_ledger
    where created_at >= day_start(p_week) and created_at < day_start(p_week + 7) and is_earning(reason)
    group by user_id
  ) earned on earned.user_id = p.id
  where earned.points > 0 and not p.is_anonymous
  order by place
  on conflict do nothing;                        -- another call was at it as well
end
$$;
