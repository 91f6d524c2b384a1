/** Real numbers from 0 up to 1, the same ones for the same seed. */
export function seededRandom(seed: number): () => number {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** A whole number from 0 to `count` - 1. */
export const randomBelow = (count: number, random: () => number = Math.random): number => Math.floor(random() * count)

/** Builds the scatter of a painter: one table for all its views, the same on every run. */
export function scatter<T>(seed: number, count: number, entry: (random: () => number, index: number) => T): readonly T[] {
  const random = seededRandom(seed)
  return Array.from({ length: count }, (_, index) => entry(random, index))
}
