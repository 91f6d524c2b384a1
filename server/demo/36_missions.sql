-- Special missions in every state.

-- Hours ago; what lies ahead is negative.
create table demo.missions (
  key text primary key, app text, kind text, status text, title text, description text, places int, days int, streak int,
  reward int, lose int, draw int, screens int, words int, created int, opened int, ended int
);
insert into demo.missions values
  ('water', 'water_buddy', 'daily', 'open', 'Để app nhắc bạn cả ngày',
    'Bật nhắc mỗi giờ từ sáng đến tối, rồi kể mình nghe: lần nào nhắc muộn, lần nào làm phiền bạn?', 3, 4, null, 25, 0, 0, 2, 15, 60, 50, null),
  ('jump', 'pixel_jump', 'streak', 'open', 'Ba ngày leo tháp',
    'Mỗi ngày leo cao nhất có thể. Chụp điểm của bạn và màn bạn bị kẹt.', 2, 3, 3, 60, 0, 0, 2, 8, 50, 40, null),
  ('sky', 'night_sky', 'rating', 'open', 'Write about a night under the stars',
    'Use Star Map Pocket outside for ten minutes, then write an honest review.', 2, 5, null, 20, 0, 0, 0, 20, 48, 44, null),
  ('mood', 'mood_lines', 'ab', 'open', 'Which icon suits Mood Lines?', 'Imagine it among the other apps on your phone.', 5, 5, null, 25, -5, 5, 0, 0, 40, 30, null),
  ('market', 'market_list', 'daily', 'scheduled', 'Đi chợ thật với danh sách của app',
    'Lập danh sách cho bữa tối, chia sẻ với người nhà, rồi gạch từng món khi mua.', 3, 3, null, 20, 0, 0, 2, 20, 3, -14, null),
  ('exam', 'exam_prep', 'daily', 'cancelled', 'Làm trọn một đề thi thử', null, 4, 2, null, 20, 0, 0, 1, 10, 30, -20, 22),
  ('dots', 'habit_dots', 'daily', 'paused', 'Set up three habits', 'Add three habits and keep them for a day. Was anything hard to find?', 4, 3, null, 20, 0, 0, 1, 10, 180, 168, null),
  ('recipe', 'recipe_box', 'ab', 'finished', 'Chọn màn hình chính cho Hộp Công Thức', 'Bạn tìm món nhanh hơn ở màn nào?', 5, 3, null, 25, -5, 5, 0, 0, 66, 60, 20),
  ('kids', 'english_kids', 'daily', 'finished', 'Chơi cùng bé 15 phút',
    'Cho bé chơi phần ghép hình, kể lại bé thích gì và bỏ giữa chừng ở đâu.', 2, 4, null, 25, 0, 0, 1, 20, 130, 116, 20);

insert into missions (id, app_id, owner_id, kind, title, description, max_participants, days, streak_days, reward, reward_lose,
  reward_draw, min_screens, min_words, status, created_at, opens_at, join_until, ends_at, paused_at, finished_at, fee, image_a, image_b)
select demo.id('mission ' || m.key), a.id, a.owner_id, m.kind, title, m.description, places, days, streak, reward, lose, draw, screens,
  words, m.status, app_time() - make_interval(hours => created), at, closes,
  case when m.kind = 'streak' then day_start(day_at(closes) + streak + 1) else closes end,
  case when m.status = 'paused' then a.paused_at end, app_time() - make_interval(hours => ended),
  ceil(reward * places * 0.1) + mission_day_fees(days, 0),
  case m.key when 'mood' then demo.icon('note', 300) when 'recipe' then demo.screen(355, 1) end,
  case m.key when 'mood' then demo.icon('drop', 280) when 'recipe' then demo.screen(20, 6) end
from demo.missions m join apps a on a.id = demo.id('app ' || app),
  lateral (select app_time() - make_interval(hours => opened) as at) o,
  lateral (select case when m.status in ('open', 'paused', 'finished') then at + make_interval(days => days) end as closes) c;

