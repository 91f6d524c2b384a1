import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { IconCropException } from '../../core/failures.ts'
import type { JobAnswer, JobRequest } from './messages.ts'
import { runPictureJob } from './pool.ts'

/** Stands for the thread: a test answers in its place. */
class FakeWorker {
  static all: FakeWorker[] = []
  onmessage: ((event: { data: JobAnswer }) => void) | undefined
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
  expect([...file]).toEqual([1, 2, 3])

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
