import { callProcedure } from '../backend/client.ts'
import { isCustomBackendHost, probeBackendGate } from '../backend/maintenance.ts'
import type { Scope } from '../backend/scope.ts'
import { source } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { asList, asObject, type JsonObject } from '../core/json.ts'
import { refreshAdminBugReports } from '../notifications/feedback/bugReportCalls.ts'
import { glowPendingCountProvider } from './glowWeek.ts'

const readObject = (procedure: string) => async (): Promise<JsonObject> => asObject(await callProcedure(procedure), procedure)

/** The answer of a list procedure; a missing one reads as empty. */
export const readObjects = async <Row>(
  read: (json: JsonObject) => Row, procedure: string, parameters?: Record<string, unknown>,
): Promise<readonly Row[]> =>
  asList(await callProcedure(procedure, parameters) ?? [], procedure).map((item) => read(asObject(item, procedure)))

/** Figures by name, read one by one: a wrong one fails alone. */
export const adminStatsProvider = source({ name: 'admin_stats', fetch: readObject('admin_stats') })

export const adminSettingsProvider = source({ name: 'admin_settings', fetch: readObject('admin_settings') })

const asItIs = (json: JsonObject) => json

export const adminDailyRunsProvider = source({ name: 'admin_daily_runs', fetch: () => readObjects(asItIs, 'admin_daily_runs') })

/** The newest hundred; nobody asks for older ones. */
export const adminAuditLogProvider = source({
  name: 'admin_audit_log', fetch: () => readObjects(asItIs, 'admin_audit_log', { p_limit: 100, p_offset: 0 }),
})

/** Where the data lives and how this phone gets there. */
export const adminServerLabelProvider = source({
  name: 'server_info',
  async fetch() {
    const [info, gate] = await Promise.all([
      callProcedure('server_info').catch(() => undefined), isCustomBackendHost() ? probeBackendGate() : undefined,
    ])
    const way = !isCustomBackendHost() ? 'gọi thẳng Cloud'
      : gate ? `qua cổng ${gate.server} (chế độ ${gate.mode})` : 'qua cổng VPS (cổng không trả lời)'
    return `Dữ liệu ở ${typeof info === 'string' ? info : '?'} · ${way} · mạng fetch`
  },
})

/** The list of apps to remove comes with today's apps, and isn't read for this. */
export async function refreshAdminDashboard(scope: Scope): Promise<void> {
  const figures = scope.refresh(adminStatsProvider)
  void scope.refresh(adminDailyRunsProvider)
  void scope.refresh(userProfileProvider)
  void refreshAdminBugReports(scope)
  void scope.refresh(glowPendingCountProvider)
  void scope.refresh(adminServerLabelProvider)
  await figures
}
