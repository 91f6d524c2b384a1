-- What administrators did. Names are copied, so that rows outlive members and apps; nobody changes or deletes them.

create table if not exists admin_actions (
  id bigint generated always as identity primary key,
  admin_id uuid,
  admin_name text not null,
  action text not null,
  target_table text,
  target_id text,
  target_name text,
  data jsonb not null default '{}',
  created_at timestamptz not null default app_time()
);
create index if not exists admin_actions_of_target on admin_actions (target_id, id desc);
alter table admin_actions enable row level security;

create or replace function log_admin_action(p_action text, p_table text, p_id text, p_name text, p_data jsonb default '{}') returns void
language sql security definer set search_path = public as $$
  insert into admin_actions (admin_id, admin_name, action, target_table, target_id, target_name, data)
  select id, display_name, p_action, p_table, p_id, p_name, p_data from profiles where id = caller()
$$;

create or replace function admin_audit_log(p_limit int default 100, p_offset int default 0) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform require_admin();
  return (
    select coalesce(jsonb_agg(to_jsonb(a) - '{id,admin_id}'::text[] order by a.id desc), '[]')
    from (select * from admin_actions order by id desc limit least(greatest(p_limit, 0), 500) offset greatest(p_offset, 0)) a);
end
$$;
grant execute on function admin_audit_log(int, int) to authenticated;
