-- The Supreme Council: the losing side of a verdict appeals, with points at stake, and everybody else judges again.

create table if not exists supreme_cases (
  id uuid primary key default gen_random_uuid(),
  case_id uuid not null unique references council_cases on delete cascade,
  appellant_id uuid references profiles on delete set null,
  appellant_name text not null,
  role text not null check (role in ('defendant', 'plaintiff', 'judge')),
  reason text not null,
  deposit int not null,
  votes_to_close int not null,
  is_open boolean not null default true,
  opened_at timestamptz not null default app_time(),
  closes_at timestamptz not null,
  closed_at timestamptz,
  votes_total int not null default 0,
  votes_dup int,
  votes_ok int,
  verdict text check (verdict in ('duplicate', 'ok')),
  outcome text check (outcome in ('upheld', 'overturned', 'tie', 'no_votes')),
  closed_by text                                 -- votes, time, rank or void
);
-- By member: what it brought or cost those of the first case and the appellant, the stake included.
alter table supreme_cases add column if not exists gains jsonb;
create index if not exists supreme_cases_open on supreme_cases (closes_at) where is_open;
create index if not exists supreme_cases_closed on supreme_cases (closed_at);
create index if not exists supreme_cases_appellant on supreme_cases (appellant_id);

create table if not exists supreme_votes (
  supreme_id uuid not null references supreme_cases on delete cascade,
  voter_id uuid not null references profiles on delete cascade,
  duplicate boolean not null,
  rank int,                                      -- the voter's among all judges when the case closed
  correct boolean,
  points int,
  created_at timestamptz not null default app_time(),
  primary key (supreme_id, voter_id)
);
create index if not exists supreme_votes_voter on supreme_votes (voter_id);

do $$
declare name text;
begin
  foreach name in array array['supreme_cases', 'supreme_votes'] loop
    execute format('alter table %I enable row level security', name);
    execute format('revoke all on table %I from anon, authenticated', name);
  end loop;
end $$;

create or replace function supreme_rules() returns jsonb language sql immutable as $$
  select '{"votes_to_close": 9, "hours": 72, "appeal_hours": 72, "multiplier": 2}'::jsonb
$$;

-- ---------------------------------------------------------------------------------------------- who may do what

-- As whom a member may appeal: one whom the verdict went against. Null: not at all.
create or replace function appeal_role(c council_cases, p_user uuid) returns text
language sql stable security definer set search_path = public as $$
  select case
    when c.is_open or c.verdict is null or c.verdict = 'void' or c.closed_by = 'tie' or c.is_trap or c.kind = 'production'
      or exists (select from mission_reports r join missions m on m.id = r.mission_id where r.id = c.subject_id and m.kind = 'ab')
      then null
    when c.tester_id = p_user and c.verdict = 'duplicate' then case c.kind when 'mission' then 'plaintiff' else 'defendant' end
    when c.owner_id = p_user and c.verdict = 'ok' and (c.kind = 'mission' or c.origin = 'owner_reject')
      then case c.kind when 'mission' then 'defendant' else 'plaintiff' end
    when exists (select from council_votes where case_id = c.id and voter_id = p_user and not correct) then 'judge' end
$$;

-- Twice what the verdict took from the appellant, or else twice what a judge loses.
create or replace function appeal_deposit(c council_cases, p_user uuid, p_role text) returns int
language sql stable security definer set search_path = public as $$
  select (supreme_rules() ->> 'multiplier')::int * coalesce(nullif(greatest(case p_role when 'judge'
    then (select -points from council_votes where case_id = c.id and voter_id = p_user) else c.loss end, 0), 0), c.wrong_penalty)
$$;

create or replace function people_of_appeal(s supreme_cases) returns uuid[]
language sql stable security definer set search_path = public as $$
  select people_of_case(c) || array_remove(array[s.appellant_id], null) from council_cases c where id = s.case_id
$$;

-- Why a member may not judge an appeal; null when he may. p_phone: everybody on his phone.
create or replace function supreme_vote_block(s supreme_cases, p_user uuid, p_phone uuid[]) returns text
language plpgsql stable security definer set search_path = public as $$
declare
  me profiles;
  related uuid[];
