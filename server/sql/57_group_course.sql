-- The way of a group, once it is full: installed, tested day by day, completed, or dissolved before.

create or replace function start_group(p_group uuid, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  g test_groups;
  s app_settings;
begin
  perform close_yesterday_of_group(p_group);
  select * into s from app_settings;
  -- It goes on with those who are there: nobody takes an empty seat any more.
  update test_groups set status = 'installing', size = group_count(id), started_at = p_at,
    install_deadline = p_at + make_interval(hours => s.group_install_hours)
  where id = p_group returning * into g;
  update test_groups set start_day = day_at(g.install_deadline) + 1, end_day = day_at(g.install_deadline) + s.group_days
  where id = p_group returning * into g;
  update group_members m set was_paused = a.status <> 'active'
  from apps a where a.id = m.app_id and m.group_id = g.id and m.left_at is null;
  -- The pool's daily fees no longer reach the apps, so their bonuses end.
  update apps set status = 'active', mode = 'group', group_id = g.id, group_seq = g.seq,
    bonus_active = false, bonus_stopped_reason = null
  where id in (select app_id from group_members where group_id = g.id and left_at is null);
  perform tell_group(g, 'group_formed', 'Nhóm #%s bắt đầu', 'Group #%s is starting',
    format('Cài app của mọi thành viên trong %s giờ nha.', s.group_install_hours),
    format('Install every member’s app within %s hours.', s.group_install_hours));
end
$$;

-- Gold bars that groups give: nobody gets more than two with those in deposit.
create or replace function give_group_bar(p_user uuid) returns void
language sql security definer set search_path = public as $$
  select book_gold(id, 1, 'group_gift') from profiles where id = p_user and gold_bars + gold_held < 2
$$;

-- The time to install is over. The days under lock are judged for nobody.
create or replace function open_group_tests(p_group test_groups) returns void
language plpgsql security definer set search_path = public as $$
declare
  late record;
  fine record;
begin
  for late in
    select i.* from group_installs(p_group.id, p_group.install_deadline) i where i.done < i.required and not is_locked(i.user_id)
  loop
    update group_members set penalized = true where group_id = p_group.id and user_id = late.user_id;
    select * into fine from quota_fine(late.user_id, day_at(p_group.install_deadline), late.required - late.done, late.required);
    perform book_points(late.user_id, -fine.cut, 'quota_penalty', 'test_groups', p_group.id::text,
      format('Nhóm #%s: cài %s/%s app', p_group.seq, late.done, late.required));
    perform tell_about_group(late.user_id, p_group, 'group_install_penalty', 'Nhóm #%s: cài thiếu app', 'Group #%s: apps not installed',
      format('Bạn cài %s/%s app: −%s điểm.', late.done, late.required, fine.cut),
      format('You installed %s of %s apps: −%s points.', late.done, late.required, fine.cut));
  end loop;
  update test_groups set status = 'active' where id = p_group.id;
  if p_group.kind = 'std' then
    perform give_group_bar(user_id) from group_members where group_id = p_group.id and left_at is null;
  end if;
  perform tell_group(p_group, 'group_active', 'Nhóm #%s bắt đầu test', 'Group #%s starts testing',
    format('Từ ngày %s, test mọi app của nhóm mỗi ngày.', to_char(p_group.start_day, 'DD/MM')),
    format('From %s on, test all its apps every day.', to_char(p_group.start_day, 'DD/MM')));
end
$$;

create or replace function complete_group(p_group test_groups, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform close_yesterday_of_group(p_group.id);
  update test_groups set status = 'completed', ended_at = p_at where id = p_group.id;
  perform close_group_vote(p_group, 'failed', p_at);
  update apps set status = 'completed', mode = 'pool', group_id = null, group_seq = null where group_id = p_group.id;
  update group_members set holds_seat = false where group_id = p_group.id;
  perform return_deposit(p_group.id, user_id) from group_members where group_id = p_group.id and left_at is null;
  if p_group.kind = 'mam_non' then
    perform give_group_bar(user_id) from group_members where group_id = p_group.id and left_at is null and not penalized;
  end if;
  perform count_in_daily_run(p_group.end_day, '{"groups_completed": 1}');
  perform tell_group(p_group, 'group_completed', 'Nhóm #%s đã hoàn thành', 'Group #%s is finished',
    'App của mọi người đã xong closed test. Chấm sao cho app của các thành viên nha.',
    'Everyone’s app has completed its closed test. Now rate the members’ apps.');
end
$$;

-- The app goes back to everybody. It stays open only where that costs nothing: an owner agrees to fees himself.
create or replace function return_app_to_pool(p_member group_members) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  app apps;
begin
  update apps set mode = 'pool', group_id = null, group_seq = null
  where id = p_member.app_id and group_id = p_member.group_id returning * into app;
  if p_member.was_paused or app.production_at is not null and (select production_day_fee from app_settings) > 0
    or app_day_fee((select count(*) from apps where owner_id = any (fee_accounts(app.owner_id)) and status = 'active' and mode = 'pool')) > 0
  then
    perform pause_app(app.id, 'group');
    return false;
  end if;
  return true;
end
$$;

-- A running group lets a member go, who owes nothing more on this day. Answers whether the app stays open.
create or replace function release_member(p_group uuid, p_user uuid, p_at timestamptz) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  member group_members;
begin
  update group_members set holds_seat = false, released_on = day_at(p_at)
  where group_id = p_group and user_id = p_user returning * into member;
  return return_app_to_pool(member);
end
$$;

-- Its open vote is counted anew, without him.
create or replace function leave_running_group(p_group uuid, p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform close_yesterday_of_group(p_group);
  delete from group_ballots b using group_votes v
  where v.id = b.vote_id and v.group_id = p_group and v.result is null and b.user_id = p_user;
  perform release_member(p_group, p_user, app_time());
  update group_members set left_at = app_time() where group_id = p_group and user_id = p_user;
end
$$;

-- Whoever broke the group pays for its early end, as far as there was a deposit.
create or replace function dissolve_group(p_group test_groups, p_at timestamptz) returns void
language plpgsql security definer set search_path = public as $$
declare
  member group_members;
  is_open boolean;
begin
  perform close_yesterday_of_group(p_group.id);
  update test_groups set status = 'dissolved', ended_at = p_at where id = p_group.id;
  perform close_group_vote(p_group, 'failed', p_at);
  for member in select * from group_members where group_id = p_group.id and left_at is null order by user_id loop
    is_open := release_member(p_group.id, member.user_id, p_at);
    if member.penalized and member.deposit > 0 then
      update group_members set gold_result = 'lost' where group_id = p_group.id and user_id = member.user_id;
      update profiles set gold_held = gold_held - member.deposit where id = member.user_id;
      perform book_gold(id, -least(gold_bars, 2), 'group_penalty') from profiles where id = member.user_id and gold_bars > 0;
    else
      perform return_deposit(p_group.id, member.user_id);
    end if;
    perform tell_about_group(member.user_id, p_group, 'group_dissolved', 'Nhóm #%s đã tan rã', 'Group #%s was dissolved',
      case when is_open then 'App của bạn đã về Pool.' else 'App của bạn đang tạm dừng, mở lại lúc nào cũng được.' end,
      case when is_open then 'Your app is back in the Pool.' else 'Your app is paused; you can open it again at any time.' end);
  end loop;
end
$$;

-- The vote that is open, if any.
create or replace function close_group_vote(p_group test_groups, p_result text, p_at timestamptz) returns void
language sql security definer set search_path = public as $$
  update group_votes set result = p_result, closed_at = p_at where group_id = p_group.id and result is null
$$;

-- ---------------------------------------------------------------------------------------------- leaving for good

-- Whoever deletes the account or the app that waits for a group leaves the group; `lock_seat` has locked it.
create or replace function leave_group_for_good(p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  g test_groups := group_of(p_user);
begin
  if g.id is null then return; end if;
  if g.status = 'forming' then perform give_up_seat(g.id, p_user);
  else perform leave_running_group(g.id, p_user); end if;
  perform advance_group(g.id);
end
$$;

create or replace function leave_group_with_app(p_app uuid) returns void
language sql security definer set search_path = public as $$
  select leave_group_for_good(user_id) from group_members where app_id = p_app and holds_seat
$$;
