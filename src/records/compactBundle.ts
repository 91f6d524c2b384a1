import { TodayLiteMiss } from '../core/appErrors.ts'
import { asList, asObject, isObject, type JsonObject } from '../core/json.ts'

const appLists = ['today_apps', 'production_apps'] as const

/** What an item leaves out when the device already holds the app in the same version. */
const staticKeys = [
  'name', 'package_name', 'icon_url', 'play_url', 'optin_url', 'description', 'mode', 'group_id', 'owner_id', 'owner_name',
  'owner_avatar', 'created_at', 'production_at',
]

type FullEntries = ReadonlyMap<unknown, JsonObject>

const itemsOf = (bundle: JsonObject, key: string) => asList(bundle[key] ?? [], key)

/** The full entries of a bundle, each with its version tag "h", by the app's identifier. */
export function indexFullTodayEntries(bundle: JsonObject | undefined): FullEntries {
  const entries = new Map<unknown, JsonObject>()
  if (!bundle) return entries
  for (const item of appLists.flatMap((key) => itemsOf(bundle, key))) {
    if (isObject(item) && typeof item.id === 'string' && typeof item.h === 'string' && 'name' in item) entries.set(item.id, item)
  }
  return entries
}

export const cachedEntryHashes = (entries: FullEntries): unknown[] => Array.from(entries.values(), ({ h }) => h)

/** Completes the compact items of an answer; what an item itself says holds over the stored entry. */
export function expandCompactTodayBundle(answer: JsonObject, entries: FullEntries): JsonObject {
  const expand = (value: unknown): JsonObject => {
    const item = asObject(value, 'app')
    if ('name' in item) return item
    const stored = entries.get(item.id)
    if (!stored || stored.h !== item.h) throw new TodayLiteMiss(String(item.id))
    return { ...Object.fromEntries(staticKeys.map((key) => [key, stored[key] ?? null])), ...item }
  }
  return { ...answer, ...Object.fromEntries(appLists.map((key) => [key, itemsOf(answer, key).map(expand)])) }
}
