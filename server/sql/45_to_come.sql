-- What subsystems answer that are still to come. Whoever builds one takes its functions out of here, into files of its
-- own between this one and 90_status.sql.

-- Opens the council's case about a disputed submission and answers its id. Without one a dispute ends as a tie.
create or replace function open_mission_case(p_report uuid) returns uuid language sql immutable as $$ select null::uuid $$;

create or replace function status_council(p_user uuid) returns jsonb language sql immutable as $$
  select '{"council_pending": 0, "council_my_open": 0}'::jsonb
$$;
