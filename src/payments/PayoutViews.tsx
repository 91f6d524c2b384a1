/*
 * Holds the pieces with which pages show a payout or the account it goes to: status chips,
 * transfer screenshots, buttons for contacting an admin, and cards for the account's state. One
 * table gives each payout status its words and colour. Both account cards tell three states apart,
 * in the same order: no account, a stable one, and one still waiting. Buttons and tiles that lead
 * elsewhere do so by pushing a path or a prefilled report link.
 */
import { MdAccountBalance, MdChevronRight, MdHourglassTop, MdOutlineAccountBalanceWallet, MdSupportAgent, MdVerified } from 'react-icons/md'
import { formatVnd } from '../core/formats.ts'
import type { VndPayoutStatus } from '../core/kinds.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { showImageViewer } from '../ui/controls/PhotoGallery.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import styles from './PayoutCards.module.css'
import { vndBugReportLink } from './vndLinks.ts'
import { daysUntilStable, formatPayoutTime, type VndAccountStatus, type VndPayout } from './vndSummary.ts'

/**
 * The Record type demands an entry for each status, so a new one does not compile until it has a
 * label and a colour here.
 */
const statuses: Record<VndPayoutStatus, { label: readonly [vi: string, en: string]; color: string }> = {
  waitingAccount: { label: ['Chờ tài khoản', 'Waiting for account'], color: 'var(--gold-text)' },
  due: { label: ['Chờ chủ app chuyển', 'Awaiting payment'], color: 'var(--gold-text)' },
  overdue: { label: ['Quá hạn', 'Overdue'], color: 'var(--error)' },
  ownerPaid: { label: ['Chủ app báo đã chuyển', 'Owner says paid'], color: 'var(--primary)' },
  disputed: { label: ['Đang tranh chấp', 'Disputed'], color: 'var(--error)' },
  confirmed: { label: ['Đã nhận', 'Received'], color: 'var(--success)' },
  adminPaid: { label: ['Admin trả từ tiền chốt', 'Paid from escrow'], color: 'var(--success)' },
  failed: { label: ['Không trả được', 'Unpaid'], color: 'var(--error)' },
  cancelled: { label: ['Đã hủy', 'Cancelled'], color: 'var(--on-surface-variant)' },
}

/**
 * The pair is spread into the translate function, so it has to stay Vietnamese first, English
 * second.
 */
export const payoutStatusLabel = (t: Translate, status: VndPayoutStatus): string => t(...statuses[status].label)

/**
 * These are the same three statuses that the table paints in the error colour, but the two lists
 * are not tied together: a change to one does not reach the other.
 */
export const isPayoutAlert = (status: VndPayoutStatus): boolean => ['overdue', 'disputed', 'failed'].includes(status)

export const PayoutStatusChip = ({ status }: { status: VndPayoutStatus }) => (
  <span className={styles.status} style={{ color: statuses[status].color }}>{payoutStatusLabel(useText(), status)}</span>
)

/** A small screenshot of a transfer; a tap shows it in full. */
export function ProofThumbnail({ address, caption }: { address: string; caption: string }) {
  const dialogs = useDialogs()
  // The picture is decoded 192 wide, three times the 64 it is shown at, which keeps it sharp on
  // dense screens. The caption also names the button for screen readers, as the button holds
  // nothing but a picture.
  return (
    <div className={styles.thumbnail}>
      <button type="button" aria-label={caption} className="pressable" onClick={() => showImageViewer(dialogs, [{ address, caption }])}>
        <NetworkPhoto address={address} width={64} height={64} exactDecodeWidth={192} />
      </button>
      <span className="body-small">{caption}</span>
    </div>
  )
}

/**
 * Returns a function instead of acting at once, because the hooks must run during render while the
 * payout is known only at the click.
 */
export function useContactAdminAboutPayout(): (payout: VndPayout) => void {
  const t = useText()
  const { push } = useNavigation()
  // The message carries the title, amount and ID, so an admin can find the payout without asking.
  // It ends in a line break, which puts the member's own words on a new line.
  return ({ missionTitle, amount, id }) => void push(vndBugReportLink(t(
    `Tiền nhiệm vụ VND — nhiệm vụ "${missionTitle}", khoản ${formatVnd(amount)} (mã ${id}):\n`,
    `VND mission payment — mission "${missionTitle}", amount ${formatVnd(amount)} (ID ${id}):\n`,
  )))
}

