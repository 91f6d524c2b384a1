import { atom } from 'jotai'
import { isGuestProvider } from '../backend/session.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import type { QuotaRequirement } from '../core/balances.ts'
import { todayQuotaDayKey } from '../core/formats.ts'
import { type FavoritesGate, type QuotaAction, wireTextOf } from '../core/kinds.ts'
import type { DailyQuotaStatus } from '../records/dailyQuotaStatus.ts'
import { dailyQuotaStatusProvider, todayBundleProvider } from '../records/todayBundle.ts'

/** A group whose quota hasn't started yet leaves its members short of it; everybody else may have nothing to do. */
export const quotaMet = ({ done, quota, mode }: Pick<DailyQuotaStatus, 'done' | 'quota' | 'mode'>): boolean =>
  done >= quota && !(mode === 'group' && quota === 0)

/** What still stands between the user and an action that waits for the day's tests. */
export const pendingQuotaRequirement = (status: DailyQuotaStatus | undefined, action: QuotaAction): QuotaRequirement | undefined =>
  status?.gate && status.done < status.quota
    ? { required: status.quota, done: status.done, action: wireTextOf(action) }
    : undefined

interface GateInput {
  isGuest: boolean
  isAdmin: boolean
  status: DailyQuotaStatus | undefined
  /** The status is the copy on this phone, not a fresh answer. */
  isFromDisk: boolean
  today: string
}

export function favoritesGateOf({ isGuest, isAdmin, status, isFromDisk, today }: GateInput): FavoritesGate {
  if (isGuest) return 'guest'
  if (isAdmin) return 'open'
  if (!status || !quotaMet(status)) return 'locked'
  return !isFromDisk || status.day === today ? 'open' : 'locked'
}

/** Favourites and the search open once the day's tests are done. */
export const favoritesGateProvider = atom((get): FavoritesGate => favoritesGateOf({
  isGuest: get(isGuestProvider),
  isAdmin: get(userProfileProvider).data?.isAdmin === true,
  status: get(dailyQuotaStatusProvider).data,
  isFromDisk: get(todayBundleProvider).data?.origin !== undefined,
  today: todayQuotaDayKey(),
}))
