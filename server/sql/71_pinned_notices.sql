-- News that stay above everybody's inbox for a while. No screen makes them: whoever runs the project calls pin_notice.

create table if not exists pinned_notices (
  id bigint generated always as identity primary key,
  title text not null,
  body text not null default '',
  title_en text,
  body_en text,
  fb_url text,
  pinned_until timestamptz,
  created_at timestamptz not null default app_time()
);
create index if not exists pinned_notices_by_end on pinned_notices (pinned_until);
alter table pinned_notices enable row level security;

create or replace function pinned_notices() returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(to_jsonb(n) order by n.id desc), '[]')
  from pinned_notices n where pinned_until is null or pinned_until > app_time()
$$;
grant execute on function pinned_notices() to authenticated;

-- Pins it and tells every member. Answers its id. The same texts within ten minutes are a call whose answer got lost: then
-- only the end is set anew.
create or replace function pin_notice(
  p_title text, p_body text, p_title_en text default null, p_body_en text default null, p_fb_url text default null,
  p_until timestamptz default null
) returns bigint
language plpgsql security definer set search_path = public as $$
declare
  notice pinned_notices;
  pinned bigint;
begin
  notice.title := text_within(p_title, 200);
  notice.body := coalesce(text_within(p_body, 4000), '');
  notice.title_en := text_within(p_title_en, 200);
  notice.body_en := text_within(p_body_en, 4000);
  notice.fb_url := app_link(p_fb_url);
  perform pg_advisory_xact_lock(7123);
  update pinned_notices set pinned_until = p_until
  where is_just_done(created_at) and (title, body, title_en, body_en, fb_url)
    is not distinct from (notice.title, notice.body, notice.title_en, notice.body_en, notice.fb_url)
  returning id into pinned;
  if found then return pinned; end if;
  insert into pinned_notices (title, body, title_en, body_en, fb_url, pinned_until)
  values (notice.title, notice.body, notice.title_en, notice.body_en, notice.fb_url, p_until) returning id into pinned;
  perform notify_members('notice', p_title, p_title_en, p_body, p_body_en,
    jsonb_strip_nulls(jsonb_build_object('route', '/notifications', 'pin_id', pinned, 'fb_url', p_fb_url)),
    p_active_only => false, p_even_locked => true);
  return pinned;
end
$$;
