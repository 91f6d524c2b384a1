-- Pictures that members keep in the backend's own storage. Everybody owns the folder named after the own id.

-- Pictures of profiles and proofs are shown by their public address; those of bug reports only by signed ones.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('avatars', 'avatars', true, 4194304, '{image/jpeg}'),
  ('proofs', 'proofs', true, 4194304, '{image/jpeg}'),
  ('bug_reports', 'bug_reports', false, 4194304, '{image/jpeg,audio/mp4}')
on conflict (id) do update set allowed_mime_types = excluded.allowed_mime_types;

create or replace function is_admin_session() returns boolean
language sql stable security definer set search_path = public as $$
  select is_admin(auth.uid())
$$;
grant execute on function is_admin_session() to authenticated;

drop policy if exists "members keep files in their own folder" on storage.objects;
create policy "members keep files in their own folder" on storage.objects for all to authenticated
  using (bucket_id in ('avatars', 'proofs', 'bug_reports') and (storage.foldername(name))[1] = auth.uid()::text)
  with check (bucket_id in ('avatars', 'proofs', 'bug_reports') and (storage.foldername(name))[1] = auth.uid()::text);

-- Administrators answer bug reports with pictures in the reporter's folder.
drop policy if exists "administrators share the pictures of bug reports" on storage.objects;
create policy "administrators share the pictures of bug reports" on storage.objects for all to authenticated
  using (bucket_id = 'bug_reports' and is_admin_session())
  with check (bucket_id = 'bug_reports' and is_admin_session());

-- What a decision rests on stays as it was judged, and nothing takes the place of a picture that was missing then. As long
-- as it waits, a new one may follow under the same name.
create or replace function is_evidence(p_bucket text, p_path text) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return p_bucket = 'proofs' and (is_judged_proof(p_path) or is_judged_mission_picture(p_path));
end
$$;
grant execute on function is_evidence(text, text) to authenticated;

drop policy if exists "approved proofs aren't replaced" on storage.objects;
drop policy if exists "approved proofs aren't removed" on storage.objects;
drop policy if exists "evidence isn't added afterwards" on storage.objects;
create policy "evidence isn't added afterwards" on storage.objects as restrictive for insert to authenticated
  with check (not is_evidence(bucket_id, name));
drop policy if exists "evidence isn't replaced" on storage.objects;
create policy "evidence isn't replaced" on storage.objects as restrictive for update to authenticated
  using (not is_evidence(bucket_id, name));
drop policy if exists "evidence isn't removed" on storage.objects;
create policy "evidence isn't removed" on storage.objects as restrictive for delete to authenticated
  using (not is_evidence(bucket_id, name));

-- ---------------------------------------------------------------------------------------------- pictures by address

create or replace function shows_proof(p_link text, p_path text) returns boolean
language sql immutable as $$
  select coalesce(right(split_part(p_link, '?', 1), length('/proofs/' || p_path)) = '/proofs/' || p_path, false)
$$;

-- Whether a key of a store names a file in a member's own folder: `reports`, `icons` and `payments` of the object store,
-- `proofs` and `avatars` of the storage above.
create or replace function is_own_file(p_key text, p_folder text, p_user uuid) returns boolean
language sql immutable as $$
  select coalesce(p_key ~ format('^%s/%s/[A-Za-z0-9_-][A-Za-z0-9_.-]*$', p_folder, p_user), false)
$$;

-- A picture that a client names by its address, or null when it names none. Elsewhere its owner could exchange it after
-- the review, and learn who looks at it.
create or replace function own_picture(p_link text, p_folder text, p_user uuid) returns text
language plpgsql stable security definer set search_path = public as $$
declare
  link text := app_link(p_link);
  stores text[] := (select image_stores from app_settings);
begin
  if link is null or stores = '{}' or exists (
    select from unnest(stores) store
    where starts_with(link, store) and is_own_file(split_part(substr(link, length(store) + 1), '?', 1), p_folder, p_user)
  ) then return link; end if;
  perform refuse_sentence('Link không hợp lệ', 'Invalid link');
  return null;
end
$$;

-- Where accounts that sign in with Google bring their picture from.
create or replace function is_provider_picture(p_link text) returns boolean
language sql immutable as $$
  select coalesce(length(p_link) <= 1000 and p_link ~ '^https://lh\d\.googleusercontent\.com/\S+$', false)
$$;

-- The picture beside a member's name, which every phone loads.
create or replace function is_member_picture(p_link text, p_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select case when p_link is null or is_provider_picture(p_link) then true
    else own_picture(p_link, 'avatars', p_user) is not null end
$$;
grant execute on function is_member_picture(text, uuid) to authenticated;

drop policy if exists "members change their own picture" on profiles;
create policy "members change their own picture" on profiles for update to authenticated
  using (id = auth.uid()) with check (id = auth.uid() and is_member_picture(avatar_url, id));
