-- Screenshots by which owners prove their closed test, and its completion.

create or replace function proof_path(p_app apps, p_kind text) returns text
language sql immutable as $$
  select p_app.owner_id || case p_kind when 'group' then '/' else '/completion_' end || p_app.id || '.jpg'
$$;

create index if not exists app_proofs_approved on app_proofs (public_id) where status = 'approved';
drop index if exists app_proofs_certified;
drop function if exists is_certified_proof(text);

-- One that only the phone has approved may come again with a call whose answer got lost.
create or replace function is_judged_proof(p_path text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from app_proofs
    where public_id = p_path and status = 'approved' and not (ocr_ok and reviewer_id is null and is_just_done(created_at)))
$$;

-- When the picture of a proof was last exchanged.
alter table app_proofs add column if not exists file_at timestamptz;
create or replace function proof_file_time(p_path text) returns timestamptz
language sql stable security definer set search_path = public as $$
  select updated_at from storage.objects where bucket_id = 'proofs' and name = p_path
$$;

-- Whether the owner has to show that the community's Google Group may download the app. Somebody else's download
-- shows it too, but for guests: they need no group.
create or replace function group_check(p_app uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  app apps;
  proof app_proofs;
  last_install timestamptz;
  failed boolean;
begin
  select * into app from apps where id = p_app;
  select * into proof from app_proofs where app_id = p_app and kind = 'group' order by created_at desc limit 1;
  select max(i.installed_at) into last_install from app_installs i join profiles p on p.id = i.tester_id
  where i.app_id = p_app and p.id <> app.owner_id and not p.is_anonymous and not is_same_phone(p.id, app.owner_id);
  failed := exists (select from app_blocks where app_id = p_app and created_at > last_install);
  return jsonb_build_object(
    'needed', last_install is null or failed,
    'recheck', failed,
    'shot_ok', coalesce(proof.status in ('pending', 'approved'), false),
    'manual_pending', coalesce(proof.status = 'pending' and proof.manual_review, false)
  );
end
$$;

create or replace function app_group_check(p_app uuid) returns jsonb
language sql security definer set search_path = public as $$ select group_check(p_app) $$;

-- A proof that still waits is replaced by the new picture; a decided one stays in the history.
create or replace function store_proof(
  p_app apps, p_kind text, p_image_url text, p_manual boolean default false, p_ocr_ok boolean default false
) returns void
language plpgsql security definer set search_path = public as $$
declare
  path text := proof_path(p_app, p_kind);
  link text := own_picture(p_image_url, 'proofs', p_app.owner_id);
  waiting uuid := (
    select id from app_proofs
    where app_id = p_app.id and kind = p_kind and (status = 'pending' or p_ocr_ok and not is_judged_proof(path) and status = 'approved')
    limit 1);
begin
  perform require_device_ok(p_app.owner_id);
  if not shows_proof(link, path) then
    perform refuse_sentence('Link không hợp lệ', 'Invalid link');
  end if;
  if waiting is null then
    insert into app_proofs (app_id, kind, image_url, public_id) values (p_app.id, p_kind, link, path)
    returning id into waiting;
  end if;
  update app_proofs set image_url = link, manual_review = p_manual, ocr_ok = p_ocr_ok, created_at = app_time(),
    file_at = proof_file_time(path),
    status = case when p_ocr_ok then 'approved' else 'pending' end,
    reviewed_at = case when p_ocr_ok then app_time() end
  where id = waiting;
end
$$;

-- The phone says whether it read the group's name in the picture. That opens the app, but earns no points: these
-- come with the first tester who could install it, or from an administrator.
create or replace function submit_app_group_proof(
  p_app uuid, p_image_url text, p_public_id text, p_manual boolean default false, p_ocr_ok boolean default false
) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
  is_asked boolean := exists (select from app_proofs where app_id = p_app and kind = 'group' and status = 'pending' and manual_review);
begin
  perform store_proof(app, 'group', p_image_url, coalesce(p_manual, false), coalesce(p_ocr_ok and not p_manual, false));
  if p_manual and not is_asked then
    perform notify_admins('group_shot_manual', format('Ảnh Google Group cần admin xem: %s', app.name),
      format('A Google Group screenshot needs an admin: %s', app.name), null, null, '{"route": "/admin/app-proofs"}');
  end if;
end
$$;

-- The council and then an administrator decide about it.
create or replace function submit_completion_proof(p_app uuid, p_image_url text, p_public_id text) returns void
language plpgsql security definer set search_path = public as $$
declare
  app apps := require_owned_app(p_app);
begin
  -- The same call again, whose answer got lost.
  if exists (select from app_proofs where app_id = p_app and kind = 'completion' and status = 'pending'
      and image_url = p_image_url and is_just_done(created_at)) then return; end if;
  if exists (select from app_proofs where app_id = p_app and kind = 'completion' and status = 'approved') then
    perform refuse_sentence('App này đã được chứng nhận rồi.', 'This app already has its certificate.');
  end if;
  perform from council_cases where app_id = p_app and kind = 'production' and verdict is null for no key update;
  perform store_proof(app, 'completion', p_image_url);
  perform open_production_case(p_app);
end
$$;

-- A tester could install the app: its proof is right, and the owner gets the points of that starter step.
create or replace function confirm_group_proof(p_app apps, out approved boolean, out award text)
language plpgsql security definer set search_path = public as $$
declare
  proof app_proofs;
begin
  approved := false;
  select * into proof from app_proofs where app_id = p_app.id and kind = 'group' order by created_at desc limit 1;
  if proof.id is null or proof.status = 'rejected' then return; end if;
  if proof.status = 'pending' then
    update app_proofs set status = 'approved', reviewed_at = app_time() where id = proof.id;
    approved := true;
    perform notify_user(p_app.owner_id, 'proof_approved', format('Đã xác nhận Google Group của %s', p_app.name),
      format('The Google Group of %s is confirmed', p_app.name), 'Một tester vừa cài được app của bạn.',
      'A tester could install your app.', jsonb_build_object('route', '/apps/' || p_app.id));
  end if;
  award := award_onboarding(p_app.owner_id, 'app');
end
$$;

grant execute on function app_group_check(uuid) to anon, authenticated;
grant execute on function submit_app_group_proof(uuid, text, text, boolean, boolean),
  submit_completion_proof(uuid, text, text) to authenticated;
