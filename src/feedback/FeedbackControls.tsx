/*
 * Draws the buttons under a piece of feedback: accept, reject, reply and gift points. The
 * components keep no state; the parent passes in what is possible and whether something is under
 * way, and gets the presses back through callbacks.
 */
import type { ReactNode } from 'react'
import { MdCardGiftcard, MdCheck, MdClose, MdReply } from 'react-icons/md'
import { formatTimeDayMonth } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { useText } from '../ui/strings.ts'
import styles from './FeedbackControls.module.css'
import { giftedAgainText } from './feedbackTexts.ts'

/** Below what a tester sent: what the reader can do about it. A control that no longer applies folds away. */
export const FeedbackControls = ({ children }: { children: ReactNode }) => (
  <div className={styles.controls}><FoldingRows>{children}</FoldingRows></div>
)

interface ReviewButtonsProps {
  /**
   * Disables all the buttons, so that no second action starts while one is running.
   */
  isBusy: boolean
  /** As long as it is possible. */
  onReject: (() => void) | undefined
  onAccept: () => void
  /**
   * Without it the reply button isn't drawn at all, whereas a missing `onReject` leaves its button
   * visible but disabled.
   */
  onReply: (() => void) | undefined
  rejectLabel?: string
  acceptLabel?: string
}

/**
 * Accepting is blocked only by `isBusy`. The default labels step in when none is passed; an empty
 * string would count as a label.
 */
export function ReviewButtons({ isBusy, onReject, onAccept, onReply, rejectLabel, acceptLabel }: ReviewButtonsProps) {
  const t = useText()
  return (
    <div className={`button-row ${styles.review}`}>
      <Button kind="outlined" danger icon={<MdClose />} disabled={!onReject || isBusy} onClick={onReject}>
        {rejectLabel ?? t('Từ chối', 'Reject')}
      </Button>
      <Button icon={<MdCheck />} disabled={isBusy} onClick={onAccept}>{acceptLabel ?? t('Chấp nhận', 'Accept')}</Button>
      {onReply && <ReplyButton isBusy={isBusy} onClick={onReply} />}
    </div>
  )
}

export const ReplyButton = ({ isBusy, onClick }: { isBusy: boolean; onClick: () => void }) => (
  <Button kind="outlined" icon={<MdReply />} disabled={isBusy} onClick={onClick}>{useText()('Phản hồi', 'Reply')}</Button>
)

interface GiftButtonProps {
  /** Whether the tester can get points now, and else when. */
  of: { canGift: boolean; giftAvailableAt: Date | undefined; lastGiftAmount: number | undefined }
  isBusy: boolean
  onClick: () => void
}

/**
 * The label has three cases: a gift is possible; it is not, but the time of the next one is known,
 * which is then shown with the last amount; or it is not and no time is known, which leaves a
 * plain, disabled "Gift points".
 */
export function GiftButton({ of: { canGift, giftAvailableAt, lastGiftAmount }, isBusy, onClick }: GiftButtonProps) {
  const t = useText()
  return (
    <Button kind="text" wide icon={<MdCardGiftcard />} className={styles.gift} disabled={!canGift || isBusy} onClick={onClick}>
      {canGift
        ? t('Tặng điểm góp ý', 'Gift points for feedback')
        : giftAvailableAt
          ? giftedAgainText(t, lastGiftAmount, formatTimeDayMonth(giftAvailableAt))
          : t('Tặng điểm', 'Gift points')}
    </Button>
  )
}
