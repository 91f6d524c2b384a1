/*
 * Lays out one row with an icon, a title, a subtitle and something trailing, each left out when
 * undefined. The row itself stays a `div`, and with `onClick` just the title becomes a button, so
 * a control in `trailing` is never nested in another button.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './ListTile.module.css'

interface ListTileProps {
  icon?: ReactNode
  title: ReactNode
  subtitle?: ReactNode
  trailing?: ReactNode
  danger?: boolean
  /**
   * Without `onClick` there is no button to disable, and the class on the tile is all that
   * remains.
   */
  disabled?: boolean
  /**
   * Told to screen readers as `aria-current`, but on the button, so a tile without `onClick`
   * merely looks selected.
   */
  selected?: boolean
  className?: string
  onClick?: () => void
}

export function ListTile({
  icon, title, subtitle, trailing, danger = false, disabled = false, selected = false, className, onClick,
}: ListTileProps) {
  return (
    <div
      className={clsx(styles.tile, danger && styles.danger, disabled && styles.disabled,
        selected && styles.selected, className)}
    >
      {icon !== undefined && <span className={styles.icon}>{icon}</span>}
      <span className={styles.texts}>
        {onClick === undefined
          ? <span className={styles.title}>{title}</span>
          : (
            <button
              type="button" disabled={disabled} aria-current={selected || undefined}
              className={clsx('pressable stretched', styles.title)} onClick={onClick}
            >
              {title}
            </button>
          )}
        {subtitle !== undefined && <span className={styles.subtitle}>{subtitle}</span>}
      </span>
      {trailing !== undefined && <span className={styles.trailing}>{trailing}</span>}
    </div>
  )
}
