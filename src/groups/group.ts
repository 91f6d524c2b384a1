import {
  asObject, flagOf, type JsonObject, objectsOf, optionalFlag, optionalLenientInt, optionalObject, optionalText, optionalTime,
  readJsonInt, requiredText, textOf,
} from '../core/json.ts'

// The server counts in numbers and in texts that hold one; whatever can't be read gives the usual figure.
const count = (json: JsonObject, key: string, fallback = 0): number => readJsonInt(json[key], fallback)

/** What a self-run group asks of those who join; 0 asks nothing. */
export type GroupMinimums = ReturnType<typeof parseMinimums>

const parseMinimums = (json: JsonObject) => ({
  minPoints: count(json, 'min_points'),
  minStars: count(json, 'min_stars'),
  minHearts: count(json, 'min_hearts'),
  minGold: count(json, 'min_gold'),
})

/** A circle of members who test one another's apps, as the server tells it to one of them. */
export type TestingGroup = ReturnType<typeof parseTestingGroup>

export function parseTestingGroup(json: JsonObject) {
  for (const key of ['leader_id', 'my_kick_reason']) optionalText(json, key)
  return {
    id: requiredText(json, 'id'),
    seq: count(json, 'seq'),
    /** "std" (a queue with a deposit of gold bars), "mam_non" (a queue for newcomers) or "custom" (led by a member). */
    kind: textOf(json, 'kind', 'std'),
    /** "forming", "installing", "active", "completed" or "dissolved". */
    status: textOf(json, 'status', 'installing'),
    size: count(json, 'size', 15),
    memberCount: count(json, 'member_count'),
    installDeadline: optionalTime(json, 'install_deadline'),
    /** Quota days, "yyyy-MM-dd". */
    startDay: optionalText(json, 'start_day'),
    endDay: optionalText(json, 'end_day'),
    dissolvedAt: optionalTime(json, 'dissolved_at'),
    dayIndex: count(json, 'day_index'),
    totalDays: count(json, 'total_days', 14),

    /** What follows is the user's own. */
    installedAllAt: optionalTime(json, 'installed_all_at'),
    appsTotal: count(json, 'apps_total'),
    appsInstalled: count(json, 'apps_installed'),
    todayRequired: count(json, 'today_required'),
    todayDone: count(json, 'today_done'),
    penalized: flagOf(json, 'penalized'),
    needsRating: count(json, 'needs_rating'),
    goldHeld: count(json, 'gold_held'),
    /** What became of the deposit: "refunded" or "lost". */
    goldResult: optionalText(json, 'gold_result'),
    openVoteId: optionalText(json, 'open_vote_id'),
    myBallot: optionalFlag(json, 'my_ballot'),

    /** Self-run groups only. */
    title: optionalText(json, 'title'),
    leaderName: optionalText(json, 'leader_name'),
    isLeader: flagOf(json, 'is_leader'),
    hasPassword: flagOf(json, 'has_password'),
    ...parseMinimums(json),
    /** 0 for a leader who took over: what is paid back goes to the founder. */
    refundIfCancel: optionalLenientInt(json, 'refund_if_cancel'),
    cancelDays: count(json, 'cancel_days', 7),

    /** Queues only: who waits may vote to start with those who are there. */
    ...parseStartVote(json),
  }
}

const parseStartVote = (json: JsonObject) => ({
  earlyMin: count(json, 'early_min', 13),
  earlyVoteOpen: flagOf(json, 'early_vote_open'),
  startNowVotes: count(json, 'start_now_votes'),
  myStartVote: optionalFlag(json, 'my_start_vote'),
})

const groupIn = (json: JsonObject, key: string): TestingGroup | undefined => {
  const group = optionalObject(json, key)
  return group && parseTestingGroup(group)
}

/** An app that the user may bring into a group. */
export type GroupEligibleApp = ReturnType<typeof parseGroupEligibleApp>

const parseGroupEligibleApp = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  name: textOf(json, 'name'),
  iconUrl: optionalText(json, 'icon_url'),
  packageName: textOf(json, 'package_name'),
  status: textOf(json, 'status', 'active'),
})

/** Where the user stands with groups, and what the server asks for each kind. */
export type GroupOverview = ReturnType<typeof parseGroupOverview>

export function parseGroupOverview(json: JsonObject) {
  /** A server that doesn't send the first key sends the other one. */
  const either = (key: string, other: string, fallback = 0) => readJsonInt(json[key] ?? json[other], fallback)
  return {
    groupSize: count(json, 'group_size', 15),
    groupDays: count(json, 'group_days', 15),
    installHours: count(json, 'install_hours', 24),
    voteHours: count(json, 'vote_hours', 48),

    goldBars: either('gold_bars', 'available_streaks'),
    /** Gold bars that joining a queue with a deposit takes, and how many of them are the deposit. */
    goldNeed: either('gold_need', 'required_streaks', 1),
    goldDeposit: count(json, 'gold_deposit', 1),
    goldHeld: count(json, 'gold_held'),
    /** "old" or "new": the user broke a group that was dissolved. */
    penaltyKind: optionalText(json, 'penalty_kind'),
    eligible: flagOf(json, 'eligible'),
    /** Why not. */
    blocker: optionalText(json, 'blocker'),
    eligibleApps: objectsOf(json, 'eligible_apps', parseGroupEligibleApp) ?? [],
    myPoints: count(json, 'my_points'),
    myGems: count(json, 'my_gems'),
    myStars: count(json, 'my_stars'),
    myHearts: count(json, 'my_hearts'),

    /** The user waits, in a queue or a self-run group. */
    inQueue: flagOf(json, 'in_queue'),
    queueCount: count(json, 'queue_count'),
    queuePosition: optionalLenientInt(json, 'queue_position'),
    queueAppId: optionalText(json, 'queue_app_id'),
    queueAppName: optionalText(json, 'queue_app_name'),
    ...parseStartVote(json),

    current: groupIn(json, 'current'),
    forming: groupIn(json, 'forming'),
    /** The last one that ended. */
    recent: groupIn(json, 'recent'),

    stdCount: either('std_count', 'queue_count'),
    mamNonCount: count(json, 'mam_non_count'),
    mamNonEnabled: flagOf(json, 'mam_non_enabled'),
    customEnabled: flagOf(json, 'custom_enabled'),
    customGems: count(json, 'custom_gems', 3),
    customPoints: count(json, 'custom_points', 120),
    customSeatStep: count(json, 'custom_seat_step', 10),
    customMax: count(json, 'custom_max', 20),
    customCancelDays: count(json, 'custom_cancel_days', 7),
  }
}

/** A group as anybody sees it: faces, and who leads. */
export type CustomGroupSummary = ReturnType<typeof parseCustomGroupSummary>

export const parseCustomGroupSummary = (answer: unknown) => {
  const json = asObject(answer, 'group')
  return {
    id: requiredText(json, 'id'),
    seq: count(json, 'seq'),
    kind: textOf(json, 'kind', 'std'),
    status: textOf(json, 'status', 'forming'),
    size: count(json, 'size', 15),
    memberCount: count(json, 'member_count'),
    avatars: avatarsOf(json.avatars),
    isMember: flagOf(json, 'is_member'),
    title: optionalText(json, 'title'),
    leaderName: optionalText(json, 'leader_name'),
    hasPassword: flagOf(json, 'has_password'),
    ...parseMinimums(json),
  }
}

const avatarsOf = (value: unknown): (string | undefined)[] =>
  (Array.isArray(value) ? value.map((address) => optionalText({ address }, 'address')) : [])
