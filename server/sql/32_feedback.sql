-- Replies and gifts of points under feedback; test reports, app reviews and mission submissions share them.

create or replace function replies_json(p_subject uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'message', r.message, 'author_name', p.display_name, 'created_at', r.created_at) order by r.created_at), '[]')
  from feedback_replies r join profiles p on p.id = r.author_id where r.subject_id = p_subject
$$;

create or replace function gifts_json(p_subject uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_build_object('amount', g.amount, 'note', g.note, 'from_name', p.display_name,
    'created_at', g.created_at) order by g.created_at), '[]')
  from feedback_gifts g join profiles p on p.id = g.giver_id where g.subject_id = p_subject
$$;

-- Whether a member may give another one points now: {can_gift, gift_available_at, last_gift_amount}.
create or replace function gift_state(p_giver uuid, p_receiver uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  wait interval := (select make_interval(days => gift_cooldown_days) from app_settings);
  last feedback_gifts;
begin
  select * into last from feedback_gifts
  where giver_id = p_giver and receiver_id = p_receiver and created_at > app_time() - wait
  order by created_at desc limit 1;
  return jsonb_build_object('can_gift', last.id is null and p_giver <> p_receiver,
    'gift_available_at', last.created_at + wait, 'last_gift_amount', last.amount);
end
$$;

-- Takes the points from the giver and answers the giver's new balance.
create or replace function send_gift(
  p_giver uuid, p_receiver uuid, p_subject uuid, p_amount int, p_note text, p_route text
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  note text := text_within(p_note, 300);
  state jsonb;
  giver profiles;
  last feedback_gifts;
begin
  perform require_device_ok(p_giver);
  perform require_quota(p_giver, 'gift');
  perform lock_profiles(p_giver, p_receiver);
  select * into giver from profiles where id = p_giver;
  select * into last from feedback_gifts where giver_id = p_giver and receiver_id = p_receiver order by created_at desc limit 1;
  if is_just_done(last.created_at) and (last.subject_id, last.amount) = (p_subject, p_amount) and last.note is not distinct from note
  then return jsonb_build_object('my_points', giver.points); end if;
  state := gift_state(p_giver, p_receiver);
  if p_amount is null or p_amount not between 1 and 10 then
    perform refuse_sentence('Mỗi lần tặng từ 1 đến 10 điểm.', 'You can give 1 to 10 points at a time.');
  elsif coalesce((select is_anonymous from profiles where id = p_receiver), true) or p_giver = p_receiver then
    perform refuse('forbidden');
  elsif not (state ->> 'can_gift')::boolean then
    perform refuse_sentence('Bạn vừa tặng điểm người này rồi, vài ngày nữa tặng tiếp nha.',
      'You gave this tester points a short time ago. Try again in a few days.');
  end if;
  perform book_points(p_giver, -p_amount, 'gift_sent', null, null, note);
  perform book_points(p_receiver, p_amount, 'gift_received', null, null, note);
  insert into feedback_gifts (subject_id, giver_id, receiver_id, amount, note)
  values (p_subject, p_giver, p_receiver, p_amount, note);
  perform notify_user(p_receiver, 'gift',
    format('%s tặng bạn %s điểm', giver.display_name, p_amount),
    format('%s gave you %s points', giver.display_name, p_amount), note, note, jsonb_build_object('route', p_route));
  return jsonb_build_object('my_points', (select points from profiles where id = p_giver));
end
$$;

create or replace function send_reply(
  p_author uuid, p_receiver uuid, p_subject uuid, p_message text, p_kind text, p_route text
) returns void
language plpgsql security definer set search_path = public as $$
declare
  message text := btrim(p_message);
  author_name text := (select display_name from profiles where id = p_author);
begin
  perform require_device_ok(p_author);
  perform require_quota(p_author, 'reply');
  if coalesce(length(message), 0) not between 1 and 500 then
    perform refuse_sentence('Phản hồi cần từ 1 đến 500 ký tự.', 'A reply needs 1 to 500 characters.');
  end if;
  perform lock_profiles(p_author);
  if message = (select r.message from feedback_replies r where subject_id = p_subject and author_id = p_author
      order by created_at desc limit 1) then return; end if;
  insert into feedback_replies (subject_id, author_id, message) values (p_subject, p_author, message);
  perform notify_user(p_receiver, p_kind, format('%s phản hồi góp ý của bạn', author_name),
    format('%s replied to your feedback', author_name), message, message, jsonb_build_object('route', p_route));
end
$$;
