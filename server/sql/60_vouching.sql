-- Vouching: a member asks others to clear one of his strikes. They put in points and gold bars, and the best judges move
-- the price. What was put in comes back when the strike ends in another way.

create table if not exists vouch_requests (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  strike_id uuid not null,
  status text not null default 'open' check (status in ('open', 'done', 'closed')),
  close_reason text,                             -- expired, appeal or account
  points_at_open int not null,
  start_need int not null,
  need int not null,
  app_name text,
  expires_at timestamptz not null,               -- the strike's own end
  opened_at timestamptz not null default app_time(),
  closed_at timestamptz
);
create unique index if not exists vouch_requests_open on vouch_requests (user_id) where status = 'open';
create index if not exists vouch_requests_due on vouch_requests (expires_at) where status = 'open';
create index if not exists vouch_requests_user on vouch_requests (user_id, opened_at desc);
create index if not exists vouch_requests_strike on vouch_requests (strike_id);

create table if not exists vouch_moves (
  id bigint generated always as identity primary key,
  request_id uuid not null references vouch_requests on delete cascade,
  actor_id uuid references profiles on delete set null,
  kind text not null check (kind in ('contribute', 'gold', 'judge_up', 'judge_down')),
  points int not null default 0,
  need_before int not null,
  need_after int not null,
  rank int,
  refunded_at timestamptz,
  created_at timestamptz not null default app_time()
);
-- The actor has read the request since: the same once more is meant to be a second one, unless it is the same try.
alter table vouch_moves add column if not exists is_seen boolean not null default false;
create index if not exists vouch_moves_request on vouch_moves (request_id, id);
create index if not exists vouch_moves_actor on vouch_moves (actor_id);
create unique index if not exists vouch_moves_one_hammer on vouch_moves (request_id, actor_id) where kind like 'judge%';

do $$
declare name text;
begin
  foreach name in array array['vouch_requests', 'vouch_moves'] loop
    execute format('alter table %I enable row level security', name);
    execute format('revoke all on table %I from anon, authenticated', name);
  end loop;
end $$;

create or replace function vouch_rules() returns jsonb language sql immutable as $$
  select '{"min_move": 10, "gold_percent": 50, "judge_percent": 20, "judge_top": 3, "percent": 5, "min_need": 100,
    "guarantor_ratio": 5}'::jsonb
$$;

create or replace function min_guarantor_points(v vouch_requests) returns int language sql immutable as $$
  select v.start_need * (vouch_rules() ->> 'guarantor_ratio')::int
$$;

-- ---------------------------------------------------------------------------------------------- as members read it

create or replace function vouch_record(v vouch_requests, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'id', v.id, 'user_id', v.user_id, 'display_name', p.display_name, 'avatar_url', p.avatar_url, 'status', v.status,
    'close_reason', v.close_reason, 'need', v.need, 'start_need', v.start_need, 'points_at_open', v.points_at_open,
    'min_guarantor_points', min_guarantor_points(v), 'points_paid', moves.points, 'gold_paid', moves.gold,
    'moves_count', moves.count, 'app_name', v.app_name, 'strike_expires_at', v.expires_at, 'opened_at', v.opened_at,
    'closed_at', v.closed_at, 'strikes', (select count(*) from active_strikes(v.user_id)), 'strike_limit', s.council_strikes,
    'locked_until', case when is_strike_locked(p.id) then p.strike_locked_until end, 'is_mine', v.user_id = p_viewer))
  from app_settings s, profiles p, lateral (
    select count(*), coalesce(sum(points), 0) as points, count(*) filter (where kind = 'gold') as gold
    from vouch_moves where request_id = v.id) moves
  where p.id = v.user_id
$$;

