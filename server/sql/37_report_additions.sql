-- Adding pictures and a note to a report that still waits, and how its feedback was typed.

create or replace function max_extra_images() returns int language sql immutable as $$ select 5 $$;

create or replace function add_images_info(p_report uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  r reports;
begin
  select * into r from reports where id = p_report and tester_id = caller();
  if r.id is null then perform refuse('forbidden'); end if;
  return jsonb_build_object('extra_images', r.extra_images, 'max_extra', max_extra_images(), 'comment', r.comment,
    'image_count', (select count(*) from report_images where report_id = r.id));
end
$$;

create or replace function add_report_images(p_report uuid, p_images jsonb, p_comment text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  r reports;
  images jsonb;
  added int;
  note text := text_within(p_comment, 2000);
  note_changed boolean;
  likeness int;
begin
  select * into r from reports where id = p_report and tester_id = caller();
  if r.id is null then perform refuse('forbidden'); end if;
  perform require_tester(r.tester_id, r.app_id);
  select * into r from reports where id = p_report for no key update;
  note_changed := p_comment is not null and note is distinct from r.comment;
  -- Pictures that are there arrived with a call whose answer got lost.
  select coalesce(jsonb_agg(item), '[]'), count(*) into images, added from jsonb_array_elements(coalesce(p_images, '[]')) item
  where not exists (select from report_images where report_id = r.id and public_id = item ->> 'public_id');
  if added > 0 or note_changed then
    if coalesce(r.status not in ('pending', 'suspect') or r.day <> quota_day(), true) then
      perform refuse_sentence('Chỉ thêm được vào báo cáo hôm nay đang chờ duyệt.',
        'You can only add to a report of today that awaits review.');
    elsif r.extra_images + added > max_extra_images() then
      perform refuse_sentence(format('Chỉ thêm được tối đa %s ảnh.', max_extra_images()),
        format('You can add at most %s screenshots.', max_extra_images()));
    end if;
    likeness := greatest(r.max_similarity, store_report_images(r.id, images, true));
    update reports set extra_images = extra_images + added, max_similarity = likeness,
      comment = case when note_changed then note else comment end,
      status = case when likeness > 0 then 'suspect' else status end
    where id = r.id returning * into r;
    perform open_similarity_case(r.id);
  end if;
  return jsonb_build_object('id', r.id, 'added', coalesce(jsonb_array_length(p_images), 0), 'status', r.status,
    'suspect', r.status = 'suspect', 'similarity', r.max_similarity, 'comment_changed', note_changed,
    'image_count', (select count(*) from report_images where report_id = r.id));
end
$$;

-- Marks feedback that was hardly typed by hand, for the owner to judge. It costs no points.
create or replace function record_report_typing(p_report uuid, p_stats jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  r reports;
  len int;
  secs int := round((p_stats ->> 'typing_ms')::numeric / 1000);
  pasted int := (p_stats ->> 'pasted_chars')::int;
begin
  select * into r from reports where id = p_report and tester_id = caller() for no key update;
  if r.id is null then perform refuse('forbidden'); end if;
  len := coalesce(length(r.comment), 0);
  if r.typing_stats is null then
    update reports set typing_stats = text_within(p_stats::text, 1000)::jsonb, typing_flag =
      case when len >= 80 and (pasted * 2 > len or len > 3 * secs) then
        jsonb_build_object('len', len, 'secs', secs, 'pasted', least(pasted, len), 'pastes', (p_stats ->> 'paste_count')::int) end
    where id = r.id;
  end if;
  return jsonb_build_object('feedback_revoked', 0);
end
$$;

grant execute on function add_images_info(uuid), add_report_images(uuid, jsonb, text),
  record_report_typing(uuid, jsonb) to authenticated;
