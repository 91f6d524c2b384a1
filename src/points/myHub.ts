import { callProcedure } from '../backend/client.ts'
import { source } from '../backend/source.ts'
import { todayQuotaDayKey } from '../core/formats.ts'
import {
  asObject, isObject, type JsonObject, objectsOf, optionalText, readDayKey, readJsonNumAsInt,
} from '../core/json.ts'
import { parseQuotaRestoreStatus } from './quotaRestore.ts'

export type HubRank = ReturnType<typeof parseRank>

export type DailyPointsSummary = ReturnType<typeof parseDay>

/** A day on which too few apps were tested. */
export type QuotaPenaltyDay = ReturnType<typeof parsePenalty>

/** The member's own statistics. */
export type MyHubStats = ReturnType<typeof parseMyHubStats>

export function parseMyHubStats(json: JsonObject) {
  const int = (key: string) => readJsonNumAsInt(json[key])
  return {
    days: objectsOf(json, 'days', parseDay) ?? [],
    penalties: objectsOf(json, 'penalties', parsePenalty) ?? [],
    /** By period: week, month, all. */
    ranks: mapOf(json.ranks, (rank) => parseRank(asObject(rank, 'ranks'))),
    /** Points by the reason in the ledger. */
    byReason: mapOf(json.by_reason, (points) => readJsonNumAsInt(points)),
    quotaRestore: isObject(json.quota_restore) ? parseQuotaRestoreStatus(json.quota_restore) : undefined,
    points: int('points'),
    longestStreak: int('longest_streak'),
    appsCompleted: int('apps_completed'),
    reportsTotal: int('reports_total'),
    reportsValid: int('reports_valid'),
    reportsRejected: int('reports_rejected'),
    reportsInvalid: int('reports_invalid'),
    daysActive: int('days_active'),
    appsTested: int('apps_tested'),
    penaltiesCount: int('penalties_count'),
    penaltiesPoints: int('penalties_points'),
    giftsReceived: int('gifts_received'),
    giftsSent: int('gifts_sent'),
    reviewsWritten: int('reviews_written'),
    reviewsRewarded: int('reviews_rewarded'),
    releasesConfirmed: int('releases_confirmed'),
    completionProofsApproved: int('completion_proofs_approved'),
    groupsCompleted: int('groups_completed'),
    myApps: int('my_apps'),
    reportsReceived: int('reports_received'),
  }
}

const mapOf = <T>(value: unknown, read: (item: unknown) => T): Readonly<Record<string, T | undefined>> =>
  isObject(value) ? Object.fromEntries(Object.entries(value).map(([key, item]) => [key, read(item)])) : {}

const parseRank = (json: JsonObject) => ({
  rank: readJsonNumAsInt(json.rank),
  points: readJsonNumAsInt(json.points),
  /** Members in this ranking. */
  total: readJsonNumAsInt(json.total),
})

const dayOf = (json: JsonObject): string | undefined => readDayKey(optionalText(json, 'day'))

const parseDay = (json: JsonObject) => ({
  day: dayOf(json) ?? todayQuotaDayKey(),
  earned: readJsonNumAsInt(json.earned),
  /** Zero or negative. */
  lost: readJsonNumAsInt(json.lost),
  reports: readJsonNumAsInt(json.reports),
})

const parsePenalty = (json: JsonObject) => ({
  day: dayOf(json),
  required: readJsonNumAsInt(json.required),
  done: readJsonNumAsInt(json.done),
  missing: readJsonNumAsInt(json.missing),
  percent: readJsonNumAsInt(json.percent),
  pointsCut: readJsonNumAsInt(json.points_cut),
})

/** None when nobody is signed in. */
export const myHubProvider = source<MyHubStats | undefined>({
  name: 'my_hub',
  fetch: async ({ user }) =>
    (user ? parseMyHubStats(asObject(await callProcedure('my_hub', { p_days: 30 }), 'my_hub')) : undefined),
})
