/*
 * Turns the figures of a badge into one menu tile that opens the VND page, choosing a subtitle by
 * urgency: a missing account first, then transfers to confirm, then money on its way, else a plain
 * description.
 */
import { MdChevronRight, MdPayments } from 'react-icons/md'
import { formatVnd } from '../core/formats.ts'
import { Badge } from '../ui/controls/Badge.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import type { VndBadge } from './vndSources.ts'

/** In the profile's menu: the money that waits for the member as a tester. */
export function VndPayoutCard({ badge }: { badge: VndBadge }) {
  const t = useText()
  const { push } = useNavigation()
  // Payouts that need an account count only while there is none: with 2 to confirm and 3 that need
  // one it shows 5, and 2 once the account exists.
  const count = badge.confirmCount + (badge.hasAccount ? 0 : badge.needAccountCount)
  const { text, tone } = subtitleOf(t, badge)
  return (
    <ListTile
      icon={<Badge value={count > 0 && String(count)}><MdPayments /></Badge>} title={t('Tiền VND', 'VND payments')}
      subtitle={<span className={tone}>{text}</span>} trailing={<MdChevronRight />} onClick={() => void push('/vnd')}
    />
  )
}

function subtitleOf(t: Translate, badge: VndBadge): { text: string; tone?: 'danger' | 'accent' } {
  const [needed, sent, awaited] = [badge.needAccountVnd, badge.confirmVnd, badge.inflightVnd].map(formatVnd)
  // Tested before the confirmations, because without an account this money can't be sent at all.
  if (!badge.hasAccount && badge.needAccountCount >= 1) {
    return {
      tone: 'danger',
      text: t(`Có ${needed} đang chờ — nhập số tài khoản để nhận nha`, `${needed} is waiting — add your bank account to get paid`),
    }
  }
  if (badge.confirmCount >= 1) {
    return {
      tone: 'accent',
      text: t(`${sent} chủ app báo đã chuyển — vô xem nhận được chưa`, `${sent} marked as sent — check whether it arrived`),
    }
  }
  // Nothing here needs the member to act, so no tone is given.
  return {
    text: badge.inflightCount >= 1
      ? t(`${awaited} đang chờ chủ app chuyển`, `${awaited} waiting for the app owner to transfer`)
      : t('Tiền nhiệm vụ trả bằng VND, chốt, tài khoản nhận tiền', 'VND mission payments, escrow, payout account'),
  }
}
