/*
 * Shows one payout as a card without any payment controls: what it is for, its amount and status,
 * a sentence on what happens next, and the transfer screenshots that exist. The sentence is chosen
 * by status alone and filled with values from the payout and the summary. Two of the sentences are
 * exported, so that the card for open payouts can use the same wording.
 */
import { formatVnd } from '../core/formats.ts'
import { Card } from '../ui/controls/Card.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import styles from './PayoutCards.module.css'
import { ContactAdminButton, isPayoutAlert, PayoutStatusChip, ProofThumbnail } from './PayoutViews.tsx'
import { payoutCode, proofImageUrl, type VndPayout, type VndSummary } from './vndSummary.ts'

/** A payment to a tester that the owner has nothing to do about now. */
export function OwnerPayoutItem({ payout, summary }: { payout: VndPayout; summary: VndSummary }) {
  const t = useText()
  const { status, ownerProofKey, adminProofKey, adminNote } = payout
  // Empty text means that there is nothing to say, and the paragraph is then left out instead of
  // being rendered empty. The two proof keys are checked separately, so the owner's and the
  // admin's screenshots can appear together.
  const message = messageOf(t, payout, summary)
  return (
    <Card className={styles.card}>
      <div className={styles.head}>
        <div className={styles.subject}>
          <span className="title-small ellipsis">{payout.missionTitle}</span>
          <span className="body-small muted">
            {t('Cho ', 'To ')}{payout.testerName} · {t('Mã ', 'Code ')}{payoutCode(payout.id)}
          </span>
        </div>
        <div className={styles.figures}>
          <span className={styles.amount}>{formatVnd(payout.amount)}</span>
          <PayoutStatusChip status={status} />
        </div>
      </div>
      {message !== '' && <p className={`body-small ${styles.text} ${isPayoutAlert(status) ? 'danger' : ''}`}>{message}</p>}
      {ownerProofKey !== undefined && (
        <ProofThumbnail address={proofImageUrl(summary, ownerProofKey)} caption={t('Ảnh chuyển khoản của bạn', 'Your transfer screenshot')} />
      )}
      {adminProofKey !== undefined && (
        <ProofThumbnail address={proofImageUrl(summary, adminProofKey)} caption={t('Ảnh chuyển khoản của admin', "Admin's transfer screenshot")} />
      )}
      {adminNote && <p className={`body-small ${styles.text}`}>Admin: {adminNote}</p>}
      {(status === 'disputed' || status === 'overdue') && <div className={styles.actions}><ContactAdminButton payout={payout} /></div>}
    </Card>
  )
}

/**
 * The translator is passed in because this is a plain function, called from a switch and from
 * within JSX, where a hook would break React's rules. The text sends owners who have already paid
 * to the contact button, so a card that shows it should offer that button too.
 */
export const overdueText = (t: Translate): string => t(
  'Quá hạn — bạn không chuyển khoản này nữa nha. Admin trả tester từ tiền chốt; thiếu tiền chốt thì bạn bị chặn tạo nhiệm vụ trả tiền. Lỡ chuyển rồi thì bấm "Liên hệ admin".',
  'Overdue — do not transfer this amount any more. The admin pays the tester from your escrow; without enough escrow you are blocked from creating paid missions. Already transferred? Tap "Contact admin".',
)

/**
 * Tells the owner not to transfer yet. The group card shows it beside a checkbox that can still be
 * ticked, for a transfer made earlier.
 */
export const waitingAccountText = (t: Translate): string => t(
  'Tester chưa có tài khoản nhận tiền ổn định — chưa cần chuyển, tới hạn app sẽ báo.',
  "The tester's payout account isn't stable yet — nothing to do; you'll be notified when it's due.",
)

/**
 * There is no default case, so with strict null checks the compiler rejects a status that has been
 * added without a text. The tester's note falls back to empty text, which keeps the word
 * "undefined" out of the dispute message.
 */
function messageOf(t: Translate, { status, testerNote = '' }: VndPayout, { confirmDays }: VndSummary): string {
  switch (status) {
    case 'waitingAccount': return waitingAccountText(t)
    // A due payout has its instructions on the group card, so this one adds no sentence.
    case 'due': return ''
    case 'overdue': return overdueText(t)
    // The number of days comes from the summary: with confirmDays at 3, the owner reads that no
    // answer within 3 days counts as received.
    case 'ownerPaid': return t(
      `Đã báo chuyển, chờ tester xác nhận (không bấm thì ${confirmDays} ngày sau tự tính là đã nhận).`,
      `Reported as paid, waiting for the tester (no answer within ${confirmDays} days counts as received).`,
    )
    case 'disputed': return t(
      `Tester báo chưa nhận: ${testerNote}. Admin sẽ xem ảnh chuyển khoản và quyết.`,
      `The tester says not received: ${testerNote}. An admin will check your screenshot and decide.`,
    )
    case 'confirmed': return t('Tester đã xác nhận nhận tiền.', 'The tester confirmed receiving it.')
    // Kept apart from the confirmed case because the money came out of the escrow and not from the
    // owner's own transfer.
    case 'adminPaid': return t('Bạn không trả kịp — admin đã trả tester từ tiền chốt.', 'You did not pay in time — the admin paid the tester from escrow.')
    // Unlike the adminPaid case, nobody paid here, so the text states the consequence for the
    // owner and how it is lifted.
    case 'failed': return t(
      'Khoản này không được trả. Bạn bị chặn tạo nhiệm vụ trả tiền tới khi admin mở lại.',
      'This payment was not made. You are blocked from paid missions until an admin unblocks you.',
    )
    case 'cancelled': return t('Khoản bị hủy vì bài nộp bị lật ở Hội đồng.', 'Cancelled because the report was overturned by the Council.')
  }
}
