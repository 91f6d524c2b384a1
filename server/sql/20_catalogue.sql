-- The app catalogue: its tables. Clients never touch them; they call the procedures of the files 21 to 29.

create table if not exists apps (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null references profiles (id) on delete cascade,
  package_name text not null,
  name text not null default '',
  description text,
  play_name text,
  play_url text,
  optin_url text,
  icon_url text,
  icon_source text,                              -- screenshot, user or device
  test_username text,
  test_password text,
  status text not null default 'draft' check (status in ('active', 'draft', 'pending', 'hidden', 'completed')),
  mode text not null default 'pool' check (mode in ('pool', 'group')),
  group_id uuid,                                 -- the testing group sets both while it runs
  group_seq int,
  opened_at timestamptz,                         -- last opening; its order decides which apps pause first
  fees_day date,                                 -- the last quota day whose fees were looked after
  idle_check timestamptz,                        -- when the owner's last test is looked at next
  paused_at timestamptz,
  paused_reason text,                            -- inactive, fee, production, group, strike; null when the owner paused it
  pause_count int not null default 0,
  hidden_at timestamptz,
  reopened_at timestamptz,                       -- last reopening of a hidden app with its link unchanged
  production_at timestamptz,
  production_source text,                        -- owner, admin or bot
  production_locked boolean not null default false, -- an administrator unmarked it: the bot leaves it alone
  bonus_active boolean not null default false,
  bonus_points int,
  bonus_max_users int,
  bonus_stopped_reason text,                     -- insufficient or app_paused
  created_at timestamptz not null default app_time()
);
create unique index if not exists apps_package on apps (lower(package_name));
create index if not exists apps_owner on apps (owner_id);
create index if not exists apps_group on apps (group_id) where group_id is not null;
alter table apps drop column if exists group_test_from, drop column if exists hidden_by_admin;
alter table apps add column if not exists idle_check timestamptz;
alter table apps add column if not exists first_opened_at timestamptz;
alter table apps add column if not exists told_of_reopening int not null default 0; -- members, the last time
-- For apps that were open before this was kept; those that paused are dated by their registration.
update apps set first_opened_at = case when pause_count = 0 then opened_at else created_at end
where first_opened_at is null and opened_at is not null;
create index if not exists apps_fees_due on apps (coalesce(fees_day, '-infinity'))
  where status = 'active' and mode = 'pool';
create index if not exists apps_idle_due on apps (coalesce(idle_check, '-infinity'))
  where status = 'active' and mode = 'pool';
-- The last quota day on which enough people tested it. Some of their reports may have been rejected since; an account that
-- left with its report changes nothing.
alter table apps add column if not exists full_day date;
create index if not exists apps_not_full on apps (coalesce(full_day, '-infinity')) where status = 'active' and mode = 'pool';

-- The quota days on which an app took no testers: they break nobody's run of days on it.
create table if not exists app_pauses (
  app_id uuid not null references apps (id) on delete cascade,
  from_day date not null,
  to_day date,
  primary key (app_id, from_day)
);

-- Whoever changes an app's status, the same follows: pauses are counted and remembered, and the bonus stops. An app that
-- has completed its test isn't paused.
create or replace function follow_app_status() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  if new.status = 'active' then
    new.opened_at := app_time();
    new.first_opened_at := coalesce(old.first_opened_at, new.opened_at);
    new.fees_day := day_at(app_time());
    new.paused_at := null;
    new.paused_reason := null;
    new.hidden_at := null;
    update app_pauses set to_day = day_at(app_time()) where app_id = new.id and to_day is null;
  elsif old.status = 'active' and new.status <> 'completed' then
    new.paused_at := app_time();
    new.pause_count := old.pause_count + 1;
    insert into app_pauses (app_id, from_day) values (new.id, day_at(app_time()))
    on conflict (app_id, from_day) do update set to_day = null;
    if new.bonus_active then
      new.bonus_active := false;
      new.bonus_stopped_reason := 'app_paused';
    end if;
  end if;
  return new;
end
$$;
drop trigger if exists follow_app_status on apps;
create trigger follow_app_status before update of status on apps
  for each row when (old.status <> new.status) execute function follow_app_status();

