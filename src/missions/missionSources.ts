import { atom } from 'jotai'
import { callProcedure } from '../backend/client.ts'
import { pagedSource } from '../backend/pagedSource.ts'
import type { Scope } from '../backend/scope.ts'
import { type FetchContext, mapAsync, source, sourceFamily } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { asObject, intOf } from '../core/json.ts'
import { perkSlotQuotaProvider } from '../records/appSources.ts'
import { type Mission, parseMission, parseMissionList } from './mission.ts'
import { isHiddenByJoinBlock, missionRemovalTime, sortMissions } from './missionRules.ts'

/** One mission with its members and submissions. */
export const missionDetailProvider = sourceFamily((missionId: string) => ({
  name: 'mission_detail',
  // Tests and points decide who may join and go on.
  sections: ['profile', 'missions'],
  fetch: async () => parseMission(asObject(await callProcedure('mission_detail', { p_mission: missionId }), 'mission_detail')),
}))

const isStillListed = (mission: Mission) => (missionRemovalTime(mission)?.getTime() ?? Infinity) > Date.now()

/** Until the first ended mission leaves the list. A clock that is wrong must not make it ask without end. */
function untilNextRemoval(missions: readonly Mission[]): number | undefined {
  const next = Math.min(...missions.map((mission) => missionRemovalTime(mission)?.getTime() ?? Infinity))
  return next === Infinity ? undefined : Math.min(Math.max(next - Date.now(), 0) + 1000, 24 * 3_600_000)
}

/** What the user created or joined, without what ended two days ago. */
export const myMissionsProvider = source<readonly Mission[]>({
  name: 'my_missions',
  sections: ['everything', 'missions'],
  fetch: async ({ user }) => (user ? parseMissionList(await callProcedure('my_missions')).filter(isStillListed) : []),
  refetchAfter: untilNextRemoval,
})

/** A list of the whole community's missions. */
const missionPages = (name: 'open_missions' | 'admin_missions', pageSize: number) => ({
  name, pageSize,
  fetchPage: async ({ user }: FetchContext, after?: Mission) =>
    (user ? parseMissionList(await callProcedure(name, after && { p_after: after.id })) : []),
})

/** What takes testers now, as it arrives. */
export const openMissionPages = pagedSource<Mission>({
  ...missionPages('open_missions', 200),
  sections: ['everything', 'openMissions'],
  lifetime: '3min',
  // Newcomers get none until their last missing report.
  key: (get) => (get(userProfileProvider).data?.missionReportsMissing ?? 0) > 0,
})

/** What the user has joined or may join some day, in its order. */
export const openMissionsProvider = atom((get) => mapAsync(get(openMissionPages), (missions) =>
  sortMissions(missions.filter((mission) => !isHiddenByJoinBlock(mission)))))

/** Every mission there is, for administrators. */
export const adminMissionsProvider = pagedSource<Mission>(missionPages('admin_missions', 100))

export const lowestMinReward = 20

/** The least reward that a new mission may offer for a day's work; it follows what the running ones pay. */
export const missionMinRewardPerDayProvider = source<number>({
  name: 'mission_min_reward_per_day',
  async fetch() {
    const answer = await callProcedure('mission_min_reward_per_day').catch(() => undefined)
    return typeof answer === 'number' ? Math.max(Math.trunc(answer), lowestMinReward) : lowestMinReward
  },
})

/** Days that the user's unfinished missions still have: the fees of a new one's days go on after them. */
export const missionDayOffsetProvider = source({
  name: 'my_mission_day_offset',
  async fetch() {
    try {
      const answer = asObject(await callProcedure('my_mission_day_offset'), 'my_mission_day_offset')
      return { points: intOf(answer, 'points'), vnd: intOf(answer, 'vnd') }
    } catch {
      return { points: 0, vnd: 0 }
    }
  },
})

/** After an action: whatever shows missions, or what they cost and earn. */
export function refreshAfterMissionChange(scope: Scope, missionId?: string): void {
  void scope.refresh(openMissionPages)
  void scope.refresh(myMissionsProvider)
  void scope.refresh(userProfileProvider)
  void scope.refresh(perkSlotQuotaProvider)
  void scope.refresh(missionDayOffsetProvider)
  if (missionId !== undefined) void scope.refresh(missionDetailProvider(missionId))
}
