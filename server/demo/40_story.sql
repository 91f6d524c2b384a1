-- What all that testing earned and cost, the inbox of the main characters, and the rankings.

insert into demo.entries
select demo.id(key), app_time() - make_interval(days => joined, hours => 2) + after, points, 'onboarding_' || step
from demo.people, (values ('rules', 25, interval '10 minutes'), ('group', 25, interval '40 minutes'),
  ('faq', 30, interval '50 minutes'), ('app', 15, interval '9 hours'), ('report', 5, interval '20 hours')) s (step, points, after)
where joined > 0 and (step <> 'app' or key in (select owner from demo.apps where state <> 'new'))
  and (step <> 'report' or key in (select tester from demo.tests));

-- Everything before the last month, a few days at a time.
insert into demo.entries
select demo.id(key), app_time() - make_interval(days => ago), points_before / ((joined - 31) / 3 + 1), 'test_report'
from demo.people, generate_series(31, joined, 3) ago where points_before > 0;

insert into demo.entries
select r.tester_id, r.created_at, r.points_awarded + r.points_taken - r.feedback_points, 'test_report', 'reports', r.id::text, a.name
from reports r join apps a on a.id = r.app_id
union all
select tester_id, created_at, feedback_points, 'test_report', 'reports', id::text, 'Góp ý chi tiết' from reports where feedback_points > 0
union all
select r.tester_id, r.reviewed_at, -r.points_taken, 'test_report', 'reports', r.id::text, 'Thu lại điểm · ' || a.name
from reports r join apps a on a.id = r.app_id where r.points_taken > 0
union all
select a.owner_id, r.reviewed_at, r.owner_bonus, 'review_bonus', 'reports', r.id::text, a.name
from reports r join apps a on a.id = r.app_id where r.owner_bonus > 0
union all
select v.reviewer_id, v.created_at, 10, 'review_reward', 'apps', v.app_id::text, a.name
from app_reviews v join apps a on a.id = v.app_id where v.rewarded
union all
select c.tester_id, c.created_at, c.points, 'release_confirm', 'reports', c.report_id::text, a.name
from release_confirms c join app_releases v on v.id = c.release_id join apps a on a.id = v.app_id
union all
select receiver_id, created_at, amount, 'gift_received', null, null, note from feedback_gifts
union all
select giver_id, created_at, -amount, 'gift_sent', null, null, note from feedback_gifts
union all
select a.owner_id, f.reviewed_at, f.points_paid, 'completion_proof', 'apps', a.id::text, a.name
from app_proofs f join apps a on a.id = f.app_id where f.points_paid > 0;

-- A week of daily fees for further apps, production apps and bonuses.
create table demo.fees as
select a.*, kind, reason, case kind when 'multi_app' then app_day_fee(place) when 'production' then 3 else 13 end as fee
from (
  select id, owner_id, name, production_at, bonus_active, row_number() over (partition by owner_id order by opened_at, id) as place
  from apps where status = 'active' and mode = 'pool'
) a, (values ('multi_app', 'multi_app_fee'), ('production', 'production_fee'), ('bonus', 'app_bonus_fee')) k (kind, reason)
where case kind when 'multi_app' then place > 1 when 'production' then production_at is not null else bonus_active end;
insert into demo.entries
select owner_id, (quota_day() - ago + time '00:00') at time zone 'UTC' - interval '4 hours', -fee, reason, 'apps', id::text, name
from demo.fees, generate_series(0, 6) ago;
insert into app_day_fees (owner_id, day, kind, app_id, points) select owner_id, quota_day(), kind, id, fee from demo.fees;

-- Missed quotas: Minh can win some of his points back with a gold bar.
insert into quota_penalties (user_id, day, required, done, missing, percent, points_cut)
select demo.id(key), quota_day() - ago, 12, done, 12 - done, percent, cut
from (values ('minh', 6, 7, 3, 22), ('minh', 7, 5, 1, 10), ('khoa', 1, 4, 3, 19), ('khoa', 2, 9, 1, 3), ('phuc', 3, 2, 1, 8))
  p (key, ago, done, percent, cut);
insert into demo.entries
select user_id, (day + 1 + time '00:05') at time zone 'UTC' - interval '4 hours', -points_cut, 'quota_penalty'
from quota_penalties;

-- Ledger rows are numbered in the order in which things happened.
insert into point_ledger (user_id, created_at, delta, reason, ref_table, ref_id, note)
select * from demo.entries order by at;
update profiles p set points = l.points, onboarding = l.steps
from (
  select user_id, sum(delta) as points,
    coalesce(jsonb_object_agg(substr(reason, 12), delta) filter (where reason like 'onboarding%'), '{}') as steps
  from point_ledger group by user_id
) l
where l.user_id = p.id;
insert into device_awards select device_id, owner_id from devices where owner_id <> demo.id('an') on conflict do nothing;

