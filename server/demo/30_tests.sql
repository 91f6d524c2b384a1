-- A month of daily testing: who tested which app on which day, with pictures, comments and the owners' reviews.

-- A phone screen in the colours of its app; the variant changes what it shows.
create function demo.screen(hue int, variant int) returns text language sql immutable as $$
  select demo.svg(format(
    '<path fill="#f6f7fb" d="M0 0h90v195H0z"/><path fill="hsl(%1$s 60%% 45%%)" d="M0 0h90v26H0z"/>'
    '<path fill="#fff" d="M8 14h%2$sv5H8z"/><g fill="#fff" stroke="#e3e6ee"><rect x="6" y="34" width="78" height="%3$s" rx="5"/>'
    '<rect x="6" y="%4$s" width="78" height="22" rx="5"/><rect x="6" y="%5$s" width="78" height="22" rx="5"/></g>'
    '<path fill="hsl(%1$s 60%% 62%%)" d="M12 %6$sh9v-%7$sh-9zM26 %6$sh9v-%8$sh-9zM40 %6$sh9v-%7$sh-9zM54 %6$sh9v-%9$sh-9zM68 %6$sh9v-%8$sh-9z"/>'
    '<circle cx="74" cy="172" r="9" fill="hsl(%1$s 60%% 45%%)"/>',
    hue, 20 + variant * 5, 40 + variant * 3, 82 + variant * 3, 110 + variant * 3, 70 + variant * 3,
    8 + variant * 2, 28 - variant * 2, 12 + variant), 90, 195)
$$;

create table demo.comments (n int generated always as identity, text text);
insert into demo.comments (text) values
  ('App chạy mượt, nhưng nút lưu hơi nhỏ, mình bấm trượt mấy lần trên máy màn hình 6 inch.'),
  ('Works well. The back button on the second screen closes the whole app, though; I expected to return to the list.'),
  ('Mình thích màu sắc. Thêm chế độ tối thì tuyệt vời cho người hay dùng buổi tối như mình.'),
  ('Nice and calm design. I would love larger text in the settings, some labels are hard to read outdoors.'),
  ('Ổn áp 👍'),
  ('Khi xoay ngang màn hình thì chữ bị che một phần ở góc dưới, bạn xem lại giúp nhé.'),
  ('The notification arrived ten minutes late today, maybe because of battery saving on my phone.'),
  ('Hôm nay mở lại vẫn giữ đúng dữ liệu hôm qua, phần lưu có vẻ ổn rồi đó bạn.'),
  ('Tried the export: the file opens fine, but the date format is American although my phone is set to Vietnamese.'),
  ('Lần đầu mở hơi lâu, khoảng 4 giây trên máy của mình, các lần sau thì nhanh hẳn.'),
  ('Smooth on my old phone. A short hint on the empty first screen would help new users.'),
  ('Good!');

-- Who tests what: each member sticks to the same apps, day after day.
create table demo.pairs as
select a.key as app, p.key as tester, a.owner, a.hue, a.state, p.joined,
  -- days ago of the first and the last test
  least(a.age, p.joined, case when a.state = 'production' then 12 else 30 end) - floor(demo.chance(a.key || p.key || 'late') * 3)::int as first,
  case when a.state in ('pool', 'bonus', 'production', 'group') then 0 else demo.stopped(a.key, a.age) end as last
from demo.apps a join demo.people p on p.key <> a.owner
where a.state <> 'new' and p.key not in ('an', 'vy', 'kim', 'bao', 'ly', 'dat') and a.key not in ('loan_book', 'sand_clock', 'word_rain')
  and (p.key, a.key) <> ('linh', 'habit_dots') and case when a.key in ('noodle_map', 'shadow_quiz', 'tiny_piano') and p.key in ('mai', 'tuan', 'yen') then true
  when a.key in ('noodle_map', 'shadow_quiz') then false else true end
  and case a.state
  when 'group' then p.key in ('hieu', 'lan', 'viet', 'omar')
  else demo.chance(p.key || a.key) < p.diligence + case when a.owner in ('linh', 'minh') then 0.15 else 0 end
    or a.key in ('noodle_map', 'shadow_quiz', 'tiny_piano') and p.key in ('mai', 'tuan', 'yen')
    or p.key = 'omar' and a.key = 'run_log'
    or p.key = 'minh' and a.key in ('exam_prep', 'market_list', 'mood_lines', 'train_times') end;

-- The share of today that has passed decides how far everybody has got; Linh has tested five apps, Minh is done.
create table demo.tests as
select *, demo.id(concat_ws(' ', 'report', app, tester, ago)) as id, quota_day() - ago as day, first - ago + 1 as streak_day,
  demo.chance(concat(app, tester, ago)) as luck,
  case when ago = 0 then app_time() - (app_time() - midnight) * (0.02 + 0.9 * demo.chance(concat(tester, app, 'time')))
    else midnight - make_interval(days => ago) + interval '20 hours' * (0.1 + 0.9 * demo.chance(concat(tester, app, ago))) end as at
from (
  select p.*, ago, row_number() over (partition by tester, ago order by demo.chance(p.app || p.tester || 'turn')) as turn,
    (quota_day() + time '00:00') at time zone 'UTC' - interval '4 hours' as midnight
  from demo.pairs p, generate_series(last, first) ago
) t
where (tester <> 'son' or ago > 2) and (ago > 0 or case tester when 'linh' then turn <= 5 when 'minh' then true when 'khoa' then false
  else demo.chance(tester || app || 'today') < 0.6 end);

