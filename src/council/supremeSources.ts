/*
 * Reads appeals from the backend and sends votes and new appeals. Each answer is parsed on
 * arrival, so callers never see raw JSON. The two sending functions return the updated case but
 * refresh no source, which is left to the caller.
 */
import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost } from '../backend/lostAnswer.ts'
import { source, sourceFamily } from '../backend/source.ts'
import { asList, asObject } from '../core/json.ts'
import { parseAppealInfo, parseSupremeCase, parseSupremeCaseDetail, type SupremeCase } from './supremeCase.ts'

export const supremeCasesForMeProvider = source<readonly SupremeCase[]>({
  name: 'supreme_cases_for_me',
  sections: ['cases'],
  // Without a signed-in user nothing is asked and the list is empty.
  fetch: async ({ user }) => (user
    ? asList(await callProcedure('supreme_cases_for_me'), 'supreme_cases').map((item) => parseSupremeCase(asObject(item, 'supreme_case')))
    : []),
})

export const supremeCaseProvider = sourceFamily((appealId: string) => ({
  name: 'supreme_case',
  sections: ['cases'],
  fetch: async () => parseSupremeCaseDetail(await callProcedure('supreme_case', { p_id: appealId })),
}))

/** By the council's case. */
export const appealInfoProvider = sourceFamily((caseId: string) => ({
  name: 'supreme_appeal_info',
  sections: ['cases'],
  fetch: async () => parseAppealInfo(await callProcedure('supreme_appeal_info', { p_case: caseId })),
}))

/** `duplicate` is a vote for the owner's side. */
export async function castSupremeVote(appealId: string, duplicate: boolean): Promise<{ case: SupremeCase; closedNow: boolean }> {
  // The call may go out twice, so this relies on a repeated vote for the same side counting once.
  const answer = asObject(await callTwiceAtMost('supreme_vote', { p_id: appealId, p_duplicate: duplicate }), 'supreme_vote')
  // The flag arrives among the case's own fields; anything but true, even a missing one, means
  // still open.
  return { case: parseSupremeCase(answer), closedNow: answer.closed_now === true }
}

/** Takes the stake at once. */
export const fileSupremeAppeal = async (caseId: string, reason: string): Promise<SupremeCase> =>
  parseSupremeCase(asObject(await callTwiceAtMost('supreme_file', { p_case: caseId, p_reason: reason.trim() }), 'supreme_file'))
