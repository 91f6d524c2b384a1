import { type Curve, cubicCurve, easeOut, easeOutCubic } from '../ui/effects/curves.ts'

interface Pose {
  /** In radians, for a hammer that swings clockwise. */
  angle: number
  scale: number
}

const easeInQuad = cubicCurve(0.55, 0.085, 0.68, 0.53)
const easeInOutCubic = cubicCurve(0.645, 0.045, 0.355, 1)
const linear: Curve = (share) => share

/** From one value to the next, each in its share of the time. */
function sequence(steps: readonly (readonly [end: number, from: number, to: number, curve: Curve])[]): Curve {
  return (share) => {
    const index = Math.max(0, steps.findIndex(([end]) => share <= end))
    const [end, from, to, curve] = steps[index] as (typeof steps)[number]
    const start = steps[index - 1]?.[0] ?? 0
    return from + (to - from) * curve((share - start) / (end - start))
  }
}

const swingAngle = sequence([[0.2, -0.5, 0.32, easeInQuad], [0.35, 0.32, 0.2, easeOut], [1, 0.2, 0, easeInOutCubic]])
const swingScale = sequence([[0.2, 1.12, 0.96, linear], [1, 0.96, 1, easeOut]])

/** While it falls and comes back. */
export const swingPose = (share: number): Pose => ({ angle: swingAngle(share), scale: swingScale(share) })

/** Raised higher the longer it is held, and trembling. */
export function chargedPose(level: number): Pose {
  const eased = easeOutCubic(level)
  return { angle: -0.5 * eased + 0.03 * level * Math.sin(44 * Math.PI * level), scale: 1 + 0.12 * eased }
}

/** The "no" of a hammer for somebody else's hand. */
export const shakeAngle = (share: number): number =>
  (share > 0 && share < 1 ? Math.sin(8 * Math.PI * share) * 0.045 * (1 - share) : 0)