insert into reports (id, app_id, tester_id, day, streak_day, status, comment, points_awarded, points_taken, feedback_points,
  owner_bonus, tester_device, reject_reason, rejected_by, created_at, review_deadline, reviewed_at)
select t.id, demo.id('app ' || app), demo.id(tester), day, streak_day, status, comment,
  case when status = 'rejected' then 0 else earned end, case when status = 'rejected' then earned else 0 end, feedback,
  case when status = 'accepted' and luck < 0.5 then 5 else 0 end, p.device_model,
  case when status = 'rejected' then 'Ảnh không phải màn hình của app này' end, case when status = 'rejected' then 'owner' end,
  at, at + interval '24 hours', case when status <> 'pending' then least(at + interval '1 hour' + luck * interval '3 hours', app_time()) end
from (
  select *, report_points(streak_day) + feedback as earned
  from (
    select t.*, c.text as comment, case when array_length(string_to_array(c.text, ' '), 1) >= 12 then 3 else 0 end as feedback,
      case when tester = 'khoa' and exists (select from demo.strikes s where s.app = t.app and s.ago = t.ago) then 'rejected'
        when at > app_time() - interval '23 hours' and luck < case owner when 'linh' then 0.09 else 0.35 end then 'pending'
        when luck > 0.985 and ago > 1 then 'rejected' else 'accepted' end as status
    from demo.tests t left join demo.comments c on c.n = floor(demo.chance(t.id::text) * 36)::int
  ) t
) t join profiles p on p.id = demo.id(tester);

insert into report_images (id, report_id, tester_id, app_id, day, position, public_id, url, width, height, shape, colors)
select demo.id(concat('picture ', t.id, n)), t.id, demo.id(tester), demo.id('app ' || app), day, n,
  concat('demo/', app, '_', tester, '_', day, '_', n), demo.screen(hue, floor(demo.chance(concat(t.id, n)) * 8)::int), 1080, 2340,
  ('x' || md5(concat(t.id, n)) || md5(concat(n, t.id)))::bit(256), decode(repeat(md5(concat(hue, t.id, n)), 12), 'hex')
from demo.tests t, generate_series(0, floor(demo.chance(t.id || 'pictures') * 2.4)::int) n;

insert into app_installs (app_id, tester_id, installed_at)
select demo.id('app ' || app), demo.id(tester), min(at) - interval '6 minutes' from demo.tests group by app, tester;

-- One tester sent yesterday's picture of Minh's app again.
update report_images i
set url = old.url, shape = old.shape, colors = old.colors, similarity = 97, similar_to = old.id
from (
  select today.id as report, earlier.id as earlier
  from reports today join reports earlier
    on earlier.app_id = today.app_id and earlier.tester_id = today.tester_id and earlier.day = today.day - 1
  where today.app_id = demo.id('app water_buddy') and today.status = 'pending' order by today.day desc, today.id limit 1
) again join report_images old on old.report_id = again.earlier and old.position = 0
where i.report_id = again.report and i.position = 0;
update reports set status = 'suspect', max_similarity = 97
where id in (select report_id from report_images where similar_to is not null);

insert into app_reviews (app_id, reviewer_id, stars, text, rewarded, created_at)
select app_id, tester_id, 5 - floor(chance * 3.5)::int % 3, text, length(text) > 60, last
from (
  select app_id, tester_id, max(created_at) as last, demo.chance(concat(app_id, tester_id, 'review')) as chance
  from reports where status = 'accepted' group by app_id, tester_id having count(*) >= 7
) r join demo.comments c on c.n = 1 + floor(chance * 3 * 12)::int
where chance < 0.33;

insert into feedback_replies (subject_id, author_id, message, created_at)
select r.id, a.owner_id, (array['Cảm ơn bạn, mình sửa trong bản tới nhé!', 'Thank you, that is fixed in the next version.',
    'Góp ý rất hữu ích, mình đã ghi lại.'])[1 + floor(demo.chance(r.id || 'reply') * 3)::int], r.reviewed_at
from reports r join apps a on a.id = r.app_id
where r.feedback_points > 0 and r.status = 'accepted' and demo.chance(r.id || 'replied') < 0.15;

insert into feedback_gifts (subject_id, giver_id, receiver_id, amount, note, created_at)
select distinct on (a.owner_id, r.tester_id) r.id, a.owner_id, r.tester_id, 2 + floor(demo.chance(r.id || 'gift') * 7)::int,
  'Cảm ơn góp ý có tâm ❤️', r.reviewed_at
from reports r join apps a on a.id = r.app_id
where r.feedback_points > 0 and r.status = 'accepted' and r.day < quota_day() and demo.chance(r.id || 'thanked') < 0.06
order by a.owner_id, r.tester_id, r.day desc;

insert into release_confirms (release_id, tester_id, report_id, points, created_at)
select distinct on (v.id, r.tester_id) v.id, r.tester_id, r.id, v.points, r.created_at
from app_releases v join reports r on r.app_id = v.app_id and r.created_at between v.released_at and v.expires_at
where r.status = 'accepted' and demo.chance(r.tester_id || 'updates') < 0.5;

insert into app_favorites (user_id, app_id)
select demo.id('linh'), demo.id('app ' || key) from unnest(array['vocab_cards', 'cafe_notes', 'recipe_box', 'guitar_tuner']) key;
