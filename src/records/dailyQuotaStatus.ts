import { flagOf, type JsonObject, optionalText, readJsonInt, textOf } from '../core/json.ts'

/** How many apps of others the user has to test today, and has tested. */
export type DailyQuotaStatus = ReturnType<typeof parseDailyQuotaStatus>

export const parseDailyQuotaStatus = (json: JsonObject) => ({
  /** The quota day, "yyyy-MM-dd". */
  day: textOf(json, 'day'),
  quota: readJsonInt(json.quota, 12),
  done: readJsonInt(json.done),
  /** Other actions wait until the quota is met. */
  gate: flagOf(json, 'gate'),
  mode: textOf(json, 'mode', 'pool'),
  groupId: optionalText(json, 'group_id'),
})
