import { callProcedure } from '../../backend/client.ts'
import { orFindDone } from '../../backend/lostAnswer.ts'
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

/** Credits the chest's points, the first time. Asked again, the backend tells that it is open. */
export async function openGiftChest(chestId: number): Promise<GiftChestResult> {
  const open = () => callProcedure('open_gift_chest', { p_id: chestId })
  return parseGiftChestResult(await orFindDone(open(), open))
}
