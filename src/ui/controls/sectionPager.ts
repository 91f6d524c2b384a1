import { observable, type Observable } from '../../core/observable.ts'
import { clampShare, easeOut } from '../effects/curves.ts'

const slideLength = 250
const settledDistance = 0.001

/**
 * The place among sections that lie side by side: 1.5 is between the second and the third. It glides to a chosen
 * section and follows a finger.
 */
export interface SectionPager {
  readonly position: Observable<number>
  slideTo(section: number, atOnce?: boolean): void
  /** A finger takes hold. */
  grab(): void
  moveBy(sections: number): void
  /** Lets go at a speed in sections a second, and gives the section it will come to rest at. */
  release(speed: number): number
  stop(): void
}

export function createSectionPager(start: number, last: number): SectionPager {
  const position = observable(start)
  let target: number | undefined = start
  let frame: number | undefined
  const clamp = (place: number) => Math.min(last, Math.max(0, place))

  function stop(): void {
    if (frame !== undefined) cancelAnimationFrame(frame)
    frame = undefined
  }

  /** `placeAt` gives the place after so many milliseconds, and none once it has arrived. */
  function animate(end: number, placeAt: (elapsed: number) => number | undefined): void {
    stop()
    target = end
    const started = performance.now()
    const step = () => {
      const place = placeAt(performance.now() - started)
      frame = place === undefined ? undefined : requestAnimationFrame(step)
      position.set(clamp(place ?? end))
    }
    step()
  }

  return {
    position,
    slideTo(section, atOnce = false) {
      if (section === target) return
      const from = position.get()
      animate(section, (elapsed) =>
        !atOnce && elapsed < slideLength ? from + (section - from) * easeOut(clampShare(elapsed / slideLength)) : undefined)
    },
    grab() {
      stop()
      target = undefined
    },
    moveBy: (sections) => position.set(clamp(position.get() + sections)),
    release(speed) {
      const from = position.get()
      const end = clamp(Math.round(from + Math.sign(speed) / 2))
      const distanceAt = springFrom(from - end, speed)
      animate(end, (elapsed) => {
        const distance = distanceAt(elapsed / 1000)
        return elapsed > 0 && Math.abs(distance) < settledDistance ? undefined : end + distance
      })
      return end
    },
    stop,
  }
}

/** Mass 0.5, stiffness 100 and a damping of 1.1 times what just avoids swinging: the spring settles in one move. */
const [mass, stiffness] = [0.5, 100]
const damping = 1.1 * 2 * Math.sqrt(mass * stiffness)
const root = Math.sqrt(damping ** 2 - 4 * mass * stiffness)
const slow = (root - damping) / (2 * mass)
const fast = (-root - damping) / (2 * mass)

/** The distance from rest after so many seconds. */
function springFrom(distance: number, speed: number): (seconds: number) => number {
  const fastPart = (speed - slow * distance) / (fast - slow)
  const slowPart = distance - fastPart
  return (seconds) => slowPart * Math.exp(slow * seconds) + fastPart * Math.exp(fast * seconds)
}

/** How full each section's dot is: on the way the dot being left empties and the others fill half at most. */
export function dotWeights(position: number, settled: number, count: number): number[] {
  return Array.from({ length: count }, (_, index) => {
    if (Number.isInteger(position)) return index === position ? 1 : 0
    const most = index === settled ? 1 : 0.5
    return Math.max(0, most - Math.abs(position - index))
  })
}
