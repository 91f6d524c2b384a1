import { MissionDetailScreen } from './MissionDetailScreen.tsx'

const none = () => null

/** For tests: the page of mission "m", without what payments add to it. */
export const MissionPage = () => (
  <MissionDetailScreen missionId="m" paidParts={{ Section: none, JoinBlockNotice: none, refresh: () => undefined }} />
)
