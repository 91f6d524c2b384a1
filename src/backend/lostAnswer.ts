import { isOutcomeUnknown } from '../core/backendErrors.ts'
import { callProcedure } from './client.ts'

/**
 * For calls that pay or book something. A connection that breaks may lose only the answer: then `find` looks for what
 * the call has done, so that nobody hears of a failure and does it again. It gives undefined when nothing was done.
 */
export async function orFindDone<T>(call: Promise<T>, find: () => Promise<T | undefined>): Promise<T> {
  try {
    return await call
  } catch (error) {
    const done = isOutcomeUnknown(error) ? await find().catch(() => undefined) : undefined
    if (done === undefined) throw error
    return done
  }
}

/** For procedures that do nothing a second time: when the answer got lost, asking again tells whether they succeeded. */
export const callTwiceAtMost = (procedure: string, parameters?: Record<string, unknown>): Promise<unknown> =>
  orFindDone(callProcedure(procedure, parameters), () => callProcedure(procedure, parameters))

/** Where a try stands until it is answered. */
export interface LastTry<Values> {
  read: () => Promise<Values | undefined>
  write: (values?: Values) => Promise<void>
}

function inMemory<Values>(): LastTry<Values> {
  let last: Values | undefined
  return { read: async () => last, write: async (values) => { last = values } }
}

/**
 * For calls that pay each time they are made. When an answer got lost and nothing could be looked up either, the next
 * try looks first: what had gone through isn't paid again. `find` is told of the try in question and of the present one.
 * Where the backend knows a try by its name, it may send that one again.
 */
export const payingOnce = <Values, T>(
  pay: (values: Values) => Promise<T>, find: (tried: Values, present: Values) => Promise<T | undefined>,
  lastTry = inMemory<Values>(),
) => async (values: Values): Promise<T> => {
  const unanswered = await lastTry.read()
  const earlier = unanswered && await find(unanswered, values).catch((error: unknown) => {
    if (isOutcomeUnknown(error)) return find(unanswered, values)
    throw error
  })
  if (earlier === undefined) await lastTry.write(values)
  try {
    const answer = earlier ?? await orFindDone(pay(values), () => find(values, values))
    await lastTry.write()
    return answer
  } catch (error) {
    if (!isOutcomeUnknown(error)) await lastTry.write()
    throw error
  }
}
