-- Daily testing: its tables. Clients never touch them; they call the procedures of the files 31 to 39.

create table if not exists reports (
  id uuid primary key default gen_random_uuid(),
  app_id uuid not null references apps (id) on delete cascade,
  tester_id uuid not null references profiles (id) on delete cascade,
  day date not null,                             -- the quota day it counts for
  streak_day int not null default 1,
  status text not null default 'pending'
    check (status in ('pending', 'suspect', 'accepted', 'rejected', 'invalid', 'self', 'guest')),
  comment text,
  points_awarded int not null default 0,         -- feedback points included
  points_taken int not null default 0,           -- what a rejection took back; given again when it is overturned
  feedback_points int not null default 0,
  owner_bonus int not null default 0,            -- earned by the owner for reviewing on the same day
  app_bonus int not null default 0,              -- paid by the owner to the tester
  over_full boolean not null default false,
  quota_free boolean not null default false,     -- does not count toward the daily quota
  extra_images int not null default 0,
  max_similarity int not null default 0,
  typing_stats jsonb,                            -- as the form measured them
  typing_flag jsonb,
  tester_device text,
  reject_reason text,
  rejected_by text,                              -- owner, council or admin
  created_at timestamptz not null default app_time(),
  review_deadline timestamptz,
  reviewed_at timestamptz,
  council_case_id uuid,                          -- the council keeps these four up to date
  council_verdict text,
  council_open boolean not null default false,
  council_closes_at timestamptz,
  unique (app_id, tester_id, day)
);
create index if not exists reports_app on reports (app_id, created_at desc);
create index if not exists reports_tester on reports (tester_id, day desc);
create index if not exists reports_app_day on reports (day, app_id) include (status, app_bonus);
create index if not exists reports_waiting on reports (review_deadline) where status in ('pending', 'suspect');
create index if not exists reports_app_waiting on reports (app_id) where status in ('pending', 'suspect');
create index if not exists reports_turned_down on reports (day) where status in ('rejected', 'invalid');
drop index if exists reports_day;

-- `shape` is the 256-bit fingerprint of the picture without the system bars, `colors` its 8 x 8 average colours.
create table if not exists report_images (
  id uuid primary key default gen_random_uuid(),
  report_id uuid not null references reports (id) on delete cascade,
  tester_id uuid not null,                       -- these three repeat the report's, for the comparison's index
  app_id uuid not null,
  day date not null,
  position int not null,
  public_id text not null,
  url text not null,
  width int,
  height int,
  taken_at timestamp,                            -- the phone's wall clock, without a zone
  shape bit(256) not null,
  colors bytea not null,
  similarity int not null default 0,
  similar_to uuid references report_images (id) on delete set null
);
create index if not exists report_images_report on report_images (report_id, position);
create index if not exists report_images_tester on report_images (tester_id, day);
create index if not exists report_images_similar on report_images (similar_to) where similar_to is not null;

-- Replies and gifts under feedback: a test report, an app review or a mission submission (`subject_id`).
create table if not exists feedback_replies (
  id uuid primary key default gen_random_uuid(),
  subject_id uuid not null,
  author_id uuid not null references profiles (id) on delete cascade,
  message text not null,
  created_at timestamptz not null default app_time()
);
create index if not exists feedback_replies_subject on feedback_replies (subject_id, created_at);
create index if not exists feedback_replies_author on feedback_replies (author_id);

create table if not exists feedback_gifts (
  id uuid primary key default gen_random_uuid(),
  subject_id uuid not null,
  giver_id uuid not null references profiles (id) on delete cascade,
  receiver_id uuid not null references profiles (id) on delete cascade,
  amount int not null check (amount between 1 and 10),
  note text,
  created_at timestamptz not null default app_time()
);
create index if not exists feedback_gifts_subject on feedback_gifts (subject_id, created_at);
create index if not exists feedback_gifts_pair on feedback_gifts (giver_id, receiver_id, created_at desc);
create index if not exists feedback_gifts_receiver on feedback_gifts (receiver_id);

do $$
declare name text;
begin
  foreach name in array array['reports', 'report_images', 'feedback_replies', 'feedback_gifts']
  loop
    execute format('alter table %I enable row level security', name);
    execute format('revoke all on table %I from anon, authenticated', name);
  end loop;
end $$;
