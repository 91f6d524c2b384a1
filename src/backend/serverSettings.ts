import { atom, type Getter } from 'jotai'
import { flagOf, isObject, type JsonObject, optionalInt, optionalText } from '../core/json.ts'
import { backendClient, request } from './client.ts'
import { signedInUserProvider } from './session.ts'
import { mapAsync, source } from './source.ts'
import { userProfileProvider } from './userProfile.ts'

/**
 * The server settings that came with the user status. Undefined: not known there, ask the table.
 * The empty map is an answer: a status from the disk when only a fresh one counts.
 */
export function readStatusSettings(
  get: Getter, requiredKeys: readonly string[], { freshOnly = false } = {},
): JsonObject | undefined {
  const profile = get(signedInUserProvider) ? get(userProfileProvider).data : undefined
  if (!profile) return undefined
  if (freshOnly && profile.answerOrigin) return {}
  if (profile.settings === undefined) return undefined
  const settings: unknown = JSON.parse(profile.settings)
  return isObject(settings) && requiredKeys.every((key) => key in settings) ? settings : undefined
}

/** Columns of the one row of `app_settings`; everybody may read it. */
export async function fetchSettingsRow(columns: string): Promise<JsonObject | undefined> {
  const { data } = await request(() =>
    backendClient().from('app_settings').select(columns).eq('id', 1).maybeSingle().throwOnError())
  return isObject(data) ? data : undefined
}

const settingsColumns = [
  'group_size', 'daily_quota', 'streak_for_group', 'day_tz', 'oauth_fallback', 'review_bonus_points',
  'report_feedback_points', 'app_bonus_fee_percent', 'app_bonus_fee_fixed', 'production_day_fee', 'mission_fee_percent',
  'mission_instant_fee', 'mission_min_points_x', 'mission_min_reward', 'mission_reward_max', 'mission_max_running',
  'mission_publish_hours', 'mission_review_hours', 'mission_eligible_days', 'mission_day_fee', 'mission_day_fee_step',
  'council_dispute_penalty', 'vnd_mission_enabled', 'donate_enabled', 'donate_vnd_per_chip',
]

const statusRow = atom((get) => {
  const settings = readStatusSettings(get, settingsColumns)
  return settings && JSON.stringify(Object.fromEntries(settingsColumns.map((column) => [column, settings[column]])))
})

/** None when the server has no row. */
export const appSettingsRowProvider = source<JsonObject | undefined>({
  name: 'app_settings',
  lifetime: 'scope',
  key: (get) => get(statusRow),
  fetch: ({ scope }) => {
    const row = scope.get(statusRow)
    return row === undefined ? fetchSettingsRow(settingsColumns.join(',')) : (JSON.parse(row) as JsonObject)
  },
})

export interface RemoteAppSettings {
  /** Offers the Google sign-in through the browser from the start. */
  oauthFallback: boolean
  reviewBonusPoints: number
  reportFeedbackPoints: number
}

export function readRemoteAppSettings(row: JsonObject | undefined): RemoteAppSettings {
  if (!row) return { oauthFallback: false, reviewBonusPoints: 2, reportFeedbackPoints: 3 }
  for (const column of ['group_size', 'daily_quota', 'streak_for_group']) optionalInt(row, column)
  optionalText(row, 'day_tz')
  return {
    oauthFallback: flagOf(row, 'oauth_fallback'),
    reviewBonusPoints: optionalInt(row, 'review_bonus_points') ?? 2,
    reportFeedbackPoints: optionalInt(row, 'report_feedback_points') ?? 3,
  }
}

export const remoteAppSettingsProvider = atom((get) => mapAsync(get(appSettingsRowProvider), readRemoteAppSettings))

/** The lowest build number that may still be used; 0 when every one may. */
export const minBuildProvider = source<number>({
  name: 'min_build',
  lifetime: 'scope',
  key: (get) => readMinBuild(readStatusSettings(get, ['min_build'], { freshOnly: true })),
  fetch: async ({ scope }) =>
    readMinBuild(readStatusSettings(scope.get, ['min_build'], { freshOnly: true })) ??
    readMinBuild((await fetchSettingsRow('min_build')) ?? {}) ?? 0,
})

const readMinBuild = (settings: JsonObject | undefined) => settings && (optionalInt(settings, 'min_build') ?? 0)
