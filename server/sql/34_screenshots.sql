-- Screenshots of reports, and the search for pictures that were sent before.

-- How much two pictures have in common, in per cent. Unrelated ones already share half of their 256 bits. Two shots of
-- one screen reach 95, different contents of one screen at most 70, different screens 40.
create or replace function photo_likeness(a bit, b bit) returns int
language sql immutable as $$ select greatest(100 - (bit_count(a # b) * 100 / 128)::int, 0) $$;

-- The average difference of the colours, 0 to 255.
create or replace function color_difference(a bytea, b bytea) returns int
language sql immutable as $$
  select avg(abs(get_byte(a, i) - get_byte(b, i)))::int from generate_series(0, least(length(a), length(b)) - 1) i
$$;

-- The most alike picture that a tester sent before: on the same app within 7 days, on others within 3. The index on
-- tester and day leaves a few hundred to compare.
create or replace function similar_photo(
  p_tester uuid, p_report uuid, p_app uuid, p_day date, p_shape bit, p_colors bytea, out id uuid, out likeness int
) language sql stable security definer set search_path = public as $$
  select i.id, photo_likeness(i.shape, p_shape)
  from app_settings s, report_images i
  where i.tester_id = p_tester and i.day between p_day - 7 and p_day and (i.day >= p_day - 3 or i.app_id = p_app)
    and i.report_id <> p_report and photo_likeness(i.shape, p_shape) >= s.similarity_threshold
    and color_difference(i.colors, p_colors) <= s.similarity_color_max
  order by 2 desc limit 1
$$;

-- Stores pictures and marks those that were sent before. Answers the highest similarity.
create or replace function store_report_images(p_report uuid, p_images jsonb, p_compare boolean) returns int
language plpgsql security definer set search_path = public as $$
declare
  s app_settings;
  r reports;
  item jsonb;
  image report_images;
  next_position int;
  highest int := 0;
begin
  select * into s from app_settings;
  select * into r from reports where id = p_report;
  select coalesce(max(position) + 1, 0) into next_position from report_images where report_id = p_report;

  for item in select * from jsonb_array_elements(p_images) loop
    if coalesce(item ->> 'phash2' !~ '^[0-9a-f]{64}$' or item ->> 'csig' !~ '^[0-9a-f]+$'
        or length(item ->> 'csig') <> 384 or text_within(item ->> 'public_id', 200) is null
        or own_picture(item ->> 'url', 'reports', r.tester_id) is null, true) then
      perform refuse_sentence('Ảnh gửi lên bị thiếu thông tin, hãy chọn lại ảnh.',
        'A screenshot arrived incomplete. Please pick it again.');
    end if;
    image := null;
    image.taken_at := item ->> 'taken_at';
    -- The phone tells no zone: only what is too old in every zone is refused.
    if s.report_image_max_age_hours > 0 and image.taken_at at time zone 'UTC'
        < app_time() - interval '12 hours' - make_interval(hours => s.report_image_max_age_hours) then
      perform refuse_sentence(format('Ảnh chụp đã quá %s giờ. Hãy chụp ảnh mới.', s.report_image_max_age_hours),
        format('A screenshot is older than %s hours. Please take a new one.', s.report_image_max_age_hours));
    end if;
    image.shape := ('x' || (item ->> 'phash2'))::bit(256);
    image.colors := decode(item ->> 'csig', 'hex');
    image.similarity := 0;

    if p_compare then
      select id, coalesce(likeness, 0) into image.similar_to, image.similarity
      from similar_photo(r.tester_id, r.id, r.app_id, r.day, image.shape, image.colors);
      highest := greatest(highest, image.similarity);
    end if;

    insert into report_images (report_id, tester_id, app_id, day, position, public_id, url, width, height, taken_at,
      shape, colors, similarity, similar_to)
    values (r.id, r.tester_id, r.app_id, r.day, next_position, item ->> 'public_id', item ->> 'url',
      (item ->> 'width')::int, (item ->> 'height')::int, image.taken_at, image.shape, image.colors,
      image.similarity, image.similar_to);
    next_position := next_position + 1;
  end loop;
  return highest;
end
$$;
