/*
 * A button whose label is always its accessible name; while only the icon shows, the label also
 * goes to `tooltipProps`, and once extended it is visible text and needs no tooltip.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { tooltipProps } from './tooltip.ts'
import styles from './Fab.module.css'

interface FabProps {
  icon: ReactNode
  label: string
  /** Shows the label beside the icon. */
  extended?: boolean
  onClick: () => void
}

export function Fab({ icon, label, extended = false, onClick }: FabProps) {
  return (
    <button
      type="button"
      aria-label={label}
      className={clsx('pressable', styles.fab, extended && styles.extended)}
      onClick={onClick}
      {...(extended ? {} : tooltipProps(label))}
    >
      {icon}
      {extended && <span className="label-large">{label}</span>}
    </button>
  )
}