-- What each member sent, if anything; a review comes two hours later.
create table demo.mission_work (
  mission text, member text, joined int, sent numeric, status text, choice text, comment text, answer text
);
insert into demo.mission_work values
  ('water', 'duc', 44, 30, 'accepted', null,
    'Nhắc đúng giờ gần như cả ngày, chỉ có lần 14 giờ đến muộn 6 phút khi máy đang tiết kiệm pin. Widget rất tiện.', null),
  ('water', 'tram', 36, 12, 'rejected', null, 'App dùng được, mình thấy ổn, màu đẹp, không có lỗi gì cả nhé.',
    'Ảnh chỉ có màn hình chính, chưa thấy lần nhắc nào trong ngày.'),
  ('water', 'mai', 40, 7, 'pending', null,
    'Mình bật nhắc từ 8 giờ sáng. Buổi trưa đang họp thì chuông hơi to, giá mà có nút tạm im 1 giờ. Buổi tối nhắc nhẹ nhàng, mình thích.', null),
  ('jump', 'quan', 30, 24, 'logged', null, 'Ngày đầu kẹt ở tầng 14, chỗ hai bệ di chuyển ngược chiều.', null),
  ('jump', 'quan', 30, 0, 'logged', null, 'Qua tầng 14 rồi! Tầng 19 máy hơi nóng.', null),
  ('jump', 'minh', 1, null, null, null, null, null),
  ('sky', 'yen', 30, 26, 'accepted', '5',
    'I took it to the roof and found Jupiter within a minute. The red night mode is gentle on the eyes, and it worked without any signal. Larger names would help.', null),
  ('sky', 'minh', 20, null, null, null, null, null),
  ('mood', 'hoa', 27, 26, 'accepted', 'a', 'The note feels like writing.', null),
  ('mood', 'nam', 18, 10, 'pending', 'b', null, null),
  ('mood', 'sofia', 9, 8, 'pending', 'a', 'Easier to tell apart in the dark.', null),
  ('dots', 'tuan', 150, 130, 'accepted', null, 'Adding the first habit was easy. I looked for the weekly view in the menu, but it hides behind the title.', null),
  ('dots', 'nhi', 140, null, null, null, null, null),
  ('recipe', 'linh', 58, 57, 'accepted', 'a', 'Ảnh to, nhìn là biết món gì.', null),
  ('recipe', 'minh', 55, 50, 'accepted', 'b', 'Mình thích danh sách gọn hơn.', null),
  ('recipe', 'tram', 52, 51, 'accepted', 'a', null, null),
  ('recipe', 'omar', 47, 46, 'accepted', 'a', null, null),
  ('recipe', 'nhi', 30, 22, 'accepted', 'b', null, null),
  ('kids', 'lan', 100, 80, 'accepted', null,
    'Bé nhà mình 5 tuổi, thích nhất phần ghép con vật. Bé bỏ ở màn tô chữ vì nét quá nhỏ so với ngón tay, bạn cho nét to hơn nhé.', null),
  ('kids', 'quan', 90, 45, 'rejected', null,
    'Mình cho cháu chơi 15 phút. Cháu thích tiếng vỗ tay khi ghép đúng, nhưng nút thoát quá gần nút chơi tiếp nên cháu bấm nhầm liên tục.',
    'Ảnh bị mờ, không rõ đang ở màn nào.');

insert into mission_members (mission_id, user_id, joined_at, deposit, next_day)
select distinct on (m.id, member) m.id, demo.id(member), app_time() - make_interval(hours => joined), m.reward,
  case when m.kind = 'streak' then quota_day() + 1 end
from demo.mission_work w join missions m on m.id = demo.id('mission ' || mission);

