/*
 * Checks how the server's answers become groups and overviews, and the fees, majorities and texts
 * worked out from them. Plain objects go straight into the parsers, without a backend or a screen.
 * Many expectations rest on the parsers' defaults, so changing a default there can fail tests
 * here.
 */
import { describe, expect, it } from 'vitest'
import { goldGlyph } from '../ui/controls/GlyphText.tsx'
import { EnglishStrings, textIn } from '../ui/strings.ts'
import { parseGroupOverview, parseTestingGroup } from './group.ts'
import { parseGroupDetail } from './groupDetail.ts'
import { selfRunCreationFee, seatFeeRange, votesNeeded } from './groupRules.ts'
import { groupMinimumsText, groupStatusLabel, groupTitle } from './groupTexts.ts'

/**
 * Takes the place of the t that components get from useText, fixed to English so that the expected
 * texts can be written out.
 */
const t = <Vi, En>(vi: Vi, en: En) => textIn(EnglishStrings, vi, en)

describe('the server’s answer', () => {
  // Null passes on to the older key, while 0 is a figure and stays. 12.9 is cut to 12, not rounded
  // to 13. For an optional number, null gives undefined but an unreadable text gives 0.
  it.each([
    [{ gold_bars: null, available_streaks: 3 }, { goldBars: 3 }],
    [{ gold_bars: 0, available_streaks: 3 }, { goldBars: 0 }],
    [{ queue_count: 4 }, { stdCount: 4, groupSize: 15, earlyMin: 13, customGems: 3, eligibleApps: [] }],
    [{ group_size: '12' }, { groupSize: 12 }],
    [{ group_size: 12.9 }, { groupSize: 12 }],
    [{ group_size: 'many' }, { groupSize: 15 }],
    [{ eligible: 'true', eligible_apps: 'none' }, { eligible: false, eligibleApps: [] }],
    [{ queue_position: null }, { queuePosition: undefined }],
    [{ queue_position: 'first' }, { queuePosition: 0 }],
    [{ current: false, my_start_vote: false }, { current: undefined, myStartVote: false }],
  ])('%j reads as %j', (answer, overview) => {
    // toMatchObject looks at the named fields alone, so a row needn't spell out the whole
    // overview.
    expect(parseGroupOverview(answer)).toMatchObject(overview)
  })

  it('fails as a whole when something that must be there is missing', () => {
    // An entry that isn't an object fails the list, whereas "none" above, which is no list at all,
    // reads as an empty one.
    expect(() => parseGroupOverview({ eligible_apps: [1] })).toThrow()
    // The missing id throws inside parseTestingGroup, and that takes the whole overview with it.
    expect(() => parseGroupOverview({ current: { seq: 1 } })).toThrow()
    expect(() => parseGroupDetail({ members: [] })).toThrow()
  })

  it('keeps 0 and false apart from nothing', () => {
    expect(parseTestingGroup({ id: 'a', refund_if_cancel: 0, my_ballot: false })).toMatchObject({ refundIfCancel: 0, myBallot: false })
    expect(parseTestingGroup({ id: 'a', status: null, kind: null })).toMatchObject({
      refundIfCancel: undefined, myBallot: undefined, status: 'installing', kind: 'std',
    })
    const detail = parseGroupDetail({ group: { id: 'a' }, members: [{ user_id: 'b', my_stars: 0 }, { user_id: 'c' }], votes: 3 })
    expect(detail).toMatchObject({ members: [{ myStars: 0 }, { myStars: undefined }], votes: [] })
  })
})

it('counts fees by the seat, the first of them free, and a majority of the whole group', () => {
  const overview = parseGroupOverview({})
  // An empty answer brings the defaults, 120 points and a step of 10. Seat n adds n × 10 from the
  // second on, so size 5 costs 120 + 20 + 30 + 40 + 50 = 260.
  expect([2, 5, 15, 20].map((size) => selfRunCreationFee(overview, size))).toEqual([140, 260, 1310, 2210])
  // Seats 5 to 10 add 50 + 60 + 70 + 80 + 90 + 100 = 450; the first 4 are left out.
  expect(seatFeeRange(10, 4, 10)).toBe(450)
  // Half isn't enough: 4 members need 3 votes, and 15 need 8.
  expect([1, 4, 15].map(votesNeeded)).toEqual([1, 3, 8])
})

it('names groups by their kind and state', () => {
  const group = (fields: object) => parseTestingGroup({ id: 'a', seq: 7, ...fields })
  expect(['std', 'mam_non', 'custom'].map((kind) => groupTitle(group({ kind }), t))).toEqual(['Group #7', 'Starter group #7', 'Group #7 · '])
  // A status without a label of its own, here "frozen", comes out as it was sent.
  expect(['active', 'installing', 'frozen'].map((status) => groupStatusLabel(group({ status, day_index: 2, total_days: 15 }), t)))
    .toEqual(['Testing · day 2/15', 'Installing apps (24h)', 'frozen'])
  expect(groupMinimumsText(group({ min_stars: 4, min_gold: 2 }), t)).toBe(`≥ 4 ⭐ · ≥ 2 ${goldGlyph}`)
  expect(groupMinimumsText(group({}), t)).toBe('No minimum requirements')
})
