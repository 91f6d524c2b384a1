-- What becomes of a submission: accepted by its owner, by time or by the council, whose verdict can be turned round.

create or replace function tell_about_mission(
  p_user uuid, p_mission missions, p_kind text, p_vi text, p_en text, p_body_vi text default null, p_body_en text default null
) returns void
language sql security definer set search_path = public as $$
  select notify_user(p_user, p_kind, p_vi || ': ' || p_mission.title, p_en || ': ' || p_mission.title, p_body_vi, p_body_en,
    jsonb_build_object('route', '/missions/' || p_mission.id))
$$;

-- Votes earn nothing before they are counted, and never when their mission ended before its time. Of several attempts one
-- counts, though an appeal may be won when the next one has been sent, rejected or accepted: the other stays as a record,
-- and there is nothing left to dispute about it.
create or replace function accept_mission_report(p_report uuid, p_at timestamptz, p_auto boolean default false) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
  m missions;
begin
  select * into r from mission_reports where id = p_report;
  select * into m from missions where id = r.mission_id;
  if m.kind = 'ab' and m.status = 'finished' and m.votes_a is null
    or exists (select from mission_reports where mission_id = m.id and user_id = r.user_id and status = 'accepted') then
    update mission_reports set status = 'logged', open_until = null where id = r.id;
    return;
  end if;
  update mission_reports set status = 'accepted', reviewed_at = p_at, auto_accepted = p_auto, open_until = null
  where id = r.id;
  update mission_reports set status = 'logged', open_until = null
  where mission_id = m.id and user_id = r.user_id
    and (status = 'pending' or status = 'rejected' and disputed_at is null and open_until is not null);
  if m.kind = 'ab' then
    -- Where the count found no vote, one that a verdict accepts later decides.
    update missions set winner = r.choice, votes_a = (r.choice = 'a')::int, votes_b = (r.choice = 'b')::int
    where id = m.id and votes_a + votes_b = 0;
    if found or m.winner is not null then perform pay_vote(r.id); end if;
    return;
  end if;
  perform return_mission_deposit(m.id, r.user_id);
  perform pay_mission_report(r.id, m.reward);
  if m.kind = 'rating' then update profiles set play_stars = play_stars + 1 where id = r.user_id; end if;
  perform tell_about_mission(r.user_id, m, 'mission_accepted', 'Bài của bạn được chấp nhận', 'Your submission was accepted',
    case when m.currency = 'points' then format('+%s điểm, cọc đã hoàn lại.', m.reward) end,
    case when m.currency = 'points' then format('+%s points, and your deposit is back.', m.reward) end);
end
$$;

-- Takes back what an accepted submission brought, as far as the tester still has it.
create or replace function take_back_mission_reward(p_report uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
  m missions;
  taken int;
  deposit_taken int;
begin
  select * into r from mission_reports where id = p_report;
  select * into m from missions where id = r.mission_id;
  taken := -book_points(r.user_id, -greatest(r.points, 0), 'mission_reward', 'missions', m.id::text, m.title);
  select -book_points(r.user_id, -refunded, 'mission_refund', 'missions', m.id::text, m.title) into deposit_taken
  from mission_members where mission_id = m.id and user_id = r.user_id;
  update missions set paid = paid - taken where id = m.id;
  update mission_members set earned = earned - r.points, deposit = deposit_taken, refunded = 0
  where mission_id = m.id and user_id = r.user_id;
  update mission_reports set points = 0 where id = r.id;
  if m.currency = 'vnd' then
    perform cancel_payout_of(r.id), take_back_gem_stake(m.id, r.user_id);
  end if;
  if m.kind = 'rating' then
    update profiles set play_stars = greatest(play_stars - 1, 0) where id = r.user_id;
  end if;
end
$$;

-- The time that the losing side has to appeal.
create or replace function mission_appeal_time() returns interval language sql immutable as $$ select interval '72 hours' $$;

drop function if exists apply_mission_verdict(uuid, text, boolean);
create or replace function apply_mission_verdict(p_report uuid, p_verdict text, p_final boolean, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
  m missions;
  loser uuid;
begin
  select * into r from mission_reports where id = p_report;
  select * into m from missions where id = r.mission_id;
  if p_verdict = 'tester' then
    loser := m.owner_id;
    if r.status <> 'accepted' then perform accept_mission_report(r.id, p_at); end if;
  elsif p_verdict = 'owner' then
    loser := r.user_id;
    if r.status = 'accepted' then perform take_back_mission_reward(r.id); end if;
    update mission_reports set status = 'rejected' where id = r.id;
    -- An attempt that was found good, too, now counts instead.
    perform accept_mission_report(id, p_at) from mission_reports
    where mission_id = m.id and user_id = r.user_id and status = 'logged' and verdict = 'tester';
  elsif m.status = 'finished' or m.kind = 'streak' then
    perform return_mission_deposit(m.id, r.user_id); -- there is no other way to earn it back
  end if;
  perform book_points(loser, -council_dispute_penalty, 'council_dispute_lost', 'missions', m.id::text, m.title)
  from app_settings where loser is not null;
  update mission_reports set verdict = p_verdict, open_until =
    case when p_verdict = 'owner' and m.kind <> 'ab' and not p_final then p_at + mission_appeal_time() end
  where id = r.id;
end
$$;

-- Carries out a verdict about a disputed submission: 'tester', 'owner' or 'tie'. The council calls it when a case closes,
-- and with p_final when an appeal has turned the verdict round: that one can't be appealed. p_at: when the verdict was due.
drop function if exists settle_mission_dispute(uuid, text, boolean);
create or replace function settle_mission_dispute(
  p_report uuid, p_verdict text, p_final boolean default false, p_at timestamptz default app_time()
) returns void
language plpgsql security definer set search_path = public as $$
declare
  r mission_reports;
begin
  select * into r from mission_reports where id = p_report;
  if r.id is null then return; end if;
  perform lock_mission_at(r.mission_id, p_at, r.user_id);
  select * into r from mission_reports where id = p_report;
  if r.disputed_at is null or r.verdict = p_verdict then return; end if;
  perform apply_mission_verdict(r.id, p_verdict, p_final, p_at);
  perform refund_mission(r.mission_id);
  perform schedule_mission(r.mission_id, p_at);
end
$$;

-- Keeps the reward for a submission while an appeal about it is under way.
create or replace function hold_mission_reward(p_report uuid, p_until timestamptz) returns void
language plpgsql security definer set search_path = public as $$
begin
  update mission_reports set open_until = p_until where id = p_report and status = 'rejected';
  perform schedule_mission(mission_id) from mission_reports where id = p_report;
end
$$;
