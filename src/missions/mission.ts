import {
  asList, asNullableInt, asObject, flagOf, type JsonObject, objectsAmong, objectsOf, optionalFlag, optionalObject, optionalText, optionalTime,
  readJsonInt, requiredText, textOf,
} from '../core/json.ts'
import { missionKindOf } from '../core/kinds.ts'
import { type FeedbackReply, parseFeedbackReply, parseReviewGift, type PointGift } from '../records/feedback.ts'
import { parseVndMissionInfo } from './vndMission.ts'

/** A special mission as the server tells it to one viewer: work on an owner's app that testers are paid for. */
export type Mission = ReturnType<typeof parseMission>

export const parseMissionList = (answer: unknown): Mission[] =>
  asList(answer, 'missions').map((item) => parseMission(asObject(item, 'mission')))

/** Texts that aren't kept are read all the same: a wrong one means that this is no mission. */
export function parseMission(json: JsonObject) {
  const count = (key: string, fallback = 0) => readJsonInt(json[key], fallback)
  const rejected = optionalObject(json, 'my_rejected')
  for (const key of ['play_url', 'owner_id', 'owner_avatar']) optionalText(json, key)
  return {
    id: requiredText(json, 'id'),
    appId: textOf(json, 'app_id'),
    appName: textOf(json, 'app_name'),
    appIcon: optionalText(json, 'app_icon'),
    appProduction: flagOf(json, 'app_production'),
    packageName: optionalText(json, 'package_name'),
    ownerName: textOf(json, 'owner_name'),
    kind: missionKindOf(json.kind),
    title: textOf(json, 'title'),
    description: optionalText(json, 'description'),
    /** "scheduled", "open", "running" (all places taken), "paused", "finished", "cancelled" or "pending_approval". */
    status: textOf(json, 'status', 'scheduled'),
    /** The owner paid to open it at once. */
    instant: flagOf(json, 'instant'),
    maxParticipants: count('max_participants', 1),
    membersCount: count('members_count'),
    days: count('days', 1),
    /** Days in a row of a streak mission. */
    streakDays: asNullableInt(json.streak_days),
    /** Days for which it takes work, as the owner chose; missions of old have none. */
    openDays: asNullableInt(json.open_days),
    daysLeft: asNullableInt(json.days_left),
    joinUntil: optionalTime(json, 'join_until'),
    createdAt: optionalTime(json, 'created_at'),
    finishedAt: optionalTime(json, 'finished_at'),
    /** The figure that the owner chose, for the whole work but for missions of old. */
    rewardPerDay: count('reward_per_day'),
    rewardPerPerson: count('reward_per_person'),
    /** What each submission needs. */
    minScreens: count('min_screens', 1),
    minWords: count('min_words'),
    /** A review mission closed to those with an accepted review of the app. */
    ratingBlockRepeat: flagOf(json, 'rating_block_repeat'),

    isOwner: flagOf(json, 'is_owner'),
    isMember: flagOf(json, 'is_member'),
    /** Accepted submissions of the viewer, for a streak also the logged ones. */
    myReportsDone: count('my_reports_done'),
    myMaxReports: count('my_max_reports', 1),
    myPending: count('my_pending'),
    myToday: flagOf(json, 'my_today'),
    myFailed: flagOf(json, 'my_failed'),
    /** Stays in the viewer's list after its end. */
    myKept: flagOf(json, 'my_kept'),
    myPoints: count('my_points'),
    myDepositPoints: count('my_deposit_points'),
    myDepositRefunded: count('my_deposit_refunded'),
    myRejected: rejected && parseMissionRejection(rejected),
    /** The server's own answer, which holds over every other sign. */
    canSubmit: optionalFlag(json, 'can_submit'),
    /** Why the viewer can't join. */
    joinBlock: optionalText(json, 'join_block'),

    /** These six are for the owner. */
    formId: optionalText(json, 'form_id'),
    escrowPoints: asNullableInt(json.escrow_points),
    feePoints: asNullableInt(json.fee_points),
    paidPoints: asNullableInt(json.paid_points),
    refundedPoints: asNullableInt(json.refunded_points),
    pendingReviews: asNullableInt(json.pending_reviews),
    /** Why a paused mission can't go on yet. */
    resumeBlock: optionalText(json, 'resume_block'),
    canAdminEnd: flagOf(json, 'can_admin_end'),

    /** A vote's two pictures, its points, which may be negative, and its result. */
    abImageA: optionalText(json, 'ab_image_a'),
    abImageB: optionalText(json, 'ab_image_b'),
    rewardLose: count('reward_lose'),
    rewardDraw: count('reward_draw'),
    /** "a", "b" or "draw". */
    abWinner: optionalText(json, 'ab_winner'),
    abVotesA: asNullableInt(json.ab_votes_a),
    abVotesB: asNullableInt(json.ab_votes_b),
    myChoice: optionalText(json, 'my_choice'),

    /** Only the mission's own page has these two. */
    members: objectsOf(json, 'members', parseMissionParticipant) ?? [],
    reports: objectsOf(json, 'reports', parseMissionSubmission) ?? [],
    /** Only paid missions have it. */
    vnd: parseVndMissionInfo(json),
  }
}

