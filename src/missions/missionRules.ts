import type { MissionTab } from '../core/kinds.ts'
import type { Mission } from './mission.ts'

export const isMissionEnded = ({ status }: Mission): boolean => status === 'finished' || status === 'cancelled'

/** Takes work now. A paused mission is neither ended nor active. */
export const isMissionActive = ({ status }: Mission): boolean => status === 'open' || status === 'running'

export const hasFreeSlots = ({ status, membersCount, maxParticipants }: Mission): boolean =>
  status === 'open' && membersCount < maxParticipants

export const isEndedAndMine = (mission: Mission): boolean => isMissionEnded(mission) && (mission.isOwner || mission.isMember)

const removalDelay = 48 * 3_600_000

/** When an ended mission leaves the viewer's list. */
export function missionRemovalTime(mission: Mission): Date | undefined {
  const end = mission.finishedAt ?? mission.createdAt
  return isMissionEnded(mission) && !mission.myKept && end ? new Date(end.getTime() + removalDelay) : undefined
}

export const canSubmitNow = (mission: Mission): boolean =>
  mission.canSubmit ?? (mission.isMember && isMissionActive(mission) && !mission.myToday && !mission.myFailed
    && mission.myReportsDone + mission.myPending < mission.myMaxReports)

/** The rejected submission can be mended and sent again. */
export const needsResubmit = (mission: Mission): boolean =>
  isMissionActive(mission) && mission.myRejected !== undefined && canSubmitNow(mission)

const hidingJoinBlocks = ['already_rated', 'same_device', 'banned', 'not_open', 'full']

/** Who can never join needn't see it; other blocks go away with points or reports. */
export const isHiddenByJoinBlock = ({ isMember, joinBlock = '' }: Mission): boolean =>
  !isMember && hidingJoinBlocks.includes(joinBlock)

/** Something waits for the viewer: work to send, or a place to take. */
export const isActionable = (mission: Mission): boolean => (mission.isMember ? canSubmitNow(mission) : !mission.joinBlock)

type Compare = (a: Mission, b: Mission) => number

const sortRank = (mission: Mission): number => (mission.vnd ? 0 : needsResubmit(mission) ? 1 : 2)

/** Paid missions first, the best paid before the others, then those to send again; `compare` orders the rest. */
export const sortMissions = (missions: readonly Mission[], compare: Compare = () => 0): Mission[] =>
  [...missions].sort((a, b) =>
    sortRank(a) - sortRank(b)
    || (b.vnd?.rewardVndPerPerson ?? 0) - (a.vnd?.rewardVndPerPerson ?? 0)
    || compare(a, b))

/** For a comparison: those first for which the test holds. */
export const first = (holds: (mission: Mission) => boolean): Compare => (a, b) => Number(holds(b)) - Number(holds(a))

/** The one that is left when the list is folded away. */
export const topPriorityMission = (missions: readonly Mission[]): Mission | undefined =>
  sortMissions(missions, (a, b) => first(isActionable)(a, b) || b.rewardPerPerson - a.rewardPerPerson)[0]

/** The tab on which one of the viewer's own missions stands. */
export function missionTabOf(mission: Mission): Exclude<MissionTab, 'open' | 'admin'> {
  if (isMissionEnded(mission)) return 'done'
  if (mission.isOwner) return 'created'
  if (mission.myFailed) return 'done'
  return mission.myReportsDone < mission.myMaxReports || mission.myPending !== 0 ? 'doing' : 'done'
}