insert into mission_reports (id, mission_id, user_id, day, streak_index, status, comment, images, choice, created_at, reviewed_at, review_reason)
select demo.id(concat_ws(' ', 'mission', mission, member, sent)), m.id, demo.id(member), quota_day(at),
  case when m.kind = 'streak' then row_number() over (partition by mission, member order by at) end, w.status, comment,
  (select coalesce(jsonb_agg(jsonb_build_object('url', demo.screen(a.hue, (floor(demo.chance(member) * 8)::int + n) % 8))), '[]')
    from generate_series(1, screens) n),
  choice, at, case when w.status in ('accepted', 'rejected') then at + interval '2 hours' end, answer
from demo.mission_work w join demo.missions d on d.key = mission join demo.apps a on a.key = d.app
  join missions m on m.id = demo.id('mission ' || mission),
  -- Today's is from today, however young the day is.
  lateral (select case sent when 0 then app_time() - (app_time() - day_start(quota_day())) / 3
    else app_time() - sent * interval '1 hour' end as at) t
where sent is not null;

-- Quan took his rejection to the council.
update mission_reports set disputed_at = app_time() - interval '25 hours',
  dispute_reason = 'Ảnh chụp lúc cháu đang kéo nên hơi nhòe, nhưng vẫn thấy rõ màn ghép hình. Mình đã làm đủ 15 phút.'
where mission_id = demo.id('mission kids') and status = 'rejected';
update mission_reports r set open_until = case when disputed_at is null then least(
    coalesce(reviewed_at, r.created_at) + make_interval(hours => mission_review_hours), case when m.kind = 'ab' then m.ends_at end)
  else disputed_at + make_interval(days => council_mission_days) end
from missions m, app_settings where m.id = mission_id and r.status in ('pending', 'rejected');

-- What was locked, paid and given back.
update missions set winner = 'a', votes_a = 3, votes_b = 2 where id = demo.id('mission recipe');
update mission_reports r set settled = m.kind = 'ab',
  points = case when m.kind <> 'ab' or r.choice = m.winner then m.reward else m.reward_lose end
from missions m where m.id = mission_id and r.status = 'accepted' and (m.kind <> 'ab' or m.winner is not null);
update mission_members w set earned = r.points, refunded = w.deposit
from mission_reports r join missions m on m.id = r.mission_id
where (r.mission_id, r.user_id) = (w.mission_id, w.user_id) and r.status = 'accepted' and (m.kind <> 'ab' or m.winner is not null);
update missions m set paid = (select coalesce(sum(greatest(points, 0)), 0) from mission_reports where mission_id = m.id);
update missions m set refunded = reward * max_participants - paid
  - reward * (select count(*) from mission_reports where mission_id = m.id and open_until is not null)
where status in ('finished', 'cancelled');

insert into demo.entries
select member, at, delta, reason, 'missions', id::text, title
from missions, lateral (
  values (owner_id, created_at, -reward * max_participants, 'mission_escrow'), (owner_id, created_at, -fee, 'mission_fee'),
    (owner_id, finished_at, refunded + case when status = 'cancelled' then fee else 0 end, 'mission_refund')
  union all
  select user_id, joined_at, -deposit, 'mission_escrow' from mission_members where mission_id = id
  union all
  select user_id, paid_at, refunded, 'mission_refund'
  from mission_members join mission_reports r using (mission_id, user_id), lateral (
    select case kind when 'ab' then finished_at else reviewed_at end) paid (paid_at)
  where mission_id = id and r.status = 'accepted'
  union all
  select user_id, paid_at, points, case when points < 0 then 'mission_ab_penalty' else 'mission_reward' end
  from mission_reports, lateral (select case kind when 'ab' then finished_at else reviewed_at end) paid (paid_at)
  where mission_id = id
) e (member, at, delta, reason)
where delta <> 0;
update profiles set gems_spent = gems_spent + 1 where id in (select owner_id from missions);

-- Finds out when time changes something next.
select schedule_mission(id) from missions where status in ('scheduled', 'open', 'paused');
