-- How the council votes and decides, and what follows from it.

create or replace function mission_of_case(p_case uuid) returns uuid
language sql stable security definer set search_path = public as $$
  select r.mission_id from council_cases c join mission_reports r on r.id = c.subject_id where c.id = p_case and c.kind = 'mission'
$$;

-- Disputes about a mission that should have been closed before a moment, in their order.
create or replace function late_disputes(p_mission uuid, p_at timestamptz) returns setof council_cases
language sql stable security definer set search_path = public rows 1 as $$
  select c.* from mission_reports r join council_cases c on c.id = r.case_id
  where r.mission_id = p_mission and c.is_open and c.closes_at < p_at order by c.closes_at
$$;

-- Locks a case as everybody has to who changes it: after its app and mission, before any member.
create or replace function lock_case(p_case uuid) returns council_cases
language plpgsql security definer set search_path = public as $$
declare
  c council_cases;
begin
  select * into c from council_cases where id = p_case;
  perform from apps where id = c.app_id for key share;
  perform from missions where id = mission_of_case(p_case) for no key update;
  -- Its mission may have to close others first: whoever leaves takes them all by their ids, too.
  perform from council_cases
  where id = p_case or id in (select id from late_disputes(mission_of_case(p_case), app_time())) order by id for no key update;
  select * into c from council_cases where id = p_case;
  if c.id is null then perform refuse_sentence('Không tìm thấy vụ này.', 'This case no longer exists.'); end if;
  return c;
end
$$;

-- Everybody whose points or strikes a verdict may change.
create or replace function people_of_case(c council_cases) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array(select voter_id from council_votes where case_id = c.id
    union select id from unnest(array[c.tester_id, c.owner_id]) id where id is not null)
$$;

-- Everybody in a disputed mission that has to go on before a verdict of that moment.
create or replace function people_of_due_mission(p_mission uuid, p_at timestamptz) returns uuid[]
language sql stable security definer set search_path = public as $$
  select coalesce((select people_of_mission(m) from missions m where id = p_mission and next_step <= p_at), '{}')
$$;

-- ---------------------------------------------------------------------------------------------- points of judges

-- Books what a vote brings or costs. A judge who has less pays less, and what was really booked stays with the vote.
create or replace function book_judge_points(c council_cases, p_voter uuid, p_correct boolean) returns int
language sql security definer set search_path = public as $$
  select case
    when p_correct then book_points(p_voter, c.win_bonus, 'council_win_bonus', 'council_cases', c.id::text, c.app_name)
    when not p_correct then book_points(p_voter, -c.wrong_penalty, 'council_wrong_vote', 'council_cases', c.id::text, c.app_name)
    else book_points(p_voter, -c.tie_penalty, 'council_tie_penalty', 'council_cases', c.id::text, c.app_name) end
$$;

-- Undoes that, as far as the judge still has the points.
create or replace function return_judge_points(c council_cases) returns void
language sql security definer set search_path = public as $$
  select book_points(voter_id, -points, case when points > 0 then 'council_win_bonus' else 'council_wrong_vote' end,
    'council_cases', c.id::text, c.app_name)
  from council_votes where case_id = c.id and points <> 0 order by voter_id
$$;

-- Counts a verdict for its judges, or with -1 takes the count back.
create or replace function count_for_judges(p_case uuid, p_change int default 1) returns void
language sql security definer set search_path = public as $$
  insert into council_judges as j (user_id, wins, losses, ties)
  select voter_id, p_change * coalesce(correct, false)::int, p_change * coalesce(not correct, false)::int,
    p_change * (correct is null)::int
  from council_votes where case_id = p_case order by voter_id
  on conflict (user_id) do update set wins = j.wins + excluded.wins, losses = j.losses + excluded.losses,
    ties = j.ties + excluded.ties
$$;

-- ---------------------------------------------------------------------------------------------- verdicts

-- A submission costs its tester one strike at most, whichever of its cases gives it.
create or replace function has_tester_strike(c council_cases) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from strikes s join council_cases o on o.id = s.case_id
    where s.kind = 'tester' and o.subject_id = c.subject_id and o.subject_at = c.subject_at)
$$;

