import { flagOf, type JsonObject, optionalText, readJsonInt, textOf } from '../core/json.ts'

/** How many apps of others the user has to test today, and has tested. */
export interface DailyQuotaStatus {
  /** The quota day, "yyyy-MM-dd". */
  day: string
  quota: number
  done: number
  /** Other actions wait until the quota is met. */
  gate: boolean
  mode: string
  groupId: string | undefined
}

export const parseDailyQuotaStatus = (json: JsonObject): DailyQuotaStatus => ({
  day: textOf(json, 'day'),
  quota: readJsonInt(json.quota, 12),
  done: readJsonInt(json.done),
  gate: flagOf(json, 'gate'),
  mode: textOf(json, 'mode', 'pool'),
  groupId: optionalText(json, 'group_id'),
})
