-- Paid missions with payouts in every state, deposits, balances, donations, and work for the administrator.

update app_settings set vnd_mission_enabled = true, donate_enabled = true, vnd_fee_percent = 10,
  vnd_bank_code = 'Vietcombank', vnd_bank_account = '1029384756', vnd_bank_holder = 'QUORVEL ADMIN';

-- Where a member's screenshot of a transfer lies; the local backend draws one there.
create function demo.proof_key(member uuid, name text) returns text language sql immutable as $$
  select format('payments/%s/%s.jpg', member, demo.id('proof ' || name))
$$;

-- Times are hours ago. received: what the owner has deposited; settled: since then nothing of it is needed.
create table demo.paid (
  key text primary key, app text, status text, title text, description text, places int, days int, reward int,
  created int, opened int, ended int, received int, settled int
);
insert into demo.paid values
  ('widget', 'water_buddy', 'open', 'Dùng widget nhắc nước cả tuần',
    'Đặt widget lên màn hình chính, uống theo nó một ngày rồi kể mình nghe: có lúc nào widget đứng yên không?', 5, 14, 20000, 300, 290, null, 110000, null),
  ('voice', 'water_buddy', 'pending_approval', 'Nghe thử giọng nhắc mới', 'Thử cả ba giọng và chọn giọng dễ nghe nhất.', 4, 3, 10000, 3, null, null, 22000, null),
  ('night', 'water_buddy', 'finished', 'Soi lỗi chế độ ban đêm', null, 2, 3, 15000, 700, 690, 618, 33000, 400),
  ('pho', 'noodle_map', 'finished', 'Tìm một quán phở bằng bản đồ', 'Tìm quán gần bạn nhất, rồi xem giờ mở cửa có đúng không.', 2, 3, 15000, 200, 195, 123, 33000, null),
  ('cook', 'recipe_box', 'finished', 'Nấu một món theo app', 'Nấu từ đầu tới cuối bằng chế độ từng bước.', 2, 2, 12000, 90, 86, 38, 26400, null),
  ('words', 'english_kids', 'finished', 'Nghe phát âm 30 từ', null, 2, 3, 10000, 190, 186, 114, 0, 10),
  ('tower', 'tower_idle', 'finished', 'Chơi tới màn 20', 'Dùng tài khoản test, chụp mỗi lần game đứng hình.', 4, 3, 10000, 430, 420, 348, 10000, null),
  ('envelopes', 'tiny_budget', 'pending_approval', 'Plan a month with envelopes', 'Enter a month of spending and tell me where you got lost.', 3, 3, 20000, 5, null, null, 66000, null);

create table demo.payouts (mission text, tester text, status text, accepted int, note text);
insert into demo.payouts values
  ('widget', 'yen', 'confirmed', 260, null), ('widget', 'binh', 'owner_paid', 130, null), ('widget', 'tram', 'due', 26, null),
  ('night', 'sofia', 'confirmed', 640, null),
  ('pho', 'linh', 'owner_paid', 150, null), ('pho', 'minh', 'waiting_account', 140, null),
  ('cook', 'linh', 'due', 50, null),
  ('words', 'linh', 'confirmed', 130, null), ('words', 'jonas', 'cancelled', 140, null),
  ('tower', 'nhi', 'overdue', 380, null), ('tower', 'tram', 'disputed', 370, 'Mình xem sao kê ba ngày rồi, chưa thấy khoản này.'),
  ('tower', 'sofia', 'admin_paid', 375, null), ('tower', 'binh', 'failed', 365, null);

insert into missions (id, app_id, owner_id, currency, kind, title, description, max_participants, days, reward, min_screens, min_words, status,
  created_at, opens_at, join_until, ends_at, finished_at)
select demo.id('paid ' || p.key), a.id, a.owner_id, 'vnd', 'daily', title, p.description, places, days, 0, 1, 10, p.status,
  app_time() - make_interval(hours => created), coalesce(at, app_time()), at + make_interval(days => days), at + make_interval(days => days),
  app_time() - make_interval(hours => ended)
from demo.paid p join apps a on a.id = demo.id('app ' || app), lateral (select app_time() - make_interval(hours => opened) as at) o;

-- Each took a gem; stakes are back with the accepted work.
insert into paid_missions (mission_id, owner_id, owner_name, title, app_name, reward, per_tester, deposit, fee, code, gem_fee, gem_stake,
  proof_key, approved_at, settled_at, created_at, keep)
select m.id, m.owner_id, o.display_name, m.title, a.name, p.reward, p.reward, p.reward * places, ceil(p.reward * places * 0.1),
  'QM' || upper(translate(left(md5(p.key), 8), '01', 'xy')), 1, 1,
  case p.key when 'envelopes' then demo.proof_key(m.owner_id, 'envelopes') end, case when m.status <> 'pending_approval' then m.opens_at end,
  app_time() - make_interval(hours => settled), m.created_at, case p.key when 'night' then true end
from demo.paid p join missions m on m.id = demo.id('paid ' || p.key) join profiles o on o.id = m.owner_id join apps a on a.id = m.app_id;
update profiles p set gems_spent = gems_spent + (select count(*) from paid_missions where owner_id = p.id)
where id in (select owner_id from paid_missions);

