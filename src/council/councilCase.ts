import { formatVnd } from '../core/formats.ts'
import {
  asList, asNullableInt, asObject, flagOf, intOf, type JsonObject, objectsAmong, objectsOf, optionalBoolean, optionalInt, optionalObject,
  optionalText, optionalTime, readJsonInt, requiredText, textOf,
} from '../core/json.ts'
import type { Translate } from '../ui/strings.ts'

/** What the council judges, as the server tells it to one viewer. */
export type CouncilCase = ReturnType<typeof parseCouncilCase>

export function parseCouncilCase(json: JsonObject) {
  const count = (key: string, fallback = 0) => readJsonInt(json[key], fallback)
  return {
    id: requiredText(json, 'id'),
    /** "duplicate", "production" or "mission". */
    kind: textOf(json, 'kind', 'duplicate'),
    /** Of a duplicate: "similarity", or "owner_reject" for a report that the app's owner rejected. */
    origin: textOf(json, 'origin', 'similarity'),
    appId: textOf(json, 'app_id'),
    appName: textOf(json, 'app_name'),
    appIcon: optionalText(json, 'app_icon'),
    /** The council is this group's members then. */
    groupId: optionalText(json, 'group_id'),
    /** Whose work is judged; empty for one who stays anonymous. */
    testerName: textOf(json, 'tester_name'),
    testerAvatar: optionalText(json, 'tester_avatar'),
    ownerName: optionalText(json, 'owner_name'),
    day: textOf(json, 'day'),
    refDay: optionalText(json, 'ref_day'),
    similarity: count('similarity'),
    closesAt: optionalTime(json, 'closes_at'),
    closedAt: optionalTime(json, 'closed_at'),
    /** "duplicate" (the owner's side), "ok" or "void". */
    verdict: optionalText(json, 'verdict'),
    /** "tie" also when there were too few votes. */
    closedBy: optionalText(json, 'closed_by'),
    isOpen: flagOf(json, 'is_open'),
    votesTotal: count('votes_total'),
    votesToClose: count('votes_to_close', 7),
    votesDup: asNullableInt(json.votes_dup),
    votesOk: asNullableInt(json.votes_ok),
    eligibleCount: count('eligible_count'),
    isMine: flagOf(json, 'is_mine'),
    isOwner: flagOf(json, 'is_owner'),
    canVote: flagOf(json, 'can_vote'),
    /** True is a vote for the owner's side, false one for the tester's, none is no vote. */
    myVote: optionalBoolean(json, 'my_vote'),
    myVoteCorrect: optionalBoolean(json, 'my_vote_correct'),
    myVoteNote: optionalText(json, 'my_vote_note'),
    wrongPenalty: count('wrong_penalty', 5),
    winBonus: count('win_bonus', 5),
    tiePenalty: count('tie_penalty', 2),
    reportStreakDay: count('report_streak_day', 1),
    reportPoints: count('report_points'),
    reportComment: optionalText(json, 'report_comment'),
    ownerRejectReason: optionalText(json, 'owner_reject_reason'),
    missionTitle: optionalText(json, 'mission_title'),
    missionKind: optionalText(json, 'mission_kind'),
    missionReward: count('mission_reward'),
    /** In dong, of a mission that pays no points. */
    missionRewardVnd: asNullableInt(json.mission_reward_vnd),
    missionProofUrl: optionalText(json, 'mission_proof_url'),
    missionComment: optionalText(json, 'mission_comment'),
    missionRejectReason: optionalText(json, 'mission_reject_reason'),
    isTrap: flagOf(json, 'is_trap'),
    trapAnswer: optionalBoolean(json, 'trap_answer'),
    /** Handed to the administrator then, "timeout" when too few had voted. */
    escalatedAt: optionalTime(json, 'escalated_at'),
    escalateReason: optionalText(json, 'escalate_reason'),
    proofImageUrl: optionalText(json, 'proof_image_url'),
    /** Of the owner's latest screenshot. */
    proofStatus: optionalText(json, 'proof_status'),
    proofPoints: count('proof_points', 10),
    proofNote: optionalText(json, 'proof_note'),
    /** The other case about the same report. */
    pairCaseId: optionalText(json, 'pair_case_id'),
  }
}

export const parseCouncilCaseList = (answer: unknown): CouncilCase[] =>
  asList(answer, 'council_cases').map((item) => parseCouncilCase(asObject(item, 'council_case')))

/** A judged picture, and the one most like it. */
export type CouncilCaseImage = ReturnType<typeof parseCouncilCaseImage>

const parseCouncilCaseImage = (json: JsonObject) => ({
  id: textOf(json, 'id'),
  url: textOf(json, 'url'),
  width: optionalInt(json, 'width'),
  height: optionalInt(json, 'height'),
  day: optionalText(json, 'day'),
  similarity: readJsonInt(json.similarity),
  flagged: flagOf(json, 'flagged'),
  refUrl: optionalText(json, 'ref_url'),
  refSimilarity: asNullableInt(json.ref_similarity),
  refDay: optionalText(json, 'ref_day'),
  /** As uploaded, with the phone's status bar: for administrators. */
  rawUrl: optionalText(json, 'raw_url'),
  refRawUrl: optionalText(json, 'ref_raw_url'),
})

export type CouncilVote = ReturnType<typeof parseCouncilVote>

const parseCouncilVote = (json: JsonObject) => ({
  voterName: textOf(json, 'voter_name'),
  duplicate: flagOf(json, 'duplicate'),
  correct: optionalBoolean(json, 'correct'),
  note: optionalText(json, 'note'),
  weight: intOf(json, 'weight', 1),
})

