-- What the council judges, has judged, and is asked to judge again. Those who judge for the owner's side have a "+".

create table demo.judged (
  n int generated always as identity, kind text, app text, tester text, report_ago int, opened interval, closed interval, reason text, votes text
);
-- The council agreed with five rejections of Khoa's reports; whoever tested these apps took part.
insert into demo.judged (kind, app, tester, report_ago, opened, closed, reason, votes)
select 'rejection', s.app, 'khoa', s.ago, s.age + interval '17 hours', s.age, 'Ảnh không phải màn hình của app này', (
  select string_agg(case when place < 6 then '+' else '' end || tester, ' ' order by place)
  from (select tester, row_number() over (order by demo.chance(s.app || tester)) as place from (
    select distinct tester from demo.tests where app = s.app and tester not in ('khoa', 'son')) t) judges
  where place <= 7)
from demo.strikes s order by s.age desc;
insert into demo.judged (kind, app, tester, report_ago, opened, closed, reason, votes) values
  ('rejection', 'invoice_pad', 'quan', 6, '6 days', '5 days', 'Not a single tap in the app', 'duc mai linh +nhi tuan yen viet'),
  ('rejection', 'baby_sleep', 'phuc', 3, '60 hours', '36 hours', 'Ảnh giống hôm trước', '+mai +linh emma tram'),
  ('rejection', 'plant_care', 'jonas', 2, '44 hours', '28 hours', 'Ba ngày liền chỉ chụp đúng một chậu cây', '+minh +ha +duc +emma +hoa lan nam'),
  ('rejection', 'moto_care', 'tram', 1, '9 hours', null, 'Ảnh chỉ có màn hình chờ, chưa bấm gì trong app', 'mai +minh +duc thao'),
  ('similarity', 'water_buddy', 'long', 0, '20 minutes', null, null, '+hoa +tuan yen'),
  ('trap', 'unit_swap', 'nam', 2, '3 hours', null, null, '+hieu duc'),
  ('proof', 'travel_diary', 'sofia', null, '2 days', null, null, 'linh minh mai ha hieu'),
  ('proof', 'run_log', 'tuan', null, '3 days', '4 hours', null, 'linh minh mai ha hieu duc +emma'),
  ('dispute', 'english_kids', 'quan', null, '25 hours', null, null, 'linh +minh mai ha hieu');

insert into app_proofs (app_id, kind, image_url, public_id, created_at)
select demo.id('app travel_diary'), 'completion', image_url, 'demo/travel_diary_completion', app_time() - interval '2 days'
from app_proofs where app_id = demo.id('app run_log') and kind = 'completion';

-- Opens a case as the rules do, and answers its id.
create function demo.open_case(j demo.judged) returns uuid language plpgsql as $$
declare
  report uuid := (select r.id from reports r where app_id = demo.id('app ' || j.app) and tester_id = demo.id(j.tester)
    and day <= quota_day() - j.report_ago order by day desc limit 1);
  disputed uuid := (select id from mission_reports where user_id = demo.id(j.tester) and disputed_at is not null limit 1);
  opened uuid;
begin
  case j.kind
    when 'rejection' then
      update reports set status = 'rejected', reject_reason = j.reason, rejected_by = 'owner', reviewed_at = app_time() - j.opened,
        owner_bonus = 0, points_taken = points_awarded + points_taken, points_awarded = 0
      where id = report;
      perform open_rejection_case(report);
    when 'similarity' then perform open_similarity_case(report);
    when 'proof' then perform open_production_case(demo.id('app ' || j.app));
    when 'dispute' then
      update mission_reports set open_until = 'infinity', case_id = open_mission_case(disputed) where id = disputed;
    else
      insert into council_cases (kind, app_id, tester_id, subject_id, subject_at, day, streak_day, points, comment, similarity, ref_day,
        is_trap, trap_answer, trap_image, trap_ref)
      select 'duplicate', r.app_id, r.tester_id, r.id, r.created_at, day_at(app_time() - j.opened), r.streak_day, r.points_awarded, r.comment, 86, old.day,
        true, true, old.id, old.id
      from reports r join report_images old on old.tester_id = r.tester_id and old.app_id = r.app_id and old.day < r.day and old.position = 0
      where r.id = report order by old.day desc limit 1 returning id into opened;
      perform call_council(opened);
  end case;
  return coalesce(opened, (
    select id from council_cases where app_id = demo.id('app ' || j.app) and tester_id = demo.id(j.tester) order by opened_at desc, is_open desc limit 1));
end
$$;

do $$
declare
  j demo.judged;
  c council_cases;
  opened uuid;
