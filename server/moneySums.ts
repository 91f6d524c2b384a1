/** What must hold for all money at any time: queries that find what is wrong, named by what it is. */
export const moneySums = {
  'more left a deposit than came in': `select mission_id from paid_missions where (escrow_of(mission_id)).held < 0`,
  'money was lost or made between two deposits': `
    select source, target from (
      select case kind when 'carry' then other_id else mission_id end as source, case kind when 'carry' then mission_id else other_id end as target,
        case kind when 'carry' then amount else -amount end as amount
      from escrow_moves where kind in ('carry', 'carry_over')) moves
    group by 1, 2 having sum(amount) <> 0`,
  'a tester was paid twice': `
    select id from payouts p where (status = 'admin_paid')::int <> (select count(*) from escrow_moves where kind = 'pay_tester' and other_id = p.id)`,
  'money waits for somebody who has left': `
    select id from payouts where is_open_payout(status) and (select count(*) from profiles where id in (owner_id, tester_id)) < 2`,
  'a deposit was settled while a payout was open': `
    select mission_id from paid_missions pm where settled_at is not null
      and exists (select from payouts where mission_id = pm.mission_id and is_open_payout(status))`,
  'a bank transfer was booked twice, or not at all': `
    select mission_id from paid_missions pm where code in (select code from bank_transfers)
      and (select sum(amount) from bank_transfers t where t.code = pm.code) <> (
        select sum(amount) from escrow_moves m where m.mission_id = pm.mission_id and kind = 'sepay' and other_id is null)`,
  'chips and donations differ': `
    select id from profiles p where chips <> (select coalesce(sum(chips), 0) from donations where user_id = p.id)`,
  'gems came back that were never spent': `select id from profiles where gems_spent < 0`,
}
