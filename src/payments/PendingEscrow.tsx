/*
 * Shows what is still to be deposited for a mission's escrow and the two ways to cover it: the
 * wallet balance or a bank transfer. The open sum is worked out once from the mission's VND
 * figures, then feeds the balance offer, the QR picture and the copyable amount, so the three
 * agree. The balance comes from a shared source, while the deposit figures come in as props.
 * Nothing is paid here: the button only calls back to the parent, which also tells whether it is
 * busy or still waiting.
 */
import { MdAccountBalanceWallet, MdHourglassTop, MdWarningAmber } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { formatVnd } from '../core/formats.ts'
import type { Mission } from '../missions/mission.ts'
import type { VndMissionInfo } from '../missions/vndMission.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { CopyableDetailRow } from '../ui/controls/CopyableDetailRow.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { useText } from '../ui/strings.ts'
import styles from './payments.module.css'
import { qrImageLink, TransferQrPicture } from './TransferQrPicture.tsx'
import { myVndProvider } from './vndSources.ts'

interface PendingEscrowProps {
  mission: Mission
  vnd: VndMissionInfo
  /**
   * Handed to the balance button alone; the QR picture and the transfer details stay usable
   * meanwhile.
   */
  busy: boolean
  /** The screen still looks for the transfer by itself. */
  isWaiting: boolean
  /**
   * Called without a sum: the parent has to settle how much is taken, and the button label only
   * shows the figure worked out here.
   */
  onUseBalance: () => void
}

/** What is still missing, and the ways to deposit it. */
export function PendingEscrow({ mission, vnd, busy, isWaiting, onUseBalance }: PendingEscrowProps) {
  const t = useText()
  const wallet = useSource(myVndProvider).data?.wallet
  // Bank details and message are optional in the mission data; the defaults let the rows and the
  // QR link render instead of failing on a missing bank.
  const { bank = { code: '', account: '', holder: '' }, transferContent = '' } = vnd
  // Never below zero: with a total of 500000 and 200000 received it is 300000, with 600000
  // received it is 0 rather than -100000. At 0 the QR link leaves its amount out and the balance
  // card folds away.
  const remaining = Math.max(vnd.escrowTotal - vnd.escrowReceived, 0)
  // A finished mission counts as having no balance to use, and so does a wallet that has not
  // loaded; either way the smaller of balance and remaining is 0 and no card is offered.
  const balance = mission.status === 'finished' ? 0 : wallet?.balance ?? 0
  return (
    <div className={styles.block}>
      {mission.status === 'pending_approval' && (
        <NoteLine icon={<MdHourglassTop />} color="var(--gold-text)">
          {t(
            'Nhiệm vụ đang chờ admin duyệt. Chốt ngay bây giờ hay để sau đều được.',
            'The mission is awaiting admin approval. You can pay the escrow now or later.',
          )}
        </NoteLine>
      )}
      <FoldingRows unfolds>
        {Math.min(balance, remaining) > 0 && <BalanceCard key="balance" balance={balance} remaining={remaining} busy={busy} onUse={onUseBalance} />}
      </FoldingRows>
      <TransferQrPicture link={qrImageLink({ bank, amount: remaining, message: transferContent })} />
      <p className="body-small muted" style={{ textAlign: 'center' }}>
        {t(
          'Quét mã bằng app ngân hàng, hoặc chuyển khoản theo thông tin bên dưới.',
          'Scan with your banking app, or transfer using the details below.',
        )}
      </p>
      <Card>
        <CopyableDetailRow label={t('Ngân hàng', 'Bank')} value={bank.code} copyable={false} />
        <CopyableDetailRow label={t('Số tài khoản', 'Account number')} value={bank.account} />
        <CopyableDetailRow label={t('Tên chủ tài khoản', 'Account holder')} value={bank.holder} copyable={false} />
        <CopyableDetailRow label={t('Số tiền', 'Amount')} value={formatVnd(remaining)} copyText={String(remaining)} />
        <CopyableDetailRow label={t('Nội dung', 'Message')} value={transferContent} />
      </Card>
      <NoteLine icon={<MdWarningAmber />} color="var(--gold-text)">
        {t(
          'Ghi đúng nội dung chuyển khoản, không thêm bớt — hệ thống tự xác nhận trong vài phút.',
          'Enter the transfer message exactly as shown — the system confirms it within a few minutes.',
        )}
      </NoteLine>
      <p className={`body-small muted ${styles.row}`}>
        {isWaiting
          ? (
            <>
              <ProgressRing isPatient size={16} stroke={2} />
              {t('Đang chờ tiền vào — màn này tự cập nhật.', 'Waiting for the transfer — this screen updates itself.')}
            </>
          )
          : t('Kéo xuống để cập nhật.', 'Pull down to refresh.')}
      </p>
    </div>
  )
}

interface BalanceCardProps {
  balance: number
  remaining: number
  busy: boolean
  onUse: () => void
}

/** Left over from earlier missions: it may save the transfer. */
function BalanceCard({ balance, remaining, busy, onUse }: BalanceCardProps) {
  const t = useText()
  // With a balance of 120000 and 300000 remaining, missing is 180000 and usable 120000. With a
  // balance of 500000 missing becomes -200000, which is formatted but not shown, because the text
  // that uses it needs a balance below the remaining sum.
  const [has, missing, usable] = [balance, remaining - balance, Math.min(balance, remaining)].map(formatVnd)
  return (
    <Card className={styles.balance}>
      <p className="title-small">{t(`Bạn có số dư ${has}`, `You have a balance of ${has}`)}</p>
      <p className="body-small">
        {balance < remaining
          ? t(
            `Dùng hết số dư, còn thiếu ${missing} thì chuyển khoản như bên dưới.`,
            `Uses your whole balance; transfer the remaining ${missing} as shown below.`,
          )
          : t('Đủ chốt cho nhiệm vụ này, không cần chuyển khoản.', 'Enough to cover this mission — no transfer needed.')}
      </p>
      <Button icon={<MdAccountBalanceWallet />} busy={busy} onClick={onUse}>
        {t(`Dùng ${usable} cho nhiệm vụ này`, `Use ${usable} for this mission`)}
      </Button>
    </Card>
  )
}
