import { FormatError } from '../core/backendErrors.ts'
import { type GemBalance, parseGemBalance } from '../core/balances.ts'
import {
  flagOf, intOf, isObject, type JsonObject, optionalInt, optionalObject, optionalText, optionalTime, parseDateTimeOrNull,
  parseIntMap, requiredText, asObject, textOf,
} from '../core/json.ts'
import { callProcedure } from './client.ts'
import type { CacheOrigin } from './diskCache.ts'
import { refreshSections } from './refresh.ts'
import { source } from './source.ts'

/** The latest day on which too few apps were tested. */
export type MissedQuotaPenalty = ReturnType<typeof parseMissedQuotaPenalty>

export type StrikeCase = ReturnType<typeof parseStrikeCase>

/** What the server knows about the signed-in user; nearly every screen reads it. */
export type UserProfile = ReturnType<typeof readProfile>

export type OnboardingStep = 'rules' | 'group' | 'app' | 'report' | 'faq'

/** The onboarding steps in their order, with the points each one brings. */
export const onboardingStepPoints: Readonly<Record<OnboardingStep, number>> = {
  rules: 25, group: 25, app: 15, report: 5, faq: 30,
}
export const onboardingTotalPoints = Object.values(onboardingStepPoints).reduce((sum, points) => sum + points, 0)

export const isOnboardingStepDone = (profile: UserProfile, step: string): boolean => Object.hasOwn(profile.onboarding, step)

/** None for a fresh answer of a user without a profile. */
export function parseUserProfile(answer: JsonObject, origin: CacheOrigin | undefined): UserProfile | undefined {
  if (answer.has_profile === true) return readProfile(answer, origin)
  if (origin) throw new FormatError('my_status: chưa có hồ sơ')
  return undefined
}

function readProfile(json: JsonObject, answerOrigin: CacheOrigin | undefined) {
  const penalty = optionalObject(json, 'last_penalty')
  const gems = optionalObject(json, 'gems')
  const settings = optionalObject(json, 'settings')
  return {
    id: requiredText(json, 'id'),
    displayName: textOf(json, 'display_name'),
    email: optionalText(json, 'email'),
    avatarUrl: optionalText(json, 'avatar_url'),
    points: intOf(json, 'points'),
    nameChanges: intOf(json, 'name_changes'),
    nameChangeFee: intOf(json, 'name_change_fee', 10),
    banned: flagOf(json, 'banned'),
    bannedUntil: optionalTime(json, 'banned_until'),
    isAdmin: flagOf(json, 'is_admin'),
    rulesAcceptedAt: optionalTime(json, 'rules_accepted_at'),
    groupEmail: optionalText(json, 'group_email'),
    groupJoinClaimedAt: optionalTime(json, 'group_join_claimed_at'),
    groupJoinedVerifiedAt: optionalTime(json, 'group_joined_verified_at'),
    /** Steps done, each with the points awarded. */
    onboarding: parseIntMap(json.onboarding),
    deviceId: optionalText(json, 'device_id'),
    isEmulator: flagOf(json, 'is_emulator'),
    /** This device may only look. */
    deviceBlocked: flagOf(json, 'device_blocked'),
    deviceBlockReason: optionalText(json, 'device_block_reason'),
    deviceOwnerName: optionalText(json, 'device_owner_name'),
    longestStreak: intOf(json, 'longest_streak'),
    appsCompleted: intOf(json, 'apps_completed'),
    myAppsCount: intOf(json, 'my_apps_count'),
    /** The user's screenshot of the Google Group among the closed test's testers. */
    proofPending: flagOf(json, 'proof_pending'),
    proofRejected: flagOf(json, 'proof_rejected'),
    pendingReviews: intOf(json, 'pending_reviews'),
    reportsTotal: intOf(json, 'reports_total'),
    unreadNotifications: intOf(json, 'unread_notifications'),
    lastPenalty: penalty && parseMissedQuotaPenalty(penalty),
    groupId: optionalText(json, 'group_id'),
    groupSeq: optionalInt(json, 'group_seq'),
    groupNeedsRating: intOf(json, 'group_needs_rating'),
    councilPending: intOf(json, 'council_pending'),
    councilMyOpen: intOf(json, 'council_my_open'),
    rankAll: optionalInt(json, 'rank_all'),
    rankWeek: optionalInt(json, 'rank_week'),
    adminPendingCompletion: intOf(json, 'admin_pending_completion'),
    adminPendingProofs: intOf(json, 'admin_pending_proofs'),
    adminHiddenApps: intOf(json, 'admin_hidden_apps'),
    playStars: intOf(json, 'play_stars'),
    missionReportsMissing: intOf(json, 'mission_reports_missing'),
    donateBadge: json.donate_badge !== false,
    gems: gems && (parseGemBalance(gems) satisfies GemBalance),
    strikeLockedUntil: optionalTime(json, 'strike_locked_until'),
    strikeLimit: intOf(json, 'strike_limit', 5),
    strikes: Array.isArray(json.strikes) ? json.strikes.filter(isObject).map(parseStrikeCase) : [],
    /** Server settings for this client, as JSON text: views that watch them compare it by value. */
    settings: settings && JSON.stringify(settings),
    answerOrigin,
  }
}

const parseMissedQuotaPenalty = (json: JsonObject) => ({
  day: parseDateTimeOrNull(json.day),
  missing: intOf(json, 'missing'),
  percent: intOf(json, 'percent'),
  pointsCut: intOf(json, 'points_cut'),
})

function parseStrikeCase(json: JsonObject) {
  requiredText(json, 'id')
  return {
    struckAt: optionalTime(json, 'struck_at') ?? new Date(),
    expiresAt: optionalTime(json, 'expires_at') ?? new Date(),
    appName: optionalText(json, 'app_name'),
    caseId: optionalText(json, 'case_id'),
    bailCaseId: optionalText(json, 'bail_case_id'),
    /** Points still needed to clear it. */
    bailNeed: optionalInt(json, 'bail_need'),
    /** Given to an app's owner, not to a tester. */
    isOwnerStrike: json.kind === 'owner',
  }
}

/** A user who has no profile yet gets one; what was read before it knows nothing of them. */
export async function fetchMyStatus(onProfileMade?: () => void): Promise<JsonObject> {
  const status = asObject(await callProcedure('my_status'), 'my_status')
  if (status.has_profile === true) return status
  await callProcedure('claim_profile')
  onProfileMade?.()
  return asObject(await callProcedure('my_status'), 'my_status')
}

/** None when nobody is signed in, and for a user without a profile. */
export const userProfileProvider = source<UserProfile | undefined>({
  name: 'my_status',
  sections: ['profile'],
  lifetime: 'scope',
  skip: (user) => !user,
  fetchAnswer: ({ scope }) => fetchMyStatus(() => refreshSections(scope, ['today'])),
  diskCache: { name: 'my_status', read: parseUserProfile },
})
