import {
  flagOf, type JsonObject, listOf, asObject, optionalText, optionalTime, readJsonIntOrNull, requiredText, textOf,
} from '../core/json.ts'

/** Apps that were paused for so long that they will be removed; testers may uninstall them. */
export type CleanupAppList = ReturnType<typeof parseCleanupAppList>

export type CleanupAppRow = ReturnType<typeof parseCleanupAppRow>

export const parseCleanupAppList = (json: JsonObject) => ({
  items: listOf(json, 'items', (item) => parseCleanupAppRow(asObject(item, 'item'))),
  deleteDays: readJsonIntOrNull(json.delete_days) ?? 14,
  pauseHours: readJsonIntOrNull(json.pause_hours) ?? 48,
  isAdmin: flagOf(json, 'is_admin'),
})

const parseCleanupAppRow = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  name: textOf(json, 'name'),
  packageName: textOf(json, 'package_name'),
  iconUrl: optionalText(json, 'icon_url'),
  ownerName: textOf(json, 'owner_name'),
  productionAt: optionalTime(json, 'production_at'),
  daysPaused: readJsonIntOrNull(json.days_paused) ?? 0,
  installedByMe: flagOf(json, 'installed_by_me'),
  isOwner: flagOf(json, 'is_owner'),
  canReopen: flagOf(json, 'can_reopen'),
  ownerLastSeenAt: optionalTime(json, 'owner_last_seen_at'),
  lastReportAt: optionalTime(json, 'last_report_at'),
  pauseCount: readJsonIntOrNull(json.pause_count),
  /** Special missions of the app that have not ended. */
  activeMissions: readJsonIntOrNull(json.active_missions),
  installCount: readJsonIntOrNull(json.install_count),
})

/** How many have been paused long enough to go. */
export const countDeletableCleanupApps = ({ items, deleteDays }: CleanupAppList): number =>
  items.filter(({ daysPaused }) => daysPaused >= deleteDays).length