/** The viewer's latest submission was rejected. */
const parseMissionRejection = (json: JsonObject) => ({
  reason: optionalText(json, 'reason'),
  disputeOpen: flagOf(json, 'dispute_open'),
})

export type MissionParticipant = ReturnType<typeof parseMissionParticipant>

function parseMissionParticipant(json: JsonObject) {
  return {
    userId: textOf(json, 'user_id'),
    displayName: textOf(json, 'display_name'),
    avatarUrl: optionalText(json, 'avatar_url'),
    playStars: readJsonInt(json.play_stars),
    reportsDone: readJsonInt(json.reports_done),
    pointsEarned: readJsonInt(json.points_earned),
    /** Missed a day of the streak then. */
    failedAt: optionalTime(json, 'failed_at'),
    isMe: flagOf(json, 'is_me'),
  }
}

/** What one tester sent at a time: pictures, a note, stars or a vote. */
export type MissionSubmission = ReturnType<typeof parseMissionSubmission>

function parseMissionSubmission(json: JsonObject) {
  optionalText(json, 'report_id')
  return {
    id: textOf(json, 'id'),
    userId: textOf(json, 'user_id'),
    displayName: textOf(json, 'display_name'),
    avatarUrl: optionalText(json, 'avatar_url'),
    /** The quota day, "yyyy-MM-dd". */
    day: textOf(json, 'day'),
    streakIndex: asNullableInt(json.streak_index),
    /** "pending", "accepted", "rejected", or "logged" for the earlier days of a streak. */
    status: textOf(json, 'status', 'pending'),
    comment: optionalText(json, 'comment'),
    images: submissionImageUrls(json),
    /** Stars or a side, as text. */
    choice: optionalText(json, 'choice'),
    /** A vote's result is known. */
    settled: flagOf(json, 'settled'),
    pointsAwarded: readJsonInt(json.points_awarded),
    reviewReason: optionalText(json, 'review_reason'),
    /** The owner let the time pass. */
    autoAccepted: flagOf(json, 'auto_accepted'),
    dueAt: optionalTime(json, 'due_at'),
    /** The council's case about it. */
    caseId: optionalText(json, 'case_id'),
    isMine: flagOf(json, 'is_mine'),
    canReview: flagOf(json, 'can_review'),
    canDispute: flagOf(json, 'can_dispute'),
    canReply: flagOf(json, 'can_reply'),
    canGift: flagOf(json, 'can_gift'),
    giftAvailableAt: optionalTime(json, 'gift_available_at'),
    lastGiftAmount: asNullableInt(json.last_gift_amount),
    replies: objectsAmong(json.replies).map(parseFeedbackReply) as readonly FeedbackReply[],
    gifts: objectsAmong(json.gifts).map(parseMissionPointGift) as readonly PointGift[],
  }
}

/** Submissions of old have a single picture. */
function submissionImageUrls(json: JsonObject): readonly string[] {
  const single = optionalText(json, 'image_url')
  const urls = objectsAmong(json.images).flatMap(({ url }) => (typeof url === 'string' ? [url] : []))
  return urls.length === 0 && single !== undefined ? [single] : urls
}

const parseMissionPointGift = (json: JsonObject): PointGift =>
  parseReviewGift({ ...json, amount: readJsonInt(json.amount) })
