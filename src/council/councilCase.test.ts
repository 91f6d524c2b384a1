/*
 * Checks how server answers become cases, appeals and vouch requests, and which texts, lists and
 * numbers follow from them. Nearly every test starts from a small JSON object that names only the
 * fields it is about, so the parsers' fallbacks fill in the rest and are tested along the way. The
 * tables put several functions side by side on one case, which shows where their answers differ on
 * purpose. All texts are compared in English.
 */
import { describe, expect, it } from 'vitest'
import { textIn, EnglishStrings } from '../ui/strings.ts'
import { orderByCaseKind, splitCouncilCases } from './caseBuckets.ts'
import { councilClosingCountdown, describeCouncilCaseStatus } from './caseStatus.tsx'
import { councilOutcomeText, parseCouncilCase, parseCouncilCaseDetail, sideLabel } from './councilCase.ts'
import { resultText } from './resultTexts.ts'
import { parseSupremeCase, supremeOutcomeLabel, supremeSideLabel } from './supremeCase.ts'
import { needsMySupremeVote } from './supremeCase.ts'
import { defaultVouchRules, needAfterGold, needAfterHammer, parseVouchCase, parseVouchDetail, parseVouchList, vouchProgress } from './vouch.ts'

/**
 * Called like the translator that the views use, but fixed to English.
 */
const t = <Vi, En>(vi: Vi, en: En) => textIn(EnglishStrings, vi, en)
/**
 * The id is the one field a case cannot do without. It stands before the spread so that a test can
 * replace it, as `{ id: null }` does.
 */
const caseOf = (json: object) => parseCouncilCase({ id: 'c', ...json })
/**
 * With no verdict beside it, this alone makes a case await the administrator, open or not.
 */
const escalated = { escalated_at: '2026-03-03T09:00:00Z' }
/**
 * Rows that need another verdict put it after the spread, where it wins.
 */
const tie = { closed_by: 'tie', verdict: 'ok' }