const parseCouncilMissionEntry = (json: JsonObject) => ({
  day: textOf(json, 'day'),
  comment: optionalText(json, 'comment'),
  images: objectsAmong(json.images).flatMap(({ url }) => (typeof url === 'string' ? [url] : [])),
})

/** A case with its evidence. */
export type CouncilCaseDetail = ReturnType<typeof parseCouncilCaseDetail>

export function parseCouncilCaseDetail(answer: unknown) {
  const json = asObject(answer, 'council_case')
  return {
    case: parseCouncilCase(json),
    images: objectsOf(json, 'images', parseCouncilCaseImage) ?? [],
    refImages: objectsOf(json, 'ref_images', parseCouncilCaseImage) ?? [],
    votes: objectsOf(json, 'votes', parseCouncilVote) ?? [],
    refAppName: optionalText(json, 'ref_app_name'),
    missionEntries: objectsOf(json, 'mission_entries', parseCouncilMissionEntry) ?? [],
    missionDescription: optionalText(json, 'mission_description'),
    missionStreakDays: optionalInt(json, 'mission_streak_days'),
    missionMinScreens: optionalInt(json, 'mission_min_screens'),
    missionMinWords: optionalInt(json, 'mission_min_words'),
    disputePenalty: intOf(json, 'dispute_penalty', 10),
    /** The tester sent the report again, with other pictures. */
    imagesReplaced: flagOf(json, 'images_replaced'),
  }
}

export type CouncilLeaderboardEntry = ReturnType<typeof parseCouncilLeaderboardEntry>

const parseCouncilLeaderboardEntry = (json: JsonObject) => ({
  rank: intOf(json, 'rank'),
  userId: textOf(json, 'user_id'),
  displayName: textOf(json, 'display_name'),
  avatarUrl: optionalText(json, 'avatar_url'),
  wins: intOf(json, 'wins'),
  losses: intOf(json, 'losses'),
  ties: intOf(json, 'ties'),
  isMe: flagOf(json, 'is_me'),
})

export type CouncilLeaderboard = ReturnType<typeof parseCouncilLeaderboard>

export function parseCouncilLeaderboard(answer: unknown) {
  const json = asObject(answer, 'council_leaderboard')
  const me = optionalObject(json, 'me')
  return {
    /** All judges. */
    total: intOf(json, 'total'),
    entries: objectsOf(json, 'entries', parseCouncilLeaderboardEntry) ?? [],
    me: me && parseCouncilLeaderboardEntry(me),
  }
}

// ---------------------------------------------------------------------------------------------- what a case is

export const isOwnerRejection = ({ kind, origin }: CouncilCase): boolean => kind === 'duplicate' && origin === 'owner_reject'
/** An owner against a tester, not a tester against the rules. */
export const isTwoPartyCase = (each: CouncilCase): boolean => each.kind === 'mission' || isOwnerRejection(each)
export const isTieCase = ({ closedBy }: CouncilCase): boolean => closedBy === 'tie'
export const needsMyCouncilVote = ({ isOpen, canVote, myVote }: CouncilCase): boolean => isOpen && canVote && myVote === undefined
export const isAwaitingAdmin = ({ verdict, escalatedAt }: CouncilCase): boolean => verdict === undefined && escalatedAt !== undefined

/** The side that a vote of `true` stands for. */
export function ownerSideLabel(t: Translate, each: CouncilCase): string {
  if (each.kind === 'production') return t('Không đồng ý', 'Disagree')
  return isTwoPartyCase(each) ? t('Chủ app đúng', 'Owner right') : t('Trùng/Sai App', 'Duplicate/Wrong App')
}

export function testerSideLabel(t: Translate, each: CouncilCase): string {
  if (each.kind === 'production') return t('Đồng ý', 'Agree')
  return isTwoPartyCase(each) ? t('Tester đúng', 'Tester right') : t('Không trùng', 'Not duplicate')
}

export const sideLabel = (t: Translate, each: CouncilCase, duplicate: boolean): string =>
  duplicate ? ownerSideLabel(t, each) : testerSideLabel(t, each)

/** "20 points", or "15.000 đ". */
export const missionRewardText = ({ missionReward, missionRewardVnd }: CouncilCase, unit: string): string =>
  missionRewardVnd === undefined ? `${missionReward} ${unit}` : formatVnd(missionRewardVnd)

/** How the case ended, or where it stands. */
export function councilOutcomeText(t: Translate, each: CouncilCase): string {
  const { kind, verdict, escalatedAt } = each
  const isProduction = kind === 'production'
  const isTwoParty = isTwoPartyCase(each)
  const isTie = isTieCase(each)
  switch (verdict) {
    case undefined:
      return isProduction && escalatedAt ? t('Chờ admin xem xét', 'Awaiting admin review') : t('Đang bỏ phiếu', 'Voting in progress')
    case 'duplicate':
      if (isProduction) return t('Ảnh không hợp lệ', 'Screenshot rejected')
      return isTwoParty ? t('Chủ app đúng', 'Owner was right') : t('Kết luận: Trùng', 'Verdict: Duplicate')
    case 'ok':
      if (isProduction) return t('Đủ điều kiện production', 'Production access confirmed')
      if (isTie) return t('Không kết luận (giữ nguyên)', 'No verdict (upheld)')
      return isTwoParty ? t('Tester đúng', 'Tester was right') : t('Kết luận: Không trùng', 'Verdict: Not duplicate')
    case 'void':
      return isTwoParty && isTie ? t('Không kết luận', 'No verdict') : t('Đã hủy (chủ app từ chối)', 'Voided (owner rejected)')
    default: return verdict
  }
}
