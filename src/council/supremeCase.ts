import {
  asObject, flagOf, intOf, type JsonObject, objectsOf, optionalBoolean, optionalInt, optionalText, optionalTime, requiredText, textOf,
} from '../core/json.ts'
import type { Translate } from '../ui/strings.ts'

/** An appeal against a verdict of the council. */
export type SupremeCase = ReturnType<typeof parseSupremeCase>

export const parseSupremeCase = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  /** The council's case. */
  caseId: textOf(json, 'case_id'),
  kind: textOf(json, 'kind', 'duplicate'),
  origin: textOf(json, 'origin', 'similarity'),
  missionTitle: optionalText(json, 'mission_title'),
  appName: textOf(json, 'app_name'),
  day: optionalText(json, 'day'),
  testerName: optionalText(json, 'tester_name'),
  appellantName: textOf(json, 'appellant_name'),
  /** "defendant", "plaintiff", or "judge" for one who voted for the losing side. */
  appellantRole: textOf(json, 'appellant_role', 'judge'),
  reason: textOf(json, 'reason'),
  /** What the appellant has staked. */
  deposit: intOf(json, 'deposit'),
  firstVerdict: textOf(json, 'first_verdict', 'duplicate'),
  firstVotesDup: intOf(json, 'first_votes_dup'),
  firstVotesOk: intOf(json, 'first_votes_ok'),
  closesAt: optionalTime(json, 'closes_at'),
  closedAt: optionalTime(json, 'closed_at'),
  isOpen: flagOf(json, 'is_open'),
  votesTotal: intOf(json, 'votes_total'),
  votesToClose: intOf(json, 'votes_to_close', 9),
  votesDup: optionalInt(json, 'votes_dup'),
  votesOk: optionalInt(json, 'votes_ok'),
  verdict: optionalText(json, 'verdict'),
  /** "upheld", "overturned", "tie" or "no_votes". */
  outcome: optionalText(json, 'outcome'),
  /** "rank": of equal sides that of the highest-ranked judge. */
  closedBy: optionalText(json, 'closed_by'),
  isAppellant: flagOf(json, 'is_appellant'),
  canVote: flagOf(json, 'can_vote'),
  /** Why the user may not vote. */
  voteBlock: optionalText(json, 'vote_block'),
  /** True is a vote for the owner's side. */
  myVote: optionalBoolean(json, 'my_vote'),
  winPoints: intOf(json, 'win_points', 10),
  losePoints: intOf(json, 'lose_points', 10),
  tiePoints: intOf(json, 'tie_points', 4),
  myPoints: optionalInt(json, 'my_points'),
})

export type SupremeVote = ReturnType<typeof parseSupremeVote>

const parseSupremeVote = (json: JsonObject) => ({
  voterName: textOf(json, 'voter_name'),
  duplicate: flagOf(json, 'duplicate'),
  correct: optionalBoolean(json, 'correct'),
  rank: optionalInt(json, 'rank'),
})

export type SupremeCaseDetail = ReturnType<typeof parseSupremeCaseDetail>

export function parseSupremeCaseDetail(answer: unknown) {
  const json = asObject(answer, 'supreme_case')
  return { ...parseSupremeCase(json), votes: objectsOf(json, 'votes', parseSupremeVote) ?? [] }
}

/** Whether the user can appeal against a verdict, and at what price. */
export type AppealInfo = ReturnType<typeof parseAppealInfo>

export function parseAppealInfo(answer: unknown) {
  const json = asObject(answer, 'supreme_appeal_info')
  return {
    canFile: flagOf(json, 'can_file'),
    /** "points" or "late"; nothing is said about others. */
    block: optionalText(json, 'block'),
    /** The user's part in the case. */
    role: optionalText(json, 'role'),
    deposit: intOf(json, 'deposit'),
    /** What comes on top of the deposit. */
    win: intOf(json, 'win'),
    deadline: optionalTime(json, 'deadline'),
    votesToClose: intOf(json, 'votes_to_close', 9),
    hours: intOf(json, 'hours', 72),
    /** The appeal that somebody has filed. */
    supremeId: optionalText(json, 'supreme_id'),
    supremeOpen: flagOf(json, 'supreme_open'),
    supremeOutcome: optionalText(json, 'supreme_outcome'),
    /** The user holds a strike from this case. */
    myStrike: flagOf(json, 'my_strike'),
  }
}

export const needsMySupremeVote = ({ isOpen, canVote, myVote }: SupremeCase): boolean => isOpen && canVote && myVote === undefined

export const isOwnerDisputeCase = ({ kind, origin }: SupremeCase): boolean => kind === 'mission' || origin === 'owner_reject'

export function supremeSideLabel(t: Translate, appeal: SupremeCase, duplicate: boolean): string {
  if (isOwnerDisputeCase(appeal)) return duplicate ? t('Chủ app đúng', 'Owner right') : t('Tester đúng', 'Tester right')
  return duplicate ? t('Trùng/Sai App', 'Duplicate/Wrong App') : t('Không trùng', 'Not duplicate')
}

export function supremeOutcomeLabel(t: Translate, { outcome }: SupremeCase): string {
  switch (outcome) {
    case 'upheld': return t('Y án', 'Upheld')
    case 'overturned': return t('Lật án', 'Overturned')
    case 'tie': return t('Hòa — giữ án cũ', 'Tie — verdict stays')
    case 'no_votes': return t('Không ai xử — giữ án cũ', 'Nobody voted — verdict stays')
    default: return t('Đang bỏ phiếu', 'Voting in progress')
  }
}
