-- The song that a member gave to everybody: the first play is free, each further one costs a step more, up to a share
-- of the balance.

alter table app_settings
  add column if not exists gift_song_on boolean not null default true,
  add column if not exists gift_song_fee_step int not null default 5,
  add column if not exists gift_song_fee_max_pct int not null default 10;

create table if not exists gift_song_plays (
  user_id uuid primary key references profiles on delete cascade,
  plays int not null default 0
);
alter table gift_song_plays enable row level security;

-- The application works out the same price from the balance it shows: any other rounding, and every play is refused.
create or replace function gift_song_status() returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('on', gift_song_on, 'plays', plays, 'fee_step', gift_song_fee_step,
    'max_pct', gift_song_fee_max_pct,
    'next_fee', least(gift_song_fee_step::bigint * plays, (points::bigint * gift_song_fee_max_pct + 99) / 100))
  from app_settings, (
    select points, coalesce((select plays from gift_song_plays where user_id = id), 0) as plays
    from profiles where id = caller()
  ) me
$$;

drop function if exists gift_song_play(int);
create or replace function gift_song_play(p_fee int, p_try uuid default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  earlier jsonb;
  status jsonb;
  fee int;
begin
  perform lock_profiles(me);
  earlier := answer_of_try(me, p_try);
  if earlier is not null then return earlier; end if;
  status := gift_song_status();
  fee := (status ->> 'next_fee')::int;
  if not (status -> 'on')::boolean then perform refuse('gift_song_off'); end if;
  if p_fee is distinct from fee then perform refuse('gift_song_fee_changed', fee::text); end if;
  perform book_points(me, -fee, 'gift_song');
  insert into gift_song_plays as p values (me, 1) on conflict (user_id) do update set plays = p.plays + 1;
  status := gift_song_status();
  return answer_try(me, p_try, jsonb_build_object('fee', fee, 'plays', status -> 'plays', 'next_fee', status -> 'next_fee'));
end
$$;
grant execute on function gift_song_status(), gift_song_play(int, uuid) to authenticated;
