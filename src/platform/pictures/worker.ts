import { describeFailure, type JobAnswer, type JobRequest } from './messages.ts'
import { pictureJobs } from './jobs.ts'

addEventListener('message', async ({ data }: MessageEvent<JobRequest>) => {
  const run = pictureJobs[data.name] as (...args: unknown[]) => unknown
  try {
    const result = await run(...data.args)
    answer({ result }, filesIn(result))
  } catch (error) {
    answer({ failure: describeFailure(error) }, [])
  }
})

const answer = (message: JobAnswer, transfer: Transferable[]) => postMessage(message, { transfer })

/** A result is a file or a record that may hold files: they move to the page instead of being copied. */
function filesIn(result: unknown): Transferable[] {
  if (result instanceof Uint8Array) return [result.buffer as ArrayBuffer]
  return Object.values(result as object).flatMap((value) => (value instanceof Uint8Array ? filesIn(value) : []))
}
