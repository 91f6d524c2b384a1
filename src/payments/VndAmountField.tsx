import { type FocusEvent, type Ref } from 'react'
import { formatVnd, formatVndDigits } from '../core/formats.ts'
import styles from './DonationViews.module.css'

/** Whatever was typed, as an amount: grouped, with its currency, and the caret behind the last digit. */
export function VndAmountInputFormatter(typed: string) {
  const digits = typed.replace(/\D/g, '').replace(/^0+/, '').slice(0, 12)
  const amount = Number(digits)
  return digits === '' ? { amount: 0, text: '', caret: 0 } : { amount, text: formatVnd(amount), caret: formatVndDigits(amount).length }
}

interface VndAmountFieldProps {
  label: string
  /** 0 leaves it empty. */
  amount: number
  onChange: (amount: number) => void
  onBlur: () => void
  ref?: Ref<HTMLInputElement>
}

export function VndAmountField({ label, amount, onChange, onBlur, ref }: VndAmountFieldProps) {
  /** The field changes before React knows: keyboards that compose a text lose the caret otherwise. */
  const take = (field: HTMLInputElement) => {
    const { amount: typed, text, caret } = VndAmountInputFormatter(field.value)
    if (field.value !== text) field.value = text
    field.setSelectionRange(caret, caret)
    onChange(typed)
  }
  const selectDigits = ({ currentTarget: field }: FocusEvent<HTMLInputElement>) => requestAnimationFrame(() => {
    if (document.activeElement === field) field.setSelectionRange(0, VndAmountInputFormatter(field.value).caret)
  })
  return (
    <input
      ref={ref} aria-label={label} inputMode="numeric" autoComplete="off" enterKeyHint="done" className={styles.amount}
      value={amount === 0 ? '' : formatVnd(amount)} onChange={(event) => take(event.currentTarget)}
      onCompositionEnd={(event) => take(event.currentTarget)} onFocus={selectDigits} onBlur={onBlur}
      onKeyDown={(event) => { if (event.key === 'Enter') event.currentTarget.blur() }}
    />
  )
}
