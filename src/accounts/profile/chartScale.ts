import type { DailyPointsSummary } from '../../points/myHub.ts'

const smallestBar = 3

/** Gains and losses have scales of their own; a month without losses has no room for them. */
export function chartScale(days: readonly DailyPointsSummary[]) {
  const mostLost = Math.max(0, ...days.map(({ lost }) => -lost))
  return {
    mostEarned: Math.max(1, ...days.map(({ earned }) => earned)),
    mostLost,
    lossHeight: mostLost > 0 ? 36 : 0,
  }
}

/** In pixels: whatever isn't nothing can be seen. */
export const barHeight = (points: number, most: number, height: number, empty: number): number =>
  points > 0 ? Math.min(height, Math.max(smallestBar, (points / most) * height)) : empty
