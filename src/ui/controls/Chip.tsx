/*
 * Two small pills. The first is always a button, and announces itself as a toggle only when
 * `selected` is given, since an undefined `aria-pressed` is left out. The second is plain text
 * until it gets an `onClick`.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './Chip.module.css'

interface ChipProps {
  label: ReactNode
  icon?: ReactNode
  /** Given, the chip is a filter that is on or off. */
  selected?: boolean
  disabled?: boolean
  onClick: () => void
}

/** A filter or a suggestion. `InfoChip` only tells something. */
export const Chip = ({ label, icon, selected, disabled = false, onClick }: ChipProps) => (
  <button
    type="button" aria-pressed={selected} disabled={disabled}
    className={clsx('pressable', styles.chip, selected === true && styles.selected)} onClick={onClick}
  >
    {icon !== undefined && <span className={styles.icon}>{icon}</span>}
    {label}
  </button>
)

interface InfoChipProps {
  icon?: ReactNode
  label: ReactNode
  accent?: boolean
  success?: boolean
  danger?: boolean
  onClick?: () => void
}

export function InfoChip({ icon, label, accent = false, success = false, danger = false, onClick }: InfoChipProps) {
  // One tone at most: danger wins over success and success over accent, so a chip with both
  // `success` and `danger` looks like danger.
  const tone = danger ? styles.danger : success ? styles.success : accent ? styles.accent : undefined
  const content = (
    <>
      {icon !== undefined && <span className={styles.infoIcon}>{icon}</span>}
      <span>{label}</span>
    </>
  )
  // Without a handler it is a span, which keeps it out of the tab order.
  return onClick === undefined
    ? <span className={clsx(styles.info, tone)}>{content}</span>
    : <button type="button" className={clsx('pressable', styles.info, styles.tappable, tone)} onClick={onClick}>{content}</button>
}
