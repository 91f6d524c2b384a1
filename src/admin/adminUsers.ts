/*
 * Fetches the admin's member list and the details of one member, and parses both answers into
 * typed objects. For the list, the typed query and the chosen filter sit in one shared atom; from
 * them a derived atom picks the matching source, and adminUsersProvider hands on that source's
 * state. Writing the query atom is therefore enough to switch lists. Details are fetched by member
 * id, and refreshAdminUser renews them together with the current list and the dashboard figures.
 */
import { atom } from 'jotai'
import { callProcedure } from '../backend/client.ts'
import type { Scope } from '../backend/scope.ts'
import { sourceFamily } from '../backend/source.ts'
import { trimToNull } from '../core/formats.ts'
import { asObject, flagOf, intOf, type JsonObject, optionalBoolean, optionalText, optionalTime, requiredText, textOf } from '../core/json.ts'
import { parsePointLedgerEntry } from '../points/pointLedger.ts'
import { adminStatsProvider, readObjects } from './adminSources.ts'
import { looseItems, looseObject } from './adminTexts.ts'

// ---------------------------------------------------------------------------------------------- the list

export const userFilters = [
  { key: 'all', label: 'Tất cả' },
  { key: 'dupe_device', label: 'Trùng thiết bị' },
  { key: 'emulator', label: 'Máy ảo' },
  { key: 'banned', label: 'Bị khóa' },
  { key: 'admin', label: 'Admin' },
] as const

interface AdminUserQuery {
  /** As typed. */
  query: string
  /**
   * A union of the keys above, 'all' to 'admin', thanks to "as const"; a new entry in userFilters
   * widens it by itself.
   */
  filter: (typeof userFilters)[number]['key']
}

export const adminUserQueryProvider = atom<AdminUserQuery>({ query: '', filter: 'all' })

/** The server sends so many and no further page. */
export const mostUsers = 100

export type AdminUserRow = ReturnType<typeof parseAdminUserRow>

/**
 * Only id goes through requiredText; a missing role counts as member, and nothing but exactly
 * 'admin' sets isAdmin.
 */
const parseAdminUserRow = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  displayName: textOf(json, 'display_name'),
  email: optionalText(json, 'email'),
  avatarUrl: optionalText(json, 'avatar_url'),
  isAdmin: textOf(json, 'role', 'member') === 'admin',
  points: intOf(json, 'points'),
  banned: flagOf(json, 'banned'),
  isEmulator: flagOf(json, 'is_emulator'),
  lastSeenAt: optionalTime(json, 'last_seen_at'),
  rulesAccepted: flagOf(json, 'rules_accepted'),
  appsCount: intOf(json, 'apps_count'),
  reportsTotal: intOf(json, 'reports_total'),
  /** Others on the same phone. */
  deviceAccounts: intOf(json, 'device_accounts'),
  /** None: no phone is known. */
  ownsDevice: optionalBoolean(json, 'device_owner'),
})

const foundUsersProvider = sourceFamily((query: string, filter: string) => ({
  name: 'admin_users',
  fetch: () => readObjects(parseAdminUserRow, 'admin_users', {
    p_query: trimToNull(query), p_filter: filter, p_limit: mostUsers, p_offset: 0,
  }),
}))

/**
 * Its value is the source itself, not the rows. Keeping this step apart lets refreshAdminUsers get
 * at the same source that the list is reading.
 */
const shownUsersProvider = atom((get) => {
  const { query, filter } = get(adminUserQueryProvider)
  return foundUsersProvider(query, filter)
})

/**
 * The inner get yields the source for the current query and filter, the outer one reads its state.
 */
export const adminUsersProvider = atom((get) => get(get(shownUsersProvider)))

/**
 * Refreshes just the list for the current query and filter; results of other searches aren't
 * touched.
 */
export const refreshAdminUsers = (scope: Scope): Promise<void> => scope.refresh(scope.get(shownUsersProvider))

// ---------------------------------------------------------------------------------------------- one member

export type AdminUserDetail = ReturnType<typeof parseAdminUserDetail>

/**
 * Lists go through looseItems, so a missing or malformed one becomes empty, while gold and strike
 * have readers of their own with defaults for a missing value.
 */
