import { BackendError } from './backendErrors.ts'
import type { JsonObject } from './json.ts'
import { asObject, intOf, isObject, optionalInt, optionalText } from './json.ts'

/** What a member's reports for other people's apps earned: slots for apps, missions and bonuses. */
export type PerkSlotQuota = ReturnType<typeof parsePerkSlotQuota>

export function parsePerkSlotQuota(value: unknown) {
  const json = asObject(value)
  return {
    reports: intOf(json, 'reports'),
    /** Reports that earn one slot. */
    perSlot: intOf(json, 'per_slot'),
    /** Slots earned; unknown when the record comes from a refusal. */
    slots: optionalInt(json, 'slots'),
    used: intOf(json, 'used'),
    /** The report count at which the next slot opens. */
    needForNext: intOf(json, 'need_for_next'),
    apps: intOf(json, 'apps'),
    freeApps: intOf(json, 'free_apps', 1),
  }
}

/** From the details of a refusal: "reports|per slot|slots used|reports for the next slot". */
export function parsePerkSlotQuotaCompact(details: unknown): PerkSlotQuota | undefined {
  const numbers = fourNumbers(details)
  if (!numbers) return undefined
  const [reports, perSlot, used, needForNext] = numbers
  return { reports, perSlot, slots: undefined, used, needForNext, apps: 0, freeApps: 1 }
}

export const reportsToNextSlot = (quota: PerkSlotQuota): number => Math.max(0, quota.needForNext - quota.reports)

export type GemBalance = ReturnType<typeof parseGemBalance>

export function parseGemBalance(value: unknown) {
  const json = asObject(value)
  return {
    reports: intOf(json, 'reports'),
    /** Reports that earn one gem. */
    perGem: intOf(json, 'per_gem'),
    spent: intOf(json, 'spent'),
    /** Reports still missing for the next gem. */
    missing: intOf(json, 'missing'),
  }
}

/** From the details of a refusal: "reports|per gem|gems spent|reports still missing". */
export function parseGemBalanceCompact(details: unknown): GemBalance | undefined {
  const numbers = fourNumbers(details)
  if (!numbers) return undefined
  const [reports, perGem, spent, missing] = numbers
  return { reports, perGem, spent, missing }
}

/** Those already spent included. */
export const earnedGems = ({ reports, perGem }: GemBalance): number => (perGem < 1 ? 0 : Math.floor(reports / perGem))

export const availableGems = (gems: GemBalance): number => Math.max(0, earnedGems(gems) - gems.spent)

/** Switched off by an administrator: then nothing costs gems, and no form speaks of them. Unknown balances don't tell. */
export const areGemsOff = (gems: GemBalance | undefined): boolean => gems !== undefined && gems.perGem < 1

/** For what costs one; a balance that isn't known yet stops nobody. */
export const hasGem = (gems: GemBalance | undefined): boolean => !gems || areGemsOff(gems) || availableGems(gems) >= 1

/** How many apps a member still has to test today before an action is allowed. */
export type QuotaRequirement = NonNullable<ReturnType<typeof parseQuotaRequirement>>

export function parseQuotaRequirement(error: unknown) {
  if (!(error instanceof BackendError) || error.hint !== 'quota_required') return undefined
  return readDetails(error.details, (json) => ({
    required: requiredInt(json, 'required'),
    done: requiredInt(json, 'done'),
    /** The wire text of a `QuotaAction`, or 'open_app'. */
    action: optionalText(json, 'action'),
  }))
}

/** The points that all accounts on a phone must hold together to have several apps open. */
export type MultiAppMinimum = NonNullable<ReturnType<typeof parseMultiAppMinimum>>

export const parseMultiAppMinimum = (details: unknown) =>
  readDetails(details, (json) => ({
    accounts: intOf(json, 'accounts', 1),
    count: requiredInt(json, 'count'),
    minPoints: requiredInt(json, 'min_points'),
    balance: requiredInt(json, 'balance'),
  }))

function requiredInt(json: JsonObject, key: string): number {
  const value = optionalInt(json, key)
  if (value === undefined) throw new Error(`${key}: missing`)
  return value
}

/** Details are a text that holds a JSON object. Unreadable ones give nothing: the server's message is shown then. */
function readDetails<T>(details: unknown, read: (json: JsonObject) => T): T | undefined {
  if (typeof details !== 'string') return undefined
  try {
    const json: unknown = JSON.parse(details)
    return isObject(json) ? read(json) : undefined
  } catch {
    return undefined
  }
}

function fourNumbers(details: unknown): [number, number, number, number] | undefined {
  if (typeof details !== 'string') return undefined
  const parts = details.split('|')
  if (!parts.every((part) => /^\s*[+-]?[0-9]+\s*$/.test(part))) return undefined
  const [a, b, c, d, ...rest] = parts.map(Number)
  if (a === undefined || b === undefined || c === undefined || d === undefined || rest.length > 0) return undefined
  return [a, b, c, d]
}
