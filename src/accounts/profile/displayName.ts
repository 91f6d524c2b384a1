import { callProcedure } from '../../backend/client.ts'
import { asObject, readJsonNumAsInt } from '../../core/json.ts'

export interface DisplayNameChangeResult {
  /** The points that it cost. */
  fee: number
  /** The points that are left. */
  points: number
}

export const shortestName = 3
export const longestName = 24

export async function changeDisplayName(name: string): Promise<DisplayNameChangeResult> {
  const answer = asObject(await callProcedure('change_display_name', { p_name: name.trim() }), 'change_display_name')
  return { fee: readJsonNumAsInt(answer.fee), points: readJsonNumAsInt(answer.points) }
}
