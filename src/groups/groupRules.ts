import { readJsonIntOrNull } from '../core/json.ts'
import { pathTo } from '../core/paths.ts'
import type { CustomGroupSummary, GroupMinimums, GroupOverview } from './group.ts'

export const groupRoutePath = (groupId: string) => pathTo('/group/:id', { id: groupId })

/** The server names whatever keeps the user from joining. */
export const isInGoogleGroup = ({ blocker }: GroupOverview): boolean => !(blocker?.includes('Google Group') ?? false)

/** One seat at a time, waiting or running. */
export const isInAnyGroup = ({ current, inQueue }: GroupOverview): boolean => current !== undefined || inQueue

export const hasMinimums = ({ minPoints, minStars, minHearts, minGold }: GroupMinimums): boolean =>
  Math.max(minPoints, minStars, minHearts, minGold) > 0

export const meetsMinimums = (group: GroupMinimums, { myPoints, myStars, myHearts, goldBars }: GroupOverview): boolean =>
  myPoints >= group.minPoints && myStars >= group.minStars && myHearts >= group.minHearts && goldBars >= group.minGold

export const isFull = ({ memberCount, size }: Pick<CustomGroupSummary, 'memberCount' | 'size'>): boolean => memberCount >= size

/** The seats after the first so many, up to the size; the k-th one costs k steps. */
export const seatFeeRange = (size: number, taken: number, step: number): number =>
  step * ((size * (size + 1)) / 2 - (taken * (taken + 1)) / 2)

/** The points that a group of this size costs its founder, whose own seat is free. */
export const selfRunCreationFee = ({ customPoints, customSeatStep }: GroupOverview, size: number): number =>
  customPoints + seatFeeRange(size, 1, customSeatStep)

/** What was typed as a least number; none asks nothing. */
export const readMinimumField = (text: string): number => readJsonIntOrNull(text) ?? 0

/** More than half of the whole group. */
export const votesNeeded = (memberCount: number): number => Math.floor(memberCount / 2) + 1
