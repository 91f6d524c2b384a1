import {
  flagOf, type JsonObject, objectsOf, optionalText, optionalTime, readJsonInt, readJsonNumAsInt, requiredText, textOf,
} from '../core/json.ts'
import { type FeedbackReply, parseFeedbackReply, parseReviewGift, type PointGift } from './feedback.ts'

/** What stands between an owner and accepting testers: the screenshot of the app's Google Group. */
export interface GroupProofCheck {
  needed: boolean
  /** Somebody couldn't download the app since it last worked: the owner has to look at the group again. */
  recheck: boolean
  shotOk: boolean
  /** An administrator has to look at the screenshot. */
  manualPending: boolean
}

export const parseGroupProofCheck = (json: JsonObject): GroupProofCheck => ({
  needed: flagOf(json, 'needed'),
  recheck: flagOf(json, 'recheck'),
  shotOk: flagOf(json, 'shot_ok'),
  manualPending: flagOf(json, 'manual_pending'),
})

/** Somebody who has an app installed. */
export interface AppTester {
  testerId: string
  displayName: string
  avatarUrl: string | undefined
  installedAt: Date
  reportsTotal: number
  /** Reports that wait for the owner's review. */
  pendingCount: number
  streakDay: number
  testedToday: boolean
  /** The quota day of the last report, "yyyy-MM-dd". */
  lastReportDay: string | undefined
  lastReportAt: Date | undefined
}

export const parseAppTester = (json: JsonObject): AppTester => ({
  testerId: textOf(json, 'tester_id'),
  displayName: textOf(json, 'display_name'),
  avatarUrl: optionalText(json, 'avatar_url'),
  installedAt: optionalTime(json, 'installed_at') ?? new Date(),
  reportsTotal: readJsonNumAsInt(json.reports_total),
  pendingCount: readJsonNumAsInt(json.pending_count),
  streakDay: readJsonNumAsInt(json.streak_day),
  testedToday: flagOf(json, 'tested_today'),
  lastReportDay: optionalText(json, 'last_report_day'),
  lastReportAt: optionalTime(json, 'last_report_at'),
})

export interface AppReview {
  id: string
  stars: number
  text: string | undefined
  reviewerName: string
  reviewerAvatar: string | undefined
  isMine: boolean
  createdAt: Date | undefined
  canReply: boolean
  canGift: boolean
  giftAvailableAt: Date | undefined
  lastGiftAmount: number | undefined
  replies: readonly FeedbackReply[]
  gifts: readonly PointGift[]
}

export const parseAppReview = (json: JsonObject): AppReview => ({
  id: requiredText(json, 'id'),
  stars: readJsonInt(json.stars),
  text: optionalText(json, 'text'),
  reviewerName: textOf(json, 'reviewer_name'),
  reviewerAvatar: optionalText(json, 'reviewer_avatar'),
  isMine: flagOf(json, 'is_mine'),
  createdAt: optionalTime(json, 'created_at'),
  canReply: flagOf(json, 'can_reply'),
  canGift: flagOf(json, 'can_gift'),
  giftAvailableAt: optionalTime(json, 'gift_available_at'),
  lastGiftAmount: typeof json.last_gift_amount === 'number' ? Math.trunc(json.last_gift_amount) : undefined,
  replies: objectsOf(json, 'replies', parseFeedbackReply) ?? [],
  gifts: objectsOf(json, 'gifts', parseReviewGift) ?? [],
})
