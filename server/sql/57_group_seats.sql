-- A seat in a group, the app that its member brings, and the deposit of gold bars.

-- The titles name the group by its number.
create or replace function tell_about_group(
  p_user uuid, p_group test_groups, p_kind text, p_title_vi text, p_title_en text, p_body_vi text, p_body_en text
) returns void
language sql security definer set search_path = public as $$
  select notify_user(p_user, p_kind, format(p_title_vi, p_group.seq), format(p_title_en, p_group.seq), p_body_vi, p_body_en,
    jsonb_build_object('route', '/group/' || p_group.id))
$$;

create or replace function tell_group(
  p_group test_groups, p_kind text, p_title_vi text, p_title_en text, p_body_vi text, p_body_en text, p_without uuid default null
) returns void
language sql security definer set search_path = public as $$
  select tell_about_group(user_id, p_group, p_kind, p_title_vi, p_title_en, p_body_vi, p_body_en)
  from group_members where group_id = p_group.id and left_at is null and user_id is distinct from p_without
$$;

-- An owner may bring an app that is open, or was before. One that was paused as a penalty stays out.
create or replace function may_join_group(p_app apps) returns boolean
language sql immutable as $$
  select p_app.mode = 'pool' and (p_app.status = 'active'
    or p_app.status = 'draft' and p_app.first_opened_at is not null and p_app.paused_reason is distinct from 'strike')
$$;

create or replace function return_deposit(p_group uuid, p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  bars int;
begin
  update group_members set gold_result = 'refunded'
  where group_id = p_group and user_id = p_user and deposit > 0 and gold_result is null
  returning deposit into bars;
  if not found then return; end if;
  update profiles set gold_held = gold_held - bars where id = p_user;
  perform book_gold(p_user, bars, 'group_refund');
end
$$;

-- Before the start a seat costs nobody anything.
create or replace function give_up_seat(p_group uuid, p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  update group_members set left_at = app_time(), holds_seat = false, start_now = null where group_id = p_group and user_id = p_user;
  perform return_deposit(p_group, p_user);
end
$$;

-- Apps change while their owners wait. Whoever could bring nothing makes room; answers how many did.
create or replace function free_broken_seats(p_group test_groups) returns int
language plpgsql security definer set search_path = public as $$
declare
  broken uuid[] := array(
    select m.user_id from group_members m left join apps a on a.id = m.app_id
    where m.group_id = p_group.id and m.left_at is null and (not coalesce(may_join_group(a), false) or is_locked(m.user_id)));
begin
  perform give_up_seat(p_group.id, id), tell_about_group(id, p_group, 'group_seat_lost', 'Bạn không còn chỗ trong nhóm #%s',
    'You lost your place in group #%s', 'App bạn đem vào không còn nhận tester. Thỏi cọc (nếu có) đã hoàn.',
    'The app you brought takes no testers any more. Any deposit was refunded.')
  from unnest(broken) id;
  return cardinality(broken);
end
$$;

-- ---------------------------------------------------------------------------------------------- self-run groups

-- What founding a group costs and allows.
create or replace function self_run_terms(
  out custom_gems int, out custom_points int, out custom_seat_step int, out custom_max int, out custom_cancel_days int
) language sql stable security definer set search_path = public as $$
  select gem_price(3), 120, 10, 20, 7
$$;

-- The k-th seat costs k steps, the first one nothing.
create or replace function seat_fees(p_size int) returns int
language sql stable security definer set search_path = public as $$
  select custom_seat_step * (p_size * (p_size + 1) / 2 - 1) from self_run_terms()
$$;

-- What a group that ends before its start gives back: each full day costs its part of the fee.
create or replace function self_run_refund(p_group test_groups, p_at timestamptz default app_time()) returns int
language sql stable security definer set search_path = public as $$
  select p_group.fee * greatest(custom_cancel_days - floor(extract(epoch from p_at - p_group.created_at) / 86400)::int, 0)
    / custom_cancel_days
  from self_run_terms()
$$;

-- It goes to whoever paid, also when somebody else leads by then.
create or replace function refund_founder(p_group test_groups, p_points int) returns int
language plpgsql security definer set search_path = public as $$
declare
  booked int := book_points(p_group.founder_id, p_points, 'group_refund', 'test_groups', p_group.id::text,
    concat_ws(' · ', '#' || p_group.seq, p_group.title));
begin
  update test_groups set refunded = refunded + booked where id = p_group.id;
  return booked;
end
$$;

-- What a member reads of it: a leader who took over gets nothing.
create or replace function refund_to(p_user uuid, p_group test_groups, p_points int) returns int
language sql immutable as $$ select case when p_group.founder_id = p_user then p_points else 0 end $$;

create or replace function cancel_group(p_group test_groups, p_at timestamptz) returns int
language plpgsql security definer set search_path = public as $$
begin
  update test_groups set status = 'dissolved', ended_at = p_at where id = p_group.id;
  update group_members set holds_seat = false where group_id = p_group.id;
  perform tell_group(p_group, 'group_dissolved', 'Nhóm #%s đã hủy', 'Group #%s was cancelled',
    'Nhóm chưa bắt đầu test.', 'It ended before testing began.');
  return refund_founder(p_group, self_run_refund(p_group, p_at));
end
$$;
