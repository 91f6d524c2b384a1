import {
  flagOf, type JsonObject, objectsOf, optionalText, optionalTime, readJsonInt, readJsonNumAsInt, requiredText, textOf,
} from '../core/json.ts'
import { parseFeedbackReply, parseReviewGift } from './feedback.ts'

/** What stands between an owner and accepting testers: the screenshot of the app's Google Group. */
export type GroupProofCheck = ReturnType<typeof parseGroupProofCheck>

export const parseGroupProofCheck = (json: JsonObject) => ({
  needed: flagOf(json, 'needed'),
  /** Somebody couldn't download the app since it last worked: the owner has to look at the group again. */
  recheck: flagOf(json, 'recheck'),
  shotOk: flagOf(json, 'shot_ok'),
  /** An administrator has to look at the screenshot. */
  manualPending: flagOf(json, 'manual_pending'),
})

/** Somebody who has an app installed. */
export type AppTester = ReturnType<typeof parseAppTester>

export const parseAppTester = (json: JsonObject) => ({
  testerId: textOf(json, 'tester_id'),
  displayName: textOf(json, 'display_name'),
  avatarUrl: optionalText(json, 'avatar_url'),
  installedAt: optionalTime(json, 'installed_at') ?? new Date(),
  reportsTotal: readJsonNumAsInt(json.reports_total),
  /** Reports that wait for the owner's review. */
  pendingCount: readJsonNumAsInt(json.pending_count),
  streakDay: readJsonNumAsInt(json.streak_day),
  testedToday: flagOf(json, 'tested_today'),
  /** The quota day of the last report, "yyyy-MM-dd". */
  lastReportDay: optionalText(json, 'last_report_day'),
  lastReportAt: optionalTime(json, 'last_report_at'),
})

export type AppReview = ReturnType<typeof parseAppReview>

export const parseAppReview = (json: JsonObject) => ({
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
