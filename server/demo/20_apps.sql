-- The community's apps, in every state an app can be in.

-- White drawings of 48 x 48 for the icons.
create table demo.motifs (motif text primary key, drawing text);
insert into demo.motifs values
  ('coin', '<circle cx="24" cy="24" r="13"/><path d="M24 16v16M20 20h7a3 3 0 0 1 0 6h-6a3 3 0 0 0 0 6h7" class="c"/>'),
  ('drop', '<path d="M24 9c7 9 11 14 11 19a11 11 0 0 1-22 0c0-5 4-10 11-19z"/>'),
  ('book', '<path d="M10 14c5-2 10-1 14 2 4-3 9-4 14-2v20c-5-2-10-1-14 2-4-3-9-4-14-2z"/><path d="M24 16v20" class="c"/>'),
  ('star', '<path d="M24 10l4.3 9 9.7 1.3-7 6.8 1.7 9.9L24 32.3 15.3 37l1.7-9.9-7-6.8 9.7-1.3z"/>'),
  ('cup', '<path d="M12 17h20v12a8 8 0 0 1-8 8h-4a8 8 0 0 1-8-8z"/><path d="M32 20h3a4 4 0 0 1 0 9h-3" class="s"/>'),
  ('leaf', '<path d="M12 36C10 20 20 11 37 11c0 17-8 26-22 23"/><path d="M14 37c3-9 8-14 15-19" class="c"/>'),
  ('bars', '<path d="M11 27h6v10h-6zM21 19h6v18h-6zM31 11h6v26h-6z"/>'),
  ('note', '<path d="M19 13l17-3v21a5 5 0 1 1-3-5V17l-11 2v15a5 5 0 1 1-3-5z"/>'),
  ('clock', '<circle cx="24" cy="24" r="14"/><path d="M24 15v9l6 4" class="c"/>'),
  ('check', '<path d="M11 25l9 9 17-19" class="s"/>'),
  ('map', '<path d="M24 9a11 11 0 0 1 11 11c0 8-11 19-11 19S13 28 13 20A11 11 0 0 1 24 9z"/><circle cx="24" cy="20" r="4" class="f"/>'),
  ('game', '<rect x="9" y="16" width="30" height="17" rx="8"/><path d="M17 21v7M13.5 24.500h7" class="c"/><circle cx="31" cy="24" r="2.5" class="f"/>');

create function demo.icon(motif text, hue int) returns text language sql stable as $$
  select demo.svg(format(
    '<style>.s{fill:none;stroke:#fff;stroke-width:4}.c{fill:none;stroke:hsl(%1$s 65%% 42%%);stroke-width:2.5}.f{fill:hsl(%1$s 65%% 42%%)}</style>'
    '<linearGradient id="g" x2="1" y2="1"><stop stop-color="hsl(%1$s 70%% 58%%)"/><stop offset="1" stop-color="hsl(%2$s 70%% 38%%)"/>'
    '</linearGradient><path fill="url(#g)" d="M0 0h48v48H0z"/><g fill="#fff" stroke-linecap="round" stroke-linejoin="round">%3$s</g>',
    hue, hue + 30, drawing), 48, 48)
  from demo.motifs m where m.motif = icon.motif
$$;

-- state: pool, bonus, production and group take testers; live, paused, inactive, fee, hidden, completed and new do not.
-- age: days since the app was posted.
-- How many days ago an app stopped taking testers.
create function demo.stopped(key text, age int) returns int language sql immutable as $$
  select case key when 'habit_dots' then 5 when 'loan_book' then 20 when 'sand_clock' then 1 when 'word_rain' then 1 else least(age / 3, 16) end
$$;

