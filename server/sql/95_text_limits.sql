-- The last word on long texts, whatever way they come and whatever a procedure forgot to limit: no column of any table
-- takes more than 20 kB at once. An older, longer value stays as long as nobody changes it.

create or replace function refuse_large_value() returns trigger
language plpgsql as $$
declare
  before jsonb := case when tg_op = 'UPDATE' then to_jsonb(old) else '{}' end;
begin
  if exists (
    select from jsonb_each_text(to_jsonb(new)) as sent (name, value)
    where octet_length(value) > 20000 and value is distinct from before ->> name
  ) then
    perform refuse_sentence('Nội dung này dài quá, bạn viết ngắn lại nha.', 'This text is too long.');
  end if;
  return new;
end
$$;

do $$
declare
  tables record;
begin
  for tables in
    select c.oid::regclass as name, string_agg(quote_ident(attname), ', ') as columns,
      string_agg(format('pg_column_size(new.%I) > 20000', attname), ' or ') as is_large
    from pg_class c join pg_attribute a on a.attrelid = c.oid
    where relnamespace = 'public'::regnamespace and relkind = 'r' and attnum > 0 and not attisdropped and attlen = -1
    group by c.oid
  loop
    execute format('create or replace trigger refuse_large_value before insert or update of %s on %s
      for each row when (%s) execute function refuse_large_value()', tables.columns, tables.name, tables.is_large);
  end loop;
end $$;
