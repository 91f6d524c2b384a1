/*
 * Supplies the parts the donation screen is put together from. They hold no state of their own:
 * values come in as props and taps go back through callbacks. The transfer card makes a QR link
 * from the bank account, the message and the amount, and leaves the code out if one of the needed
 * texts is empty, with the details for typing still below. The leaderboard selector turns a
 * slider's place into a mode by its position in one list, which its buttons use as well.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { FaCoins, FaPaypal } from 'react-icons/fa'
import { MdDownload, MdInfoOutline, MdOutlineBolt, MdWarningAmber } from 'react-icons/md'
import coin from '../assets/images/coin.webp'
import { formatVnd } from '../core/formats.ts'
import type { DonateShow } from '../core/kinds.ts'
import { Button } from '../ui/controls/Button.tsx'
import { CopyableDetailRow } from '../ui/controls/CopyableDetailRow.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { Slider } from '../ui/controls/Slider.tsx'
import { tooltipProps } from '../ui/controls/tooltip.ts'
import { CircuitTraces } from '../ui/effects/Traces.tsx'
import { useAppStrings, useText } from '../ui/strings.ts'
import type { DonationBankDetails, DonationOrder } from './donations.ts'
import styles from './DonationViews.module.css'
import { qrImageLink, TransferQrPicture } from './TransferQrPicture.tsx'

/** A night sky over a circuit board, whatever the theme. */
export const DonationBackground = ({ children }: { children: ReactNode }) => (
  <div className={styles.night}><CircuitTraces /><div className={styles.above}>{children}</div></div>
)

interface DonationInfoLineProps {
  icon: ReactNode
  children: ReactNode
  color?: string
  dense?: boolean
}

export const DonationInfoLine = ({ icon, children, color, dense = false }: DonationInfoLineProps) => (
  <p className={clsx(styles.info, dense && styles.dense)} style={{ color }}>{icon}<span>{children}</span></p>
)

/** None while the order or the account isn't complete. */
export const donationQrLink = (bank: DonationBankDetails, message: string, amount: number): string | undefined =>
  (bank.account === '' || bank.code === '' || message === '' ? undefined : qrImageLink({ bank, amount, message }))

interface DonationTransferCardProps {
  bank: DonationBankDetails
  order: DonationOrder
  /** What the order was made for. */
  amount: number
  /**
   * Undefined while another action runs; the button then stays visible but disabled. It receives
   * the link of the code on show, so the saved picture is the one the member sees.
   */
  onSave: ((link: string) => void) | undefined
}

/** How to send the money: by a code, or by typing. */
export function DonationTransferCard({ bank, order: { transferContent }, amount, onSave }: DonationTransferCardProps) {
  const t = useText()
  // Gives undefined if the bank code, the account or the message is empty. The picture and its
  // button then drop out together, and the rows below remain for typing the transfer by hand.
  const link = donationQrLink(bank, transferContent, amount)
  return (
    <div className={styles.panel}>
      {link !== undefined && (
        <>
          <TransferQrPicture link={link} />
          <Button kind="text" icon={<MdDownload />} disabled={!onSave} onClick={() => onSave?.(link)}>
            {t('Tải mã QR về máy', 'Save QR code to phone')}
          </Button>
        </>
      )}
      <p className="body-small muted">{t('Hoặc theo thông tin chuyển khoản:', 'Or transfer using these details:')}</p>
      <div className={styles.details}>
        <CopyableDetailRow compact labelWidth={96} label={t('Ngân hàng', 'Bank')} value={bank.code} copyable={false} />
        <CopyableDetailRow compact labelWidth={96} label={t('Số tài khoản', 'Account number')} value={bank.account} />
        <CopyableDetailRow compact labelWidth={96} label={t('Chủ tài khoản', 'Account holder')} value={bank.holder} copyable={false} />
        <CopyableDetailRow compact labelWidth={96} label={t('Số tiền', 'Amount')} value={formatVnd(amount)} copyText={String(amount)} />
      </div>
      <CopyableDetailRow compact labelWidth={96} label={t('Nội dung', 'Message')} value={transferContent} />
      <DonationInfoLine dense icon={<MdWarningAmber />} color="#ef6c00">
        {t(
          'Nội dung chuyển khoản vui lòng ghi đúng, để hệ thống tự động xác nhận.',
          'Please enter the transfer message exactly so the system can confirm it automatically.',
        )}
      </DonationInfoLine>
    </div>
  )
}

/**
 * Order matters: the index is the place on the slider, 0 for off and 1 for badge. The satisfies
 * check holds the entries to DonateShow yet keeps their literal types, from which Stop is taken.
 */
