-- Stars and reviews by members who tested an app long enough.

create or replace function can_review_app(p_app apps, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return p_user is not null and p_app.owner_id <> p_user and p_app.mode = 'pool'
    and not is_same_phone(p_user, p_app.owner_id) and (finished_group_with(p_app.id, p_user) or exists (
      select from reports r
      where r.app_id = p_app.id and r.tester_id = p_user and is_valid_report(r.status)
        and r.streak_day >= (select review_min_days from app_settings)));
end
$$;

create or replace function review_app(p_app uuid, p_stars int, p_text text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  app apps;
  s app_settings;
  words text := text_within(p_text, 2000);
  earlier app_reviews;
  detailed boolean;
begin
  select * into me from profiles where id = require_member() for no key update;
  select * into app from apps where id = p_app;
  select * into s from app_settings;
  select * into earlier from app_reviews where app_id = p_app and reviewer_id = me.id;
  perform require_device_ok(me.id);
  if app.id is null or (earlier.id is null and not can_review_app(app, me.id)) then
    perform refuse_sentence(format('Test app này đủ %s ngày rồi mới đánh giá được.', s.review_min_days),
      format('You can rate this app after testing it for %s days.', s.review_min_days));
  elsif p_stars is null or p_stars not between 1 and 5 then
    perform refuse_sentence('Chọn từ 1 đến 5 sao.', 'Choose 1 to 5 stars.');
  end if;
  detailed := coalesce(cardinality(regexp_split_to_array(words, '\s+')) >= s.review_min_words, false)
    and not coalesce(earlier.rewarded, false);
  insert into app_reviews as r (app_id, reviewer_id, stars, text, rewarded)
  values (p_app, me.id, p_stars, words, detailed)
  on conflict (app_id, reviewer_id) do update set stars = p_stars, text = words, rewarded = r.rewarded or detailed;
  if detailed then
    perform book_points(me.id, s.review_reward_points, 'review_reward', 'apps', p_app::text, app.name);
  end if;
  if earlier.id is null then
    perform notify_user(app.owner_id, 'review_new', format('%s chấm %s %s sao', me.display_name, app.name, p_stars),
      format('%s rated %s %s stars', me.display_name, app.name, p_stars), words, words,
      jsonb_build_object('route', '/apps/' || p_app));
  end if;
  return jsonb_build_object('stars', p_stars, 'rewarded_now', detailed,
    'rewarded', detailed or coalesce(earlier.rewarded, false),
    'reward_points', case when detailed then s.review_reward_points else 0 end);
end
$$;

create or replace function app_reviews_list(p_app uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := auth.uid();
  owned boolean := exists (select from apps where id = p_app and owner_id = viewer);
begin
  return (
    select coalesce(jsonb_agg(case when owned then gift_state(viewer, r.reviewer_id) else '{}' end || jsonb_build_object(
      'id', r.id, 'stars', r.stars, 'text', r.text, 'reviewer_name', p.display_name, 'reviewer_avatar', p.avatar_url,
      'is_mine', coalesce(r.reviewer_id = viewer, false), 'created_at', r.created_at, 'can_reply', owned,
      'replies', replies_json(r.id), 'gifts', gifts_json(r.id)
    ) order by r.created_at desc), '[]')
    from app_reviews r join profiles p on p.id = r.reviewer_id where r.app_id = p_app
  );
end
$$;

-- The review, when the caller owns the reviewed app.
create or replace function require_review_of_mine(p_review uuid) returns app_reviews
language plpgsql stable security definer set search_path = public as $$
declare
  review app_reviews;
begin
  select r.* into review from app_reviews r join apps a on a.id = r.app_id
  where r.id = p_review and a.owner_id = require_member();
  if review.id is null then perform refuse('forbidden'); end if;
  return review;
end
$$;

create or replace function reply_review(p_review uuid, p_message text) returns void
language plpgsql security definer set search_path = public as $$
declare
  review app_reviews := require_review_of_mine(p_review);
begin
  perform send_reply(caller(), review.reviewer_id, review.id, p_message, 'review_reply', '/apps/' || review.app_id);
end
$$;

create or replace function gift_review_points(p_review uuid, p_amount int, p_note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  review app_reviews := require_review_of_mine(p_review);
begin
  return send_gift(caller(), review.reviewer_id, review.id, p_amount, p_note, '/apps/' || review.app_id);
end
$$;

grant execute on function app_reviews_list(uuid) to anon, authenticated;
grant execute on function review_app(uuid, int, text), reply_review(uuid, text), gift_review_points(uuid, int, text)
  to authenticated;