-- Whatever gold bars aren't told of came with runs of days.
insert into demo.gold
select id, app_time() - n * interval '9 days', 1, 'streak' from profiles p,
  generate_series(1, gold_bars - (select coalesce(sum(delta), 0)::int from demo.gold where member = p.id)) n
where id in (select demo.id(key) from demo.people);
insert into gold_ledger (user_id, created_at, delta, reason) select * from demo.gold order by at;

-- ---------------------------------------------------------------------------------------------- inboxes

create table demo.news (
  key text, ago interval, seen boolean, kind text, vi text, en text, body_vi text, body_en text, data jsonb
);
insert into demo.news values
  ('linh', '8 days', true, 'group_verified', 'Đã xác nhận bạn là thành viên Google Group', 'You are confirmed as a member of the Google Group',
    'Giờ bạn tải được app của mọi người trên Play Store.', 'You can now install everyone’s apps from the Play Store.', '{"route": "/onboarding"}'),
  ('linh', '3 days', true, 'gift', 'Đức Anh tặng bạn 5 điểm', 'Đức Anh gave you 5 points', 'Cảm ơn góp ý có tâm ❤️', 'Thank you for your thoughtful feedback ❤️', '{"route": "/ledger"}'),
  ('linh', '26 hours', true, 'streak_qualified', 'Bạn nhận 1 thỏi vàng', 'You earned a gold bar', '7 ngày liên tục test đủ quota.', 'You met the daily quota 7 days in a row.', '{"route": "/hub"}'),
  ('linh', '22 hours', true, 'release_announced', 'Học Từ Vựng có bản mới 1.4.0', 'Học Từ Vựng has a new version 1.4.0',
    'Cập nhật rồi gửi báo cáo để nhận +5 điểm.', 'Update it and send a report to get +5 points.', jsonb_build_object('route', '/apps/' || demo.id('app vocab_cards'))),
  ('linh', '1 day', false, 'bug_reply', 'Admin trả lời báo lỗi của bạn', 'The admin replied to your report',
    'Lúc đó bạn đang xem tab Tuần hay Tháng? Có ảnh chụp thì gửi mình với nha.', null,
    jsonb_build_object('route', '/bug-reports/' || demo.id('bug linh'), 'bug_id', demo.id('bug linh'))),
  ('ha', '6 hours', false, 'bug_reply_user', 'Có báo lỗi / ý tưởng mới', 'A new bug report or idea', 'Cho mình chọn giờ nhắc test được không?', null,
    jsonb_build_object('route', '/bug-reports/' || demo.id('bug quan'), 'bug_id', demo.id('bug quan'))),
  ('linh', '5 hours', false, 'app_new', 'App mới cần test: Hộp Công Thức', 'New app to test: Hộp Công Thức', 'Hoa Nhỏ vừa đăng app.', 'Hoa Nhỏ has just posted it.',
    jsonb_build_object('route', '/apps/' || demo.id('app recipe_box'))),
  ('minh', '6 days', true, 'quota_penalty', 'Thiếu quota: −22 điểm', 'Quota missed: −22 points', 'Bạn test 7/12 app.', 'You tested 7 of 12 apps.', '{"route": "/hub"}'),
  ('minh', '7 hours', false, 'report_feedback', 'Báo cáo mới cho Nhắc Uống Nước', 'New report on Nhắc Uống Nước', 'Có góp ý đang chờ bạn duyệt.', 'Feedback is waiting for your review.', '{"route": "/reports/inbox"}'),
  ('minh', '2 hours', false, 'review_new', 'Mai Phương đánh giá Focus Garden 5⭐', 'Mai Phương rated Focus Garden 5⭐', null, null,
    jsonb_build_object('route', '/apps/' || demo.id('app focus_garden'))),
  ('minh', '5 days', false, 'vnd_need_account', 'Bạn sắp nhận 15.000 đ', 'You are about to receive 15.000 đ',
    'Thêm tài khoản ngân hàng để chủ app trả bạn nha.', 'Add your bank account so that the owner can pay you.', '{"route": "/payout-account"}'),
  ('ha', '4 hours', false, 'vnd_desk', 'Nhiệm vụ trả tiền chờ duyệt: Plan a month with envelopes', 'A paid mission to approve: Plan a month with envelopes',
    null, null, jsonb_build_object('route', '/missions/' || demo.id('paid envelopes'))),
  ('linh', '20 hours', true, 'mission_end', 'Nhiệm vụ đã kết thúc: Chọn màn hình chính cho Hộp Công Thức', 'The mission has ended: Chọn màn hình chính cho Hộp Công Thức',
    'Kết quả bình chọn: Phương án A thắng', 'Vote result: Option A wins', jsonb_build_object('route', '/missions/' || demo.id('mission recipe'))),
  ('minh', '7 hours', false, 'mission_report', 'Bài nộp chờ bạn xác nhận: Để app nhắc bạn cả ngày', 'A submission awaits your review: Để app nhắc bạn cả ngày',
    null, null, jsonb_build_object('route', '/missions/' || demo.id('mission water'))),
  ('tram', '10 hours', true, 'mission_rejected', 'Bài của bạn bị từ chối: Để app nhắc bạn cả ngày', 'Your submission was rejected: Để app nhắc bạn cả ngày',
    null, null, jsonb_build_object('route', '/missions/' || demo.id('mission water'))),
  ('mai', '14 days', false, 'group_completed', 'Nhóm #5 đã hoàn thành', 'Group #5 is finished',
    'App của mọi người đã xong closed test. Chấm sao cho app của các thành viên nha.',
    'Everyone’s app has completed its closed test. Now rate the members’ apps.', jsonb_build_object('route', '/group/' || demo.group_id(5))),
  ('minh', '24 days', true, 'group_dissolved', 'Nhóm #6 đã tan rã', 'Group #6 was dissolved', 'App của bạn đã về Pool.',
    'Your app is back in the Pool.', jsonb_build_object('route', '/group/' || demo.group_id(6))),
  ('hieu', '6 days', true, 'group_active', 'Nhóm #7 bắt đầu test', 'Group #7 starts testing', 'Test mọi app của nhóm mỗi ngày.',
    'Test all its apps every day.', jsonb_build_object('route', '/group/' || demo.group_id(7))),
  ('khoa', '50 minutes', false, 'council_result', 'Hội đồng kết luận ảnh trùng', 'The council found a duplicate picture',
    'Tài khoản bị khóa 4 giờ vì đủ 5 cảnh báo.', 'Your account is locked for 4 hours after 5 strikes.', '{"route": "/profile"}'),
  ('ha', '3 hours', false, 'group_shot_manual', 'Ảnh Google Group chờ duyệt: Unit Swap', 'Google Group screenshot to review: Unit Swap', null, null, '{"route": "/admin"}');

