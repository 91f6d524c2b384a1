-- Votes to dissolve a running group: the majority of the whole group decides.

create or replace function can_open_group_vote(p_group test_groups) returns boolean
language sql stable security definer set search_path = public as $$
  select p_group.status in ('installing', 'active') and not exists (
    select from group_votes where group_id = p_group.id
      and (result is null or closed_at > app_time() - make_interval(hours => group_vote_cooldown_hours)))
  from app_settings
$$;

create or replace function require_voter(p_group test_groups, p_user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if not exists (select from group_members where group_id = p_group.id and user_id = p_user and left_at is null) then
    perform refuse('forbidden');
  elsif p_group.status = 'forming' then
    perform refuse_sentence('Nhóm chưa bắt đầu.', 'The group has not started yet.');
  end if;
end
$$;

create or replace function open_group_vote(p_group uuid, p_reason text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  words text := text_within(p_reason, 300);
  g test_groups := lock_group(p_group, me);
  vote group_votes;
begin
  perform require_voter(g, me);
  select * into vote from group_votes where group_id = g.id and opened_by = me and is_just_done(opened_at) and reason is not distinct from words;
  if found then return jsonb_build_object('result', vote.result); end if;
  if g.ended_at is not null then perform refuse('group_ended'); end if;
  if exists (select from group_votes where group_id = g.id and result is null) then
    perform refuse_sentence('Nhóm đang có biểu quyết rồi.', 'A vote is already in progress.');
  elsif not can_open_group_vote(g) then
    perform refuse_sentence('Vừa có biểu quyết kết thúc, chờ thêm nha.', 'A vote has just ended; please wait.');
  end if;
  insert into group_votes (group_id, opened_by, reason, closes_at)
  select g.id, me, words, app_time() + make_interval(hours => group_vote_hours) from app_settings returning * into vote;
  insert into group_ballots values (vote.id, me, true);
  perform tell_group(g, 'group_vote_opened', 'Nhóm #%s: biểu quyết tan rã', 'Group #%s: a vote to dissolve it', words, words, me);
  perform advance_group(g.id);
  return (select jsonb_build_object('result', result) from group_votes where id = vote.id);
end
$$;

-- As long as the vote is open, a ballot can be changed.
create or replace function cast_group_vote(p_vote uuid, p_agree boolean) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_member();
  g test_groups;
begin
  select group_id into g.id from group_votes where id = p_vote;
  g := lock_group(g.id, me);
  perform require_voter(g, me);
  if exists (select from group_votes where id = p_vote and result is null) then
    insert into group_ballots values (p_vote, me, p_agree) on conflict (vote_id, user_id) do update set agree = excluded.agree;
    perform advance_group(g.id);
  elsif not exists (
    select from group_votes v join group_ballots b on b.vote_id = v.id
    where v.id = p_vote and b.user_id = me and b.agree = p_agree and is_just_done(v.closed_at)
  ) then
    perform refuse_sentence('Biểu quyết này đã đóng.', 'This vote is closed.');
  end if;
  return (select jsonb_build_object('result', result) from group_votes where id = p_vote);
end
$$;

grant execute on function open_group_vote(uuid, text), cast_group_vote(uuid, boolean) to authenticated;
