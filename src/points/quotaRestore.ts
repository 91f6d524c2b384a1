import { callProcedure } from '../backend/client.ts'
import { payingOnce } from '../backend/lostAnswer.ts'
import { asObject, type JsonObject, readJsonNumAsInt } from '../core/json.ts'

/** Points lost to missed quotas, and how gold bars win a part of them back. */
export type QuotaRestoreStatus = ReturnType<typeof parseQuotaRestoreStatus>

export const parseQuotaRestoreStatus = (json: JsonObject) => ({
  lost: readJsonNumAsInt(json.lost),
  restored: readJsonNumAsInt(json.restored),
  remaining: readJsonNumAsInt(json.remaining),
  /** What the next gold bar wins back. */
  next: readJsonNumAsInt(json.next),
  /** The share of the remaining points that one gold bar wins back. */
  percent: readJsonNumAsInt(json.percent, 50),
  goldBars: readJsonNumAsInt(json.gold_bars),
  /** What the trade just made won back. */
  gained: readJsonNumAsInt(json.gained),
})

/** After a trade the backend has given back more than the member sees. */
async function findTrade(_tried: QuotaRestoreStatus, { restored }: QuotaRestoreStatus): Promise<QuotaRestoreStatus | undefined> {
  const status = parseQuotaRestoreStatus(asObject(asObject(await callProcedure('my_hub', { p_days: 1 })).quota_restore))
  const gained = status.restored - restored
  return gained > 0 ? { ...status, gained } : undefined
}

/** Trades one gold bar, for a member who sees this status. */
export const restoreQuotaWithGold = payingOnce(
  async (_shown: QuotaRestoreStatus) => parseQuotaRestoreStatus(asObject(await callProcedure('quota_restore_gold'), 'quota_restore_gold')),
  findTrade,
)
