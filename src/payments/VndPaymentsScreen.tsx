/*
 * Shows a member's VND payments in tabs: what he is to receive, what he owes and, if there is any,
 * his escrow. One summary feeds the whole screen; the tab bar, the badges and the lists are all
 * derived from it on each render. The first summary to load picks the opening tab, after which the
 * choice belongs to the member. Each tab can be pulled to refresh the same shared data.
 */
import { type ReactNode, useState } from 'react'
import { MdBlock, MdInfoOutline } from 'react-icons/md'
import { formatVnd } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { PullToRefresh } from '../ui/controls/PullToRefresh.tsx'
import { TabPages } from '../ui/controls/TabPages.tsx'
import { Tabs } from '../ui/controls/Tabs.tsx'
import { WarningCard } from '../ui/controls/WarningCard.tsx'
import { useText } from '../ui/strings.ts'
import { EscrowTab } from './EscrowCards.tsx'
import { OwnerPayoutGroupCard } from './OwnerPayoutGroupCard.tsx'
import { OwnerPayoutItem } from './OwnerPayoutItem.tsx'
import styles from './payments.module.css'
import { SectionHeader } from './SectionHeader.tsx'
import { PayoutAccountCard } from './PayoutViews.tsx'
import { TesterPayoutCard } from './TesterPayoutCard.tsx'
import { useShownPayments } from './useShownPayments.ts'
import { showVndHowItWorks } from './VndHowItWorksDialog.tsx'
import { isPayoutClosed, sumOfAmounts, type VndPayout, type VndSummary } from './vndSummary.ts'

export type VndTab = 'receive' | 'owe' | 'escrow'

