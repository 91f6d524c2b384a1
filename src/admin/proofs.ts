/*
 * Reads the screenshots that owners hand in, in two kinds: one for the Google Group among an app's
 * testers, one for a finished test. Both parsers start from the same base fields and add their
 * own. For finished tests, two further functions turn the parsed votes and states into Vietnamese
 * text, one for the council's line and one for the short status. They work on the parsed proof
 * alone, so its defaults, such as the number of votes needed, are already settled there.
 */
import { source } from '../backend/source.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import {
  flagOf, intOf, type JsonObject, objectsAmong, optionalText, optionalTime, requiredText, textOf,
} from '../core/json.ts'
import { readObjects } from './adminSources.ts'

/** What owners prove by a screenshot. */
export type Proof = ReturnType<typeof parseProof>

function parseProof(json: JsonObject) {
  // The result is dropped: the id is read for the check alone and isn't part of a proof.
  requiredText(json, 'app_id')
  return {
    id: requiredText(json, 'id'),
    appName: textOf(json, 'app_name'),
    packageName: textOf(json, 'package_name'),
    ownerName: textOf(json, 'owner_name'),
    imageUrl: textOf(json, 'image_url'),
    status: textOf(json, 'status', 'pending'),
  }
}

// ---------------------------------------------------------------------------------------------- the Google Group among the testers

export type AppGroupProof = ReturnType<typeof parseAppGroupProof>

const parseAppGroupProof = (json: JsonObject) => ({
  ...parseProof(json),
  createdAt: optionalTime(json, 'created_at'),
  reviewedAt: optionalTime(json, 'reviewed_at'),
  /** The owner asks for a person. */
  manualReview: flagOf(json, 'manual_review'),
  /** The owner's phone found the group's address in the picture. */
  ocrOk: flagOf(json, 'ocr_ok'),
  /** None: nobody looked, the server decided. */
  reviewerName: optionalText(json, 'reviewer_name'),
})

export const appGroupProofsProvider = source({
  name: 'admin_app_group_proofs', fetch: () => readObjects(parseAppGroupProof, 'admin_app_group_proofs'),
})

// ---------------------------------------------------------------------------------------------- a finished test

export type CompletionProof = ReturnType<typeof parseCompletionProof>

function parseCompletionProof(json: JsonObject) {
  const proof = parseProof(json)
  // Needed only to work out isAwaitingAdminCheck below, so it isn't handed on with the proof.
  const councilApprovedAt = optionalTime(json, 'council_approved_at')
  const adminCheckedAt = optionalTime(json, 'admin_checked_at')
  return {
    ...proof,
    reviewNote: optionalText(json, 'review_note'),
    councilState: optionalText(json, 'council_state'),
    votesYes: intOf(json, 'votes_yes'),
    votesNo: intOf(json, 'votes_no'),
    votesNeeded: intOf(json, 'votes_needed', 7),
    closesAt: optionalTime(json, 'closes_at'),
    escalateReason: optionalText(json, 'escalate_reason'),
    /** Of those who voted no. */
    notes: objectsAmong(json.notes).map((note) => ({ name: textOf(note, 'name'), note: optionalText(note, 'note') })),
    adminCheckedAt,
    /** The council approved it and no administrator has looked at it. */
    isAwaitingAdminCheck: proof.status === 'approved' && councilApprovedAt !== undefined && adminCheckedAt === undefined,
  }
}

export const completionProofsProvider = source({
  name: 'admin_completion_proofs', fetch: () => readObjects(parseCompletionProof, 'admin_completion_proofs'),
})

/** How the council voted. */
export function councilLineOf(proof: CompletionProof): string | undefined {
  // An absent or unknown council state ends in the default branch and gives no line.
  const { councilState, votesYes: yes, votesNo: no, votesNeeded: needed, closesAt } = proof
  switch (councilState) {
    case 'voting':
      return `Hội đồng đang bỏ phiếu: ${yes} đồng ý / ${no} không (${yes + no}/${needed} phiếu)${closesAt ? ` · hết hạn ${formatTimeDayMonth(closesAt)}` : ''}`
    case 'escalated':
      // The time-out is named as the cause only if nobody objected: 2 yes of 7 reads "hết hạn,
      // 2/7". With a single no the objections are told instead, even if the time ran out as well.
      return proof.escalateReason === 'timeout' && no === 0
        ? `Hội đồng chuyển admin: hết hạn, ${yes}/${needed} đồng ý`
        : `Hội đồng chuyển admin: ${no} không đồng ý / ${yes} đồng ý`
    case 'approved':
      return `Hội đồng ${yes}/${needed} đồng ý → đã duyệt tự động${proof.adminCheckedAt ? ' · admin đã kiểm tra' : ''}`
    case 'closed':
      return `Hội đồng: ${yes} đồng ý / ${no} không`
    default:
      return undefined
  }
}

/**
 * The order of the checks decides. A proof that awaits its check is also approved, so it must be
 * caught first or it would read as finished. The status comes before the council's state, so that
 * a decision outranks a vote still marked as open.
 */
export function completionStatusOf({ isAwaitingAdminCheck, status, councilState, votesYes, votesNo, votesNeeded }: CompletionProof): string {
  if (isAwaitingAdminCheck) return 'Chờ kiểm tra'
  if (status === 'approved') return 'Đã duyệt'
  if (status === 'rejected') return 'Từ chối'
  // Both sides count as votes cast: 3 yes and 1 no of 7 give "4/7".
  if (councilState === 'voting') return `Hội đồng ${votesYes + votesNo}/${votesNeeded}`
  // What is left is undecided: it waits for an administrator if the council passed it on,
  // otherwise simply for approval.
  return councilState === 'escalated' ? 'Chờ admin' : 'Chờ duyệt'
}
