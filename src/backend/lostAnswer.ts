import { isNetworkError } from '../core/backendErrors.ts'
import { callProcedure } from './client.ts'

/**
 * For calls that pay or book something. A connection that breaks may lose only the answer: then `find` looks for what
 * the call has done, so that nobody hears of a failure and does it again. It gives undefined when nothing was done.
 */
export async function orFindDone<T>(call: Promise<T>, find: () => Promise<T | undefined>): Promise<T> {
  try {
    return await call
  } catch (error) {
    const done = isNetworkError(error) ? await find().catch(() => undefined) : undefined
    if (done === undefined) throw error
    return done
  }
}

/** For procedures that do nothing a second time: when the answer got lost, asking again tells whether they succeeded. */
export const callTwiceAtMost = (procedure: string, parameters: Record<string, unknown>): Promise<unknown> =>
  orFindDone(callProcedure(procedure, parameters), () => callProcedure(procedure, parameters))
