import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './Switch.module.css'

interface SwitchProps {
  checked: boolean
  onChange: (checked: boolean) => void
  disabled?: boolean
  /** Accessible name of a switch that stands alone. */
  label?: string
}

export const Switch = ({ checked, onChange, disabled = false, label }: SwitchProps) => (
  <input
    type="checkbox" role="switch" aria-label={label} className={styles.switch} checked={checked} disabled={disabled}
    onChange={(event) => onChange(event.target.checked)}
  />
)

interface SwitchTileProps extends Omit<SwitchProps, 'label'> {
  icon?: ReactNode
  title: ReactNode
  subtitle?: ReactNode
}

/** A row that switches as a whole. */
export const SwitchTile = ({ icon, title, subtitle, ...state }: SwitchTileProps) => (
  <label className={clsx('pressable', styles.tile, state.disabled === true && styles.disabled)}>
    {icon !== undefined && <span className={styles.icon}>{icon}</span>}
    <span className={styles.texts}>
      <span className="body-large">{title}</span>
      {subtitle !== undefined && <span className="body-medium muted">{subtitle}</span>}
    </span>
    <Switch {...state} />
  </label>
)
