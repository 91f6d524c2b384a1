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

/** A count as it fits into a badge. */
export const badgeCount = (count: number): string => (count > 99 ? '99+' : String(count))

export function Badge({ value, color, children }: BadgeProps) {
  const shown = value !== undefined && value !== false && value !== 0 && value !== ''
  const badge = shown && (
    <span className={clsx(styles.badge, value === true && styles.dot)} style={{ background: color }}>
      {value === true ? null : typeof value === 'number' ? badgeCount(value) : value}
    </span>
  )
  if (children === undefined) return badge
  return <span className={styles.anchor}>{children}{badge && <span className={styles.corner}>{badge}</span>}</span>
}
