/*
 * Joins the mission screens with the payment blocks, which are handed over as props, so the
 * screens get them from here.
 */
import { MissionDetailScreen } from '../missions/MissionDetailScreen.tsx'
import type { Mission } from '../missions/mission.ts'
import { NewMissionScreen } from '../missions/NewMissionScreen.tsx'
import type { PaidMissionParts } from '../missions/paidMissionParts.ts'
import { CreatePaidMissionEntry, PaidMissionSection, VndJoinBlockNotice } from '../payments/PaidMissionBlocks.tsx'
import { myVndProvider } from '../payments/vndSources.ts'

/**
 * Built once outside the component, so each render passes the same object. `refresh` drops the
 * promise, so a caller can't wait for the new data.
 */
const paidParts: PaidMissionParts = {
  Section: PaidMissionSection, JoinBlockNotice: VndJoinBlockNotice, refresh: (scope) => void scope.refresh(myVndProvider),
}

/** The pages of missions with what payments add to them. */
export const MissionPage = ({ missionId }: { missionId: string }) => <MissionDetailScreen missionId={missionId} paidParts={paidParts} />

export const NewMissionPage = ({ appId, earlier }: { appId: string; earlier: Mission | undefined }) => (
  <NewMissionScreen appId={appId} earlier={earlier} otherKinds={<CreatePaidMissionEntry appId={appId} />} />
)
