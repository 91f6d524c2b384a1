import { MdSend } from 'react-icons/md'
import { IconButton } from './IconButton.tsx'
import { ProgressRing } from './Progress.tsx'
import styles from './SendIconButton.module.css'

interface SendIconButtonProps {
  label: string
  busy?: boolean
  /** Without one there is nothing to send yet. */
  onSend?: () => void
}

/** Ends a composer. The on-screen keyboard goes away first. */
export function SendIconButton({ label, busy = false, onSend }: SendIconButtonProps) {
  if (busy) return <span className={styles.ring}><ProgressRing size={22} stroke={2} /></span>
  const send = () => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    onSend?.()
  }
  return <IconButton icon={<MdSend />} label={label} disabled={!onSend} className={styles.button} onClick={send} />
}
