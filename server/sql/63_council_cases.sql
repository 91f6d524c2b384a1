-- Cases as members read them. While voting is open nothing tells what others voted, nor a trap from other cases.

-- The picture without the phone's status bar: the image service's address says how much of it to show. Judged pictures
-- lose up to a hundredth more, each its own share, so that nobody knows an edited one by that.
create or replace function council_picture(p_url text, p_width int, p_height int, p_judged text default null) returns text
language sql stable security definer set search_path = public as $$
  select case when image_cloud_name is not null and p_height > p_width and p_url ~ '^https?://' then
    format('https://res.cloudinary.com/%s/image/fetch/c_crop,g_south,w_1.0,h_%s/%s', image_cloud_name,
      0.955 - case when p_judged is null then 0 else 0.001 * (1 + abs(hashtext(p_judged) % 10)) end, p_url)
    else p_url end
  from app_settings
$$;

-- A case for one viewer. p_can_vote is only asked for open cases.
create or replace function case_record(c council_cases, p_viewer uuid, p_can_vote boolean default null) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  vote council_votes;
  app apps;
  proof app_proofs;
  is_secret boolean := c.is_open and not is_admin(p_viewer);
  answer jsonb;
begin
  select * into vote from council_votes where case_id = c.id and voter_id = p_viewer;
  select * into app from apps where id = c.app_id;
  answer := jsonb_build_object(
    'id', c.id, 'kind', c.kind, 'origin', c.origin, 'app_id', c.app_id, 'app_name', c.app_name, 'app_icon', app.icon_url,
    'group_id', c.group_id, 'tester_name', c.tester_name, 'owner_name', c.owner_name,
    'tester_avatar', (select avatar_url from profiles where id = c.tester_id),
    'day', c.day, 'ref_day', c.ref_day, 'similarity', c.similarity, 'closes_at', c.closes_at, 'closed_at', c.closed_at,
    'verdict', c.verdict, 'closed_by', c.closed_by, 'is_open', c.is_open, 'votes_total', c.votes_total,
    'votes_to_close', c.votes_to_close, 'votes_dup', c.votes_dup, 'votes_ok', c.votes_ok, 'eligible_count', c.eligible_count,
    'is_mine', c.tester_id = p_viewer and not c.is_trap, 'is_owner', c.owner_id = p_viewer,
    'can_vote', c.is_open and coalesce(p_can_vote, exists (select from cases_to_judge(p_viewer, c.id))),
    'my_vote', vote.duplicate, 'my_vote_correct', vote.correct, 'my_vote_note', vote.note
  ) || jsonb_build_object(
    'wrong_penalty', c.wrong_penalty, 'win_bonus', c.win_bonus, 'tie_penalty', c.tie_penalty,
    'report_streak_day', c.streak_day, 'report_points', c.points, 'report_comment', c.comment,
    'owner_reject_reason', case when c.kind = 'duplicate' then c.reason end, 'pair_case_id', c.pair_id,
    'is_trap', c.is_trap and not is_secret, 'trap_answer', case when not is_secret then c.trap_answer end,
    'escalated_at', c.escalated_at, 'escalate_reason', c.escalate_reason);
  if c.kind = 'mission' then
    answer := answer || coalesce((
      select jsonb_build_object('mission_title', m.title, 'mission_kind', m.kind, 'mission_reward', m.reward,
        'mission_reward_vnd', case when m.currency = 'vnd' then vnd_reward_of(r) end,
        'mission_comment', r.comment, 'mission_reject_reason', c.reason, 'mission_proof_url', r.images #>> '{0,url}')
      from mission_reports r join missions m on m.id = r.mission_id where r.id = c.subject_id), '{}');
  elsif c.kind = 'production' then
    select * into proof from app_proofs where app_id = c.app_id and kind = 'completion' order by created_at desc limit 1;
    answer := answer || jsonb_build_object('proof_status', proof.status, 'proof_points', (select completion_proof_points from app_settings),
      'proof_note', (select review_note from app_proofs where id = c.subject_id),
      -- A newer picture lies where the judged one was.
      'proof_image_url', case when proof.created_at = c.subject_at then proof.image_url end);
  end if;
  return jsonb_strip_nulls(answer);
end
$$;

-- ---------------------------------------------------------------------------------------------- evidence

-- What each judged picture is compared with. A rejection names no earlier one: the most alike of the tester's other days on
-- the app are looked for, and the best match is shown however poor it is.
create or replace function case_matches(c council_cases)
returns table (image_id uuid, ref_id uuid, likeness int, is_suspect boolean)
language sql stable security definer set search_path = public as $$
  select i.id, case when c.is_trap then c.trap_ref else i.similar_to end, case when c.is_trap then c.similarity else i.similarity end, true
  from report_images i
  where i.report_id = c.subject_id and c.origin = 'similarity' and case when c.is_trap then i.position = 0 else i.similar_to is not null end
  union all
  select i.id, best.id, best.found, best.found >= similarity_threshold or rank() over (order by best.found desc, i.position) = 1
  from app_settings, report_images i, lateral (
    select o.id, photo_likeness(o.shape, i.shape) as found from report_images o
    where o.tester_id = i.tester_id and o.app_id = i.app_id and o.day <> i.day and o.day > i.day - 30
    order by 2 desc limit 1) best
  where i.report_id = c.subject_id and c.origin = 'owner_reject'
$$;

-- The judged pictures. A trap has an old one in place of the first.
create or replace function judged_pictures(c council_cases)
returns table (id uuid, place int, url text, width int, height int)
language sql stable security definer set search_path = public as $$
  select i.id, i.position, shown.url, shown.width, shown.height
  from reports r join report_images i on i.report_id = r.id
    join report_images shown on shown.id = coalesce(case when c.is_trap and i.position = 0 then c.trap_image end, i.id)
  where r.id = c.subject_id and r.created_at = c.subject_at
$$;

-- Where a judged picture lies, for the edge function that shows it. Its own address would tell a trap from other cases: the
-- same file stands beside it.
create or replace function case_picture_file(p_case text, p_picture text) returns text
language sql stable security definer set search_path = public as $$
  select p.url from council_cases c, judged_pictures(c) p where c.id = id_within(p_case) and p.id = id_within(p_picture)
$$;

-- Each judged picture beside the one most like it that the tester sent before.
create or replace function case_images(c council_cases, p_admin boolean) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
    'id', i.id, 'url', council_picture(coalesce(s.case_pictures || c.id || '/' || i.id, i.url), i.width, i.height, c.id::text || i.id),
    'width', i.width, 'height', i.height, 'day', c.day, 'flagged', found.is_suspect, 'similarity', found.likeness,
    'ref_similarity', found.likeness, 'ref_day', ref.day, 'ref_url', council_picture(ref.url, ref.width, ref.height),
    'raw_url', case when p_admin then i.url end, 'ref_raw_url', case when p_admin then ref.url end
  )) order by i.place), '[]')
  from app_settings s, judged_pictures(c) i
    left join case_matches(c) match on match.image_id = i.id
    left join report_images ref on ref.id = match.ref_id,
    lateral (select coalesce(match.likeness, 0) as likeness, coalesce(match.is_suspect, false) as is_suspect) found
