import { callProcedure } from '../../backend/client.ts'
import type { Scope } from '../../backend/scope.ts'
import { sourceFamily } from '../../backend/source.ts'
import {
  asObject, flagOf, intOf, type JsonObject, objectsOf, optionalInt, optionalText, optionalTime, readDayKey, textOf,
} from '../../core/json.ts'
import { donateShowOf } from '../../core/kinds.ts'
import { glowNamesProvider } from '../glowNames.ts'

export const leaderboardPeriods = ['week', 'month', 'all'] as const
export type LeaderboardPeriod = (typeof leaderboardPeriods)[number]

export type LeaderboardEntry = ReturnType<typeof parseEntry>

function parseEntry(json: JsonObject) {
  // Nothing shows it, but an entry that holds anything but a number there can't be trusted.
  optionalInt(json, 'apps_completed')
  return {
    rank: intOf(json, 'rank'),
    userId: textOf(json, 'user_id'),
    displayName: textOf(json, 'display_name'),
    avatarUrl: optionalText(json, 'avatar_url'),
    points: intOf(json, 'points'),
    longestStreak: intOf(json, 'longest_streak'),
    /** For reviews that an owner confirmed. */
    stars: intOf(json, 'stars'),
    /** Thanks for feedback. */
    hearts: intOf(json, 'hearts'),
    goldBars: intOf(json, 'gold_bars'),
    chips: intOf(json, 'chips'),
    donateShow: donateShowOf(json.donate_show),
    isMe: flagOf(json, 'is_me'),
  }
}

/** The top of a ranking, and where the member stands in it. */
export type LeaderboardPage = ReturnType<typeof parseLeaderboardPage>

export const parseLeaderboardPage = (json: JsonObject) => ({
  period: textOf(json, 'period', 'all'),
  /** "2025-06-30"; none for a ranking of all time. */
  periodStart: readDayKey(json.period_start),
  refreshedAt: optionalTime(json, 'refreshed_at'),
  /** Members in this ranking. */
  total: intOf(json, 'total'),
  entries: objectsOf(json, 'entries', parseEntry) ?? [],
  myRank: optionalInt(json, 'my_rank'),
  myPoints: optionalInt(json, 'my_points'),
  myStars: intOf(json, 'my_stars'),
  myHearts: intOf(json, 'my_hearts'),
})

/** None when nobody is signed in. */
export const leaderboardProvider = sourceFamily((period: LeaderboardPeriod) => ({
  name: 'leaderboard',
  sections: ['everything'],
  fetch: async ({ user }) =>
    (user ? parseLeaderboardPage(asObject(await callProcedure('leaderboard', { p_period: period }), 'leaderboard')) : undefined),
}))

/** Reads the rankings and last week's best again. */
export async function refreshLeaderboards(scope: Scope): Promise<void> {
  const rankings = leaderboardPeriods.map((period) => scope.refresh(leaderboardProvider(period)))
  await Promise.all([...rankings, scope.refresh(glowNamesProvider)])
}

/** For administrators: the backend works the rankings out anew. */
export const refreshLeaderboardsNow = (): Promise<unknown> => callProcedure('admin_refresh_leaderboards')
