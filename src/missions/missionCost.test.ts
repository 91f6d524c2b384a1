/*
 * Pins the mission cost arithmetic and the form's limits to worked numbers. The settings come from
 * parsing no row, so the expected values rest on the defaults and change with them. `figures` and
 * `means` supply a plain daily mission and a well-funded owner, and each case overrides just what
 * it tests.
 */
import { describe, expect, it } from 'vitest'
import {
  boundsOf, dayFeeTerms, maxReviewParticipants, missionCharge, type MissionFigures, type MissionMeans, normaliseMissionForm, openNowFee, roundAbVoters,
} from './missionCost.ts'
import { parseMissionSettings } from './missionSettings.ts'

const settings = parseMissionSettings()
const means = (changes: Partial<MissionMeans> = {}): MissionMeans =>
  ({ settings, minRewardPerDay: 20, dayOffset: 0, points: 100_000, stars: 0, ...changes })
const figures = (changes: Partial<MissionFigures> = {}): MissionFigures => ({
  kind: 'daily', participants: 3, days: 3, streakDays: 3, reward: 20, rewardLose: 0, rewardDraw: 0, minScreens: 1, minWords: 0, instant: false, ...changes,
})

describe('what a mission costs', () => {
  it('is the reward, a share of it, and a fee that grows with the days', () => {
    // 20 × 3 people locks 60; the fee is 10% of that, 6, plus day fees 20 + 30 + 40; the owner
    // must hold 12 × 156.
    expect(missionCharge(figures(), means())).toEqual({ locked: 60, fee: 96, charged: 156, needed: 1872 })
    expect(openNowFee(settings, 60, 3, 0)).toBe(270)
    expect(missionCharge(figures({ instant: true }), means()).charged).toBe(426)
    // 10% of 15 is 1.5 and rounds up to 2, plus 90 for the days.
    expect(missionCharge(figures({ reward: 5 }), means()).fee).toBe(92)
    expect(dayFeeTerms(settings, 3, 2)).toEqual([40, 50, 60])
  })

  it('bounds the reward by what the owner holds', () => {
    expect(boundsOf(figures(), means())).toMatchObject({ minReward: 20, maxReward: 2000, maxPeople: 201 })
    // At 23 the charge is 69 + 7 + 90 = 166, needing 1992 points; 24 would need 2040.
    expect(boundsOf(figures(), means({ points: 2000 }))).toMatchObject({ maxReward: 23 })
    // Even a reward of 1 needs 1128 points, so the maximum falls back to the minimum instead of
    // dropping below it.
    expect(boundsOf(figures(), means({ points: 1000 }))).toMatchObject({ maxReward: 20 })
    expect(boundsOf(figures({ kind: 'streak', streakDays: 5 }), means())).toMatchObject({ minReward: 100 })
    expect(boundsOf(figures({ kind: 'streak', streakDays: 14 }), means({ minRewardPerDay: 500 }))).toMatchObject({ minReward: 2000 })
  })
})

// The square root of 3 rounds down to 1, which the floor lifts to 2.
it.each([[0, 2], [3, 2], [100, 10], [50_000, 201]])('an owner with %i stars may ask %i people for a review', (stars, people) =>
  expect(maxReviewParticipants(stars)).toBe(people))

it.each([[6, 7], [4, 5], [300, 201], [9, 9]])('%i voters become %i', (wanted, voters) => expect(roundAbVoters(wanted)).toBe(voters))

describe('the form', () => {
  it.each<[Partial<MissionFigures>, Partial<MissionFigures>]>([
    [{ kind: 'rating', participants: 9, minScreens: 4 }, { participants: 2, minScreens: 0, reward: 20 }],
    [{ kind: 'daily', minScreens: 0 }, { minScreens: 1 }],
    [{ kind: 'ab', participants: 10, reward: 5, rewardLose: -30, rewardDraw: 30 }, { participants: 11, reward: 20, rewardLose: -20, rewardDraw: 20 }],
    [{ participants: 250, days: 90, streakDays: 1 }, { participants: 201, days: 14, streakDays: 2 }],
    [{ kind: 'streak', streakDays: 5, reward: 20 }, { reward: 100 }],
  ])('takes %j as %j', (wishes, shown) => expect(normaliseMissionForm(figures(wishes), means({ points: 1_000_000 }))).toMatchObject(shown))
})
