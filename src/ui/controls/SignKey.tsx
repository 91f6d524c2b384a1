import { useText } from '../strings.ts'
import { IconButton } from './IconButton.tsx'

interface SignKeyProps {
  value: string
  onChange: (value: string) => void
}

/** For a number that may be negative, at the end of its field: not every phone's keyboard for digits has a minus. */
export function SignKey({ value, onChange }: SignKeyProps) {
  const t = useText()
  const digits = value.replace(/^[-−+]/, '')
  return (
    // The field keeps the focus, and the keyboard stays.
    <span onMouseDown={(event) => event.preventDefault()}>
      <IconButton icon={<b>±</b>} label={t('Đổi dấu', 'Change sign')} onClick={() => onChange(/^[-−]/.test(value) ? digits : `-${digits}`)} />
    </span>
  )
}
