-- Apps as administrators review them: what members can't download, proofs, and those whose owners stay away.

create or replace function find_app(p_app text) returns apps
language plpgsql stable security definer set search_path = public as $$
declare
  found_one apps;
begin
  select * into found_one from apps where id = id_within(p_app);
  if found_one.id is null then perform refuse_sentence('Không tìm thấy app này.', 'This app does not exist.'); end if;
  return found_one;
end
$$;

-- ---------------------------------------------------------------------------------------------- blocked apps

create or replace function app_block_list(p_app apps) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_build_object('reporter', p.display_name, 'same_device', is_same_phone(p.id, p_app.owner_id),
    'reason', b.reason, 'created_at', b.created_at) order by b.created_at desc), '[]')
  from app_blocks b join profiles p on p.id = b.reporter_id where b.app_id = p_app.id
$$;

-- Hidden ones first, then those that most people can't download.
create or replace function admin_block_reports() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', a.id, 'name', a.name, 'package_name', a.package_name, 'owner_name', o.display_name, 'owner_email', o.email, 'status', a.status,
      'hidden_at', a.hidden_at, 'reopened_at', a.reopened_at, 'reports', reports, 'block_count', n, 'threshold', s.block_threshold,
      'play_url', a.play_url, 'optin_url', a.optin_url) order by a.status = 'hidden' desc, n desc, a.name), '[]')
    from apps a join profiles o on o.id = a.owner_id, app_settings s, app_block_list(a) reports,
      lateral (select count(*) as n from jsonb_array_elements(reports) r where not (r ->> 'same_device')::boolean) blocks
    where a.status = 'hidden' or a.id in (select app_id from app_blocks));
end
$$;

-- When the app opens again its owner is told, not those who reported it: he has changed nothing.
create or replace function admin_clear_blocks(p_app text, p_reactivate boolean default true) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps;
  reports jsonb;
  is_reopened boolean;
begin
  perform require_admin();
  app := find_app(p_app);
  select * into app from apps where id = app.id for no key update;
  reports := app_block_list(app);
  is_reopened := app.status = 'hidden' and coalesce(p_reactivate, true);
  if reports = '[]' and not is_reopened then return; end if;
  delete from app_blocks where app_id = app.id;
  if is_reopened then
    update apps set status = 'active' where id = app.id;
    perform notify_user(app.owner_id, 'block_cleared', format('Admin đã xóa báo lỗi tải của %s', app.name),
      format('The admin cleared the download reports of %s', app.name), 'App đang nhận tester lại.', 'Your app takes testers again.',
      jsonb_build_object('route', '/apps/' || app.id));
  end if;
  perform log_admin_action('clear_blocks', 'apps', app.id::text, app.name,
    jsonb_build_object('deleted', jsonb_array_length(reports), 'reactivate', is_reopened, 'reports', reports));
end
$$;

create or replace function admin_set_app_status(p_id text, p_status text) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps;
begin
  perform require_admin();
  app := find_app(p_id);
  select * into app from apps where id = app.id for no key update;
  if p_status = 'hidden' and app.status = 'hidden' then return; end if;
  if p_status is distinct from 'hidden' or app.status <> 'active' or app.mode = 'group' and app.group_id is not null then
    perform refuse_sentence('Chỉ ẩn được app đang mở và không trong nhóm đang chạy.', 'Only an open app outside a running group can be hidden.');
  end if;
  update apps set status = 'hidden', hidden_at = app_time() where id = app.id;
  perform notify_user(app.owner_id, 'app_hidden', format('%s đang bị ẩn', app.name), format('%s is hidden', app.name),
    'Admin đã ẩn app này. Bạn sửa lỗi tải rồi mở lại nha.', 'An admin hid this app. Fix the download, then reopen it.',
    jsonb_build_object('route', format('/apps/%s/troubleshoot', app.id)));
  perform log_admin_action('app_status', 'apps', app.id::text, app.name, jsonb_build_object('from', app.status, 'to', p_status));
end
$$;

-- Each app goes by itself: one that can't stays, with the reason.
create or replace function admin_purge_inactive_apps(p_min_days int) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  app record;
  gone jsonb := '[]';
  blocked jsonb := '[]';