begin
  if not s.is_open then return 'closed'; end if;
  select * into me from profiles where id = p_user;
  related := people_of_appeal(s);
  return case
    when me.id is null or me.is_anonymous then 'guest'
    when me.id = any (related) then 'related'
    when p_phone && related then 'same_device'
    when is_admin(me.id) then 'admin'
    when is_locked(me.id) or is_strike_locked(me.id) then 'locked'
    when me.rules_accepted_at is null then 'rules'
    when s.closes_at <= app_time() then 'expired' end;
end
$$;

-- ---------------------------------------------------------------------------------------------- as members read it

create or replace function supreme_record(s supreme_cases, p_viewer uuid, p_phone uuid[] default null) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  c council_cases;
  vote supreme_votes;
  block text := supreme_vote_block(s, p_viewer, coalesce(p_phone, people_of_phone(p_viewer)));
begin
  select * into c from council_cases where id = s.case_id;
  select * into vote from supreme_votes where supreme_id = s.id and voter_id = p_viewer;
  return jsonb_strip_nulls(jsonb_build_object(
    'id', s.id, 'case_id', c.id, 'origin', c.origin, 'kind', c.kind, 'mission_title', (
      select m.title from mission_reports r join missions m on m.id = r.mission_id where r.id = c.subject_id),
    'app_id', c.app_id, 'app_name', c.app_name, 'app_icon', (select icon_url from apps where id = c.app_id), 'day', c.day,
    'tester_name', c.tester_name, 'owner_name', c.owner_name, 'appellant_name', s.appellant_name,
    'appellant_avatar', (select avatar_url from profiles where id = s.appellant_id), 'appellant_role', s.role,
    'reason', s.reason, 'deposit', s.deposit, 'stake', s.deposit, 'first_verdict', c.verdict, 'first_votes_dup', c.votes_dup,
    'first_votes_ok', c.votes_ok, 'opened_at', s.opened_at, 'closes_at', s.closes_at, 'closed_at', s.closed_at,
    'is_open', s.is_open, 'votes_total', s.votes_total, 'votes_to_close', s.votes_to_close
  ) || jsonb_build_object(
    'verdict', s.verdict, 'outcome', s.outcome, 'closed_by', s.closed_by, 'votes_dup', s.votes_dup, 'votes_ok', s.votes_ok,
    'is_appellant', s.appellant_id = p_viewer, 'is_related', p_viewer = any (people_of_appeal(s)), 'can_vote', block is null,
    'vote_block', block, 'my_vote', vote.duplicate, 'my_vote_correct', vote.correct,
    'my_points', coalesce(vote.points, (s.gains ->> p_viewer::text)::int),
    'win_points', 2 * c.win_bonus, 'lose_points', 2 * c.wrong_penalty, 'tie_points', 2 * c.tie_penalty));
end
$$;

create or replace function supreme_case(p_id text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  s supreme_cases;
begin
  perform settle_due();
  select * into s from supreme_cases where id = id_within(p_id);
  if s.id is null then perform refuse_sentence('Không tìm thấy vụ này.', 'This case no longer exists.'); end if;
  return supreme_record(s, me) || jsonb_build_object('votes', (
    select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object('voter_name', p.display_name, 'duplicate', v.duplicate,
      'correct', v.correct, 'rank', v.rank)) order by v.created_at, v.voter_id), '[]')
    from supreme_votes v join profiles p on p.id = v.voter_id where v.supreme_id = s.id and not s.is_open));
end
$$;

-- Open appeals, of many those that end first, and for 72 hours those that the member judged or was part of.
create or replace function supreme_cases_for_me() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  phone uuid[] := people_of_phone(me);
  lately constant timestamptz := app_time() - interval '60 days';
begin
  perform settle_due();
  if is_anonymous_session() then return '[]'; end if;
  return (
    select coalesce(jsonb_agg(supreme_record(s, me, phone) order by s.is_open desc, s.closes_at, s.id), '[]')
    from supreme_cases s
    where coalesce(s.closed_at > app_time() - interval '72 hours', true) and s.id in (
      (select id from supreme_cases where is_open order by closes_at limit 200)
      union select id from supreme_cases where appellant_id = me
      union select supreme_id from supreme_votes where voter_id = me and created_at > lately
      union select a.id from supreme_cases a join (
        select case_id from council_votes where voter_id = me and created_at > lately
        union select id from council_cases where me in (tester_id, owner_id) and opened_at > lately
      ) mine using (case_id)));
end
$$;

