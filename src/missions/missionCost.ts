import type { MissionKind } from '../core/kinds.ts'
import type { MissionSettings } from './missionSettings.ts'

/** What decides how large a mission its owner can create. */
export interface MissionMeans {
  settings: MissionSettings
  minRewardPerDay: number
  /** Days that the owner's unfinished missions still have. */
  dayOffset: number
  points: number
  stars: number
}

/** The numbers of the form. */
export interface MissionFigures {
  kind: MissionKind
  participants: number
  days: number
  streakDays: number
  reward: number
  rewardLose: number
  rewardDraw: number
  minScreens: number
  minWords: number
  instant: boolean
}

/** Each day after the first costs more, and the days go on where those of other missions end. */
export const dayFeeTerms = ({ dayFee, dayFeeStep }: MissionSettings, days: number, offset: number): number[] =>
  Array.from({ length: Math.max(days, 0) }, (_, day) => dayFee + dayFeeStep * (offset + day))

export const missionDayFeeSeries = (settings: MissionSettings, days: number, offset: number): number =>
  dayFeeTerms(settings, days, offset).reduce((sum, fee) => sum + fee, 0)

export const systemFee = ({ feePercent }: MissionSettings, locked: number): number => Math.ceil((locked * feePercent) / 100)

/** Opening at once pays the locked reward and the days' fees a second time. */
export const openNowFee = (settings: MissionSettings, locked: number, days: number, offset: number): number =>
  settings.instantFee + Math.max(locked, 0) + missionDayFeeSeries(settings, days, offset)

export const missionCreationFee = (settings: MissionSettings, locked: number, days: number, instant: boolean, offset: number): number =>
  systemFee(settings, locked) + missionDayFeeSeries(settings, days, offset) + (instant ? openNowFee(settings, locked, days, offset) : 0)

const between = (value: number, lowest: number, highest: number) => Math.min(highest, Math.max(lowest, value))

export const mostPeople = 201
export const mostDays = 14
const highestReward = 2000

/** An owner with more stars may ask more people for a review. */
export const maxReviewParticipants = (stars: number): number =>
  (stars <= 0 ? 2 : between(Math.floor(Math.sqrt(stars)), 2, mostPeople))

/** An odd number makes ties rare. */
export function roundAbVoters(voters: number): number {
  const people = between(voters, 5, mostPeople)
  return people % 2 === 0 ? people + 1 : people
}

export const minRewardPerTester = (kind: MissionKind, minRewardPerDay: number, streakDays: number): number =>
  (kind === 'streak' ? between(minRewardPerDay * streakDays, 1, highestReward) : minRewardPerDay)

/** What creating it takes at once, and what the owner must hold for it. */
export function missionCharge({ participants, days, reward, instant }: MissionFigures, { settings, dayOffset }: MissionMeans) {
  const locked = reward * participants
  const fee = missionCreationFee(settings, locked, days, instant, dayOffset)
  return { locked, fee, charged: locked + fee, needed: settings.minPointsMultiple * (locked + fee) }
}

/** The largest reward for which the owner holds enough; the least one when there is none. */
export function maxAffordableReward(figures: MissionFigures, means: MissionMeans): number {
  const affords = (reward: number) => missionCharge({ ...figures, reward }, means).needed <= means.points
  let low = means.settings.minReward
  let high = highestReward
  if (!affords(low)) return low
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (affords(middle)) low = middle
    else high = middle - 1
  }
  return low
}

export function boundsOf(figures: MissionFigures, means: MissionMeans) {
  const { kind, streakDays } = figures
  const minReward = minRewardPerTester(kind, means.minRewardPerDay, streakDays)
  return {
    minPeople: kind === 'ab' ? 5 : 2,
    maxPeople: kind === 'rating' ? maxReviewParticipants(means.stars) : mostPeople,
    minReward,
    maxReward: Math.max(minReward, maxAffordableReward(figures, means)),
  }
}

/** Brings every number between its bounds, so that the form shows, counts and sends the same ones. */
export function normaliseMissionForm<Figures extends MissionFigures>(wishes: Figures, means: MissionMeans): Figures {
  const { kind } = wishes
  const people = between(wishes.participants, 2, kind === 'rating' ? maxReviewParticipants(means.stars) : mostPeople)
  const sized: Figures = {
    ...wishes,
    participants: kind === 'ab' ? roundAbVoters(people) : people,
    days: between(wishes.days, 1, mostDays),
    streakDays: between(wishes.streakDays, 2, mostDays),
    minScreens: kind === 'daily' || kind === 'streak' ? between(wishes.minScreens, 1, 10) : 0,
    minWords: between(wishes.minWords, 0, 200),
  }
  const { minReward, maxReward } = boundsOf(sized, means)
  const reward = between(sized.reward, minReward, maxReward)
  return {
    ...sized, reward,
    rewardLose: between(sized.rewardLose, -reward, reward), rewardDraw: between(sized.rewardDraw, -reward, reward),
  }
}