$$;

-- What they are compared with: the whole earlier report, or for a rejection the tester's other days on the app.
create or replace function case_ref_images(c council_cases, p_admin boolean) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
    'id', o.id, 'url', council_picture(o.url, o.width, o.height), 'width', o.width, 'height', o.height, 'day', o.day,
    'raw_url', case when p_admin then o.url end)) order by o.day desc, o.position), '[]')
  from (
    select o.* from report_images o
    where case when c.origin = 'owner_reject'
      then o.tester_id = c.tester_id and o.app_id = c.app_id and o.day <> c.day and o.day > c.day - 30
      else o.report_id = (
        select ref.report_id from report_images ref
        where ref.id = c.trap_ref or not c.is_trap and ref.id = (
          select i.similar_to from reports r join report_images i on i.report_id = r.id
          where r.id = c.subject_id and r.created_at = c.subject_at and i.similar_to is not null
          order by i.similarity desc limit 1)) end
    order by o.day desc, o.position limit 30
  ) o
$$;

create or replace function case_detail(c council_cases, p_viewer uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  admin boolean := is_admin(p_viewer);
  answer jsonb := case_record(c, p_viewer);
begin
  if not c.is_open then
    answer := answer || jsonb_build_object('votes', (
      select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object('voter_name', p.display_name, 'duplicate', v.duplicate,
        'correct', v.correct, 'note', v.note, 'weight', v.weight)) order by v.created_at, v.voter_id), '[]')
      from council_votes v join profiles p on p.id = v.voter_id where v.case_id = c.id));
  end if;
  if c.kind = 'duplicate' then
    return answer || jsonb_strip_nulls(jsonb_build_object(
      'images', case_images(c, admin), 'ref_images', case_ref_images(c, admin),
      'images_replaced', exists (select from reports where id = c.subject_id and created_at <> c.subject_at),
      'ref_app_name', (
        select a.name from reports r join report_images i on i.report_id = r.id join report_images o on o.id = i.similar_to
          join apps a on a.id = o.app_id
        where r.id = c.subject_id and r.created_at = c.subject_at and o.app_id <> c.app_id and not c.is_trap and c.origin = 'similarity'
        order by i.similarity desc limit 1)));
  elsif c.kind = 'production' then
    return answer;
  end if;
  return answer || coalesce((
    select jsonb_strip_nulls(jsonb_build_object(
      'mission_description', m.description, 'mission_streak_days', m.streak_days,
      'mission_min_screens', nullif(m.min_screens, 0), 'mission_min_words', m.min_words,
      'dispute_penalty', (select council_dispute_penalty from app_settings),
      'mission_entries', (
        select jsonb_agg(jsonb_build_object('day', work.day, 'images', work.images,
          -- Why the tester thinks that it was right stands below what he sent.
          'comment', nullif(concat_ws(E'\n\n', work.comment, work.dispute_reason), '')) order by work.created_at)
        from mission_reports work
        where work.id = r.id or m.kind = 'streak' and work.mission_id = m.id and work.user_id = r.user_id
          and work.created_at <= r.created_at and work.status in ('logged', 'accepted'))))
    from mission_reports r join missions m on m.id = r.mission_id where r.id = c.subject_id), '{}');
