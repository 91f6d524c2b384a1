import { atom } from 'jotai'
import type { Scope } from '../backend/scope.ts'
import { appSettingsRowProvider } from '../backend/serverSettings.ts'
import { mapAsync } from '../backend/source.ts'
import { type JsonObject, readJsonInt } from '../core/json.ts'

/** What the server charges and allows for missions. */
export type MissionSettings = ReturnType<typeof parseMissionSettings>

export const parseMissionSettings = (row: JsonObject = {}) => ({
  /** Of the locked reward. */
  feePercent: readJsonInt(row.mission_fee_percent, 10),
  /** The fixed part of what opening at once costs. */
  instantFee: readJsonInt(row.mission_instant_fee, 120),
  /** The owner has to hold so many times the charge. */
  minPointsMultiple: readJsonInt(row.mission_min_points_x, 12),
  minReward: readJsonInt(row.mission_min_reward, 1),
  /** A new mission opens at a random moment within so many hours. */
  publishHours: readJsonInt(row.mission_publish_hours, 24),
  /** After so many hours a submission that the owner left alone is accepted. */
  reviewHours: readJsonInt(row.mission_review_hours, 24),
  /** Who joins needs a valid test report from the last days. */
  eligibleDays: readJsonInt(row.mission_eligible_days, 7),
  /** The first day's fee, and what each further day costs more. */
  dayFee: readJsonInt(row.mission_day_fee, 20),
  dayFeeStep: readJsonInt(row.mission_day_fee_step, 10),
  /** What the losing side of a dispute pays. */
  disputePenalty: readJsonInt(row.council_dispute_penalty, 10),
})

export const missionSettingsProvider = atom((get) => mapAsync(get(appSettingsRowProvider), parseMissionSettings))

/** For the questions before a rejection and a dispute, which don't wait for a failed read. */
export async function missionDisputePenalty(scope: Scope): Promise<number> {
  const row = await scope.fetch(appSettingsRowProvider).catch(() => undefined)
  return parseMissionSettings(row).disputePenalty
}