function parseAdminUserDetail(json: JsonObject) {
  return {
    id: requiredText(json, 'id'),
    displayName: textOf(json, 'display_name'),
    email: optionalText(json, 'email'),
    avatarUrl: optionalText(json, 'avatar_url'),
    points: intOf(json, 'points'),
    playStars: intOf(json, 'play_stars'),
    isAdmin: textOf(json, 'role', 'member') === 'admin',
    banned: flagOf(json, 'banned'),
    bannedUntil: optionalTime(json, 'banned_until'),
    /** Why this phone may only look on: "emulator", or anything else for somebody else's phone. */
    deviceCheck: optionalText(json, 'device_check'),
    deviceId: optionalText(json, 'device_id'),
    deviceOwnerName: optionalText(json, 'device_owner_name'),
    ownsDevice: optionalBoolean(json, 'device_owner'),
    deviceModel: optionalText(json, 'device_model'),
    isEmulator: flagOf(json, 'is_emulator'),
    createdAt: optionalTime(json, 'created_at'),
    lastSeenAt: optionalTime(json, 'last_seen_at'),
    rulesAcceptedAt: optionalTime(json, 'rules_accepted_at'),
    groupVerifiedAt: optionalTime(json, 'group_joined_verified_at'),
    groupClaimedAt: optionalTime(json, 'group_join_claimed_at'),
    groupEmail: optionalText(json, 'group_email'),
    onboarding: looseObject(json.onboarding),
    dailyStreak: intOf(json, 'daily_streak'),
    longestStreak: intOf(json, 'longest_streak'),
    gold: readGold(json),
    goldBonus: intOf(json, 'gold_bonus'),
    reportsTotal: intOf(json, 'reports_total'),
    reportsRejected: intOf(json, 'reports_rejected'),
    reportsInvalid: intOf(json, 'reports_invalid'),
    councilStrikes: intOf(json, 'council_strikes'),
    strike: readStrike(json.strike),
    appsCompleted: intOf(json, 'apps_completed'),
    groupId: optionalText(json, 'group_id'),
    devices: looseItems(json, 'devices'),
    sameDevice: looseItems(json, 'same_device'),
    apps: looseItems(json, 'apps'),
    penalties: looseItems(json, 'penalties'),
    ledger: looseItems(json, 'ledger').map(parsePointLedgerEntry),
    adminActions: looseItems(json, 'admin_actions'),
  }
}

/** Bars in the wallet, those held as deposit, what a group takes as deposit, and what joining one needs. */
function readGold(json: JsonObject) {
  const required = intOf(json, 'required_streaks', 1)
  // Without a gold object the bars come from the flat fields: gold_streaks 5 and gold_bonus 1 give
  // min(2, 5) + 1 = 3, with nothing held and a deposit of 1.
  if ((json.gold ?? null) === null) {
    return { bars: Math.min(2, intOf(json, 'gold_streaks')) + intOf(json, 'gold_bonus'), held: 0, deposit: 1, need: required }
  }
  const gold = asObject(json.gold, 'gold')
  // The need falls back to required_streaks, which itself falls back to 1: with required_streaks 3
  // and no need in gold, the result is 3.
  return { bars: intOf(gold, 'bars'), held: intOf(gold, 'held'), deposit: intOf(gold, 'deposit', 1), need: intOf(gold, 'need', required) }
}

function readStrike(value: unknown) {
  if ((value ?? null) === null) return { limit: 5, lockedUntil: undefined }
  const strike = asObject(value, 'strike')
  return { limit: intOf(strike, 'limit'), lockedUntil: optionalTime(strike, 'locked_until') }
}

export const adminUserDetailProvider = sourceFamily((userId: string) => ({
  name: 'admin_user_detail',
  fetch: async () => parseAdminUserDetail(asObject(await callProcedure('admin_user_detail', { p_user: userId }), 'admin_user_detail')),
}))

/**
 * Starts three refreshes without waiting; the function returns at once, so a caller can't tell
 * from it when the new data is there.
 */
export function refreshAdminUser(scope: Scope, userId: string): void {
  void scope.refresh(adminUserDetailProvider(userId))
  void refreshAdminUsers(scope)
  void scope.refresh(adminStatsProvider)
}
