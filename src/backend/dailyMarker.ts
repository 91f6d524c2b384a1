import { todayQuotaDayKey } from '../core/formats.ts'
import { isObject } from '../core/json.ts'
import { openPreferences } from '../platform/preferences.ts'

/**
 * Remembers that a backend call was made today with the same inputs.
 * It never fails: a lost memo only means that the call is made again.
 */
export type DailyMarker = 'register_device' | 'register_push_token'

export async function isDailyMarkerSet(marker: DailyMarker, signature: string): Promise<boolean> {
  try {
    const memo = (await openPreferences()).get(marker)
    return isObject(memo) && memo.day === todayQuotaDayKey() && memo.sig === signature
  } catch {
    return false
  }
}

export const writeDailyMarker = (marker: DailyMarker, signature: string): Promise<void> =>
  ignoringFailure(async () => (await openPreferences()).set(marker, { day: todayQuotaDayKey(), sig: signature }))

export const clearDailyMarker = (marker: DailyMarker): Promise<void> =>
  ignoringFailure(async () => (await openPreferences()).remove(marker))

async function ignoringFailure(write: () => Promise<void>): Promise<void> {
  try {
    await write()
  } catch {
    // See above: the memo is only a shortcut.
  }
}