describe('a case', () => {
  it('is read by three rules for numbers and three states of a vote', () => {
    expect(caseOf({})).toMatchObject({ kind: 'duplicate', origin: 'similarity', votesToClose: 7, wrongPenalty: 5, tiePenalty: 2, proofPoints: 10 })
    // The same text '3' is refused for votes_dup, where undefined means not told, but read as 3
    // for votes_total. The text 'true' does not set a flag.
    expect(caseOf({ votes_dup: '3', votes_total: '3', is_open: 'true' })).toMatchObject({ votesDup: undefined, votesTotal: 3, isOpen: false })
    expect(caseOf({ my_vote: false }).myVote).toBe(false)
    // Null has to become undefined, because needsMyCouncilVote compares with undefined and would
    // otherwise take null for a vote.
    expect(caseOf({ my_vote: null }).myVote).toBeUndefined()
    for (const json of [{ my_vote: 'yes' }, { id: null }, { app_name: 5 }]) expect(() => caseOf(json)).toThrow()
    // Something other than a list counts as no images, while a list with an item that is no object
    // makes the whole detail fail.
    expect(parseCouncilCaseDetail({ id: 'c', images: {} }).images).toEqual([])
    expect(() => parseCouncilCaseDetail({ id: 'c', images: [5] })).toThrow()
  })

  // The last column ignores the verdict, as it names what a vote of true stands for. Status and
  // outcome can part: an escalated mission has the status "Awaiting admin" but the outcome "Voting
  // in progress", since councilOutcomeText mentions the administrator for production only.
  it.each<[object, status: string, outcome: string, owner: string]>([
    [{ kind: 'production', ...escalated, is_open: true }, 'Awaiting admin', 'Awaiting admin review', 'Disagree'],
    [{ kind: 'production', verdict: 'duplicate' }, 'Disagree', 'Screenshot rejected', 'Disagree'],
    [{ kind: 'production', verdict: 'ok' }, 'Agree', 'Production access confirmed', 'Disagree'],
    [{ kind: 'mission', ...escalated }, 'Awaiting admin', 'Voting in progress', 'Owner right'],
    [{ kind: 'mission', ...tie }, 'No verdict', 'No verdict (upheld)', 'Owner right'],
    [{ kind: 'mission', ...tie, verdict: 'void' }, 'No verdict', 'No verdict', 'Owner right'],
    [{ origin: 'owner_reject', verdict: 'ok' }, 'Tester right', 'Tester was right', 'Owner right'],
    [{ verdict: 'duplicate' }, 'Duplicate/Wrong App', 'Verdict: Duplicate', 'Duplicate/Wrong App'],
    [{ ...tie, verdict: 'void' }, 'No verdict', 'Voided (owner rejected)', 'Duplicate/Wrong App'],
    [{ verdict: 'void' }, 'Voided', 'Voided (owner rejected)', 'Duplicate/Wrong App'],
    [{ is_open: true, can_vote: true }, 'Waiting for you', 'Voting in progress', 'Duplicate/Wrong App'],
    [{ is_open: true, can_vote: true, my_vote: false }, 'Voted', 'Voting in progress', 'Duplicate/Wrong App'],
    [{ is_open: true }, 'Open', 'Voting in progress', 'Duplicate/Wrong App'],
    [{ verdict: 'maybe' }, 'Not duplicate', 'maybe', 'Duplicate/Wrong App'],
  ])('%j is "%s"', (json, status, outcome, owner) => {
    const each = caseOf(json)
    expect([describeCouncilCaseStatus(t, each).label, councilOutcomeText(t, each), sideLabel(t, each, true)]).toEqual([status, outcome, owner])
  })

  // Only a part of each text is compared. No row sets the penalties, so the 5 and 2 points are the
  // parser's fallbacks, and a missing votes_ok shows as 0.
  it.each<[object, text: string]>([
    [{ kind: 'production', verdict: 'void', closed_by: 'admin' }, 'no points either way.'],
    [{ kind: 'production', verdict: 'ok', closed_by: 'admin' }, 'lose 5 points. Decided by the admin.'],
    [{ is_trap: true, ...tie }, 'AI trap cases are scored by the true answer'],
    [{ kind: 'mission', ...tie }, 'the owner decision stands. Every judge loses 2 points.'],
    [{ origin: 'owner_reject', ...tie }, 'nothing counts against the tester. Every judge'],
    [{ kind: 'mission', verdict: 'ok', mission_reward: 40 }, 'The tester got 40 points.'],
    [{ kind: 'mission', verdict: 'ok', mission_reward: 0, mission_reward_vnd: 40_000 }, 'The tester is paid 40.000 đ.'],
    [{ verdict: 'duplicate', votes_dup: 5 }, '5 duplicate / 0 not duplicate → if still on the report’s day'],
    [{ verdict: 'void' }, 'The owner rejected the report before the council decided'],
  ])('%j is explained', (json, text) => expect(resultText(t, caseOf(json))).toContain(text))

  // The extra half minutes absorb the time between this clock reading and the one inside the
  // function. At exactly 60 minutes, one millisecond would already turn "1 hour left" into "59 min
  // left".
  it.each<[minutes: number, text: string]>([
    [-5, 'Closing'], [0.5, 'Closing'], [1.5, '1 min left'], [59.5, '59 min left'], [60.5, '1 hour left'], [47 * 60 + 59.5, '47 hours left'],
    [48 * 60 + 0.5, '2 days left'],
  ])('closes in %d minutes: "%s"', (minutes, text) =>
    expect(councilClosingCountdown(t, new Date(Date.now() + minutes * 60_000))).toBe(text))
})

it('stands in the lists where somebody has to look at it', () => {
  const open = { is_open: true, can_vote: true }
  // The input order matters: 'proof' stands before 'both', and 'old' before 'new'. The first pair
  // must keep its order within its kind; the second must be turned round, as a case without a
  // closing time counts as the oldest.
  const cases = [
    caseOf({ id: 'similar', ...open }), caseOf({ id: 'voted', ...open, my_vote: false }), caseOf({ id: 'old' }),
    caseOf({ id: 'new', closed_at: '2026-01-02T00:00:00Z' }), caseOf({ id: 'proof', kind: 'production', ...open }),
    caseOf({ id: 'both', kind: 'production', ...open, ...escalated }), caseOf({ id: 'handed', kind: 'production', ...escalated }),
    caseOf({ id: 'dispute', kind: 'mission', ...open }),
  ]
  // 'both' is open, unvoted and escalated, so it is expected in two lists. 'handed' is closed but
  // has no verdict, which keeps it out of the concluded ones.
  const lists = Object.entries(splitCouncilCases(cases)).map(([name, list]) => [name, list.map(({ id }) => id)])
  expect(Object.fromEntries(lists)).toEqual({
    toJudge: ['dispute', 'proof', 'both', 'similar'], awaiting: ['both', 'handed', 'voted'], concluded: ['new', 'old'],
  })
  expect(orderByCaseKind([])).toEqual([])
})

