-- Taking part in a mission: joining, sending work, correcting it.

create or replace function refuse_to_join(p_block text, p_mission missions, p_user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  case p_block
    when 'owner' then perform refuse_sentence('Đây là nhiệm vụ app của bạn.', 'This is your own app mission.');
    when 'joined' then perform refuse_sentence('Bạn đã tham gia nhiệm vụ này.', 'You already joined.');
    when 'full' then perform refuse_sentence('Nhiệm vụ đã đủ người.', 'The mission is full.');
    when 'banned' then perform refuse_sentence('Tài khoản đang bị khóa.', 'Your account is suspended.');
    when 'device' then perform refuse_sentence('Thiết bị này không tham gia được (tài khoản phụ / máy ảo).',
      'This device cannot join (secondary account / emulator).');
    when 'same_device' then perform refuse_sentence('Máy này đã có người tham gia nhiệm vụ.',
      'Someone on this device already joined.');
    when 'already_rated' then perform refuse_sentence('Bạn đã nhận xét app này ở nhiệm vụ trước, không tham gia lại được.',
      'You already reviewed this app in an earlier mission, so you can''t join again.');
    when 'no_report' then perform refuse_sentence('Cần ít nhất 1 báo cáo test hợp lệ trong 7 ngày gần đây.',
      'You need at least one valid test report in the last 7 days.');
    when 'no_points' then perform refuse_sentence(
      format('Không đủ điểm để đặt cọc tham gia (cần %s điểm).', p_mission.reward),
      format('Not enough points to deposit and join (needs %s points).', p_mission.reward));
    -- The application reads the number out of the message.
    when 'few_reports' then raise exception using message = mission_reports_missing(p_user)::text, hint = 'few_reports';
    else perform refuse_sentence('Nhiệm vụ không còn nhận người.', 'The mission is not accepting people.');
  end case;
end
$$;

-- A deposit as high as the reward says that the tester means it.
create or replace function join_mission(p_mission uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  m missions := lock_mission(p_mission, me);
  block text := mission_record(m.id, me) ->> 'join_block';
begin
  -- A paid one asks for more than points.
  if m.currency <> 'points' then perform refuse('forbidden'); end if;
  if m.status = 'paused' then perform refuse('mission_paused'); end if;
  if block is not null then perform refuse_to_join(block, m, me); end if;
  perform book_points(me, -m.reward, 'mission_escrow', 'missions', m.id::text, m.title);
  -- The day of joining may stay empty.
  insert into mission_members (mission_id, user_id, deposit, next_day)
  values (m.id, me, m.reward, case when m.kind = 'streak' then day_at(app_time()) + 1 end);
  perform schedule_mission(m.id);
  return mission_record(m.id, me);
end
$$;

-- Refuses what a mission doesn't take, and answers the pictures as they are kept.
create or replace function check_mission_work(p_mission missions, p_user uuid, p_images jsonb, p_comment text, p_choice text)
returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  m missions := p_mission;
  is_proof boolean := m.kind in ('daily', 'streak');
  most_images int := case when is_proof then 10 else 5 end;
  -- A review may have to be longer than usual.
  most_letters int := case when m.kind = 'rating' then greatest(500, 10 * m.min_words) else 2000 end;
  words int := coalesce(cardinality(regexp_split_to_array(p_comment, '\s+')), 0);
begin
  if jsonb_typeof(p_images) is distinct from 'array' or jsonb_array_length(p_images) not between m.min_screens and most_images then
    perform refuse_sentence(format('Bài nộp cần từ %s đến %s ảnh.', m.min_screens, most_images),
      format('A submission needs %s to %s images.', m.min_screens, most_images));
  elsif length(p_comment) > most_letters then
    perform refuse_sentence(format('Ghi chú dài quá %s ký tự.', most_letters),
      format('The note can have at most %s characters.', most_letters));
  elsif words < m.min_words then
    perform refuse_sentence(format('Ghi chú cần ít nhất %s từ.', m.min_words), format('The note needs at least %s words.', m.min_words));
  elsif m.kind = 'ab' and coalesce(p_choice, '') not in ('a', 'b') then
    perform refuse_sentence('Hãy chọn A hoặc B.', 'Please pick A or B.');
  elsif m.kind = 'rating' and coalesce(p_choice, '') !~ '^[1-5]$' then
    perform refuse_sentence('Hãy chấm từ 1 đến 5 sao.', 'Please give 1 to 5 stars.');
  elsif exists (select from jsonb_array_elements(p_images) image where coalesce(btrim(image ->> 'url'), '') = '') then
    perform refuse_sentence('Link không hợp lệ', 'Invalid link');
  end if;
  return (
    select coalesce(jsonb_agg(jsonb_build_object('url', own_picture(image ->> 'url', 'proofs', p_user),
      'path', left(image ->> 'path', 200)) order by place), '[]')
    from jsonb_array_elements(p_images) with ordinality sent (image, place));
end
$$;

create or replace function submit_mission_report(
  p_mission uuid, p_comment text, p_images jsonb, p_choice text default null,
  p_report uuid default null, p_image_url text default null, p_public_id text default null
) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  m missions := lock_mission(p_mission, me);
  note text := text_within(p_comment, 2000);
  work mission_reports;
  replaces boolean;
  pictures jsonb;
  chosen text := case when m.kind in ('rating', 'ab') then p_choice end;
begin
  perform require_device_ok(me);
  if is_strike_locked(me) then perform refuse('strike_locked'); end if;
  if m.status = 'paused' then perform refuse('mission_paused'); end if;
  select * into work from mission_reports
  where mission_id = m.id and user_id = me and status <> 'rejected' and (m.kind <> 'streak' or day = day_at(app_time()))
  order by created_at desc limit 1;
  -- Sent once more after an answer that got lost, it takes the place of what has arrived; after the end that stays as it is.
  if m.status <> 'open' and is_just_done(work.created_at) then return; end if;
  replaces := m.status = 'open' and (work.status = 'pending' or work.status = 'logged' and m.kind = 'streak');
  if replaces is not true and (mission_record(m.id, me) ->> 'can_submit')::boolean is not true then
    perform refuse_sentence('Bạn chưa nộp được cho nhiệm vụ này.', 'You can’t submit to this mission right now.');
  end if;
  pictures := check_mission_work(m, me, p_images, note, chosen);
  if replaces then
    update mission_reports set (comment, images, choice) = (note, pictures, chosen) where id = work.id;
    return;
  end if;

  if m.kind = 'streak' then
    select count(*) + 1 into work.streak_index from mission_reports where mission_id = m.id and user_id = me;
    update mission_members set next_day = case when work.streak_index < m.streak_days then day_at(app_time()) + 1 end
    where mission_id = m.id and user_id = me;
  end if;
  -- Whoever sends again doesn't dispute the last attempt any more.
  update mission_reports set open_until = null where mission_id = m.id and user_id = me and verdict is null;
  insert into mission_reports (mission_id, user_id, streak_index, status, comment, images, choice)
  values (m.id, me, work.streak_index, case when work.streak_index < m.streak_days then 'logged' else 'pending' end, note,
    pictures, chosen)
  returning * into work;
  if work.status = 'pending' then
    update mission_reports set open_until = least(created_at + make_interval(hours => mission_review_hours),
      case when m.kind = 'ab' then m.ends_at end)
    from app_settings where mission_reports.id = work.id;
    perform tell_about_mission(m.owner_id, m, 'mission_report', 'Bài nộp chờ bạn xác nhận', 'A submission awaits your review',
      note, note);
  end if;
  perform schedule_mission(m.id);
end
$$;

-- As long as it waits for the owner. Null keeps the pictures, and the choice.
create or replace function edit_mission_report(
  p_id uuid, p_comment text, p_images jsonb, p_choice text default null, p_image_url text default null, p_public_id text default null
) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  work mission_reports;
  m missions;
begin
  select * into work from mission_reports where id = p_id and user_id = me;
  if work.id is null then perform refuse('forbidden'); end if;
  m := lock_mission(work.mission_id, me);
  select * into work from mission_reports where id = p_id;
  if work.status <> 'pending' then
    perform refuse_sentence('Chủ app đã xem bài này nên không sửa được nữa.', 'This submission has been reviewed and can’t be changed.');
  end if;
  work.comment := text_within(p_comment, 2000);
  work.choice := case when m.kind in ('rating', 'ab') then coalesce(p_choice, work.choice) end;
  work.images := check_mission_work(m, me, coalesce(p_images, work.images), work.comment, work.choice);
  update mission_reports set (comment, choice, images) = (work.comment, work.choice, work.images) where id = work.id;
end
$$;

grant execute on function join_mission(uuid), submit_mission_report(uuid, text, jsonb, text, uuid, text, text),
  edit_mission_report(uuid, text, jsonb, text, text, text) to authenticated;
