/*
 * Renders the card in which an owner settles several payouts to one tester with a single bank
 * transfer. The ticked payouts are the one source for the amount, the transfer note and the ids
 * that get reported, so the figures on screen and the report describe the same set. Reporting asks
 * for a screenshot, stores it, marks the ticked payouts as paid and then refreshes the payout
 * source. When the list of payouts passed in changes, the selection is adjusted during the next
 * render, without an effect.
 */
import { useState } from 'react'
import { MdAccountBalance, MdUpload } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { formatVnd } from '../core/formats.ts'
import { isVietQrBankTarget } from '../core/vietQr.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Checkbox } from '../ui/controls/Checkbox.tsx'
import { CopyableDetailRow } from '../ui/controls/CopyableDetailRow.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { ExpandableCard } from '../ui/controls/ExpandableCard.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { overdueText, waitingAccountText } from './OwnerPayoutItem.tsx'
import styles from './PayoutCards.module.css'
import { ContactAdminButton } from './PayoutViews.tsx'
import { bankNameOf } from './transferQr.ts'
import { TransferQrCard } from './TransferQrCard.tsx'
import { usePickTransferProof } from './transferProof.tsx'
import { ownerMarkPaid, storeTransferProof } from './vndCalls.ts'
import { myVndProvider } from './vndSources.ts'
import { formatPayoutTime, payoutCode, type PayoutBankDetails, sumOfAmounts, type VndPayout } from './vndSummary.ts'

/**
 * The tuple type rules out an empty list, so the first payout can be read without a check for
 * undefined. Callers have to prove that a group has at least one payout before they render the
 * card.
 */
type Payouts = readonly [VndPayout, ...VndPayout[]]

/** All that an owner has to pay one tester now: one transfer may cover several payouts. */
export function OwnerPayoutGroupCard({ payouts }: { payouts: Payouts }) {
  const t = useText()
  // The tester's name and the contact button come from this payout alone, so a group must hold
  // payouts of one tester only.
  const [first] = payouts
  const { selected, toggle } = useSelection(payouts)
  const { markPayoutsPaid, isBusy } = useMarkPayoutsPaid(selected)
  // Of the others only a transfer that is on its way can still be reported.
  const due = payouts.find(({ status }) => status === 'due')
  // Without a due payout there is no account, and the QR code, the account rows and the
  // instructions are all left out. The checkboxes and the button stay, because a transfer made
  // earlier can still be reported.
  const account = due?.account
  // The selection keeps the order of the payouts, so the codes in the note don't depend on the
  // order in which the boxes were ticked.
  const message = payoutTransferNote(selected.map(({ id }) => id))
  const amount = sumOfAmounts(selected)
  // The same element is used in two places: folded away below the QR code, or shown openly when
  // the bank account can't be a VietQR target.
  const details = account && <AccountDetails account={account} message={message} />
  return (
    <Card className={styles.card}>
      <h3 className="title-medium">{first.testerName}</h3>
      {account && isVietQrBankTarget(account.bankCode, account.accountNo)
        ? (
          <>
            <TransferQrCard account={account} amount={amount} message={message} />
            <ExpandableCard icon={<MdAccountBalance />} title={t('Số tài khoản', 'Account details')} defaultOpen={false}>{details}</ExpandableCard>
          </>
        )
        : details}
      <Divider />
      {payouts.map((payout) => (
        <Checkbox
          key={payout.id} checked={selected.includes(payout)} disabled={isBusy} onChange={() => toggle(payout.id)}
          label={<PayoutChoice payout={payout} />}
        />
      ))}
      {due && (
        <p className="body-small">
          {t(
            'Chuyển đúng số tiền vô tài khoản trên, chụp màn hình chuyển khoản thành công rồi bấm nút dưới. Một ảnh dùng được cho mọi khoản đã chọn.',
            'Transfer the exact amount to the account above, take a screenshot of the successful transfer, then tap the button. One screenshot covers all selected payments.',
          )}
        </p>
      )}
      <Button icon={<MdUpload />} busy={isBusy} disabled={selected.length === 0} onClick={() => void markPayoutsPaid()}>
        {t(`Tải ảnh · đã chuyển ${formatVnd(amount)}`, `Upload · paid ${formatVnd(amount)}`)}
      </Button>
      <div className={styles.actions}><ContactAdminButton payout={first} /></div>
    </Card>
  )
}

/**
 * The status decides the second line: overdue and waiting payouts explain themselves, and the
 * others show their deadline. Only overdue is coloured as danger.
 */
function PayoutChoice({ payout: { id, missionTitle, amount, status, dueAt } }: { payout: VndPayout }) {
  const t = useText()
  const time = formatPayoutTime(dueAt)
  return (
    <span className={styles.choice}>
      <span><span className="ellipsis">{missionTitle}</span><span className={styles.amount}>{formatVnd(amount)}</span></span>
      <span className={`body-small ${status === 'overdue' ? 'danger' : 'muted'}`}>
        {t('Mã ', 'Code ')}{payoutCode(id)} · {status === 'overdue' ? overdueText(t)
          : status === 'waitingAccount' ? waitingAccountText(t) : t(`Hạn ${time}`, `Due ${time}`)}
      </span>
    </span>
  )
}

/**
 * Missing account fields become empty text rather than hiding their row. Copying is switched off
 * for the bank name and the holder.
 */
