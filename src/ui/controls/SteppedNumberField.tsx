/*
 * Shows a number between two buttons that lower and raise it by one step, and optionally lets it
 * be typed in a dialog. The value belongs to the caller; buttons and dialog both go through
 * `report`, which keeps the result within the bounds before handing it on.
 */
import type { ReactNode } from 'react'
import { MdAddCircleOutline, MdRemoveCircleOutline } from 'react-icons/md'
import { useText } from '../strings.ts'
import { useDialogs } from './dialogs.tsx'
import { IconButton } from './IconButton.tsx'
import { NumberRangeDialog } from './Prompts.tsx'
import styles from './SteppedNumberField.module.css'

interface SteppedNumberFieldProps {
  /**
   * Plain text even when `labelView` replaces it on screen, because it also names the group and
   * titles the dialog.
   */
  label: string
  /** In place of the label, for one with pictures in it. */
  labelView?: ReactNode
  help?: ReactNode
  value: number
  minimum: number
  maximum: number
  step?: number
  /** The number can also be typed. */
  editable?: boolean
  /** A typed number becomes the nearest one that the buttons reach from the minimum. */
  snaps?: boolean
  onChange: (value: number) => void
}

export function SteppedNumberField({
  label, labelView = label, help, value, minimum, maximum, step = 1, editable = false, snaps = false, onChange,
}: SteppedNumberFieldProps) {
  const t = useText()
  const dialogs = useDialogs()
  // A last step may be shorter than the others: 98 plus 5 with a maximum of 100 reports 100.
  const report = (next: number) => onChange(Math.min(maximum, Math.max(minimum, next)))
  const type = async () => {
    const typed = await dialogs.open<number>((close) => (
      <NumberRangeDialog
        title={label} value={value} minimum={minimum} maximum={maximum}
        hint={t(`Từ ${minimum} đến ${maximum}`, `From ${minimum} to ${maximum}`)} onClose={close}
      />
    ))
    // Undefined means that the dialog closed without a number, so nothing is reported. Snapping
    // counts steps from the minimum, not from zero: with minimum 1 and step 5, a typed 8 becomes
    // 6. Rounding can overshoot, as 10 becomes 11, and `report` then brings that back to a maximum
    // of 10.
    if (typed !== undefined) report(snaps ? minimum + step * Math.round((typed - minimum) / step) : typed)
  }
  return (
    <div role="group" aria-label={label} className={styles.row}>
      <div className={styles.texts}>
        <span className="body-large">{labelView}</span>
        {help !== undefined && <span className="body-small muted">{help}</span>}
      </div>
      <IconButton
        icon={<MdRemoveCircleOutline />} label={t('Bớt', 'Less')} disabled={value <= minimum}
        onClick={() => report(value - step)}
      />
      {editable
        ? <button type="button" className={`pressable ${styles.value} ${styles.editable}`} onClick={() => void type()}>{value}</button>
        : <span className={styles.value} aria-live="polite">{value}</span>}
      <IconButton
        icon={<MdAddCircleOutline />} label={t('Thêm', 'More')} disabled={value >= maximum}
        onClick={() => report(value + step)}
      />
    </div>
  )
}
