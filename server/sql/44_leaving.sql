-- What leaves for good: apps and accounts.

-- Subsystems settle here what hangs on an app, each with a call of its own, or refuse. Payments come first, since they
-- may refuse; then missions, the council and groups. The app is locked; whoever touches other members locks them together.
create or replace function before_app_leaves(p_app uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps;
begin
  select * into app from apps where id = p_app;
  if app.mode = 'group' and app.group_id is not null then
    perform refuse_sentence('Không xóa được khi nhóm đang chạy.', 'Can’t delete while the group is running.');
  elsif open_missions(app.owner_id, app.id) > 0 then
    perform refuse_sentence('App còn nhiệm vụ đặc biệt chưa kết thúc.',
      'This app still has a special mission that has not ended.');
  end if;
  perform require_no_open_money(p_app => p_app);
  perform end_council_matters(p_app => p_app);
  perform pay_out_missions(array[p_app]);
  perform leave_group_with_app(p_app);
end
$$;

-- The same for an account, in the same order. Afterwards its apps leave one by one: whatever would keep them has to be
-- ended here. They are locked, the profile isn't yet.
create or replace function before_account_leaves(p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  if exists (select from profiles where id = p_user and is_admin) then
    perform refuse_sentence('Quản trị viên không xóa được tài khoản của mình.', 'Administrators can’t delete their account.');
  end if;
  perform require_no_open_money(p_user);
  perform leave_missions(p_user);
  perform end_council_matters(p_user => p_user);
  perform pay_out_missions(array(select id from apps where owner_id = p_user));
  perform leave_group_for_good(p_user);
end
$$;

-- Deletes an app with everything about it, the owner's proof pictures included, and tells its testers to remove it.
-- Answers how many were told.
create or replace function remove_app(p_app uuid) returns int
language plpgsql security definer set search_path = public as $$
declare
  app apps;
  told int;
begin
  perform lock_seat((select owner_id from apps where id = p_app));
  select * into app from apps where id = p_app for update;
  perform before_app_leaves(p_app);
  select count(*) filter (where notify_user(tester_id, 'app_deleted', format('App %s đã bị xóa', app.name),
    format('%s was deleted', app.name), 'Bạn gỡ app này khỏi máy được rồi.', 'You can uninstall it now.', '{"route": "/"}'))
  into told from app_installs where app_id = p_app and removed_at is null and tester_id <> app.owner_id;
  delete from feedback_replies where subject_id in (
    select id from reports where app_id = p_app union all select id from app_reviews where app_id = p_app);
  perform set_config('storage.allow_delete_query', 'true', true);
  delete from storage.objects where bucket_id = 'proofs'
    and name in (select proof_path(app, kind) from unnest(array['group', 'completion']) kind);
  delete from apps where id = p_app;
  return told;
end
$$;

create or replace function delete_app(p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  app apps;
  told int;
begin
  select * into app from apps where id = p_app;
  if app.id is null then return '{"notified": 0}'; end if; -- gone already: the call before lost its answer
  if app.owner_id <> me and not is_admin(me) then perform refuse('forbidden'); end if;
  told := remove_app(p_app);
  if app.owner_id <> me then
    perform log_admin_action('delete_app', 'apps', app.id::text, app.name,
      jsonb_build_object('package', app.package_name, 'owner', app.owner_id, 'told', told));
  end if;
  return jsonb_build_object('notified', told);
end
$$;
grant execute on function delete_app(uuid) to authenticated;

-- Accounts whose pictures the object store still holds. Whoever runs it removes their folders, but for those of payments,
-- and then the row.
create table if not exists removed_accounts (user_id uuid primary key);
alter table removed_accounts enable row level security;

-- Once the profile is locked, nobody can open a case about it any more. Cases are locked before members: whoever finds one
-- that was opened until now gives the profile back first.
create or replace function lock_leaving_profile(p_user uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  loop
    begin
      perform from profiles where id = p_user for update;
      exit when not exists (select from council_cases where p_user in (tester_id, owner_id) and verdict is null);
      raise exception using errcode = 'QV001';
    exception when sqlstate 'QV001' then
      perform end_council_matters(p_user => p_user);
    end;
  end loop;
end
$$;

-- Everything a member owns hangs on the account and goes with it, the files too.
create or replace function delete_my_account() returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := caller();
begin
  perform lock_seat(me);
  perform from apps where owner_id = me order by id for update;
  perform before_account_leaves(me);
  perform remove_app(id) from apps where owner_id = me order by id;
  perform lock_leaving_profile(me);
  perform require_no_open_money(me); -- some may have come until now
  perform set_config('storage.allow_delete_query', 'true', true);
  delete from storage.objects where bucket_id in ('avatars', 'proofs', 'bug_reports') and name like me || '/%';
  insert into removed_accounts values (me) on conflict do nothing;
  perform pg_notify('account_removed', me::text);
  delete from auth.users where id = me;
end
$$;
grant execute on function delete_my_account() to authenticated;
