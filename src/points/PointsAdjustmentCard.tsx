import { clsx } from 'clsx'
import { MdCardGiftcard, MdRemoveCircle } from 'react-icons/md'
import { formatTimeAndDate } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './adjustments.module.css'

interface PointsAdjustmentCardProps {
  /** Below 1, points were taken. */
  amount: number
  note?: string
  time: Date
  /** Who decided it. */
  adminName?: string
  showLedgerLink?: boolean
}

/** Points that an administrator gave or took, within a conversation. */
export function PointsAdjustmentCard({ amount, note, time, adminName, showLedgerLink = false }: PointsAdjustmentCardProps) {
  const t = useText()
  const { push } = useNavigation()
  const isGain = amount >= 1
  const info = [
    isGain ? t('Đã cộng vào điểm của bạn', 'Added to your points') : t('Đã trừ vào điểm của bạn', 'Deducted from your points'),
    formatTimeAndDate(time),
    adminName !== undefined && `🛡️ ${adminName}`,
  ]
  const shownNote = note?.trim()
  return (
    <div className={clsx(styles.card, isGain ? styles.gain : styles.loss)}>
      {isGain ? <MdCardGiftcard /> : <MdRemoveCircle />}
      <div>
        <p className={styles.headline}>
          {isGain ? t(`+${amount} điểm thưởng`, `+${amount} bonus points`) : t(`Trừ ${-amount} điểm`, `${-amount} points deducted`)}
        </p>
        {shownNote && <p className={styles.note}>{shownNote}</p>}
        <p className="body-small muted">{info.filter((part) => part !== false).join(' · ')}</p>
        {showLedgerLink && (
          <Button kind="text" className={styles.link} onClick={() => void push('/ledger')}>{t('Sổ điểm ›', 'Point ledger ›')}</Button>
        )}
      </div>
    </div>
  )
}
