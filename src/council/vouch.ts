import {
  asObject, flagOf, intOf, isObject, type JsonObject, listOf, optionalInt, optionalObject, optionalText, optionalTime, requiredText, textOf,
} from '../core/json.ts'

/** A member's request that others clear one of his strikes. */
export type VouchCase = ReturnType<typeof parseVouchCase>

export function parseVouchCase(json: JsonObject) {
  requiredText(json, 'user_id')
  return {
    id: requiredText(json, 'id'),
    displayName: textOf(json, 'display_name'),
    avatarUrl: optionalText(json, 'avatar_url'),
    /** "open", "done" when the strike is cleared; anything else is closed, with everything returned. */
    status: textOf(json, 'status', 'open'),
    /** Points still to pay. */
    need: intOf(json, 'need'),
    startNeed: intOf(json, 'start_need'),
    /** Whoever has fewer can't chip in. */
    minGuarantorPoints: intOf(json, 'min_guarantor_points'),
    pointsPaid: intOf(json, 'points_paid'),
    goldPaid: intOf(json, 'gold_paid'),
    strikeExpiresAt: optionalTime(json, 'strike_expires_at'),
    strikes: intOf(json, 'strikes'),
    strikeLimit: intOf(json, 'strike_limit', 5),
    lockedUntil: optionalTime(json, 'locked_until'),
    isMine: flagOf(json, 'is_mine'),
  }
}

const objectOrEmpty = (value: unknown): JsonObject => (isObject(value) ? value : {})

export type VouchList = ReturnType<typeof parseVouchList>

export function parseVouchList(answer: unknown) {
  const json = asObject(answer, 'bail_list')
  const mine = optionalObject(json, 'mine')
  return {
    cases: listOf(json, 'cases', (item) => parseVouchCase(objectOrEmpty(item))),
    mine: mine && parseVouchCase(mine),
    myStrikes: intOf(json, 'my_strikes'),
    canOpen: flagOf(json, 'can_open'),
  }
}

/** What happened on a request. */
export type VouchMove = ReturnType<typeof parseVouchMove>

function parseVouchMove(json: JsonObject) {
  requiredText(json, 'actor_id')
  return {
    displayName: textOf(json, 'display_name'),
    avatarUrl: optionalText(json, 'avatar_url'),
    /** "contribute", "gold", "judge_up" or "judge_down". */
    kind: requiredText(json, 'kind'),
    points: intOf(json, 'points'),
    needBefore: intOf(json, 'need_before'),
    needAfter: intOf(json, 'need_after'),
    /** The judge's, for a hammer. */
    rank: optionalInt(json, 'rank'),
    refundedAt: optionalTime(json, 'refunded_at'),
    createdAt: optionalTime(json, 'created_at') ?? new Date(),
  }
}

/** What the user may do on a request, or why not. */
export type VouchViewer = ReturnType<typeof parseVouchViewer>

const parseVouchViewer = (json: JsonObject) => ({
  points: intOf(json, 'points'),
  goldBars: intOf(json, 'gold_bars'),
  councilRank: optionalInt(json, 'council_rank'),
  contributeBlock: optionalText(json, 'contribute_block'),
  contributeBlockText: optionalText(json, 'contribute_block_text'),
  goldBlock: optionalText(json, 'gold_block'),
  judgeBlock: optionalText(json, 'judge_block'),
  judgeBlockText: optionalText(json, 'judge_block_text'),
})

export type VouchRules = ReturnType<typeof parseVouchRules>

const parseVouchRules = (json: JsonObject) => ({
  /** The fewest points at once, unless less is missing. */
  minMove: intOf(json, 'min_move', 10),
  /** What a gold bar leaves of the need. */
  goldPercent: intOf(json, 'gold_percent', 50),
  /** By how much a hammer moves it. */
  judgePercent: intOf(json, 'judge_percent', 20),
  /** So many of the best judges have a hammer. */
  judgeTop: intOf(json, 'judge_top', 3),
})

/** For where no request is loaded. */
export const defaultVouchRules: VouchRules = parseVouchRules({})

export type VouchDetail = ReturnType<typeof parseVouchDetail>

export function parseVouchDetail(answer: unknown) {
  const json = asObject(answer, 'bail_detail')
  return {
    case: parseVouchCase(objectOrEmpty(json.case)),
    moves: listOf(json, 'moves', (item) => parseVouchMove(objectOrEmpty(item))),
    me: parseVouchViewer(objectOrEmpty(json.me)),
    rules: parseVouchRules(objectOrEmpty(json.rules)),
  }
}

export const isNotMine = ({ isMine }: VouchCase): boolean => !isMine

/** How much of the need is paid, from 0 to 1; a judge may have raised it above where it began. */
export function vouchProgress({ status, need, startNeed }: VouchCase): number {
  return status === 'done' || startNeed < 1 ? 1 : Math.min(1, Math.max(0, (startNeed - need) / startNeed))
}

/** What a gold bar leaves to pay. */
export const needAfterGold = (need: number, { goldPercent }: VouchRules): number => Math.ceil((need * goldPercent) / 100)

/** What a hammer leaves to pay, as the server rounds it. */
export const needAfterHammer = (need: number, { judgePercent }: VouchRules, up: boolean): number =>
  Math.max(1, Math.round((need * (100 + (up ? judgePercent : -judgePercent))) / 100))