create table demo.apps (
  key text primary key, owner text, name text, motif text, hue int, state text, age int, description text
);
insert into demo.apps values
  ('small_budget', 'linh', 'Sổ Chi Tiêu Nhỏ', 'coin', 150, 'pool', 8, 'Ghi chi tiêu mỗi ngày trong 5 giây. Hãy thử thêm một khoản chi, đổi nhóm và xem biểu đồ tháng.'),
  ('water_buddy', 'minh', 'Nhắc Uống Nước', 'drop', 200, 'bonus', 17, 'Nhắc uống nước theo thói quen của bạn. Mong mọi người thử phần nhắc giờ và widget.'),
  ('focus_garden', 'minh', 'Focus Garden', 'leaf', 110, 'pool', 6, 'A focus timer that grows a garden. Please try a 5-minute session and tell me whether the sounds fit.'),
  ('invoice_pad', 'minh', 'Invoice Pad', 'check', 230, 'production', 64, 'Invoices for small shops, now live in the store. Looking for feedback on the PDF export.'),
  ('vocab_cards', 'duc', 'Học Từ Vựng', 'book', 265, 'pool', 11, 'Thẻ từ vựng tiếng Anh có phát âm. Thử tạo một bộ thẻ và ôn lại trong 2 phút nhé.'),
  ('night_sky', 'duc', 'Star Map Pocket', 'star', 250, 'production', 90, 'Point the phone at the sky and learn the stars. Works offline.'),
  ('cafe_notes', 'mai', 'Sổ Tay Cà Phê', 'cup', 25, 'bonus', 10, 'Lưu lại quán cà phê bạn thích kèm ảnh và vị trí. Cần góp ý phần bản đồ.'),
  ('plant_care', 'mai', 'Vườn Ban Công', 'leaf', 130, 'pool', 4, 'Lịch tưới và bón phân cho cây ban công.'),
  ('run_log', 'tuan', 'Chạy Bộ Cùng Tuấn', 'bars', 10, 'pool', 13, 'Theo dõi quãng đường và nhịp chạy, không cần tài khoản.'),
  ('tiny_piano', 'tuan', 'Tiny Piano', 'note', 320, 'completed', 44, 'A pocket piano with two octaves and a recorder.'),
  ('baby_sleep', 'hoa', 'Giấc Ngủ Của Bé', 'clock', 285, 'pool', 9, 'Ghi giờ ngủ của bé và phát tiếng ồn trắng.'),
  ('recipe_box', 'hoa', 'Hộp Công Thức', 'cup', 355, 'pool', 3, 'Công thức món Việt, có chế độ nấu từng bước. Thử tìm món theo nguyên liệu.'),
  ('pixel_jump', 'nam', 'Pixel Jump', 'game', 45, 'pool', 12, 'Game nhảy tháp 8-bit. Cần biết máy bạn chạy có mượt không và màn nào khó quá.'),
  ('puzzle_lanes', 'nam', 'Puzzle Lanes', 'game', 175, 'production', 58, 'Slide the lanes, clear the road. 120 levels.'),
  ('tiny_budget', 'emma', 'Tiny Budget', 'coin', 95, 'pool', 10, 'Envelope budgeting without bank access. Sign in with the test account and try the monthly report.'),
  ('mood_lines', 'emma', 'Mood Lines', 'note', 300, 'pool', 5, 'One line a day about how you feel. The statistics need your eyes.'),
  ('train_times', 'ravi', 'Platform Seven', 'clock', 215, 'pool', 7, 'Offline train times with delay alerts. Try searching for a route with one change.'),
  ('qr_keeper', 'ravi', 'QR Keeper', 'check', 185, 'paused', 26, 'Keeps every code you scanned, searchable.'),
  ('english_kids', 'thao', 'Bé Học Tiếng Anh', 'star', 40, 'pool', 11, 'Trò chơi ghép hình và từ cho bé 4 đến 7 tuổi.'),
  ('family_tree', 'thao', 'Gia Phả Số', 'leaf', 80, 'hidden', 20, 'Vẽ cây gia phả và chia sẻ trong nhà.'),
  ('moto_care', 'long', 'Xe Máy Của Tôi', 'bars', 0, 'pool', 8, 'Nhắc thay nhớt, đổ xăng và bảo dưỡng. Góp ý giúp mình màn hình nhắc lịch.'),
  ('bike_routes', 'jonas', 'Quiet Routes', 'map', 160, 'pool', 9, 'Finds cycling routes away from traffic. Please test the turn-by-turn screen.'),
  ('habit_dots', 'jonas', 'Habit Dots', 'check', 275, 'inactive', 33, 'One dot for every day you keep a habit.'),
  ('market_list', 'yen', 'Đi Chợ Thôi', 'check', 140, 'pool', 6, 'Danh sách đi chợ chia sẻ cho cả nhà, cập nhật ngay.'),
  ('sticker_chat', 'phuc', 'Sticker Tết', 'star', 5, 'inactive', 29, 'Bộ sticker Tết làm bằng tay.'),
  ('guitar_tuner', 'sofia', 'Tune Six', 'note', 28, 'pool', 7, 'A guitar tuner that listens well in noisy rooms. Does it find your low E?'),
  ('travel_diary', 'sofia', 'Paper Planes', 'map', 205, 'live', 71, 'A travel diary that prints to paper.'),
  ('exam_prep', 'binh', 'Ôn Thi Lái Xe', 'book', 220, 'pool', 10, '600 câu hỏi thi bằng lái, có thi thử. Thử làm một đề 25 câu giúp mình.'),
  ('tower_idle', 'quan', 'Tháp Vàng Idle', 'game', 48, 'pool', 5, 'Game xây tháp nhàn rỗi. Tài khoản test có sẵn nhiều vàng để xem màn sau.'),
  ('pet_card', 'tram', 'Sổ Sức Khỏe Thú Cưng', 'drop', 335, 'pool', 8, 'Lịch tiêm, cân nặng và ảnh của bé cưng.'),
  ('unit_swap', 'omar', 'Unit Swap', 'bars', 190, 'pool', 4, 'Converts units while you type. Please try the kitchen set.'),
  ('lunar_calendar', 'nhi', 'Lịch Âm Xinh', 'clock', 345, 'pool', 9, 'Lịch âm dương, ngày tốt, nhắc rằm và mùng một.'),
  ('gym_cards', 'hieu', 'Thẻ Tập Gym', 'bars', 260, 'group', 7, 'Bài tập theo thẻ, bấm giờ nghỉ giữa hiệp.'),
  ('film_roll', 'lan', 'Cuộn Phim', 'star', 20, 'group', 7, 'Chụp 24 tấm rồi mới được xem, như máy phim.'),
  ('fish_tank', 'viet', 'Bể Cá Nhỏ', 'drop', 185, 'group', 7, 'Theo dõi nước và nhiệt độ bể cá.'),
  ('code_snips', 'omar', 'Code Snips', 'check', 240, 'group', 7, 'Snippets with search and syntax colours.'),
  ('parking_pin', 'long', 'Đậu Xe Ở Đâu', 'map', 120, 'fee', 17, 'Ghim chỗ đậu xe bằng một chạm.'),
  ('rain_soon', 'khoa', 'Sắp Mưa', 'drop', 210, 'pool', 12, 'Báo mưa trước 30 phút theo vị trí của bạn.'),
  ('desk_stretch', 'ha', 'Desk Stretch', 'leaf', 170, 'pool', 11, 'Two-minute stretches for people who sit a lot.'),
  ('noodle_map', 'mai', 'Bản Đồ Phở', 'map', 12, 'completed', 44, 'Quán phở gần bạn.'),
  ('shadow_quiz', 'yen', 'Đố Bóng', 'star', 310, 'completed', 44, 'Đoán đồ vật qua cái bóng.'),
  ('loan_book', 'kim', 'Sổ Vay Nợ', 'coin', 15, 'inactive', 60, 'Ghi ai nợ ai bao nhiêu.'),
  ('sand_clock', 'bao', 'Đồng Hồ Cát', 'clock', 60, 'paused', 4, 'Đồng hồ cát cho học sinh.'),
  ('word_rain', 'ly', 'Mưa Chữ', 'drop', 230, 'paused', 2, 'Gõ chữ trước khi chạm đất.'),
  ('secret_diary', 'phuc', 'Nhật Ký Khóa Vân Tay', 'book', 290, 'new', 1, null);

