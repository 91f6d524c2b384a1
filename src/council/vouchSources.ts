/*
 * Loads vouching requests from the backend and sends the moves on them. The two sources read the
 * list and one request's detail; the moves go through `callForVouch` and give back the request as
 * it stands afterwards.
 */
import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost } from '../backend/lostAnswer.ts'
import { source, sourceFamily } from '../backend/source.ts'
import { asObject } from '../core/json.ts'
import { randomHex } from '../core/randomHex.ts'
import { parseVouchCase, parseVouchDetail, parseVouchList, type VouchCase, type VouchList } from './vouch.ts'

/**
 * What a signed-out user gets, without a call to the server.
 */
const nobody: VouchList = { cases: [], mine: undefined, myStrikes: 0, canOpen: false }

export const vouchListProvider = source<VouchList>({
  name: 'bail_list',
  sections: ['cases'],
  fetch: async ({ user }) => (user ? parseVouchList(await callProcedure('bail_list')) : nobody),
})

export const vouchDetailProvider = sourceFamily((requestId: string) => ({
  name: 'bail_detail',
  sections: ['cases'],
  fetch: async () => parseVouchDetail(await callProcedure('bail_detail', { p_case: requestId })),
}))

/**
 * The procedure's name is also passed to `asObject` as the label of the answer.
 */
const callForVouch = async (procedure: string, parameters?: Record<string, unknown>): Promise<VouchCase> =>
  parseVouchCase(asObject(await callTwiceAtMost(procedure, parameters), procedure))

/** For the user's strike that runs out last. */
export const openVouchRequest = (): Promise<VouchCase> => callForVouch('bail_open')

// Each try has a name: sent again, it takes nothing more.
export const chipIn = ({ id }: VouchCase, points: number): Promise<VouchCase> =>
  callForVouch('bail_contribute', { p_case: id, p_points: points, p_try: randomHex(16) })
/**
 * The name is drawn once per press, so a repeated send carries the same one, while a second press
 * is a new gift.
 */
export const giveGoldBar = ({ id }: VouchCase): Promise<VouchCase> => callForVouch('bail_gold', { p_case: id, p_try: randomHex(16) })

/** Never answers before the hammer has begun to fall, also when it fails. */
export async function strikeWithHammer({ id }: VouchCase, up: boolean): Promise<VouchCase> {
  // Started before the call, so both run side by side: an answer after 50 ms waits about 100 ms
  // more, one after 400 ms isn't held up.
  const swing = new Promise((resolve) => { setTimeout(resolve, 150) })
  try {
    return await callForVouch('bail_judge', { p_case: id, p_up: up })
  } finally {
    await swing
  }
}
