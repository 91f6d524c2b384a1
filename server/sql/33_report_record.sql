-- A test report as the application reads it, and the lists of reports.

create or replace function report_json(r reports, p_viewer uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  app apps;
  tester profiles;
  owned boolean;
  awaiting boolean := r.status in ('pending', 'suspect');
  gift jsonb := '{}';
begin
  select * into app from apps where id = r.app_id;
  select * into tester from profiles where id = r.tester_id;
  owned := coalesce(app.owner_id = p_viewer, false);
  if owned and r.status not in ('self', 'guest', 'rejected', 'invalid') then
    gift := gift_state(p_viewer, r.tester_id);
  end if;
  return gift || jsonb_build_object(
    'id', r.id, 'app_id', r.app_id, 'app_name', app.name, 'package_name', app.package_name, 'app_icon', app.icon_url,
    'tester_id', r.tester_id, 'tester_name', tester.display_name, 'tester_avatar', tester.avatar_url,
    'tester_device', case when owned then r.tester_device end,
    'typing_flag', case when owned then r.typing_flag end,
    'day', r.day, 'streak_day', r.streak_day, 'status', r.status, 'comment', r.comment,
    'points_awarded', r.points_awarded, 'reject_reason', case
      when r.reject_reason is null and r.rejected_by = 'council'
      then in_callers_language('ảnh trùng hoặc của app khác', 'the screenshot is a duplicate or of another app')
      else r.reject_reason end,
    'rejected_by', r.rejected_by,
    'max_similarity', r.max_similarity, 'created_at', r.created_at, 'reviewed_at', r.reviewed_at,
    'review_deadline', r.review_deadline, 'owner_bonus', r.owner_bonus, 'app_bonus', r.app_bonus,
    'is_owner', owned, 'is_mine', coalesce(r.tester_id = p_viewer, false),
    'can_review', owned and awaiting,
    'can_reject', owned and awaiting and r.review_deadline > app_time(),
    'council_case_id', r.council_case_id, 'council_verdict', r.council_verdict,
    'council_open', r.council_open, 'council_closes_at', r.council_closes_at,
    'images', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', i.id, 'url', i.url, 'public_id', i.public_id, 'width', i.width, 'height', i.height,
        'similarity', i.similarity, 'similar_to_image_id', o.id, 'similar_to_report_id', o.report_id,
        'similar_url', o.url, 'similar_day', o.day, 'similar_app_id', o.app_id, 'similar_app_name', oa.name
      ) order by i.position), '[]')
      from report_images i left join report_images o on o.id = i.similar_to left join apps oa on oa.id = o.app_id
      where i.report_id = r.id),
    'replies', replies_json(r.id),
    'gifts', gifts_json(r.id)
  );
end
$$;

-- The owner and administrators read every report on the app, a tester his own.
create or replace function app_reports(
  p_app uuid, p_limit int default 50, p_before timestamptz default null, p_tester uuid default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := auth.uid();
  sees_all boolean := exists (select from apps where id = p_app and owner_id = viewer)
    or is_admin(viewer);
begin
  perform settle_due();
  return (
    select coalesce(jsonb_agg(report_json(r, viewer) order by r.created_at desc), '[]')
    from (
      select * from reports where app_id = p_app and (sees_all or tester_id = viewer)
        and (p_before is null or created_at < p_before) and (p_tester is null or tester_id = p_tester)
      order by created_at desc limit least(greatest(p_limit, 1), 100)
    ) r
  );
end
$$;

create or replace function my_reports() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := caller();
begin
  perform settle_due();
  return (
    select coalesce(jsonb_agg(report_json(r, viewer) order by r.created_at desc), '[]')
    from (select * from reports where tester_id = viewer order by created_at desc limit 100) r
  );
end
$$;

-- Each report brings the tester's last days on the same app, so that the owner can compare the pictures at once.
create or replace function owner_pending_reports() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  viewer uuid := caller();
begin
  perform settle_due();
  return (
    select coalesce(jsonb_agg(report_json(r, viewer) || jsonb_build_object('prev_days', (
      select coalesce(jsonb_agg(report_json(earlier, viewer) order by earlier.day desc), '[]') from reports earlier
      where earlier.app_id = r.app_id and earlier.tester_id = r.tester_id and earlier.day between r.day - 7 and r.day - 1
    )) order by r.created_at desc), '[]')
    from reports r join apps a on a.id = r.app_id
    where a.owner_id = viewer and r.status in ('pending', 'suspect')
  );
end
$$;

grant execute on function app_reports(uuid, int, timestamptz, uuid) to anon, authenticated;
grant execute on function my_reports(), owner_pending_reports() to authenticated;
