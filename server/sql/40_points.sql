-- Points, gold bars, gems, and the small rewards around them.

-- ---------------------------------------------------------------------------------------------- the ledgers

create or replace function my_ledger(p_limit int default 50, p_before bigint default null) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(to_jsonb(page) order by id desc), '[]')
  from (
    select id, delta, reason, note, ref_table, ref_id, created_at
    from point_ledger
    where user_id = caller() and (p_before is null or id < p_before)
    order by id desc
    limit least(greatest(p_limit, 1), 200)
  ) page
$$;
grant execute on function my_ledger(int, bigint) to authenticated;

create table if not exists gold_ledger (
  id bigint generated always as identity primary key,
  user_id uuid not null references profiles on delete cascade,
  delta int not null,
  reason text not null,
  note text,
  created_at timestamptz not null default app_time()
);
create index if not exists gold_ledger_of_user on gold_ledger (user_id, id desc);
alter table gold_ledger enable row level security;

-- The only way to change a member's gold bars. Whoever takes bars first refuses with the code of its own action when
-- there are too few; this one only keeps the balance from going below zero.
create or replace function book_gold(p_user uuid, p_delta int, p_reason text, p_note text default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  update profiles set gold_bars = gold_bars + p_delta where id = p_user;
  insert into gold_ledger (user_id, delta, reason, note) values (p_user, p_delta, p_reason, p_note);
end
$$;

create or replace function my_gold_ledger(p_limit int default 50) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('gold_bars', gold_bars, 'gold_held', gold_held, 'entries', (
    select coalesce(jsonb_agg(to_jsonb(page) order by id desc), '[]')
    from (
      select id, delta, reason, note, created_at
      from gold_ledger
      where user_id = caller()
      order by id desc
      limit least(greatest(p_limit, 1), 200)
    ) page))
  from profiles where id = caller()
$$;
grant execute on function my_gold_ledger(int) to authenticated;

-- ---------------------------------------------------------------------------------------------- tries

-- Some calls pay each time they are made: nothing in them tells a second wish from a first one whose answer got lost. So the
-- application names each try, and the same try is answered as before. Whoever asks here has locked the member.
create table if not exists paid_tries (
  user_id uuid not null references profiles on delete cascade,
  id uuid not null,
  answer jsonb not null,
  created_at timestamptz not null default app_time(),
  primary key (user_id, id)
);
alter table paid_tries enable row level security;

create or replace function answer_of_try(p_user uuid, p_try uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select answer from paid_tries where user_id = p_user and id = p_try
$$;

-- Gives the answer back. A member's latest tries are enough: a lost one is soon made again.
create or replace function answer_try(p_user uuid, p_try uuid, p_answer jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  if p_try is null then return p_answer; end if;
  insert into paid_tries (user_id, id, answer) values (p_user, p_try, p_answer);
  delete from paid_tries where user_id = p_user and id in (
    select id from paid_tries where user_id = p_user order by created_at desc offset 20);
  return p_answer;
end
$$;

-- ---------------------------------------------------------------------------------------------- gems

-- A member's test reports for other people's apps; what was refused or voided doesn't count. Gems, slots and
-- missions build on it.
create or replace function counted_reports(p_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select count(*)::int from reports where tester_id = p_user and is_valid_report(status)
$$;

create or replace function gem_balance(p_user uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('reports', n, 'per_gem', per, 'spent', p.gems_spent,
    'missing', case when per > 0 then greatest(per - n % per, (p.gems_spent + 1) * per - n) else 0 end)
  from profiles p, counted_reports(p_user) n, lateral (select perk_reports_per_slot as per from app_settings) s
  where p.id = p_user
$$;

-- What costs gems costs none while they are switched off.
create or replace function gem_price(p_count int) returns int
language sql stable security definer set search_path = public as $$
  select case when perk_reports_per_slot > 0 then p_count else 0 end from app_settings
$$;

-- The gems that a member can spend.
create or replace function gem_count(p_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select greatest(coalesce((gems ->> 'reports')::int / nullif((gems ->> 'per_gem')::int, 0), 0) - (gems ->> 'spent')::int, 0)
  from gem_balance(p_user) gems
$$;

-- Takes gems, or refuses. Answers how many were taken, for whoever may have to give them back.
create or replace function spend_gems(p_user uuid, p_count int, p_refusal text default 'no_gem') returns int
language plpgsql security definer set search_path = public as $$
declare
  gems jsonb;
  per_gem int := (select perk_reports_per_slot from app_settings);
  missing int;
begin
  if gem_price(p_count) <= 0 then return 0; end if;
  perform lock_profiles(p_user);
  gems := gem_balance(p_user);
  missing := ((gems ->> 'spent')::int + p_count) * per_gem - (gems ->> 'reports')::int;
  if missing > 0 then
    perform refuse(p_refusal, concat_ws('|', gems ->> 'reports', per_gem, gems ->> 'spent', missing));
  end if;
  update profiles set gems_spent = gems_spent + p_count where id = p_user;
  return p_count;
end
$$;

create or replace function return_gems(p_user uuid, p_count int) returns void
language sql security definer set search_path = public as $$
  update profiles set gems_spent = greatest(gems_spent - p_count, 0) where id = p_user and p_count > 0
$$;

-- ---------------------------------------------------------------------------------------------- winning back fines

-- One gold bar wins back a share of the missed-quota points that are still lost.
create or replace function quota_restore_status(p_user uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('lost', lost, 'restored', restored, 'remaining', lost - restored,
    'next', ((lost - restored) * quota_restore_percent + 99) / 100, 'percent', quota_restore_percent,
    'gold_bars', (select gold_bars from profiles where id = p_user))
  from app_settings, (
    select coalesce(-sum(delta) filter (where reason = 'quota_penalty'), 0)::int as lost,
      coalesce(sum(delta) filter (where reason = 'quota_restore'), 0)::int as restored
    from point_ledger where user_id = p_user and reason in ('quota_penalty', 'quota_restore')
  ) fines
$$;

drop function if exists quota_restore_gold();
create or replace function quota_restore_gold(p_try uuid default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  earlier jsonb;
  gained int;
begin
  select * into me from profiles where id = require_member() for no key update;
  earlier := answer_of_try(me.id, p_try);
  if earlier is not null then return earlier; end if;
  gained := (quota_restore_status(me.id) ->> 'next')::int;
  if gained <= 0 then perform refuse('quota_restore_nothing'); end if;
  if me.gold_bars < 1 then perform refuse('quota_restore_no_gold'); end if;
  perform book_gold(me.id, -1, 'quota_restore');
  perform book_points(me.id, gained, 'quota_restore');
  return answer_try(me.id, p_try, quota_restore_status(me.id) || jsonb_build_object('gained', gained));
end
$$;
grant execute on function quota_restore_gold(uuid) to authenticated;

-- ---------------------------------------------------------------------------------------------- gift chests

create table if not exists gift_chests (
  id bigint generated always as identity primary key,
  user_id uuid not null references profiles on delete cascade,
  points int not null check (points >= 0),
  created_at timestamptz not null default app_time(),
  opened_at timestamptz
);
create index if not exists gift_chests_of_user on gift_chests (user_id);
alter table gift_chests enable row level security;

create or replace function give_gift_chest(p_user uuid, p_points int, p_note_vi text, p_note_en text) returns bigint
language plpgsql security definer set search_path = public as $$
declare
  chest bigint;
begin
  insert into gift_chests (user_id, points) values (p_user, p_points) returning id into chest;
  perform notify_user(p_user, 'gift_chest', 'Bạn có một rương quà 🎁', 'You have a gift chest 🎁', p_note_vi, p_note_en,
    jsonb_build_object('chest_id', chest));
  return chest;
end
$$;

create or replace function open_gift_chest(p_id bigint) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  chest gift_chests;
begin
  perform lock_profiles(me);
  select * into chest from gift_chests where id = p_id and user_id = me for no key update;
  if not found then return '{"status": "locked", "points": 0}'; end if;
  if chest.opened_at is null then
    update gift_chests set opened_at = app_time() where id = p_id;
    perform book_points(me, chest.points, 'gift_chest');
  end if;
  return jsonb_build_object('status', case when chest.opened_at is null then 'ok' else 'opened' end, 'points', chest.points,
    'just_opened', is_just_done(chest.opened_at));
end
$$;
grant execute on function open_gift_chest(bigint) to authenticated;

-- ---------------------------------------------------------------------------------------------- live rows

-- On a hosted project the two tables that clients listen to must be part of its publication.
do $$
declare
  name text;
begin
  if exists (select from pg_publication where pubname = 'supabase_realtime') then
    foreach name in array array['notifications', 'point_ledger'] loop
      if not exists (select from pg_publication_tables where pubname = 'supabase_realtime' and tablename = name) then
        execute format('alter publication supabase_realtime add table %I', name);
      end if;
    end loop;
  end if;
end
$$;
