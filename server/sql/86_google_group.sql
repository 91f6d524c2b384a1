-- The community's Google Group, whose members an administrator pastes or a script outside brings in.

create table if not exists group_sync (
  id int primary key default 1 check (id = 1),
  secret_hash text,                              -- of the script's secret; see docs/GROUP-SYNC.md
  last_run timestamptz,
  last_result jsonb
);
insert into group_sync (id) values (1) on conflict do nothing;
alter table group_sync enable row level security;

-- Confirms whoever has named one of the addresses or signs in with one that nobody else named. Answers each address that
-- belongs to a member, with what came of the points.
create or replace function confirm_group_addresses(p_emails text[]) returns table (email text, award text)
language plpgsql security definer set search_path = public as $$
declare
  member record;
begin
  for member in
    select p.id, given.email as address, p.group_joined_verified_at is null as is_new
    from unnest(p_emails) as given (email) join profiles p on p.group_email = given.email
    where not p.is_anonymous
    union
    select p.id, given.email, p.group_joined_verified_at is null
    from unnest(p_emails) as given (email) join profiles p on lower(p.email) = given.email
    where not p.is_anonymous and not exists (select from profiles other where other.group_email = given.email and other.id <> p.id)
    order by 1
  loop
    email := member.address;
    award := 'already';
    if member.is_new then
      perform lock_profiles(member.id);
      -- Its owner may have taken the address from him meanwhile.
      continue when not exists (select from profiles p where id = member.id and has_group_address(p, member.address));
      update profiles set group_email = coalesce(group_email, member.address) where id = member.id;
      award := confirm_group_member(member.id);
    end if;
    return next;
  end loop;
end
$$;

create or replace function tidy_addresses(p_emails text[]) returns text[]
language sql immutable as $$
  select coalesce(array_agg(distinct address), '{}') from (select lower(btrim(email)) as address from unnest(p_emails) email) given
  where address ~ '^[^@\s]+@[^@\s]+\.[^@\s]+$' and length(address) <= 254
$$;

create or replace function admin_verify_group_members(p_emails text[]) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  addresses text[];
  matched text[];
  awarded int;
begin
  perform require_admin();
  if cardinality(p_emails) > 20000 then perform refuse_sentence('Nhiều email quá, chia ra từng phần nha.', 'Too many addresses: paste them in parts.'); end if;
  addresses := tidy_addresses(p_emails);
  insert into google_group_members select unnest(addresses) on conflict do nothing;
  select coalesce(array_agg(distinct email), '{}'), count(*) filter (where award = 'awarded') into matched, awarded from confirm_group_addresses(addresses);
  return jsonb_build_object('total', cardinality(addresses), 'matched', cardinality(matched), 'awarded', awarded,
    'unmatched', (select coalesce(jsonb_agg(address), '[]') from unnest(addresses) address where address <> all (matched)));
end
$$;

create index if not exists profiles_claims_in_order on profiles ((group_joined_verified_at is null), group_join_claimed_at, id)
  where group_join_claimed_at is not null;

-- Those that wait come first. In pages: `p_after` is the last claim of the one before, and `p_waiting` whether it waited then.
drop function if exists admin_group_claims();
create or replace function admin_group_claims(p_after text default null, p_waiting boolean default true) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  last profiles;
begin
  perform require_admin();
  select * into last from profiles where id = id_within(p_after);
  return (
    select coalesce(jsonb_agg(jsonb_build_object('id', id, 'display_name', display_name, 'email', email, 'group_email', group_email,
      'verified_at', group_joined_verified_at) order by group_joined_verified_at is null desc, group_join_claimed_at desc, id desc), '[]')
    from (
      select * from profiles
      where group_join_claimed_at is not null and (group_joined_verified_at is null, group_join_claimed_at, id)
        < (p_waiting, coalesce(last.group_join_claimed_at, 'infinity'), last.id)
      order by group_joined_verified_at is null desc, group_join_claimed_at desc, id desc limit 100) claims);
end
$$;

create or replace function admin_group_claim_counts() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (select jsonb_build_object('waiting', count(*) filter (where group_joined_verified_at is null), 'verified', count(group_joined_verified_at))
    from profiles where group_join_claimed_at is not null);
end
$$;

create or replace function admin_group_sync_status() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (select jsonb_build_object('configured', secret_hash is not null, 'last_run', last_run, 'last_result', last_result) from group_sync);
end
$$;

-- The script's call. The whole list takes the place of the old one; none (a run that read nothing) keeps it. Who was
-- confirmed stays so. Answers also how many still wait, so that the script need not read the group for nobody.
create or replace function sync_group_members(p_secret text, p_emails text[], p_result jsonb default '{}') returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  counts jsonb := '{"matched": 0, "awarded": 0}';
  addresses text[];
begin
  if not exists (select from group_sync where secret_hash = encode(sha256(convert_to(coalesce(p_secret, ''), 'utf8')), 'hex')) then
    perform refuse('forbidden');
  end if;
  if p_emails is not null then
    addresses := tidy_addresses(p_emails);
    delete from google_group_members where email <> all (addresses);
    insert into google_group_members select unnest(addresses) on conflict do nothing;
    select jsonb_build_object('matched', count(distinct email), 'awarded', count(*) filter (where award = 'awarded')) into counts
    from confirm_group_addresses(addresses);
  end if;
  counts := counts || jsonb_build_object('pending', (
    select count(*) from profiles where group_join_claimed_at is not null and group_joined_verified_at is null));
  update group_sync set last_run = app_time(), last_result = coalesce(p_result, '{}') || counts where id = 1;
  return counts;
end
$$;

grant execute on function admin_verify_group_members(text[]), admin_group_claims(text, boolean), admin_group_claim_counts(),
  admin_group_sync_status() to authenticated;
grant execute on function sync_group_members(text, text[], jsonb) to anon, authenticated;