const stops = ['off', 'badge'] as const satisfies readonly DonateShow[]
type Stop = (typeof stops)[number]

/**
 * value may be any DonateShow, but the callbacks report just the two stops. onChange follows the
 * slider as a preview and onCommit brings the final choice; the buttons skip the preview and
 * commit directly.
 */
interface DonateShowSelectorProps {
  value: DonateShow
  disabled: boolean
  onChange: (mode: Stop) => void
  onCommit: (mode: Stop) => void
}

/** Whether others see the chips beside the member's name. */
export function DonateShowSelector({ value, disabled, onChange, onCommit }: DonateShowSelectorProps) {
  const t = useText()
  const strings = useAppStrings()
  // Everything but off lands on place 1, so a member whose mode is count sees the badge stop
  // chosen.
  const selected = value === 'off' ? 0 : 1
  // Between the ends the nearer stop wins: 0.4 rounds to 0 and gives off, 0.6 rounds to 1 and
  // gives badge. The fallback covers an index outside the list.
  const stopAt = (place: number): Stop => stops[Math.round(place)] ?? 'badge'
  // The label is asked for with a NUL character where the chip belongs, then cut at that spot, so
  // the coin image can stand there whatever the word order of the language. Without a NUL in it,
  // the whole text would go into before and after would stay empty.
  const [before = '', after = ''] = strings.showChipLabel('\0').split('\0')
  const labels: Record<Stop, ReactNode> = { off: t('Ẩn', 'Hide'), badge: <>{before}<img src={coin} alt="" className={styles.coin} />{after}</> }
  return (
    <div>
      <Slider
        label={t('Hiện ở bảng xếp hạng', 'Show on the leaderboard')} max={1} value={selected} disabled={disabled}
        onChange={(place) => onChange(stopAt(place))} onChangeEnd={(place) => onCommit(stopAt(place))}
      />
      <div className={styles.stops}>
        {stops.map((stop, place) => (
          <button
            key={stop} type="button" disabled={disabled} aria-pressed={place === selected} onClick={() => onCommit(stop)}
            className={clsx('pressable two-lines', styles.stop, place === selected && styles.chosen, place > selected && styles.beyond)}
          >
            {labels[stop]}
          </button>
        ))}
      </div>
    </div>
  )
}

export function PayPalLogoButton({ onClick }: { onClick: () => void }) {
  // The visible text is just the name PayPal, so the full phrase serves as accessible name and
  // tooltip.
  const label = useText()('Ủng hộ qua PayPal', 'Donate via PayPal')
  return (
    <button type="button" aria-label={label} className={`pressable ${styles.payPal}`} onClick={onClick} {...tooltipProps(label)}>
      <FaPaypal size={18} /><span>Pay<span className={styles.pal}>Pal</span></span>
    </button>
  )
}

/** What a donation brings, how fast, and that it stays given. */
export function DonationInfoSheet({ vndPerChip }: { vndPerChip: number }) {
  const t = useText()
  const example = 10_000
  const unit = t(' chip', ' chips')
  // Counts whole chips: at 3.000 đ per chip, 10.000 / 3.000 is 3.33 and shows 3; at 1.000 it shows
  // 10. A rate of 0 gives 0, where the division would show Infinity.
  const chips = vndPerChip > 0 ? Math.floor(example / vndPerChip) : 0
  return (
    <DialogBody title={t('Vài điều cần biết', 'A few things to know')}>
      <DonationInfoLine icon={<FaCoins />}>
        {formatVnd(example)} = {chips}{unit} · {formatVnd(vndPerChip)} = 1{unit}
      </DonationInfoLine>
      <DonationInfoLine icon={<MdOutlineBolt />}>
        {t('Tiền vô tới nơi là chip cộng liền, thường trong 1 phút', 'Chips land as soon as the money arrives, usually within a minute')}
      </DonationInfoLine>
      <DonationInfoLine icon={<FaPaypal />}>
        {t(
          'Ủng hộ qua PayPal thì admin cộng chip tay trong ngày. Nhớ dán email (app tự chép sẵn) vào lời nhắn bên PayPal nha',
          'For PayPal donations, the admin adds your chips by hand within a day. Paste your email (already copied) into the PayPal note',
        )}
      </DonationInfoLine>
      <DonationInfoLine icon={<MdInfoOutline />}>{t('Ủng hộ rồi thì không hoàn lại nha', 'Donations are not refundable')}</DonationInfoLine>
    </DialogBody>
  )
}