insert into mission_members (mission_id, user_id, joined_at, deposit, gems, gems_back)
select demo.id('paid ' || mission), demo.id(tester), app_time() - make_interval(hours => accepted + 8), 0, 1, true from demo.payouts;
insert into mission_reports (id, mission_id, user_id, day, status, comment, images, created_at, reviewed_at)
select demo.id(concat('paid ', mission, ' ', tester)), demo.id('paid ' || mission), demo.id(tester), quota_day(at), 'accepted',
  'Mình làm đúng như bạn nhờ, mọi thứ chạy mượt, chỉ có chữ hơi nhỏ khi mình xoay ngang máy.',
  jsonb_build_array(jsonb_build_object('url', demo.screen(a.hue, floor(demo.chance(tester) * 8)::int))), at, at + interval '3 hours'
from demo.payouts w join demo.paid p on p.key = mission join demo.apps a on a.key = p.app,
  lateral (select app_time() - make_interval(hours => accepted + 3) as at) t;

-- Minh has yet to add his. Linh's has been stable since yesterday.
insert into payout_accounts
select demo.id(key), bin, bank, '10' || lpad((demo.chance(key) * 100000000)::int::text, 8, '0'), holder, '09' || lpad((demo.chance(key || 'p') * 100000000)::int::text, 8, '0'),
  app_time() - case key when 'linh' then interval '26 hours' else interval '30 days' end
from (values ('linh', '970422', 'MB Bank', 'TRAN THUY LINH'), ('yen', '970436', 'Vietcombank', 'HOANG YEN CHI'), ('binh', '970418', 'BIDV', 'VO BINH MINH'),
  ('tram', '970407', 'Techcombank', 'LE TRAM ANH'), ('sofia', '970423', 'TPBank', 'SOFIA MARTINEZ'), ('nhi', '970432', 'VPBank', 'DANG YEN NHI'),
  ('hoa', '970416', 'ACB', 'PHAM THI HOA'), ('mai', '970415', 'VietinBank', 'NGUYEN MAI PHUONG')) b (key, bin, bank, holder);

insert into payouts (id, mission_id, report_id, owner_id, tester_id, tester_name, amount, status, account, due_at, owner_paid_at, owner_proof_key,
  tester_note, admin_proof_key, admin_note, next_at, created_at)
select demo.id(concat('payout ', mission, ' ', w.tester)), m.mission_id, demo.id(concat('paid ', mission, ' ', w.tester)), m.owner_id, t.id, t.display_name, m.reward, w.status,
  case when w.status <> 'waiting_account' then to_jsonb(b) - '{user_id,stable_at}'::text[] end, due, reported,
  case when reported is not null then demo.proof_key(m.owner_id, mission || w.tester) end, note,
  case w.status when 'admin_paid' then demo.proof_key(demo.id('ha'), 'admin') end,
  case w.status when 'admin_paid' then 'Chuyển lúc sáng, bạn xem giúp nha.' when 'failed' then 'Chủ app không trả và tiền chốt đã hết.' end,
  case w.status when 'due' then due when 'owner_paid' then reported + interval '3 days' end, app_time() - make_interval(hours => accepted)
from demo.payouts w join paid_missions m on m.mission_id = demo.id('paid ' || mission) join profiles t on t.id = demo.id(w.tester)
  left join payout_accounts b on b.user_id = t.id,
  lateral (select case when w.status not in ('waiting_account', 'cancelled')
      then greatest(app_time() - make_interval(hours => accepted), case when w.status in ('due', 'owner_paid') then app_time() - interval '25 hours' end) + interval '3 days' end as due,
    case when w.status in ('confirmed', 'disputed') then app_time() - make_interval(hours => accepted * 4 / 5)
      when w.status = 'owner_paid' then app_time() - interval '15 hours' end as reported) times;

insert into escrow_moves (mission_id, kind, amount, created_at)
select m.mission_id, 'sepay', received, m.created_at + interval '2 hours' from demo.paid p join paid_missions m on m.mission_id = demo.id('paid ' || p.key) where received > 0
order by m.created_at;
insert into escrow_moves (mission_id, kind, amount, other_id, proof_key, created_at)
select mission_id, 'pay_tester', amount, id, admin_proof_key, app_time() - interval '6 days' from payouts where status = 'admin_paid';
insert into escrow_moves (mission_id, kind, amount, created_at)
select mission_id, 'fee', fee, settled_at from paid_missions where settled_at is not null and (escrow_of(mission_id)).held >= fee;
insert into payment_blocks values (demo.id('quan'), 'Không trả tiền tester', app_time() - interval '5 days', 'A tester was not paid');

select receive_transfer('demo-1', 'NGUYEN VAN TU chuyen tien cam on app', 20000);
select schedule_mission(id) from missions where currency = 'vnd' and status = 'open';

-- Three have bought the administrator an ice cream, and have their chips already.
insert into donations (user_id, amount, chips, source, paid_at, thanked_at)
select demo.id(key), amount, amount / 1000, 'transfer', at, at
from (values ('emma', 4000, 4), ('duc', 8000, 9), ('ha', 10000, 16)) d (key, amount, ago), lateral (select app_time() - make_interval(days => ago) as at) t;
update profiles set donate_badge = false where id in (select user_id from donations);
