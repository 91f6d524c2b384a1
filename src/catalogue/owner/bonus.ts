import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { asObject, intOf } from '../../core/json.ts'
import type { AppFeeSettings } from '../../records/appSources.ts'

/** Gives the points that the system charged for it. */
export async function setAppBonus(appId: string, points: number, testers: number): Promise<number> {
  const answer = await callTwiceAtMost('set_app_bonus', { p_app: appId, p_points: points, p_users: testers })
  return intOf(asObject(answer, 'set_app_bonus'), 'fee')
}

export const stopAppBonus = (appId: string): Promise<unknown> => callTwiceAtMost('stop_app_bonus', { p_app: appId })

const isInRange = (count: number) => count >= 1 && count <= 100
export const isBonusValid = (points: number, testers: number): boolean => isInRange(points) && isInRange(testers)

type BonusFees = Pick<AppFeeSettings, 'bonusFeeFixed' | 'bonusFeePercent'>

/** Multiplied first and divided last, or a rounding error could add a point. */
export const bonusDailyFee = (points: number, testers: number, { bonusFeeFixed, bonusFeePercent }: BonusFees): number =>
  bonusFeeFixed + Math.ceil((points * testers * bonusFeePercent) / 100)

/** What the owner must have for the bonus to start, and at the start of every day. */
export const minimumBonusBalance = (points: number, testers: number, fees: BonusFees): number =>
  Math.max(bonusDailyFee(points, testers, fees), 20 * points * testers)
