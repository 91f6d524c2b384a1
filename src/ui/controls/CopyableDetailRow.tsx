import { clsx } from 'clsx'
import { MdContentCopy } from 'react-icons/md'
import { useText } from '../strings.ts'
import styles from './CopyableDetailRow.module.css'
import { IconButton } from './IconButton.tsx'
import { useCopyText } from './useCopyText.ts'

interface CopyableDetailRowProps {
  label: string
  value: string
  /** False: the value is only shown. */
  copyable?: boolean
  /** In place of the value: an amount is copied as bare digits. */
  copyText?: string
  labelWidth?: number
  compact?: boolean
}

/** One detail of a bank transfer beside its name, to be copied into the bank's application. */
export function CopyableDetailRow({ label, value, copyable = true, copyText = value, labelWidth = 110, compact = false }: CopyableDetailRowProps) {
  const t = useText()
  const copy = useCopyText()
  return (
    <div className={clsx(styles.row, compact && styles.compact)}>
      <span className="body-small muted" style={{ width: labelWidth }}>{label}</span>
      <span className={styles.value}>{value}</span>
      {copyable && (
        <IconButton
          icon={<MdContentCopy />} label={t('Chép', 'Copy')} className={styles.copy}
          onClick={() => copy(copyText, t(`Đã chép ${copyText}`, `Copied ${copyText}`))}
        />
      )}
    </div>
  )
}