begin
  for j in select * from demo.judged order by closed desc nulls last, n loop
    opened := demo.open_case(j);
    select * into c from council_cases where id = opened;
    continue when c.id is null;
    insert into council_votes (case_id, voter_id, duplicate, created_at)
    select c.id, demo.id(ltrim(voter, '+')), voter like '+%', app_time() - coalesce(j.closed, '0') - (j.opened - coalesce(j.closed, '0')) / (place + 1)
    from unnest(string_to_array(j.votes, ' ')) with ordinality v (voter, place);
    select count(*), count(*) filter (where duplicate), count(*) filter (where not duplicate) into c.votes_total, c.votes_dup, c.votes_ok
    from council_votes where case_id = c.id;
    update council_cases set opened_at = opened_at - j.opened, closes_at = closes_at - j.opened, votes_total = c.votes_total where id = c.id;
    if j.closed is not null then
      update council_cases set is_open = false, votes_dup = c.votes_dup, votes_ok = c.votes_ok,
        escalated_at = case when kind = 'production' then app_time() - j.closed end,
        escalate_reason = case when kind = 'production' then 'disagree' end,
        closed_at = case when kind <> 'production' then app_time() - j.closed end,
        verdict = case when kind <> 'production' then case when c.votes_dup > c.votes_ok then 'duplicate' else 'ok' end end,
        closed_by = case when kind <> 'production' then case when c.votes_dup = c.votes_ok then 'tie' else 'votes' end end
      where id = c.id;
    end if;
    select * into c from council_cases where id = c.id;
    perform mark_report(c);
    if c.verdict is null then continue; end if;
    update council_votes set correct = case when c.closed_by <> 'tie' then duplicate = (c.verdict = 'duplicate') end where case_id = c.id;
    update council_votes set points = case when correct then 5 when not correct then -5 else -2 end where case_id = c.id;
    if c.closed_by <> 'tie' then
      perform add_strike(case c.verdict when 'duplicate' then c.tester_id else c.owner_id end,
        case c.verdict when 'duplicate' then 'tester' else 'owner' end, c.app_name, c.id, c.closed_at);
    end if;
  end loop;
end
$$;
select pause_app(id, 'strike') from apps where owner_id = demo.id('khoa');

insert into demo.entries
select voter_id, c.closed_at, v.points, case v.points when 5 then 'council_win_bonus' when -5 then 'council_wrong_vote' else 'council_tie_penalty' end,
  'council_cases', c.id::text, c.app_name
from council_votes v join council_cases c on c.id = v.case_id where v.points <> 0;

-- Judges of old: Duc, Mai and Minh are the best.
insert into council_judges (user_id, wins, losses, ties)
select demo.id(key), wins, losses, ties
from (values ('duc', 58, 7, 4), ('mai', 51, 6, 5), ('minh', 44, 6, 2), ('hoa', 33, 5, 3), ('tuan', 31, 8, 2), ('emma', 27, 6, 4),
  ('ha', 22, 5, 1), ('thao', 19, 6, 2), ('yen', 17, 7, 1), ('nam', 15, 8, 3), ('linh', 4, 1, 1), ('hieu', 3, 2, 0), ('lan', 3, 2, 1)) j (key, wins, losses, ties);

-- Jonas doesn't accept his strike.
insert into supreme_cases (case_id, appellant_id, appellant_name, role, reason, deposit, votes_to_close, opened_at, closes_at, votes_total)
select id, tester_id, tester_name, 'defendant', 'My balcony has one plant. I changed the watering plan every day, look at the numbers below the picture.',
  10, 9, app_time() - interval '20 hours', app_time() + interval '52 hours', 4
from council_cases where tester_id = demo.id('jonas');
insert into supreme_votes (supreme_id, voter_id, duplicate, created_at)
select s.id, demo.id(key), key = 'yen', app_time() - interval '2 hours' * n
from supreme_cases s, unnest(array['linh', 'hieu', 'yen', 'tram']) with ordinality v (key, n);
insert into demo.entries
select appellant_id, opened_at, -deposit, 'supreme_stake', 'supreme_cases', id::text, 'Vườn Ban Công' from supreme_cases;

-- Khoa asks for help: Duc has struck the blue hammer, Thao has given 20 points.
insert into vouch_requests (id, user_id, strike_id, points_at_open, start_need, need, app_name, expires_at, opened_at)
select demo.id('vouch'), user_id, id, 1950, 100, 60, app_name, expires_at, app_time() - interval '40 minutes'
from strikes where user_id = demo.id('khoa') order by expires_at desc limit 1;
insert into vouch_moves (request_id, actor_id, kind, points, need_before, need_after, rank, created_at) values
  (demo.id('vouch'), demo.id('duc'), 'judge_down', 0, 100, 80, 1, app_time() - interval '31 minutes'),
  (demo.id('vouch'), demo.id('thao'), 'contribute', 20, 80, 60, null, app_time() - interval '12 minutes');
insert into demo.entries values
  (demo.id('thao'), app_time() - interval '12 minutes', -20, 'bail_contribution', 'vouch_requests', demo.id('vouch')::text, 'Khoa Đỗ');

-- Everybody has read what the council sent.
delete from member_notices where kind = 'council_open';
delete from notifications where kind = 'council_open';
