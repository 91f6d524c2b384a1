-- Accounts: profiles, the member's status, onboarding, names, devices and the inbox.

-- ---------------------------------------------------------------------------------------------- profiles

-- Makes the caller's profile, for guests too. The name comes from the sign-up or the identity provider; a taken or
-- missing one gets a number, since the first rename is free.
create or replace function claim_profile() returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  account record;
  wish text;
  given text;
begin
  if exists (select from profiles where id = me) then return; end if;
  select email, raw_user_meta_data as meta into account from auth.users where id = me;
  if not found then perform refuse('forbidden'); end if;
  wish := coalesce(account.meta ->> 'display_name', account.meta ->> 'full_name', account.meta ->> 'name', '');
  wish := btrim(left(btrim(regexp_replace(normalize(wish, nfc), '[^[:alnum:] _.-]+|\s+', ' ', 'g')), 40));
  if length(wish) < 2 then wish := case when is_anonymous_session() then 'Khách' else 'Tester' end; end if;
  given := wish;
  loop
    insert into profiles (id, display_name, email, avatar_url, is_anonymous)
    values (me, given, account.email,
      case when is_provider_picture(account.meta ->> 'avatar_url') then account.meta ->> 'avatar_url' end, is_anonymous_session())
    on conflict do nothing;
    exit when exists (select from profiles where id = me);
    given := left(wish, 36) || ' ' || floor(random() * 900 + 100)::int;
  end loop;
end
$$;
grant execute on function claim_profile() to authenticated;

create or replace function name_change_fee(p_profile profiles) returns int
language sql immutable as $$
  select case when p_profile.name_changes = 0 then 0 else (p_profile.points + 4) / 5 end
$$;

-- The first rename is free, every later one costs a fifth of the points.
create or replace function change_display_name(p_name text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  wish text := btrim(regexp_replace(normalize(coalesce(p_name, ''), nfc), '\s+', ' ', 'g'));
  fee int;
begin
  select * into me from profiles where id = require_member() for no key update;
  if wish = me.display_name then
    -- The same call again, whose answer got lost, hears what the first one cost.
    select -delta into fee from point_ledger
    where user_id = me.id and reason = 'name_change' and note = wish and is_just_done(created_at) order by id desc limit 1;
    return jsonb_build_object('fee', coalesce(fee, 0), 'points', me.points, 'changed', false, 'display_name', wish);
  end if;
  if length(wish) not between 3 and 24 then
    perform refuse_sentence('Tên phải từ 3 đến 24 ký tự', 'Name must be 3–24 characters');
  end if;
  if wish !~ '^[[:alnum:] _.-]+$' then
    perform refuse_sentence('Tên chỉ dùng chữ, số, khoảng trắng, _ . -', 'Use only letters, digits, spaces, _ . -');
  end if;
  fee := name_change_fee(me);
  begin
    update profiles
    set display_name = wish, name_changes = name_changes + 1, name_changed_at = app_time()
    where id = me.id;
  exception when unique_violation or deadlock_detected then -- the latter when two take each other's name
    perform refuse_sentence('Tên này đã có người dùng', 'This name is already taken');
  end;
  perform book_points(me.id, -fee, 'name_change', p_note => wish);
  perform distrust_payout_account(me.id);
  return jsonb_build_object('fee', fee, 'points', me.points - fee, 'changed', true, 'display_name', wish);
end
$$;
grant execute on function change_display_name(text) to authenticated;

-- Members whose ideas and bug reports an administrator rewarded.
create or replace function community_credits() returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(display_name), '[]')
  from profiles
  where id in (select user_id from point_ledger where reason = 'bug_report_bonus' and delta > 0)
$$;
grant execute on function community_credits() to authenticated;

-- ---------------------------------------------------------------------------------------------- devices

create or replace function register_device(p_device_id text, p_is_emulator boolean, p_model text) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
begin
  if is_anonymous_session() then perform refuse('forbidden'); end if;
  -- A new member's phone often asks this before anything else.
  perform claim_profile();
  if coalesce(length(p_device_id), 0) not between 1 and 200 then
    perform refuse_sentence('Không đọc được mã thiết bị', 'The device has no identifier');
  end if;
  update profiles
  set device_id = p_device_id, device_model = left(p_model, 200), is_emulator = coalesce(p_is_emulator, false)
  where id = me;
  insert into devices (device_id, owner_id, model, is_emulator)
  values (p_device_id, me, left(p_model, 200), coalesce(p_is_emulator, false))
  on conflict (device_id) do update
    set owner_id = coalesce(devices.owner_id, excluded.owner_id), model = excluded.model,
      is_emulator = excluded.is_emulator, last_seen_at = excluded.last_seen_at;
end
$$;
grant execute on function register_device(text, boolean, text) to authenticated;

-- ---------------------------------------------------------------------------------------------- onboarding

