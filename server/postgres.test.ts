// @vitest-environment node
import { execFileSync } from 'node:child_process'
import { chownSync, existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Client } from 'pg'
import { expect, it } from 'vitest'
import { ruleFiles } from './database.ts'

const programs = '/usr/lib/postgresql/15/bin'
const isInstalled = existsSync(`${programs}/initdb`)

/** PostgreSQL refuses to run as root. */
const owner = () => {
  if (process.getuid?.() !== 0) return {}
  const idOf = (option: string) => Number(execFileSync('id', [option, 'postgres'], { encoding: 'utf8' }))
  return { uid: idOf('-u'), gid: idOf('-g') }
}

it.skipIf(!isInstalled)(`the rules fit PostgreSQL 15, as hosted projects run it${isInstalled ? '' : ' (not installed here)'}`, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-postgres-'))
  const user = owner()
  if (user.uid !== undefined) chownSync(folder, user.uid, user.gid)
  const run = (program: string, ...parameters: string[]) =>
    execFileSync(`${programs}/${program}`, ['-D', `${folder}/data`, ...parameters], { ...user, cwd: folder, stdio: ['ignore', 'ignore', 'pipe'] })
  run('initdb', '-U', 'postgres', '-A', 'trust', '-E', 'UTF8', '--locale=C.UTF-8')
  // No port is opened: the socket lies in the folder.
  run('pg_ctl', '-w', '-l', `${folder}/log`, '-o', `-c listen_addresses= -k ${folder}`, 'start')
  const client = new Client({ host: folder, user: 'postgres', database: 'postgres' })
  try {
    await client.connect()
    // Twice: a hosted project applies changed rules to the data it has.
    for (const round of ['first', 'second']) {
      for (const file of ruleFiles()) {
        await client.query(readFileSync(new URL(file, import.meta.url), 'utf8')).catch((error: unknown) => {
          throw new Error(`${file}, ${round} time: ${String(error)}`)
        })
      }
    }
    const member = '00000000-0000-4000-8000-000000000001'
    await client.query(`insert into auth.users (id, email) values ('${member}', 'member@example.org')`)
    await client.query(`begin; set local role authenticated; set local request.jwt.claims = '{"sub": "${member}", "role": "authenticated"}'`)
    await client.query('select claim_profile()')
    const { rows } = await client.query('select my_status() as status')
    expect(rows[0].status).toMatchObject({ has_profile: true, id: member })
  } finally {
    await client.end()
    run('pg_ctl', '-m', 'immediate', 'stop')
    rmSync(folder, { recursive: true, force: true })
  }
}, 120_000)
