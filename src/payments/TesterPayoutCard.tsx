/*
 * Shows a tester one payout: what it is for, how it stands, the proof pictures and the answers he
 * may give. The status picks the explanation, while the flags on the payout decide which answer
 * buttons appear. An answer goes through a dialog, then to the backend, and then the shared VND
 * source is refreshed, so the card changes through new data from its parent and not through state
 * of its own. Both buttons share one busy state, which lasts until that refresh is done.
 */
import { useState } from 'react'
import { useScope } from '../backend/scope.ts'
import { formatVnd } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import styles from './PayoutCards.module.css'
import { ContactAdminButton, isPayoutAlert, PayoutAccountButton, PayoutStatusChip, ProofThumbnail } from './PayoutViews.tsx'
import { testerConfirmPayout } from './vndCalls.ts'
import { myVndProvider } from './vndSources.ts'
import {
  daysUntilStable, formatPayoutTime, isPayoutClosed, payoutCode, proofImageUrl, type VndPayout, type VndSummary,
} from './vndSummary.ts'

/** Money that a tester is to receive, and what he says about it. */
export function TesterPayoutCard({ payout, summary }: { payout: VndPayout; summary: VndSummary }) {
  const t = useText()
  const { push } = useNavigation()
  const { confirmPayoutReceipt, isBusy } = useConfirmPayoutReceipt(payout)
  // canConfirm and canDispute arrive with the payout and are not derived from the status here, so
  // the buttons follow the data even where the text for a status speaks of them.
  const { status, canConfirm, canDispute, ownerProofKey, adminProofKey, adminNote } = payout
  const { account } = summary
  // An open payout keeps the contact button, so the row of actions appears even when neither
  // answer is possible.
  const isOpen = !isPayoutClosed(payout)
  const code = payoutCode(payout.id)
  return (
    <Card className={styles.card}>
      <div className={styles.head}>
        <button type="button" className={`pressable ${styles.subject}`} onClick={() => void push(pathTo('/missions/:id', { id: payout.missionId }))}>
          <span className="title-small two-lines">{payout.missionTitle}</span>
          <span className="body-small muted">{payout.appName}{t(' · chủ app ', ' · owner ')}{payout.ownerName}</span>
        </button>
        <div className={styles.figures}>
          <span className={styles.amount}>{formatVnd(payout.amount)}</span>
          <PayoutStatusChip status={status} />
        </div>
      </div>
      <p className={`body-small ${styles.text} ${isPayoutAlert(status) ? 'danger' : ''}`}>{explanationOf(t, payout, summary)}</p>
      <p className="body-small muted">
        {t(
          `Mã khoản ${code} — có trong nội dung chuyển khoản, dò mã này để biết khoản nào đã nhận.`,
          `Payment code ${code} — it's in the transfer note, so you can tell which payment arrived.`,
        )}
      </p>
      {ownerProofKey !== undefined && (
        <ProofThumbnail address={proofImageUrl(summary, ownerProofKey)} caption={t('Ảnh chuyển khoản của chủ app', "Owner's transfer screenshot")} />
      )}
      {adminProofKey !== undefined && (
        <ProofThumbnail address={proofImageUrl(summary, adminProofKey)} caption={t('Ảnh chuyển khoản của admin', "Admin's transfer screenshot")} />
      )}
      {adminNote && <p className={`body-small ${styles.text}`}>Admin: {adminNote}</p>}
      {status === 'waitingAccount' && !account.stable && <div><PayoutAccountButton exists={account.exists} /></div>}
      {(canConfirm || canDispute || isOpen) && (
        <div className={styles.actions}>
          {isOpen && <ContactAdminButton payout={payout} />}
          {canDispute && (
            <Button kind="outlined" wide={false} disabled={isBusy} onClick={() => void confirmPayoutReceipt(false)}>
              {t('Chưa nhận', 'Not received')}
            </Button>
          )}
          {canConfirm && (
            <Button wide={false} disabled={isBusy} onClick={() => void confirmPayoutReceipt(true)}>{t('Đã nhận', 'Received')}</Button>
          )}
        </div>
      )}
    </Card>
  )
}

/**
 * Carries out both answers for one payout. The two paths differ in their dialog, in the note that
 * is sent and in the closing message; the call, the refresh and the lock are shared.
 */
function useConfirmPayoutReceipt({ id, amount }: VndPayout) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const { run, isBusy } = useBusyAction()
  const sum = formatVnd(amount)

  async function confirmPayoutReceipt(received: boolean): Promise<void> {
    // Only the "not received" path asks for a reason. Cancelling closes the dialog without a
    // value, so note stays undefined and counts below as not sure.
    const note = received ? undefined : await dialogs.open<string>((close) => <NotReceivedDialog onClose={close} />)
    // Receipt needs an explicit confirmation, as it closes the payout. For a dispute, sending the
    // reason is already the confirmation: a note of "no money yet" gives true, a cancelled dialog
    // false.
    const isSure = received
      ? await dialogs.confirm({
        title: t(`Đã nhận ${sum}?`, `Received ${sum}?`), confirmLabel: t('Đã nhận', 'Received'),
        body: t(
          'Chỉ bấm khi tiền đã vô tài khoản của bạn. Bấm rồi thì khoản này đóng lại.',
          'Only tap this once the money is in your account. This closes the payment.',
        ),
      })
      : note !== undefined
    // The dialogs may stay open for long; if the card has gone in the meantime, nothing is sent.
    if (!isSure || !isMounted()) return
    await run(async () => {
      // The note alone tells the two answers apart: undefined means received, a text means not
      // received. That is why an abandoned dispute has to stop before this call, or it would go
      // out as a confirmation.
      await testerConfirmPayout(id, note)
      // The refresh starts before the message and is awaited after it, so the member gets his
      // answer at once while the buttons stay locked. It also runs if the card is no longer
      // mounted, since other views may read the same source.
      const refreshed = scope.refresh(myVndProvider)
      if (isMounted()) {
        showToast(received
          ? t('Đã xác nhận nhận tiền. Cảm ơn bạn!', 'Confirmed. Thank you!')
          : t('Đã báo admin. Admin sẽ xem ảnh chuyển khoản và quyết.', 'Admins notified. They will check the screenshot and decide.'))
      }
      // What was answered stays locked until the list comes anew.
      await refreshed
    })
  }

  return { confirmPayoutReceipt, isBusy: isBusy() }
}