function AccountDetails({ account, message }: { account: PayoutBankDetails; message: string }) {
  const t = useText()
  return (
    <div>
      <CopyableDetailRow label={t('Ngân hàng', 'Bank')} value={bankNameOf(account)} copyable={false} />
      <CopyableDetailRow label={t('Số tài khoản', 'Account number')} value={account.accountNo ?? ''} />
      <CopyableDetailRow label={t('Tên chủ tài khoản', 'Account holder')} value={account.holder ?? ''} copyable={false} />
      <CopyableDetailRow label={t('Số điện thoại', 'Phone number')} value={account.phone ?? ''} />
      <CopyableDetailRow label={t('Nội dung CK', 'Transfer note')} value={message} />
    </div>
  )
}

/** All at first. Refreshed payouts keep their choice; when none of the chosen is left, all are chosen again. */
function useSelection(payouts: Payouts) {
  const ids = payouts.map(({ id }) => id)
  // The ids are stored next to the choice to remember which list the choice was made for;
  // comparing them with the current ids is how a refresh is noticed.
  const [state, setState] = useState({ ids, chosen: ids })
  let { chosen } = state
  // The ids array is new in each render, so its contents are compared as text. Setting state while
  // rendering makes React render again at once, and storing the new ids makes this condition false
  // the next time; without them it would loop.
  if (ids.join() !== state.ids.join()) {
    // With b and c chosen out of a, b, c, a refresh to a, c leaves c chosen. A refresh to a alone
    // leaves nothing, so a becomes chosen. A payout that is new in the list starts unticked as
    // long as an earlier choice survives.
    const left = chosen.filter((id) => ids.includes(id))
    chosen = left.length === 0 ? ids : left
    setState({ ids, chosen })
  }
  // The local variable was reassigned above, so this result already reflects the adjusted choice
  // and holds no payout that has gone.
  return {
    selected: payouts.filter(({ id }) => chosen.includes(id)),
    // Unticking the last payout is allowed and leaves an empty selection, which disables the
    // button until something is ticked again.
    toggle: (id: string) =>
      setState({ ids, chosen: chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id] }),
  }
}

/**
 * Limit in characters for a note made of codes, with or without a count of the codes left out. The
 * note that ends in the app's name has its own, lower limit below.
 */
const longestNote = 50

/** What the transfer says, so that the tester can tell the payouts apart: as many codes as fit. */
export function payoutTransferNote(ids: readonly string[]): string {
  // Suppose codes had 8 characters. Two of them with the name come to 17 + 8 = 25 and just fit.
  // Three codes take 26 and go without the name. Six would take 53, so the note becomes five codes
  // and "+1", 47 characters long.
  const codes = ids.map(payoutCode)
  const all = codes.join(' ')
  if (`${all} Quorvel`.length <= 25) return `${all} Quorvel`
  if (all.length <= longestNote) return all
  // Slicing off one code only sets the number of candidates: for n codes there are n - 1, from
  // "all but one" down to "the first one". The count after the plus is the number of codes
  // dropped.
  const shorter = codes.slice(1).map((_, left) => `${codes.slice(0, codes.length - 1 - left).join(' ')} +${left + 1}`)
  // The candidates run from most codes to fewest, so the first that fits names as many as
  // possible. A single code has no candidates and is returned whole, whatever its length.
  return shorter.find((note) => note.length <= longestNote) ?? codes[0] ?? ''
}

function useMarkPayoutsPaid(selected: readonly VndPayout[]) {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const pickTransferProof = usePickTransferProof()
  const { run, isBusy } = useBusyAction()

  async function markPayoutsPaid(): Promise<void> {
    // The handler works on the selection of the render in which the button was tapped. The sum
    // that the owner confirms and the ids reported afterwards therefore agree, even if the list
    // changes while the dialog is open.
    const [first] = selected
    if (!first) return
    const { testerName } = first
    const count = selected.length
    const sum = formatVnd(sumOfAmounts(selected))
    const picture = await pickTransferProof({
      title: t('Báo đã chuyển khoản?', 'Report payment?'), confirmLabel: t('Đúng, gửi', 'Yes, send'),
      body: t(
        `Bạn đã chuyển ${sum} cho ${testerName} (${count} khoản) và đây là ảnh chuyển khoản?`,
        `You transferred ${sum} to ${testerName} (${count} ${plural(count, 'payment', 'payments')}) and this is the screenshot?`,
      ),
    })
    // No picture means that nothing is stored or reported, and the busy action never starts.
    if (!picture) return
    await run(async () => {
      // The proof is stored before the call that marks the payouts, because its result is an
      // argument of that call. If storing fails, no payout is marked. One picture, filed under the
      // first payout's id, serves all the selected ones.
      await ownerMarkPaid(selected.map(({ id }) => id), await storeTransferProof('ownerPay', first.id, picture))
      // The refresh is started here but awaited only after the toast, so the owner gets the
      // confirmation without waiting for the reload. The card may be gone by then, hence the
      // mounted check.
      const refreshed = scope.refresh(myVndProvider)
      if (isMounted()) {
        showToast(t(`Đã báo ${testerName}. Đợi tester xác nhận nha.`, `${testerName} has been notified. Waiting for confirmation.`))
      }
      // Waiting here keeps the action running until the new payouts have been loaded, so that the
      // button isn't offered again for payouts that were just reported.
      await refreshed
    })
  }

  return { markPayoutsPaid, isBusy: isBusy() }
}
