import { createElement } from 'react'
import type { IconType } from 'react-icons'
import {
  MdAccountBalance, MdAdminPanelSettings, MdAlarm, MdAutoAwesome, MdCardGiftcard, MdCelebration, MdChecklist, MdEmojiEvents, MdFlag,
  MdNewReleases, MdNotifications, MdOutlineHideImage, MdPayments, MdRateReview, MdRedeem, MdStar, MdSystemUpdate, MdThumbDown, MdVerified, MdVisibilityOff,
  MdVolunteerActivism, MdWarning, MdWifi, MdWifiOff, MdWorkspacePremium,
} from 'react-icons/md'

const icons: Readonly<Record<string, IconType>> = {
  quota_penalty: MdWarning,
  remind_morning: MdAlarm,
  remind_evening: MdAlarm,
  streak_qualified: MdEmojiEvents,
  report_rejected: MdThumbDown,
  gift: MdCardGiftcard,
  gift_chest: MdRedeem,
  review_new: MdStar,
  report_feedback: MdRateReview,
  proof_approved: MdVerified,
  group_verified: MdVerified,
  proof_rejected: MdOutlineHideImage,
  completion_rejected: MdOutlineHideImage,
  group_shot_manual: MdChecklist,
  group_shot_reviewed: MdChecklist,
  app_hidden: MdVisibilityOff,
  block_report: MdWifiOff,
  block_cleared: MdWifi,
  release_announced: MdSystemUpdate,
  app_new: MdNewReleases,
  mission_open: MdFlag,
  completion_approved: MdWorkspacePremium,
  app_completed: MdWorkspacePremium,
  production_congrats: MdCelebration,
  production_escalated: MdAdminPanelSettings,
  name_glow: MdAutoAwesome,
  bail_open: MdVolunteerActivism,
  bail_progress: MdVolunteerActivism,
  bail_done: MdVolunteerActivism,
  bail_expired: MdVolunteerActivism,
  supreme_filed: MdAccountBalance,
  supreme_open: MdAccountBalance,
  supreme_result: MdAccountBalance,
}

const notificationIconFor = (kind = ''): IconType =>
  (Object.hasOwn(icons, kind) ? icons[kind] : undefined) ?? (kind.startsWith('vnd_') ? MdPayments : MdNotifications)

export const NotificationIcon = ({ kind }: { kind: string | undefined }) => createElement(notificationIconFor(kind))

const negativeKinds = new Set(['quota_penalty', 'report_rejected', 'app_hidden', 'block_report', 'proof_rejected', 'completion_rejected'])
export const isNegativeNotification = (kind = ''): boolean => negativeKinds.has(kind)