-- Screenshots by which an owner proves the closed test (kind group) or its completion (kind completion).
create table if not exists app_proofs (
  id uuid primary key default gen_random_uuid(),
  app_id uuid not null references apps (id) on delete cascade,
  kind text not null check (kind in ('group', 'completion')),
  image_url text not null,
  public_id text not null,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  manual_review boolean not null default false,
  ocr_ok boolean not null default false,
  review_note text,
  reviewer_id uuid references profiles (id) on delete set null, -- null: decided automatically
  case_id uuid,                                  -- the council's case about a completion proof
  points_paid int not null default 0,
  council_approved_at timestamptz,
  admin_checked_at timestamptz,
  created_at timestamptz not null default app_time(),
  reviewed_at timestamptz
);
create index if not exists app_proofs_app on app_proofs (app_id, kind, created_at desc);

-- "Installed" as the testers say it. A withdrawn mark stays, so that the last successful download is known.
create table if not exists app_installs (
  app_id uuid not null references apps (id) on delete cascade,
  tester_id uuid not null references profiles (id) on delete cascade,
  installed_at timestamptz not null default app_time(),
  removed_at timestamptz,
  primary key (app_id, tester_id)
);
create index if not exists app_installs_of_tester on app_installs (tester_id);
drop index if exists app_installs_tester;
create index if not exists app_installs_kept on app_installs (app_id, tester_id) where removed_at is null;

create table if not exists app_blocks (
  app_id uuid not null references apps (id) on delete cascade,
  reporter_id uuid not null references profiles (id) on delete cascade,
  reason text,
  created_at timestamptz not null default app_time(),
  primary key (app_id, reporter_id)
);
create index if not exists app_blocks_reporter on app_blocks (reporter_id);

create table if not exists app_releases (
  id uuid primary key default gen_random_uuid(),
  app_id uuid not null references apps (id) on delete cascade,
  version_name text not null,
  note text,
  points int not null,
  released_at timestamptz not null default app_time(),
  expires_at timestamptz not null
);
create index if not exists app_releases_app on app_releases (app_id, released_at desc);
alter table app_releases add column if not exists told int not null default 0; -- testers who heard of it

create table if not exists release_confirms (
  release_id uuid not null references app_releases (id) on delete cascade,
  tester_id uuid not null references profiles (id) on delete cascade,
  report_id uuid,
  points int not null,
  created_at timestamptz not null default app_time(),
  primary key (release_id, tester_id)
);
create index if not exists release_confirms_report on release_confirms (report_id);
create index if not exists release_confirms_tester on release_confirms (tester_id);

create table if not exists app_reviews (
  id uuid primary key default gen_random_uuid(),
  app_id uuid not null references apps (id) on delete cascade,
  reviewer_id uuid not null references profiles (id) on delete cascade,
  stars int not null check (stars between 1 and 5),
  text text,
  rewarded boolean not null default false,
  created_at timestamptz not null default app_time(),
  unique (app_id, reviewer_id)
);
create index if not exists app_reviews_reviewer on app_reviews (reviewer_id);

create table if not exists app_favorites (
  user_id uuid not null references profiles (id) on delete cascade,
  app_id uuid not null references apps (id) on delete cascade,
  created_at timestamptz not null default app_time(),
  primary key (user_id, app_id)
);
create index if not exists app_favorites_app on app_favorites (app_id);

-- What an owner has paid for a quota day, so that a second opening charges only the difference.
create table if not exists app_day_fees (
  owner_id uuid not null references profiles (id) on delete cascade,
  day date not null,
  kind text not null check (kind in ('multi_app', 'production', 'bonus')),
  app_id uuid not null,                          -- the app keeps its payment when it is deleted
  points int not null,
  primary key (owner_id, day, kind, app_id)
);

do $$
declare name text;
begin
  foreach name in array array['apps', 'app_pauses', 'app_proofs', 'app_installs', 'app_blocks', 'app_releases',
    'release_confirms', 'app_reviews', 'app_favorites', 'app_day_fees']
  loop
    execute format('alter table %I enable row level security', name);
    execute format('revoke all on table %I from anon, authenticated', name);
  end loop;
end $$;
