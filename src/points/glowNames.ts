import { callProcedure } from '../backend/client.ts'
import type { Scope } from '../backend/scope.ts'
import { source, useSource } from '../backend/source.ts'
import { asList, asObject, isObject } from '../core/json.ts'
import { openPreferences, type Preferences } from '../platform/preferences.ts'

/** Last week's ranks by user id. */
type GlowRanks = ReadonlyMap<string, number>

const cacheKey = 'glow_names_cache_v1'
const hour = 3_600_000
const week = 7 * 24 * hour
/** From the epoch to the first Monday at 3 in the morning in Vietnam. */
const firstWeek = 92 * hour

const rankingWeekOf = (time: number): number => Math.trunc((time - firstWeek) / week)

const isRank = (entry: readonly [unknown, unknown]): entry is [string, number] =>
  typeof entry[0] === 'string' && Number.isInteger(entry[1])

/** The ranks kept on this phone, as long as they are those of the present week. */
function readCache(preferences: Preferences | undefined, now: number): { ranks: GlowRanks; isFresh: boolean } | undefined {
  const cache = preferences?.get(cacheKey)
  if (!isObject(cache) || !Number.isInteger(cache.at)) return undefined
  const at = Number(cache.at)
  if (rankingWeekOf(at) !== rankingWeekOf(now)) return undefined
  const ranks = new Map(Object.entries(isObject(cache.ranks) ? cache.ranks : {}).filter(isRank))
  return { ranks, isFresh: at <= now && now - at < 24 * hour }
}

/** Asks the backend about once a day. It never fails: at worst nobody glows. */
async function fetchGlowNames(): Promise<GlowRanks> {
  const now = Date.now()
  const preferences = await openPreferences().catch(() => undefined)
  const cache = readCache(preferences, now)
  if (cache?.isFresh) return cache.ranks
  try {
    const rows = asList(await callProcedure('glow_names'), 'glow_names').map((row) => asObject(row, 'glow_names'))
    const ranks = new Map(rows.map(({ user_id, rank }) => [user_id, rank] as const).filter(isRank))
    await preferences?.set(cacheKey, { at: now, ranks: Object.fromEntries(ranks) }).catch(() => undefined)
    return ranks
  } catch {
    return cache?.ranks ?? new Map()
  }
}

/** Last week's ranks of the members whose names glow, by user id. */
export const glowNamesProvider = source<GlowRanks>({
  name: 'glow_names',
  sections: ['everything'],
  lifetime: 'scope',
  fetch: fetchGlowNames,
})

/** After an administrator's decision: the backend is asked anew. */
export async function clearGlowNamesCache(scope: Scope): Promise<void> {
  await openPreferences().then((preferences) => preferences.remove(cacheKey)).catch(() => undefined)
  void scope.refresh(glowNamesProvider)
}

export const useSomeNameGlows = (): boolean => (useSource(glowNamesProvider).data?.size ?? 0) > 0
