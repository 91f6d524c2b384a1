/**
 * Runs the operation on every item, at most `limit` at a time, and gives the results in the order of the items.
 * After a failure nothing new starts; it is thrown once what was running has ended.
 */
export async function mapWithConcurrency<Item, Result>(
  items: readonly Item[], limit: number, operation: (item: Item, index: number) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = []
  const failures: unknown[] = []
  const unclaimed = items.entries()
  async function work(): Promise<void> {
    for (const [index, item] of unclaimed) {
      try {
        results[index] = await operation(item, index)
      } catch (error) {
        failures.push(error)
      }
      if (failures.length > 0) return
    }
  }
  await Promise.all(Array.from({ length: Math.min(limit, items.length) }, work))
  if (failures.length > 0) throw failures[0]
  return results
}

export const wait = (milliseconds: number): Promise<void> => new Promise((resolve) => { setTimeout(resolve, milliseconds) })

/** Does the work once the browser is idle, or after so many milliseconds. Not every browser tells when it is. */
export function whenIdle(work: () => void, atTheLatest: number): void {
  if (typeof requestIdleCallback === 'undefined') setTimeout(work, 16)
  else requestIdleCallback(work, { timeout: atTheLatest })
}
