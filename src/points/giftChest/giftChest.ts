import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { flagOf, isObject, readJsonNumAsInt } from '../../core/json.ts'
import { giftChestStatusOf } from '../../core/kinds.ts'
import { openedPreferences } from '../../platform/preferences.ts'

export type GiftChestResult = ReturnType<typeof parseGiftChestResult>

export function parseGiftChestResult(answer: unknown) {
  const json = isObject(answer) ? answer : {}
  return { status: giftChestStatusOf(json.status), points: readJsonNumAsInt(json.points) }
}

const seenKey = 'gift_chests_seen'

/** The chests that were seen open on this phone, the latest first. */
function seenChests(): readonly unknown[] {
  const kept = openedPreferences().get(seenKey)
  return Array.isArray(kept) ? kept : []
}

/** A few are enough: the backend calls a chest just opened for some minutes only. */
export const rememberSeen = (chestId: number): Promise<void> =>
  openedPreferences().set(seenKey, [chestId, ...seenChests()].slice(0, 20)).catch(() => undefined)

/**
 * Credits the chest's points, the first time. Asked again, the backend tells that it is open. When that happened a moment
 * ago and nobody has seen it, only the answer got lost: the show is still to come.
 */
export async function openGiftChest(chestId: number): Promise<GiftChestResult> {
  const answer = await callTwiceAtMost('open_gift_chest', { p_id: chestId })
  const result = parseGiftChestResult(answer)
  const isNews = !seenChests().includes(chestId) && isObject(answer) && flagOf(answer, 'just_opened')
  return isNews ? { ...result, status: 'ok' } : result
}