insert into apps (id, owner_id, package_name, name, description, play_name, play_url, optin_url, icon_url, icon_source,
  test_username, test_password, status, mode, group_id, group_seq, fees_day, opened_at, first_opened_at, paused_at,
  paused_reason, pause_count, hidden_at, production_at, production_source, bonus_active, bonus_points, bonus_max_users, created_at)
select demo.id('app ' || key), demo.id(owner), package, name, description, name,
  'https://play.google.com/store/apps/details?id=' || package, 'https://play.google.com/apps/testing/' || package,
  demo.icon(motif, hue), 'user',
  case when key in ('tiny_budget', 'tower_idle', 'market_list') then 'tester@' || key || '.example' end,
  case when key in ('tiny_budget', 'tower_idle', 'market_list') then 'thu-nghiem-2026' end,
  case when state in ('pool', 'bonus', 'production', 'group') then 'active'
    when state in ('hidden', 'completed') then state else 'draft' end,
  case when state = 'group' then 'group' else 'pool' end,
  case when state = 'group' then demo.id('group') end, case when state = 'group' then 7 end,
  quota_day(), case when state <> 'new' then posted end, case when state <> 'new' then posted end, stopped, case when state in ('inactive', 'fee') then state end,
  (stopped is not null)::int, case when state = 'hidden' then stopped end,
  case when state in ('production', 'live') then posted + interval '22 days' end,
  case when state in ('production', 'live') then 'owner' end,
  state = 'bonus', case when state = 'bonus' then 5 end, case when state = 'bonus' then 6 end, posted
