import {
  appSettingsRowProvider, fetchSettingsRow, fetchStatusSettings, statusSettingsKey,
} from '../../backend/serverSettings.ts'
import { source } from '../../backend/source.ts'
import { onboardingStepPoints } from '../../backend/userProfile.ts'
import { isNetworkError } from '../../core/backendErrors.ts'
import { type JsonObject, readJsonNumAsInt } from '../../core/json.ts'
import { wireTextOf } from '../../core/kinds.ts'

/** Figures that an administrator can change. Each is named like its column of the server's settings. */
const settingDefaults = {
  dailyQuota: 12,
  activeWindowDays: 14,
  reviewHours: 24,
  reviewBonusPoints: 5,
  giftCooldownDays: 3,
  reportMinIntervalSec: 5,
  reportImageMaxAgeHours: 24,
  blockThreshold: 5,
  reopenCooldownHours: 24,
  inactivePauseHours: 48,
  groupSize: 15,
  groupDays: 15,
  groupEarlyMin: 13,
  groupInstallHours: 24,
  groupVoteHours: 48,
  councilHours: 24,
  councilVotesToClose: 7,
  councilMinDupVotes: 2,
  councilTopVoteN: 10,
  councilTopVoteWeight: 2,
  councilWinBonus: 5,
  councilWrongPenalty: 5,
  councilTiePenalty: 2,
  councilMissionWinBonus: 12,
  councilMissionWrongPenalty: 12,
  councilDisputePenalty: 10,
  councilStrikes: 5,
  councilStrikeDays: 30,
  strikeLockHours: 4,
  completionProofPoints: 10,
  reviewRewardPoints: 10,
  releaseCooldownMinutes: 4320,
  releaseConfirmPoints: 5,
  releaseConfirmDays: 7,
  appBonusFeeFixed: 10,
  appBonusFeePercent: 10,
  productionDayFee: 3,
  missionMinReward: 20,
  missionFeePercent: 10,
  missionDayFee: 20,
  missionDayFeeStep: 10,
  missionMinPointsX: 12,
  missionPublishHours: 24,
  missionInstantFee: 120,
  missionEligibleDays: 7,
  missionReviewHours: 24,
  perkReportsPerSlot: 48,
  vndDayFeeFreeDays: 3,
  vndDayFeeStep: 1000,
  vndAccountStableDays: 7,
  vndOwnerPayDays: 3,
  vndConfirmDays: 3,
}

/** Figures that are part of the rules themselves. */
const fixedFigures = {
  storeTesters: 12,
  storeDays: 14,
  onboarding: onboardingStepPoints,
  groupVerifyMinutes: 30,
  streakPoints: { days1To2: 7, days3To8: 8, days9To13: 9, days14To15: 10, fromDay16: 8 },
  penaltyPercents: [1, 3, 5],
  penaltyMaxPercent: 20,
  dayCloses: '03:05',
  reminders: ['09:00', '20:00'],
  pauseReminderHours: 12,
  sameAppImageDays: 7,
  otherAppImageDays: 3,
  weeklyScreens: 8,
  vouchPercent: 5,
  vouchMinPoints: 100,
  vouchMinGift: 10,
  vouchJudges: 3,
  vouchJudgePercent: 20,
  appealHours: 72,
  appealVotes: 9,
  productionDays: 7,
  productionVotes: 7,
  fullTesters: 14,
  fullTestersPercent: 50,
  maxGoldGift: 2,
  brokenGroupBars: 2,
  selfRunSize: [2, 20],
  selfRunGems: 3,
  selfRunPoints: 120,
  selfRunSeatStep: 10,
  selfRunCancelDays: 7,
  renamePercent: 20,
  nameLength: [3, 24],
  glowRanks: 10,
  maxGift: 10,
  bonusBalanceFactor: 20,
  missionPeople: [2, 201],
  missionStreakDays: [2, 14],
  missionTopRewards: 5,
  missionNewcomerReports: 12,
  vndPeople: [1, 50],
  vndAbMinPeople: 5,
  vndRewardStep: 1000,
  vndMaxStakeGems: 10,
} as const

const columns = Object.keys(settingDefaults).map(wireTextOf)

/** What an administrator has set, as far as the server tells. */
export const ruleSettingsProvider = source<JsonObject | undefined>({
  name: 'rule_settings',
  lifetime: 'scope',
  key: statusSettingsKey(columns),
  async fetch({ scope }) {
    const settings = await fetchStatusSettings(scope, columns)
    if (settings) return settings
    try {
      return await fetchSettingsRow(columns.join(','))
    } catch (error) {
      if (isNetworkError(error)) throw error
      // A server that doesn't share all of them refuses them all.
      return scope.fetch(appSettingsRowProvider)
    }
  },
})

export const releaseCooldownDays = ({ releaseCooldownMinutes }: RuleFigures): number =>
  Math.ceil(releaseCooldownMinutes / (24 * 60))

/** The fee of a mission's first days, as in "20, 30, 40…". */
export const missionDayFees = ({ missionDayFee, missionDayFeeStep }: RuleFigures): string =>
  `${[0, 1, 2].map((day) => missionDayFee + day * missionDayFeeStep).join(', ')}…`

/** Rules that don't hold while an administrator has switched gems and slots off. */
export const whileGemsCount = ({ perkReportsPerSlot }: RuleFigures, rule: string): string[] => (perkReportsPerSlot > 0 ? [rule] : [])

export type RuleFigures = typeof settingDefaults & typeof fixedFigures

/** What the rules and answers state: the server's settings where the row has them, else what a new server starts with. */
export function ruleFigures(settings: JsonObject | undefined): RuleFigures {
  const current = Object.entries(settingDefaults).map(([name, fallback]) =>
    [name, readJsonNumAsInt(settings?.[wireTextOf(name)], fallback)])
  return { ...(Object.fromEntries(current) as typeof settingDefaults), ...fixedFigures }
}
