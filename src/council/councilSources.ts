import { callProcedure } from '../backend/client.ts'
import { callTwiceAtMost, orFindDone } from '../backend/lostAnswer.ts'
import { source, sourceFamily } from '../backend/source.ts'
import { asObject } from '../core/json.ts'
import { type CouncilCase, parseCouncilCase, parseCouncilCaseDetail, parseCouncilCaseList, parseCouncilLeaderboard } from './councilCase.ts'

/** What the user may judge, has voted on or is part of. */
export const councilCasesForMeProvider = source<readonly CouncilCase[]>({
  name: 'council_cases_for_me',
  sections: ['council', 'cases'],
  fetch: async ({ user }) => (user ? parseCouncilCaseList(await callProcedure('council_cases_for_me')) : []),
})

export const councilCaseProvider = sourceFamily((caseId: string) => ({
  name: 'council_case',
  sections: ['cases'],
  lifetime: '3min',
  fetch: async () => parseCouncilCaseDetail(await callProcedure('council_case', { p_case: caseId })),
}))

export const councilLeaderboardProvider = source({
  name: 'council_leaderboard',
  sections: ['council', 'cases'],
  fetch: async () => parseCouncilLeaderboard(await callProcedure('council_leaderboard', { p_limit: 100 })),
})

/** Every case there is, for administrators. */
export const adminCouncilCasesProvider = source<readonly CouncilCase[]>({
  name: 'admin_council_cases',
  fetch: async () => parseCouncilCaseList(await callProcedure('admin_council_cases')),
})

/** `duplicate` is a vote for the owner's side. A second one takes the place of the first. */
export async function castCouncilVote(caseId: string, duplicate: boolean, note = ''): Promise<{ case: CouncilCase; closedNow: boolean }> {
  const reason = note.trim()
  const answer = asObject(await callTwiceAtMost('cast_council_vote', {
    p_case: caseId, p_duplicate: duplicate, ...(reason === '' ? {} : { p_note: reason }),
  }), 'cast_council_vote')
  return { case: parseCouncilCase(answer), closedNow: answer.closed_now === true }
}

/** None: somebody else had closed it. */
export async function closeCouncilCaseNow(caseId: string): Promise<CouncilCase | undefined> {
  const close = () => callProcedure('admin_close_council_case', { p_case: caseId })
  // After a lost answer it is closed either way: the case tells how.
  const answer = await orFindDone(close(), async () => await close() ?? callProcedure('council_case', { p_case: caseId }))
  return answer === null ? undefined : parseCouncilCase(asObject(answer, 'admin_close_council_case'))
}

/** Null takes the side on which most votes of late were. */
export const openCouncilTrapCase = async (answer: boolean | null): Promise<CouncilCase> =>
  parseCouncilCase(asObject(await callTwiceAtMost('admin_open_council_trap', { p_answer: answer }), 'admin_open_council_trap'))