from (
  select *, 'com.example.' || key as package, app_time() - make_interval(days => age, hours => 1) as posted,
    case when state in ('live', 'paused', 'inactive', 'fee', 'hidden')
      then app_time() - make_interval(days => demo.stopped(key, age)) end as stopped
  from demo.apps
) a;

insert into app_pauses (app_id, from_day) select id, quota_day(paused_at) from apps where paused_at is not null;

-- Proofs of the closed test; two are waiting, one was refused.
insert into app_proofs (app_id, kind, image_url, public_id, status, manual_review, ocr_ok, review_note, points_paid,
  created_at, reviewed_at)
select demo.id('app ' || key), kind, demo.svg(
    '<path fill="#fff" d="M0 0h90v60H0z"/><path fill="#1a73e8" d="M0 0h90v8H0z"/><path fill="#dfe3ea" d="M6 16h50v4H6zM6 26h78v1H6z'
    'M6 34h60v3H6zM6 42h44v3H6z"/><circle cx="80" cy="35" r="4" fill="#34a853"/>', 90, 60),
  'demo/' || key || '_' || kind, status, status = 'pending', status = 'approved', note,
  case when kind = 'completion' and status = 'approved' then 10 else 0 end,
  app_time() - make_interval(days => least(age, 9)), case when status <> 'pending' then app_time() - make_interval(days => least(age, 9) - 1) end
from (
  select key, age, 'group' as kind, case key when 'unit_swap' then 'pending' when 'plant_care' then 'rejected'
    else 'approved' end as status, case key when 'plant_care' then 'Ảnh chưa thấy tên Google Group' end as note
  from demo.apps where state <> 'new'
  union all
  select key, age, 'completion', case key when 'run_log' then 'pending' else 'approved' end, null
  from demo.apps where key in ('tiny_piano', 'run_log', 'invoice_pad')
) proofs;

insert into app_releases (app_id, version_name, note, points, released_at, expires_at)
select demo.id('app ' || key), version, note, 5, app_time() - age, app_time() - age + interval '7 days'
from (values
  ('vocab_cards', '1.4.0', 'Thêm chế độ ôn nhanh và sửa lỗi phát âm.', interval '1 day'),
  ('tiny_budget', '0.9.2', 'Faster start, new monthly report.', interval '2 days'),
  ('water_buddy', '2.1', 'Widget mới, nhắc đúng giờ hơn trên máy Xiaomi.', interval '5 hours'),
  ('pixel_jump', '0.7', 'Thêm 10 màn, giảm nóng máy.', interval '11 days')
) r (key, version, note, age);

insert into app_blocks (app_id, reporter_id, reason, created_at)
select demo.id('app family_tree'), demo.id(key), reason, app_time() - interval '6 days' + n * interval '3 hours'
from (values ('duc', 'Play Store báo không tìm thấy mục', 1), ('emma', 'Item not found', 2), ('nam', null, 3),
  ('yen', 'Link opt-in không mở được', 4), ('jonas', 'Not available in my country', 5)) b (key, reason, n);
insert into app_blocks (app_id, reporter_id, reason, created_at)
select demo.id('app train_times'), demo.id(key), reason, app_time() - interval '2 days' + n * interval '9 hours'
from (values ('hieu', 'Không tìm thấy trên Play', 1), ('binh', null, 2), ('tram', 'Báo "mục không có"', 3)) b (key, reason, n);
