/*
 * Draws an owner's escrow position from one VndSummary: the wallet card if there is a wallet, a
 * card for each entry in escrows, and the history of money movements. Whether the summary has a
 * wallet travels down as hasWallet, which decides what form the choice about leftover money takes
 * and how a settled mission's remainder is described. That choice is the one thing written here:
 * KeepChoice sends it with setEscrowKeep, then refreshes myVndProvider. History rows are revealed
 * in steps, and a row with a proof key opens its image.
 */
import { useState } from 'react'
import {
  MdAccountBalance, MdOutlineCircle, MdOutlineImage, MdOutlineReceiptLong, MdPerson, MdSwapHoriz, MdUndo, MdVerified,
} from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { formatVnd, formatVndDigits } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { showImageViewer } from '../ui/controls/PhotoGallery.tsx'
import { SegmentedButtons } from '../ui/controls/SegmentedButtons.tsx'
import { SwitchTile } from '../ui/controls/Switch.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import styles from './EscrowCards.module.css'
import { EscrowWalletCard } from './EscrowWalletCard.tsx'
import { SectionHeader } from './SectionHeader.tsx'
import { setEscrowKeep } from './vndCalls.ts'
import { escrowRoute } from './vndLinks.ts'
import { myVndProvider } from './vndSources.ts'
import { formatPayoutTime, proofImageUrl, type VndEscrowEntry, type VndLedgerEntry, type VndSummary } from './vndSummary.ts'

/**
 * Serves as both the first number of rows and the size of each further step: 70 movements show as
 * 30, then 60, then all 70.
 */
const ledgerStep = 30

/** What an owner has deposited with the administrator, and where it went. */
export function EscrowTab({ summary }: { summary: VndSummary }) {
  const t = useText()
  const [shown, setShown] = useState(ledgerStep)
  const { wallet, escrows, ledger } = summary
  // Each section header appears only together with its rows. The slice may reach past the end of
  // the ledger without harm, and the button goes away once shown is no longer below ledger.length,
  // so a ledger of exactly 30 has no button.
  return (
    <>
      {wallet && <EscrowWalletCard wallet={wallet} />}
      {escrows.length > 0 && <SectionHeader>{t('Tiền chốt của nhiệm vụ', 'Mission escrow')}</SectionHeader>}
      {escrows.map((entry) => <EscrowMissionCard key={entry.missionId} entry={entry} hasWallet={wallet !== undefined} />)}
      {ledger.length > 0 && (
        <>
          <SectionHeader>{t('Lịch sử', 'History')}</SectionHeader>
          <Card flush className={styles.ledger}>
            {/* Movements have no identity of their own. */}
            {/* oxlint-disable-next-line react/no-array-index-key */}
            {ledger.slice(0, shown).map((entry, index) => <EscrowLedgerRow key={index} entry={entry} summary={summary} />)}
          </Card>
        </>
      )}
      {shown < ledger.length && <Button kind="text" onClick={() => setShown(shown + ledgerStep)}>{t('Xem thêm', 'Show more')}</Button>}
    </>
  )
}

/**
 * The settled line needs both a settlement time and money still held, so a mission settled down to
 * zero says nothing about a remainder. KeepChoice is rendered for every entry and decides for
 * itself whether there is still something to choose.
 */
function EscrowMissionCard({ entry, hasWallet }: { entry: VndEscrowEntry; hasWallet: boolean }) {
  const t = useText()
  const { push } = useNavigation()
  const { title, appName, status, full, rejectReason, held, settledAt } = entry
  const [received, total] = [entry.received, entry.escrowTotal].map(formatVnd)
  return (
    <Card label={title} className={styles.mission} onClick={() => void push(escrowRoute(entry.missionId))}>
      <div className={styles.stack}>
        <div>
          <h3 className="title-small ellipsis">{title}</h3>
          <p className="body-small muted">{appName} · {statusLabel(t, status)}</p>
        </div>
        <div>
          <InfoChip
            success={full} danger={!full}
            label={full ? t('Đã chốt', 'Escrow paid') : t(`Chốt ${received} / ${total}`, `Escrow ${received} / ${total}`)}
          />
        </div>
        <p className="body-small">{factsOf(t, entry).join(' · ')}</p>
        {rejectReason && <p className="body-small danger">{t(`Admin từ chối: ${rejectReason}`, `Rejected by admin: ${rejectReason}`)}</p>}
        {settledAt && held > 0 && <SettledLine entry={entry} hasWallet={hasWallet} />}
        <KeepChoice entry={entry} hasWallet={hasWallet} />
      </div>
    </Card>
  )
}