begin
  perform require_admin();
  if coalesce(p_min_days, 0) not between 1 and 365 then
    perform refuse_sentence('Số ngày phải từ 1 đến 365.', 'The number of days must be 1 to 365.');
  end if;
  perform pg_advisory_xact_lock(7121); -- a second call finds what the first one left
  for app in
    select id, name, package_name, owner_id, paused_at from apps
    where status = 'draft' and paused_reason = 'inactive' and paused_at <= app_time() - make_interval(days => p_min_days) order by paused_at
  loop
    begin
      -- Its owner may have opened it again by now.
      perform lock_seat(app.owner_id);
      perform from apps where id = app.id and status = 'draft' and paused_at = app.paused_at for update;
      continue when not found;
      gone := gone || jsonb_build_object('name', app.name, 'package', app.package_name, 'owner', app.owner_id, 'told', remove_app(app.id));
    exception when others then
      blocked := blocked || jsonb_build_object('name', app.name, 'reason', case
        when sqlerrm = 'vnd_delete_blocked' then in_callers_language('còn tiền chưa quyết toán', 'money is still to be settled')
        when sqlstate = 'P0001' then sqlerrm
        else in_callers_language('đang bận, thử lại sau', 'busy, try again later') end);
    end;
  end loop;
  if gone <> '[]' then perform log_admin_action('purge_apps', 'apps', null, null, jsonb_build_object('apps', gone)); end if;
  return jsonb_build_object('deleted', jsonb_array_length(gone), 'blocked', blocked);
end
$$;

-- ---------------------------------------------------------------------------------------------- proofs

-- The council's last vote decides a proof, too. It holds the case, so that the proof is read when either of the two is done.
create or replace function lock_proof(p_proof text, p_kind text) returns app_proofs
language plpgsql security definer set search_path = public as $$
declare
  proof app_proofs;
begin
  perform from apps where id = (select app_id from app_proofs where id = id_within(p_proof)) for no key update;
  perform from council_cases where id = (select case_id from app_proofs where id = id_within(p_proof)) for no key update;
  select * into proof from app_proofs where id = id_within(p_proof) and kind = p_kind;
  if proof.id is null then perform refuse_sentence('Không tìm thấy ảnh này.', 'This screenshot does not exist.'); end if;
  return proof;
end
$$;

-- Those that wait come first, and of them the ones that ask for a person.
create or replace function admin_app_group_proofs() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', f.id, 'app_id', f.app_id, 'app_name', a.name, 'package_name', a.package_name, 'owner_name', o.display_name, 'image_url', f.image_url,
      'status', f.status, 'created_at', f.created_at, 'reviewed_at', f.reviewed_at, 'manual_review', f.manual_review, 'ocr_ok', f.ocr_ok,
      'reviewer_name', r.display_name) order by f.status = 'pending' desc, f.status = 'pending' and f.manual_review desc, f.created_at desc), '[]')
    from (
      select * from app_proofs where kind = 'group' and status = 'pending'
      union all
      (select * from app_proofs where kind = 'group' and status <> 'pending' order by reviewed_at desc nulls last limit 100)
    ) f join apps a on a.id = f.app_id join profiles o on o.id = a.owner_id left join profiles r on r.id = f.reviewer_id);
end
$$;
create index if not exists app_proofs_by_status on app_proofs (kind, status, reviewed_at desc);

create or replace function admin_review_app_group_proof(p_proof text, p_approve boolean) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_admin();
  proof app_proofs;
  app apps;
  wanted text := case when p_approve then 'approved' else 'rejected' end;
begin
  if p_approve is null then perform refuse_sentence('Hãy chọn duyệt hoặc từ chối.', 'Approve it or reject it.'); end if;
  proof := lock_proof(p_proof, 'group');
  if proof.status = wanted then return '{"award": null}'; end if;
  if proof.status <> 'pending' then perform refuse_sentence('Ảnh này đã được xử lý rồi.', 'This screenshot has already been decided.'); end if;
  select * into app from apps where id = proof.app_id;
  update app_proofs set status = wanted, reviewer_id = me, reviewed_at = app_time() where id = proof.id;
  perform notify_user(app.owner_id, 'proof_' || wanted,
    case when p_approve then format('Đã xác nhận Google Group của %s', app.name) else format('Ảnh Google Group của %s bị từ chối', app.name) end,
    case when p_approve then format('The Google Group of %s is confirmed', app.name) else format('The Google Group screenshot of %s was rejected', app.name) end,
    null, null, jsonb_build_object('route', '/apps/' || app.id));
  return jsonb_build_object('award', case when p_approve then award_onboarding(app.owner_id, 'app') end);
