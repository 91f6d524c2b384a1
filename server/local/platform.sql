-- What a hosted project already has before its own rules are applied: the roles, the accounts and the stored files.
-- The local backend applies this file first. It can be applied again at any time, and to plain PostgreSQL 15.

do $$
declare
  name text;
begin
  foreach name in array array['anon', 'authenticated', 'service_role'] loop
    if not exists (select from pg_roles where rolname = name) then execute format('create role %I nologin', name); end if;
  end loop;
  alter role service_role bypassrls;
end
$$;

grant usage on schema public to anon, authenticated, service_role;
-- As generous as a hosted project, so that a rule that forgets to protect a table shows it here too.
alter default privileges in schema public grant all on tables to anon, authenticated, service_role;
alter default privileges in schema public grant all on functions to anon, authenticated, service_role;
alter default privileges in schema public grant all on sequences to anon, authenticated, service_role;

create schema if not exists extensions;
create extension if not exists pgcrypto with schema extensions;

-- ---------------------------------------------------------------------------------------------- accounts

create schema if not exists auth;
grant usage on schema auth to anon, authenticated, service_role;

create table if not exists auth.users (
  id uuid primary key default gen_random_uuid(),
  aud text default 'authenticated',
  role text default 'authenticated',
  email text unique check (email = lower(email)),
  encrypted_password text,
  email_confirmed_at timestamptz,
  last_sign_in_at timestamptz,
  raw_app_meta_data jsonb not null default '{}',
  raw_user_meta_data jsonb not null default '{}',
  is_anonymous boolean not null default false,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

create table if not exists auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  created_at timestamptz not null default now()
);
create index if not exists sessions_of_user on auth.sessions (user_id);

-- Tokens and codes are kept as hashes only: whoever reads the data folder can't sign in with them.
create table if not exists auth.refresh_tokens (
  hash text primary key,
  session_id uuid not null references auth.sessions on delete cascade,
  used_at timestamptz
);
create index if not exists refresh_tokens_of_session on auth.refresh_tokens (session_id);

-- Links in mails ('recovery', 'signup') and the codes that they lead to ('exchange').
create table if not exists auth.one_time_codes (
  hash text primary key,
  kind text not null,
  user_id uuid not null references auth.users on delete cascade,
  code_challenge text,
  expires_at timestamptz not null
);

create or replace function auth.jwt() returns jsonb language sql stable as $$
  select coalesce(nullif(current_setting('request.jwt.claims', true), ''), '{}')::jsonb
$$;
create or replace function auth.uid() returns uuid language sql stable as $$ select (auth.jwt() ->> 'sub')::uuid $$;
create or replace function auth.role() returns text language sql stable as $$ select auth.jwt() ->> 'role' $$;

-- An account of the demo data. All of them share one password, which the backend hashes at its next start.
create or replace function auth.create_demo_user(id uuid, email text, display_name text) returns void language sql as $$
  insert into auth.users (id, email, encrypted_password, email_confirmed_at, raw_app_meta_data, raw_user_meta_data)
  values (id, email, 'demo', now(), '{"provider": "email"}', jsonb_build_object('display_name', display_name))
$$;

-- ---------------------------------------------------------------------------------------------- stored files

create schema if not exists storage;
grant usage on schema storage to anon, authenticated, service_role;

create table if not exists storage.buckets (
  id text primary key,
  name text not null unique,
  public boolean not null default false,
  file_size_limit bigint,
  allowed_mime_types text[],
  created_at timestamptz not null default now()
);
create table if not exists storage.objects (
  id uuid primary key default gen_random_uuid(),
  bucket_id text not null references storage.buckets,
  name text not null,
  owner_id text,
  metadata jsonb,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (bucket_id, name)
);
alter table storage.buckets enable row level security;
alter table storage.objects enable row level security;
grant all on storage.buckets, storage.objects to anon, authenticated, service_role;

create or replace function storage.foldername(name text) returns text[] language sql immutable as $$
  select (string_to_array(name, '/'))[1:cardinality(string_to_array(name, '/')) - 1]
$$;

-- The file follows its row, whoever deletes it.
create or replace function storage.announce_removal() returns trigger language plpgsql as $$
begin
  perform pg_notify('storage_removed', old.id::text);
  return null;
end
$$;
create or replace trigger announce_removal after delete on storage.objects
  for each row execute function storage.announce_removal();

-- ---------------------------------------------------------------------------------------------- realtime

create schema if not exists realtime;

do $$
begin
  if not exists (select from pg_publication where pubname = 'supabase_realtime') then
    create publication supabase_realtime;
  end if;
end
$$;

-- Only the key and the member travel: the backend reads the row with the rights of each listener.
create or replace function realtime.announce_insert() returns trigger language plpgsql as $$
begin
  perform pg_notify('realtime_insert',
    json_build_object('schema', tg_table_schema, 'table', tg_table_name, 'relation', format('%I.%I', tg_table_schema, tg_table_name),
      'id', new.id, 'user_id', new.user_id)::text);
  return null;
end
$$;

-- Called after the rules, which put the tables that clients listen to into the publication; each has an id and a user_id.
create or replace function realtime.follow_publication() returns void language plpgsql as $$
declare
  published record;
begin
  for published in select schemaname, tablename from pg_publication_tables where pubname = 'supabase_realtime' loop
    execute format('create or replace trigger announce_insert after insert on %I.%I
      for each row execute function realtime.announce_insert()', published.schemaname, published.tablename);
  end loop;
end
$$;
