/*
 * Turns a value into one share that goes both to assistive technology, as aria-valuenow, and to
 * the stylesheet, as --share. The patch is left out at a full share, and data-empty marks the tip
 * at zero.
 */
import type { CSSProperties } from 'react'
import { useAnimationsActive } from '../activity.ts'
import styles from './AnimatedProgressBar.module.css'
import { clampShare } from './curves.ts'

/** An amber bar that glides to its share (0 to 1), with moving stripes and a glowing tip. */
export function AnimatedProgressBar({ value, label }: { value: number; label: string }) {
  const active = useAnimationsActive()
  // The tests for 0 and 1 below rely on the clamping: 1.2 counts as full.
  const share = clampShare(value)
  return (
    <div
      role="progressbar" aria-label={label} aria-valuemin={0} aria-valuemax={1} aria-valuenow={share}
      className={styles.track} data-moving={active} style={{ '--share': share } as CSSProperties}
    >
      {share < 1 && <i className={styles.patch} />}
      <div className={styles.fill}>
        <i className={styles.stripes} />
        <i className={styles.shine} />
      </div>
      <div className={styles.tipLine} data-empty={share === 0 || undefined}><i className={styles.tip} /></div>
    </div>
  )
}