end
$$;

-- Waits for an administrator: what the council handed over, and what it approved and nobody has checked.
create or replace function awaits_admin(f app_proofs) returns boolean
language sql stable security definer set search_path = public as $$
  select f.council_approved_at is not null and f.admin_checked_at is null or f.status = 'pending' and not exists (
    select from council_cases c where c.id = f.case_id and c.subject_at = f.created_at and c.is_open)
$$;

create or replace function admin_completion_proofs() returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', f.id, 'app_id', f.app_id, 'app_name', a.name, 'package_name', a.package_name, 'owner_name', o.display_name, 'image_url', f.image_url,
      'status', f.status, 'review_note', f.review_note, 'created_at', f.created_at, 'reviewed_at', f.reviewed_at,
      'council_state', case when c.id is null then null when c.is_open then 'voting' when c.escalated_at is not null and c.verdict is null then 'escalated'
        when f.council_approved_at is not null then 'approved' else 'closed' end,
      'votes_yes', votes.yes, 'votes_no', votes.no, 'votes_needed', coalesce(c.votes_to_close, 7), 'closes_at', c.closes_at,
      'escalate_reason', c.escalate_reason, 'notes', votes.notes, 'council_approved_at', f.council_approved_at, 'admin_checked_at', f.admin_checked_at
      ) order by awaits_admin(f) desc, coalesce(c.is_open, false) desc, f.created_at desc), '[]')
    from (
      select * from app_proofs where kind = 'completion' and (status = 'pending' or council_approved_at is not null and admin_checked_at is null)
      union
      (select * from app_proofs where kind = 'completion' and status <> 'pending' order by reviewed_at desc nulls last limit 100)
    ) f join apps a on a.id = f.app_id join profiles o on o.id = a.owner_id
      left join council_cases c on c.id = f.case_id and c.subject_at = f.created_at
      left join lateral (
        select count(*) filter (where not duplicate) as yes, count(*) filter (where duplicate) as no,
          coalesce(jsonb_agg(jsonb_build_object('name', p.display_name, 'note', v.note)) filter (where duplicate), '[]') as notes
        from council_votes v join profiles p on p.id = v.voter_id where v.case_id = c.id) votes on true);
end
$$;

-- Answers the points that the owner got or lost by it.
create or replace function admin_review_completion_proof(p_proof text, p_approve boolean, p_note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_admin();
  proof app_proofs;
  app apps;
  note text := text_within(p_note, 500);
  after app_proofs;
begin
  if p_approve is null then perform refuse_sentence('Hãy chọn duyệt hoặc từ chối.', 'Approve it or reject it.'); end if;
  proof := lock_proof(p_proof, 'completion');
  if not awaits_admin(proof) and proof.status <> 'pending' then
    if proof.status = (case when p_approve then 'approved' else 'rejected' end) then
      return jsonb_build_object('points', case when p_approve and proof.council_approved_at is null then proof.points_paid else 0 end);
    end if;
    perform refuse_sentence('Chứng nhận này đã được xử lý rồi.', 'This certificate has already been decided.');
  end if;
  perform decide_completion_proof(proof.id, p_approve, me, note);
  select * into after from app_proofs where id = proof.id;
  select * into app from apps where id = proof.app_id;
  if after.status <> proof.status then
    perform notify_user(app.owner_id, 'completion_' || after.status,
      case when p_approve then format('%s được chứng nhận production', app.name) else format('Chứng nhận của %s bị từ chối', app.name) end,
      case when p_approve then format('%s is certified for production', app.name) else format('The certificate of %s was rejected', app.name) end,
      note, note, jsonb_build_object('route', '/apps/' || app.id));
  end if;
  return jsonb_build_object('points', after.points_paid - proof.points_paid);
end
$$;

grant execute on function admin_block_reports(), admin_clear_blocks(text, boolean), admin_set_app_status(text, text),
  admin_purge_inactive_apps(int), admin_app_group_proofs(), admin_review_app_group_proof(text, boolean), admin_completion_proofs(),
  admin_review_completion_proof(text, boolean, text) to authenticated;
