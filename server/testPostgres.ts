import { execFileSync, spawn } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { Client, type ClientConfig } from 'pg'
import { ruleFiles } from './database.ts'

const programs = process.env.POSTGRES_PATH ?? '/usr/lib/postgresql/15/bin'
export const hasPostgres = existsSync(`${programs}/initdb`)

/** The shell waits for the end of its input: the server and its data go when the process that wanted them ends, in whatever way. */
const script = `
folder=$(mktemp -d) && cd "$folder" || exit 1
initdb -D data -U postgres -A trust -E UTF8 --locale=C.UTF-8 --no-sync >log 2>&1 &&
  pg_ctl -D data -l log -w -o "-k $folder -c listen_addresses= -c fsync=off $1" start >log.start 2>&1 &&
  echo "$folder" && cat || cat log log.start >&2
pg_ctl -D data -m immediate stop >log.stop 2>&1
cd / && rm -rf "$folder"`

/** PostgreSQL refuses to run as root. */
function unprivileged(): { uid?: number; gid?: number } {
  if (process.getuid?.() !== 0) return {}
  const idOf = (option: string) => Number(execFileSync('id', [option, 'postgres'], { encoding: 'utf8' }))
  return { uid: idOf('-u'), gid: idOf('-g') }
}

export interface TestPostgres {
  /** How to reach one of its databases. No port is opened: the socket lies in the server's folder. */
  reach: (database: string) => ClientConfig
  /** What the server has noted so far. */
  log: () => string
  close: () => Promise<void>
}

/** A real PostgreSQL of its own, of the version that hosted projects run. */
export async function startPostgres(settings = ''): Promise<TestPostgres> {
  const shell = spawn('sh', ['-c', script, 'sh', settings], {
    ...unprivileged(), cwd: '/', detached: true, env: { ...process.env, PATH: `${programs}:${process.env.PATH}` },
  })
  const ended = new Promise((resolve) => shell.once('close', resolve))
  let complaint = ''
  shell.stderr.on('data', (part) => { complaint += String(part) })
  const folder = await new Promise<string>((resolve, reject) => {
    shell.stdout.once('data', (line) => resolve(String(line).trim()))
    void ended.then(() => reject(new Error(`PostgreSQL did not start: ${complaint}`)))
  })
  return {
    reach: (database) => ({ host: folder, user: 'postgres', database }),
    log: () => readFileSync(`${folder}/log`, 'utf8'),
    close: async () => {
      shell.stdin.end()
      await ended
    },
  }
}

export async function withClient<T>(options: ClientConfig, run: (client: Client) => Promise<T>): Promise<T> {
  const client = new Client(options)
  await client.connect()
  try {
    return await run(client)
  } finally {
    await client.end()
  }
}

export async function applyRules(client: Client): Promise<void> {
  for (const file of ruleFiles()) {
    await client.query(readFileSync(new URL(file, import.meta.url), 'utf8')).catch((error: unknown) => {
      throw new Error(`${file}: ${String(error)}`, { cause: error })
    })
  }
}