/** All money of paid missions that reaches or leaves the member. */
export function VndPaymentsScreen({ tab }: { tab: string | undefined }) {
  const t = useText()
  const dialogs = useDialogs()
  const { payments: summary, refresh } = useShownPayments()
  // Undefined until the first summary has loaded, since the best opening tab depends on its
  // contents.
  const [chosen, setChosen] = useState<VndTab>()
  // Set during rendering, which React answers by rendering again at once, so the wrong tab is not
  // painted first. The undefined check ends the loop, and it also means that later refreshes or a
  // changed tab property do not move the member.
  if (summary.data && chosen === undefined) setChosen(initialTab(summary.data, tab))
  const hasEscrow = summary.data !== undefined && hasEscrowTab(summary.data)
  // A refresh may take the third tab away.
  const shown = chosen === 'escrow' && !hasEscrow ? 'owe' : chosen ?? 'receive'
  // The fallback periods serve only the explanation dialog, which can be opened before the summary
  // has loaded.
  const { stableDays, payDays, confirmDays } = summary.data ?? { stableDays: 7, payDays: 3, confirmDays: 3 }
  return (
    <Page
      scrollsItself title={t('Tiền VND', 'VND payments')}
      actions={(
        <IconButton
          icon={<MdInfoOutline />} label={t('Tiền VND hoạt động ra sao', 'How VND payments work')}
          onClick={() => void showVndHowItWorks(dialogs, { stableDays, payDays, confirmDays })}
        />
      )}
      header={summary.data && <VndTabs summary={summary.data} hasEscrow={hasEscrow} value={shown} onChange={setChosen} />}
    >
      <AsyncView value={summary}>
        {(loaded) => (
          <TabPages
            value={shown} onChange={setChosen}
            pages={{
              receive: <RefreshedTab onRefresh={refresh}><ReceiveTab summary={loaded} /></RefreshedTab>,
              owe: <RefreshedTab onRefresh={refresh}><OweTab summary={loaded} /></RefreshedTab>,
              ...(hasEscrow && { escrow: <RefreshedTab onRefresh={refresh}><EscrowTab summary={loaded} /></RefreshedTab> }),
            }}
          />
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * Used for the badge and the opening tab. A payout the owner reports as paid counts even if it
 * cannot be disputed.
 */
const awaitsAnswer = ({ canDispute, status }: VndPayout): boolean => canDispute || status === 'ownerPaid'

/**
 * Wallet sums count as well as escrows: a member without any escrow but with a balance of 50000
 * still gets the tab, while a wallet with four zeros does not.
 */
const hasEscrowTab = ({ escrows, wallet }: VndSummary): boolean =>
  escrows.length > 0 || (wallet !== undefined && [wallet.balance, wallet.locked, wallet.refundWait, wallet.paidIn].some((amount) => amount !== 0))

/**
 * Counts what needs action, not the length of the lists: answers to give, transfers to make, and
 * escrows that are neither full, finished nor cancelled.
 */
function countsOf({ receive, owe, escrows }: VndSummary): Record<VndTab, number> {
  return {
    receive: receive.filter(awaitsAnswer).length,
    owe: owe.filter(({ canMarkPaid }) => canMarkPaid).length,
    escrow: escrows.filter(({ full, status }) => !full && status !== 'finished' && status !== 'cancelled').length,
  }
}

/**
 * A wanted tab wins over the counts; an unknown or missing one is ignored. With 2 transfers to
 * make and no answer due it opens "owe"; with 2 and 1 it opens "receive".
 */
export function initialTab(summary: VndSummary, wanted: string | undefined): VndTab {
  const escrowTab = hasEscrowTab(summary) ? 'escrow' : undefined
  if (wanted === 'owe' || wanted === 'receive') return wanted
  // Without an escrow tab this falls back to "owe", the same tab the screen shows when a refresh
  // takes the escrow tab away.
  if (wanted === 'escrow') return escrowTab ?? 'owe'
  const counts = countsOf(summary)
  if (counts.owe > 0 && counts.receive === 0) return 'owe'
  if (summary.receive.length > 0) return 'receive'
  // Reached only if there is nothing to receive: debts come first, then escrow, and an empty
  // summary ends on "receive".
  return summary.owe.length > 0 ? 'owe' : escrowTab ?? 'receive'
}

interface VndTabsProps {
  summary: VndSummary
  hasEscrow: boolean
  value: VndTab
  onChange: (tab: VndTab) => void
}

function VndTabs({ summary, hasEscrow, value, onChange }: VndTabsProps) {
  const t = useText()
  const counts = countsOf(summary)
  // The badge is false at 0, so no zero is passed as a label.
  const label = (name: VndTab, text: string) => ({ value: name, label: text, badge: counts[name] > 0 && String(counts[name]) })
  return (
    <Tabs
      label={t('Tiền VND', 'VND payments')} value={value} onChange={onChange}
      options={[
        label('receive', t('Tôi được nhận', 'To receive')),
        label('owe', t('Tôi phải trả', 'To pay')),
        ...(hasEscrow ? [label('escrow', t('Tiền chốt', 'Escrow'))] : []),
      ]}
    />
  )
}

const RefreshedTab = ({ onRefresh, children }: { onRefresh: () => Promise<void>; children: ReactNode }) =>
  <PullToRefresh onRefresh={onRefresh}><Content>{children}</Content></PullToRefresh>

/**
 * Splits the payouts into open and closed, so each appears once. The sum in the heading covers the
 * open ones only.
 */
function ReceiveTab({ summary }: { summary: VndSummary }) {
  const t = useText()
  const { receive, account } = summary
  const open = receive.filter((payout) => !isPayoutClosed(payout))
  const closed = receive.filter(isPayoutClosed)
  const sum = formatVnd(sumOfAmounts(open))
  const card = (payout: VndPayout) => <TesterPayoutCard key={payout.id} payout={payout} summary={summary} />
  return (
    <>
      <PayoutAccountCard account={account} />
      {receive.length === 0 && (
        <p className={styles.empty}>
          {t(
            'Chưa có khoản nào. Làm nhiệm vụ trả tiền VND, bài được duyệt thì khoản tiền hiện ở đây.',
            'Nothing yet. Do a VND-paid mission; once a report is accepted the payment shows up here.',
          )}
        </p>
      )}
      {open.length > 0 && <SectionHeader>{t(`Đang chờ nhận · ${sum}`, `Pending · ${sum}`)}</SectionHeader>}
      <FoldingRows>{open.map(card)}</FoldingRows>
      {closed.length > 0 && <SectionHeader>{t('Đã xong', 'Done')}</SectionHeader>}
      <FoldingRows>{closed.map(card)}</FoldingRows>
    </>
  )
}

/** One group for each tester, in the order in which they first come. */
function groupByTester(payouts: readonly VndPayout[]): [VndPayout, ...VndPayout[]][] {
  // A Map keeps the order of insertion, which gives the groups their order. Payouts for testers A,
  // B, A become [A, A] and [B].
  const groups = new Map<string, [VndPayout, ...VndPayout[]]>()
  for (const payout of payouts) {
    const group = groups.get(payout.testerId)
    // Adds to the array already held by the map, so no second set is needed. A group is created
    // with its first payout, which is why the type can promise at least one and payouts[0] needs
    // no check.
    if (group) group.push(payout)
    else groups.set(payout.testerId, [payout])
  }
  return [...groups.values()]
}

function OweTab({ summary }: { summary: VndSummary }) {
  const t = useText()
  const { owe, account, blockedAt, blockedReason = '' } = summary
  // Only payouts that can be marked as paid are grouped by tester; waiting and closed ones are
  // listed singly.
  const groups = groupByTester(owe.filter(({ canMarkPaid }) => canMarkPaid))
  // Takes what is neither payable now nor closed, such as a payout whose tester has no settled
  // account yet.
  const waiting = owe.filter((payout) => !payout.canMarkPaid && !isPayoutClosed(payout))
  const closed = owe.filter(isPayoutClosed)
  const item = (payout: VndPayout) => <OwnerPayoutItem key={payout.id} payout={payout} summary={summary} />
  return (
    <>
      {blockedAt && (
        <WarningCard icon={<MdBlock />}>
          <strong>{t('Bạn đang bị chặn tạo nhiệm vụ trả tiền', "You can't create paid missions")}</strong><br />
          {t(`Lý do: ${blockedReason}. Liên hệ admin để được mở lại.`, `Reason: ${blockedReason}. Contact an admin to be unblocked.`)}
        </WarningCard>
      )}
      <PayoutAccountCard account={account} />
      {owe.length === 0 && <p className={styles.empty}>{t('Chưa có khoản nào phải trả.', 'Nothing to pay.')}</p>}
      {groups.length > 0 && <SectionHeader>{t('Cần chuyển khoản', 'Need to pay')}</SectionHeader>}
      <FoldingRows>{groups.map((payouts) => <OwnerPayoutGroupCard key={payouts[0].testerId} payouts={payouts} />)}</FoldingRows>
      {waiting.length > 0 && <SectionHeader>{t('Đang chờ', 'In progress')}</SectionHeader>}
      <FoldingRows>{waiting.map(item)}</FoldingRows>
      {closed.length > 0 && <SectionHeader>{t('Đã xong', 'Done')}</SectionHeader>}
      <FoldingRows>{closed.map(item)}</FoldingRows>
    </>
  )
}
