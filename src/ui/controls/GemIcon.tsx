import { clsx } from 'clsx'
import type { CSSProperties } from 'react'
import gem from '../../assets/images/gem.png'
import styles from './GemIcon.module.css'

interface GemIconProps {
  /** Pixels, or a length such as `1.25em` that follows the text. */
  size: number | string
  faded?: boolean
}

export const GemIcon = ({ size, faded = false }: GemIconProps) => (
  <span
    className={clsx(styles.gem, faded && styles.faded)}
    style={{ '--size': typeof size === 'number' ? `${size}px` : size } as CSSProperties}
  >
    <img src={gem} alt="" />
  </span>
)