/** What is to happen to the rest once the mission is done. */
function KeepChoice({ entry: { missionId, status, keep, held, settledAt }, hasWallet }: { entry: VndEscrowEntry; hasWallet: boolean }) {
  // The controls show entry.keep and hold no copy of their own, so a save that fails leaves no
  // local choice to roll back.
  const t = useText()
  const scope = useScope()
  const { run, isBusy } = useBusyAction()
  const saveEscrowKeepChoice = (next: boolean) => void run(async () => {
    await setEscrowKeep(missionId, next)
    // Awaited so that the action given to run lasts until the summary has been refreshed. Without
    // it the action would end while the control may still show the old choice.
    await scope.refresh(myVndProvider)
  })
  // With a wallet the choice is open only until settlement; from then on SettledLine tells what
  // became of the money, if any is held.
  if (hasWallet) {
    if (settledAt) return null
    return (
      <div className={styles.keep}>
        <span className="body-small">{t('Khi xong:', 'When done:')}</span>
        <SegmentedButtons
          label={t('Khi xong:', 'When done:')} value={keep ? 'keep' : 'refund'} disabled={isBusy()}
          options={[{ value: 'keep', label: t('Giữ làm số dư', 'Keep as balance') }, { value: 'refund', label: t('Hoàn về', 'Refund') }]}
          onChange={(choice) => saveEscrowKeepChoice(choice === 'keep')}
        />
      </div>
    )
  }
  // Without a wallet the switch can outlive settlement, because it stays as long as money is held.
  // With 0 held it disappears for a finished or cancelled mission but remains for a running one,
  // while 50,000 held keeps it in either state.
  if (held <= 0 && (status === 'finished' || status === 'cancelled')) return null
  return (
    <SwitchTile
      checked={keep} disabled={isBusy()} onChange={saveEscrowKeepChoice}
      title={t('Giữ phần còn lại cho nhiệm vụ sau', 'Keep the rest for my next mission')}
      subtitle={t(
        'Tắt thì phần còn lại hoàn về tài khoản nhận tiền khi nhiệm vụ xong.',
        'If off, the rest is refunded to your payout account when the mission ends.',
      )}
    />
  )
}

function SettledLine({ entry: { held, keep }, hasWallet }: { entry: VndEscrowEntry; hasWallet: boolean }) {
  const t = useText()
  const amount = formatVnd(held)
  // Being in the balance takes both the choice to keep and a wallet to keep it in. With keep but
  // no wallet the money still waits for the admin to move it, and without keep it waits for a
  // refund, wallet or not.
  if (keep && hasWallet) {
    return <p className={`body-small ${styles.kept}`}>{t(`Còn ${amount} → đã vào số dư.`, `${amount} left → in your balance.`)}</p>
  }
  return (
    <p className={`body-small ${styles.waiting}`}>
      {keep
        ? t(`Giữ ${amount} cho nhiệm vụ sau — admin sẽ chuyển qua.`, `Keeping ${amount} for your next mission — the admin will move it.`)
        : t(`Chờ admin hoàn ${amount} vô tài khoản nhận tiền của bạn.`, `Waiting for the admin to refund ${amount} to your payout account.`)}
    </p>
  )
}

function statusLabel(t: Translate, status: string): string {
  switch (status) {
    case 'pending_approval': return t('Chờ admin duyệt', 'Awaiting approval')
    case 'finished': return t('Đã kết thúc', 'Finished')
    case 'cancelled': return t('Đã hủy', 'Cancelled')
    // Catches every status not named above, so one that is new to this code also reads as running.
    default: return t('Đang chạy', 'Running')
  }
}

