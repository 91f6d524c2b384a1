-- The council: members judge what others dispute. Its tables, who sits on it, and how its cases begin.

create table if not exists council_cases (
  id uuid primary key default gen_random_uuid(),
  kind text not null check (kind in ('duplicate', 'production', 'mission')),
  origin text not null default 'similarity' check (origin in ('similarity', 'owner_reject')),
  -- A case outlives its app, and the accounts of its parties: it has their names, and what it judges, to itself.
  app_id uuid not null,
  app_name text not null default '',
  group_id uuid,
  tester_id uuid references profiles on delete set null, -- whose work it is; the owner's own in production cases
  tester_name text not null default '',
  owner_id uuid references profiles on delete set null,
  owner_name text,
  -- The test report, proof or submission. A new attempt has the same id and another moment: it is none of this case's.
  subject_id uuid not null,
  subject_at timestamptz not null,
  day date not null,
  streak_day int not null default 1,
  points int not null default 0,
  comment text,
  reason text,                                   -- the owner's, for the rejection
  similarity int not null default 0,
  ref_day date,
  pair_id uuid,                                  -- the other case about the same attempt
  -- A trap shows an old picture beside an older one, and is scored by its answer.
  is_trap boolean not null default false,
  trap_answer boolean,
  trap_image uuid,
  trap_ref uuid,
  eligible_count int not null default 0,
  votes_to_close int not null default 7,
  win_bonus int not null default 5,
  wrong_penalty int not null default 5,
  tie_penalty int not null default 2,
  is_open boolean not null default true,
  opened_at timestamptz not null default app_time(),
  closes_at timestamptz,
  closed_at timestamptz,
  escalated_at timestamptz,                      -- waits for an administrator since then
  escalate_reason text,
  verdict text check (verdict in ('duplicate', 'ok', 'void')),
  closed_by text,                                -- votes, time, admin or tie
  votes_total int not null default 0,            -- people; the next two count by weight
  votes_dup int,
  votes_ok int,
  loss int not null default 0                    -- the points that the verdict took from the losing party
);
create index if not exists council_cases_open on council_cases (closes_at) where is_open;
create index if not exists council_cases_subject on council_cases (subject_id);
create index if not exists council_cases_app on council_cases (app_id);
create index if not exists council_cases_tester on council_cases (tester_id, opened_at desc);
create index if not exists council_cases_owner on council_cases (owner_id, opened_at desc);
create index if not exists council_cases_opened on council_cases (opened_at desc) where not is_open;
create index if not exists council_cases_closed on council_cases (closed_at);
-- Whether the day's numbers know of its end. They knew of all that had a verdict when the column came.
alter table council_cases add column if not exists is_counted boolean not null default true;
alter table council_cases alter column is_counted set default false;
update council_cases set is_counted = false where verdict is null and is_counted;
create index if not exists council_cases_uncounted on council_cases (closed_at) where verdict is not null and not is_counted;

create table if not exists council_votes (
  case_id uuid not null references council_cases on delete cascade,
  voter_id uuid not null references profiles on delete cascade,
  duplicate boolean not null,                    -- the owner's side; in production cases "disagree"
  note text,
  weight int not null default 1,
  correct boolean,
  points int not null default 0,                 -- what was really booked
  created_at timestamptz not null default app_time(),
  primary key (case_id, voter_id)
);
create index if not exists council_votes_voter on council_votes (voter_id, created_at desc);

-- How often each judge agreed with the council.
create table if not exists council_judges (
  user_id uuid primary key references profiles on delete cascade,
  wins int not null default 0,
  losses int not null default 0,
  ties int not null default 0
);
create index if not exists council_judges_rank on council_judges ((wins - 2 * losses) desc, wins desc, user_id);

do $$
declare name text;
begin
  foreach name in array array['council_cases', 'council_votes', 'council_judges'] loop
    execute format('alter table %I enable row level security', name);
    execute format('revoke all on table %I from anon, authenticated', name);
  end loop;
end $$;

-- ---------------------------------------------------------------------------------------------- judges

-- The best judges in their order.
create or replace function top_judges(p_count int) returns table (rank int, user_id uuid, wins int, losses int, ties int)
language sql stable security definer set search_path = public rows 10 as $$
  select row_number() over (order by j.wins - 2 * j.losses desc, j.wins desc, j.user_id)::int, j.*
  from (
    select j.* from council_judges j join profiles p on p.id = j.user_id and not is_locked(p)
    order by j.wins - 2 * j.losses desc, j.wins desc, j.user_id limit p_count
  ) j
$$;

-- The places of all judges, as the rankings keep them.
create or replace function keep_judge_ranks() returns void
language sql security definer set search_path = public as $$
  insert into leaderboard_rows (period, user_id, rank, points) select 'council', user_id, rank, wins - 2 * losses from top_judges(null)
$$;

