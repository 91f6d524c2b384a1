/*
 * Draws a text input or textarea with its label, icons, password eye and a support line for error,
 * helper text or counter. The text belongs to the caller and passes through `value` and
 * `onChange`; the only state kept here is whether a password is revealed. One generated id ties
 * the label and the support line to the input for screen readers.
 */
import { clsx } from 'clsx'
import {
  useId, useState, type CSSProperties, type HTMLInputAutoCompleteAttribute, type KeyboardEvent, type ReactNode, type Ref,
} from 'react'
import { MdVisibility, MdVisibilityOff } from 'react-icons/md'
import { useText } from '../strings.ts'
import { IconButton } from './IconButton.tsx'
import styles from './TextField.module.css'

export interface TextFieldProps {
  label?: string
  /** For screen readers, when the label stands elsewhere; else they read the hint. */
  accessibleName?: string
  value: string
  onChange: (value: string) => void
  /** Shown in place of the helper text. */
  error?: string
  helper?: ReactNode
  /** Example text inside the empty field. */
  hint?: string
  /** The label leaves its place to the hint from the start. */
  labelAbove?: boolean
  icon?: ReactNode
  trailing?: ReactNode
  /** What the eye of a password explains. */
  eyeTooltip?: string
  /**
   * Has no effect on the element when `multiline` is set, since a textarea has no type.
   */
  type?: 'text' | 'email' | 'password' | 'tel' | 'url' | 'search'
  inputMode?: 'text' | 'numeric' | 'decimal' | 'email' | 'tel' | 'url' | 'search'
  autoComplete?: HTMLInputAutoCompleteAttribute
  /** Which letters the phone's keyboard makes capitals. */
  autoCapitalize?: 'none' | 'sentences' | 'words' | 'characters'
  autoFocus?: boolean
  disabled?: boolean
  readOnly?: boolean
  /** Also shows a counter, unless `counter` is false. */
  maxLength?: number
  counter?: boolean
  multiline?: boolean
  /**
   * Used only with `multiline`, as are the lines of `maxRows`.
   */
  rows?: number
  /** It grows with its text up to so many lines. */
  maxRows?: number
  /**
   * Changes only what the key on a phone's keyboard shows; what it does comes from `onSubmit`.
   */
  enterKeyHint?: 'enter' | 'done' | 'go' | 'next' | 'search' | 'send'
  /** The enter key of a single-line field. */
  onSubmit?: () => void
  onBlur?: () => void
  /**
   * An intersection, so that the same ref fits whichever of the two elements is rendered.
   */
  ref?: Ref<HTMLInputElement & HTMLTextAreaElement>
}

export function TextField({
  label, accessibleName, value, onChange, error, helper, hint, labelAbove = false, icon, trailing, eyeTooltip, type = 'text',
  inputMode, autoComplete, autoCapitalize, autoFocus, disabled = false, readOnly = false, maxLength, counter = true, multiline = false,
  rows = 3, maxRows, enterKeyHint, onSubmit, onBlur, ref,
}: TextFieldProps) {
  const t = useText()
  const id = useId()
  const [revealed, setRevealed] = useState(false)
  // The attributes common to input and textarea. `aria-label` is set only without a visible label,
  // as it would otherwise override that label's text. `aria-describedby` appears only with an
  // error or helper: if the counter stands alone, the support text is empty and there is nothing
  // to read.
  const shared = {
    ref, id, value, disabled, readOnly, maxLength, autoComplete, autoCapitalize, autoFocus, enterKeyHint, inputMode,
    onBlur,
    placeholder: hint ?? ' ',
    'aria-label': label === undefined ? accessibleName ?? hint : undefined,
    'aria-invalid': error !== undefined || undefined,
    'aria-describedby': error !== undefined || helper !== undefined ? `${id}-support` : undefined,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
  }
  // The counter shows `value.length`, which counts UTF-16 units just as `maxLength` does, so an
  // emoji can count as two.
  const showsCounter = maxLength !== undefined && counter
  // Attached only to the single-line input, so Enter in a textarea still starts a new line. While
  // an input method is composing, Enter confirms the composed word and must not submit. Without
  // `onSubmit` the key keeps its default action, such as submitting a surrounding form.
  const submit = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || !onSubmit) return
    event.preventDefault()
    onSubmit()
  }
  return (
    <div className={clsx(styles.field, error !== undefined && styles.wrong, disabled && styles.disabled)}>
      <div className={clsx(styles.box, label === undefined && styles.bare, labelAbove && styles.labelAbove)}>
        {icon !== undefined && <span className={styles.icon}>{icon}</span>}
        <span className={styles.inner}>
          {multiline
            ? <textarea {...shared} rows={rows} style={{ '--rows': rows, '--max-rows': maxRows } as CSSProperties} />
            : <input {...shared} type={type === 'password' && revealed ? 'text' : type} onKeyDown={submit} />}
          {label !== undefined && <label htmlFor={id} className="ellipsis">{label}</label>}
        </span>
        {type === 'password' && (
          <IconButton
            icon={revealed ? <MdVisibility /> : <MdVisibilityOff />}
            label={revealed ? t('Ẩn mật khẩu', 'Hide password') : t('Hiện mật khẩu', 'Show password')} tooltip={eyeTooltip}
            onClick={() => setRevealed(!revealed)}
          />
        )}
        {trailing}
      </div>
      {(error !== undefined || helper !== undefined || showsCounter) && (
        <div className={styles.support}>
          <span id={`${id}-support`} aria-live="polite">{error ?? helper}</span>
          {showsCounter && <span className={styles.counter}>{value.length}/{maxLength}</span>}
        </div>
      )}
    </div>
  )
}
