-- Donations to the administrator, and what only he does: he hears of transfers, approves, pays, refunds. His functions have
-- no grant, so only the service role reaches them.

alter table app_settings add column if not exists donate_min_vnd int not null default 2000;
alter table app_settings add column if not exists donate_max_vnd int not null default 500000;
-- With ten thousand a chip the smallest donations earned nothing.
do $$
begin
  if exists (select from information_schema.columns where table_schema = 'public' and table_name = 'app_settings'
      and column_name = 'donate_vnd_per_chip' and column_default = '10000') then
    alter table app_settings alter column donate_vnd_per_chip set default 1000;
    update app_settings set donate_vnd_per_chip = 1000 where donate_vnd_per_chip = 10000;
  end if;
end $$;

create table if not exists donation_orders (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  code text not null unique,
  amount bigint not null,
  proof_key text,
  created_at timestamptz not null default app_time(),
  closed_at timestamptz
);
create unique index if not exists donation_orders_open on donation_orders (user_id) where closed_at is null;

create table if not exists donations (
  id uuid primary key default gen_random_uuid(),
  user_id uuid references profiles on delete set null,
  amount bigint not null,
  chips int not null,
  source text not null,
  paid_at timestamptz not null default app_time(),
  thanked_at timestamptz
);
create index if not exists donations_of_user on donations (user_id, paid_at desc);
alter table donation_orders alter column amount type bigint;
alter table donations alter column amount type bigint;
alter table donation_orders enable row level security;
alter table donations enable row level security;

create or replace function donation_order_json(p donation_orders) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('id', p.id, 'code', p.code, 'amount', p.amount, 'transfer_content', p.code, 'proof_key', p.proof_key,
    'chips_preview', p.amount / donate_vnd_per_chip, 'created_at', p.created_at) from app_settings
$$;

-- A member's one open order keeps its code when the amount changes: a transfer may be on its way.
create or replace function donate_start(p_amount int) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
  s app_settings;
  wanted donation_orders;
begin
  select * into s from app_settings;
  if not s.donate_enabled then perform refuse('forbidden');
  elsif p_amount is null or p_amount not between s.donate_min_vnd and s.donate_max_vnd then
    perform refuse_sentence(format('Số tiền phải từ %s đến %s.', vnd_text(s.donate_min_vnd), vnd_text(s.donate_max_vnd)),
      format('The amount must be %s to %s.', vnd_text(s.donate_min_vnd), vnd_text(s.donate_max_vnd)));
  end if;
  insert into donation_orders (user_id, code, amount) values (me, new_transfer_code('QD'), p_amount)
  on conflict (user_id) where closed_at is null do update set amount = excluded.amount
  returning * into wanted;
  return donation_order_json(wanted);
end
$$;

create or replace function donate_proof(p_id text, p_key text) returns void
language plpgsql security definer set search_path = public as $$
declare
  me uuid := require_account();
begin
  if not is_own_file(p_key, 'payments', me) then perform refuse('forbidden'); end if;
  if not exists (select from donation_orders where id = id_within(p_id) and user_id = me) then perform refuse('forbidden'); end if;
  update donation_orders set proof_key = p_key where id = id_within(p_id) and proof_key is distinct from p_key;
  if not found then return; end if;
  perform notify_admins('vnd_desk', 'Có người báo đã ủng hộ', 'Somebody reported a donation', null, null, '{"route": "/donate"}');
end
$$;

create or replace function donate_thanked(p_id text) returns void
language sql security definer set search_path = public as $$
  update donations set thanked_at = app_time() where id = id_within(p_id) and user_id = caller() and thanked_at is null
$$;

create or replace function set_donate_show(p_mode text) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  if coalesce(p_mode, '') not in ('off', 'count', 'badge') then perform refuse('forbidden'); end if;
  update profiles set donate_show = p_mode where id = require_account();
  return jsonb_build_object('donate_show', p_mode);
end
$$;

-- Whoever asks has looked: the entry that points there needs its badge no more.
create or replace function my_donate() returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  me profiles;
  s app_settings;
begin
  select * into me from profiles where id = require_account();
  select * into s from app_settings;
  update profiles set donate_badge = false where id = me.id and donate_badge;
  return jsonb_build_object(
    'enabled', s.donate_enabled, 'chips', me.chips, 'donate_show', me.donate_show, 'vnd_per_chip', s.donate_vnd_per_chip,
    'min_vnd', s.donate_min_vnd, 'max_vnd', s.donate_max_vnd, 'badge', me.donate_badge,
    'bank', jsonb_build_object('code', s.vnd_bank_code, 'account', s.vnd_bank_account, 'holder', s.vnd_bank_holder),
    'pending', (select donation_order_json(o) from donation_orders o where user_id = me.id and closed_at is null),
    'donate_vnd', (select coalesce(sum(amount), 0) from donations where user_id = me.id),
    'recent', (select coalesce(jsonb_agg(entry order by entry ->> 'paid_at' desc), '[]') from (
      select jsonb_build_object('id', id, 'amount', amount, 'chips', chips, 'paid_at', paid_at, 'source', source) as entry
      from donations where user_id = me.id order by paid_at desc limit 20) latest),
    'thanks', (select coalesce(jsonb_agg(
      jsonb_build_object('id', id, 'amount', amount, 'chips', chips, 'paid_at', paid_at, 'source', source) order by paid_at), '[]')
      from donations where user_id = me.id and thanked_at is null));
end
$$;

grant execute on function donate_start(int), donate_proof(text, text), donate_thanked(text), set_donate_show(text), my_donate() to authenticated;

drop function if exists add_donation(uuid, int, text);
create or replace function add_donation(p_user uuid, p_amount bigint, p_source text) returns void
language plpgsql security definer set search_path = public as $$
declare
  earned int := p_amount / (select donate_vnd_per_chip from app_settings);
begin
  perform lock_profiles(p_user);
  insert into donations (user_id, amount, chips, source) values (p_user, p_amount, earned, p_source);
  update profiles set chips = chips + earned where id = p_user;
  perform tell_about_money(p_user, 'donate_thanks', format('Cảm ơn bạn đã ủng hộ %s!', vnd_text(p_amount)),
    format('Thank you for your %s!', vnd_text(p_amount)), format('+%s chip', earned), format('+%s chips', earned), '/donate');
end
$$;