-- How many there are. Of the first hundred, and of their number, everything is known at once; behind them stands what the
-- rankings have kept, so that no call costs more with more judges.
create or replace function judge_count() returns int
language sql stable security definer set search_path = public as $$
  select case when count(*) < 100 then count(*)
    else greatest(100, (select max(rank) from leaderboard_rows where period = 'council')) end::int
  from top_judges(100)
$$;

create or replace function judge_rank(p_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select coalesce((select rank from top_judges(100) where user_id = p_user), (
    select greatest(least(others, 100), coalesce(leaderboard_rank('council', p_user) - 1, others)) + 1 from judge_count() others))
  where exists (select from council_judges where user_id = p_user)
$$;

-- Everybody who shares a phone with the member, himself included: nobody judges, helps or strikes in his own matter.
create or replace function people_of_phone(p_user uuid) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array_agg(id) from (
    select p_user as id
    union select other.id from profiles me join profiles other on other.device_id = me.device_id where me.id = p_user
    union select d.owner_id from profiles me join devices d on d.device_id = me.device_id where me.id = p_user
    union select other.id from devices d join profiles other on other.device_id = d.device_id where d.owner_id = p_user
  ) people where id is not null
$$;

create or replace function people_of_phones(p_users uuid[]) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array(select distinct unnest(people_of_phone(id)) from unnest(p_users) id)
$$;

create index if not exists council_cases_open_app on council_cases (app_id) where is_open;
create index if not exists council_cases_open_group on council_cases (group_id) where is_open;
create index if not exists council_cases_for_all on council_cases (closes_at) where is_open and kind <> 'duplicate';

-- The open cases that a member may judge now, or the one of them that is asked about. Of those that everybody may judge,
-- the next to close come first.
create or replace function cases_to_judge(p_user uuid, p_case uuid default null) returns setof council_cases
language plpgsql stable security definer set search_path = public rows 20 as $$
declare
  own uuid[];
  tested uuid[];
  groups uuid[];                                 -- those that have ended, too: their last cases are still judged
  near uuid[];                                   -- apps whose reports may be his to judge
  admin boolean := is_admin(p_user);
  at constant timestamptz := app_time();
begin
  if is_locked(p_user) or not exists (select from profiles where id = p_user and not is_anonymous)
    or not exists (select from council_cases where is_open and (p_case is null or id = p_case)) then return; end if;
  own := people_of_phone(p_user);
  tested := array(
    select distinct app_id from reports, app_settings
    where tester_id = p_user and day > quota_day() - council_pool_days and is_valid_report(status));
  groups := array(select group_id from group_members where user_id = p_user and left_at is null);
  near := array(select id from apps where owner_id = p_user) || tested;
  return query
  select c.* from (
    select * from council_cases where id = p_case
    union all
    select * from council_cases where p_case is null and is_open and kind = 'duplicate' and (app_id = any (near) or group_id = any (groups))
    union all
    select judged.* from council_votes v join council_cases judged on judged.id = v.case_id
    where p_case is null and v.voter_id = p_user and judged.is_open and judged.kind <> 'duplicate'
    union all
    (select * from council_cases open
    where p_case is null and is_open and kind <> 'duplicate' and not exists (select from council_votes where case_id = open.id and voter_id = p_user)
    order by closes_at limit 100)
  ) c
  where c.is_open and c.closes_at > at and c.tester_id <> all (own) and case
    when c.kind <> 'duplicate' then c.owner_id <> all (own)
    when c.is_trap then c.owner_id <> all (own) and not admin and c.app_id = any (tested)
    when c.origin = 'similarity' and c.owner_id = p_user then true
    when c.origin = 'owner_reject' and c.owner_id = any (own) then false
    when c.group_id is not null then c.group_id = any (groups)
    else c.app_id = any (tested)
  end;
end
$$;

-- ---------------------------------------------------------------------------------------------- new cases

-- Gives a new case its names, stakes and deadline, and calls its council.
create or replace function call_council(p_case uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  c council_cases;
  s app_settings;
  judges uuid[];
  parties uuid[];
  title constant text[] := array['Hội đồng cần bạn phán xét', 'The council needs your judgement'];
  link jsonb := jsonb_build_object('route', '/council/' || p_case);
begin
  select * into s from app_settings;
  update council_cases set app_name = a.name, owner_id = a.owner_id, owner_name = owner.display_name,
    tester_name = tester.display_name, group_id = case when kind = 'duplicate' and a.mode = 'group' then a.group_id end,
    closes_at = council_cases.opened_at + case when is_trap then make_interval(hours => s.council_trap_hours)
      when kind = 'duplicate' then make_interval(hours => s.council_hours)
      when kind = 'mission' then make_interval(days => s.council_mission_days) else interval '7 days' end,
    votes_to_close = case kind when 'mission' then s.council_mission_votes else s.council_votes_to_close end,
    win_bonus = case kind when 'mission' then s.council_mission_win_bonus else s.council_win_bonus end,
    wrong_penalty = case kind when 'mission' then s.council_mission_wrong_penalty else s.council_wrong_penalty end,
    tie_penalty = s.council_tie_penalty
  from apps a join profiles owner on owner.id = a.owner_id, profiles tester
  where council_cases.id = p_case and a.id = app_id and tester.id = tester_id
  returning council_cases.* into c;

  if c.kind = 'duplicate' then
    judges := array(
      select id from (
        select tester_id as id from reports where app_id = c.app_id and day > quota_day() - s.council_pool_days
        union select c.owner_id
        union select user_id from group_members where group_id = c.group_id
      ) candidates
      where exists (select from cases_to_judge(candidates.id, c.id)));
    perform notify_user(judge, 'council_open', title[1], title[2], c.app_name, c.app_name, link) from unnest(judges) judge;
    update council_cases set eligible_count = cardinality(judges) where id = c.id;
  else
    parties := people_of_phones(array[c.tester_id, c.owner_id]);
    perform notify_members('council_open', title[1], title[2], c.app_name, c.app_name, link, parties);
    -- Beyond a thousand members it takes their number from the rankings: a case costs no more with more of them.
    update council_cases set eligible_count = greatest(
      (select count(*) from (select from profiles p where not is_anonymous and not is_locked(p) limit 1000) thousand),
      (select members from leaderboards where period = 'all')
    ) - (select count(*) from profiles p where id = any (parties) and not is_anonymous and not is_locked(p))
    where id = c.id;
  end if;
end
$$;

-- Keeps the report's own columns up to date, unless its tester has sent a new attempt since.
create or replace function mark_report(c council_cases) returns void
language sql security definer set search_path = public as $$
  update reports set (council_case_id, council_open, council_verdict, council_closes_at) = (c.id, c.is_open, c.verdict, c.closes_at)
  where id = c.subject_id and created_at = c.subject_at and c.kind = 'duplicate' and not c.is_trap
$$;

-- Ends a case about which there is nothing left to decide. Nobody is scored.
create or replace function void_case(p_case uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  c council_cases;
begin
  if not exists (select from council_cases where id = p_case and verdict is null) then return; end if;
  perform count_votes(p_case);
  update council_cases set is_open = false, closed_at = app_time(), verdict = 'void', closed_by = 'void'
  where id = p_case returning * into c;
  perform mark_report(c);
  perform tell_verdict(c);
end
$$;

-- A report with a picture that was sent before.
create or replace function open_similarity_case(p_report uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  opened uuid;
begin
  insert into council_cases (kind, app_id, tester_id, subject_id, subject_at, day, streak_day, points, comment, similarity, ref_day)
  select 'duplicate', app_id, tester_id, id, created_at, day, streak_day, points_awarded, comment, max_similarity, (
    select earlier.day from report_images i join report_images earlier on earlier.id = i.similar_to
    where i.report_id = r.id order by i.similarity desc limit 1)
  from reports r
  where id = p_report and status = 'suspect' and council_case_id is null
  returning id into opened;
  if opened is null then return; end if;
  perform call_council(opened);
  perform mark_report(c) from council_cases c where id = opened;
end
$$;

-- A report that its owner rejected, and that ends the doubts about its pictures. Its cases are locked.
create or replace function open_rejection_case(p_report uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  earlier uuid;
  opened uuid;
begin
  select c.id into earlier from council_cases c join reports r on r.id = c.subject_id and r.created_at = c.subject_at
  where c.subject_id = p_report and not c.is_trap;
  perform void_case(earlier);
  insert into council_cases (kind, origin, app_id, tester_id, subject_id, subject_at, day, streak_day, points, comment, reason, pair_id)
  select 'duplicate', 'owner_reject', app_id, tester_id, id, created_at, day, streak_day, points_taken, comment, reject_reason, earlier
  from reports where id = p_report
  returning id into opened;
  perform call_council(opened);
  update council_cases set pair_id = opened where id = earlier;
  perform mark_report(c) from council_cases c where id = opened;
end
$$;

-- The owner's picture that the app may go to production. A new one takes the place of the old file.
create or replace function open_production_case(p_app uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  proof app_proofs;
  opened uuid;
begin
  select * into proof from app_proofs where app_id = p_app and kind = 'completion' order by created_at desc limit 1;
  perform void_case(id) from council_cases where app_id = p_app and kind = 'production' and verdict is null;
  insert into council_cases (kind, app_id, tester_id, subject_id, subject_at, day)
  select 'production', p_app, owner_id, proof.id, proof.created_at, quota_day() from apps where id = p_app
  returning id into opened;
  perform call_council(opened);
  update app_proofs set case_id = opened where id = proof.id;
end
$$;

-- A submission to a mission that its tester doesn't want to see rejected.
create or replace function open_mission_case(p_report uuid) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  opened uuid;
begin
  insert into council_cases (kind, app_id, tester_id, subject_id, subject_at, day, points, comment, reason)
  select 'mission', m.app_id, r.user_id, r.id, r.created_at, r.day, m.reward, r.comment, r.review_reason
  from mission_reports r join missions m on m.id = r.mission_id where r.id = p_report
  returning id into opened;
  perform call_council(opened);
  return opened;
end
$$;
