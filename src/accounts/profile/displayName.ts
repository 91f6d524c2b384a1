/*
 * Sends a trimmed display name to the server and returns the fee and the points left. The length
 * limits are exported for callers; changeDisplayName doesn't check them.
 */
import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { asObject, readJsonNumAsInt } from '../../core/json.ts'

export const shortestName = 3
export const longestName = 24

export type DisplayNameChangeResult = Awaited<ReturnType<typeof changeDisplayName>>

export async function changeDisplayName(name: string) {
  const answer = asObject(await callTwiceAtMost('change_display_name', { p_name: name.trim() }), 'change_display_name')
  return {
    /** The points that it cost. */
    fee: readJsonNumAsInt(answer.fee),
    /** The points that are left. */
    points: readJsonNumAsInt(answer.points),
  }
}