end
$$;

create or replace function council_case(p_case text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  c council_cases;
begin
  perform settle_due();
  select * into c from council_cases where id = id_within(p_case);
  -- The parties of a borrowed report would know that this is no real case.
  if c.id is null or c.is_trap and me in (c.tester_id, c.owner_id) and not is_admin(me) then
    perform refuse_sentence('Không tìm thấy vụ này.', 'This case no longer exists.');
  end if;
  return case_detail(c, me);
end
$$;

-- ---------------------------------------------------------------------------------------------- lists

-- What a member may judge, has voted on or is part of. Closed cases stay for 72 hours.
create or replace function council_cases_for_me() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  to_judge uuid[];
  since constant timestamptz := app_time() - interval '72 hours';
begin
  perform settle_due();
  to_judge := array(select id from cases_to_judge(me));
  return (
    select coalesce(jsonb_agg(case_record(c, me, c.id = any (to_judge)) order by c.closes_at, c.id), '[]')
    from council_cases c
    where coalesce(c.closed_at > since, true) and c.id in (
      select unnest(to_judge)
      union select case_id from council_votes where voter_id = me and created_at > app_time() - interval '60 days'
      union select id from council_cases where me in (tester_id, owner_id) and not is_trap and opened_at > app_time() - interval '60 days'));
end
$$;

create or replace function council_leaderboard(p_limit int default 100) returns jsonb
language sql stable security definer set search_path = public as $$
  with board as (
    select j.*, jsonb_strip_nulls(jsonb_build_object('rank', rank, 'user_id', user_id, 'display_name', p.display_name,
      'avatar_url', p.avatar_url, 'wins', wins, 'losses', losses, 'ties', ties, 'is_me', user_id = auth.uid())) as entry
    from (
      select * from top_judges(least(greatest(p_limit, 1), 100))
      union
      select judge_rank(user_id), j.* from council_judges j where user_id = auth.uid()
    ) j join profiles p on p.id = user_id
  )
  select jsonb_build_object(
    'total', greatest(judge_count(), (select rank from board where user_id = auth.uid())),
    'entries', (select coalesce(jsonb_agg(entry order by rank), '[]') from board where rank <= least(greatest(p_limit, 1), 100)),
    'me', (select entry from board where user_id = auth.uid()))
$$;

-- What my_status tells of the council: cases that wait, the own ones, and the member's strikes.
create or replace function status_council(p_user uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'council_pending', (
      select count(*) from cases_to_judge(p_user) c
      where not exists (select from council_votes where case_id = c.id and voter_id = p_user)),
    'council_my_open', (select count(*) from council_cases where tester_id = p_user and is_open and not is_trap),
    'strikes', (
      select coalesce(jsonb_agg(jsonb_build_object('id', s.id, 'kind', s.kind, 'app_name', s.app_name, 'case_id', s.case_id,
        'struck_at', s.struck_at, 'expires_at', s.expires_at, 'bail_case_id', v.id, 'bail_need', v.need) order by s.struck_at), '[]')
      from active_strikes(p_user) s left join vouch_requests v on v.strike_id = s.id and v.status = 'open'))
$$;

-- ---------------------------------------------------------------------------------------------- administrators

create or replace function admin_council_cases() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_admin();
  to_judge uuid[];
begin
  perform settle_due();
  to_judge := array(select id from cases_to_judge(me));
  return (
    select coalesce(jsonb_agg(case_record(c, me, c.id = any (to_judge)) order by c.opened_at desc), '[]')
    from (
      (select * from council_cases where is_open order by opened_at desc limit 300)
      union all
      (select * from council_cases where not is_open order by opened_at desc limit 300)
      order by is_open desc, opened_at desc limit 300
    ) c);
end
$$;

create or replace function admin_close_council_case(p_case uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_admin();
  c council_cases := lock_case(p_case);
begin
  if not c.is_open then return null; end if;
  perform close_case(c.id, app_time(), 'admin');
  perform settle_due();
  select * into c from council_cases where id = c.id;
  return case_record(c, me);
end
$$;

-- Sets a trap: an old report, about which nothing changes any more, is shown with a still older picture of its tester in
-- place of its own, slightly cut (answer true), or beside an older one that is unlike it (false). Without an answer it takes
-- the side on which most votes of late were. It bears today's date, as every case does on its first day.
create or replace function admin_open_council_trap(p_answer boolean default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_admin();
  answer boolean := coalesce(p_answer, (
    select count(*) filter (where duplicate) > count(*) filter (where not duplicate)
    from (select v.duplicate from council_votes v join council_cases c on c.id = v.case_id and c.kind = 'duplicate'
      where v.created_at > app_time() - interval '7 days' order by v.created_at desc limit 100) recent));
  c council_cases;
begin
  if (select council_trap_hours from app_settings) <= 0 then
    perform refuse_sentence('Case gài bẫy đang tắt.', 'Trap cases are switched off.');
  end if;
  perform pg_advisory_xact_lock(7103);
  select * into c from council_cases where is_trap and trap_answer = answer and opened_at > app_time() - interval '1 minute' limit 1;
  if c.id is null then -- otherwise the same call again, whose answer got lost
    insert into council_cases (kind, app_id, tester_id, subject_id, subject_at, day, streak_day, points, comment, similarity,
      ref_day, is_trap, trap_answer, trap_image, trap_ref)
    select 'duplicate', r.app_id, r.tester_id, r.id, r.created_at, quota_day(), r.streak_day, r.points_awarded, r.comment,
      -- The same picture is always as alike as two shots of one screen.
      case when answer then 95 + floor(random() * 6)::int else 70 + floor(random() * 28)::int end,
      old.day, true, answer, case when answer then old.id end, old.id
    from (
      select r.* from reports r join apps a on a.id = r.app_id and a.status = 'active' and a.mode = 'pool'
      where r.day between quota_day() - 6 and quota_day() - 2 and r.status = 'accepted' and r.council_case_id is null
      order by random() limit 50
    ) r join report_images new on new.report_id = r.id and new.position = 0
      join report_images old on old.tester_id = r.tester_id and old.app_id = r.app_id and old.day between quota_day() - 7 and r.day - 1
        and old.position = 0 and (answer or photo_likeness(old.shape, new.shape) < 70)
    where not exists (select from council_cases where subject_id = r.id)
    order by random() limit 1
    returning * into c;
    if c.id is null then
      perform refuse_sentence('Chưa có báo cáo nào hợp để gài bẫy.', 'No report of late suits a trap.');
    end if;
    perform call_council(c.id);
    select * into c from council_cases where id = c.id;
  end if;
  return case_record(c, me);
end
$$;

grant execute on function council_case(text), council_cases_for_me(), council_leaderboard(int), admin_council_cases(),
  admin_close_council_case(uuid), admin_open_council_trap(boolean) to authenticated;
