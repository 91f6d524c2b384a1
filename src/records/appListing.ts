import {
  asList, asObject, flagOf, isObject, type JsonObject, objectsOf, optionalInt, optionalLenientInt, optionalReal,
  optionalText, optionalTime, readJsonInt, readTrimmedText, requiredText,
  textOf,
} from '../core/json.ts'
import { parseTestReport } from './report.ts'

/** One app of the catalogue, as the backend shows it to the signed-in user. */
export type AppListing = ReturnType<typeof parseAppListing>

/** The user's own review of an app. */
export type MyAppReview = ReturnType<typeof parseMyAppReview>

/** A member who says that the app can't be downloaded. */
export type AppBlockReport = ReturnType<typeof parseAppBlockReport>

export const parseAppListingList = (answer: unknown): AppListing[] =>
  asList(answer, 'apps').map((item) => parseAppListing(asObject(item, 'app')))

export function parseAppListing(json: JsonObject) {
  const myStreak = readJsonInt(json.my_streak ?? json.streak_day)
  const account = isObject(json.test_account) ? json.test_account : {}
  return {
    id: requiredText(json, 'id'),
    name: textOf(json, 'name'),
    packageName: textOf(json, 'package_name'),
    /** "active" (testing), "draft" (paused), "pending", "hidden" (many can't download it) or "completed". */
    status: textOf(json, 'status', 'draft'),
    /** "pool" for everybody, or "group". */
    mode: textOf(json, 'mode', 'pool'),
    groupId: optionalText(json, 'group_id'),
    groupSeq: optionalLenientInt(json, 'group_seq'),
    playUrl: textOf(json, 'play_url'),
    optinUrl: textOf(json, 'optin_url'),
    /** The owner's note to testers. */
    description: optionalText(json, 'description'),
    iconUrl: optionalText(json, 'icon_url'),
    /** "screenshot" or "user". */
    iconSource: optionalText(json, 'icon_source'),
    playName: optionalText(json, 'play_name'),
    ownerId: optionalText(json, 'owner_id'),
    ownerName: optionalText(json, 'owner_name'),
    ownerPoints: readJsonInt(json.owner_points),
    ratingAvg: optionalReal(json, 'rating_avg'),
    ratingCount: readJsonInt(json.rating_count),
    blockCount: readJsonInt(json.block_count),
    /** So many members who can't download the app hide it. */
    blockThreshold: readJsonInt(json.block_threshold, 5),
    installCount: readJsonInt(json.install_count),
    testersToday: readJsonInt(json.testers_today),
    reportsTotal: readJsonInt(json.reports_total),
    installedByMe: flagOf(json, 'installed_by_me'),
    blockedByMe: flagOf(json, 'blocked_by_me'),
    testedToday: flagOf(json, 'tested_today'),
    /** The app has all its testers of the day. */
    fullToday: flagOf(json, 'full_today'),
    isOwner: flagOf(json, 'is_owner'),
    /** Whoever tests on the owner's phone doesn't count. */
    sameDeviceAsOwner: flagOf(json, 'same_device_as_owner'),
    /** The Google Group screenshot: "pending", "approved" or "rejected". */
    proofStatus: optionalText(json, 'proof_status'),
    proofImageUrl: optionalText(json, 'proof_image_url'),
    blocks: objectsOf(json, 'blocks', parseAppBlockReport) ?? [],
    /** The user's report of today. */
    myReport: isObject(json.my_report) ? parseTestReport(json.my_report) : undefined,
    /** The user's report days in a row. */
    myStreak,
    nextPoints: readJsonInt(json.next_points, pointsOfStreakDay(myStreak + 1)),
    pendingReviews: readJsonInt(json.pending_reviews),
    maxReportImages: readJsonInt(json.max_report_images, 6),
    createdAt: optionalTime(json, 'created_at'),
    completionStatus: optionalText(json, 'completion_status'),
    completionImageUrl: optionalText(json, 'completion_image_url'),
    completionNote: optionalText(json, 'completion_note'),
    completionCaseId: optionalText(json, 'completion_case_id'),
    completionPoints: readJsonInt(json.completion_points, 10),
    /** The latest announced release. */
    releaseId: optionalText(json, 'release_id'),
    releaseVersion: optionalText(json, 'release_version'),
    releaseNote: optionalText(json, 'release_note'),
    releasedAt: optionalTime(json, 'released_at'),
    releaseConfirms: readJsonInt(json.release_confirms),
    releaseExpiresAt: optionalTime(json, 'release_expires_at'),
    releaseConfirmedByMe: flagOf(json, 'release_confirmed_by_me'),
    releaseCanConfirm: flagOf(json, 'release_can_confirm'),
    releasePoints: readJsonInt(json.release_points, 5),
    canAnnounceRelease: flagOf(json, 'can_announce_release'),
    releaseCooldownMinutes: optionalInt(json, 'release_cooldown_minutes'),
    nextReleaseAt: optionalTime(json, 'next_release_at'),
    canReview: flagOf(json, 'can_review'),
    myReview: isObject(json.my_review) ? parseMyAppReview(json.my_review) : undefined,
    reviewMinDays: readJsonInt(json.review_min_days, 14),
    reviewPoints: readJsonInt(json.review_points, 10),
    /** Published to everybody since then. */
    productionAt: optionalTime(json, 'production_at'),
    productionSource: optionalText(json, 'production_source'),
    /** "inactive": paused because the owner stayed away. */
    pausedReason: optionalText(json, 'paused_reason'),
    canReopen: flagOf(json, 'can_reopen'),
    inactivePauseHours: readJsonInt(json.inactive_pause_hours, 48),
    pauseCount: optionalLenientInt(json, 'pause_count'),
    /** The owner pays testers something extra. */
    bonusActive: 'bonus_active' in json ? flagOf(json, 'bonus_active') : (json.bonus_points ?? undefined) !== undefined,
    bonusPoints: optionalLenientInt(json, 'bonus_points'),
    bonusMaxUsers: optionalLenientInt(json, 'bonus_max_users'),
    bonusStoppedReason: optionalText(json, 'bonus_stopped_reason'),
    bonusGivenToday: readJsonInt(json.bonus_given_today),
    bonusMine: readJsonInt(json.bonus_mine),
    testUsername: readTrimmedText(account.username),
    testPassword: readTrimmedText(account.password),
  }
}

/** What a report earns on a tester's nth day in a row. */
function pointsOfStreakDay(day: number): number {
  if (day <= 2) return 7
  if (day <= 8) return 8
  if (day <= 13) return 9
  return day <= 15 ? 10 : 8
}

const parseMyAppReview = (json: JsonObject) => ({
  stars: readJsonInt(json.stars),
  text: optionalText(json, 'text'),
  /** It earned points. */
  rewarded: flagOf(json, 'rewarded'),
})

const parseAppBlockReport = (json: JsonObject) => ({
  reporter: textOf(json, 'reporter'),
  reason: optionalText(json, 'reason'),
})

export const appListContains = (apps: readonly AppListing[] | undefined, appId: string | undefined): boolean =>
  appId !== undefined && apps !== undefined && apps.some((app) => app.id === appId)
