/**
 * Easing curves that map a share of time to a share of the way, with input outside 0 to 1 clamped.
 */
export type Curve = (share: number) => number

export const clampShare = (share: number): number => Math.min(1, Math.max(0, share))

/** The curve that CSS calls `cubic-bezier(x1, y1, x2, y2)`. */
export function cubicCurve(x1: number, y1: number, x2: number, y2: number): Curve {
  const along = (a: number, b: number, t: number): number => 3 * a * t * (1 - t) ** 2 + 3 * b * t * t * (1 - t) + t ** 3
  return (share) => {
    if (share <= 0 || share >= 1) return clampShare(share)
    let low = 0
    let high = 1
    // Halves the range until `middle` gives the wanted x, to within 1/262144. That needs x to grow
    // steadily, so x1 and x2 must lie between 0 and 1.
    for (let i = 0; i < 18; i++) {
      const middle = (low + high) / 2
      if (along(x1, x2, middle) < share) low = middle
      else high = middle
    }
    return along(y1, y2, (low + high) / 2)
  }
}

export const easeIn = cubicCurve(0.42, 0, 1, 1)
export const easeOut = cubicCurve(0, 0, 0.58, 1)
export const easeOutCubic = cubicCurve(0.215, 0.61, 0.355, 1)
