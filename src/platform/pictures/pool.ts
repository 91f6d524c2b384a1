import { NetworkError } from '../../core/backendErrors.ts'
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
  return (await runOnWorker(name, file, options)) as Result<Name>
}

const idle: { worker: Worker; ending: ReturnType<typeof setTimeout> }[] = []
const waiting: (() => void)[] = []
let busy = 0

async function runOnWorker(name: keyof PictureJobs, file: Uint8Array, options: readonly unknown[]): Promise<unknown> {
  if (busy === MOST_WORKERS) await new Promise<void>((start) => waiting.push(start))
  else busy++
  try {
    const copy = await copyInPieces(file)
    const worker = takeWorker()
    const result = await ask(worker, { name, args: [copy, ...options] }, [copy]).catch((error: unknown) => {
      worker.terminate() // it may be out of memory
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

const PIECE_BYTES = 512 * 1024

/** Lets the page go on between the pieces: getting memory for a whole photo at once can hold it up for several frames. */
async function copyInPieces(file: Uint8Array): Promise<ArrayBuffer> {
  const copy = new Uint8Array(file.length)
  for (let at = 0; at < file.length; at += PIECE_BYTES) {
    if (at > 0) await nextTask()
    copy.set(file.subarray(at, at + PIECE_BYTES), at)
  }
  return copy.buffer
}

/** Unlike a timer, a message isn't held back while the application is in the background. */
const nextTask = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(undefined)
  })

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
    worker.onerror = ({ message }) =>
      reject(message ? new Error(`picture worker: ${message}`) : new NetworkError('The code for pictures did not arrive'))
    worker.postMessage(request, files)
  })
}
