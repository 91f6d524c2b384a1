import { todayQuotaDayKey } from '../core/formats.ts'
import { isObject } from '../core/json.ts'
import { openPreferences } from '../platform/preferences.ts'

/**
 * Remembers that a backend call was made today with the same inputs, and what it answered.
 * It never fails: a lost memo only means that the call is made again.
 */
export type DailyMarker = 'register_device' | 'register_push_token' | 'gift_song_status' | 'gift_song_play'

export async function readDailyMarker(marker: DailyMarker, signature: string): Promise<string | undefined> {
  try {
    const memo = (await openPreferences()).get(marker)
    if (!isObject(memo) || memo.day !== todayQuotaDayKey() || memo.sig !== signature) return undefined
    return typeof memo.v === 'string' ? memo.v : undefined
  } catch {
    return undefined
  }
}

export const isDailyMarkerSet = async (marker: DailyMarker, signature: string): Promise<boolean> =>
  (await readDailyMarker(marker, signature)) !== undefined

export async function writeDailyMarker(marker: DailyMarker, signature: string, value = ''): Promise<void> {
  await ignoringFailure(async () =>
    (await openPreferences()).set(marker, { day: todayQuotaDayKey(), sig: signature, v: value }))
}

export const clearDailyMarker = (marker: DailyMarker): Promise<void> =>
  ignoringFailure(async () => (await openPreferences()).remove(marker))

async function ignoringFailure(write: () => Promise<void>): Promise<void> {
  try {
    await write()
  } catch {
    // See above: the memo is only a shortcut.
  }
}
