import { callProcedure } from '../backend/client.ts'
import { source, sourceFamily } from '../backend/source.ts'
import { asObject } from '../core/json.ts'
import { parseVouchCase, parseVouchDetail, parseVouchList, type VouchCase, type VouchList } from './vouch.ts'

const nobody: VouchList = { cases: [], mine: undefined, myStrikes: 0, canOpen: false }

export const vouchListProvider = source<VouchList>({
  name: 'bail_list',
  fetch: async ({ user }) => (user ? parseVouchList(await callProcedure('bail_list')) : nobody),
})

export const vouchDetailProvider = sourceFamily((requestId: string) => ({
  name: 'bail_detail',
  fetch: async () => parseVouchDetail(await callProcedure('bail_detail', { p_case: requestId })),
}))

const callForVouch = async (procedure: string, parameters?: Record<string, unknown>): Promise<VouchCase> =>
  parseVouchCase(asObject(await callProcedure(procedure, parameters), procedure))

/** For the user's strike that runs out last. */
export const openVouchRequest = (): Promise<VouchCase> => callForVouch('bail_open')

// With the need that the user saw, the server knows a call that is sent again from a second one that is meant to be one.
export const chipIn = ({ id, need }: VouchCase, points: number): Promise<VouchCase> =>
  callForVouch('bail_contribute', { p_case: id, p_points: points, p_need: need })
export const giveGoldBar = ({ id, need }: VouchCase): Promise<VouchCase> => callForVouch('bail_gold', { p_case: id, p_need: need })

/** Never answers before the hammer has begun to fall, also when it fails. */
export async function strikeWithHammer({ id }: VouchCase, up: boolean): Promise<VouchCase> {
  const swing = new Promise((resolve) => { setTimeout(resolve, 150) })
  try {
    return await callForVouch('bail_judge', { p_case: id, p_up: up })
  } finally {
    await swing
  }
}
