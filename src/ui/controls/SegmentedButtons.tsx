/*
 * A row of choices built from visually hidden radio buttons, so the keyboard and screen readers
 * treat it as a radio group. The chosen value comes from the parent, and disabled applies to the
 * whole group.
 */
import { useId, type ReactNode } from 'react'
import styles from './SegmentedButtons.module.css'

interface SegmentedButtonsProps<Value extends string | number> {
  label: string
  /** None: nothing is chosen yet. */
  value: Value | undefined
  options: readonly { value: Value; label: ReactNode; icon?: ReactNode }[]
  disabled?: boolean
  onChange: (value: Value) => void
}

/** One of a few choices, side by side. */
export function SegmentedButtons<Value extends string | number>({
  label, value, options, disabled = false, onChange,
}: SegmentedButtonsProps<Value>) {
  // Unique to each group: with a common name, the browser would treat two groups on a page as one.
  const name = useId()
  return (
    <div role="radiogroup" aria-label={label} className={styles.group}>
      {options.map((option) => (
        <label key={option.value} className="pressable">
          <input
            type="radio" name={name} className="visually-hidden" checked={option.value === value} disabled={disabled}
            onChange={() => onChange(option.value)}
          />
          {option.icon}
          <span>{option.label}</span>
        </label>
      ))}
    </div>
  )
}
