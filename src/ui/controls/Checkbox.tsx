/*
 * A controlled checkbox wrapped in its own label, so a tap on the text toggles it too; the tick
 * follows `checked` alone, and `onChange` receives the state asked for.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './choices.module.css'

interface CheckboxProps {
  label: ReactNode
  checked: boolean
  onChange: (checked: boolean) => void
  disabled?: boolean
}

export const Checkbox = ({ label, checked, onChange, disabled = false }: CheckboxProps) => (
  <label className={clsx('pressable', styles.row, disabled && styles.disabled)}>
    <input
      type="checkbox" className={styles.box} checked={checked} disabled={disabled}
      onChange={(event) => onChange(event.target.checked)}
    />
    <span>{label}</span>
  </label>
)
