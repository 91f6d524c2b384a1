/*
 * Shows where the owner's deposits are and lets money move between the free balance and the queue
 * for refunds. Withdrawing and keeping are opposite moves and share one path: ask for
 * confirmation, call the server, start a refresh of myVndProvider, then report the amount the
 * server returned. The card holds no amounts of its own; its figures come from the wallet it is
 * given. A help dialog explains the places and the choice offered on unfinished missions.
 */
import type { ReactNode } from 'react'
import { MdInfoOutline } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { formatVnd } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { type Dialogs, useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import styles from './EscrowCards.module.css'
import { keepVndBalance, withdrawVndBalance } from './vndCalls.ts'
import { myVndProvider } from './vndSources.ts'
import type { VndWallet } from './vndSummary.ts'

/** What of the owner's deposits is free, guards testers, or is on its way back. */
export function EscrowWalletCard({ wallet }: { wallet: VndWallet }) {
  const t = useText()
  const dialogs = useDialogs()
  // Both actions share one busy state, so while either is running neither button can start the
  // other.
  const { askWithdrawBalance, askKeepBalance, isBusy } = useBalanceActions(wallet)
  const { balance, locked, lockedMissions, refundWait, need } = wallet
  const title = t('Tiền chốt của bạn', 'Your escrow')
  // The notes are false when their condition fails, which Place treats as no note. The locked row
  // has no action, since that money is still guarding unfinished missions.
  return (
    <Card>
      <div className={styles.title}>
        <h2 className="title-medium">{title}</h2>
        <IconButton icon={<MdInfoOutline />} label={title} onClick={() => void showEscrowWalletHelp(dialogs)} />
      </div>
      <Place
        label={t('Số dư', 'Balance')} amount={balance} color="var(--success)"
        note={balance >= 1 && t('Dùng cho nhiệm vụ sau ở màn Chốt', 'Use it for your next mission on the Escrow screen')}
      >
        <Button kind="text" disabled={isBusy} onClick={() => void askWithdrawBalance()}>{t('Rút về', 'Withdraw')}</Button>
      </Place>
      <Place
        label={t('Đang chốt', 'Locked')} amount={locked}
        note={lockedMissions >= 1 && t(
          `${lockedMissions} nhiệm vụ chưa xong`, `${lockedMissions} ${plural(lockedMissions, 'mission', 'missions')} not done yet`,
        )}
      />
      <Place label={t('Chờ admin hoàn', 'Waiting for refund')} amount={refundWait} color="var(--gold-text)">
        <Button kind="text" disabled={isBusy} onClick={() => void askKeepBalance()}>{t('Giữ lại', 'Keep')}</Button>
      </Place>
      {need > 0 && <p className="body-small danger"><MissingText {...wallet} /></p>}
    </Card>
  )
}

interface PlaceProps {
  label: string
  amount: number
  color?: string
  note?: string | false
  /** What can be done with money that is there. */
  children?: ReactNode
}

/**
 * An amount below 1 counts as nothing there: it is still printed, but without its colour and
 * without the button passed as children. At 0 the withdraw button is therefore absent, not merely
 * disabled.
 */
const Place = ({ label, amount, color, note, children }: PlaceProps) => (
  <div className={styles.place}>
    <span>{label}{note && <span className="body-small muted">{note}</span>}</span>
    <span className={styles.amount} style={{ color: amount >= 1 ? color : undefined }}>{formatVnd(amount)}</span>
    {amount >= 1 && children}
  </div>
)

/**
 * The caller renders this only when need is above zero.
 */
function MissingText({ need, needMissions, balance }: VndWallet) {
  const t = useText()
  const amount = formatVnd(need)
  const missions = `${needMissions} ${plural(needMissions, 'mission', 'missions')}`
  // The hint to use the balance makes sense only if there is one, by the same limit of 1 that
  // Place uses. With 200,000 missing on 2 missions, a balance of 0 gives the plain statement,
  // while a balance of 50,000 adds how to spend it.
  return balance < 1
    ? t(`Còn thiếu ${amount} tiền chốt ở ${needMissions} nhiệm vụ.`, `${amount} escrow still missing on ${missions}.`)
    : t(
      `Còn thiếu ${amount} ở ${needMissions} nhiệm vụ — mở nhiệm vụ đó, bấm "Dùng số dư" ở màn Chốt.`,
      `${amount} missing on ${missions} — open it and tap "Use balance" on the Escrow screen.`,
    )
}

function useBalanceActions({ balance, refundWait }: VndWallet) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const { run, isBusy } = useBusyAction()
  // These go into the questions only. The confirmations use the amounts returned by the server,
  // which may differ if the wallet has changed since it was loaded.
  const [free, waiting] = [formatVnd(balance), formatVnd(refundWait)]

  /** Moves the money and tells how much the server has moved. */
  const move = (action: () => Promise<string>) => run(async () => {
    // A failure here skips both the refresh and the toast, so success is reported only after the
    // server has answered.
    const confirmation = await action()
    // Started before the toast but awaited after it, so the message does not wait for the reload
    // while the action still lasts until the reload is done.
    const refreshed = scope.refresh(myVndProvider)
    if (isMounted()) showToast(confirmation)
    await refreshed
  })

  return {
    isBusy: isBusy(),

    async askWithdrawBalance(): Promise<void> {
      const isSure = await dialogs.confirm({
        title: t(`Rút ${free} về tài khoản?`, `Withdraw ${free}?`), confirmLabel: t('Rút về', 'Withdraw'),
        body: t(
          'Số dư chuyển sang "Chờ admin hoàn", admin chuyển khoản vô tài khoản nhận tiền của bạn. Admin chưa hoàn thì bấm "Giữ lại" để đổi ý.',
          'Your balance moves to "Waiting for refund" and the admin transfers it to your payout account. Until then you can tap "Keep" to change your mind.',
        ),
      })
      // The dialog can stay open for any length of time, so the move is also dropped if the card
      // has gone in the meantime, even when the user agreed.
      if (!isSure || !isMounted()) return
      await move(async () => {
        const { moved, hasAccount } = await withdrawVndBalance()
        const sum = formatVnd(moved)
        // The request is made whether or not a payout account is known; without one, the message
        // also asks the owner to add it.
        return hasAccount
          ? t(`Đã báo admin hoàn ${sum}`, `Asked the admin to refund ${sum}`)
          : t(
            `Đã báo admin hoàn ${sum} — nhập tài khoản nhận tiền để admin chuyển được nha`,
            `Asked the admin to refund ${sum} — add your payout account so they can transfer it`,
          )
      })
    },

    async askKeepBalance(): Promise<void> {
      const isSure = await dialogs.confirm({
        title: t(`Giữ lại ${waiting} làm số dư?`, `Keep ${waiting} as balance?`), confirmLabel: t('Giữ lại', 'Keep'),
        body: t(
          'Admin sẽ không hoàn khoản này nữa. Bạn dùng nó cho nhiệm vụ trả tiền sau.',
          "The admin won't refund it any more. You can use it for your next paid mission.",
        ),
      })
      // Same rule as for withdrawing: nothing is sent without a yes, or after the card has gone.
      if (!isSure || !isMounted()) return
      await move(async () => {
        // Here the server call yields the moved amount directly, not an object as
        // withdrawVndBalance does.
        const sum = formatVnd(await keepVndBalance())
        return t(`${sum} đã về số dư`, `${sum} moved to your balance`)
      })
    },
  }
}