-- Why a member may not put anything in, or use a hammer: a code and its sentence.
create or replace function vouch_blocks(v vouch_requests, p_viewer uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  me profiles;
  top int := (vouch_rules() ->> 'judge_top')::int;
  my_rank int := judge_rank(p_viewer);
  shared text;                                   -- what keeps from both
  give text;
begin
  select * into me from profiles where id = p_viewer;
  shared := case
    when me.id is null or me.is_anonymous then 'guest'
    when v.status <> 'open' or v.expires_at <= app_time() then 'closed'
    when v.user_id = me.id then 'own'
    when v.user_id = any (people_of_phone(me.id)) then 'same_device'
    when is_locked(me.id) or device_block_reason(me.id) is not null then 'blocked' end;
  give := coalesce(shared, case when me.points < min_guarantor_points(v) then 'points' end);
  return jsonb_strip_nulls(jsonb_build_object(
    'contribute_block', give, 'contribute_block_text', vouch_block_text(give, min_guarantor_points(v)),
    'gold_block', coalesce(give, case when me.gold_bars < 1 then 'no_gold'
      when ceil(v.need * (vouch_rules() ->> 'gold_percent')::numeric / 100) >= v.need then 'useless' end)
  ) || (
    select jsonb_build_object('judge_block', judge, 'judge_block_text', vouch_block_text(judge, top))
    from (select coalesce(shared, case
      when exists (select from vouch_moves where request_id = v.id and actor_id = me.id and kind like 'judge%') then 'judged'
      when coalesce(my_rank > top, true) then 'not_top' end) as judge) block
  ) || jsonb_build_object('points', me.points, 'gold_bars', me.gold_bars, 'council_rank', my_rank));
end
$$;

create or replace function vouch_block_text(p_block text, p_number int) returns text
language sql stable as $$
  select case p_block
    when 'guest' then in_callers_language('Hãy đăng nhập để góp giúp nha.', 'Sign in to help.')
    when 'closed' then in_callers_language('Vụ này đã đóng rồi.', 'This request is closed.')
    when 'own' then in_callers_language('Đây là vụ của bạn, chỉ người khác giúp được.', 'This is your own request: only others can help.')
    when 'same_device' then in_callers_language('Bạn dùng cùng máy với người này nên không góp được.',
      'You share a phone with this member, so you can’t take part.')
    when 'blocked' then in_callers_language('Tài khoản hoặc máy này chỉ xem được thôi.', 'This account or phone can only look on.')
    when 'points' then in_callers_language(format('Bạn cần có ít nhất %s điểm mới góp được.', p_number),
      format('You need at least %s points to chip in.', p_number))
    when 'no_gold' then in_callers_language('Bạn chưa có thỏi vàng nào.', 'You have no gold bar.')
    when 'useless' then in_callers_language('Thỏi vàng không giảm thêm được nữa, hãy góp điểm nha.',
      'A gold bar would change nothing any more. Please chip in points.')
    when 'judged' then in_callers_language('Bạn đã dùng búa ở vụ này rồi.', 'You have already used a hammer on this request.')
    when 'not_top' then in_callers_language(format('Chỉ top %s Người phán xử mới dùng được búa.', p_number),
      format('Only the top %s Judges can use the hammers.', p_number))
  end
$$;

create or replace function bail_list() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  strikes int;
  mine vouch_requests;
begin
  perform settle_due();
  strikes := (select count(*) from active_strikes(me));
  select * into mine from vouch_requests where user_id = me order by opened_at desc limit 1;
  return jsonb_build_object(
    'cases', (
      select coalesce(jsonb_agg(vouch_record(v, me) order by v.opened_at), '[]')
      from (select * from vouch_requests where status = 'open' order by opened_at limit 200) v),
    'mine', case when mine.id is not null then vouch_record(mine, me) end,
    'my_strikes', strikes, 'can_open', strikes > 0 and coalesce(mine.status <> 'open', true) and not is_locked(me));
end
$$;

create or replace function bail_detail(p_case text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  v vouch_requests;
begin
  perform settle_due();
  select * into v from vouch_requests where id = id_within(p_case);
  if v.id is null then perform refuse_sentence('Không tìm thấy vụ bảo lãnh này.', 'This request no longer exists.'); end if;
  update vouch_moves set is_seen = true where id in (
    select id from vouch_moves where request_id = v.id and actor_id = me and not is_seen for no key update skip locked);
  return jsonb_build_object('case', vouch_record(v, me), 'me', vouch_blocks(v, me), 'rules', vouch_rules(), 'moves', (
    select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object('id', m.id, 'actor_id', coalesce(m.actor_id::text, ''),
      'display_name', p.display_name, 'avatar_url', p.avatar_url, 'kind', m.kind, 'points', m.points, 'need_before', m.need_before,
      'need_after', m.need_after, 'rank', m.rank, 'refunded_at', m.refunded_at, 'created_at', m.created_at)) order by m.id desc), '[]')
    from vouch_moves m left join profiles p on p.id = m.actor_id where m.request_id = v.id));
end
$$;

-- ---------------------------------------------------------------------------------------------- asking

create or replace function bail_open() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  strike strikes;
  v vouch_requests;
  balance int;
