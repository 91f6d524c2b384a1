-- Testing groups in each of their states. Nhóm #7 is the one whose apps are tested by their group alone.

create table demo.groups (
  seq int primary key, kind text, status text, size int, title text, password text, min_points int, min_stars int, created interval, started interval
);
insert into demo.groups values
  (5, 'custom', 'completed', 3, 'Ba người bạn', null, 0, 0, '33 days', '31 days'),
  (6, 'custom', 'dissolved', 4, 'Weekend testers', null, 0, 0, '26 days', '25 days'),
  (7, 'custom', 'active', 4, 'Bốn góc phố', null, 0, 0, '8 days', '7 days'),
  (8, 'std', 'forming', 15, null, null, 0, 0, '4 days', null),
  (9, 'mam_non', 'forming', 15, null, null, 0, 0, '3 days', null),
  (10, 'custom', 'forming', 5, 'Hội trà chiều', 'quorvel12', 0, 0, '1 day', null),
  (11, 'custom', 'forming', 6, 'Serious testers only', null, 500, 1, '2 days', null);

-- The leader first. An app that is gone is missing.
create table demo.seats (seq int, place int, member text, app text, start_now boolean);
insert into demo.seats values
  (5, 1, 'tuan', 'tiny_piano', null), (5, 2, 'mai', 'noodle_map', null), (5, 3, 'yen', 'shadow_quiz', null),
  (6, 1, 'ravi', 'qr_keeper', null), (6, 2, 'minh', null, null), (6, 3, 'jonas', 'habit_dots', null), (6, 4, 'phuc', 'sticker_chat', null),
  (7, 1, 'omar', 'code_snips', null), (7, 2, 'hieu', 'gym_cards', null), (7, 3, 'lan', 'film_roll', null), (7, 4, 'viet', 'fish_tank', null),
  (8, 1, 'ha', 'desk_stretch', null), (8, 2, 'duc', 'vocab_cards', true), (8, 3, 'tuan', 'run_log', true), (8, 4, 'hoa', 'baby_sleep', false),
  (8, 5, 'nam', 'pixel_jump', null), (8, 6, 'emma', 'tiny_budget', true), (8, 7, 'ravi', 'train_times', false), (8, 8, 'thao', 'english_kids', null),
  (8, 9, 'long', 'moto_care', null), (8, 10, 'jonas', 'bike_routes', true), (8, 11, 'yen', 'market_list', false), (8, 12, 'binh', 'exam_prep', null),
  (8, 13, 'quan', 'tower_idle', true), (8, 14, 'tram', 'pet_card', null),
  (9, 1, 'ly', 'word_rain', null), (9, 2, 'bao', 'sand_clock', null),
  (10, 1, 'nhi', 'lunar_calendar', null), (11, 1, 'sofia', 'guitar_tuner', null), (11, 2, 'phuc', 'sticker_chat', null);

create function demo.group_id(seq int) returns uuid language sql immutable as $$
  select case seq when 7 then demo.id('group') else demo.id('group ' || seq) end
$$;

-- Tests begin on the day after the one on which the time to install ends.
insert into test_groups (id, seq, kind, status, size, title, password, min_points, min_stars, founder_id, fee, created_at, started_at,
  install_deadline, start_day, end_day, ended_at)
select demo.group_id(seq), seq, kind, status, size, title, group_password(password), min_points, min_stars,
  demo.id(leader), case when kind = 'custom' then 120 + seat_fees(size) else 0 end, app_time() - created, app_time() - started,
  app_time() - started + interval '1 day', quota_day(app_time() - started) + 2, quota_day(app_time() - started) + 16,
  case status when 'completed' then day_start(quota_day(app_time() - started) + 17) + interval '5 minutes'
    when 'dissolved' then app_time() - interval '24 days' end
from demo.groups join (select seq, member as leader from demo.seats where place = 1) founders using (seq);
select setval(pg_get_serial_sequence('test_groups', 'seq'), 11);

insert into group_members (group_id, user_id, app_id, holds_seat, joined_at, start_now, deposit, penalized, released_on)
select demo.group_id(seq), demo.id(member), demo.id('app ' || app), status not in ('completed', 'dissolved'),
  app_time() - created + place * interval '80 minutes', start_now, (kind = 'std')::int, (seq, member) = (6, 'phuc'),
  case when status = 'dissolved' then quota_day(app_time() - interval '24 days') end
from demo.seats join demo.groups using (seq);
insert into group_votes (group_id, opened_by, opened_at, reason, closes_at, closed_at, result)
select id, demo.id('jonas'), ended_at - interval '2 hours', 'One of us has installed nothing.', ended_at + interval '46 hours', ended_at, 'passed'
from test_groups where seq = 6;
insert into group_ballots
select v.id, m.user_id, m.user_id <> demo.id('phuc') from group_votes v join group_members m on m.group_id = v.group_id;

-- Three gems, and points for the group and its seats; a bar from each who waits for a standard group.
update profiles set gems_spent = 3 where id in (select founder_id from test_groups where kind = 'custom');
insert into demo.entries
select founder_id, created_at, -fee, 'group_fee', 'test_groups', id::text, title from test_groups where kind = 'custom';
update profiles set gold_held = 1, gold_bars = greatest(gold_bars - 1, 0) where id in (select user_id from group_members where deposit = 1);
insert into demo.gold select user_id, joined_at, -1, 'group_deposit' from group_members where deposit = 1;

-- All but Mai have rated one another.
delete from app_reviews r using demo.seats s where s.seq = 5 and r.app_id = demo.id('app ' || s.app);
insert into app_reviews (app_id, reviewer_id, stars, text, created_at)
select demo.id('app ' || theirs.app), demo.id(mine.member), 5, 'Mười lăm ngày bên nhau, app nào cũng lên tay.', ended_at + interval '9 hours'
from demo.seats mine join demo.seats theirs using (seq) join test_groups using (seq)
where seq = 5 and mine.member not in (theirs.member, 'mai');

-- Finds out when time changes something next.
select advance_group(id) from test_groups where ended_at is null;
