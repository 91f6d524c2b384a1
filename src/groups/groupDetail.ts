import {
  asObject, flagOf, type JsonObject, objectsOf, optionalFlag, optionalLenientInt, optionalObject, optionalText, optionalTime, readJsonInt,
  requiredText, textOf,
} from '../core/json.ts'
import { parseTestingGroup } from './group.ts'

/** One group with its people and votes, for whoever is or was a member. */
export type GroupDetail = ReturnType<typeof parseGroupDetail>

export function parseGroupDetail(answer: unknown) {
  const json = asObject(answer, 'group_detail')
  return {
    group: parseTestingGroup(asObject(json.group, 'group')),
    /** Those who left stand among them. */
    members: objectsOf(json, 'members', parseGroupMember) ?? [],
    /** To dissolve the group: open and closed ones. */
    votes: objectsOf(json, 'votes', parseGroupVote) ?? [],
    canOpenVote: flagOf(json, 'can_open_vote'),
    isLeader: flagOf(json, 'is_leader'),
  }
}

export type GroupMember = ReturnType<typeof parseGroupMember>

function parseGroupMember(json: JsonObject) {
  const app = optionalObject(json, 'app')
  return {
    userId: requiredText(json, 'user_id'),
    displayName: textOf(json, 'display_name'),
    isMe: flagOf(json, 'is_me'),
    avatarUrl: optionalText(json, 'avatar_url'),
    isLeader: flagOf(json, 'is_leader'),
    joinedAt: optionalTime(json, 'joined_at'),
    leftAt: optionalTime(json, 'left_at'),
    kickedAt: optionalTime(json, 'kicked_at'),
    kickReason: optionalText(json, 'kick_reason'),
    /** Had every app of the group then. */
    installedAllAt: optionalTime(json, 'installed_all_at'),
    penalized: flagOf(json, 'penalized'),
    /** The choice of one who waits: to start now, or to wait for more. */
    startNow: optionalFlag(json, 'start_now'),
    doneToday: readJsonInt(json.done_today),
    requiredToday: readJsonInt(json.required_today),

    app: app && parseGroupMemberApp(app),
    /** What the user did with this member's app. */
    installedByMe: flagOf(json, 'installed_by_me'),
    testedByMeToday: flagOf(json, 'tested_by_me_today'),
    myStreak: readJsonInt(json.my_streak),
    myStars: optionalLenientInt(json, 'my_stars'),
  }
}

const parseGroupMemberApp = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  name: textOf(json, 'name'),
  status: textOf(json, 'status', 'active'),
  iconUrl: optionalText(json, 'icon_url'),
})

export type GroupVote = ReturnType<typeof parseGroupVote>

const parseGroupVote = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  openedByName: optionalText(json, 'opened_by_name'),
  reason: optionalText(json, 'reason'),
  closesAt: optionalTime(json, 'closes_at'),
  closedAt: optionalTime(json, 'closed_at'),
  /** None while it is open; then "passed" or "failed". */
  result: optionalText(json, 'result'),
  agree: readJsonInt(json.agree),
  disagree: readJsonInt(json.disagree),
  myBallot: optionalFlag(json, 'my_ballot'),
})

export const activeMembersOf = ({ members }: GroupDetail): GroupMember[] => members.filter(({ leftAt }) => leftAt === undefined)
export const myMemberOf = ({ members }: GroupDetail): GroupMember | undefined => members.find(({ isMe }) => isMe)
/** Left or was removed, and may still read the page: the server tells nothing of the user's own any more. */
export const hasLeft = (detail: GroupDetail): boolean => myMemberOf(detail)?.leftAt !== undefined
export const openVoteOf = ({ votes }: GroupDetail): GroupVote | undefined => votes.find(({ result }) => result === undefined)
