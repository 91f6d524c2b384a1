import type { Scope } from '../backend/scope.ts'
import { refreshAllSections } from '../backend/refresh.ts'
import { source } from '../backend/source.ts'
import { intOf, type JsonObject, optionalText, optionalTime, requiredText, textOf } from '../core/json.ts'
import { adminStatsProvider, readObjects } from './adminSources.ts'
import { looseItems } from './adminTexts.ts'

/** An app that members couldn't download, or that is hidden for it. */
export type BlockedAppEntry = ReturnType<typeof parseBlockedAppEntry>

const parseBlockedAppEntry = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  name: textOf(json, 'name'),
  packageName: textOf(json, 'package_name'),
  ownerName: textOf(json, 'owner_name'),
  ownerEmail: optionalText(json, 'owner_email'),
  status: textOf(json, 'status'),
  hiddenAt: optionalTime(json, 'hidden_at'),
  reopenedAt: optionalTime(json, 'reopened_at'),
  reports: looseItems(json, 'reports'),
  /** So many reports hide the app; those from the owner's own phone don't count. */
  threshold: intOf(json, 'threshold', 5),
  blockCount: intOf(json, 'block_count'),
  playUrl: textOf(json, 'play_url'),
  optinUrl: textOf(json, 'optin_url'),
})

export const blockedAppsProvider = source({
  name: 'admin_block_reports', fetch: () => readObjects(parseBlockedAppEntry, 'admin_block_reports'),
})

/** Done when the list is there anew. */
export function refreshBlockedApps(scope: Scope): Promise<void> {
  void scope.refresh(adminStatsProvider)
  void refreshAllSections(scope)
  return scope.refresh(blockedAppsProvider)
}
