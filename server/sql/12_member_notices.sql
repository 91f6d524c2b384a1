-- Notifications to everybody. Whoever causes one doesn't wait until all are written.

create table if not exists member_notices (
  id bigint generated always as identity primary key,
  kind text not null,
  title_vi text not null,
  title_en text,
  body_vi text,
  body_en text,
  data jsonb not null,
  without uuid[] not null,
  active_only boolean not null,
  told_up_to uuid not null default '00000000-0000-0000-0000-000000000000',
  created_at timestamptz not null default app_time()
);
alter table member_notices alter column title_en drop not null;
alter table member_notices add column if not exists testers_only boolean not null default false;
alter table member_notices add column if not exists least_points int not null default 0;
alter table member_notices add column if not exists even_locked boolean not null default false;
alter table member_notices add column if not exists supreme_judges_only boolean not null default false;
alter table member_notices enable row level security;

-- Tells every full account, the locked ones only where it says so: without some, or only those who were here lately, who
-- have tested enough to see missions, who have so many points, or who may judge at the Supreme Council.
drop function if exists notify_members(text, text, text, text, text, jsonb, uuid[], boolean);
drop function if exists notify_members(text, text, text, text, text, jsonb, uuid[], boolean, boolean);
drop function if exists notify_members(text, text, text, text, text, jsonb, uuid[], boolean, boolean, int);
drop function if exists notify_members(text, text, text, text, text, jsonb, uuid[], boolean, boolean, int, boolean);
create or replace function notify_members(
  p_kind text, p_title_vi text, p_title_en text, p_body_vi text, p_body_en text, p_data jsonb,
  p_without uuid[] default '{}', p_active_only boolean default true, p_testers_only boolean default false,
  p_least_points int default 0, p_even_locked boolean default false, p_supreme_judges_only boolean default false
) returns void
language sql security definer set search_path = public as $$
  insert into member_notices (kind, title_vi, title_en, body_vi, body_en, data, without, active_only, testers_only,
    least_points, even_locked, supreme_judges_only)
  values (p_kind, p_title_vi, p_title_en, p_body_vi, p_body_en, p_data, p_without, p_active_only, p_testers_only, p_least_points,
    p_even_locked, p_supreme_judges_only)
$$;

-- Goes through the members in the order of their ids, two hundred at a time.
create or replace function settle_member_notices() returns void
language plpgsql security definer set search_path = public as $$
declare
  room int := 200;
  notice member_notices;
  told uuid[];
begin
  while room > 0 loop
    select * into notice from member_notices order by id limit 1 for update skip locked;
    exit when not found;
    told := array(
      select id from profiles p
      where id > notice.told_up_to and id <> all (notice.without) and created_at <= notice.created_at
        and not is_anonymous and (notice.even_locked or not is_locked(p)) and points >= notice.least_points and (not notice.active_only
          or last_seen_at > notice.created_at - make_interval(days => (select active_window_days from app_settings)))
        and (not notice.supreme_judges_only or rules_accepted_at is not null and coalesce(strike_locked_until <= app_time(), true))
      order by id limit room for key share skip locked);
    perform notify_user(id, notice.kind, notice.title_vi, notice.title_en, notice.body_vi, notice.body_en, notice.data)
    from unnest(told) id where not notice.testers_only or mission_reports_missing(id) = 0;
    room := room - cardinality(told);
    if room > 0 then
      delete from member_notices where id = notice.id;
    else
      update member_notices set told_up_to = told[cardinality(told)] where id = notice.id;
    end if;
  end loop;
end
$$;
