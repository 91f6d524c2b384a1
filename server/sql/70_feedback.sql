-- Bugs and ideas that members report, and what they and the administrators say about them. Every full account can
-- write, also a locked one and one that may only look on: their warnings lead here.

create table if not exists bug_reports (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  status text not null default 'open' check (status in ('open', 'waiting', 'done')),
  body text,
  -- paths in the bucket `bug_reports`, in the reporter's folder
  images text[] not null default '{}',
  audio_path text,
  audio_seconds int not null default 0,
  screen text,
  app_version text,
  device text,
  points int not null default 0,
  reward_total int not null default 0,
  n_messages int not null default 0,
  -- the reporter, or an administrator, has something to read
  unread boolean not null default false,
  admin_unread boolean not null default false,
  created_at timestamptz not null default app_time(),
  last_msg_at timestamptz not null default app_time()
);
create index if not exists bug_reports_of_user on bug_reports (user_id, created_at desc);
create index if not exists bug_reports_by_status on bug_reports (status, last_msg_at desc);

create table if not exists bug_messages (
  id bigint generated always as identity primary key,
  report_id uuid not null references bug_reports on delete cascade,
  sender_id uuid references profiles on delete set null,
  from_admin boolean not null,
  kind text check (kind = 'reward'),
  points int not null default 0,
  body text,
  images text[] not null default '{}',
  created_at timestamptz not null default app_time()
);
create index if not exists bug_messages_of_report on bug_messages (report_id, id);
create index if not exists bug_messages_of_sender on bug_messages (sender_id, created_at) where not from_admin;

alter table bug_reports enable row level security;
alter table bug_messages enable row level security;

-- ---------------------------------------------------------------------------------------------- what both sides share

-- Files of a report lie in its reporter's folder, whoever stored them.
create or replace function bug_files(p_paths text[], p_reporter uuid, p_ending text default 'jpg') returns text[]
language plpgsql immutable as $$
begin
  if cardinality(p_paths) > 5 or exists (
    select from unnest(p_paths) path
    where path is null or path !~ format('^%s/(bug|reply)_[A-Za-z0-9_-]{1,60}\.(%s)$', p_reporter, p_ending)
  ) then perform refuse_sentence('Ảnh gửi kèm không hợp lệ.', 'These pictures can’t be attached.'); end if;
  return coalesce(p_paths, '{}');
end
$$;

create or replace function bug_report_record(r bug_reports) returns jsonb
language sql stable as $$
  select to_jsonb(r) - '{points,device,app_version,screen,admin_unread}'::text[]
$$;

-- What only administrators see: who reported it, from where and with what.
create or replace function bug_report_details(r bug_reports) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('display_name', display_name, 'email', email, 'device', r.device, 'app_version', r.app_version,
    'screen', r.screen, 'admin_unread', r.admin_unread)
  from profiles where id = r.user_id
$$;

-- The report, locked, for its reporter and for administrators; nobody else learns whether there is one.
create or replace function require_bug_report(p_id text) returns bug_reports
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  report bug_reports;
begin
  select * into report from bug_reports where id = id_within(p_id) and (user_id = me or is_admin(me)) for no key update;
  if report.id is null then perform refuse('forbidden'); end if;
  return report;
end
$$;

create or replace function add_bug_message(
  p_report bug_reports, p_sender uuid, p_body text, p_images text[] default '{}', p_kind text default null, p_points int default 0
) returns void
language plpgsql security definer set search_path = public as $$
declare
  by_admin boolean := p_sender <> p_report.user_id;
begin
  insert into bug_messages (report_id, sender_id, from_admin, kind, points, body, images)
  values (p_report.id, p_sender, by_admin, p_kind, p_points, p_body, p_images);
  update bug_reports set n_messages = n_messages + 1, last_msg_at = app_time(), reward_total = reward_total + p_points,
    unread = unread or by_admin, admin_unread = admin_unread or not by_admin
  where id = p_report.id;
end
$$;

