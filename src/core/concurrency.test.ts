/*
 * Steers the pool by hand: the operations return promises that stay open until a test ends or
 * fails them by index, so a test picks the order of endings and reads from the started indexes
 * what the pool did in between. The idle helper runs with the browser's own function stubbed away.
 */
import { expect, test, vi } from 'vitest'
import { mapWithConcurrency, whenIdle } from './concurrency.ts'

/** Operations that end when the test says so. */
function stage() {
  const started: number[] = []
  const ends = new Map<number, { resolve: (value: string) => void; reject: (error: Error) => void }>()
  const operation = (_item: unknown, index: number) => new Promise<string>((resolve, reject) => {
    started.push(index)
    ends.set(index, { resolve, reject })
  })
  // A timer fires after the pending promise callbacks, so by then a freed worker has claimed and
  // started its next item.
  const settled = () => new Promise((resolve) => { setTimeout(resolve) })
  return {
    started,
    operation,
    end: async (index: number) => { ends.get(index)?.resolve(`result ${index}`); await settled() },
    fail: async (index: number) => { ends.get(index)?.reject(new Error(`failure ${index}`)); await settled() },
  }
}

test('runs so many at a time and keeps the order of the items, whichever ends first', async () => {
  const { started, operation, end } = stage()
  const results = mapWithConcurrency(['a', 'b', 'c', 'd'], 2, operation)
  expect(started).toEqual([0, 1])
  await end(1)
  expect(started).toEqual([0, 1, 2])
  await end(2)
  await end(3)
  await end(0)
  expect(await results).toEqual(['result 0', 'result 1', 'result 2', 'result 3'])
  expect(await mapWithConcurrency([], 3, operation)).toEqual([])
})

test('after the first failure starts nothing new, and throws it once the others have ended', async () => {
  const { started, operation, end, fail } = stage()
  let outcome = 'running'
  const results = mapWithConcurrency([1, 2, 3, 4, 5, 6], 3, operation)
    .catch((error: Error) => { outcome = error.message })
  // Failure 1 is recorded first, so it is the one thrown; failure 2 is merely collected. Indexes 3
  // to 5 stay unclaimed because a worker returns once a failure is recorded.
  await fail(1)
  expect(outcome).toBe('running')
  await end(0)
  await fail(2)
  await results
  expect(outcome).toBe('failure 1')
  expect(started).toEqual([0, 1, 2])
})

test('does idle work also where the browser never tells that it is idle', async () => {
  vi.stubGlobal('requestIdleCallback', undefined)
  await expect(new Promise((resolve) => { whenIdle(() => resolve('done'), 100) })).resolves.toBe('done')
  vi.unstubAllGlobals()
})
