-- A small invented community to try the application with. Everything is dated back from the present, and everything
-- that looks random is worked out from names, so that each start tells the same story.
drop schema if exists demo cascade;
create schema demo;

create function demo.id(name text) returns uuid language sql immutable as $$ select md5('demo ' || name)::uuid $$;

-- A number from 0 to 1 that belongs to a text.
create function demo.chance(text) returns float language sql immutable as $$
  select ('x' || left(md5($1), 8))::bit(32)::bigint / 4294967296.0
$$;

create function demo.svg(drawing text, width int, height int) returns text language sql immutable as $$
  select 'data:image/svg+xml;base64,' || replace(encode(convert_to(format(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 %s %s" width="%s" height="%s">%s</svg>',
    width, height, width * 4, height * 4, drawing), 'utf8'), 'base64'), e'\n', '')
$$;

-- A simple face before a coloured ground.
create function demo.face(name text) returns text language sql immutable as $$
  select demo.svg(format(
    '<path fill="hsl(%s 55%% 72%%)" d="M0 0h48v48H0z"/><path fill="hsl(%s 45%% 38%%)" d="M6 48c0-13 8-17 18-17s18 4 18 17z"/>'
    '<circle cx="24" cy="21" r="10" fill="#f3cfae"/><path fill="hsl(%s 30%% 20%%)" d="%s"/>',
    floor(demo.chance(name) * 360), floor(demo.chance(name || 'a') * 360), floor(demo.chance(name || 'b') * 40),
    case when demo.chance(name || 'c') < 0.5 then 'M13 20c0-16 22-16 22 0-4-5-16-3-22 0z'
      else 'M13 32c-4-28 26-28 22 0-3-4-2-10-3-13-6 0-12-1-15-4-2 4-2 12-4 17z' end), 48, 48)
$$;

-- What everybody earned and spent: the rows of the two ledgers, wherever the story tells of them.
create table demo.entries (member uuid, at timestamptz, delta int, reason text, ref_table text, ref_id text, note text);
create table demo.gold (member uuid, at timestamptz, delta int, reason text);

create table demo.people (
  key text primary key, name text, joined int, diligence float, points_before int, gold int, stars int, hearts int
);
-- joined: days ago; diligence: how many of the running apps the member tests; points_before: earned before last month
insert into demo.people values
  ('linh',  'Linh Trần',     9,  0.50, 0,    1, 0,  0),
  ('minh',  'Minh Phạm',     74, 0.60, 940,  1, 6,  3),
  ('an',    'An Nguyễn',     0,  0,    0,    0, 0,  0),
  ('ha',    'Hà Admin',      210, 0.25, 3100, 2, 14, 9),
  ('khoa',  'Khoa Đỗ',       46, 0.45, 310,  0, 1,  0),
  ('vy',    'Vy Lê',         30, 0.10, 60,   0, 0,  0),
  ('duc',   'Đức Anh',       160, 0.62, 3350, 2, 21, 12),
  ('mai',   'Mai Phương',    142, 0.58, 2980, 2, 17, 15),
  ('tuan',  'Tuấn_dev',      120, 0.55, 2410, 1, 9,  4),
  ('hoa',   'Hoa Nhỏ',       98, 0.50, 1720, 1, 11, 7),
  ('nam',   'Nam Studio',    95, 0.47, 1500, 1, 5,  2),
  ('emma',  'Emma Fields',   88, 0.52, 1610, 1, 8,  6),
  ('ravi',  'Ravi K.',       81, 0.44, 1180, 0, 4,  3),
  ('thao',  'Thảo Vy',       77, 0.48, 1090, 1, 6,  5),
  ('long',  'Long-Apps',     70, 0.36, 820,  0, 2,  1),
  ('jonas', 'Jonas B.',      66, 0.41, 870,  0, 3,  2),
  ('yen',   'Yến Chi',       61, 0.46, 760,  1, 5,  4),
  ('phuc',  'Phúc 2004',     57, 0.33, 540,  0, 1,  0),
  ('sofia', 'Sofia M.',      52, 0.40, 600,  0, 4,  3),
  ('binh',  'Bình Minh',     48, 0.37, 450,  0, 2,  1),
  ('quan',  'Quân Gamedev',  44, 0.35, 390,  0, 1,  1),
  ('tram',  'Trâm Anh',      39, 0.42, 350,  0, 3,  2),
  ('omar',  'Omar H.',       35, 0.30, 190,  0, 0,  1),
  ('nhi',   'Nhi Tím',       27, 0.39, 0,    0, 2,  1),
  ('hieu',  'Hiếu Code',     23, 0.34, 0,    0, 1,  0),
  ('lan',   'Lan Hương',     18, 0.36, 0,    0, 0,  1),
  ('viet',  'Việt.Q',        12, 0.31, 0,    0, 0,  0),
  ('kim',   'Kim Ngân',      64, 0,    640,  0, 2,  2),
  ('bao',   'Bảo Trần',      5,  0,    0,    0, 0,  0),
  ('ly',    'Ly Ly',         3,  0,    0,    0, 0,  0),
  ('dat',   'Đạt Emulator',  6,  0,    0,    0, 0,  0),
  ('son',   'Sơn 88',        41, 1,    260,  0, 0,  0);