create or replace function bug_route(p_report uuid) returns jsonb
language sql immutable as $$
  select jsonb_build_object('route', '/bug-reports/' || p_report, 'bug_id', p_report)
$$;

-- ---------------------------------------------------------------------------------------------- reporting

create or replace function submit_bug_report(
  p_body text default null, p_images text[] default '{}', p_audio text default null, p_audio_seconds int default null,
  p_screen text default null, p_app_version text default null, p_device text default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  words text := text_within(p_body, 4000);
  pictures text[] := bug_files(p_images, me);
  audio text := (bug_files(array_remove(array[p_audio], null), me, 'm4a|mp4'))[1];
  report bug_reports;
begin
  if words is null and pictures = '{}' and audio is null then perform refuse('bug_report_empty'); end if;
  perform lock_profiles(me);
  -- The same call again, whose answer got lost.
  select * into report from bug_reports
  where user_id = me and body is not distinct from words and images = pictures and audio_path is not distinct from audio
    and is_just_done(created_at);
  if found then return jsonb_build_object('points', report.points); end if;
  if (select count(*) from bug_reports where user_id = me and created_at > app_time() - interval '1 day') >= 5 then
    perform refuse('bug_report_limit');
  end if;
  insert into bug_reports (user_id, body, images, audio_path, audio_seconds, screen, app_version, device)
  values (me, words, pictures, audio, greatest(coalesce(p_audio_seconds, 0), 0), text_within(p_screen, 40),
    text_within(p_app_version, 60), text_within(p_device, 300))
  returning * into report;
  if not is_locked(me) and device_block_reason(me) is null then
    report.points := book_points(me, 3, 'bug_report', 'bug_reports', report.id::text);
    update bug_reports set points = report.points where id = report.id;
  end if;
  perform notify_admins('bug_reply_user', 'Có báo lỗi / ý tưởng mới', 'A new bug report or idea', left(words, 200), left(words, 200),
    bug_route(report.id), me);
  return jsonb_build_object('points', report.points);
end
$$;

create or replace function my_bug_reports() returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(bug_report_record(r) order by last_msg_at desc), '[]') from bug_reports r where user_id = require_account()
$$;

-- ---------------------------------------------------------------------------------------------- the conversation

-- Whoever opens it has read it. A reporter never learns an administrator's name.
create or replace function bug_report_thread(p_id text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  report bug_reports := require_bug_report(p_id);
  is_reporter boolean := report.user_id = me;
begin
  if is_reporter and report.unread then
    update bug_reports set unread = false where id = report.id;
  elsif not is_reporter and report.admin_unread then
    update bug_reports set admin_unread = false where id = report.id;
  end if;
  return jsonb_build_object(
    'report', bug_report_record(report) || case when is_admin(me) then bug_report_details(report) else '{}' end,
    'is_owner', is_reporter, 'is_admin', is_admin(me),
    'messages', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'kind', m.kind, 'points', m.points, 'body', m.body, 'created_at', m.created_at, 'from_admin', m.from_admin,
        'mine', coalesce(m.sender_id = me, false), 'images', m.images,
        'sender_name', case when m.from_admin and not is_reporter then p.display_name end) order by m.id), '[]')
      from bug_messages m left join profiles p on p.id = m.sender_id
      where m.report_id = report.id));
end
$$;

create or replace function reply_bug_report(p_id text, p_body text default null, p_images text[] default '{}') returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  report bug_reports := require_bug_report(p_id);
  words text := text_within(p_body, 2000);
  pictures text[] := bug_files(p_images, report.user_id);
  last bug_messages;
