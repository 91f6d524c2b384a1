/*
 * Shakes and dims its content for a moment, with two stripes over it, then waits for the next
 * time. A timer and whenStill lead to start, which sets random frames until calm clears them. One
 * timer variable serves both the gap and the glitch, as they never overlap.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useAnimationsActive } from '../activity.ts'
import { isOnScreen, whenStill } from '../sight.ts'
import { randomBelow } from './random.ts'
import styles from './RandomGlitch.module.css'
import { DecorationTicker } from './ticker.ts'

interface RandomGlitchProps {
  enabled?: boolean
  /** Seconds between two glitches. */
  minGap: number
  maxGap: number
  children: ReactNode
}

/** One frame of the glitch: where the two bars lie (0 to 1), how far the picture jumps, how much of it shows. */
interface GlitchFrame {
  readonly tops: readonly [number, number]
  readonly shift: number
  readonly opacity: number
}

/**
 * The jump is 1 to 2 pixels to either side, never near zero, and the opacity stays between 0.35
 * and 0.7.
 */
const randomFrame = (): GlitchFrame => ({
  tops: [Math.random(), Math.random()],
  shift: (Math.random() + 1) * (randomBelow(2) === 0 ? 1 : -1),
  opacity: 0.35 + 0.35 * Math.random(),
})

/** Disturbs its content for an instant, rarely. */
export function RandomGlitch({ enabled = true, minGap, maxGap, children }: RandomGlitchProps) {
  const active = useAnimationsActive() && enabled
  const place = useRef<HTMLSpanElement>(null)
  const [frame, setFrame] = useState<GlitchFrame>()

  useEffect(() => {
    if (!active) return
    let timer: ReturnType<typeof setTimeout>
    let callOff = (): void => undefined
    const disturb = (): void => setFrame(randomFrame())
    const wait = (): void => {
      // Gaps of 8 and 20 give 8000 ms plus a random part below 12000. The 0.001 keeps the random
      // bound at 1 or more when maxGap doesn't exceed minGap.
      timer = setTimeout(() => { callOff = whenStill(start) }, 1000 * minGap + randomBelow(1000 * Math.max(0.001, maxGap - minGap)))
    }
    const start = (): void => {
      // Out of sight, no frame is set and a new gap begins.
      if (!place.current || !isOnScreen(place.current)) return wait()
      // The first frame shows at once; the ticker then gets the same function that calm takes out
      // again.
      disturb()
      DecorationTicker.join(disturb)
      timer = setTimeout(() => {
        calm()
        wait()
      }, 120 + randomBelow(80))
    }
    const calm = (): void => {
      DecorationTicker.leave(disturb)
      setFrame(undefined)
    }
    wait()
    return () => {
      clearTimeout(timer)
      callOff()
      // An interrupted glitch would otherwise leave the content shifted and faint.
      calm()
    }
  }, [active, minGap, maxGap])

  // The outer span stays in place with or without a frame, so the children aren't mounted again by
  // a glitch.
  return (
    <span ref={place} className={styles.glitch} style={frame && { transform: `translateX(${frame.shift}px)`, opacity: frame.opacity }}>
      {children}
      {frame && (
        <span className={styles.stripes}>
          <i style={{ top: `${88 * frame.tops[0]}%`, transform: `translateX(${2 * frame.shift}px)` }} />
          <i style={{ top: `${88 * frame.tops[1]}%`, transform: `translateX(${-3 * frame.shift}px)` }} />
        </span>
      )}
    </span>
  )
}
