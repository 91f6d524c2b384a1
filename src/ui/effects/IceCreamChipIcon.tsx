/*
 * Shows a coin picture and replaces it with a stack of layers while the chip turns. The turns come
 * from one of two sources: the scheduler that ChipFlipScope hands down, or a timer of the chip's
 * own. Both end in the same isTurning state, and both stop when animations are inactive.
 */
import { createContext, type CSSProperties, type ReactNode, useContext, useEffect, useState } from 'react'
import coin from '../../assets/images/coin.webp'
import { useAnimationsActive } from '../activity.ts'
import { type ChipFlipScheduler, createChipFlipScheduler, turnLength } from './chipFlipScheduler.ts'
import styles from './IceCreamChipIcon.module.css'
import { randomBelow } from './random.ts'

/**
 * Stays undefined outside a scope, which is how a chip knows that it must time itself.
 */
const ChipFlipContext = createContext<ChipFlipScheduler | undefined>(undefined)

/** Of all chips below it, at most one turns at a time. */
export function ChipFlipScope({ children }: { children: ReactNode }) {
  // Passing the function itself keeps one scheduler across renders, so the chips below stay
  // registered with it.
  const [scheduler] = useState(createChipFlipScheduler)
  const active = useAnimationsActive()
  useEffect(() => {
    scheduler.setLive(active)
    return () => scheduler.setLive(false)
  }, [scheduler, active])
  return <ChipFlipContext value={scheduler}>{children}</ChipFlipContext>
}

/** Whether a chip turns now: when its scope picks it, or every 7 to 15 seconds when it stands alone. */
function useIsTurning(animate: boolean): boolean {
  const scheduler = useContext(ChipFlipContext)
  // The hook stands first because behind a false animate it would be skipped, and hooks must run
  // in every render.
  const active = useAnimationsActive() && animate
  const [isTurning, setIsTurning] = useState(false)

  useEffect(() => {
    if (!active) return
    if (scheduler) {
      // An empty object serves as identity: the chip turns while the scheduler's current value is
      // this very object.
      const token = {}
      const unregister = scheduler.register(token)
      const stop = scheduler.turning.subscribe((turning) => setIsTurning(turning === token))
      return () => {
        stop()
        unregister()
        // Without this, a chip stopped in mid-turn would keep its turning layers.
        setIsTurning(false)
      }
    }
    // Drawn once for each run of the effect, so a chip keeps its rhythm.
    const rest = 6000 + randomBelow(8000)
    let timer: ReturnType<typeof setTimeout>
    const turn = (): void => {
      setIsTurning(true)
      // The same variable holds whichever timeout is pending, so one clearTimeout ends the loop at
      // either stage.
      timer = setTimeout(() => {
        setIsTurning(false)
        timer = setTimeout(turn, rest)
      }, turnLength)
    }
    // The first turn comes without a rest before it.
    timer = setTimeout(turn)
    return () => {
      clearTimeout(timer)
      setIsTurning(false)
    }
  }, [scheduler, active])

  return isTurning
}

/** Discs behind one another give the turning chip its edge. */
const slices = Array.from({ length: 9 }, (_, index) => (index - 4) * 0.11)

interface IceCreamChipIconProps {
  size: number
  /** Turns now and then. */
  animate?: boolean
}

/** The chip that a supporter of the application gets. */
export function IceCreamChipIcon({ size, animate = false }: IceCreamChipIconProps) {
  const isTurning = useIsTurning(animate)
  const picture = <img src={coin} alt="" width={size} height={size} />
  // The styles receive the same turn length that the timer uses. Nine slices lie at depths from
  // -0.44 to 0.44.
  return (
    <span className={styles.chip} style={{ '--size': `${size}px`, '--turn': `${turnLength}ms` } as CSSProperties}>
      {isTurning
        ? (
          <span className={styles.turning}>
            {slices.map((depth) => <span key={depth} className={styles.slice} style={{ '--depth': depth } as CSSProperties} />)}
            <span className={styles.front}>{picture}</span>
            <span className={styles.back}>{picture}</span>
          </span>
          )
        : picture}
    </span>
  )
}