it('names the sides of an appeal by what was judged first', () => {
  const appeal = (json: object) => parseSupremeCase({ id: 's', ...json })
  // An appeal about a production proof does not take over that kind's "Disagree" from the council.
  expect(supremeSideLabel(t, appeal({ kind: 'production' }), true)).toBe('Duplicate/Wrong App')
  expect(supremeSideLabel(t, appeal({ origin: 'owner_reject' }), false)).toBe('Tester right')
  expect(supremeOutcomeLabel(t, appeal({ outcome: 'void' }))).toBe('Voting in progress')
  expect(appeal({})).toMatchObject({ votesToClose: 9, winPoints: 10, losePoints: 10, tiePoints: 4, appellantRole: 'judge' })
  // False is a vote already cast here too, so nothing is left to do.
  expect(needsMySupremeVote(appeal({ is_open: true, can_vote: true, my_vote: false }))).toBe(false)
})

describe('a vouch request', () => {
  const request = (json: object) => parseVouchCase({ id: 'v', user_id: 'u', ...json })
  it('is unreadable as a whole when a required text or a number is wrong', () => {
    // A fraction is cut, not rounded: 12.9 becomes 12.
    expect(request({ need: 12.9 })).toMatchObject({ need: 12, strikeLimit: 5, status: 'open' })
    // Stricter than a council case, where votes_total may come as text: here '12' makes the
    // request fail.
    for (const json of [{ need: '12' }, { user_id: null }]) expect(() => request(json)).toThrow()
    expect(parseVouchList({ mine: [] }).mine).toBeUndefined()
    expect(() => parseVouchList({ cases: [5] })).toThrow()
    // The move has no time, and is still expected to get a Date. Without actor_id, below, the
    // whole detail is refused.
    const detail = { case: { id: 'v', user_id: 'u' }, moves: [{ kind: 'gold', actor_id: 'a' }] }
    expect(parseVouchDetail(detail)).toMatchObject({ rules: defaultVouchRules, moves: [{ createdAt: expect.any(Date) }] })
    expect(() => parseVouchDetail({ ...detail, moves: [{ kind: 'gold' }] })).toThrow()
  })

  // Rounded to the nearest, halves up, but never below 1: 7 less 20 % is 5.6 and gives 6, 5 more
  // 10 % is 5.5 and gives 6, and 1 less 60 % is 0.4 and gives 1.
  it.each([[250, 20, 200, 300], [7, 20, 6, 8], [5, 10, 5, 6], [1, 60, 1, 2]])('of %d moves by %d %% to %d or %d', (need, judgePercent, down, up) => {
    const rules = { ...defaultVouchRules, judgePercent }
    expect([needAfterHammer(need, rules, false), needAfterHammer(need, rules, true)]).toEqual([down, up])
  })

  it('is halved by gold, rounded up, and paid off in part', () => {
    expect([150, 151, 1].map((need) => needAfterGold(need, defaultVouchRules))).toEqual([75, 76, 1])
    // From 100 down to 60 is 40 of 100 paid off, so 0.4. A need that grew to 120 stays at 0
    // instead of going negative, a start of 0 counts as complete, and so does a finished request
    // with 50 left.
    expect([{ start_need: 100, need: 60 }, { start_need: 100, need: 120 }, { start_need: 0 }, { status: 'done', start_need: 100, need: 50 }]
      .map((json) => vouchProgress(request(json)))).toEqual([0.4, 0, 1, 1])
  })
})
