import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost } from '../backend/lostAnswer.ts'
import { BackendError } from '../core/backendErrors.ts'
import { trimToNull } from '../core/formats.ts'
import { asObject, optionalLenientInt, optionalText, readJsonInt, requiredText } from '../core/json.ts'
import type { GroupMinimums } from './group.ts'

// ---------------------------------------------------------------------------------------------- waiting for a group

/** A seat in a queue; the group's id once this join has filled it. */
export type QueueJoinResult = Awaited<ReturnType<typeof joinGroupQueue>>

export const joinGroupQueue = async (appId: string) => parseQueueJoin(await callTwiceAtMost('join_group_queue', { p_app: appId }))

export const joinStarterGroup = async (appId: string): Promise<QueueJoinResult> =>
  parseQueueJoin(await callTwiceAtMost('group_join', { p_kind: 'mam_non', p_app: appId }))

function parseQueueJoin(answer: unknown) {
  const json = asObject(answer, 'group_join')
  return {
    position: optionalLenientInt(json, 'position'),
    count: readJsonInt(json.count),
    size: readJsonInt(json.size, 15),
    groupId: optionalText(json, 'group_id'),
  }
}

/** Gives the group's id when this choice has started it. */
export async function setQueueStartVote(startNow: boolean): Promise<string | undefined> {
  return optionalText(asObject(await callTwiceAtMost('set_queue_start_vote', { p_start_now: startNow }), 'set_queue_start_vote'), 'group_id')
}

export async function changeGroupApp(appId: string): Promise<void> {
  await callTwiceAtMost('group_change_app', { p_app: appId })
}

export async function leaveGroup(): Promise<void> {
  await callTwiceAtMost('group_leave')
}

// ---------------------------------------------------------------------------------------------- self-run groups

export interface NewGroup extends GroupMinimums {
  appId: string
  size: number
  title: string
  password: string
}

/** Gives its id. The founder pays points and gems, so it is never sent again by itself: his next tap finds what was made. */
export async function createCustomGroup({ appId, size, title, password, ...least }: NewGroup): Promise<string> {
  const answer = await callProcedure('create_custom_group', {
    p_app: appId,
    p_size: size,
    p_title: trimToNull(title),
    p_password: trimToNull(password),
    p_min_points: least.minPoints,
    p_min_stars: least.minStars,
    p_min_hearts: least.minHearts,
    p_min_gold: least.minGold,
  })
  return requiredText(asObject(answer, 'create_custom_group'), 'group_id')
}

/** `ok` is false for a wrong password. */
export async function joinCustomGroup(groupId: string, appId: string, password?: string) {
  const answer = asObject(
    await callTwiceAtMost('join_custom_group', { p_group: groupId, p_app: appId, p_password: trimToNull(password) }), 'join_custom_group')
  return {
    ok: answer.ok !== false,
    /** Set when this member was the last. */
    groupId: optionalText(answer, 'group_id'),
    formingId: optionalText(answer, 'forming_id'),
  }
}

const refundOf = (answer: unknown): number => readJsonInt(asObject(answer, 'refund').refund)

/** Gives the points that come back. */
export const cancelCustomGroup = async (groupId: string): Promise<number> =>
  refundOf(await callTwiceAtMost('custom_group_cancel', { p_group: groupId }))

/** Gives the points that come back for empty seats, or why it didn't start although that has changed the group. */
export async function startCustomGroup(groupId: string): Promise<number | BackendError> {
  const answer = asObject(await callTwiceAtMost('custom_group_start', { p_group: groupId }), 'custom_group_start')
  const error = optionalText(answer, 'error')
  return error === undefined ? refundOf(answer) : new BackendError({ message: error, hint: error })
}

/** A blank one removes it. */
export async function setCustomGroupPassword(groupId: string, password: string): Promise<void> {
  await callTwiceAtMost('custom_group_set_password', { p_group: groupId, p_new: trimToNull(password) })
}

export async function kickGroupMember(groupId: string, userId: string, reason: string): Promise<void> {
  await callTwiceAtMost('custom_group_kick', { p_group: groupId, p_user: userId, p_reason: reason.trim() })
}

// ---------------------------------------------------------------------------------------------- votes to dissolve a group

const voteResult = (answer: unknown): string | undefined => optionalText(asObject(answer, 'vote'), 'result')

/** "passed" when the majority agrees already. */
export const openDissolveVote = async (groupId: string, reason: string): Promise<string | undefined> =>
  voteResult(await callTwiceAtMost('open_group_vote', { p_group: groupId, p_reason: trimToNull(reason) }))

/** "passed" or "failed" when this ballot has decided it. */
export const castDissolveVote = async (voteId: string, agree: boolean): Promise<string | undefined> =>
  voteResult(await callTwiceAtMost('cast_group_vote', { p_vote: voteId, p_agree: agree }))
