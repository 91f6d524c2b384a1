import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { ProgressRing } from './Progress.tsx'
import styles from './Button.module.css'

interface ButtonProps {
  children: ReactNode
  kind?: 'filled' | 'tonal' | 'outlined' | 'text'
  icon?: ReactNode
  /** Shows a ring and ignores presses; the button keeps its size and focus. */
  busy?: boolean
  disabled?: boolean
  danger?: boolean
  /** As wide as the parent. Filled and outlined buttons are, unless this is false. */
  wide?: boolean
  type?: 'button' | 'submit'
  autoFocus?: boolean
  className?: string
  onClick?: () => void
}

export function Button({
  children, kind = 'filled', icon, busy = false, disabled = false, danger = false,
  wide = kind === 'filled' || kind === 'outlined', type = 'button', autoFocus, className, onClick,
}: ButtonProps) {
  return (
    <button
      type={busy ? 'button' : type}
      autoFocus={autoFocus}
      disabled={disabled}
      aria-busy={busy || undefined}
      className={clsx('pressable', styles.button, styles[kind], danger && styles.danger, wide && styles.wide, className)}
      onClick={busy ? undefined : onClick}
    >
      <span className={clsx(styles.content, busy && styles.hidden)}>
        {icon !== undefined && <span className={styles.icon}>{icon}</span>}
        <span>{children}</span>
      </span>
      {busy && <span className={styles.ring}><ProgressRing size={20} stroke={2.5} /></span>}
    </button>
  )
}