begin
  if words is null and pictures = '{}' then perform refuse('bug_reply_empty'); end if;
  select * into last from bug_messages where report_id = report.id order by id desc limit 1;
  -- The same call again, whose answer got lost. After another message the same words may be a new answer: there the
  -- application looks for its own before it sends them once more.
  if last.sender_id = me and last.kind is null and last.body is not distinct from words and last.images = pictures
    and is_just_done(last.created_at) then return; end if;
  if report.user_id <> me then
    perform add_bug_message(report, me, words, pictures);
    update bug_reports set status = 'waiting' where id = report.id and status = 'open';
    perform notify_user(report.user_id, 'bug_reply', 'Admin trả lời báo lỗi của bạn', 'The admin replied to your report',
      left(words, 200), left(words, 200), bug_route(report.id));
    return;
  end if;
  perform lock_profiles(me);
  if (select count(*) from bug_messages
      where sender_id = me and not from_admin and created_at > app_time() - interval '1 day') >= 30 then
    perform refuse('bug_reply_limit');
  end if;
  perform add_bug_message(report, me, words, pictures);
  update bug_reports set status = 'open' where id = report.id;
  perform notify_admins('bug_reply_user', 'Người báo lỗi vừa trả lời', 'A reporter has replied', left(words, 200), left(words, 200),
    bug_route(report.id), me);
end
$$;

-- ---------------------------------------------------------------------------------------------- administrators

create or replace function admin_bug_reports(p_status text default 'open') returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select coalesce(jsonb_agg(bug_report_record(r) || bug_report_details(r) order by r.last_msg_at desc), '[]')
    from (select * from bug_reports where status = p_status order by last_msg_at desc
      limit case when p_status = 'done' then 200 end) r);
end
$$;

-- A note becomes part of the conversation, to which the notification leads. On a report that is done already only a new
-- one is told.
create or replace function admin_set_bug_report(p_id text, p_done boolean, p_note text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_admin();
  report bug_reports := require_bug_report(p_id);
  note text := text_within(p_note, 500);
begin
  if coalesce(p_done, false) = (report.status = 'done') and (note is null or not coalesce(p_done, false)
    or exists (select from bug_messages where report_id = report.id and from_admin and kind is null and body = note)) then
    return;
  end if;
  update bug_reports set status = case when p_done then 'done' else 'open' end where id = report.id;
  if not coalesce(p_done, false) then return; end if;
  if note is not null then perform add_bug_message(report, me, note); end if;
  if report.user_id = me then return; end if;
  update bug_reports set unread = true where id = report.id;
  perform notify_user(report.user_id, 'bug_report_done', 'Admin đã xử lý báo lỗi của bạn', 'Your report has been handled',
    note, note, bug_route(report.id));
end
$$;

create or replace function admin_reward_bug_report(p_id text, p_points int, p_reason text) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_admin();
  report bug_reports := require_bug_report(p_id);
  note text := text_within(p_reason, 500);
begin
  if coalesce(p_points, 0) = 0 then perform refuse('bug_reward_zero');
  elsif abs(p_points::bigint) > 1000 then perform refuse('bug_reward_too_big');
  elsif coalesce(length(note), 0) < 5 then perform refuse('bug_reward_reason');
  elsif report.user_id = me then perform refuse('bug_reward_self');
  elsif exists (select from bug_messages
      where report_id = report.id and kind = 'reward' and created_at > app_time() - interval '10 seconds') then
    perform refuse('bug_reward_duplicate');
  end if;
  perform lock_profiles(report.user_id);
  perform book_points(report.user_id, p_points, 'bug_report_bonus', 'bug_reports', report.id::text, note);
  perform add_bug_message(report, me, note, '{}', 'reward', p_points);
  perform notify_user(report.user_id, 'bug_reward',
    case when p_points > 0 then format('Admin thưởng bạn %s điểm', p_points) else format('Admin trừ %s điểm', -p_points) end,
    case when p_points > 0 then format('The admin gave you %s points', p_points) else format('The admin deducted %s points', -p_points) end,
    note, note, bug_route(report.id));
end
$$;

grant execute on function submit_bug_report(text, text[], text, int, text, text, text), my_bug_reports(), bug_report_thread(text),
  reply_bug_report(text, text, text[]), admin_bug_reports(text), admin_set_bug_report(text, boolean, text),
  admin_reward_bug_report(text, int, text) to authenticated;
