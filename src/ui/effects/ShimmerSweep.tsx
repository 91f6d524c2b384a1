import type { ReactNode } from 'react'
import { useAnimationsActive } from '../activity.ts'
import styles from './ShimmerSweep.module.css'

/** A band of light that sweeps over a card again and again. */
export function ShimmerSweep({ enabled = true, children }: { enabled?: boolean; children: ReactNode }) {
  const active = useAnimationsActive()
  return (
    <div className={styles.card}>
      {children}
      {enabled && <div className={styles.light} data-moving={active} />}
    </div>
  )
}
