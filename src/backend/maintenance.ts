import { logFailure } from '../core/backendErrors.ts'
import { isObject, type JsonObject, readTrimmedText } from '../core/json.ts'
import { observable } from '../core/observable.ts'
import { currentAnonKey } from './anonKey.ts'
import { backendHost, backendUrl, platformDomainSuffix } from './config.ts'

export type MaintenanceNotice = ReturnType<typeof parseMaintenanceNotice>

const maintenanceHeader = 'x-quorvel-maintenance'

/** Set while the backend says that it is in maintenance; the gate then shows the maintenance screen. */
export const maintenanceNotice = observable<MaintenanceNotice | undefined>(undefined)
/** Counts the maintenance periods that ended. The root view builds a fresh state scope for each. */
export const maintenancePeriods = observable(0)

export function parseMaintenanceNotice(body: ArrayBuffer) {
  const notice = readJsonObject(body) ?? {}
  return { message: readTrimmedText(notice.message), messageEn: readTrimmedText(notice.message_en) }
}

function readJsonObject(body: ArrayBuffer): JsonObject | undefined {
  try {
    const value: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(body))
    return isObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

const isMaintenanceAnswer = (response: Response) => response.status === 503 && response.headers.has(maintenanceHeader)

/** Publishes the notice of a maintenance answer; the answer itself stays readable for the caller. */
export async function noticeMaintenance(response: Response): Promise<boolean> {
  if (!isMaintenanceAnswer(response)) return false
  maintenanceNotice.set(parseMaintenanceNotice(await response.clone().arrayBuffer()))
  return true
}

/** True while the backend is blocked: in maintenance or out of reach. */
export async function checkBackendHealth(): Promise<boolean> {
  try {
    const response = await fetch(`${backendUrl}/auth/v1/health`, {
      headers: { apikey: currentAnonKey() },
      signal: AbortSignal.timeout(15_000),
    })
    return await noticeMaintenance(response)
  } catch {
    return true
  }
}

/** Whether requests go through the maker's own gateway. */
export const isCustomBackendHost = (): boolean => !backendHost.endsWith(platformDomainSuffix)

/** Which server stands behind the gateway; none when it doesn't say. */
export async function probeBackendGate({ timeout = 4_000 } = {}) {
  try {
    const response = await fetch(`${backendUrl}/__gate.json`, { signal: AbortSignal.timeout(timeout) })
    if (response.status !== 200) return undefined
    const info: unknown = await response.json()
    if (!isObject(info) || typeof info.server !== 'string' || typeof info.mode !== 'string') return undefined
    return { server: info.server, mode: info.mode }
  } catch (error) {
    logFailure('probeBackendGate', error)
    return undefined
  }
}
