import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost } from '../backend/lostAnswer.ts'
import { FormatError } from '../core/backendErrors.ts'
import { trimToNull } from '../core/formats.ts'
import { asList, asObject, intOf, type JsonObject, optionalText } from '../core/json.ts'
import { jsonAsText } from './adminTexts.ts'

/*
 * What administrators do. The server alone decides who may: it refuses everybody else with `forbidden`. The same call
 * again changes nothing, so an answer that got lost does no harm, save for corrections of points and stars.
 */

export async function callForNumber(procedure: string, parameters?: Record<string, unknown>): Promise<number> {
  const answer = await callProcedure(procedure, parameters)
  if (typeof answer !== 'number') throw new FormatError(`${procedure}: expected number`)
  return Math.trunc(answer)
}

// ---------------------------------------------------------------------------------------------- members

/** Without days the lock has no end. */
export const setUserBan = (userId: string, banned: boolean, days: number | null = null): Promise<unknown> =>
  callTwiceAtMost('admin_set_ban', { p_user: userId, p_banned: banned, p_days: days })

/** Answers the new balance. */
export const adjustPoints = (userId: string, delta: number, note: string): Promise<number> =>
  callForNumber('admin_adjust_points', { p_user: userId, p_delta: delta, p_note: note })

/** Answers how many stars there are now. */
export const adjustStars = (userId: string, delta: number, note: string): Promise<number> =>
  callForNumber('admin_adjust_stars', { p_user: userId, p_delta: delta, p_note: note })

export const setGoldBonus = (userId: string, on: boolean): Promise<unknown> =>
  callTwiceAtMost('admin_set_gold_bonus', { p_user: userId, p_on: on })

export const setUserRole = (userId: string, role: 'admin' | 'member'): Promise<unknown> =>
  callTwiceAtMost('admin_set_role', { p_user: userId, p_role: role })

export const assignDevice = (deviceId: string, userId: string): Promise<unknown> =>
  callTwiceAtMost('admin_assign_device', { p_device_id: deviceId, p_user: userId })

export const releaseDevice = (deviceId: string): Promise<unknown> => callTwiceAtMost('admin_release_device', { p_device_id: deviceId })

// ---------------------------------------------------------------------------------------------- rules and jobs

export const updateServerSettings = async (key: string, value: number | boolean | string): Promise<JsonObject> =>
  asObject(await callTwiceAtMost('admin_update_settings', { p_patch: { [key]: value } }), 'admin_update_settings')

/** Answers how many members it reaches. */
export const sendBroadcast = (message: string): Promise<number> => callForNumber('admin_broadcast', { p_message: message })

// ---------------------------------------------------------------------------------------------- apps and proofs

export const hideApp = (appId: string): Promise<unknown> => callTwiceAtMost('admin_set_app_status', { p_id: appId, p_status: 'hidden' })

/** A hidden app opens again, any other keeps its status. */
export const clearBlocks = (appId: string): Promise<unknown> => callTwiceAtMost('admin_clear_blocks', { p_app: appId, p_reactivate: true })

/** Answers what came of the points: "awarded", "device_used" or another reason for none. */
export const reviewAppGroupProof = async (proofId: string, approve: boolean): Promise<string | undefined> =>
  optionalText(asObject(await callProcedure('admin_review_app_group_proof', { p_proof: proofId, p_approve: approve })), 'award')

/** Answers the points that the owner gets; below 0 those that were taken back. */
export const reviewCompletionProof = async (proofId: string, approve: boolean, note?: string): Promise<number> =>
  intOf(asObject(await callProcedure('admin_review_completion_proof', {
    p_proof: proofId, p_approve: approve, p_note: trimToNull(note),
  })), 'points')

// ---------------------------------------------------------------------------------------------- glowing names and the Google Group

export type GlowStatus = 'approved' | 'rejected' | 'pending'

export const reviewGlowRow = async (week: string, userId: string, status: GlowStatus): Promise<JsonObject> =>
  asObject(await callTwiceAtMost('admin_glow_review', { p_week: week, p_user: userId, p_status: status }), 'admin_glow_review')

export const approveAllGlowRows = async (week: string): Promise<JsonObject> =>
  asObject(await callTwiceAtMost('admin_glow_approve_all', { p_week: week }), 'admin_glow_approve_all')

export const verifyGroupMembers = async (emails: readonly string[]): Promise<JsonObject> =>
  asObject(await callProcedure('admin_verify_group_members', { p_emails: emails }), 'admin_verify_group_members')

/** Compares every balance with its ledger; says so in one line. */
export async function describeLedgerAudit(): Promise<string> {
  const { mismatches, users, ledger_rows: rows, ledger_total: total } = asObject(await callProcedure('admin_ledger_audit'), 'admin_ledger_audit')
  const wrong = asList(mismatches ?? [], 'mismatches').map((item) => asObject(item, 'mismatch'))
  return wrong.length > 0
    ? `LỆCH ${wrong.length} user: ${wrong.map(({ display_name: name, diff }) => `${jsonAsText(name)} (${jsonAsText(diff)})`).join(', ')}`
    : `khớp ${jsonAsText(users)} user, ${jsonAsText(rows)} dòng ledger, tổng ${jsonAsText(total)} điểm`
}
