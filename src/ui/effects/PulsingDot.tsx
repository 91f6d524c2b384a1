import type { CSSProperties } from 'react'
import styles from './PulsingDot.module.css'

interface PulsingDotProps {
  isOn: boolean
  colour: string
  /** Fills the dot while it's off; without it an empty ring is left. */
  offColour?: string
  size?: number
}

/** A dot that cross-fades between on and off. */
export const PulsingDot = ({ isOn, colour, offColour, size = 10 }: PulsingDotProps) => (
  <span
    className={styles.dot} data-on={isOn} data-filled={offColour !== undefined}
    style={{ '--on': colour, '--off': offColour ?? 'transparent', width: size, height: size } as CSSProperties}
  >
    <i className={styles.off} />
    <i className={styles.on} />
    <i className={styles.ring} />
  </span>
)
