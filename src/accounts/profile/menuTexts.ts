/*
 * Builds short captions from a profile or a count, passing `t` a Vietnamese and an English text
 * for each. The functions keep nothing between calls, so a changed profile or count needs a new
 * call. The two that show `longestStreak` print zeros as they are, while the others switch to a
 * fixed text when nothing is waiting.
 */
import type { UserProfile } from '../../backend/userProfile.ts'
import { plural } from '../../ui/strings/english.ts'
import type { Translate } from '../../ui/strings.ts'

/** One line about each place of the account menu, with what the member's status says about it. */

export const notificationsText = (t: Translate, unread: number): string =>
  unread === 0
    ? t('Nhắc quota, duyệt báo cáo, điểm thưởng/phạt', 'Quota reminders, report reviews, rewards/penalties')
    : t(`${unread} chưa đọc`, `${unread} unread`)

export function hubText(t: Translate, { rankWeek, longestStreak, appsCompleted }: UserProfile): string {
  const parts = [
    t(`chuỗi dài nhất ${longestStreak} ngày`, `longest streak ${longestStreak} days`),
    t(`${appsCompleted} app đã giúp xong`, `${appsCompleted} ${plural(appsCompleted, 'app', 'apps')} helped to completion`),
  ]
  // The rank goes in front of the two parts that are there regardless. With rank 4, a streak of 12
  // and 3 apps the English line is "This week #4 · longest streak 12 days · 3 apps helped to
  // completion"; without a rank it starts at the streak.
  if (rankWeek !== undefined) parts.unshift(t(`Tuần này #${rankWeek}`, `This week #${rankWeek}`))
  return parts.join(' · ')
}

export const reportsText = (t: Translate, { reportsTotal, longestStreak }: UserProfile): string => t(
  `${reportsTotal} báo cáo · chuỗi dài nhất ${longestStreak} ngày`,
  `${reportsTotal} ${plural(reportsTotal, 'report', 'reports')} · longest streak ${longestStreak} days`,
)

export const pendingReviewsText = (t: Translate, pending: number): string =>
  pending === 0 ? t('Không có báo cáo chờ', 'No reports pending') : t(`${pending} chờ duyệt`, `${pending} pending review`)

export function councilText(t: Translate, { councilPending: cases, councilMyOpen: mine }: UserProfile): string {
  // The order decides: cases waiting for the member's vote hide his own reports under review. With
  // 2 cases and 3 reports only the cases are mentioned.
  if (cases >= 1) return t(`${cases} case cần bạn phán xét`, `${cases} ${plural(cases, 'case needs', 'cases need')} your vote`)
  if (mine >= 1) {
    return t(
      `${mine} báo cáo của bạn đang được xem xét`, `${mine} of your reports ${plural(mine, 'is', 'are')} under review`,
    )
  }
  return t(
    'Phán xét ảnh nghi trùng và vụ kiện nhiệm vụ', 'Judge suspected duplicate screenshots and mission disputes',
  )
}

export function adminText(t: Translate, profile: UserProfile): string {
  const { adminPendingProofs: proofs, adminPendingCompletion: certificates, adminHiddenApps: apps } = profile
  // A count of zero leaves `false` in its place, which the filter drops, so that no stray
  // separator appears. Counts of 3, 0 and 2 give "3 group screenshots pending · 2 hidden apps".
  const parts = [
    proofs > 0 && t(`${proofs} ảnh group chờ`, `${proofs} group screenshots pending`),
    certificates > 0 && t(`${certificates} chứng nhận chờ`, `${certificates} certificates pending`),
    apps > 0 && t(`${apps} app bị ẩn`, `${apps} hidden apps`),
  ].filter((part) => part !== false)
  // With all three counts at zero the join yields an empty string, which is falsy, so the general
  // description takes over.
  return parts.join(' · ') || t('Người dùng, cấu hình, duyệt, job', 'Users, settings, approvals, jobs')
}
