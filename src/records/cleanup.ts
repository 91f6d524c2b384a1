import {
  flagOf, type JsonObject, listOf, asObject, optionalText, optionalTime, readJsonIntOrNull, requiredText, textOf,
} from '../core/json.ts'

/** Apps that were paused for so long that they will be removed; testers may uninstall them. */
export interface CleanupAppList {
  items: readonly CleanupAppRow[]
  deleteDays: number
  pauseHours: number
  isAdmin: boolean
}

export interface CleanupAppRow {
  id: string
  name: string
  packageName: string
  iconUrl: string | undefined
  ownerName: string
  productionAt: Date | undefined
  daysPaused: number
  installedByMe: boolean
  isOwner: boolean
  canReopen: boolean
  ownerLastSeenAt: Date | undefined
  lastReportAt: Date | undefined
  pauseCount: number | undefined
  /** Special missions of the app that have not ended. */
  activeMissions: number | undefined
  installCount: number | undefined
}

export const parseCleanupAppList = (json: JsonObject): CleanupAppList => ({
  items: listOf(json, 'items', (item) => parseCleanupAppRow(asObject(item, 'item'))),
  deleteDays: readJsonIntOrNull(json.delete_days) ?? 14,
  pauseHours: readJsonIntOrNull(json.pause_hours) ?? 48,
  isAdmin: flagOf(json, 'is_admin'),
})

const parseCleanupAppRow = (json: JsonObject): CleanupAppRow => ({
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
  activeMissions: readJsonIntOrNull(json.active_missions),
  installCount: readJsonIntOrNull(json.install_count),
})
