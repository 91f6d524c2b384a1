import type { PictureJobs } from './jobs.ts'
import { errorOf, type JobAnswer, type JobRequest } from './messages.ts'

/** A decoded photo takes a hundred megabytes and more: no more than two at a time. */
const MOST_WORKERS = 2
const IDLE_MS = 15_000

type Options<Name extends keyof PictureJobs> = Parameters<PictureJobs[Name]> extends [unknown, ...infer Rest] ? Rest : never
type Result<Name extends keyof PictureJobs> = Awaited<ReturnType<PictureJobs[Name]>>

/**
 * Runs a job on a worker. The caller keeps its bytes, as a form sends the same file again after a
 * failure: the worker gets a copy, and its results move here without one.
 */
export async function runPictureJob<Name extends keyof PictureJobs>(
  name: Name, file: Uint8Array, ...options: Options<Name>
): Promise<Result<Name>> {
  const copy = file.slice().buffer
  if (import.meta.env.MODE === 'test' && typeof Worker === 'undefined') {
    const { pictureJobs } = await import('./jobs.ts')
    const run = pictureJobs[name] as (...args: unknown[]) => Promise<Result<Name>>
    return run(copy, ...options)
  }
  return (await runOnWorker({ name, args: [copy, ...options] }, [copy])) as Result<Name>
}

const idle: { worker: Worker; ending: ReturnType<typeof setTimeout> }[] = []
const waiting: (() => void)[] = []
let busy = 0

async function runOnWorker(request: JobRequest, files: Transferable[]): Promise<unknown> {
  if (busy === MOST_WORKERS) await new Promise<void>((start) => waiting.push(start))
  else busy++
  try {
    const worker = takeWorker()
    const result = await ask(worker, request, files).catch((error: unknown) => {
      worker.terminate() // a codec that gave up keeps its memory
      throw error
    })
    keepForAWhile(worker)
    return result
  } finally {
    const next = waiting.shift()
    if (next === undefined) busy--
    else next()
  }
}

function takeWorker(): Worker {
  const rested = idle.pop()
  if (rested === undefined) return new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  clearTimeout(rested.ending)
  return rested.worker
}

function keepForAWhile(worker: Worker): void {
  const ending = setTimeout(() => {
    idle.splice(idle.findIndex((entry) => entry.worker === worker), 1)
    worker.terminate()
  }, IDLE_MS)
  idle.push({ worker, ending })
}

function ask(worker: Worker, request: JobRequest, files: Transferable[]): Promise<unknown> {
  return new Promise((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<JobAnswer>) =>
      'failure' in data ? reject(errorOf(data.failure)) : resolve(data.result)
    worker.onerror = (event) => reject(new Error(`picture worker: ${event.message}`))
    worker.postMessage(request, files)
  })
}