export function ContactAdminButton({ payout }: { payout: VndPayout }) {
  const contactAdminAboutPayout = useContactAdminAboutPayout()
  return (
    <Button kind="text" icon={<MdSupportAgent />} onClick={() => contactAdminAboutPayout(payout)}>
      {useText()('Liên hệ admin', 'Contact admin')}
    </Button>
  )
}

/**
 * For the English texts only: 1 gives "1 more day", 3 gives "3 more days". The Vietnamese ones
 * need no plural and use the bare number.
 */
const moreDays = (days: number): string => `${days} more ${plural(days, 'day', 'days')}`

/** Whether money can reach the member; leads to the account. */
export function PayoutAccountCard({ account }: { account: VndAccountStatus }) {
  const t = useText()
  const { push } = useNavigation()
  const days = daysUntilStable(account)
  // `exists` is tested first, since being stable or waiting makes sense only for an account that
  // is there. The number of days is used in the last case alone.
  const { icon, color, text } = !account.exists
    ? { icon: <MdOutlineAccountBalanceWallet />, color: 'var(--error)', text: t('Chưa nhập — cần có để nhận tiền', 'Not set — needed to get paid') }
    : account.stable
      ? { icon: <MdVerified />, color: 'var(--success)', text: `${account.bankName ?? ''} · ${account.accountNo ?? ''}` }
      : {
        icon: <MdHourglassTop />, color: 'var(--gold-text)',
        text: t(`Còn ${days} ngày mới nhận được tiền`, `${moreDays(days)} before you can get paid`),
      }
  // The tile leads to the account page in all three states, so the same tap serves to add, view or
  // change the account.
  return (
    <Card flush>
      <ListTile
        icon={<span style={{ color }}>{icon}</span>} title={t('Tài khoản nhận tiền', 'Payout account')}
        subtitle={<span style={{ color }}>{text}</span>} trailing={<MdChevronRight />} onClick={() => void push('/payout-account')}
      />
    </Card>
  )
}

/** The same above the account's own form. */
export function PayoutAccountStatusCard({ account }: { account: VndAccountStatus }) {
  const t = useText()
  const days = daysUntilStable(account)
  // Empty without a stableAt. Only the waiting title uses it.
  const from = account.stableAt ? formatPayoutTime(account.stableAt) : ''
  // A missing account is shown in a muted colour here, not in the error colour of
  // PayoutAccountCard, because the form to fill in stands right below.
  const { icon, color, title } = !account.exists
    ? { icon: <MdOutlineAccountBalanceWallet />, color: 'var(--on-surface-variant)', title: t('Chưa có tài khoản nhận tiền', 'No payout account yet') }
    : account.stable
      ? { icon: <MdVerified />, color: 'var(--success)', title: t('Đã nhận được tiền vô tài khoản này', 'Ready to receive money') }
      : {
        icon: <MdHourglassTop />, color: 'var(--gold-text)',
        title: t(`Còn ${days} ngày nữa mới nhận được tiền (từ ${from})`, `${moreDays(days)} before you can get paid (from ${from})`),
      }
  // No onClick or arrow, unlike PayoutAccountCard: the member is already on the page it would lead
  // to.
  return (
    <Card flush>
      <ListTile
        icon={<span style={{ color }}>{icon}</span>} title={<strong style={{ color }}>{title}</strong>}
        subtitle={t(
          'Chỉ chủ app đến hạn trả tiền cho bạn (và admin) mới thấy STK + SĐT.',
          'Only an app owner who owes you money (and admins) can see your account number and phone.',
        )}
      />
    </Card>
  )
}

/** Where a payout without an account leads. */
export function PayoutAccountButton({ exists, kind = 'text' }: { exists: boolean; kind?: 'text' | 'tonal' }) {
  const t = useText()
  const { push } = useNavigation()
  // `exists` changes only the words and `kind` only the look and the icon; the path is the same
  // for adding and viewing, as one page does both.
  return (
    <Button kind={kind} icon={kind === 'tonal' ? <MdOutlineAccountBalanceWallet /> : <MdAccountBalance />} onClick={() => void push('/payout-account')}>
      {exists ? t('Xem tài khoản nhận tiền', 'View payout account') : t('Nhập tài khoản nhận tiền', 'Add payout account')}
    </Button>
  )
}
