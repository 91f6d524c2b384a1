/*
 * Asks a tester to agree to the conditions of a paid mission before joining. The dialog's promise
 * gives the state of both checkboxes on joining and undefined on declining. With full escrow only
 * the terms have to be ticked; otherwise a warning names the received and total amounts, and the
 * payment risk must be accepted as well. The text on top depends on what the tester has to stake.
 */
import { useState } from 'react'
import { MdWarningAmber } from 'react-icons/md'
import { formatVnd } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Checkbox } from '../ui/controls/Checkbox.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { WarningCard } from '../ui/controls/WarningCard.tsx'
import { type AppStrings, textIn, useAppStrings, useText } from '../ui/strings.ts'
import styles from './MissionCards.module.css'
import type { PaidTerms } from './missionCalls.ts'
import type { VndMissionInfo } from './vndMission.ts'

/** Gives what the tester agreed to; nothing when the dialog was left. */
export const showPaidJoinDialog = (dialogs: Dialogs, vnd: VndMissionInfo): Promise<PaidTerms | undefined> =>
  dialogs.open<PaidTerms>((close) => <PaidJoinDialog vnd={vnd} onClose={close} />)

/**
 * Calling onClose without an argument means declined; only the join button passes terms. Callers
 * must therefore test the result for undefined before they join.
 */
function PaidJoinDialog({ vnd, onClose }: { vnd: VndMissionInfo; onClose: (terms?: PaidTerms) => void }) {
  const t = useText()
  const strings = useAppStrings()
  // Both answers live in the dialog and start unticked, so each opening asks for them afresh.
  const [terms, setTerms] = useState(false)
  // Its checkbox is shown only while the escrow isn't full. With full escrow this stays false, and
  // joining gives terms true and acceptRisk false, which is a complete answer in that case.
  const [acceptRisk, setAcceptRisk] = useState(false)
  const [received, total] = [formatVnd(vnd.escrowReceived), formatVnd(vnd.escrowTotal)]
  return (
    <DialogBody
      title={t('Tham gia nhiệm vụ trả tiền?', 'Join this paid mission?')}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>{t('Từ chối', 'Decline')}</Button>
          <Button disabled={!terms || (!vnd.escrowFull && !acceptRisk)} onClick={() => onClose({ terms, acceptRisk })}>
            {t('Tham gia', 'Join')}
          </Button>
        </>
      )}
    >
      <div className={styles.stack}>
        <p className={styles.request}>{stakeText(strings, vnd)}</p>
        {!vnd.escrowFull && (
          <>
            <WarningCard icon={<MdWarningAmber />}>
              {t(
                `Chủ app chưa chốt đủ (đã chốt ${received} / ${total}). Chủ app không trả thì admin chỉ trả thay trong phần đã chốt — phần còn lại bạn tự chịu rủi ro.`,
                `The app owner has not paid full escrow (${received} / ${total}). If the owner does not pay, the admin can only pay from the escrow held — you bear the risk for the rest.`,
              )}
            </WarningCard>
            <Checkbox checked={acceptRisk} onChange={setAcceptRisk} label={t('Tôi chấp nhận rủi ro thanh toán', 'I accept the payment risk')} />
          </>
        )}
        <Checkbox
          checked={terms} onChange={setTerms}
          label={t(
            'Tôi đồng ý: khi có tranh chấp, quyết định của admin là quyết định cuối cùng.',
            "I agree: in any dispute, the admin's decision is final.",
          )}
        />
      </div>
    </DialogBody>
  )
}

/**
 * A plain function without hooks, so the caller hands in the strings. Gems are looked at first,
 * and gold only when there is no gem stake.
 */
function stakeText(strings: AppStrings, { rewardVndPerPerson, gemDeposit, goldDeposit }: VndMissionInfo): string {
  const amount = formatVnd(rewardVndPerPerson)
  // A gem deposit of 0 with a gold deposit of 1 gives the gold text; 0 and 0 gives the one without
  // a stake.
  if (gemDeposit < 1) return goldDeposit >= 1 ? strings.paidRewardGoldStake(amount) : strings.paidRewardNoStake(amount)
  // Reached with at least 1 gem, so the text can name the number and say when the gems come back
  // or are lost.
  return textIn(
    strings,
    `Mỗi người nhận tối đa ${amount}. Bài được duyệt thì chủ app chuyển khoản thẳng cho bạn (cần nhập tài khoản nhận tiền).\n\n` +
      `Cọc ${gemDeposit} ngọc: hoàn ngay khi bài của bạn được chấp nhận đủ lượt; mất nếu bị kết luận không thành công hoặc đứt chuỗi.`,
    `Up to ${amount} per person. When a report is accepted, the app owner transfers the money straight to you (you need a payout account).\n\n` +
      `Stake ${gemDeposit} gems: refunded as soon as all your submissions are accepted; lost if judged unsuccessful or the streak breaks.`,
  )
}
