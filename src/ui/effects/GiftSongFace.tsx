/*
 * Draws a button face with a play or stop symbol and sends a shine across it in a chain: an
 * animation runs, its end sets a timer, and the timer starts the next animation. The chain lives
 * in an effect and runs while animations are active.
 */
import { useEffect, useRef } from 'react'
import { useAnimationsActive } from '../activity.ts'
import { animate } from './animate.ts'
import styles from './GiftSongFace.module.css'

/**
 * In milliseconds; together they make a cycle of 5.6 seconds.
 */
const [pass, rest] = [1064, 4536]
const way = { transform: ['translateX(-237%) rotate(26deg)', 'translateX(237%) rotate(26deg)'] }

/** The round golden face of the gift-song button. A shine passes over it now and then. */
export function GiftSongFace({ isPlaying, size = 30 }: { isPlaying: boolean; size?: number }) {
  const shine = useRef<HTMLSpanElement>(null)
  const active = useAnimationsActive()
  useEffect(() => {
    if (!active) return
    let timer: ReturnType<typeof setTimeout>
    let running: Animation | undefined
    const start = (): void => {
      // Without an element the chain ends here, as no further timer is set.
      if (!shine.current) return
      running = animate(shine.current, way, { duration: pass })
      running.onfinish = () => { timer = setTimeout(start, rest) }
    }
    start()
    return () => {
      // Either the timer or the animation may be pending, so both are stopped. Cancelling doesn't
      // call onfinish, so no new timer follows.
      clearTimeout(timer)
      running?.cancel()
    }
  }, [active])
  return (
    <span className={styles.face} style={{ width: size, height: size }}>
      <span className={styles.disc} />
      <svg viewBox="-50 -50 100 100" aria-hidden className={styles.symbol}>
        {isPlaying
          ? <rect x={-15.5} y={-15.5} width={31} height={31} rx={4} />
          : <path d="M-14.800 -22.500L24.200 0L-14.800 22.500Z" strokeLinejoin="round" />}
      </svg>
      <span ref={shine} className={styles.shine} />
    </span>
  )
}
