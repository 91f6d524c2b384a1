-- What members are told: the rows of their inbox, and the same once more as messages to their phones.

create table if not exists notifications (
  id bigint generated always as identity primary key,
  user_id uuid not null references profiles on delete cascade,
  kind text,
  title text not null,
  body text,
  data jsonb not null default '{}',
  read_at timestamptz,
  created_at timestamptz not null default app_time()
);
create index if not exists notifications_of_user on notifications (user_id, id desc);

alter table notifications enable row level security;
drop policy if exists "members see their own notifications" on notifications;
create policy "members see their own notifications" on notifications for select to authenticated
  using (user_id = auth.uid());
grant select on notifications to authenticated;

-- ---------------------------------------------------------------------------------------------- choices

-- The categories that the member switched off.
alter table profiles add column if not exists push_off text[] not null default '{}';

-- What can be switched off, by category; everything else is always sent. The application shows the same list.
create or replace function notification_categories() returns jsonb
language sql immutable as $$
  select '{
    "app": ["app_new", "release_announced", "app_completed", "app_deleted", "app_reopened", "cleanup_digest"],
    "report": ["report_rejected", "report_reply", "review_reply", "gift", "review_new"],
    "council": ["council_open", "council_result", "bail_open", "supreme_filed", "supreme_open", "supreme_result"],
    "group": ["group_formed", "group_active", "group_install_penalty", "group_completed", "group_vote_opened",
      "group_vote_failed", "group_dissolved"],
    "feedback": ["report_feedback"]
  }'::jsonb
$$;

create or replace function my_notification_prefs() returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('push_off', coalesce((select push_off from profiles where id = caller()), '{}'))
$$;

create or replace function set_notification_push_off(p_cats text[]) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform claim_profile();
  update profiles set push_off = array(
    select category from jsonb_object_keys(notification_categories()) category where category = any (p_cats))
  where id = caller();
  return my_notification_prefs();
end
$$;

-- ---------------------------------------------------------------------------------------------- phones

-- A phone's token belongs to whoever registered it last.
create table if not exists push_tokens (
  token text primary key,
  user_id uuid not null references profiles on delete cascade,
  platform text not null,
  lang text not null,
  updated_at timestamptz not null default app_time()
);
create index if not exists push_tokens_user on push_tokens (user_id);
alter table push_tokens enable row level security;

create or replace function register_push_token(p_token text, p_platform text, p_lang text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform claim_profile();
  insert into push_tokens (token, user_id, platform, lang)
  values (text_within(p_token, 2000), caller(), text_within(p_platform, 20), case when p_lang = 'vi' then 'vi' else 'en' end)
  on conflict (token) do update
    set user_id = excluded.user_id, platform = excluded.platform, lang = excluded.lang, updated_at = excluded.updated_at;
end
$$;

create or replace function unregister_push_token(p_token text) returns void
language sql security definer set search_path = public as $$
  delete from push_tokens where token = p_token and user_id = caller()
$$;

grant execute on function register_push_token(text, text, text), unregister_push_token(text) to authenticated;

-- ---------------------------------------------------------------------------------------------- telling

-- Rows that phones have yet to hear of.
create table if not exists push_queue (notification_id bigint primary key references notifications on delete cascade);
alter table push_queue enable row level security;

-- p_data says what a tap opens: a route (or chest_id), and beside it pin_id, fb_url or bug_id. Answers whether it wrote:
-- nothing reaches members who switched the category off.
drop function if exists notify_user(uuid, text, text, text, text, text, jsonb);
create function notify_user(
  p_user uuid, p_kind text, p_title_vi text, p_title_en text, p_body_vi text, p_body_en text, p_data jsonb
) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  written bigint;
begin
  insert into notifications (user_id, kind, title, body, data)
  select id, p_kind, p_title_vi, p_body_vi,
    p_data || jsonb_strip_nulls(jsonb_build_object('title_en', p_title_en, 'body_en', p_body_en))
  from profiles
  where id = p_user and not exists (select from unnest(push_off) off where notification_categories() -> off ? p_kind)
  for key share
  returning id into written;
  insert into push_queue select written where written is not null and exists (select from push_tokens where user_id = p_user);
  if found then notify push_queued; end if; -- for a sender that listens; a scheduled one looks by itself
  return written is not null;
end
$$;

create or replace function notify_admins(
  p_kind text, p_title_vi text, p_title_en text, p_body_vi text, p_body_en text, p_data jsonb, p_without uuid default null
) returns void
language sql security definer set search_path = public as $$
  select notify_user(id, p_kind, p_title_vi, p_title_en, p_body_vi, p_body_en, p_data)
  from profiles where is_admin and is_admin(id) and id is distinct from p_without
$$;

-- ---------------------------------------------------------------------------------------------- reading

-- Without ids: everything.
create or replace function mark_notifications_read(p_ids bigint[] default null) returns int
language plpgsql security definer set search_path = public as $$
declare
  marked int;
begin
  update notifications set read_at = app_time()
  where user_id = caller() and read_at is null and (p_ids is null or id = any (p_ids));
  get diagnostics marked = row_count;
  return marked;
end
$$;
create index if not exists notifications_unread on notifications (user_id, id) where read_at is null;

grant execute on function my_notification_prefs(), set_notification_push_off(text[]), mark_notifications_read(bigint[])
  to authenticated;

-- ---------------------------------------------------------------------------------------------- messages to phones

-- What the sender of push messages has to deliver now: one message for each phone, in its language. Each is handed out
-- once; after an hour nobody needs it any more. The service takes 4 KB a message, so a long text only begins there.
create or replace function take_push_messages(p_limit int default 100) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  taken bigint[];
begin
  delete from push_queue where notification_id in (
    select id from notifications join push_queue on notification_id = id
    where created_at < app_time() - interval '1 hour' for update of push_queue skip locked);
  with due as (
    delete from push_queue where notification_id in (
      select notification_id from push_queue order by notification_id limit p_limit for update skip locked)
    returning notification_id)
  select array_agg(notification_id) into taken from due;
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'token', t.token,
      'title', case when t.lang = 'en' then coalesce(n.data ->> 'title_en', n.title) else n.title end,
      'body', case when length(words) > 300 then rtrim(left(words, 299)) || '…' else words end,
      'route', coalesce(n.data ->> 'route', '/notifications')) order by n.id), '[]')
    from notifications n join push_tokens t using (user_id),
      coalesce(case when t.lang = 'en' then n.data ->> 'body_en' end, n.body, '') words
    where n.id = any (taken));
end
$$;

-- A phone that the service no longer knows.
create or replace function forget_push_token(p_token text) returns void
language sql security definer set search_path = public as $$
  delete from push_tokens where token = p_token
$$;
