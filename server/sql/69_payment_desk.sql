-- The administrator's side of all money. None of these functions has a grant: the SQL console of a hosted project, a
-- service that hears from the bank, or the local backend's desk call them with the service role.

-- Transfers as the bank told of them; those without a known code wait for the administrator.
create table if not exists bank_transfers (
  id bigint generated always as identity primary key,
  reference text not null unique,
  message text not null,
  amount bigint not null check (amount > 0),
  code text,                                 -- what it was booked for
  created_at timestamptz not null default app_time()
);
alter table bank_transfers alter column amount type bigint;
create index if not exists bank_transfers_waiting on bank_transfers (id) where code is null;
alter table bank_transfers enable row level security;

-- Banks change case, add words, and drop blanks and signs; phones add accents.
create or replace function transfer_code_in(p_message text) returns text
language sql stable security definer set search_path = public as $$
  with letters as (select upper(regexp_replace(translate(normalize(p_message, nfd), 'đĐ', 'dD'), '[^A-Za-z0-9]', '', 'g')) as text)
  select part from letters, generate_series(1, length(text) - 9) place, lateral (select substr(text, place, 10) as part) parts
  where exists (select from paid_missions where code = part) or exists (select from donation_orders where code = part)
  limit 1
$$;

drop function if exists book_transfer(text, int, text);
create or replace function book_transfer(p_code text, p_amount bigint, p_kind text) returns void
language plpgsql security definer set search_path = public as $$
declare
  pm paid_missions;
  donation donation_orders;
begin
  select * into pm from paid_missions where code = p_code;
  if pm.mission_id is not null then
    perform lock_profiles(pm.owner_id);
    insert into escrow_moves (mission_id, kind, amount) values (pm.mission_id, p_kind, p_amount);
    perform tell_about_money(pm.owner_id, 'vnd_received', format('Đã nhận %s tiền chốt', vnd_text(p_amount)),
      format('%s of your escrow arrived', vnd_text(p_amount)), pm.title, pm.title, format('/missions/%s/escrow', pm.mission_id));
    if exists (select from escrows_of(pm.owner_id) e where e.mission_id = pm.mission_id and place = 'refund_wait') then
      perform tell_desk_of_refund(p_amount);
    end if;
    return;
  end if;
  select * into donation from donation_orders where code = p_code;
  if donation.id is null then perform refuse('unknown_code'); end if;
  perform lock_profiles(donation.user_id);
  update donation_orders set closed_at = app_time() where id = donation.id and closed_at is null;
  perform add_donation(donation.user_id, p_amount, 'transfer');
end
$$;

-- A reference that is known changes nothing. Answers the code for which the money was booked, if any.
drop function if exists receive_transfer(text, text, int);
create or replace function receive_transfer(p_reference text, p_message text, p_amount bigint) returns text
language plpgsql security definer set search_path = public as $$
declare
  found_code text := transfer_code_in(p_message);
  transfer bank_transfers;
begin
  insert into bank_transfers (reference, message, amount, code) values (p_reference, coalesce(p_message, ''), p_amount, found_code)
  on conflict do nothing returning * into transfer;
  if transfer.id is null then return (select code from bank_transfers where reference = p_reference); end if;
  if found_code is not null then
    perform book_transfer(found_code, p_amount, 'sepay');
  else
    perform notify_admins('vnd_desk', 'Có giao dịch không rõ mã', 'A transfer without a known code', p_message, p_message, '{"route": "/vnd"}');
  end if;
  return found_code;
end
$$;

create or replace function desk_assign_transfer(p_transfer bigint, p_code text) returns void
language plpgsql security definer set search_path = public as $$
declare
  transfer bank_transfers;
  wanted text := upper(btrim(p_code));
