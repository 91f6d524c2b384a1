import { wait } from '../../core/concurrency.ts'

/** The backend refuses a report that follows another one too fast, and a slow upload may end just before a quick one. */
const LEAST_DISTANCE = 5_000
/** A report that gets no answer doesn't hold up the others for good. */
const LONGEST_TURN = 20_000

let nextTurn: Promise<unknown> = Promise.resolve()

/** Sends one report after the other. */
export function inReportTurn<Answer>(send: () => Promise<Answer>): Promise<Answer> {
  const turn = nextTurn.then(send)
  nextTurn = nextTurn.then(() => Promise.race([turn, wait(LONGEST_TURN)])).catch(() => undefined).then(() => wait(LEAST_DISTANCE))
  return turn
}
