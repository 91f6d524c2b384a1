import { callProcedure } from '../backend/client.ts'
import { asObject, type JsonObject, readJsonNumAsInt } from '../core/json.ts'

/** Points lost to missed quotas, and how gold bars win a part of them back. */
export interface QuotaRestoreStatus {
  lost: number
  restored: number
  remaining: number
  /** What the next gold bar wins back. */
  next: number
  /** The share of the remaining points that one gold bar wins back. */
  percent: number
  goldBars: number
  /** What the trade just made won back. */
  gained: number
}

export const parseQuotaRestoreStatus = (json: JsonObject): QuotaRestoreStatus => ({
  lost: readJsonNumAsInt(json.lost),
  restored: readJsonNumAsInt(json.restored),
  remaining: readJsonNumAsInt(json.remaining),
  next: readJsonNumAsInt(json.next),
  percent: readJsonNumAsInt(json.percent, 50),
  goldBars: readJsonNumAsInt(json.gold_bars),
  gained: readJsonNumAsInt(json.gained),
})

export const restoreQuotaWithGold = async (): Promise<QuotaRestoreStatus> =>
  parseQuotaRestoreStatus(asObject(await callProcedure('quota_restore_gold'), 'quota_restore_gold'))
