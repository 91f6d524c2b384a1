import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { IconCropException } from '../../core/appErrors.ts'
import type { JobAnswer, JobRequest } from './messages.ts'
import { runPictureJob } from './pool.ts'

/** Stands for the thread: a test answers in its place. */
class FakeWorker {
  static all: FakeWorker[] = []
  onmessage: ((event: { data: JobAnswer }) => void) | undefined
  onerror: ((event: Partial<ErrorEvent>) => void) | undefined
  requests: JobRequest[] = []
  ended = false

  constructor() {
    FakeWorker.all.push(this)
  }

  postMessage(request: JobRequest) {
    this.requests.push(request)
  }

  answer(data: JobAnswer) {
    this.onmessage?.({ data })
  }

  terminate() {
    this.ended = true
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Worker', FakeWorker)
  FakeWorker.all = []
})

afterEach(() => {
  vi.runAllTimers()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const settle = () => vi.advanceTimersByTimeAsync(0)
const file = Uint8Array.of(1, 2, 3)

test('a large file arrives whole, and the sender keeps it', async () => {
  vi.useRealTimers()
  const photo = Uint8Array.from({ length: 1_300_000 }, (_, at) => at % 251)
  const result = runPictureJob('cutSquareIcon', photo)
  await vi.waitFor(() => expect(FakeWorker.all[0]?.requests).toHaveLength(1))
  const sent = new Uint8Array(FakeWorker.all[0]?.requests[0]?.args[0] as ArrayBuffer)
  expect(Buffer.compare(sent, photo)).toBe(0)
  expect(photo).toHaveLength(1_300_000)
  vi.useFakeTimers()
  FakeWorker.all[0]?.answer({ result: 'done' })
  expect(await result).toBe('done')
})

test('two pictures at a time, the next on a worker that is free; all end after a while', async () => {
  const results = [1, 2, 3].map(() => runPictureJob('cutSquareIcon', file))
  await settle()
  const [first, second] = FakeWorker.all
  expect(FakeWorker.all.map((worker) => worker.requests.length)).toEqual([1, 1])

  second?.answer({ result: 'second' })
  await settle()
  expect(FakeWorker.all.map((worker) => worker.requests.length)).toEqual([1, 2])
  first?.answer({ result: 'first' })
  second?.answer({ result: 'third' })
  expect(await Promise.all(results)).toEqual(['first', 'second', 'third'])

  vi.advanceTimersByTime(10_000)
  expect(FakeWorker.all.some((worker) => worker.ended)).toBe(false)
  vi.advanceTimersByTime(10_000)
  expect(FakeWorker.all.every((worker) => worker.ended)).toBe(true)
})

test('a failure keeps its kind, and the next picture gets a fresh worker', async () => {
  const failing = runPictureJob('cutStoreIcon', file)
  const failure = expect(failing).rejects.toEqual(new IconCropException('notPortrait'))
  await settle()
  FakeWorker.all[0]?.answer({ failure: { kind: 'noIcon', reason: 'notPortrait' } })
  await failure
  expect(FakeWorker.all[0]?.ended).toBe(true)

  const next = runPictureJob('cutStoreIcon', file)
  await settle()
  FakeWorker.all[1]?.answer({ result: 'icon' })
  expect(await next).toBe('icon')
})

test('without network a worker whose code does not arrive fails like every other download', async () => {
  const failing = expect(runPictureJob('summarizeExif', file)).rejects.toMatchObject({ name: 'NetworkError' })
  await settle()
  FakeWorker.all[0]?.onerror?.({})
  await failing
})