/**
 * The title and body are passed as components because their texts come from the useText hook,
 * which may be called only while rendering and not in this plain function.
 */
const showEscrowWalletHelp = (dialogs: Dialogs): Promise<void> =>
  dialogs.alert({ icon: <MdInfoOutline />, title: <WalletTitle />, body: <WalletHelp /> })

const WalletTitle = () => useText()('Tiền chốt của bạn', 'Your escrow')

/**
 * Each language has its whole help text in a single string with newlines. HTML folds those into
 * spaces by default, so the layout as a list depends on the help class preserving them.
 */
const WalletHelp = () => (
  <p className={styles.help}>
    {useText()(
      '• "Số dư" là tiền chốt còn lại của nhiệm vụ đã xong mà bạn giữ. Nhiệm vụ trả tiền sau thì bấm "Dùng số dư" ở màn Chốt, khỏi chuyển khoản. Bấm "Rút về" thì admin hoàn lại bằng tay.\n' +
        '• "Đang chốt" là tiền bảo đảm cho nhiệm vụ chưa xong: bạn không trả tester đúng hạn thì admin lấy tiền này trả.\n' +
        '• "Chờ admin hoàn" là tiền bạn muốn lấy về, admin chuyển vô tài khoản nhận tiền. Đổi ý thì bấm "Giữ lại".\n\n' +
        'Nhiệm vụ chưa xong nào cũng có mục "Khi xong" để chọn giữ phần còn lại làm số dư hay hoàn về: bình thường là hoàn về, nhiệm vụ chốt bằng số dư thì giữ lại. Phí không hoàn.',
      '• "Balance" is escrow left over from finished missions that you kept. Use it for your next paid mission with "Use balance" on the Escrow screen, without a transfer. "Withdraw" asks the admin to refund it by hand.\n' +
        '• "Locked" guarantees your unfinished missions: if you don\'t pay a tester on time, the admin pays from it.\n' +
        '• "Waiting for refund" is money you asked to get back; the admin transfers it to your payout account. "Keep" reverses that.\n\n' +
        'Every unfinished mission has a "When done" choice: keep the rest as balance or refund it. Refund is the default; missions paid from your balance keep it. Fees are not refunded.',
    )}
  </p>
)
