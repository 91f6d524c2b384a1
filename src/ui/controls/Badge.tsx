import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './Badge.module.css'

/** A count, a short text or `true` for a dot. 0, an empty text and `false` show nothing. */
export type BadgeValue = number | string | boolean | undefined

interface BadgeProps {
  value: BadgeValue
  color?: string
  /** With children the badge sits on their top right corner. */
  children?: ReactNode
}

export function Badge({ value, color, children }: BadgeProps) {
  const shown = value !== undefined && value !== false && value !== 0 && value !== ''
  const badge = shown && (
    <span className={clsx(styles.badge, value === true && styles.dot)} style={{ background: color }}>
      {value === true ? null : typeof value === 'number' && value > 99 ? '99+' : value}
    </span>
  )
  if (children === undefined) return badge
  return <span className={styles.anchor}>{children}{badge && <span className={styles.corner}>{badge}</span>}</span>
}
