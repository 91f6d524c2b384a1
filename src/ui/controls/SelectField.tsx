/*
 * Wraps a native select in the look of the text field, whose styles it borrows. The parent holds
 * the value; the label moves above it once something is chosen.
 */
import { clsx } from 'clsx'
import { type ReactNode, useId } from 'react'
import { MdArrowDropDown } from 'react-icons/md'
import styles from './SelectField.module.css'
import field from './TextField.module.css'

interface SelectFieldProps<Value extends string> {
  label: string
  icon?: ReactNode
  /** None: nothing is chosen yet. */
  value: Value | undefined
  /**
   * Labels are plain strings here, since a native option shows text only.
   */
  options: readonly { value: Value; label: string }[]
  disabled?: boolean
  onChange: (value: Value) => void
}

/** One of many choices, in the phone's own list. */
export function SelectField<Value extends string>({ label, icon, value, options, disabled = false, onChange }: SelectFieldProps<Value>) {
  // Ties the label to the select, as the label stands beside it and doesn't enclose it.
  const id = useId()
  // While nothing is chosen, a hidden and disabled blank option is added; without it the first
  // real choice would appear to be selected.
  return (
    <div className={clsx(field.field, disabled && field.disabled)}>
      <div className={clsx(field.box, value !== undefined && field.labelAbove)}>
        {icon !== undefined && <span className={field.icon}>{icon}</span>}
        <span className={field.inner}>
          <select
            id={id} value={value ?? ''} disabled={disabled} className={styles.select}
            onChange={(event) => onChange(event.target.value as Value)}
          >
            {value === undefined && <option value="" disabled hidden />}
            {options.map((option) => <option key={option.value} value={option.value}>{option.label}</option>)}
          </select>
          <label htmlFor={id} className="ellipsis">{label}</label>
        </span>
        <MdArrowDropDown className={styles.arrow} />
      </div>
    </div>
  )
}