select auth.create_demo_user(demo.id(key), key || '@demo.example', name) from demo.people;

insert into profiles (id, display_name, email, avatar_url, created_at, last_seen_at, closed_day, is_admin, play_stars, hearts,
  gold_bars, rules_accepted_at, group_email, group_join_claimed_at, group_joined_verified_at, first_open_at,
  device_id, device_model, quota_streak, daily_streak, daily_streak_day, longest_streak, gold_streak, apps_completed,
  chips, donate_show)
select demo.id(key), name, key || '@demo.example', case when demo.chance(key) < 0.8 then demo.face(key) end,
  since, app_time() - demo.chance(key || 'seen') * interval '20 hours', quota_day() - (joined > 0)::int, key = 'ha', stars, hearts,
  gold, since + interval '10 minutes', key || '@demo.example', since + interval '12 minutes', since + interval '40 minutes',
  case when joined > 0 then since + interval '1 day' end,
  'demo-phone-' || key, (array['samsung SM-A546E (Android 15)', 'Xiaomi 23021RAA2Y (Android 14)', 'OPPO CPH2591 (Android 14)',
    'Google Pixel 8 (Android 16)', 'vivo V2250 (Android 13)'])[1 + floor(demo.chance(key || 'phone') * 5)::int],
  run, run, quota_day() - 1, run + floor(demo.chance(key || 'longest') * 20)::int, run % 7, joined / 30,
  case when key in ('duc', 'emma', 'ha') then joined / 20 else 0 end, case when key = 'emma' then 'count' else 'badge' end
from (
  select *, app_time() - make_interval(days => joined, hours => 2) as since,
    least(joined, floor(diligence * 30 * demo.chance(key || 'run'))::int) as run
  from demo.people
) p;

insert into devices (device_id, owner_id, model, created_at)
select device_id, id, device_model, created_at from profiles where id in (select demo.id(key) from demo.people);

-- Linh is in the middle of her 14 days; An has just signed up and done nothing yet; Vy signed in on Hoa's phone.
update profiles set quota_streak = 8, daily_streak = 8, longest_streak = 8, gold_streak = 1, apps_completed = 0
where id = demo.id('linh');
update profiles set rules_accepted_at = null, group_email = null, group_join_claimed_at = null,
  group_joined_verified_at = null, quota_streak = 0, daily_streak = 0, daily_streak_day = null, longest_streak = 0
where id = demo.id('an');
update profiles set device_id = 'demo-phone-hoa' where id = demo.id('vy');

-- Dat uses an emulator; Son was locked by the administrator three days ago.
update profiles set is_emulator = true where id = demo.id('dat');
update profiles set banned = true, banned_until = app_time() + interval '11 days' where id = demo.id('son');

-- Five of Khoa's reports were rejected, and the council agreed each time: app, days ago of the report, age of the strike.
create table demo.strikes (app text, ago int, age interval);
insert into demo.strikes values
  ('baby_sleep', 1, '50 minutes'), ('invoice_pad', 3, '2 days'), ('exam_prep', 4, '3 days'),
  ('qr_keeper', 12, '11 days'), ('water_buddy', 15, '14 days');

-- Whoever tries the application signs in as one member after the other in a single browser. That must not make one
-- person of them, as it does with real members: these keep their own phones.
create or replace function demo_members_keep_their_phones() returns trigger
language plpgsql as $$
begin
  if tg_table_name = 'profiles' then
    new.device_id := old.device_id;
    new.is_emulator := old.is_emulator;
    return new;
  end if;
  return case when exists (select from profiles where id = new.owner_id and email like '%@demo.example') then null else new end;
end
$$;
create or replace trigger demo_phone before update of device_id on profiles
  for each row when (old.email like '%@demo.example') execute function demo_members_keep_their_phones();
create or replace trigger demo_phone before insert on devices
  for each row execute function demo_members_keep_their_phones();