/**
 * Closes with the trimmed reason, or with nothing on cancel. The send button stays disabled while
 * the text is blank, so spaces alone cannot be sent and the caller never gets an empty reason from
 * it.
 */
function NotReceivedDialog({ onClose }: { onClose: (reason?: string) => void }) {
  const t = useText()
  const [reason, setReason] = useState('')
  return (
    <DialogBody
      title={t('Chưa nhận', 'Not received')}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
          <Button disabled={reason.trim() === ''} onClick={() => onClose(reason.trim())}>{t('Gửi admin', 'Send to admin')}</Button>
        </>
      )}
    >
      <div className={styles.card}>
        <p>
          {t(
            'Ghi rõ lý do để admin xem, vd: đã kiểm tra tài khoản, chưa thấy tiền.',
            'Explain for the admin, e.g. checked my account, no money yet.',
          )}
        </p>
        <TextField multiline autoFocus maxLength={500} label={t('Lý do', 'Reason')} value={reason} onChange={setReason} />
      </div>
    </DialogBody>
  )
}

/**
 * Has one case for each status and no default: under strict null checks, a status added to the
 * type without a text here is reported when compiling. The day counts come from the summary, so
 * the texts follow the terms it carries.
 */
function explanationOf(t: Translate, payout: VndPayout, { account, payDays, confirmDays }: VndSummary): string {
  switch (payout.status) {
    // Two situations share this status. Without an account the tester is asked to add one; with
    // one he is told how long it must still settle. If daysUntilStable gives 0 while the status
    // has not moved on, the text still says 1 day.
    case 'waitingAccount': {
      if (!account.exists) return t('Nhập tài khoản nhận tiền để chủ app chuyển khoản cho bạn nha.', 'Add your payout account so the owner can pay you.')
      // The server may need a moment to notice that it has become stable.
      const days = Math.max(1, daysUntilStable(account))
      return t(
        `Còn ${days} ngày tài khoản của bạn mới ổn định; sau đó chủ app có ${payDays} ngày để chuyển khoản.`,
        `Your account becomes stable in ${days} ${plural(days, 'day', 'days')}; then the owner has ${payDays} days to pay.`,
      )
    }
    // The deadline is the one stored on the payout, not one worked out from payDays.
    case 'due': {
      const time = formatPayoutTime(payout.dueAt)
      return t(`Đợi chủ app chuyển khoản trước ${time}.`, `Waiting for the owner to pay by ${time}.`)
    }
    // Both answers are explained here because a late transfer may still arrive, and confirming it
    // keeps the admin from paying a second time.
    case 'overdue': return t(
      'Chủ app quá hạn — admin sẽ trả bạn từ tiền chốt (nếu nhiệm vụ có chốt). Lỡ chủ app đã chuyển rồi thì bấm "Đã nhận" để admin không trả trùng; chưa thấy tiền thì bấm "Chưa nhận".',
      'The owner is overdue — the admin will pay you from the escrow (if the mission has one). If the owner\'s money arrives anyway tap "Received" so the admin does not pay twice; otherwise tap "Not received".',
    )
    // Silence counts as receipt after confirmDays, so the text has to name that period.
    case 'ownerPaid': {
      const time = formatPayoutTime(payout.ownerPaidAt)
      return t(
        `Chủ app báo đã chuyển lúc ${time}. Kiểm tra tài khoản rồi bấm "Đã nhận" hoặc "Chưa nhận" (không bấm thì ${confirmDays} ngày sau tự tính là đã nhận).`,
        `The owner reported paying at ${time}. Check your account, then tap "Received" or "Not received" (no answer within ${confirmDays} days counts as received).`,
      )
    }
    // The tester's own reason is repeated to him; a missing note leaves that place blank instead
    // of printing "undefined".
    case 'disputed': return t(
      `Bạn báo chưa nhận: ${payout.testerNote ?? ''}. Admin đang xem và sẽ quyết.`,
      `You reported not receiving it: ${payout.testerNote ?? ''}. An admin is reviewing it.`,
    )
    case 'confirmed': return t('Bạn đã nhận khoản này.', 'You received this payment.')
    case 'adminPaid': return t('Chủ app không trả — admin đã chuyển cho bạn từ tiền chốt.', 'The owner did not pay — the admin paid you from escrow.')
    case 'failed': return t(
      'Chủ app không trả và nhiệm vụ không có tiền chốt — khoản này không trả được.',
      'The owner did not pay and the mission had no escrow — this payment could not be made.',
    )
    case 'cancelled': return t('Khoản bị hủy vì bài nộp bị lật ở Hội đồng.', 'Cancelled because the report was overturned by the Council.')
  }
}
