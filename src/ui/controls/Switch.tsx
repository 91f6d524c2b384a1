/*
 * Provides an on/off switch, alone or inside a row with icon and texts. Both are controlled: a
 * click only reports the wanted state, and the switch moves when the caller passes the new
 * `checked`. The row is a label element around the input, so a tap anywhere on it reaches the
 * switch without a click handler of its own.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import tile from './ListTile.module.css'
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

/**
 * `label` is left out because the texts in the surrounding label element already name the switch.
 */
interface SwitchTileProps extends Omit<SwitchProps, 'label'> {
  icon?: ReactNode
  title: ReactNode
  subtitle?: ReactNode
}

/** A `ListTile` that switches as a whole. */
export const SwitchTile = ({ icon, title, subtitle, ...state }: SwitchTileProps) => (
  <label className={clsx('pressable', tile.tile, styles.row, state.disabled === true && tile.disabled)}>
    {icon !== undefined && <span className={tile.icon}>{icon}</span>}
    <span className={tile.texts}>
      <span className={tile.title}>{title}</span>
      {subtitle !== undefined && <span className={tile.subtitle}>{subtitle}</span>}
    </span>
    <Switch {...state} />
  </label>
)
