import type { Database, Identity } from '../database.ts'
import { empty, jsonText, readJsonObject } from '../http.ts'
import { databaseRefusal, restRefusal } from './errors.ts'

interface Procedure {
  /** Quoted, as are the parameters' names; types are written as SQL writes them. */
  name: string
  parameters: { name: string; quoted: string; type: string; optional: boolean }[]
  givesRows: boolean
  givesNothing: boolean
  readOnly: boolean
}

const find = `
  select format('public.%I', p.proname) as name, p.proretset as "givesRows", p.provolatile <> 'v' as "readOnly",
    p.prorettype = 'void'::regtype as "givesNothing",
    coalesce((
      select json_agg(json_build_object('name', p.proargnames[n], 'quoted', quote_ident(p.proargnames[n]),
        'type', format_type(type, null), 'optional', n > p.pronargs - p.pronargdefaults) order by n)
      from unnest(p.proargtypes::oid[]) with ordinality as arguments(type, n)
    ), '[]') as parameters
  from pg_proc p
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and p.proname = $1`

export function procedureCalls(database: Database) {
  const known = new Map<string, Procedure[]>()

  const matching = async (name: string, given: string[]): Promise<Procedure> => {
    const fits = ({ parameters }: Procedure) =>
      given.every((key) => parameters.some((parameter) => parameter.name === key)) &&
      parameters.every((parameter) => parameter.optional || given.includes(parameter.name))
    let procedure = known.get(name)?.find(fits)
    if (!procedure) {
      known.set(name, await database.sql<Procedure>(find, [name]))
      procedure = known.get(name)?.find(fits)
    }
    if (procedure) return procedure
    const call = `public.${name}(${given.join(', ')})`
    throw restRefusal(404, 'PGRST202', `Could not find the function ${call} in the schema cache`,
      `Searched for the function ${call}, but no matches were found in the schema cache.`)
  }

  /** The database itself turns the JSON members into the parameters' types, and the answer into JSON. */
  return async (name: string, request: Request, identity: Identity): Promise<Response> => {
    const values = await readJsonObject(request)
    const { name: quotedName, parameters, givesRows, givesNothing, readOnly } = await matching(name, Object.keys(values))
    const given = parameters.filter((parameter) => parameter.name in values)
    const call = `${quotedName}(${given.map(({ quoted }) => `${quoted} => input.${quoted}`).join(', ')}) as result`
    const source = given.length === 0 ? call
      : `json_to_record($1::json) as input(${given.map(({ quoted, type }) => `${quoted} ${type}`).join(', ')}), ${call}`
    const answer = givesNothing ? 'null' : givesRows ? `coalesce(json_agg(result), '[]')::text` : 'to_json(result)::text'
    try {
      const [row] = await database.as(identity, (query) => query<{ answer: string | null }>(
        `select ${answer} as answer from ${source}`, given.length === 0 ? [] : [JSON.stringify(values)]), readOnly)
      return givesNothing ? empty() : jsonText(row?.answer ?? 'null')
    } catch (error) {
      throw databaseRefusal(error, identity)
    }
  }
}
