import { callProcedure } from '../backend/client.ts'
import { orFindDone } from '../backend/lostAnswer.ts'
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

/** After a trade the backend has given back more than before. */
async function findTrade({ restored }: QuotaRestoreStatus): Promise<JsonObject | undefined> {
  const status = asObject(asObject(await callProcedure('my_hub', { p_days: 1 })).quota_restore)
  const gained = readJsonNumAsInt(status.restored) - restored
  return gained > 0 ? { ...status, gained } : undefined
}

/** Trades one gold bar. */
export async function restoreQuotaWithGold(before: QuotaRestoreStatus): Promise<QuotaRestoreStatus> {
  const answer = await orFindDone(callProcedure('quota_restore_gold'), () => findTrade(before))
  return parseQuotaRestoreStatus(asObject(answer, 'quota_restore_gold'))
}
