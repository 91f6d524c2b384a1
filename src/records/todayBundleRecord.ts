import type { CacheOrigin } from '../backend/diskCache.ts'
import { asObject, type JsonObject } from '../core/json.ts'
import { parseAppListingList } from './appListing.ts'
import { parseCleanupAppList } from './cleanup.ts'
import { parseDailyQuotaStatus } from './dailyQuotaStatus.ts'

/** What the home shows: today's apps, those in production, the day's quota and the apps to remove. */
export type TodayBundle = ReturnType<typeof parseTodayBundle>

export function parseTodayBundle(json: JsonObject, origin: CacheOrigin | undefined) {
  const optional = <T>(key: string, read: (value: JsonObject) => T) =>
    (json[key] ?? undefined) === undefined ? undefined : read(asObject(json[key], key))
  return {
    todayApps: parseAppListingList(json.today_apps ?? []),
    productionApps: parseAppListingList(json.production_apps ?? []),
    progress: optional('progress', parseDailyQuotaStatus),
    cleanup: optional('cleanup', parseCleanupAppList),
    /** None when it came fresh from the backend. */
    origin,
  }
}