-- What a verdict means outside the council. Answers the points that it took from the losing party.
create or replace function apply_council_verdict(c council_cases, p_at timestamptz) returns int
language plpgsql security definer set search_path = public as $$
declare
  is_tie boolean := c.closed_by = 'tie';
  loser uuid := case when is_tie then null when c.verdict = 'duplicate' then c.tester_id else c.owner_id end;
  last_entry bigint := coalesce((select max(id) from point_ledger), 0);
begin
  if c.is_trap then
    return 0;
  elsif c.kind = 'production' then
    perform certify_app(c.subject_id, c.verdict = 'ok', p_at);
  elsif c.kind = 'mission' then
    perform settle_mission_dispute(c.subject_id,
      case when is_tie then 'tie' when c.verdict = 'duplicate' then 'owner' else 'tester' end, p_at => p_at);
  elsif c.origin = 'owner_reject' then
    perform add_strike(loser, case when c.verdict = 'duplicate' then 'tester' else 'owner' end, c.app_name, c.id, p_at)
    where loser is not null and not (c.verdict = 'duplicate' and has_tester_strike(c));
  elsif c.verdict = 'duplicate' then
    perform settle_report(id, 'rejected', 'council', p_at => p_at) from reports
    where id = c.subject_id and created_at = c.subject_at and is_valid_report(status);
  end if;
  return (select coalesce(-sum(delta), 0) from point_ledger where id > last_entry and user_id = loser and delta < 0);
end
$$;

