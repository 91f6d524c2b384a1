import { Pool } from 'pg'
import { withClient, type TestPostgres } from '../../testPostgres.ts'
import { repeat, type Answer, type Race, type Subsystem } from './race.ts'
import { createWorld } from './world.ts'

/** How long a call may wait for others, in seconds. */
export const longestWait = 2
const connections = 40

export const totals = { played: 0, calls: 0, refused: 0, deadlocks: 0, waits: 0, slowest: 0 }

const endsWith = (code: string) => ({ error }: Answer) => error?.code === code
const isRefusal = endsWith('P0001')
const isDeadlock = endsWith('40P01')
const isWait = endsWith('55P03')
const isBrokenReference = endsWith('23503')

function count(answers: Answer[]): void {
  totals.calls += answers.length
  totals.refused += answers.filter(isRefusal).length
  totals.deadlocks += answers.filter(isDeadlock).length
  totals.waits += answers.filter(isWait).length
  totals.slowest = Math.max(totals.slowest, ...answers.map(({ milliseconds }) => milliseconds))
}

/** Plays a race in a database of its own. Gives the calls that ended as none may, and otherwise expects what must hold. */
async function playOnce(server: TestPostgres, race: Race, subsystems: Subsystem[], patience: number): Promise<Answer[]> {
  const database = `race${totals.played += 1}`
  const administer = (command: string) => withClient(server.reach('postgres'), (admin) => admin.query(command))
  await administer(`create database ${database} template rules`)
  const pool = new Pool({ ...server.reach(database), max: connections, options: `-c lock_timeout=${Math.round(patience * 1000)}` })
  const world = createWorld(pool)
  try {
    for (let round = 0; round < (race.rounds ?? 4); round++) {
      const calls = await race.calls(world)
      await Promise.all(repeat(connections, () => pool.query('select pg_sleep(0.01)')))
      const answers = await Promise.all(calls.map(world.call))
      count(answers)
      const failed = answers.filter((answer) =>
        answer.error && !isRefusal(answer) && !(race.deletes && isBrokenReference(answer)))
      if (failed.length > 0) return failed
      await race.check?.(answers, world)
      if (!race.deletes) for (const subsystem of subsystems) await subsystem.check?.(answers, world)
    }
    for (const [what, query] of subsystems.flatMap(({ sums = {} }) => Object.entries(sums))) {
      const wrong = await world.sql(query)
      if (wrong.length > 0) throw new Error(`${what}: ${JSON.stringify(wrong.slice(0, 5))}`)
    }
    return []
  } finally {
    await pool.end()
    // Only saves space, and a connection may still be closing.
    await administer(`drop database ${database}`).catch(() => undefined)
  }
}

const deadlocksIn = (log: string) => log.match(/DETAIL: {2}Process \d+ waits[^]*?(?=\n\d{4}-.*(STATEMENT|ERROR|LOG): |$)/g) ?? []

/** How many times as long as it should everything takes, because other programs want the processor, too. */
function slowness(): number {
  const span = 300
  const [start, before] = [performance.now(), process.cpuUsage()]
  while (performance.now() - start < span);
  const { user, system } = process.cpuUsage(before)
  return Math.max(1, span * 1000 / (user + system))
}

/** Plays a race and throws when anything went wrong in it. */
export async function play(server: TestPostgres, race: Race, subsystems: Subsystem[]): Promise<void> {
  const logged = server.log().length
  let failed = await playOnce(server, race, subsystems, longestWait)
  // A busy machine makes calls wait as well.
  for (let run = 1; run < 3 && failed.length > 0 && failed.every(isWait); run++) {
    failed = await playOnce(server, race, subsystems, longestWait * slowness())
  }
  if (failed.length === 0) return
  const ends = failed.map((answer) =>
    `${answer.procedure}: ${isWait(answer) ? `waited over ${longestWait} s` : `${answer.error?.code} ${answer.error?.message}`}`)
  const told = [...new Set(ends)].map((end) => `${ends.filter((other) => other === end).length} × ${end}`)
  throw new Error([...told, failed[0]?.error?.where, ...deadlocksIn(server.log().slice(logged)).slice(0, 3)].join('\n'))
}
