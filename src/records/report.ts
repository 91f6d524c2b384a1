import { todayQuotaDayKey } from '../core/formats.ts'
import {
  asList, asObject, flagOf, isObject, type JsonObject, objectsOf, optionalInt, optionalText, optionalTime, readJsonNumAsInt,
  requiredText, textOf,
} from '../core/json.ts'
import { parseFeedbackReply, parseReviewGift } from './feedback.ts'

/** What one tester sent about one app on one quota day, and what the server has decided about it since. */
export type TestReport = ReturnType<typeof readReport> & {
  /** The tester's earlier reports on the app. None: not sent; empty: there are none. */
  prevDays: readonly TestReport[] | undefined
}

/** Feedback that looks pasted or typed too fast. */
export type ReportTypingFlag = ReturnType<typeof parseReportTypingFlag>

/** A screenshot, with the earlier one that is most like it. */
export type ReportPhoto = ReturnType<typeof parseReportPhoto>

export const parseTestReportList = (answer: unknown): TestReport[] =>
  asList(answer, 'reports').map((item) => parseTestReport(asObject(item, 'report')))

export const parseTestReport = (json: JsonObject): TestReport =>
  ({ ...readReport(json), prevDays: objectsOf(json, 'prev_days', parseTestReport) })

/** Members that aren't kept are read all the same: a wrong one means that this is no report. */
function readReport(json: JsonObject) {
  const count = (key: string, fallback = 0) => readJsonNumAsInt(json[key], fallback)
  optionalText(json, 'package_name')
  return {
    id: requiredText(json, 'id'),
    appId: textOf(json, 'app_id'),
    appName: textOf(json, 'app_name'),
    appIcon: optionalText(json, 'app_icon'),
    testerId: textOf(json, 'tester_id'),
    testerName: textOf(json, 'tester_name'),
    testerAvatar: optionalText(json, 'tester_avatar'),
    testerDevice: optionalText(json, 'tester_device'),
    typingFlag: isObject(json.typing_flag) ? parseReportTypingFlag(json.typing_flag) : undefined,
    /** The quota day, "yyyy-MM-dd". */
    day: textOf(json, 'day'),
    /** The tester's day in a row on this app. */
    streakDay: count('streak_day', 1),
    /** "pending", "suspect", "accepted", "rejected", "invalid", "self" or "guest". */
    status: textOf(json, 'status', 'pending'),
    comment: optionalText(json, 'comment'),
    pointsAwarded: count('points_awarded'),
    rejectReason: optionalText(json, 'reject_reason'),
    /** "owner", "council" or "admin". */
    rejectedBy: optionalText(json, 'rejected_by'),
    /** In per cent, to earlier screenshots. */
    maxSimilarity: count('max_similarity'),
    createdAt: optionalTime(json, 'created_at'),
    /** The server's own text of `createdAt`, which asks for older reports. */
    createdAtText: typeof json.created_at === 'string' ? json.created_at : undefined,
    /** Accepted by itself then. */
    reviewDeadline: optionalTime(json, 'review_deadline'),
    ownerBonus: count('owner_bonus'),
    isOwner: flagOf(json, 'is_owner'),
    isMine: flagOf(json, 'is_mine'),
    canReview: flagOf(json, 'can_review'),
    canReject: flagOf(json, 'can_reject'),
    canGift: flagOf(json, 'can_gift'),
    giftAvailableAt: optionalTime(json, 'gift_available_at'),
    lastGiftAmount: optionalInt(json, 'last_gift_amount'),
    councilCaseId: optionalText(json, 'council_case_id'),
    councilVerdict: optionalText(json, 'council_verdict'),
    councilOpen: flagOf(json, 'council_open'),
    councilClosesAt: optionalTime(json, 'council_closes_at'),
    images: objectsOf(json, 'images', parseReportPhoto) ?? [],
    replies: objectsOf(json, 'replies', parseFeedbackReply) ?? [],
    gifts: objectsOf(json, 'gifts', parseReviewGift) ?? [],
    appBonus: count('app_bonus'),
  }
}

const parseReportTypingFlag = (json: JsonObject) => ({
  len: readJsonNumAsInt(json.len),
  secs: readJsonNumAsInt(json.secs),
  pasted: readJsonNumAsInt(json.pasted),
  pastes: readJsonNumAsInt(json.pastes),
})

function parseReportPhoto(json: JsonObject) {
  optionalText(json, 'public_id')
  optionalInt(json, 'width')
  optionalInt(json, 'height')
  return {
    id: textOf(json, 'id'),
    url: textOf(json, 'url'),
    similarity: readJsonNumAsInt(json.similarity),
    similarToReportId: optionalText(json, 'similar_to_report_id'),
    similarToImageId: optionalText(json, 'similar_to_image_id'),
    similarUrl: optionalText(json, 'similar_url'),
    similarDay: optionalText(json, 'similar_day'),
    similarAppId: optionalText(json, 'similar_app_id'),
    similarAppName: optionalText(json, 'similar_app_name'),
  }
}

type Status = Pick<TestReport, 'status'>

const isReportPending = ({ status }: Status): boolean => status === 'pending'

/** A screenshot is much like an earlier one. */
export const isReportSuspect = ({ status }: Status): boolean => status === 'suspect'

export const isAwaitingReview = (report: Status): boolean => isReportPending(report) || isReportSuspect(report)

export const isOwnerAwaitingReport = (report: Status & Pick<TestReport, 'isOwner'>): boolean =>
  report.isOwner && isAwaitingReview(report)

export const isTodaysReport = ({ day }: Pick<TestReport, 'day'>): boolean => day === todayQuotaDayKey()

/** The owner answered the feedback, with words or points. */
export const hasOwnerResponse = ({ replies, gifts, appBonus }: Pick<TestReport, 'replies' | 'gifts' | 'appBonus'>): boolean =>
  replies.length > 0 || gifts.length > 0 || appBonus > 0
