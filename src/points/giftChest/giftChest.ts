import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { flagOf, isObject, readJsonNumAsInt } from '../../core/json.ts'
import { giftChestStatusOf } from '../../core/kinds.ts'

export type GiftChestResult = ReturnType<typeof parseGiftChestResult>

export function parseGiftChestResult(answer: unknown) {
  const json = isObject(answer) ? answer : {}
  return { status: giftChestStatusOf(json.status), points: readJsonNumAsInt(json.points) }
}

/** The chests that the member has seen open. */
const seen = new Set<number>()
export const rememberSeen = (chestId: number): unknown => seen.add(chestId)

/**
 * Credits the chest's points, the first time. Asked again, the backend tells that it is open. When that happened a moment
 * ago and nobody has seen it, only the answer got lost: the show is still to come.
 */
export async function openGiftChest(chestId: number): Promise<GiftChestResult> {
  const answer = await callTwiceAtMost('open_gift_chest', { p_id: chestId })
  const result = parseGiftChestResult(answer)
  const isNews = !seen.has(chestId) && isObject(answer) && flagOf(answer, 'just_opened')
  return isNews ? { ...result, status: 'ok' } : result
}