begin
  update bank_transfers set code = wanted where id = p_transfer and code is null returning * into transfer;
  if transfer.id is not null then
    perform book_transfer(transfer.code, transfer.amount, 'admin');
  elsif not exists (select from bank_transfers where id = p_transfer and code = wanted) then
    perform refuse_sentence('Giao dịch này đã được ghi cho mã khác.', 'This transfer has been booked for another code.');
  end if;
end
$$;

-- A reason may be missing, which means something else than a rejection or a block; a blank one is a slip.
create or replace function reason_within(p_reason text) returns text
language plpgsql immutable as $$
declare
  words text := text_within(p_reason, 500);
begin
  if words is null and p_reason is not null then perform refuse_sentence('Hãy ghi rõ lý do.', 'Please give a reason.'); end if;
  return words;
end
$$;

-- Approves without a reason.
create or replace function desk_decide_mission(p_mission uuid, p_reject_reason text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  m missions := lock_mission(p_mission, variadic '{}');
  reason text := reason_within(p_reject_reason);
begin
  if m.status <> 'pending_approval' then
    -- The same decision again is done already; another one comes too late.
    if reason is null and m.status = 'cancelled' then
      perform refuse_sentence('Nhiệm vụ này đã bị hủy hoặc từ chối.', 'This mission was cancelled or rejected.');
    elsif reason is not null and m.status <> 'cancelled' then
      perform refuse_sentence('Nhiệm vụ này đã được duyệt.', 'This mission was approved already.');
    end if;
    return;
  end if;
  if reason is null then
    update paid_missions set approved_at = app_time() where mission_id = m.id;
    perform publish_mission(m, app_time());
    perform schedule_mission(m.id);
    perform tell_about_mission(m.owner_id, m, 'vnd_approved', 'Nhiệm vụ trả tiền đã được duyệt', 'Your paid mission was approved');
    return;
  end if;
  update missions set status = 'cancelled', finished_at = app_time(), next_step = null where id = m.id;
  update paid_missions set reject_reason = reason where mission_id = m.id;
  perform return_gems(m.owner_id, gem_fee) from paid_missions where mission_id = m.id;
  perform settle_escrow(m.id);
  perform tell_about_mission(m.owner_id, m, 'vnd_rejected', 'Nhiệm vụ trả tiền bị từ chối', 'Your paid mission was rejected', reason, reason);
end
$$;

-- 'admin_paid' books the whole amount out of the deposit; what isn't held he gives himself. Answers the account to pay into.
create or replace function desk_decide_payout(p_payout uuid, p_status text, p_note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  p payouts;
  held bigint;
  note text := text_within(p_note, 500);
begin
  select * into p from payouts where id = p_payout;
  if p.id is null then perform refuse('forbidden'); end if;
  perform lock_profiles(p.owner_id, p.tester_id);
  select * into p from payouts where id = p_payout for no key update;
  if p.status = p_status then return payout_account_json(p.tester_id); end if;
  if not (p.status in ('overdue', 'disputed') and p_status in ('admin_paid', 'failed') or p.status = 'disputed' and p_status = 'confirmed'
    or is_open_payout(p.status) and p_status = 'cancelled') then
    perform refuse_sentence('Khoản này không chuyển sang trạng thái đó được.', 'This payment can’t take that state.');
  end if;
  if p_status = 'admin_paid' then
    held := (escrow_of(p.mission_id)).held;
    if held < p.amount then
      insert into escrow_moves (mission_id, kind, amount, other_id) values (p.mission_id, 'admin', p.amount - held, p.id);
    end if;
    insert into escrow_moves (mission_id, kind, amount, other_id) values (p.mission_id, 'pay_tester', p.amount, p.id);
  elsif p_status = 'failed' then
    perform block_payer(p.owner_id, 'Không trả tiền tester', 'A tester was not paid');
  end if;
  perform close_payout(p.id, p_status, note);
  if p_status = 'confirmed' then
    perform tell_about_money(p.tester_id, 'vnd_confirmed', format('Admin xác nhận bạn đã nhận %s', vnd_text(p.amount)),
      format('The admin decided that you received %s', vnd_text(p.amount)), note, note);
  end if;
  return payout_account_json(p.tester_id);
end
$$;

-- Everything the owner wants back. Answers where to, how much, and the movements that his screenshot belongs to. The same
-- call again, whose answer got lost, answers what it has just booked.
create or replace function desk_refund(p_owner uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  returned bigint;
  booked bigint[];
begin
  perform lock_profiles(p_owner);
  -- Who has left has no profile to lock.
  perform from paid_missions where owner_id = p_owner order by mission_id for no key update;
  with moves as (
    insert into escrow_moves (mission_id, kind, amount)
    select mission_id, 'refund_owner', held from escrows_of(p_owner) where place = 'refund_wait' and held > 0
    returning id, amount)
  select sum(amount), array_agg(id) into returned, booked from moves;
  if returned is null then
    select sum(amount), array_agg(id) into returned, booked from escrow_moves v join paid_missions using (mission_id)
    where owner_id = p_owner and kind = 'refund_owner' and is_just_done(v.created_at)
    group by v.created_at order by v.created_at desc limit 1;
  else
    perform tell_about_money(p_owner, 'vnd_refunded', format('Admin hoàn lại %s', vnd_text(returned)),
      format('The admin refunded %s', vnd_text(returned)), null, null, '/vnd?tab=escrow');
  end if;
  return payout_account_json(p_owner) || jsonb_build_object('amount', coalesce(returned, 0), 'moves', coalesce(booked, '{}'));
end
$$;

-- His screenshot of a payment to a tester, or of what he paid out for a mission.
create or replace function desk_attach_proof(p_subject text, p_key text) returns void
language plpgsql security definer set search_path = public as $$
begin
  update payouts set admin_proof_key = p_key where id = id_within(p_subject);
  if found then return; end if;
  update escrow_moves set proof_key = p_key where id::text = p_subject;
  if not found then perform refuse_sentence('Không tìm thấy khoản này.', 'There is no such payment.'); end if;
end
$$;

-- Lifts the block without a reason.
create or replace function desk_block(p_owner uuid, p_reason text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  reason text := reason_within(p_reason);
begin
  if reason is null then delete from payment_blocks where user_id = p_owner;
  else perform block_payer(p_owner, reason); end if;
end
$$;

drop function if exists desk_donation(text, int);
create or replace function desk_donation(p_email text, p_amount bigint) returns void
language plpgsql security definer set search_path = public as $$
declare
  donor uuid := (select id from profiles where lower(email) = lower(btrim(p_email)) and not is_anonymous limit 1);
begin
  if donor is null then perform refuse_sentence('Không tìm thấy email này.', 'No member has this e-mail.'); end if;
  perform lock_profiles(donor);
  -- The same call again, whose answer got lost.
  if exists (select from donations where user_id = donor and source = 'paypal' and amount = p_amount and is_just_done(paid_at)) then return; end if;
  perform add_donation(donor, p_amount, 'paypal');
end
$$;

-- What waits for him, each with the screenshots that members sent and the calls that fit: {label, call, values}. A value of
-- null is asked for.
create or replace function desk_action(p_label text, p_call text, p_values jsonb) returns jsonb language sql immutable as $$
  select jsonb_build_object('label', p_label, 'call', p_call, 'values', p_values)
$$;

create or replace function desk_work() returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_build_object('title', title, 'detail', detail, 'proof', proof, 'actions', actions) order by place, since), '[]')
  from (
    select 1 as place, m.created_at as since, 'Approve: ' || pm.title as title,
      format('%s, %s per tester, deposit %s of %s', pm.owner_name, vnd_text(pm.per_tester), vnd_text(e.received), vnd_text(pm.deposit + pm.fee)) as detail,
      pm.proof_key as proof,
      jsonb_build_array(desk_action('Approve', 'desk_decide_mission', jsonb_build_object('p_mission', m.id)),
        desk_action('Reject', 'desk_decide_mission', jsonb_build_object('p_mission', m.id, 'p_reject_reason', null))) as actions
    from missions m join paid_missions pm on pm.mission_id = m.id, escrow_of(m.id) e where m.status = 'pending_approval'
    union all
    select 2, p.created_at, format('%s: %s to %s', p.status, vnd_text(p.amount), p.tester_name),
      concat_ws(' · ', pm.owner_name, pm.title, p.tester_note, 'held ' || vnd_text(e.held)), p.owner_proof_key, (
        select jsonb_agg(desk_action(label, 'desk_decide_payout', jsonb_build_object('p_payout', p.id, 'p_status', status)))
        from (values ('Paid by me', 'admin_paid'), ('Can’t be paid', 'failed'), ('Received', 'confirmed'), ('Cancel', 'cancelled')) choices (label, status)
        where choices.status = 'cancelled' or p.status = 'disputed' or p.status = 'overdue' and choices.status <> 'confirmed')
    from payouts p join paid_missions pm using (mission_id), escrow_of(p.mission_id) e
    -- A tester who never has a stable account would keep the owner's deposit for ever.
    where p.status in ('overdue', 'disputed') or p.status = 'waiting_account' and p.created_at < app_time() - interval '30 days'
    union all
    -- Also for who has left before his transfer came.
    select 3, min(e.created_at), 'Refund ' || vnd_text(sum(e.held)::bigint) || ' to ' || o.name, coalesce((
        select concat_ws(' ', bank_name, account_no, holder, case when stable_at > app_time() then '(changed lately: make sure that it was the owner)' end)
        from payout_accounts where user_id = o.id),
        case when exists (select from profiles where id = o.id) then 'no account yet' else 'has left; the bank knows the sender' end), null,
      jsonb_build_array(desk_action('Refunded', 'desk_refund', jsonb_build_object('p_owner', o.id)))
    from (select owner_id as id, max(owner_name) as name from paid_missions where settled_at is not null group by owner_id) o, escrows_of(o.id) e
    where e.place = 'refund_wait' and e.held > 0 group by o.id, o.name
    union all
    select 4, created_at, format('Transfer without a code: %s', vnd_text(amount)), message, null,
      jsonb_build_array(desk_action('Assign', 'desk_assign_transfer', jsonb_build_object('p_transfer', id, 'p_code', null)))
    from bank_transfers where code is null
    union all
    select 5, b.created_at, 'Blocked: ' || display_name, b.reason, null,
      jsonb_build_array(desk_action('Lift', 'desk_block', jsonb_build_object('p_owner', b.user_id)))
    from payment_blocks b join profiles on id = user_id
    union all
    -- What the bank would tell of, to be played where there is no bank.
    select 6, pm.created_at, format('Deposit of %s, message %s', vnd_text(pm.deposit + pm.fee - e.received), pm.code), pm.title, pm.proof_key,
      jsonb_build_array(desk_action('The money arrives', 'receive_transfer', jsonb_build_object('p_reference', gen_random_uuid(),
        'p_message', pm.code, 'p_amount', pm.deposit + pm.fee - e.received)))
    from paid_missions pm join missions m on m.id = pm.mission_id, escrow_of(pm.mission_id) e
    where m.status not in ('finished', 'cancelled') and e.received < pm.deposit + pm.fee
    union all
    select 7, o.created_at, format('Donation of %s, message %s', vnd_text(o.amount), o.code), display_name, o.proof_key,
      jsonb_build_array(desk_action('The money arrives', 'receive_transfer', jsonb_build_object('p_reference', gen_random_uuid(),
        'p_message', o.code, 'p_amount', o.amount)))
    from donation_orders o join profiles on profiles.id = o.user_id where closed_at is null
  ) work
$$;
