import { callProcedure } from '../../backend/client.ts'
import { orFindDone } from '../../backend/lostAnswer.ts'
import { isObject, readJsonNumAsInt } from '../../core/json.ts'
import { giftChestStatusOf } from '../../core/kinds.ts'

export type GiftChestResult = ReturnType<typeof parseGiftChestResult>

export function parseGiftChestResult(answer: unknown) {
  const json = isObject(answer) ? answer : {}
  return { status: giftChestStatusOf(json.status), points: readJsonNumAsInt(json.points) }
}

/** Credits the chest's points, the first time. Asked again, the backend tells that it is open. */
export async function openGiftChest(chestId: number): Promise<GiftChestResult> {
  const open = () => callProcedure('open_gift_chest', { p_id: chestId })
  return parseGiftChestResult(await orFindDone(open(), open))
}