insert into notifications (user_id, kind, title, body, data, created_at, read_at)
select demo.id(key), kind, vi, body_vi, data || jsonb_strip_nulls(jsonb_build_object('title_en', en, 'body_en', body_en)),
  app_time() - ago, case when seen then app_time() - ago / 2 end
from demo.news order by ago desc;

select give_gift_chest(demo.id('linh'), 20, 'Quà cho tuần đầu tiên test đều mỗi ngày.', 'For your first week of testing every day.');
select refresh_leaderboards();

-- Of last week's best the fifth was excluded, and the last two wait for a decision.
select close_ranking_week(last_week());
insert into glow_reviews (user_id, week, status, reviewer_id, notified)
select user_id, last_week(), case when place = 5 then 'rejected' else 'approved' end, demo.id('ha'), place <> 5
from glow_standing(last_week()) where place <= 9;
-- What the administrator did lately, and how the last ten days were closed.
update app_proofs set reviewer_id = demo.id('ha') where status = 'rejected' or kind = 'completion' and status = 'approved';
insert into admin_actions (admin_id, admin_name, action, target_table, target_id, target_name, data, created_at)
select demo.id('ha'), 'Hà Admin', action, place, target, name, data, app_time() - ago
from (values
  (interval '16 days', 'update_settings', null, null, 'report_min_interval_sec',
    '{"changed": {"report_min_interval_sec": 5}, "before": {"report_min_interval_sec": 30}}'::jsonb),
  ('5 days', 'release_device', 'devices', 'demo-phone-bao', 'Bảo Trần', '{"before": "Phúc 2004"}'),
  ('3 days', 'ban', 'profiles', demo.id('son')::text, 'Sơn 88', '{"days": 14}'),
  ('47 hours', 'clear_blocks', 'apps', demo.id('app recipe_box')::text, 'Hộp Công Thức', '{"deleted": 2, "reactivate": true}')
) a (ago, action, place, target, name, data) order by ago desc;
insert into daily_runs (day, finished_at, stats)
select day, day_start(day + 1) + interval '6 minutes', jsonb_build_object(
  'users', (select count(*) from profiles where created_at < day_start(day + 1)),
  'penalized', (select count(*) from quota_penalties p where p.day = d.day),
  'points_cut', (select coalesce(sum(points_cut), 0) from quota_penalties p where p.day = d.day),
  'qualified', (select count(*) from gold_ledger where reason = 'streak' and day_at(created_at) = day))
from (select quota_day() - ago as day from generate_series(1, 10) ago) d
on conflict (day) do update set runs = excluded.runs, finished_at = excluded.finished_at, stats = daily_runs.stats || excluded.stats;

-- The demo members never come back by themselves; their apps stay open all the same.
update app_settings set inactive_pause_hours = 0;
drop schema demo cascade;
