/*
 * Asks how many points to give and reports the answer through one callback. The typed text is the
 * only state: the number, its validity and the error are worked out from it on each render.
 * Nothing is transferred here; the caller acts on the number it gets.
 */
import { useContext, useState } from 'react'
import { MdVolunteerActivism } from 'react-icons/md'
import { formatCompactCount } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { DialogTitleContext } from '../ui/controls/DialogBody.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { ChipInBorder } from '../ui/effects/ChipInBorder.tsx'
import { useText } from '../ui/strings.ts'
import styles from './ChipInDialog.module.css'
import { VouchAmbientBackdrop } from './VouchMotion.tsx'

interface ChipInDialogProps {
  /** The points still needed: nobody can give more. */
  need: number
  /** The fewest at once, unless less is needed. */
  minMove: number
  /**
   * A second upper limit beside the points needed; the lower of the two applies.
   */
  balance: number
  /**
   * Called with the points to give, or without any on cancelling.
   */
  onClose: (points?: number) => void
}

export function ChipInDialog({ need, minMove, balance, onClose }: ChipInDialogProps) {
  const t = useText()
  const titleId = useContext(DialogTitleContext)
  // A small remainder lowers the minimum: with 3 needed and a minimum of 10, 3 is enough.
  const least = Math.min(need, minMove)
  const [text, setText] = useState(String(least))
  // An empty field gives undefined, not 0. It disables the button, yet shows no error while
  // somebody is still typing.
  const points = /^\s*\d+\s*$/.test(text) ? Number(text) : undefined
  // With 50 needed, a minimum of 10 and a balance of 6, no number passes and the button stays
  // disabled. The shortcut in the field fills in the lower of need and balance, 6 here, and this
  // check applies to that as well.
  const isValid = points !== undefined && points <= need && points <= balance && points >= least
  return (
    <div className={styles.dialog}>
      <VouchAmbientBackdrop>
        <div className={styles.content}>
          <span className={styles.badge}><MdVolunteerActivism /></span>
          <h2 id={titleId} className={styles.title}>{t('Góp điểm bảo lãnh', 'Chip in points')}</h2>
          <p className={styles.rule}>
            {t(
              `Từ ${least} tới ${need} điểm. Điểm góp mất hẳn (chỉ hoàn khi cảnh báo tự hết hạn trước khi chuộc xong).`,
              `From ${least} to ${need} points. Points you chip in are gone for good (refunded only if the strike expires before it is redeemed).`,
            )}
          </p>
          <TextField
            label={t('Số điểm', 'Points')} value={text} onChange={(value) => setText(value.replace(/\D/g, ''))} inputMode="numeric"
            helper={t(`Bạn đang có ${formatCompactCount(balance)} điểm`, `You have ${formatCompactCount(balance)} points`)}
            error={text !== '' && !isValid ? t(`Nhập từ ${least} tới ${need}`, `Enter ${least} to ${need}`) : undefined}
            trailing={(
              <Button kind="text" onClick={() => setText(String(Math.min(need, balance)))}>{t('Hết phần thiếu', 'All of it')}</Button>
            )}
          />
          <Button icon={<MdVolunteerActivism />} disabled={!isValid} className={styles.give} onClick={() => onClose(points)}>
            {t('Góp điểm', 'Chip in points')}
          </Button>
          <Button kind="text" onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
        </div>
      </VouchAmbientBackdrop>
      <ChipInBorder />
    </div>
  )
}