-- p_name is part of the call but always null: names change through change_display_name.
create or replace function accept_rules(p_name text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
begin
  update profiles set rules_accepted_at = app_time() where id = me and rules_accepted_at is null;
  return jsonb_build_object('award', case when found then award_onboarding(me, 'rules') else 'already' end);
end
$$;

create or replace function ack_faq_app_tested(p_items text[]) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
begin
  if not coalesce(p_items @> '{rank,help,heart,feedback}', false) then
    perform refuse_sentence('Hãy đọc và bấm "Đã hiểu" ở cả 4 ý', 'Please read and confirm all four points');
  end if;
  return jsonb_build_object('award', award_onboarding(me, 'faq'));
end
$$;
grant execute on function accept_rules(text), ack_faq_app_tested(text[]) to authenticated;

-- The addresses in the community's Google Group, as an administrator or a job last brought them in.
create table if not exists google_group_members (email text primary key check (email = lower(email)));
alter table google_group_members enable row level security;

create index if not exists profiles_group_email on profiles (group_email);
create index if not exists profiles_email on profiles (lower(email));

-- When a declaration is next compared with the group's members. None: not before an address joins them.
alter table profiles add column if not exists group_join_check timestamptz;
create index if not exists profiles_group_join_check on profiles (group_join_check) where group_join_check is not null;
update profiles set group_join_check = group_join_claimed_at
where group_join_claimed_at is not null and group_joined_verified_at is null and group_join_check is null;

-- The address was somebody else's, and so are the points for it.
create or replace function lose_group_address(p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  update profiles set group_email = null, group_join_claimed_at = null, group_join_check = null, group_joined_verified_at = null
  where id = p_user;
  perform take_back_onboarding(p_user, 'group');
  perform notify_user(p_user, 'group_address_lost', 'Email Google Group của bạn thuộc về một tài khoản khác',
    'Your Google Group e-mail belongs to another account', 'Hãy xác nhận lại bằng email của chính bạn nha.',
    'Please confirm again with your own e-mail.', '{"route": "/onboarding"}');
end
$$;

-- As long as no script brings in the group's whole list there is nothing to compare with.
create or replace function is_group_list_known() returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return exists (select from group_sync where last_run is not null);
end
$$;

-- A declaration stays open until its address is found among the members. An address counts for one member: for the one who
-- signs in with it, or else for the first who names it.
create or replace function claim_group_joined(p_email text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  address text := lower(text_within(p_email, 254));
  own_address text := (select lower(email) from profiles where id = me);
begin
  if exists (select from profiles where id = me and group_joined_verified_at is not null) then
    return '{"status": "verified"}';
  end if;
  address := coalesce(address, own_address);
  if address is null or address !~ '^[^@\s]+@[^@\s]+\.[^@\s]+$' then
    perform refuse_sentence('Email không hợp lệ', 'Invalid email');
  end if;
  perform pg_advisory_xact_lock(7103, hashtext(address));
  if address = own_address then
    perform lock_profiles(variadic array(select id from profiles where group_email = address or id = me));
    perform lose_group_address(id) from profiles where group_email = address and id <> me;
  elsif exists (select from profiles where id <> me and (group_email = address or lower(email) = address)) then
    perform refuse_sentence('Email này thuộc về một tài khoản khác rồi.', 'This e-mail already belongs to another account.');
  end if;
  update profiles set group_join_claimed_at = app_time(), group_email = address,
    group_join_check = app_time() + case when is_group_list_known() then interval '0' else interval '20 seconds' end
  where id = me;
  return '{"status": "pending"}';
end
$$;
grant execute on function claim_group_joined(text) to authenticated;

create or replace function confirm_group_member(p_user uuid) returns text
language plpgsql security definer set search_path = public as $$
begin
  update profiles set group_joined_verified_at = app_time() where id = p_user and group_joined_verified_at is null;
  if not found then return 'already'; end if;
  perform notify_user(p_user, 'group_verified', 'Đã xác nhận bạn là thành viên Google Group',
    'You are confirmed as a member of the Google Group', 'Giờ bạn tải được app của mọi người trên Play Store.',
    'You can now install everyone’s apps from the Play Store.', '{"route": "/onboarding"}');
  return award_onboarding(p_user, 'group');
end
$$;

create index if not exists profiles_group_claims on profiles (group_join_claimed_at)
  where group_join_claimed_at is not null and group_joined_verified_at is null;

-- The address that he named, or the one that he signs in with, unless somebody else named that.
create or replace function has_group_address(p_member profiles, p_email text) returns boolean
language sql stable as $$
  select coalesce(p_email = p_member.group_email, false) or p_email = lower(p_member.email)
    and not exists (select from profiles other where other.group_email = p_email)
$$;

-- Without a list to compare it with, a declaration is believed.
create or replace function settle_group_joins() returns void
language plpgsql security definer set search_path = public as $$
declare
  is_believed boolean := not is_group_list_known();
  member profiles;
begin
  for member in
    select * from profiles where group_join_check <= app_time() order by group_join_check limit 200 for no key update skip locked
  loop
    update profiles set group_join_check = null where id = member.id;
    if is_believed or exists (
      select from google_group_members where email in (member.group_email, lower(member.email)) and has_group_address(member, email)
    ) then perform confirm_group_member(member.id); end if;
  end loop;
end
$$;
