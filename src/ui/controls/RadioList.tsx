/*
 * Lists choices below one another as native radio buttons, each inside its label so that the whole
 * row can be pressed. The parent holds the chosen value: a press only reports it through onChange.
 */
import { clsx } from 'clsx'
import { useId, type ReactNode } from 'react'
import styles from './choices.module.css'

interface RadioListProps<Value extends string | number> {
  label: string
  /**
   * Undefined matches no option, so none is checked.
   */
  value: Value | undefined
  options: readonly { value: Value; label: ReactNode; subtitle?: ReactNode; disabled?: boolean }[]
  onChange: (value: Value) => void
}

export function RadioList<Value extends string | number>({ label, value, options, onChange }: RadioListProps<Value>) {
  // The shared name makes the inputs one group for the arrow keys; being unique, it keeps two
  // lists on a page apart.
  const name = useId()
  return (
    <div role="radiogroup" aria-label={label}>
      {options.map((option) => (
        <label key={option.value} className={clsx('pressable', styles.row, option.disabled === true && styles.disabled)}>
          <input
            type="radio" name={name} className={styles.radio} checked={option.value === value}
            disabled={option.disabled} onChange={() => onChange(option.value)}
          />
          <span className={styles.texts}>
            <span className="body-large">{option.label}</span>
            {option.subtitle !== undefined && <span className="body-medium muted">{option.subtitle}</span>}
          </span>
        </label>
      ))}
    </div>
  )
}
