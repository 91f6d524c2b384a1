import { callProcedure } from '../backend/client.ts'
import { payingOnce } from '../backend/lostAnswer.ts'
import { asObject, type JsonObject, readJsonNumAsInt } from '../core/json.ts'
import { randomHex } from '../core/randomHex.ts'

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

/** A try, and how many points the member saw won back before it. */
interface Trade { id: string; restored: number }

/** Sent again, the same try is answered alike and takes no second gold bar. */
const trade = async ({ id }: Trade): Promise<QuotaRestoreStatus> =>
  parseQuotaRestoreStatus(asObject(await callProcedure('quota_restore_gold', { p_try: id }), 'quota_restore_gold'))

const tradeOnce = payingOnce(trade, async (tried, { restored }) => {
  const status = await trade(tried)
  // Whoever has seen that trade since wants another one.
  return status.restored > restored ? status : undefined
})

/** Trades one gold bar, for a member who sees this status. */
export const restoreQuotaWithGold = ({ restored }: QuotaRestoreStatus): Promise<QuotaRestoreStatus> =>
  tradeOnce({ id: randomHex(16), restored })
