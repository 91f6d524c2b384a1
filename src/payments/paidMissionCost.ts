import type { PaidMissionForm } from './paidMissionForm.ts'
import type { VndMissionSettings } from './vndSources.ts'

type Figures = Pick<PaidMissionForm, 'kind' | 'participants' | 'days' | 'streakDays'> & { reward: number }

export const isPaidReward = ({ minReward, maxReward }: VndMissionSettings, reward: number): boolean =>
  reward % 1000 === 0 && reward >= minReward && reward <= maxReward

/** What a vote's losing side gets, or everybody on a tie. */
export const isPaidConsolation = (amount: number, reward: number): boolean =>
  amount % 1000 === 0 && amount >= 0 && amount <= reward

/** The most that one tester can earn. */
export const paidRewardPerTester = ({ kind, reward, streakDays }: Figures): number =>
  (kind === 'streak' ? reward * streakDays : reward)

export const paidMissionFeeDays = ({ kind, days, streakDays }: Figures): number =>
  (kind === 'streak' ? days + streakDays : days)

/** The days of an owner's unfinished missions are one count: the first are free, each further one costs a step more. */
export function dayFeeSeries({ dayFeeFreeDays, dayFeeStep }: VndMissionSettings, days: number, offset: number): number {
  const upTo = (day: number) => (day > 0 ? (day * (day + 1)) / 2 : 0)
  return days < 1 ? 0 : dayFeeStep * (upTo(days + offset - dayFeeFreeDays) - upTo(offset - dayFeeFreeDays))
}

/** What an owner deposits: the server books the same. A reward that isn't allowed counts nothing. */
export function paidMissionCost(figures: Figures, settings: VndMissionSettings, dayOffset: number) {
  const isValid = isPaidReward(settings, figures.reward)
  const perTester = isValid ? paidRewardPerTester(figures) : 0
  const escrow = figures.participants * perTester
  const adminFee = isValid ? settings.feeFixed + Math.ceil((escrow * settings.feePercent) / 100) : 0
  const feeDays = paidMissionFeeDays(figures)
  const dayFee = dayFeeSeries(settings, feeDays, dayOffset)
  return { perTester, escrow, adminFee, feeDays, dayFee, total: escrow + adminFee + dayFee }
}
