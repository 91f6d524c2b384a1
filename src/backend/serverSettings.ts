import { atom, type Getter } from 'jotai'
import { flagOf, isObject, type JsonObject, optionalInt, optionalText } from '../core/json.ts'
import { backendClient, request } from './client.ts'
import type { Scope } from './scope.ts'
import { signedInUserProvider } from './session.ts'
import { mapAsync, source } from './source.ts'
import { type UserProfile, userProfileProvider } from './userProfile.ts'

interface StatusSettingsOptions {
  /** A status from the disk tells nothing, which is an answer too: the empty map. */
  freshOnly?: boolean
}

/** The server settings that came with the user status; undefined when it doesn't hold all of them: ask the table. */
function statusSettingsOf(
  profile: UserProfile | undefined, requiredKeys: readonly string[], { freshOnly = false }: StatusSettingsOptions = {},
): JsonObject | undefined {
  if (!profile) return undefined
  if (freshOnly && profile.answerOrigin) return {}
  if (profile.settings === undefined) return undefined
  const settings: unknown = JSON.parse(profile.settings)
  return isObject(settings) && requiredKeys.every((key) => key in settings) ? settings : undefined
}

export const readStatusSettings = (
  get: Getter, requiredKeys: readonly string[], options?: StatusSettingsOptions,
): JsonObject | undefined => statusSettingsOf(get(userProfileProvider).data, requiredKeys, options)

/** The same, for a fetch: a status that is still on its way is waited for. */
export async function fetchStatusSettings(
  scope: Scope, requiredKeys: readonly string[], options?: StatusSettingsOptions,
): Promise<JsonObject | undefined> {
  const settings = readStatusSettings(scope.get, requiredKeys, options)
  if (settings || !scope.get(signedInUserProvider)) return settings
  return statusSettingsOf(await scope.fetch(userProfileProvider).catch(() => undefined), requiredKeys, options)
}

/** The `key` of a source that is fetched anew when one of these settings changes. */
export const statusSettingsKey = (keys: readonly string[], options?: StatusSettingsOptions) => (get: Getter): string | undefined => {
  const settings = readStatusSettings(get, keys, options)
  return settings && JSON.stringify(keys.map((key) => settings[key]))
}

/** Columns of the one row of `app_settings`; everybody may read it. */
export async function fetchSettingsRow(columns: string): Promise<JsonObject | undefined> {
  const { data } = await request(async () =>
    (await backendClient()).from('app_settings').select(columns).eq('id', 1).maybeSingle().throwOnError())
  return isObject(data) ? data : undefined
}

const settingsColumns = [
  'group_size', 'daily_quota', 'streak_for_group', 'day_tz', 'oauth_fallback', 'review_bonus_points',
  'report_feedback_points', 'app_bonus_fee_percent', 'app_bonus_fee_fixed', 'production_day_fee', 'mission_fee_percent',
  'mission_instant_fee', 'mission_min_points_x', 'mission_min_reward', 'mission_reward_max', 'mission_max_running',
  'mission_publish_hours', 'mission_review_hours', 'mission_eligible_days', 'mission_day_fee', 'mission_day_fee_step',
  'council_dispute_penalty', 'vnd_mission_enabled', 'donate_enabled', 'donate_vnd_per_chip',
]

/** None when the server has no row. */
export const appSettingsRowProvider = source<JsonObject | undefined>({
  name: 'app_settings',
  lifetime: 'scope',
  key: statusSettingsKey(settingsColumns),
  async fetch({ scope }) {
    const settings = await fetchStatusSettings(scope, settingsColumns)
    if (!settings) return fetchSettingsRow(settingsColumns.join(','))
    return Object.fromEntries(settingsColumns.map((column) => [column, settings[column]]))
  },
})

export type RemoteAppSettings = ReturnType<typeof readRemoteAppSettings>

function readRemoteAppSettings(row: JsonObject | undefined) {
  if (!row) return { oauthFallback: false, reviewBonusPoints: 2, reportFeedbackPoints: 3 }
  for (const column of ['group_size', 'daily_quota', 'streak_for_group']) optionalInt(row, column)
  optionalText(row, 'day_tz')
  return {
    /** Offers the Google sign-in through the browser from the start. */
    oauthFallback: flagOf(row, 'oauth_fallback'),
    reviewBonusPoints: optionalInt(row, 'review_bonus_points') ?? 2,
    reportFeedbackPoints: optionalInt(row, 'report_feedback_points') ?? 3,
  }
}

export const remoteAppSettingsProvider = atom((get) => mapAsync(get(appSettingsRowProvider), readRemoteAppSettings))

const buildColumns = ['min_build']

/** The lowest build number that may still be used; 0 when every one may. */
export const minBuildProvider = source<number>({
  name: 'min_build',
  lifetime: 'scope',
  key: statusSettingsKey(buildColumns, { freshOnly: true }),
  async fetch({ scope }) {
    const settings = await fetchStatusSettings(scope, buildColumns, { freshOnly: true }) ?? await fetchSettingsRow('min_build')
    return settings ? optionalInt(settings, 'min_build') ?? 0 : 0
  },
})
