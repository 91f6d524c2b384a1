-- How testers get their money: an account that has been stable for some days, the owner's transfer with a screenshot,
-- the tester's answer. Whoever changes a payout holds the locks of its owner and its tester.

-- ---------------------------------------------------------------------------------------------- the tester's account

create or replace function payout_account_json(p_user uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('exists', a.user_id is not null, 'stable_days', s.vnd_account_stable_days)
    || case when a.user_id is null then '{}' else jsonb_build_object('bank_code', bank_code, 'bank_name', bank_name,
      'account_no', account_no, 'holder', holder, 'phone', phone, 'stable_at', stable_at, 'stable', stable_at <= app_time()) end
  from app_settings s left join payout_accounts a on a.user_id = p_user
$$;

create or replace function my_payout_account() returns jsonb
language sql stable security definer set search_path = public as $$ select payout_account_json(require_account()) $$;

-- Nobody pays into an account that has just changed, so that a stolen one is noticed in time. Answers how many payouts wait
-- again. What is late stays late.
create or replace function distrust_payout_account(p_user uuid) returns int
language plpgsql security definer set search_path = public as $$
declare
  stable timestamptz;
  reset int;
begin
  update payout_accounts set stable_at = app_time() + make_interval(days => vnd_account_stable_days)
  from app_settings where user_id = p_user returning stable_at into stable;
  if stable is null then return 0; end if;
  update payouts set status = 'waiting_account', due_at = null where tester_id = p_user and status = 'due' and due_at > app_time();
  get diagnostics reset = row_count;
  update payouts set next_at = stable where tester_id = p_user and status = 'waiting_account';
  return reset;
end
$$;

create or replace function set_payout_account(
  p_bank_code text, p_bank_name text, p_account_no text, p_holder text, p_phone text
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  code text := text_within(p_bank_code, 120);
  bank text := text_within(p_bank_name, 120);
  number text := regexp_replace(coalesce(p_account_no, ''), '[\s.()-]', '', 'g');
  owner text := upper(regexp_replace(text_within(p_holder, 80), '\s+', ' ', 'g'));
  phone text := regexp_replace(regexp_replace(coalesce(p_phone, ''), '[\s.()-]', '', 'g'), '^\+84', '0');
  old payout_accounts;
  reset int := 0;
begin
  if code is null or bank is null then
    perform refuse_sentence('Hãy chọn ngân hàng.', 'Please choose a bank.');
  elsif number !~ '^[A-Za-z0-9]{4,25}$' then
    perform refuse_sentence('Số tài khoản không hợp lệ.', 'The account number is not valid.');
  elsif owner is null then
    perform refuse_sentence('Hãy nhập tên chủ tài khoản.', 'Please enter the account holder.');
  elsif phone !~ '^0[0-9]{9,10}$' then
    perform refuse_sentence('Số điện thoại không hợp lệ.', 'The phone number is not valid.');
  end if;
  perform lock_profiles(me);
  select * into old from payout_accounts where user_id = me;
  insert into payout_accounts values (me, code, bank, number, owner, phone, app_time())
  on conflict (user_id) do update
    set (bank_code, bank_name, account_no, holder, phone) = (code, bank, number, owner, excluded.phone);
  if (old.bank_code, old.account_no, old.holder, old.phone) is distinct from (code, number, owner, phone) then
    reset := distrust_payout_account(me);
  end if;
  return payout_account_json(me) || jsonb_build_object('payouts_reset', reset);
end
$$;

-- ---------------------------------------------------------------------------------------------- a payout's course

drop function if exists block_payer(uuid, text);
create or replace function block_payer(p_owner uuid, p_reason text, p_reason_en text default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  insert into payment_blocks (user_id, reason, reason_en) values (p_owner, p_reason, p_reason_en) on conflict do nothing;
  if not found then return; end if;
  perform tell_about_money(p_owner, 'vnd_blocked', 'Bạn tạm không tạo được nhiệm vụ trả tiền',
    'You can’t create paid missions for now', p_reason, coalesce(p_reason_en, p_reason));
end
$$;

-- What time does to a payout. Deadlines run from now: nobody is late for a day on which he was told nothing.
create or replace function advance_payout(p_payout uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  p payouts;
  s app_settings;
  bank payout_accounts;
begin
  select * into p from payouts where id = p_payout for no key update;
  if p.next_at is null or p.next_at > app_time() then return; end if;
  select * into s from app_settings;
  case p.status
    when 'waiting_account' then
      select * into bank from payout_accounts where user_id = p.tester_id;
      update payouts set status = 'due', due_at = app_time() + make_interval(days => s.vnd_owner_pay_days),
        next_at = app_time() + make_interval(days => s.vnd_owner_pay_days), account = to_jsonb(bank) - '{user_id,stable_at}'::text[]
      where id = p.id;
      perform tell_about_money(p.owner_id, 'vnd_pay_due', format('Bạn cần trả %s cho %s', vnd_text(p.amount), p.tester_name),
        format('Please pay %s to %s', vnd_text(p.amount), p.tester_name), format('Trong %s ngày.', s.vnd_owner_pay_days),
        format('Within %s days.', s.vnd_owner_pay_days), '/vnd?tab=owe');
    when 'due' then
      update payouts set status = 'overdue', next_at = null where id = p.id;
      perform tell_about_money(p.owner_id, 'vnd_overdue', format('Quá hạn trả %s cho %s', vnd_text(p.amount), p.tester_name),
        format('Your payment of %s to %s is overdue', vnd_text(p.amount), p.tester_name), null, null, '/vnd?tab=owe');
      perform notify_admins('vnd_desk', 'Có khoản trả tester quá hạn', 'A payment to a tester is overdue', null, null, '{"route": "/vnd"}');
      if (escrow_of(p.mission_id)).held < (select sum(amount) from payouts where mission_id = p.mission_id and status = 'overdue') then
        perform block_payer(p.owner_id, 'Quá hạn trả tester mà tiền chốt không đủ', 'A tester’s payment is overdue, and the escrow doesn’t cover it');
      end if;
    when 'owner_paid' then perform close_payout(p.id, 'confirmed');
    else update payouts set next_at = null where id = p.id;
  end case;
end
$$;

create or replace function end_payout(p_payout uuid, p_status text, p_note text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  p payouts;
begin
  update payouts set status = p_status, next_at = null, admin_note = coalesce(p_note, admin_note) where id = p_payout returning * into p;
  if p_status = 'confirmed' then
    perform tell_about_money(p.owner_id, 'vnd_confirmed', format('%s đã nhận %s', p.tester_name, vnd_text(p.amount)),
      format('%s received %s', p.tester_name, vnd_text(p.amount)), null, null, '/vnd?tab=owe');
  else
    perform tell_about_money(p.tester_id, 'vnd_' || p_status, case p_status
        when 'admin_paid' then format('Admin đã trả bạn %s', vnd_text(p.amount))
        when 'failed' then format('Khoản %s không trả được', vnd_text(p.amount))
        else format('Khoản %s đã bị hủy', vnd_text(p.amount)) end,
      case p_status when 'admin_paid' then format('The admin paid you %s', vnd_text(p.amount))
        when 'failed' then format('%s could not be paid', vnd_text(p.amount))
        else format('The payment of %s was cancelled', vnd_text(p.amount)) end, p_note, p_note);
  end if;
end
$$;

create or replace function close_payout(p_payout uuid, p_status text, p_note text default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform end_payout(p_payout, p_status, p_note);
  perform settle_escrow(mission_id) from payouts where id = p_payout;
end
$$;

-- What accepted work brings: a run of days for all of them, a vote by its result, or at best before there is one.
create or replace function vnd_reward_of(r mission_reports) returns bigint
language sql stable security definer set search_path = public as $$
  select case when m.kind <> 'ab' then pm.per_tester when m.winner = 'draw' then pm.reward_draw
    when m.winner <> r.choice then pm.reward_lose else pm.reward end
  from missions m join paid_missions pm on pm.mission_id = m.id where m.id = r.mission_id
$$;

create or replace function open_payout(p_report uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
  m missions;
  owed bigint;
  payout uuid;
begin
  select * into r from mission_reports where id = p_report;
  select * into m from missions where id = r.mission_id;
  owed := vnd_reward_of(r);
  -- A place is paid once, also when an appeal has taken it back and the tester has earned it anew.
  if owed = 0 or exists (select from payouts where mission_id = m.id and tester_id = r.user_id and status not in ('cancelled', 'failed')) then
    return;
  end if;
  insert into payouts (mission_id, report_id, owner_id, tester_id, tester_name, amount, next_at)
  select m.id, r.id, m.owner_id, r.user_id, display_name, owed, (select stable_at from payout_accounts where user_id = r.user_id)
  from profiles where id = r.user_id
  on conflict (report_id) do nothing
  returning id into payout;
  if payout is null then return; end if;
  perform advance_payout(payout);
  if not exists (select from payout_accounts where user_id = r.user_id) then
    perform tell_about_money(r.user_id, 'vnd_need_account', format('Bạn sắp nhận %s', vnd_text(owed)),
      format('You are about to receive %s', vnd_text(owed)), 'Thêm tài khoản ngân hàng để chủ app trả bạn nha.',
      'Add your bank account so that the owner can pay you.', '/payout-account');
  end if;
end
$$;

-- The Supreme Council has decided for the owner: what was paid stays paid. The deposit isn't free yet, since another attempt
-- may count instead.
create or replace function cancel_payout_of(p_report uuid) returns void
language sql security definer set search_path = public as $$
  select end_payout(id, 'cancelled') from payouts
  where report_id = p_report and status in ('waiting_account', 'due', 'overdue')
$$;

create or replace function settle_payments() returns void
language plpgsql security definer set search_path = public as $$
declare
  p payouts;
  free int;
begin
  for p in select * from payouts where next_at <= app_time() order by next_at limit 200 for no key update skip locked loop
    -- Whoever is busy elsewhere has the turn next time.
    select count(*) into free from (
      select from profiles where id in (p.owner_id, p.tester_id) for no key update skip locked) locked;
    continue when free < (select count(*) from profiles where id in (p.owner_id, p.tester_id));
    begin
      perform advance_payout(p.id);
    exception when others then
      raise warning 'payout % could not go on: %', p.id, sqlerrm;
    end;
  end loop;
end
$$;

-- Before a member's own money call: what is due among the own payouts, also while settle_due is busy elsewhere.
create or replace function advance_payouts_of(p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  due uuid[] := array(select id from payouts where (owner_id = p_user or tester_id = p_user) and next_at <= app_time());
begin
  if due = '{}' then return; end if;
  perform lock_profiles(variadic array(
    select unnest(array[owner_id, tester_id]) from payouts where id = any (due)));
  perform advance_payout(id) from unnest(due) id;
end
$$;

-- ---------------------------------------------------------------------------------------------- what the two sides say

-- Also takes what stopped being due since the owner saw it: his money is on its way. A tester who has missed it meanwhile
-- leaves the decision to the desk, which needs the screenshot. What the owner never saw an account for can't have been paid.
create or replace function vnd_owner_mark_paid(p_payout_ids text[], p_proof_key text) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  ids uuid[] := array(select distinct id_within(id) from unnest(p_payout_ids) id);
  p payouts;
begin
  if coalesce(cardinality(ids), 0) not between 1 and 200
    or cardinality(ids) <> (select count(*) from payouts where id = any (ids) and owner_id = me and (account is not null or not is_open_payout(status)))
  then perform refuse('forbidden'); end if;
  if not is_own_file(p_proof_key, 'payments', me) then
    perform refuse_sentence('Hãy gửi ảnh chụp giao dịch.', 'Please send a screenshot of the transfer.');
  end if;
  perform lock_profiles(variadic array(select tester_id from payouts where id = any (ids)) || me);
  for p in
    update payouts set status = 'owner_paid', owner_paid_at = app_time(), owner_proof_key = p_proof_key, tester_note = null,
      next_at = app_time() + make_interval(days => (select vnd_confirm_days from app_settings))
    where id = any (ids) and status in ('waiting_account', 'due', 'overdue')
    returning *
  loop
    perform tell_about_money(p.tester_id, 'vnd_owner_paid', format('Chủ app báo đã chuyển %s', vnd_text(p.amount)),
      format('The owner reported a transfer of %s', vnd_text(p.amount)), 'Kiểm tra tài khoản rồi bấm "Đã nhận" nha.',
      'Check your account, then tap "Received".');
  end loop;
  update payouts set owner_proof_key = p_proof_key, owner_paid_at = app_time()
  where id = any (ids) and status = 'disputed' and owner_proof_key is null;
end
$$;

create or replace function vnd_tester_confirm(p_payout_id text, p_received boolean, p_note text default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  p payouts;
  note text := text_within(p_note, 500);
begin
  select * into p from payouts where id = id_within(p_payout_id) and tester_id = me;
  if p.id is null or p_received is null then perform refuse('forbidden'); end if;
  perform lock_profiles(me, p.owner_id);
  perform advance_payout(p.id);
  select * into p from payouts where id = p.id for no key update;
  if p.status = (case when p_received then 'confirmed' else 'disputed' end) then return; end if;
  if p_received and p.status in ('owner_paid', 'overdue', 'disputed') then
    perform close_payout(p.id, 'confirmed');
  elsif not p_received and p.status in ('owner_paid', 'overdue') then
    if note is null then perform refuse_sentence('Hãy ghi rõ lý do.', 'Please give a reason.'); end if;
    update payouts set status = 'disputed', tester_note = note, next_at = null where id = p.id;
    perform tell_about_money(p.owner_id, 'vnd_disputed', format('%s báo chưa nhận %s', p.tester_name, vnd_text(p.amount)),
      format('%s has not received %s', p.tester_name, vnd_text(p.amount)), note, note, '/vnd?tab=owe');
    perform notify_admins('vnd_desk', 'Tester báo chưa nhận tiền', 'A tester has not received a payment', note, note, '{"route": "/vnd"}');
  else
    perform refuse_sentence('Khoản này đã được xử lý rồi.', 'This payment has been settled already.');
  end if;
end
$$;

grant execute on function my_payout_account(), set_payout_account(text, text, text, text, text),
  vnd_owner_mark_paid(text[], text), vnd_tester_confirm(text, boolean, text) to authenticated;
