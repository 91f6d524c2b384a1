import { callProcedure } from '../../backend/client.ts'
import { isNetworkError } from '../../core/backendErrors.ts'
import { isObject, readJsonNumAsInt } from '../../core/json.ts'
import { type GiftChestStatus, giftChestStatusOf } from '../../core/kinds.ts'

export interface GiftChestResult {
  status: GiftChestStatus
  points: number
}

export function parseGiftChestResult(answer: unknown): GiftChestResult {
  const json = isObject(answer) ? answer : {}
  return { status: giftChestStatusOf(json.status), points: readJsonNumAsInt(json.points) }
}

/** Credits the chest's points, the first time. */
export async function openGiftChest(chestId: number): Promise<GiftChestResult> {
  const open = () => callProcedure('open_gift_chest', { p_id: chestId })
  // Only the answer may have got lost: asked again, the backend tells that the chest is open.
  return parseGiftChestResult(await open().catch((error: unknown) => {
    if (isNetworkError(error)) return open()
    throw error
  }))
}