create or replace function supreme_appeal_info(p_case uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  c council_cases;
  s supreme_cases;
  rules jsonb := supreme_rules();
  role text;
  deposit int;
  deadline timestamptz;
  block text;
begin
  select * into c from council_cases where id = p_case;
  select * into s from supreme_cases where case_id = c.id;
  role := appeal_role(c, me);
  deposit := appeal_deposit(c, me, role);
  deadline := c.closed_at + make_interval(hours => (rules ->> 'appeal_hours')::int);
  block := case when s.id is not null then 'filed' when role is null then 'role' when deadline <= app_time() then 'late'
    when deposit > (select points from profiles where id = me) then 'points' end;
  return jsonb_strip_nulls(jsonb_build_object('can_file', block is null, 'block', block, 'role', role, 'deposit', deposit,
    'stake', deposit, 'win', deposit, 'multiplier', rules -> 'multiplier', 'deadline', deadline, 'hours', rules -> 'hours',
    'votes_to_close', rules -> 'votes_to_close', 'supreme_id', s.id, 'supreme_open', s.is_open, 'supreme_outcome', s.outcome,
    'overturned', s.outcome = 'overturned', 'my_strike', exists (select from active_strikes(me) where case_id = c.id)));
end
$$;

-- ---------------------------------------------------------------------------------------------- appealing and judging

create or replace function supreme_file(p_case uuid, p_reason text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  reason text := text_within(p_reason, 500);
  c council_cases := lock_case(p_case);
  s supreme_cases;
  appeal jsonb := supreme_appeal_info(p_case);
begin
  perform require_device_ok(me);
  select * into s from supreme_cases where case_id = c.id;
  if s.appellant_id = me and is_just_done(s.opened_at) then return supreme_record(s, me); end if;
  case appeal ->> 'block'
    when 'filed' then perform refuse_sentence('Vụ này đã có người kiện rồi.', 'Somebody has already appealed this case.');
    when 'role' then perform refuse_sentence('Bạn không kiện được vụ này.', 'You can’t appeal this case.');
    when 'late' then perform refuse_sentence('Đã hết hạn kiện lên Hội đồng Tối cao.',
      'The time to appeal to the Supreme Council has passed.');
    else null;
  end case;
  if reason is null then perform refuse_sentence('Hãy ghi rõ lý do.', 'Please give a reason.'); end if;

  perform lock_profiles(me);
  insert into supreme_cases (case_id, appellant_id, appellant_name, role, reason, deposit, votes_to_close, closes_at)
  select c.id, me, display_name, appeal ->> 'role', reason, (appeal ->> 'deposit')::int, (appeal ->> 'votes_to_close')::int,
    app_time() + make_interval(hours => (appeal ->> 'hours')::int)
  from profiles where id = me
  returning * into s;
  perform book_points(me, -s.deposit, 'supreme_stake', 'supreme_cases', s.id::text, c.app_name);
  if c.kind = 'mission' then perform hold_mission_reward(c.subject_id, 'infinity'); end if;

  perform notify_user(party, 'supreme_filed', format('%s kiện lên Hội đồng Tối cao', s.appellant_name),
    format('%s appealed to the Supreme Council', s.appellant_name), c.app_name, c.app_name, jsonb_build_object('route', '/supreme/' || s.id))
  from unnest(array[c.tester_id, c.owner_id]) party where party <> me;
  perform notify_members('supreme_open', 'Hội đồng Tối cao cần bạn xử', 'The Supreme Council needs your judgement', c.app_name,
    c.app_name, jsonb_build_object('route', '/supreme/' || s.id),
    people_of_phones(people_of_appeal(s)) || array(select id from profiles where is_admin), p_supreme_judges_only => true);
  return supreme_record(s, me);
end
$$;

create or replace function supreme_vote(p_id uuid, p_duplicate boolean) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  s supreme_cases;
  is_last boolean;
begin
  perform require_device_ok(me);
  perform lock_case(case_id) from supreme_cases where id = p_id;
  select * into s from supreme_cases where id = p_id for no key update;
  if s.id is null or p_duplicate is null then perform refuse('forbidden'); end if;
  if is_just_done(s.closed_at) and exists (
      select from supreme_votes where supreme_id = s.id and voter_id = me and duplicate = p_duplicate) then
    return supreme_record(s, me) || '{"closed_now": true}';
  end if;
  case supreme_vote_block(s, me, people_of_phone(me))
    when 'closed', 'expired' then
      perform refuse_sentence('Vụ này đã đóng, không bỏ phiếu được nữa.', 'This case is closed, so it takes no more votes.');
    when 'locked' then perform refuse('strike_locked');
    when 'rules' then perform refuse_sentence('Hãy hoàn thành onboarding bước 1 trước.', 'Finish onboarding step 1 first.');
    when 'related', 'same_device', 'admin', 'guest' then
      perform refuse_sentence('Bạn không xử vụ này được (chỉ xem).', 'You cannot judge this case (view only).');
    else null;
  end case;
  perform require_quota(me, 'council');

  insert into supreme_votes (supreme_id, voter_id, duplicate) values (s.id, me, p_duplicate)
  on conflict (supreme_id, voter_id) do update set duplicate = excluded.duplicate;
  update supreme_cases set votes_total = (select count(*) from supreme_votes where supreme_id = s.id) where id = s.id
  returning votes_total >= votes_to_close into is_last;
  if is_last then
    perform lock_people_of_appeal(s);
    perform close_supreme_case(s.id, app_time(), 'votes');
    perform settle_due();
  end if;
  select * into s from supreme_cases where id = s.id;
  return supreme_record(s, me) || jsonb_build_object('closed_now', is_last);
end
$$;

-- ---------------------------------------------------------------------------------------------- the end

-- The vouch requests that an overturned verdict may end, and then everybody whose points or strikes may change.
create or replace function vouches_of_appeal(s supreme_cases) returns setof uuid
language sql stable security definer set search_path = public as $$
  select v.id from council_cases c join vouch_requests v on v.user_id in (c.tester_id, c.owner_id) and v.status = 'open'
  where c.id = s.case_id
$$;

create or replace function all_people_of_appeal(s supreme_cases) returns uuid[]
language sql stable security definer set search_path = public as $$
  select people_of_appeal(s) || array(select voter_id from supreme_votes where supreme_id = s.id)
    || array(select unnest(people_of_vouch(id)) from vouches_of_appeal(s) id)
$$;

create or replace function lock_people_of_appeal(s supreme_cases) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform from vouch_requests where id in (select vouches_of_appeal(s)) order by id for no key update;
  perform lock_mission(r.mission_id, variadic all_people_of_appeal(s))
  from council_cases c join mission_reports r on r.id = c.subject_id where c.id = s.case_id and c.kind = 'mission';
  perform lock_profiles(variadic all_people_of_appeal(s));
end
$$;

-- Clears the strikes that came from a submission, whichever of its cases gave them.
create or replace function clear_strikes(c council_cases, p_kind text, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  strike strikes;
begin
  for strike in
    delete from strikes where kind = p_kind and case_id in (
      select id from council_cases where subject_id = c.subject_id and subject_at = c.subject_at and not is_trap)
    returning *
  loop
    perform close_vouch_request(id, 'appeal', p_at) from vouch_requests where strike_id = strike.id and status = 'open';
    perform end_strike_lock(strike.user_id);
  end loop;
end
$$;

-- What an overturned verdict changes. The council's case keeps its verdict, and the report its state.
create or replace function overturn_case(c council_cases, p_verdict text, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  is_rejected boolean;
begin
  perform return_judge_points(c);
  perform book_points(voter_id, -2 * c.wrong_penalty, 'council_wrong_vote', 'council_cases', c.id::text, c.app_name)
  from council_votes where case_id = c.id and correct order by voter_id;

  if c.kind = 'mission' then
    perform settle_mission_dispute(c.subject_id, case p_verdict when 'duplicate' then 'owner' else 'tester' end, true, p_at);
  elsif p_verdict = 'ok' then
    perform clear_strikes(c, 'tester', p_at);
    if c.origin = 'owner_reject' then perform add_strike(c.owner_id, 'owner', c.app_name, c.id, p_at) where c.owner_id is not null; end if;
  else
    if c.origin = 'owner_reject' then perform clear_strikes(c, 'owner', p_at); end if;
    select bool_or(origin = 'owner_reject') into is_rejected from council_cases
    where subject_id = c.subject_id and subject_at = c.subject_at and not is_trap;
    if is_rejected and c.tester_id is not null and not has_tester_strike(c) then
      perform add_strike(c.tester_id, 'tester', c.app_name, c.id, p_at);
    end if;
  end if;
end
$$;

-- Tells everybody whom an appeal concerned how it ended.
create or replace function tell_appeal_result(s supreme_cases) returns void
language plpgsql security definer set search_path = public as $$
declare
  app_name text := (select c.app_name from council_cases c where id = s.case_id);
  outcome text[] := case
    when s.closed_by = 'void' then array['Đã hủy — giữ án cũ', 'Voided — verdict stays']
    when s.outcome = 'upheld' then array['Y án', 'Upheld']
    when s.outcome = 'overturned' then array['Lật án', 'Overturned']
    when s.outcome = 'tie' then array['Hòa — giữ án cũ', 'Tie — verdict stays']
    else array['Không ai xử — giữ án cũ', 'Nobody voted — verdict stays'] end;
begin
  perform notify_user(person, 'supreme_result', format('Hội đồng Tối cao: %s', outcome[1]), format('Supreme Council: %s', outcome[2]),
    app_name, app_name, jsonb_build_object('route', '/supreme/' || s.id))
  from (select unnest(people_of_appeal(s)) as person union select voter_id from supreme_votes where supreme_id = s.id) people;
end
$$;

-- Decides an appeal on the votes cast so far: the heavier side wins, of equal ones that of the highest-ranked judge.
create or replace function close_supreme_case(p_id uuid, p_at timestamptz, p_by text) returns void
language plpgsql security definer set search_path = public as $$
declare
  s supreme_cases;
  c council_cases;
  settings app_settings;
  vote supreme_votes;
  last_entry bigint := coalesce((select max(id) from point_ledger), 0);
begin
  select * into settings from app_settings;
  select * into s from supreme_cases where id = p_id;
  select * into c from council_cases where id = s.case_id;
  update supreme_votes set rank = judge_rank(voter_id) where supreme_id = s.id;
  select coalesce(sum(weight) filter (where duplicate), 0), coalesce(sum(weight) filter (where not duplicate), 0)
  into s.votes_dup, s.votes_ok
  from (select duplicate, case when rank <= settings.council_top_vote_n then settings.council_top_vote_weight else 1 end as weight
    from supreme_votes where supreme_id = s.id) votes;
  s.closed_by := p_by;
  s.verdict := case sign(s.votes_dup - s.votes_ok) when 1 then 'duplicate' when -1 then 'ok' end;
  if s.verdict is null and s.votes_total > 0 then
    select case when duplicate then 'duplicate' else 'ok' end into s.verdict
    from supreme_votes where supreme_id = s.id and rank is not null order by rank limit 1;
    if s.verdict is not null then s.closed_by := 'rank'; end if;
  end if;
  s.outcome := case when s.votes_total = 0 then 'no_votes' when s.verdict is null then 'tie'
    when s.verdict = c.verdict then 'upheld' else 'overturned' end;
  update supreme_cases set is_open = false, closed_at = p_at, votes_dup = s.votes_dup, votes_ok = s.votes_ok,
    verdict = s.verdict, outcome = s.outcome, closed_by = s.closed_by
  where id = s.id;

  -- What comes back comes first: nobody's loss ends at zero for want of points that are already his.
  if s.outcome <> 'upheld' then
    perform book_points(s.appellant_id, s.deposit * case s.outcome when 'overturned' then 2 else 1 end, 'supreme_refund',
      'supreme_cases', s.id::text, c.app_name);
  end if;
  for vote in select * from supreme_votes where supreme_id = s.id order by voter_id loop
    vote.correct := vote.duplicate = (s.verdict = 'duplicate');
    vote.points := case
      when vote.correct then book_points(vote.voter_id, 2 * c.win_bonus, 'council_win_bonus', 'supreme_cases', s.id::text, c.app_name)
      when not vote.correct then book_points(vote.voter_id, -2 * c.wrong_penalty, 'council_wrong_vote', 'supreme_cases', s.id::text, c.app_name)
      else book_points(vote.voter_id, -2 * c.tie_penalty, 'council_tie_penalty', 'supreme_cases', s.id::text, c.app_name) end;
    update supreme_votes set correct = vote.correct, points = vote.points where supreme_id = s.id and voter_id = vote.voter_id;
  end loop;
  if s.outcome = 'overturned' then
    perform overturn_case(c, s.verdict, p_at);
  elsif c.kind = 'mission' then
    perform hold_mission_reward(c.subject_id, p_at);
  end if;
  -- What a vouch gives back, because its strike is gone, was never at stake here.
  update supreme_cases set gains = (
    select jsonb_object_agg(member, coalesce(moved, 0) - case when member = s.appellant_id then s.deposit else 0 end)
    from unnest(people_of_appeal(s)) member, lateral (
      select sum(delta) as moved from point_ledger
      where user_id = member and id > last_entry and ref_table is distinct from 'vouch_requests') entries)
  where id = s.id;
  perform tell_appeal_result(s);
end
$$;

create or replace function settle_supreme_council() returns void
language plpgsql security definer set search_path = public as $$
declare
  s supreme_cases;
  mission uuid;
  vouches uuid[];
  free uuid[];
begin
  for s in
    select * from supreme_cases where is_open and closes_at <= app_time()
    order by closes_at limit 200 for no key update skip locked
  loop
    mission := mission_of_case(s.case_id);
    perform from missions where id = mission for no key update skip locked;
    continue when mission is not null and (not found or exists (select from late_disputes(mission, s.closes_at)));
    perform from council_cases where id = s.case_id for no key update skip locked;
    continue when not found;
    vouches := array(select vouches_of_appeal(s));
    free := array(select id from vouch_requests where id = any (vouches) for no key update skip locked);
    continue when cardinality(free) < cardinality(vouches)
      or not try_lock_profiles(variadic all_people_of_appeal(s) || people_of_due_mission(mission, s.closes_at));
    perform lock_mission_at(mission, s.closes_at, variadic '{}') where mission is not null;
    perform close_supreme_case(s.id, s.closes_at, 'time');
  end loop;
end
$$;

-- ---------------------------------------------------------------------------------------------- leaving

-- Before an app or an account goes: whatever is open about it ends with nobody scored, and what others put in comes back.
create or replace function end_council_matters(p_app uuid default null, p_user uuid default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  cases uuid[] := array(
    select id from council_cases where app_id = p_app or p_user in (tester_id, owner_id)
    union select case_id from supreme_cases where appellant_id = p_user);
  -- Where the member has only voted, the others go on without that vote.
  judged uuid[] := array(select c.id from council_votes v join council_cases c on c.id = v.case_id where voter_id = p_user and c.is_open);
  appeals uuid[] := array(select s.id from supreme_votes v join supreme_cases s on s.id = v.supreme_id where voter_id = p_user and s.is_open);
  s supreme_cases;
  vouch uuid := (select id from vouch_requests where user_id = p_user and status = 'open');
begin
  perform from missions where id in (
    select r.mission_id from council_cases c join mission_reports r on r.id = c.subject_id
    where c.id = any (cases) and (c.verdict is null or exists (select from supreme_cases where case_id = c.id and is_open)))
  order by id for no key update;
  perform from council_cases where id = any (cases || judged) order by id for no key update;
  perform from supreme_cases where (case_id = any (cases) or id = any (appeals)) and is_open order by id for no key update;
  perform from vouch_requests where id = vouch for no key update;
  perform lock_profiles(variadic people_of_vouch(vouch) || array(
    select appellant_id from supreme_cases where case_id = any (cases) and is_open and appellant_id is not null));

  delete from council_votes where case_id = any (judged) and voter_id = p_user;
  update council_cases set votes_total = (select count(*) from council_votes where case_id = council_cases.id) where id = any (judged);
  delete from supreme_votes where supreme_id = any (appeals) and voter_id = p_user;
  update supreme_cases set votes_total = (select count(*) from supreme_votes where supreme_id = supreme_cases.id) where id = any (appeals);
  for s in
    update supreme_cases set is_open = false, closed_at = app_time(), outcome = 'no_votes', closed_by = 'void'
    where case_id = any (cases) and is_open returning *
  loop
    perform book_points(s.appellant_id, s.deposit, 'supreme_refund', 'supreme_cases', s.id::text);
    perform hold_mission_reward(subject_id, app_time()) from council_cases where id = s.case_id and kind = 'mission';
    perform tell_appeal_result(s);
  end loop;
  perform void_case(id) from council_cases where id = any (cases) and verdict is null and (app_id = p_app or p_user in (tester_id, owner_id));
  perform close_vouch_request(vouch, 'account', app_time());
  update supreme_cases set appellant_name = '' where appellant_id = p_user;
  update council_cases set tester_name = '', comment = null where tester_id = p_user;
  update council_cases set owner_name = null, reason = null where owner_id = p_user;
end
$$;

grant execute on function supreme_case(text), supreme_cases_for_me(), supreme_appeal_info(uuid), supreme_file(uuid, text),
  supreme_vote(uuid, boolean) to authenticated;
