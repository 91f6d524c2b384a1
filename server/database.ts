import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { PGlite } from '@electric-sql/pglite'
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto'
import { todayQuotaDayKey } from '../src/core/formats.ts'
import { hashPassword } from './auth/passwords.ts'

export const demoPassword = 'quorvel12'

export type Query = <Row = Record<string, unknown>>(sql: string, values?: unknown[]) => Promise<Row[]>

/** In whose name the database is asked: the role and the claims of a token. */
export interface Identity {
  role: 'anon' | 'authenticated' | 'service_role'
  claims: Record<string, unknown>
  /** What the caller reads, as browsers say it: "vi,en;q=0.5". */
  language?: string
}

export interface Database {
  /** As the owner of all data, past every rule. */
  sql: Query
  /** One transaction with the caller's rights; row-level security decides what it sees. */
  as: <Answer>(identity: Identity, run: (query: Query) => Promise<Answer>, readOnly?: boolean) => Promise<Answer>
  /** Gives the payloads that triggers send to a channel. */
  listen: (channel: string, listener: (payload: string) => void) => Promise<void>
  close: () => Promise<void>
}

const extensions = { pgcrypto }
/** Small on purpose: setting aside as much memory as a real server takes most of the time of a start. */
const settings = {
  extensions,
  initDbStartParams: ['--wal-segsize=1'],
  postgresqlconf: ['shared_buffers=16MB', 'max_connections=10', 'min_wal_size=2MB', 'wal_recycle=off'],
}

const here = fileURLToPath(new URL('.', import.meta.url))
const snapshots = fileURLToPath(new URL('../node_modules/.cache/quorvel-backend/', import.meta.url))

const sqlFiles = (folder: string): string[] =>
  readdirSync(join(here, folder)).filter((name) => name.endsWith('.sql')).sort().map((name) => `${folder}/${name}`)

export const ruleFiles = (): string[] => ['local/platform.sql', ...sqlFiles('sql')]

function fingerprint(files: string[], more = ''): string {
  const hash = createHash('sha256').update(more)
  for (const file of files) hash.update(file).update(readFileSync(join(here, file)))
  return hash.digest('hex').slice(0, 24)
}

/** Opens the database kept in a data folder, made anew when there is none. Changed rules are applied to old data. */
export async function openDatabase(dataFolder: string): Promise<Database> {
  const folder = join(dataFolder, 'database')
  const appliedRules = join(dataFolder, 'rules')
  const isNew = !existsSync(appliedRules)
  if (isNew) rmSync(folder, { recursive: true, force: true })
  mkdirSync(folder, { recursive: true })
  const pglite = await PGlite.create({ ...settings, dataDir: folder, relaxedDurability: true })
  const rules = fingerprint(ruleFiles())
  if (isNew) {
    await build(pglite, true)
  } else if (readFileSync(appliedRules, 'utf8') !== rules) {
    console.log('The rules have changed: applying them to the data that is there')
    await applyRules(pglite).catch((error: unknown) => {
      throw new Error(`The new rules do not fit the old data; start with --fresh to begin anew. ${String(error)}`)
    })
    await refuseMissingColumns(pglite)
  }
  writeFileSync(appliedRules, rules)
  return connect(pglite)
}

/** `create table if not exists` leaves a table that is there as it is: what joins it later needs a line of its own. */
async function refuseMissingColumns(old: PGlite): Promise<void> {
  const columnsOf = async (database: PGlite) => (await database.query<{ name: string }>(
    `select table_name || '.' || column_name as name from information_schema.columns where table_schema = 'public'`)).rows.map(({ name }) => name)
  const fresh = await preparedPGlite({ demo: false })
  const known = new Set(await columnsOf(old))
  const missing = (await columnsOf(fresh)).filter((name) => !known.has(name))
  await fresh.close()
  if (missing.length > 0) throw new Error(`Add these with "alter table … add column if not exists": ${missing.join(', ')}`)
}

export const openMemoryDatabase = async (options: { demo: boolean }): Promise<Database> => connect(await preparedPGlite(options))

