-- Last week's best glow once an administrator has looked at them. Whoever is excluded or locked gives the place to the next.

create table if not exists glow_reviews (
  user_id uuid not null references profiles on delete cascade,
  week date not null,
  status text not null check (status in ('pending', 'approved', 'rejected')),
  reviewer_id uuid references profiles on delete set null,
  notified boolean not null default false,       -- told once, whatever is decided later
  primary key (user_id, week)
);
alter table glow_reviews enable row level security;

create or replace function counts_among_best(p_user uuid, p_status text) returns boolean
language sql stable as $$ select p_status is distinct from 'rejected' and not is_locked(p_user) $$;

-- The first of a week's standing with their places as they count now.
create or replace function glow_standing(p_week date)
returns table (user_id uuid, raw_rank int, points int, status text, place bigint, reviewer_id uuid, notified boolean, banned boolean)
language sql stable security definer set search_path = public as $$
  select s.user_id, s.rank, s.points, s.status, case when s.counts then count(*) filter (where s.counts) over (order by s.rank) end,
    s.reviewer_id, s.notified, s.banned
  from (
    select w.user_id, w.rank, w.points, coalesce(r.status, 'pending') as status, r.reviewer_id, coalesce(r.notified, false) as notified,
      is_locked(w.user_id) as banned, counts_among_best(w.user_id, r.status) as counts
    from week_standings w left join glow_reviews r on r.user_id = w.user_id and r.week = p_week
    where w.week = p_week order by w.rank limit 200
  ) s
$$;

create or replace function glow_names() returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform close_ranking_week(last_week());
  return (
    -- Everybody asks for this: it looks no further than the tenth.
    select coalesce(jsonb_agg(jsonb_build_object('user_id', user_id, 'rank', place) order by place) filter (where status = 'approved'), '[]')
    from (
      select w.user_id, r.status, row_number() over (order by w.rank) as place
      from week_standings w left join glow_reviews r on r.user_id = w.user_id and r.week = w.week
      where w.week = last_week() and counts_among_best(w.user_id, r.status)
      order by w.rank limit 10
    ) best);
end
$$;

-- One decision at a time: each moves others up or down, and none may overrule one that it hasn't seen.
create or replace function lock_glow_week(p_week text) returns void
language plpgsql security definer set search_path = public as $$
begin
  if p_week is distinct from last_week()::text then
    perform refuse_sentence('Chỉ duyệt được tuần đang sáng.', 'Only the active week can be reviewed.');
  end if;
  perform pg_advisory_xact_lock(7122);
end
$$;

-- The ten that count, ten reserves, and who was taken out among them; everybody when there are fewer.
create or replace function admin_glow_list(p_week text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  active date := last_week();
  asked date := active;
begin
  perform require_admin();
  if p_week is not null then
    if not is_day(p_week) then perform refuse_sentence('Tuần không hợp lệ.', 'There is no such week.'); end if;
    asked := least(date_trunc('week', p_week::date)::date, active);
  end if;
  perform close_ranking_week(active);
  return jsonb_build_object(
    'week_start', asked, 'active_week', active, 'is_active', asked = active, 'glow_from', day_start(asked + 7), 'glow_until', day_start(asked + 14),
    'pending', (select count(*) from glow_standing(asked) where place <= 10 and status = 'pending'),
    'rows', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'user_id', g.user_id, 'display_name', p.display_name, 'avatar_url', p.avatar_url, 'points', g.points, 'eff_rank', g.place,
        'raw_rank', g.raw_rank, 'in_top', coalesce(g.place <= 10, false), 'status', g.status, 'reviewer_name', r.display_name, 'notified', g.notified,
        'banned', g.banned,
        'reports_suspect', (select count(*) from reports where tester_id = p.id and day >= asked and day < asked + 7 and status = 'suspect'),
        'reports_rejected', (select count(*) from reports where tester_id = p.id and day >= asked and day < asked + 7 and status = 'rejected')
      ) order by g.raw_rank), '[]')
      from glow_standing(asked) g join profiles p on p.id = g.user_id left join profiles r on r.id = g.reviewer_id
      where coalesce(g.raw_rank <= (select raw_rank from glow_standing(asked) where place = 20), true)));
end
$$;

create or replace function decide_glow(p_week date, p_user uuid, p_status text) returns void
language plpgsql security definer set search_path = public as $$
declare
  told boolean;
begin
  insert into glow_reviews as r (user_id, week, status, reviewer_id) values (p_user, p_week, p_status, caller())
  on conflict (user_id, week) do update set status = p_status, reviewer_id = case when p_status = 'pending' then null else caller() end
  where r.status <> p_status
  returning notified into told;
  if p_status = 'approved' and told = false then
    update glow_reviews set notified = true where user_id = p_user and week = p_week;
    perform notify_user(p_user, 'name_glow', 'Tên bạn đang phát sáng!', 'Your name is glowing!', 'Bạn vào top 10 điểm tuần trước.',
      'You were among last week’s ten best.', '{"route": "/"}');
  end if;
end
$$;

create or replace function admin_glow_review(p_week text, p_user text, p_status text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  candidate record;
begin
  perform require_admin();
  if coalesce(p_status, '') not in ('approved', 'rejected', 'pending') then
    perform refuse_sentence('Quyết định không hợp lệ.', 'There is no such decision.');
  end if;
  perform lock_glow_week(p_week);
  select * into candidate from glow_standing(last_week()) where user_id = id_within(p_user);
  if candidate.user_id is null or p_status = 'approved' and coalesce(candidate.place > 10, true) then
    perform refuse_sentence('Người này không nằm trong top 10.', 'This member is not among the ten.');
  end if;
  perform decide_glow(last_week(), candidate.user_id, p_status);
  return admin_glow_list(p_week);
end
$$;

create or replace function admin_glow_approve_all(p_week text) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform require_admin();
  perform lock_glow_week(p_week);
  perform decide_glow(last_week(), user_id, 'approved') from glow_standing(last_week()) where place <= 10 and status = 'pending';
  return admin_glow_list(p_week);
end
$$;

create or replace function admin_glow_pending_count() returns int
language plpgsql security definer set search_path = public as $$
begin
  perform require_admin();
  return (admin_glow_list() ->> 'pending')::int;
end
$$;

grant execute on function glow_names() to anon, authenticated;
grant execute on function admin_glow_list(text), admin_glow_review(text, text, text), admin_glow_approve_all(text), admin_glow_pending_count()
  to authenticated;