function factsOf(t: Translate, { held, paidTestersTotal, refundedTotal, payoutsOpen }: VndEscrowEntry): string[] {
  // These are display texts only; the conditions below test the raw numbers. The held amount is
  // listed even at zero, the other facts only above zero: held 200,000, paid 50,000, refunded 0
  // and one open payout give three facts, with no word of a refund.
  const [kept, paid, refunded] = [held, paidTestersTotal, refundedTotal].map(formatVnd)
  return [
    t(`Đang giữ ${kept}`, `Held ${kept}`),
    ...(paidTestersTotal > 0 ? [t(`Đã dùng trả tester ${paid}`, `Used to pay testers ${paid}`)] : []),
    ...(refundedTotal > 0 ? [t(`Đã hoàn ${refunded}`, `Refunded ${refunded}`)] : []),
    ...(payoutsOpen > 0 ? [t(`${payoutsOpen} khoản chưa xong`, `${payoutsOpen} open ${plural(payoutsOpen, 'payment', 'payments')}`)] : []),
  ]
}

/** One movement of the owner's deposits. */
function EscrowLedgerRow({ entry, summary }: { entry: VndLedgerEntry; summary: VndSummary }) {
  const t = useText()
  const dialogs = useDialogs()
  const { at, incoming, kind, amount, missionTitle, proofKey } = entry
  const { label, icon } = movementOf(t, entry)
  // Transfers between the owner's own missions are neutral, whichever direction they go, and this
  // test must come before the one on incoming. The sign in the row still follows incoming, so a
  // carry that comes in has a plus in the neutral colour, while an outgoing fee has a minus in the
  // error colour.
  const color = kind === 'carry' || kind === 'carry_over' ? 'var(--on-surface-variant)' : incoming ? 'var(--success)' : 'var(--error)'
  // Without a proof key the tile is given no handler at all, rather than one that does nothing.
  // With a key, the image icon marks the row and a tap opens the proof, captioned with the
  // movement's label.
  return (
    <ListTile
      icon={<span style={{ color }}>{icon}</span>} title={<span className="two-lines">{label}</span>}
      subtitle={<span className={`ellipsis ${styles.subject}`}>{formatPayoutTime(at)} · {missionTitle}</span>}
      trailing={(
        <span className={styles.movement} style={{ color }}>
          {proofKey !== undefined && <MdOutlineImage className="accent" />}{incoming ? '+' : '−'}{formatVndDigits(amount)}
        </span>
      )}
      onClick={proofKey === undefined
        ? undefined
        : () => showImageViewer(dialogs, [{ address: proofImageUrl(summary, proofKey), caption: label }])}
    />
  )
}

/**
 * The default title applies only when otherTitle is undefined, so a carry without a known
 * counterpart still reads as a whole sentence with an ellipsis in the quotes.
 */
function movementOf(t: Translate, { kind, otherTitle = '…' }: VndLedgerEntry) {
  switch (kind) {
    case 'sepay': return { label: t('Nộp qua ngân hàng', 'Bank transfer in'), icon: <MdAccountBalance /> }
    case 'admin': return { label: t('Admin ghi nhận đã nộp', 'Recorded by the admin'), icon: <MdVerified /> }
    case 'carry': return { label: t(`Nhận từ "${otherTitle}"`, `Moved in from "${otherTitle}"`), icon: <MdSwapHoriz /> }
    case 'carry_over': return { label: t(`Chuyển sang "${otherTitle}"`, `Moved to "${otherTitle}"`), icon: <MdSwapHoriz /> }
    case 'pay_tester': return { label: t('Admin trả tester thay bạn', 'Admin paid a tester for you'), icon: <MdPerson /> }
    case 'refund_owner': return { label: t('Admin đã hoàn về tài khoản', 'Refunded to your account'), icon: <MdUndo /> }
    case 'fee': return { label: t('Phí', 'Fee'), icon: <MdOutlineReceiptLong /> }
    // An unknown kind is shown under its raw name, so the movement and its amount stay visible in
    // the history.
    default: return { label: kind, icon: <MdOutlineCircle /> }
  }
}
