// @vitest-environment node
import { afterAll, beforeAll, describe, it } from 'vitest'
import { mixedRace } from './races/runner/mixedRace.ts'
import { longestWait, play, totals } from './races/runner/play.ts'
import type { Subsystem } from './races/runner/race.ts'
import { applyRules, hasPostgres, startPostgres, withClient, type TestPostgres } from './testPostgres.ts'

/**
 * The glob is eager because Vitest needs the names of the races while it collects tests, before
 * any hook has run. The pattern matches only files directly in `races`, so the helpers in
 * `races/runner` aren't taken for subsystems.
 */
const files = import.meta.glob<Subsystem>('./races/*.ts', { eager: true })
const subsystems = Object.values(files)

describe.skipIf(!hasPostgres)('calls from many members at once', () => {
  let server: TestPostgres
  beforeAll(async () => {
    // One server serves every test here, so it's started once, and the rules go into a database of
    // their own named `rules`.
    server = await startPostgres('-c max_connections=60')
    await withClient(server.reach('postgres'), (admin) => admin.query('create database rules'))
    await withClient(server.reach('rules'), async (client) => {
      await applyRules(client)
      await client.query(`update app_settings set quota_gate = false, report_min_interval_sec = 0, perk_reports_per_slot = 0;
        select set_app_clock('2030-01-01 06:00Z' - now())`)
    })
  }, 60_000)
  afterAll(async () => {
    await server.close()
    const { played, calls, refused, deadlocks, waits, slowest } = totals
    console.log(`${played} races, ${calls} calls, ${refused} refused, ${deadlocks} deadlocks, ${waits} waits over ${longestWait} s; `
      + `slowest call ${(slowest / 1000).toFixed(1)} s`)
  }, 60_000)

  // './races/council.ts' gives the name 'council'. A module without races adds no test here, but
  // `play` and `mixedRace` still receive it through `subsystems`.
  for (const [path, { races = [] }] of Object.entries(files)) {
    const name = path.slice('./races/'.length, -'.ts'.length)
    for (const race of races) it(`${name}: ${race.name}`, () => play(server, race, subsystems), 180_000)
  }
  it('all: members act while time settles', () => play(server, mixedRace(subsystems), subsystems), 180_000)
})
