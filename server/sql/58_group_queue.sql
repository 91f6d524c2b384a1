-- Waiting for a group: the queues of the two kinds that everybody joins, and what a member changes until the start.

-- What a member needs for the next deposit. Whoever broke a group that was dissolved needs more, until the next standard
-- group with him has started.
create or replace function deposit_terms(p_user uuid, out penalty_kind text, out gold_need int, out gold_deposit int)
language sql stable security definer set search_path = public as $$
  select kind, case when kind is null then 1 else 2 end, case when kind = 'new' then 2 else 1 end
  from (
    select case when bool_or(g.kind = 'std') then 'new' when count(*) > 0 then 'old' end as kind
    from group_members m join test_groups g on g.id = m.group_id
    where m.user_id = p_user and m.penalized and m.left_at is null and g.status = 'dissolved'
      and not exists (
        select from group_members later join test_groups l on l.id = later.group_id
        where later.user_id = p_user and later.left_at is null and l.kind = 'std' and l.started_at > g.ended_at)
  ) broken
$$;

-- The place among those who wait.
create or replace function queue_position(p_group uuid, p_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select count(*)::int from group_members m
  where m.group_id = p_group and m.left_at is null and (m.joined_at, m.user_id) <= (
    select joined_at, user_id from group_members where group_id = p_group and user_id = p_user)
$$;

-- The seat that a member has just taken, as every way to join answers it.
create or replace function seat_answer(p_user uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('ok', true, 'queued', g.status = 'forming', 'size', g.size, 'count', group_count(g.id),
    'position', queue_position(g.id, p_user), 'group_id', case when g.status <> 'forming' then g.id end,
    'forming_id', case when g.status = 'forming' then g.id end)
  from group_of(p_user) g
$$;

-- Whether this join comes again after its answer got lost. Refuses another one. The member's accounts must be locked.
create or replace function has_just_joined(p_user uuid, p_app uuid, p_kind text, p_group uuid default null) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  if exists (
    select from group_members m join test_groups g on g.id = m.group_id
    where m.user_id = p_user and m.holds_seat and m.app_id = p_app and is_just_done(m.joined_at)
      and g.kind = p_kind and g.id = coalesce(p_group, g.id)
  ) then return true; end if;
  if has_group_seat(p_user) then perform refuse('group_already_in'); end if;
  return false;
end
$$;

create or replace function require_group_app(p_app uuid, p_user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if not exists (select from apps a where id = p_app and owner_id = p_user and may_join_group(a)) then
    perform refuse('group_app_not_ok');
  end if;
end
$$;

-- Whoever comes last may start the group.
create or replace function take_seat(p_group uuid, p_user uuid, p_app uuid, p_deposit int default 0) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform require_group_app(p_app, p_user);
  insert into group_members (group_id, user_id, app_id, deposit) values (p_group, p_user, p_app, p_deposit)
  on conflict (group_id, user_id) do update set (app_id, deposit, holds_seat, joined_at, may_lead, gold_result, left_at) =
    (excluded.app_id, excluded.deposit, true, excluded.joined_at, true, null, null);
  if p_deposit > 0 then
    update profiles set gold_held = gold_held + p_deposit where id = p_user;
    perform book_gold(p_user, -p_deposit, 'group_deposit');
  end if;
  perform advance_group(p_group);
  return seat_answer(p_user);
end
$$;

-- The only group of its kind that is still filling. Its size follows the settings until it starts.
create or replace function lock_queue(p_kind text, p_user uuid, p_app uuid) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  queue uuid;
begin
  loop
    update test_groups set size = s.group_size from app_settings s
    where kind = p_kind and status = 'forming' returning test_groups.id into queue;
    exit when found;
    insert into test_groups (kind, size) select p_kind, group_size from app_settings on conflict do nothing;
  end loop;
  perform lock_group(queue, p_user, p_app);
  return queue;
end
$$;

create or replace function join_queue(p_kind text, p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  queue uuid;
  deposit record;
begin
  perform require_device_ok(me);
  perform begin_seat_change(me);
  queue := lock_queue(p_kind, me, p_app);
  if has_just_joined(me, p_app, p_kind) then return seat_answer(me); end if;
  if not exists (select from profiles where id = me and group_joined_verified_at is not null) then
    perform refuse_sentence('Bạn chưa được xác nhận vào Google Group.', 'You are not confirmed in the Google Group yet.');
  end if;
  if p_kind <> 'std' then return take_seat(queue, me, p_app); end if;
  select * into deposit from deposit_terms(me);
  if (select gold_bars from profiles where id = me) < deposit.gold_need then perform refuse('group_no_gold'); end if;
  return take_seat(queue, me, p_app, deposit.gold_deposit);
end
$$;

create or replace function join_group_queue(p_app uuid) returns jsonb
language sql security definer set search_path = public as $$ select join_queue('std', p_app) $$;

create or replace function group_join(p_kind text, p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  if p_kind is distinct from 'mam_non' or not (select mam_non_enabled from app_settings) then perform refuse('group_kind_off'); end if;
  return join_queue(p_kind, p_app);
end
$$;

-- ---------------------------------------------------------------------------------------------- until the start

-- The group in which the caller waits, locked.
create or replace function require_waiting() returns test_groups
language plpgsql security definer set search_path = public as $$
declare
  g test_groups := lock_seat(require_member());
begin
  if g.id is null then perform refuse('group_not_in'); end if;
  if g.status <> 'forming' then perform refuse('group_started'); end if;
  return g;
end
$$;

create or replace function group_leave() returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  g test_groups;
begin
  if not exists (select from group_members where user_id = me and holds_seat)
    and exists (select from group_members where user_id = me and is_just_done(left_at) and kicked_at is null) then return; end if;
  g := require_waiting();
  perform give_up_seat(g.id, me);
  perform advance_group(g.id);
end
$$;

create or replace function group_change_app(p_app uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  g test_groups := require_waiting();
begin
  perform require_group_app(p_app, caller());
  update group_members set app_id = p_app where group_id = g.id and user_id = caller();
end
$$;

-- To start with those who wait. A choice made while there are too few counts later.
create or replace function set_queue_start_vote(p_start_now boolean) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  g test_groups := lock_seat(me);
begin
  if g.id is null then perform refuse('group_not_in'); end if;
  if g.kind = 'custom' then perform refuse('group_custom_vote'); end if;
  if g.status = 'forming' then
    update group_members set start_now = p_start_now where group_id = g.id and user_id = me;
    g := advance_group(g.id);
  elsif not is_just_done(g.started_at) then
    perform refuse('group_started');
  end if;
  return jsonb_build_object('group_id', case when g.status <> 'forming' then g.id end, 'queue_count', group_count(g.id),
    'start_now_votes', (select count(*) from group_members where group_id = g.id and left_at is null and start_now),
    'my_start_vote', (select start_now from group_members where group_id = g.id and user_id = me));
end
$$;

grant execute on function join_group_queue(uuid), group_join(text, uuid), group_leave(), group_change_app(uuid),
  set_queue_start_vote(boolean) to authenticated;
