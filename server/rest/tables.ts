import type { Database, Identity } from '../database.ts'
import { empty, jsonText, readJsonObject } from '../http.ts'
import { databaseRefusal, restRefusal } from './errors.ts'

type Column = { name: string; quoted: string; type: string }
type Table = { quoted: string; columns: Column[] }

const find = `
  select format('public.%I', relname) as quoted, (
    select json_agg(json_build_object('name', attname, 'quoted', quote_ident(attname), 'type', format_type(atttypid, atttypmod)))
    from pg_attribute where attrelid = c.oid and attnum > 0 and not attisdropped
  ) as columns
  from pg_class c
  where relnamespace = 'public'::regnamespace and relkind in ('r', 'v') and relname = $1`

const comparisons: Record<string, string> = { eq: '=', neq: '<>', gt: '>', gte: '>=', lt: '<', lte: '<=' }
const notFilters = new Set(['select', 'order', 'limit', 'offset', 'columns', 'apikey'])

/**
 * The table queries that the application sends. Names are looked up in the catalogue and written as it quotes them,
 * values travel apart from the statement: no text of a request ever becomes SQL.
 */
export function tableQueries(database: Database) {
  return async (name: string, request: Request, url: URL, identity: Identity): Promise<Response> => {
    const [table] = await database.sql<Table>(find, [name])
    if (!table) throw restRefusal(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`)
    const values: string[] = []
    const bind = (value: string) => `$${values.push(value)}::text`

    const wanted = selection(table, url.searchParams.get('select'))
    const conditions = [...url.searchParams].filter(([key]) => !notFilters.has(key))
      .map(([key, filter]) => condition(columnOf(table, key), filter, bind))
    const where = conditions.length === 0 ? '' : ` where ${conditions.join(' and ')}`

    const rows = request.method === 'GET' || request.method === 'HEAD'
      ? `select ${wanted} from ${table.quoted}${where}${order(table, url)}${section(url)}`
      : request.method === 'PATCH'
        ? `update ${table.quoted} set ${await changes(table, request, bind)}${where}`
        : undefined
    if (rows === undefined) throw restRefusal(405, 'PGRST117', `Unsupported HTTP method: ${request.method}`)

    const isUpdate = request.method === 'PATCH'
    const answers = !isUpdate || (request.headers.get('prefer') ?? '').includes('return=representation')
    const statement = !answers ? rows
      : `with found as (${rows}${isUpdate ? ` returning ${wanted}` : ''})
         select count(*)::int as count, coalesce(json_agg(found), '[]')::text as list, (json_agg(found) -> 0)::text as first from found`
    try {
      return await database.as(identity, async (query) => {
        const [found] = await query<{ count: number; list: string; first: string }>(statement, values)
        if (!answers || !found) return empty()
        if (!(request.headers.get('accept') ?? '').includes('vnd.pgrst.object')) return jsonText(found.list)
        // Thrown inside the transaction: an update that met several rows is undone.
        if (found.count !== 1) {
          throw restRefusal(406, 'PGRST116', 'Cannot coerce the result to a single JSON object', `The result contains ${found.count} rows`)
        }
        return jsonText(found.first)
      }, !isUpdate)
    } catch (error) {
      throw databaseRefusal(error, identity)
    }
  }
}

function columnOf(table: Table, name: string): Column {
  const column = table.columns.find((candidate) => candidate.name === name)
  if (!column) throw restRefusal(400, '42703', `column ${name} does not exist`)
  return column
}

function selection(table: Table, list: string | null): string {
  const names = (list ?? '*').split(',').map((name) => name.trim())
  return names.map((name) => (name === '*' ? '*' : columnOf(table, name).quoted)).join(', ')
}

function condition({ quoted, type }: Column, filter: string, bind: (value: string) => string): string {
  const dot = filter.indexOf('.')
  const [operator, value] = [filter.slice(0, dot), filter.slice(dot + 1)]
  const comparison = comparisons[operator]
  if (comparison !== undefined) return `${quoted} ${comparison} ${bind(value)}::${type}`
  if (operator === 'is' && value === 'null') return `${quoted} is null`
  if (filter === 'not.is.null') return `${quoted} is not null`
  throw restRefusal(400, 'PGRST100', `failed to parse filter (${filter})`)
}

/** For example `created_at.desc.nullslast,id`. */
function order(table: Table, url: URL): string {
  const list = url.searchParams.get('order')
  if (list === null) return ''
  return ` order by ${list.split(',').map((part) => {
    const [name = '', ...options] = part.trim().split('.')
    const direction = options.includes('desc') ? ' desc' : ''
    const nulls = options.includes('nullslast') ? ' nulls last' : options.includes('nullsfirst') ? ' nulls first' : ''
    return columnOf(table, name).quoted + direction + nulls
  }).join(', ')}`
}

function section(url: URL): string {
  const count = (name: string) => {
    const text = url.searchParams.get(name)
    if (text === null) return ''
    if (!/^\d{1,9}$/.test(text)) throw restRefusal(400, 'PGRST100', `failed to parse ${name} (${text})`)
    return ` ${name} ${Number(text)}`
  }
  return count('limit') + count('offset')
}

async function changes(table: Table, request: Request, bind: (value: string) => string): Promise<string> {
  const body = await readJsonObject(request)
  const columns = Object.keys(body).map((name) => columnOf(table, name))
  if (columns.length === 0) throw restRefusal(400, 'PGRST102', 'The body names no column')
  const row = `json_populate_record(null::${table.quoted}, ${bind(JSON.stringify(body))}::json)`
  return columns.map(({ quoted }) => `${quoted} = (${row}).${quoted}`).join(', ')
}
