/*
 * A search box whose text belongs to the parent: typing and clearing both go through onChange. The
 * clear button is there only while there is text, and returns the focus to the input so that
 * typing can go on.
 */
import { useRef } from 'react'
import { MdClose, MdSearch } from 'react-icons/md'
import { useText } from '../strings.ts'
import { IconButton } from './IconButton.tsx'
import styles from './SearchField.module.css'

interface SearchFieldProps {
  value: string
  onChange: (value: string) => void
  hint: string
  autoFocus?: boolean
  onSubmit?: () => void
}

export function SearchField({ value, onChange, hint, autoFocus, onSubmit }: SearchFieldProps) {
  const t = useText()
  const input = useRef<HTMLInputElement>(null)
  return (
    <div role="search" className={styles.field}>
      <MdSearch className={styles.icon} />
      <input
        ref={input} type="search" enterKeyHint="search" aria-label={hint} placeholder={hint}
        autoFocus={autoFocus} autoComplete="off" value={value} onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          // Enter during composition only confirms the word in the input method and must not start
          // a search.
          if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
          onSubmit?.()
          // Giving up the focus closes the on-screen keyboard, which would cover the results.
          input.current?.blur()
        }}
      />
      {value !== '' && (
        <IconButton
          icon={<MdClose />} label={t('Xóa chữ', 'Clear')}
          onClick={() => { onChange(''); input.current?.focus() }}
        />
      )}
    </div>
  )
}
