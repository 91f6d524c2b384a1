import { atom } from 'jotai'
import { backendClient, callProcedure, request } from '../backend/client.ts'
import { appSettingsRowProvider } from '../backend/serverSettings.ts'
import { mapAsync, source, sourceFamily } from '../backend/source.ts'
import { BackendError } from '../core/backendErrors.ts'
import { parsePerkSlotQuota, type PerkSlotQuota } from '../core/balances.ts'
import { asList, asObject, intOf, isObject, type JsonObject } from '../core/json.ts'
import { isPackageInstalled } from '../platform/device.ts'
import { type AppListing, appListContains, parseAppListing, parseAppListingList } from './appListing.ts'
import { parseAppReview, parseAppTester, parseGroupProofCheck } from './appRecords.ts'

/** The user's own apps, in the backend's order. */
export const myAppsProvider = source<readonly AppListing[]>({
  name: 'my_apps',
  sections: ['myApps'],
  lifetime: 'scope',
  ownsApp: appListContains,
  fetch: async ({ user }) => (user ? parseAppListingList(await callProcedure('my_apps')) : []),
})

export const appDetailProvider = sourceFamily((appId: string) => ({
  name: 'app_detail',
  appId,
  lifetime: '3min',
  async fetch({ scope }) {
    const app = parseAppListing(asObject(await callProcedure('app_detail', { p_app: appId }), 'app_detail'))
    if (app.isOwner) void scope.refresh(appGroupCheckProvider(appId))
    return app
  },
}))

/**
 * Read again after each new detail of the app, and for nothing else: it must not name the app itself, or every
 * refresh of the app would ask twice. A first read that is still under way isn't started anew.
 */
export const appGroupCheckProvider = sourceFamily((appId: string) => ({
  name: 'app_group_check',
  lifetime: '3min',
  fetch: async () => parseGroupProofCheck(asObject(await callProcedure('app_group_check', { p_app: appId }), 'app_group_check')),
}))

const listReader = <T>(procedure: string, appId: string, read: (item: JsonObject) => T) => async (): Promise<T[]> =>
  asList(await callProcedure(procedure, { p_app: appId }), procedure).map((item) => read(asObject(item, procedure)))

export const appTestersProvider = sourceFamily((appId: string) => ({
  name: 'app_testers', appId, fetch: listReader('app_testers', appId, parseAppTester),
}))

export const appReviewsProvider = sourceFamily((appId: string) => ({
  name: 'app_reviews_list', appId, fetch: listReader('app_reviews_list', appId, parseAppReview),
}))

/** A refusal of the backend means the fallback, other failures are the source's own. */
async function orWhenRefused<T>(read: () => Promise<T>, fallback: T): Promise<T> {
  try {
    return await read()
  } catch (error) {
    if (error instanceof BackendError) return fallback
    throw error
  }
}

export const perkSlotQuotaProvider = source<PerkSlotQuota | undefined>({
  name: 'my_perk_slots',
  sections: ['myApps'],
  fetch: ({ user }) =>
    user && orWhenRefused(async () => parsePerkSlotQuota(await callProcedure('my_perk_slots')), undefined),
})

/** Whether the user has never opened an app to testers. */
export const firstOpenPendingProvider = source<boolean>({
  name: 'first_open_pending',
  sections: ['myApps'],
  fetch: ({ user }) => user !== undefined && orWhenRefused(async () => {
    const { data } = await request(async () =>
      (await backendClient()).from('profiles').select('first_open_at').eq('id', user.userId).maybeSingle().throwOnError())
    return isObject(data) && data.first_open_at === null
  }, false),
})

/** Whether the package is on this phone; none when the phone can't tell. */
export const installStateProvider = sourceFamily((packageName: string) => ({
  name: 'install_state', sections: ['device'], fetch: () => isPackageInstalled(packageName),
}))

/** What an owner pays, in points. */
export type AppFeeSettings = ReturnType<typeof parseAppFeeSettings>

export const parseAppFeeSettings = (row: JsonObject = {}) => ({
  bonusFeePercent: intOf(row, 'app_bonus_fee_percent', 10),
  bonusFeeFixed: intOf(row, 'app_bonus_fee_fixed', 10),
  /** A day for an app in production that stays open to testers. */
  productionDayFee: intOf(row, 'production_day_fee', 3),
})

export const appFeeSettingsProvider = atom((get) => mapAsync(get(appSettingsRowProvider), parseAppFeeSettings))
