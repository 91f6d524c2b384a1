/*
 * Renders a button that shows an icon alone, so its accessible name comes from `label`. A numeric
 * badge above zero is added to that name, since the label replaces whatever the badge itself would
 * say.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { Badge, badgeCount, type BadgeValue } from './Badge.tsx'
import { ProgressRing } from './Progress.tsx'
import { tooltipProps } from './tooltip.ts'
import styles from './IconButton.module.css'

interface IconButtonProps {
  icon: ReactNode
  /** Tooltip and accessible name. */
  label: string
  /** A tooltip that says more than the name. */
  tooltip?: string
  kind?: 'plain' | 'tonal' | 'filled' | 'outlined'
  badge?: BadgeValue
  badgeColor?: string
  /**
   * A ring takes the place of icon and badge, and clicks are dropped; the name still tells the
   * badge's number.
   */
  busy?: boolean
  /**
   * Becomes `aria-disabled`, not `disabled`, so the button can still take the focus; leaving out
   * `onClick` is what stops the press.
   */
  disabled?: boolean
  /** For a button that stays pressed. */
  selected?: boolean
  className?: string
  onClick?: () => void
}

export function IconButton({
  icon, label, tooltip, kind = 'plain', badge, badgeColor, busy = false, disabled = false, selected, className, onClick,
}: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={typeof badge === 'number' && badge > 0 ? `${label}: ${badgeCount(badge)}` : label}
      aria-description={tooltip}
      aria-pressed={selected}
      aria-busy={busy || undefined}
      aria-disabled={disabled || undefined}
      className={clsx('pressable', styles.button, styles[kind], className)}
      onClick={busy || disabled ? undefined : onClick}
      {...tooltipProps(tooltip ?? label)}
    >
      {busy
        ? <ProgressRing size={20} stroke={2} />
        : <Badge value={badge} color={badgeColor}>{icon}</Badge>}
    </button>
  )
}
