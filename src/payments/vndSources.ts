import { atom } from 'jotai'
import { callProcedure } from '../backend/client.ts'
import { appSettingsRowProvider, fetchSettingsRow } from '../backend/serverSettings.ts'
import { signedInUserProvider } from '../backend/session.ts'
import { source } from '../backend/source.ts'
import { asObject, flagOf, intOf, type JsonObject, optionalText } from '../core/json.ts'
import { parseVndAccountStatus, parseVndSummary } from './vndSummary.ts'

/** Every action that moves a member's money refreshes it. */
export const myVndProvider = source({
  name: 'my_vnd',
  sections: ['payments'],
  fetch: async () => parseVndSummary(asObject(await callProcedure('my_vnd'), 'my_vnd')),
})

export const myPayoutAccountProvider = source({
  name: 'my_payout_account',
  fetch: async () => parseVndAccountStatus(asObject(await callProcedure('my_payout_account'), 'my_payout_account')),
})

/** What waits for the member as a tester. */
export type VndBadge = ReturnType<typeof parseVndBadge>

export const parseVndBadge = (json: JsonObject) => ({
  hasAccount: flagOf(json, 'has_account'),
  /** Payouts that wait for an account. */
  needAccountCount: intOf(json, 'need_account_n'),
  needAccountVnd: intOf(json, 'need_account_vnd'),
  /** Reported as sent: did they arrive? */
  confirmCount: intOf(json, 'confirm_n'),
  confirmVnd: intOf(json, 'confirm_vnd'),
  /** Still to be sent by their owners. */
  inflightCount: intOf(json, 'inflight_n'),
  inflightVnd: intOf(json, 'inflight_vnd'),
})

export const emptyVndBadge: VndBadge = parseVndBadge({})

/** Never fails: without an answer nothing waits. */
export const myVndBadgeProvider = source<VndBadge>({
  name: 'my_vnd_badge',
  sections: ['profile', 'payments'],
  async fetch({ user }) {
    if (!user) return emptyVndBadge
    return callProcedure('my_vnd_badge').then((answer) => parseVndBadge(asObject(answer)), () => emptyVndBadge)
  },
})

/** False until it is known that the server has switched it on for somebody who is signed in. */
const switchedOn = (column: string) =>
  atom((get) => get(signedInUserProvider) !== undefined && flagOf(get(appSettingsRowProvider).data ?? {}, column))

export const vndEnabledProvider = switchedOn('vnd_mission_enabled')
export const donateEnabledProvider = switchedOn('donate_enabled')

/** What the administrator has settled for paid missions. */
export type VndMissionSettings = ReturnType<typeof parseVndMissionSettings>

export function parseVndMissionSettings(row: JsonObject = {}) {
  optionalText(row, 'vnd_terms_version')
  return {
    enabled: flagOf(row, 'vnd_mission_enabled'),
    feePercent: intOf(row, 'vnd_fee_percent'),
    feeFixed: intOf(row, 'vnd_fee_fixed'),
    dayFeeFreeDays: intOf(row, 'vnd_day_fee_free_days', 3),
    /** What each further day costs more; 0: days cost nothing. */
    dayFeeStep: intOf(row, 'vnd_day_fee_step', 1000),
    minReward: intOf(row, 'vnd_min_reward', 5000),
    maxReward: intOf(row, 'vnd_max_reward', 200_000),
    ownerPayDays: intOf(row, 'vnd_owner_pay_days', 3),
    confirmDays: intOf(row, 'vnd_confirm_days', 3),
    accountStableDays: intOf(row, 'vnd_account_stable_days', 7),
    /** Who joins has had an app in testing or production for so long. */
    prodMinDays: intOf(row, 'vnd_prod_min_days', 3),
  }
}

const settingsColumns = 'vnd_mission_enabled,vnd_fee_percent,vnd_fee_fixed,vnd_min_reward,vnd_max_reward,vnd_owner_pay_days,' +
  'vnd_confirm_days,vnd_account_stable_days,vnd_prod_min_days,vnd_terms_version,vnd_day_fee_free_days,vnd_day_fee_step'

export const vndMissionSettingsProvider = source({
  name: 'vnd_mission_settings',
  fetch: async () => parseVndMissionSettings(await fetchSettingsRow(settingsColumns)),
})
