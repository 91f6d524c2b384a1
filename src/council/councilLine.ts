/*
 * Words the paragraph that tells a viewer why a case exists, who judges it and when it closes.
 * Production and mission cases return early with texts of their own; what remains is split by
 * whether the owner rejected the report. Only those last two look at the group, whose members then
 * replace the app's testers as the council. Both languages carry the same facts, so a change to
 * one belongs in the other too.
 */
import { formatDayKeyShort, formatTimeDayMonth } from '../core/formats.ts'
import type { Translate } from '../ui/strings.ts'
import { type CouncilCase, isOwnerRejection } from './councilCase.ts'

/** What the case is about, who judges it, and until when. */
export function councilLineText(t: Translate, each: CouncilCase, refAppName?: string): string {
  const { kind, votesToClose: m, eligibleCount: n, closesAt, groupId, similarity } = each
  // Without a closing time the text names a span instead of a moment: "7d" for production, "24h"
  // for the others.
  const deadline = closesAt ? formatTimeDayMonth(closesAt) : kind === 'production' ? '7d' : '24h'
  if (kind === 'production') {
    return t(
      `Chủ app nộp ảnh Google Play Console xác nhận app đủ điều kiện phát hành production. Hội đồng: mọi người, trừ chủ app. Cần ${m}/${m} người đồng ý trước ${deadline}; đủ ${m} người bỏ phiếu mà có người không đồng ý, hoặc hết hạn → chuyển admin xem xét · ${n} người được bỏ phiếu.`,
      `The owner submitted a Google Play Console screenshot showing the app is eligible for production. Council: everyone except the owner. Needs all ${m} to agree before ${deadline}; ${m} people voting with any disagree, or the deadline passing, sends it to the admin · ${n} people can vote.`,
    )
  }
  if (kind === 'mission') {
    const owner = each.ownerName ?? '?'
    return t(
      `Chủ app ${owner} xác nhận không thành công, tester kiện. Hội đồng: tất cả mọi người, trừ chủ app và tester kiện. Đóng khi đủ ${m} người hoặc lúc ${deadline} · ${n} người được bỏ phiếu.`,
      `Owner ${owner} marked it as not confirmed and the tester disputed. Council: everyone except the app owner and the tester who filed the dispute. Closes once ${m} people vote, or at ${deadline} · ${n} people can vote.`,
    )
  }
  const group = t('Hội đồng: thành viên nhóm.', 'Council: group members.')
  if (isOwnerRejection(each)) {
    // The owner is a party to this dispute and is left out, while the similarity text further down
    // counts the owner in.
    const council = groupId === undefined
      ? t(
        'Hội đồng: tester khác của app này (7 ngày), không có chủ app.',
        'Council: other testers of this app (7 days), without the owner.',
      )
      : group
    return t(
      `Chủ app từ chối báo cáo này. ${council} Cần ${m} người hoặc hết ${deadline} thì đóng · ${n} người được bỏ phiếu.`,
      `The app owner rejected this report. ${council} Closes once ${m} people vote or at ${deadline} · ${n} people can vote.`,
    )
  }
  const council = groupId === undefined
    ? t(
      'Hội đồng: chủ app + tester khác của app này (7 ngày).',
      'Council: the app owner + other testers of this app (7 days).',
    )
    : group
  const ref = each.refDay === undefined ? t('trước', 'earlier') : formatDayKeyShort(each.refDay)
  // The name comes with a case's detail, not with the case, so it may be absent. The leading space
  // belongs to the optional part, which leaves no gap when it is empty.
  const other = refAppName === undefined ? '' : ` (${refAppName})`
  return t(
    `Giống ${similarity}% ảnh của chính tester này ở báo cáo ${ref}${other}. ${council} Cần ${m} người hoặc hết ${deadline} thì đóng · ${n} người được bỏ phiếu.`,
    `${similarity}% similar to this tester’s own image from the report of ${ref}${other}. ${council} Closes once ${m} people vote or at ${deadline} · ${n} people can vote.`,
  )
}
