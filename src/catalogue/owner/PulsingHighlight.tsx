import type { ReactNode } from 'react'
import { useAnimationsActive } from '../../ui/activity.ts'
import styles from './PulsingHighlight.module.css'

/** Draws the eye to the one thing to tap next. */
export const PulsingHighlight = ({ children }: { children: ReactNode }) => (
  <div className={styles.frame} data-pulsing={useAnimationsActive() || undefined}>{children}</div>
)
