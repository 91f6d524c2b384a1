-- The owner's deposits: what guards testers, what is left, and what he wants to have done with it.

-- The administrator transfers by hand what owners want back.
create or replace function tell_desk_of_refund(p_amount bigint) returns void
language sql security definer set search_path = public as $$
  select notify_admins('vnd_desk', 'Có tiền chốt cần hoàn', 'An escrow to refund', vnd_text(p_amount), vnd_text(p_amount), '{"route": "/vnd"}')
$$;

-- Once nobody can earn anything in a mission any more and all its testers have their money, the deposit is free but for
-- the fee. None is due for a mission that was never approved.
create or replace function settle_escrow(p_mission uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  pm paid_missions;
  escrow record;
  due bigint;
begin
  select * into pm from paid_missions where mission_id = p_mission and settled_at is null for no key update;
  if pm.mission_id is null
    or exists (select from missions where id = p_mission and status not in ('finished', 'cancelled'))
    or exists (select from mission_reports where mission_id = p_mission and open_until is not null)
    or exists (select from payouts where mission_id = p_mission and is_open_payout(status)) then return; end if;
  update paid_missions set settled_at = app_time() where mission_id = p_mission;
  select * into escrow from escrow_of(p_mission);
  due := case when pm.approved_at is null then 0 else least(pm.fee, escrow.held) end;
  if due > 0 then insert into escrow_moves (mission_id, kind, amount) values (p_mission, 'fee', due); end if;
  if escrow.held > due then
    perform tell_about_money(pm.owner_id, 'vnd_settled', format('Còn lại %s tiền chốt', vnd_text(escrow.held - due)),
      format('%s of your escrow is left', vnd_text(escrow.held - due)), pm.title, pm.title, '/vnd?tab=escrow');
    if not coalesce(pm.keep, escrow.carried) then perform tell_desk_of_refund(escrow.held - due); end if;
  end if;
end
$$;

-- What every deposit of an owner holds and where it stands: 'locked' guards testers, 'balance' he can use again,
-- 'refund_wait' he wants back.
drop function if exists escrows_of(uuid);
create or replace function escrows_of(p_owner uuid)
returns table (mission_id uuid, title text, received bigint, held bigint, paid_in bigint, place text, keeps boolean, total bigint, created_at timestamptz)
language sql stable security definer set search_path = public as $$
  select pm.mission_id, pm.title, e.received, e.held, e.paid_in, case when settled_at is null then 'locked'
    when coalesce(keep, e.carried) then 'balance' else 'refund_wait' end, coalesce(keep, e.carried), pm.deposit + pm.fee, pm.created_at
  from paid_missions pm, lateral (
    -- As `escrow_of` has it, for all of them at once.
    select coalesce(sum(amount) filter (where is_in), 0)::bigint as received,
      coalesce(sum(amount) filter (where kind in ('sepay', 'admin')), 0)::bigint as paid_in,
      coalesce(sum(case when is_in then amount else -amount end), 0)::bigint as held, coalesce(bool_or(kind = 'carry'), false) as carried
    from (select kind, amount, kind in ('sepay', 'admin', 'carry') as is_in from escrow_moves where mission_id = pm.mission_id) moves
  ) e where owner_id = p_owner
$$;

create or replace function choose_for_rest(p_keep boolean, p_refusal text) returns bigint
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  moved bigint;
begin
  perform lock_profiles(me);
  select sum(held) into moved from escrows_of(me) where place = case when p_keep then 'refund_wait' else 'balance' end and held > 0;
  if moved is null then perform refuse(p_refusal); end if;
  update paid_missions set keep = p_keep where owner_id = me and settled_at is not null and (escrow_of(mission_id)).held > 0;
  return moved;
end
$$;

create or replace function vnd_balance_withdraw() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  moved bigint := choose_for_rest(false, 'vnd_no_balance');
begin
  perform tell_desk_of_refund(moved);
  return jsonb_build_object('moved', moved, 'has_account', exists (select from payout_accounts where user_id = caller()));
end
$$;

create or replace function vnd_balance_keep() returns jsonb
language sql security definer set search_path = public as $$
  select jsonb_build_object('moved', choose_for_rest(true, 'vnd_no_refund_wait'))
$$;

create or replace function vnd_escrow_keep(p_mission uuid, p_keep boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  escrow record;
begin
  perform lock_profiles(me);
  select * into escrow from escrows_of(me) e where e.mission_id = p_mission;
  if escrow.mission_id is null then perform refuse('forbidden'); end if;
  update paid_missions set keep = coalesce(p_keep, false) where mission_id = p_mission;
  if escrow.place = 'balance' and escrow.held > 0 and p_keep is not true then perform tell_desk_of_refund(escrow.held); end if;
end
$$;

-- Takes from the oldest deposits first.
create or replace function vnd_balance_use(p_mission uuid, p_amount int default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  escrow record;
  source record;
  balance bigint;
  needed bigint;
  part bigint;
  used bigint := 0;
begin
  perform lock_profiles(me);
  if not exists (select from missions where id = p_mission and owner_id = me and currency = 'vnd' and status not in ('finished', 'cancelled')) then
    perform refuse('vnd_balance_target');
  end if;
  select * into escrow from escrows_of(me) e where e.mission_id = p_mission;
  select coalesce(sum(held), 0) into balance from escrows_of(me) where place = 'balance';
  needed := escrow.total - escrow.received;
  if needed <= 0 then perform refuse('vnd_escrow_full');
  elsif balance <= 0 then perform refuse('vnd_no_balance');
  elsif p_amount < 1 then perform refuse('vnd_balance_amount');
  elsif p_amount > balance then perform refuse('vnd_balance_short');
  end if;
  needed := least(needed, balance, p_amount);
  for source in select * from escrows_of(me) e where e.place = 'balance' and e.held > 0 order by e.created_at loop
    part := least(source.held, needed - used);
    exit when part = 0;
    insert into escrow_moves (mission_id, kind, amount, other_id)
    values (source.mission_id, 'carry_over', part, p_mission), (p_mission, 'carry', part, source.mission_id);
    used := used + part;
  end loop;
  return jsonb_build_object('used', used);
end
$$;

-- The owner's screenshot of a deposit. It moves no money.
create or replace function vnd_escrow_proof(p_mission uuid, p_key text) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
begin
  if not is_own_file(p_key, 'payments', me) then perform refuse('forbidden'); end if;
  update paid_missions set proof_key = p_key where mission_id = p_mission and owner_id = me and proof_key is distinct from p_key;
  if found then
    perform notify_admins('vnd_desk', 'Chủ app báo đã chuyển tiền chốt', 'An owner reported a deposit', null, null,
      jsonb_build_object('route', '/missions/' || p_mission));
  elsif not exists (select from paid_missions where mission_id = p_mission and owner_id = me) then
    perform refuse('forbidden');
  end if;
end
$$;

-- ---------------------------------------------------------------------------------------------- everything about money

drop function if exists payout_record(payouts, uuid);
-- What a member owes, the next to pay first, or is to receive, the latest first.
create or replace function payout_records(p_viewer uuid, p_owed boolean) returns json
language sql stable security definer set search_path = public as $$
  select coalesce(json_agg(r), '[]') from (
    select p.id, p.mission_id, pm.title as mission_title, pm.app_name, p.amount, p.status, p.tester_id, p.tester_name, pm.owner_name, p.due_at,
      case when p_owed and p.status = 'due' then p.account end as account, p.owner_proof_key, p.owner_paid_at, p.tester_note,
      p.admin_proof_key, p.admin_note, p_owed and p.status = 'due' as can_mark_paid,
      not p_owed and p.status in ('owner_paid', 'overdue', 'disputed') as can_confirm,
      not p_owed and p.status in ('owner_paid', 'overdue') as can_dispute
    from (
      select * from payouts where p_owed and owner_id = p_viewer
      union all
      select * from payouts where not p_owed and tester_id = p_viewer
    ) p join paid_missions pm using (mission_id)
    order by case when p_owed then p.due_at end, case when p_owed then p.created_at end, p.created_at desc
  ) r
$$;

create or replace function wallet_json(p_owner uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'balance', coalesce(sum(e.held) filter (where e.place = 'balance'), 0),
    'locked', coalesce(sum(e.held) filter (where e.place = 'locked'), 0),
    'locked_missions', count(*) filter (where e.place = 'locked' and e.held > 0),
    'refund_wait', coalesce(sum(e.held) filter (where e.place = 'refund_wait'), 0),
    'need', coalesce(sum(e.total - e.received) filter (where is_short), 0), 'need_missions', count(*) filter (where is_short),
    'paid_in', coalesce(sum(e.paid_in), 0))
  from escrows_of(p_owner) e left join missions m on m.id = e.mission_id,
    lateral (select coalesce(m.status not in ('finished', 'cancelled'), false) and e.received < e.total as is_short) short
$$;

do $$
begin
  if (select prorettype = 'jsonb'::regtype from pg_proc where proname = 'my_vnd') then drop function my_vnd(); end if;
end $$;
-- As json, since a long history takes twice as long as jsonb. Of the movements the latest are told.
create or replace function my_vnd() returns json
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
  s app_settings;
begin
  perform advance_payouts_of(me);
  perform settle_due();
  select * into s from app_settings;
  return json_build_object(
    'account', payout_account_json(me), 'owe', payout_records(me, true), 'receive', payout_records(me, false),
    'escrows', (
      select coalesce(json_agg(json_build_object(
        'mission_id', pm.mission_id, 'title', pm.title, 'app_name', pm.app_name, 'status', coalesce(m.status, 'finished'),
        'escrow_total', e.total, 'received', e.received, 'held', e.held, 'full', e.received >= e.total, 'keep', e.keeps,
        'payouts_open', (select count(*) from payouts where mission_id = pm.mission_id and is_open_payout(status)),
        'reject_reason', pm.reject_reason, 'settled_at', pm.settled_at,
        'out', (select coalesce(json_agg(json_build_object('kind', kind, 'amount', amount)), '[]') from escrow_moves
          where mission_id = pm.mission_id and kind in ('pay_tester', 'refund_owner', 'carry_over', 'fee'))) order by pm.created_at desc), '[]')
      from escrows_of(me) e join paid_missions pm using (mission_id) left join missions m on m.id = pm.mission_id),
    'wallet', wallet_json(me),
    'ledger', (
      select coalesce(json_agg(r), '[]') from (
        select v.created_at as at, case when v.kind in ('sepay', 'admin', 'carry') then 'in' else 'out' end as dir, v.kind, v.amount,
          pm.title as mission_title, other.title as other_title, v.proof_key
        from escrow_moves v join paid_missions pm using (mission_id) left join paid_missions other on other.mission_id = v.other_id
        where pm.owner_id = me order by v.created_at desc, v.id desc limit 500) r),
    'proof_host', s.proof_host, 'pay_days', s.vnd_owner_pay_days, 'confirm_days', s.vnd_confirm_days, 'stable_days', s.vnd_account_stable_days,
    'blocked', (select json_build_object('reason', in_callers_language(reason, reason_en), 'at', created_at) from payment_blocks where user_id = any (accounts_of(me)) limit 1));
end
$$;

create or replace function my_vnd_badge() returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'has_account', exists (select from payout_accounts where user_id = caller()),
    'need_account_n', count(*) filter (where status = 'waiting_account'),
    'need_account_vnd', coalesce(sum(amount) filter (where status = 'waiting_account'), 0),
    'confirm_n', count(*) filter (where status = 'owner_paid'),
    'confirm_vnd', coalesce(sum(amount) filter (where status = 'owner_paid'), 0),
    'inflight_n', count(*) filter (where status in ('due', 'overdue')),
    'inflight_vnd', coalesce(sum(amount) filter (where status in ('due', 'overdue')), 0))
  from payouts where tester_id = caller()
$$;

grant execute on function vnd_balance_withdraw(), vnd_balance_keep(), vnd_escrow_keep(uuid, boolean), vnd_balance_use(uuid, int),
  vnd_escrow_proof(uuid, text), my_vnd(), my_vnd_badge() to authenticated;