/** A database in memory with all rules. Its first state is kept as a file, so that the next one opens fast. */
export async function preparedPGlite({ demo }: { demo: boolean }): Promise<PGlite> {
  const files = [...ruleFiles(), ...(demo ? sqlFiles('demo') : [])]
  const noon = demo ? noonOfQuotaDay() : undefined
  const snapshot = join(snapshots, `${fingerprint(files, noon)}.tar`)
  const isKept = existsSync(snapshot)
  const pglite = await PGlite.create(isKept ? { extensions, loadDataDir: blobOf(readFileSync(snapshot)) } : settings)
  if (!isKept) {
    await build(pglite, demo, noon)
    await keepSnapshot(pglite, snapshot)
  }
  if (noon) await pglite.query(`select set_app_clock($1::timestamptz - now())`, [noon])
  return pglite
}

/**
 * In Vietnam, where the demo community lives: whoever tries it out for an hour meets no end of a day. It is the noon of the
 * present quota day, which phones tell by their own clocks.
 */
const noonOfQuotaDay = (): string => `${todayQuotaDayKey()} 05:00Z`

/** Gives the bytes in one piece; Node's own blobs take a second for the many small ones that they copy. */
const blobOf = (bytes: Buffer): Blob => Object.assign(new Blob(), { arrayBuffer: async () => bytes.buffer })

async function keepSnapshot(pglite: PGlite, path: string): Promise<void> {
  mkdirSync(snapshots, { recursive: true })
  for (const name of readdirSync(snapshots)) {
    const old = join(snapshots, name)
    if (Date.now() - (statSync(old, { throwIfNoEntry: false })?.mtimeMs ?? 0) > 3_600_000) rmSync(old, { force: true })
  }
  // Templates for further databases, half of it all, and nobody makes any.
  for (const template of ['template0', 'template1']) {
    await pglite.exec(`alter database ${template} is_template false`)
    await pglite.exec(`drop database ${template}`)
  }
  // The second checkpoint drops the log that the first one still needed.
  await pglite.exec('checkpoint; checkpoint')
  const dump = await pglite.dumpDataDir('none')
  // Renamed when it is whole: several test processes may be making it at the same time.
  const unfinished = `${path}.${process.pid}`
  writeFileSync(unfinished, new Uint8Array(await dump.arrayBuffer()))
  renameSync(unfinished, path)
}

/** `time` is when the demo community begins; without it that is now. */
async function build(pglite: PGlite, demo: boolean, time?: string): Promise<void> {
  await applyRules(pglite)
  if (!demo) return
  if (time) await pglite.query(`select set_app_clock($1::timestamptz - now())`, [time])
  await applyFiles(pglite, sqlFiles('demo'))
  await pglite.query(`update auth.users set encrypted_password = $1 where encrypted_password = 'demo'`,
    [await hashPassword(demoPassword)])
}

async function applyRules(pglite: PGlite): Promise<void> {
  await applyFiles(pglite, ruleFiles())
  await pglite.exec('select realtime.follow_publication()')
}

async function applyFiles(pglite: PGlite, files: string[]): Promise<void> {
  for (const file of files) {
    const text = readFileSync(join(here, file), 'utf8')
    try {
      await pglite.exec(text)
    } catch (error) {
      const position = error instanceof Error && 'position' in error ? Number(error.position) : 0
      const line = text.slice(0, position).split('\n').length
      throw new Error(`server/${file}:${line}: ${error instanceof Error ? error.message : String(error)}`, { cause: error })
    }
  }
}

function connect(pglite: PGlite): Database {
  return {
    sql: async <Row>(text: string, values?: unknown[]) => (await pglite.query<Row>(text, values)).rows,
    as: (identity, run, readOnly = false) => pglite.transaction(async (transaction) => {
      const query: Query = async <Row>(text: string, values?: unknown[]) => (await transaction.query<Row>(text, values)).rows
      await query(
        `select set_config('transaction_read_only', $1, true), set_config('request.jwt.claims', $2, true), set_config('role', $3, true),
          set_config('request.headers', $4, true)`,
        [readOnly ? 'on' : 'off', JSON.stringify(identity.claims), identity.role,
          JSON.stringify({ 'accept-language': identity.language })])
      return run(query)
    }),
    listen: async (channel, listener) => { await pglite.listen(channel, listener) },
    close: () => pglite.close(),
  }
}
