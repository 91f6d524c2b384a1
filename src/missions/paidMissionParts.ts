import type { ComponentType } from 'react'
import type { Scope } from '../backend/scope.ts'
import type { Mission } from './mission.ts'
import type { VndMissionInfo } from './vndMission.ts'

/** What a mission's page shows of payments. They build on missions, so the application brings it along. */
export interface PaidMissionParts {
  Section: ComponentType<{ mission: Mission; vnd: VndMissionInfo }>
  JoinBlockNotice: ComponentType<{ mission: Mission }>
  refresh: (scope: Scope) => void
}

/** Why a tester can't join a paid mission; all other reasons are those of every mission. */
export const isPaidJoinBlock = (code: string | undefined): boolean =>
  ['vnd_no_app', 'vnd_quota_yesterday', 'vnd_no_gold', 'vnd_no_gem', 'vnd_req_points', 'vnd_req_hearts', 'vnd_req_gold', 'vnd_req_streak']
    .includes(code ?? '')