begin
  perform require_device_ok(me);
  perform lock_profiles(me);
  select * into v from vouch_requests where user_id = me and status = 'open';
  if is_just_done(v.opened_at) then return vouch_record(v, me); end if;
  select * into strike from active_strikes(me) order by expires_at desc, id limit 1;
  if v.id is not null then
    perform refuse_sentence('Bạn đang có một vụ bảo lãnh rồi.', 'You already have an open request.');
  elsif strike.id is null then
    perform refuse_sentence('Bạn không có cảnh báo nào cần gỡ.', 'You have no strike to clear.');
  end if;
  select points into balance from profiles where id = me;
  insert into vouch_requests (user_id, strike_id, points_at_open, start_need, need, app_name, expires_at)
  select me, strike.id, balance, need, need, strike.app_name, strike.expires_at
  from (select greatest(ceil(balance * (vouch_rules() ->> 'percent')::numeric / 100), (vouch_rules() ->> 'min_need')::int)::int as need) price
  returning * into v;
  perform notify_members('bail_open', format('%s cần bảo lãnh', display_name), format('%s needs a vouch', display_name),
    format('Còn thiếu %s điểm để gỡ 1 cảnh báo.', v.need), format('%s points to go to clear 1 strike.', v.need),
    jsonb_build_object('route', '/bail/' || v.id), people_of_phone(me), p_least_points => min_guarantor_points(v))
  from profiles where id = me;
  return vouch_record(v, me);
end
$$;

-- ---------------------------------------------------------------------------------------------- helping

-- Locks a request together with the one who asks and the one who acts.
create or replace function lock_vouch_request(p_case uuid, p_actor uuid) returns vouch_requests
language plpgsql security definer set search_path = public as $$
declare
  v vouch_requests;
begin
  select * into v from vouch_requests where id = p_case for no key update;
  if v.id is null then perform refuse_sentence('Không tìm thấy vụ bảo lãnh này.', 'This request no longer exists.'); end if;
  perform lock_profiles(v.user_id, p_actor);
  return v;
end
$$;

-- Stores a move and what it leaves to pay. With nothing left the strike is cleared.
create or replace function move_vouch_request(
  v vouch_requests, p_actor uuid, p_kind text, p_need int, p_points int default 0, p_rank int default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  actor text := (select display_name from profiles where id = p_actor);
  link jsonb := jsonb_build_object('route', '/bail/' || v.id);
begin
  insert into vouch_moves (request_id, actor_id, kind, points, need_before, need_after, rank)
  values (v.id, p_actor, p_kind, p_points, v.need, p_need, p_rank);
  update vouch_requests set need = p_need, status = case when p_need = 0 then 'done' else 'open' end,
    closed_at = case when p_need = 0 then app_time() end
  where id = v.id returning * into v;
  if p_need = 0 then
    update strikes set lifted_at = app_time() where id = v.strike_id;
    perform end_strike_lock(v.user_id);
    perform notify_user(v.user_id, 'bail_done', 'Đã gỡ 1 cảnh báo cho bạn', 'One of your strikes is cleared',
      format('%s đã góp phần cuối cùng.', actor), format('%s chipped in the last part.', actor), link);
    perform settle_due();
  else
    perform notify_user(v.user_id, 'bail_progress', format('%s vừa góp sức ở vụ bảo lãnh của bạn', actor),
      format('%s made a move on your vouch request', actor), format('Còn thiếu %s điểm.', p_need), format('%s points to go.', p_need), link);
  end if;
  return vouch_record(v, p_actor);
end
$$;

-- Whether the same move was made just now by a call whose answer got lost. Nobody has a second hammer.
drop function if exists is_repeated_move(vouch_requests, uuid, text, int, int), is_repeated_move(vouch_requests, uuid, text, int);
create or replace function is_repeated_move(v vouch_requests, p_actor uuid, p_kind text, p_points numeric default 0) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from vouch_moves
    where request_id = v.id and actor_id = p_actor and kind = p_kind and points = p_points
      and (not is_seen or kind like 'judge%')
      and is_just_done(created_at))
$$;

