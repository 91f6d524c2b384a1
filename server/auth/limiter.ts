/** Counts events for each key and tells when there have been too many of them lately. */
export function createLimiter(limit: number, seconds: number) {
  const events = new Map<string, number[]>()
  const recent = (key: string) => (events.get(key) ?? []).filter((time) => Date.now() - time < seconds * 1000)
  return {
    isFull: (key: string) => recent(key).length >= limit,
    count: (key: string) => { events.set(key, [...recent(key), Date.now()]) },
    clear: (key: string) => { events.delete(key) },
  }
}
