import { clampShare, cubicCurve, easeOutCubic } from '../../ui/effects/curves.ts'

const easeInCubic = cubicCurve(0.55, 0.055, 0.675, 0.19)

/** A closed chest that hops and rocks while it is being opened; it rests on the ground at 0 and at 1. */
export function closedChest(share: number): { transform: string } {
  if (share <= 0 || share >= 1) return { transform: 'none' }
  const angle = 2 * Math.PI * share
  const height = Math.abs(Math.sin(2 * angle))
  const breath = 1 + 0.07 * Math.sin(angle)
  const squash = 0.06 * (1 - height)
  return {
    transform: `translateY(${-26 * height}px) rotate(${0.11 * Math.sin(3 * angle)}rad) ` +
      `scale(${breath * (1 + squash)}, ${breath * (1 - squash)})`,
  }
}

/** It swells as it springs open. */
export function openedChest(share: number): { transform: string } {
  const swell = clampShare(share / 0.18)
  return { transform: `scale(${1 + 0.18 * Math.sin(Math.PI * swell) * (1 - 0.3 * swell)})` }
}

/** The points fly out of it toward the eye. */
export function risingPoints(share: number): { transform: string; opacity: string } {
  const way = clampShare((share - 0.12) / 0.88)
  const opacity = way < 0.1 ? way / 0.1 : way <= 0.7 ? 1 : (1 - way) / 0.3
  return {
    transform: `translateY(${-32 * easeOutCubic(way)}vh) scale(${0.25 + 7.5 * easeInCubic(way)})`,
    opacity: String(opacity),
  }
}