-- Certifies that an app may go to production, or takes that back. The app is locked.
create or replace function certify_app(p_proof uuid, p_valid boolean, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  proof app_proofs;
  app apps;
  paid int;
begin
  select * into proof from app_proofs where id = p_proof;
  select * into app from apps where id = proof.app_id;
  if app.id is null or proof.status = (case when p_valid then 'approved' else 'rejected' end) then return; end if;
  paid := book_points(app.owner_id, case when p_valid then (select completion_proof_points from app_settings) else -proof.points_paid end,
    'completion_proof', 'apps', app.id::text, app.name);
  update app_proofs set status = case when p_valid then 'approved' else 'rejected' end, reviewed_at = p_at,
    points_paid = points_paid + paid
  where id = p_proof;
end
$$;

create or replace function signed_points(p_points int) returns text language sql immutable as $$
  select case when p_points > 0 then '+' when p_points < 0 then '−' end || abs(p_points)
$$;

-- The sentence that tells how a case ended.
create or replace function verdict_text(c council_cases) returns text[]
language sql immutable as $$
  select case
    when c.closed_by = 'tie' then array['Không kết luận (hòa hoặc không đủ phiếu)', 'No verdict (a tie or not enough votes)']
    when c.verdict = 'void' then array['Đã hủy', 'Voided']
    when c.kind = 'production' and c.verdict = 'ok' then array['Đủ điều kiện production', 'Production access confirmed']
    when c.kind = 'production' then array['Ảnh không hợp lệ', 'The screenshot is invalid']
    when (c.kind = 'mission' or c.origin = 'owner_reject') and c.verdict = 'duplicate' then array['Chủ app đúng', 'The owner was right']
    when c.kind = 'mission' or c.origin = 'owner_reject' then array['Tester đúng', 'The tester was right']
    when c.verdict = 'duplicate' then array['Ảnh trùng', 'The screenshot is a duplicate']
    else array['Ảnh không trùng', 'The screenshot is no duplicate'] end
$$;

-- Counts the votes of a case that ends: the best judges' twice, except about proofs for production.
create or replace function count_votes(p_case uuid) returns void
language sql security definer set search_path = public as $$
  update council_votes set weight = s.council_top_vote_weight
  from app_settings s, council_cases c
  where c.id = p_case and c.kind <> 'production' and case_id = c.id
    and voter_id in (select user_id from top_judges(s.council_top_vote_n));
  update council_cases set (votes_dup, votes_ok) = (
    select coalesce(sum(weight) filter (where duplicate), 0), coalesce(sum(weight) filter (where not duplicate), 0)
    from council_votes where case_id = p_case)
  where id = p_case;
$$;

-- Tells the parties and judges of a case how it ended.
create or replace function tell_verdict(c council_cases) returns void
language plpgsql security definer set search_path = public as $$
declare
  person uuid;
  told text[] := verdict_text(c);
  earned int;
begin
  foreach person in array people_of_case(c) loop
    select points into earned from council_votes where case_id = c.id and voter_id = person;
    -- Nobody learns from a trap whose report it borrowed.
    continue when c.is_trap and earned is null;
    perform notify_user(person, 'council_result', format('Vụ ở hội đồng đã đóng: %s', c.app_name),
      format('Council case closed: %s', c.app_name),
      told[1] || coalesce(' · ' || signed_points(earned) || ' điểm', ''),
      told[2] || coalesce(' · ' || signed_points(earned) || ' points', ''),
      jsonb_build_object('route', '/council/' || c.id));
  end loop;
end
$$;

-- Closes a case with a verdict; without one it is a tie, and the earlier state stands. Its people are locked. Everything
-- that follows dates from p_at, however late somebody comes to see it.
create or replace function decide_case(p_case uuid, p_verdict text, p_at timestamptz, p_by text) returns void
language plpgsql security definer set search_path = public as $$
declare
  c council_cases;
begin
  update council_cases set is_open = false, closed_at = p_at, verdict = coalesce(p_verdict, 'ok'),
    closed_by = case when p_verdict is null then 'tie' else p_by end
  where id = p_case returning * into c;
  update council_votes set correct = (duplicate = (p_verdict = 'duplicate')) where case_id = c.id;
  update council_votes set points = book_judge_points(c, voter_id, correct) where case_id = c.id;
  perform count_for_judges(c.id);
  perform mark_report(c);
  update council_cases set loss = apply_council_verdict(c, p_at) where id = c.id;
  perform tell_verdict(c);
end
$$;

-- Decides a locked case on the votes cast so far, at the latest as of the end of its time. p_by: votes, time or admin.
create or replace function close_case(p_case uuid, p_at timestamptz, p_by text) returns void
language plpgsql security definer set search_path = public as $$
declare
  c council_cases;
  s app_settings;
  needed int;
  for_owner int;
  for_tester int;
  proof record;
begin
  select * into s from app_settings;
  select * into c from council_cases where id = p_case;
  p_at := least(p_at, c.closes_at);
  if c.kind = 'mission' then
    perform lock_mission_at(mission_of_case(c.id), p_at, variadic people_of_case(c));
  end if;
  perform lock_profiles(variadic people_of_case(c));
  perform count_votes(c.id);
  select * into c from council_cases where id = p_case;
  select count(*) filter (where duplicate), count(*) filter (where not duplicate) into for_owner, for_tester
  from council_votes where case_id = c.id;

  if c.kind = 'production' then
    select public_id, file_at into proof from app_proofs where id = c.subject_id;
    -- Whoever voted must have seen the picture that is there now.
    if for_owner = 0 and for_tester >= c.votes_to_close and proof.file_at is not distinct from proof_file_time(proof.public_id) then
      perform decide_case(c.id, 'ok', p_at, p_by);
      update app_proofs set council_approved_at = p_at where id = c.subject_id;
    else
      update council_cases set is_open = false, escalated_at = p_at,
        escalate_reason = case when for_owner + for_tester < c.votes_to_close then 'timeout' else 'disagree' end
      where id = c.id;
      perform notify_admins('production_escalated', format('Ảnh production cần admin xem: %s', c.app_name),
        format('A production screenshot needs an admin: %s', c.app_name), null, null, jsonb_build_object('route', '/council/' || c.id));
    end if;
    return;
  end if;
  -- One vote for "not duplicate" is a majority. All other verdicts take several people.
  needed := case when c.kind = 'mission' or c.origin = 'owner_reject' then s.council_min_dup_votes else 1 end;
  perform decide_case(c.id, case
    when c.is_trap then case when c.trap_answer then 'duplicate' else 'ok' end
    when c.votes_dup > c.votes_ok and for_owner >= s.council_min_dup_votes then 'duplicate'
    when c.votes_ok > c.votes_dup and for_tester >= needed then 'ok' end, p_at, p_by);
end
$$;

-- An administrator's word on a proof that an app may go to production; it also overrules the council. The proof's app and
-- case are locked, no member yet.
create or replace function decide_completion_proof(p_proof uuid, p_valid boolean, p_admin uuid, p_note text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  proof app_proofs;
  c council_cases;
  verdict constant text := case when p_valid then 'ok' else 'duplicate' end;
begin
  select * into proof from app_proofs where id = p_proof and kind = 'completion';
  select * into c from council_cases where id = proof.case_id and subject_at = proof.created_at;
  perform lock_profiles(variadic people_of_case(c) || (select owner_id from apps where id = proof.app_id));
  perform count_votes(c.id);
  update app_proofs set reviewer_id = p_admin, review_note = p_note, admin_checked_at = app_time() where id = p_proof;
  if c.id is null or c.verdict = 'void' then
    perform certify_app(p_proof, p_valid, app_time());
  elsif c.verdict is distinct from verdict then
    if c.verdict is not null then
      perform return_judge_points(c);
      perform count_for_judges(c.id, -1);
    end if;
    perform decide_case(c.id, verdict, app_time(), 'admin');
  end if;
end
$$;

-- Cases whose time is over, in the order in which it ended. Whoever is busy elsewhere may be waiting for a case himself:
-- it then has its turn next time.
create or replace function settle_council() returns void
language plpgsql security definer set search_path = public as $$
declare
  c council_cases;
  mission uuid;
begin
  for c in
    select * from council_cases where is_open and closes_at <= app_time()
    order by closes_at limit 200 for no key update skip locked
  loop
    mission := mission_of_case(c.id);
    perform from missions where id = mission for no key update skip locked;
    continue when c.kind = 'mission' and (not found or exists (select from late_disputes(mission, c.closes_at)));
    perform from apps where id = c.app_id for key share skip locked;
    if found and try_lock_profiles(variadic people_of_case(c) || people_of_due_mission(mission, c.closes_at)) then
      perform close_case(c.id, c.closes_at, 'time');
    end if;
  end loop;
end
$$;

-- Tells the day's numbers of the cases that have ended. Who ends one has others to wait for, and must not keep those numbers
-- from everybody meanwhile.
create or replace function settle_case_counts() returns void
language sql security definer set search_path = public as $$
  with ended as (
    update council_cases set is_counted = true
    where id in (
      select id from council_cases where verdict is not null and not is_counted
      order by closed_at limit 200 for no key update skip locked)
    returning day_at(closed_at) as day
  )
  select count_in_daily_run(day, jsonb_build_object('council_closed', count(*))) from ended group by day order by day
$$;

-- ---------------------------------------------------------------------------------------------- votes

create or replace function cast_council_vote(p_case uuid, p_duplicate boolean, p_note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  note text := text_within(p_note, 300);
  c council_cases;
  is_last boolean;
begin
  perform require_device_ok(me);
  c := lock_case(p_case);
  if p_duplicate is null then perform refuse('forbidden'); end if;
  if not c.is_open and (is_just_done(c.closed_at) or is_just_done(c.escalated_at)) and exists (
      select from council_votes where case_id = c.id and voter_id = me and duplicate = p_duplicate) then
    return case_record(c, me) || '{"closed_now": true}';
  elsif not c.is_open or c.closes_at <= app_time() then
    perform refuse_sentence('Vụ này đã đóng, không bỏ phiếu được nữa.', 'This case is closed, so it takes no more votes.');
  elsif is_strike_locked(me) then
    perform refuse('strike_locked');
  elsif not exists (select from cases_to_judge(me, c.id)) then
    perform refuse_sentence('Bạn không thuộc hội đồng của vụ này.', 'You are not on this case’s council.');
  end if;
  perform require_quota(me, 'council');

  insert into council_votes (case_id, voter_id, duplicate, note)
  values (c.id, me, p_duplicate, case when c.kind = 'production' and p_duplicate then note end)
  on conflict (case_id, voter_id) do update set duplicate = excluded.duplicate, note = excluded.note;
  update council_cases set votes_total = (select count(*) from council_votes where case_id = c.id) where id = c.id
  returning votes_total >= votes_to_close into is_last;
  if is_last then
    perform close_case(c.id, app_time(), 'votes');
    perform settle_due();
  end if;
  select * into c from council_cases where id = c.id;
  return case_record(c, me) || jsonb_build_object('closed_now', is_last);
end
$$;
grant execute on function cast_council_vote(uuid, boolean, text) to authenticated;
