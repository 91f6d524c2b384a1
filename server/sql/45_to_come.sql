-- What subsystems answer that are still to come. Whoever builds one takes its functions out of here, into files of its
-- own between this one and 90_status.sql.

create or replace function status_missions(p_user uuid) returns jsonb language sql immutable as $$
  select '{"missions_open": 0, "missions_joined": 0, "mission_pending_reviews": 0, "mission_my_pending": 0}'::jsonb
$$;

create or replace function status_groups(p_user uuid) returns jsonb language sql immutable as $$
  select '{"group_id": null, "group_seq": null, "group_status": null, "group_needs_rating": 0, "group_queue_count": 0,
    "in_group_queue": false}'::jsonb
$$;

create or replace function hub_groups(p_user uuid) returns jsonb language sql immutable as $$
  select '{"groups_completed": 0}'::jsonb
$$;

create or replace function status_council(p_user uuid) returns jsonb language sql immutable as $$
  select '{"council_pending": 0, "council_my_open": 0}'::jsonb
$$;
