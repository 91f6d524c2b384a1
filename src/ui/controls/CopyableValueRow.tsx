/*
 * Shows a named value with a button that copies exactly that value, then reports the outcome as a
 * toast in the caller's words.
 */
import type { ReactNode } from 'react'
import { MdContentCopy } from 'react-icons/md'
import { phone } from '#phone'
import { IconButton } from './IconButton.tsx'
import { useToast } from './toast.ts'
import styles from './CopyableValueRow.module.css'

interface CopyableValueRowProps {
  icon: ReactNode
  label: string
  value: string
  copyLabel: string
  copiedMessage: string
}

export function CopyableValueRow({ icon, label, value, copyLabel, copiedMessage }: CopyableValueRowProps) {
  const { showToast, showErrorToast } = useToast()
  // Both outcomes go into one `then`, so a failed copy shows the error toast instead of
  // `copiedMessage`, and the promise handed to `void` has its rejection handled.
  const copy = () => phone.copyText(value).then(() => showToast(copiedMessage), showErrorToast)
  return (
    <div className={styles.row}>
      <span className={styles.icon}>{icon}</span>
      <div className={styles.texts}>
        <span className="body-small muted">{label}</span>
        <span className={styles.value}>{value}</span>
      </div>
      <IconButton icon={<MdContentCopy />} label={copyLabel} className={styles.copy} onClick={() => void copy()} />
    </div>
  )
}
