-- What members told the administrator, and the notice above everybody's inbox.

insert into bug_reports (id, user_id, status, body, screen, app_version, device, points, reward_total, n_messages, unread, created_at, last_msg_at)
select demo.id('bug ' || key), demo.id(key), status, body, screen, '1.0.0+10000', device, 3, reward, messages, status = 'waiting',
  app_time() - ago, app_time() - answered
from (values
  ('duc', interval '13 days', interval '12 days', 'done', 'today', 'Xiaomi Redmi Note 11 · Android 12 (SDK 31)', 60, 2,
    'Gửi báo cáo trên Android 12 thì ảnh đứng ở 90% rồi báo lỗi, tắt mở lại mới được.'),
  ('mai', interval '9 days', interval '8 days', 'done', 'my_apps', 'Samsung Galaxy A54 · Android 14 (SDK 34)', 40, 1,
    'Ý tưởng: gom ảnh của một tester theo ngày để xem app thay đổi ra sao.'),
  ('emma', interval '6 days', interval '5 days', 'done', 'profile', 'Google Pixel 7 · Android 15 (SDK 35)', 50, 1,
    'In the dark theme the grey texts on cards are hard to read. Screens: hub, ledger, app page.'),
  ('linh', interval '2 days', interval '1 day', 'waiting', 'ranking', 'OPPO Reno8 · Android 13 (SDK 33)', 0, 1,
    'Tab Xếp hạng thỉnh thoảng nhảy về đầu danh sách khi mình đang cuộn.'),
  ('quan', interval '6 hours', interval '6 hours', 'open', 'group', 'Vivo Y36 · Android 13 (SDK 33)', 0, 0,
    'Cho mình chọn giờ nhắc test được không? 9 giờ sáng mình đang đi làm.')
) r (key, ago, answered, status, screen, device, reward, messages, body);

insert into bug_messages (report_id, sender_id, from_admin, kind, points, body, created_at)
select demo.id('bug ' || key), demo.id('ha'), true, kind, points, body, app_time() - ago
from (values
  ('duc', interval '12 days 5 minutes', null, 0, 'Cảm ơn bạn, mình đã tìm ra và sửa ở bản 1.0.'),
  ('duc', interval '12 days', 'reward', 60, 'Tìm ra lỗi tải ảnh trên Android 12'),
  ('mai', interval '8 days', 'reward', 40, 'Ý tưởng thư viện ảnh của báo cáo'),
  ('emma', interval '5 days', 'reward', 50, 'Detailed report about the dark theme'),
  ('linh', interval '1 day', null, 0, 'Lúc đó bạn đang xem tab Tuần hay Tháng? Có ảnh chụp thì gửi mình với nha.')
) m (key, ago, kind, points, body) order by ago desc;

insert into demo.entries
select user_id, created_at, 3, 'bug_report', 'bug_reports', id::text, null from bug_reports
union all
select r.user_id, m.created_at, m.points, 'bug_report_bonus', 'bug_reports', r.id::text, m.body
from bug_messages m join bug_reports r on r.id = m.report_id where m.kind = 'reward';

insert into pinned_notices (title, body, title_en, body_en, pinned_until, created_at)
values ('Test đủ 12 app mỗi ngày để nhận thỏi vàng', '7 ngày liên tục đủ quota là có 1 thỏi vàng — dùng để vào nhóm test 15 người.',
  'Test 12 apps a day to earn a gold bar', 'Seven days in a row with the full quota bring one gold bar — it gets you into a group of 15 testers.',
  app_time() + interval '10 days', app_time() - interval '4 days');
insert into notifications (user_id, kind, title, body, data, created_at, read_at)
select p.id, 'notice', n.title, n.body,
  jsonb_build_object('pin_id', n.id, 'title_en', n.title_en, 'body_en', n.body_en), n.created_at, n.created_at + interval '2 hours'
from pinned_notices n, profiles p where p.id in (select demo.id(key) from demo.people where joined > 4);