-- Half a point, too, is refused in words.
drop function if exists bail_contribute(uuid, int, int), bail_contribute(uuid, int), bail_contribute(uuid, numeric);
create or replace function bail_contribute(p_case uuid, p_points numeric, p_try uuid default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  v vouch_requests := lock_vouch_request(p_case, me);
  least_points int := least(v.need, (vouch_rules() ->> 'min_move')::int);
  blocks jsonb := vouch_blocks(v, me);
  paid int := case when p_points between least_points and v.need and p_points = trunc(p_points) then p_points end;
begin
  if answer_of_try(me, p_try) is not null or is_repeated_move(v, me, 'contribute', p_points) then return vouch_record(v, me); end if;
  if blocks ? 'contribute_block' then
    perform refuse_sentence(blocks ->> 'contribute_block_text');
  elsif paid is null then
    perform refuse_sentence(format('Nhập từ %s tới %s', least_points, v.need), format('Enter %s to %s', least_points, v.need));
  end if;
  perform book_points(me, -paid, 'bail_contribution', 'vouch_requests', v.id::text,
    (select display_name from profiles where id = v.user_id));
  perform answer_try(me, p_try, 'true');
  return move_vouch_request(v, me, 'contribute', v.need - paid, paid);
end
$$;

drop function if exists bail_gold(uuid, int), bail_gold(uuid);
create or replace function bail_gold(p_case uuid, p_try uuid default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  v vouch_requests := lock_vouch_request(p_case, me);
  blocks jsonb := vouch_blocks(v, me);
begin
  if answer_of_try(me, p_try) is not null or is_repeated_move(v, me, 'gold') then return vouch_record(v, me); end if;
  if blocks ? 'gold_block' then
    perform refuse_sentence(vouch_block_text(blocks ->> 'gold_block', min_guarantor_points(v)));
  end if;
  perform book_gold(me, -1, 'bail_contribution', (select display_name from profiles where id = v.user_id));
  perform answer_try(me, p_try, 'true');
  return move_vouch_request(v, me, 'gold', ceil(v.need * (vouch_rules() ->> 'gold_percent')::numeric / 100)::int);
end
$$;

create or replace function bail_judge(p_case uuid, p_up boolean) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  v vouch_requests := lock_vouch_request(p_case, me);
  blocks jsonb := vouch_blocks(v, me);
  percent int := (vouch_rules() ->> 'judge_percent')::int;
  kind text := case when p_up then 'judge_up' else 'judge_down' end;
begin
  if p_up is null then perform refuse('forbidden'); end if;
  if is_repeated_move(v, me, kind) then return vouch_record(v, me); end if;
  if blocks ? 'judge_block' then perform refuse_sentence(blocks ->> 'judge_block_text'); end if;
  return move_vouch_request(v, me, kind, greatest(1, round(v.need::numeric * (100 + case when p_up then percent else -percent end) / 100))::int,
    p_rank => (blocks ->> 'council_rank')::int);
end
$$;

-- ---------------------------------------------------------------------------------------------- giving back

-- Who has put something into a request, and its owner.
create or replace function people_of_vouch(p_request uuid) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array(select actor_id from vouch_moves
    where request_id = p_request and actor_id is not null and kind in ('contribute', 'gold')
    union select user_id from vouch_requests where id = p_request)
$$;

-- Ends a request whose strike ended in another way, and gives back what was put in. All are locked.
create or replace function close_vouch_request(p_request uuid, p_reason text, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  v vouch_requests;
  move vouch_moves;
  asker text;
  person uuid;
begin
  update vouch_requests set status = 'closed', close_reason = p_reason, closed_at = p_at
  where id = p_request and status = 'open' returning * into v;
  if v.id is null then return; end if;
  select display_name into asker from profiles where id = v.user_id;
  for move in
    update vouch_moves set refunded_at = p_at where request_id = v.id and kind in ('contribute', 'gold') returning *
  loop
    if move.kind = 'gold' and move.actor_id is not null then perform book_gold(move.actor_id, 1, 'bail_refund', asker); end if;
    perform book_points(move.actor_id, move.points, 'bail_refund', 'vouch_requests', v.id::text, asker);
  end loop;
  foreach person in array people_of_vouch(v.id) loop
    perform notify_user(person, 'bail_expired', format('Vụ bảo lãnh của %s đã đóng', asker), format('%s’s vouch request is closed', asker),
      'Cảnh báo đã hết trước khi chuộc xong. Điểm và thỏi vàng đã góp được hoàn lại.',
      'The strike ended before it was redeemed. Points and gold bars that were put in are returned.',
      jsonb_build_object('route', '/bail/' || v.id));
  end loop;
end
$$;

create or replace function settle_vouching() returns void
language plpgsql security definer set search_path = public as $$
declare
  v vouch_requests;
begin
  for v in
    select * from vouch_requests where status = 'open' and expires_at <= app_time()
    order by expires_at limit 200 for no key update skip locked
  loop
    if try_lock_profiles(variadic people_of_vouch(v.id)) then perform close_vouch_request(v.id, 'expired', v.expires_at); end if;
  end loop;
end
$$;

grant execute on function bail_list(), bail_detail(text), bail_open(), bail_contribute(uuid, numeric, uuid),
  bail_gold(uuid, uuid), bail_judge(uuid, boolean) to authenticated;
