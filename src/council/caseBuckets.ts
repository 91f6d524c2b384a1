import { type CouncilCase, isAwaitingAdmin, needsMyCouncilVote } from './councilCase.ts'

const placeOfKind = ({ kind }: CouncilCase): number => (kind === 'mission' ? 0 : kind === 'production' ? 1 : 2)

/** Disputes about missions, proofs for production, and then all others; each kind keeps its order. */
export const orderByCaseKind = (cases: readonly CouncilCase[]): CouncilCase[] =>
  cases.toSorted((a, b) => placeOfKind(a) - placeOfKind(b))

/** The same as lists, without those that are empty. */
export const groupByCaseKind = (cases: readonly CouncilCase[]): CouncilCase[][] =>
  [0, 1, 2].map((place) => cases.filter((each) => placeOfKind(each) === place)).filter(({ length }) => length > 0)

const longAgo = new Date(2000, 0, 1)
const closingTime = ({ closedAt = longAgo }: CouncilCase): number => closedAt.getTime()

/** The board's lists. Each is worked out by itself: a case that waits for a vote and for the administrator is in two. */
export const splitCouncilCases = (cases: readonly CouncilCase[]) => ({
  toJudge: orderByCaseKind(cases.filter(needsMyCouncilVote)),
  awaiting: orderByCaseKind(cases.filter((each) => (each.isOpen && !needsMyCouncilVote(each)) || isAwaitingAdmin(each))),
  concluded: orderByCaseKind(cases.filter((each) => !each.isOpen && !isAwaitingAdmin(each)).toSorted((a, b) => closingTime(b) - closingTime(a))),
})
