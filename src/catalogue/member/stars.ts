/**
 * Draws whole ratings as five stars, clamped because repeat throws on negative counts.
 */
const most = 5

export const clampStars = (stars: number): number => Math.min(most, Math.max(0, stars))

/** 3 as "★★★☆☆". */
export function starsText(stars: number): string {
  const filled = clampStars(stars)
  return '★'.repeat(filled) + '☆'.repeat(most - filled)
}
