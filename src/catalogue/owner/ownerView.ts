import type { AppListing } from '../../records/appListing.ts'
import type { GroupProofCheck } from '../../records/appRecords.ts'
import { hasGroupProof } from '../../records/appRules.ts'

type OwnedApp = Pick<AppListing, 'pausedReason' | 'installCount' | 'canReopen' | 'proofStatus'>

/** What an app needs from its owner. The check comes later than the app, and may not come at all. */
export function ownerView(app: OwnedApp, check: GroupProofCheck | undefined) {
  /** Paused because the owner stayed away: only a report for another app opens it again. */
  const isInactivePause = app.pausedReason === 'inactive'
  const hasProof = check ? !check.needed || check.shotOk : hasGroupProof(app)
  return {
    isInactivePause,
    asksForGroupProof: !isInactivePause && (check ? check.needed : app.installCount === 0),
    canResume: isInactivePause ? app.canReopen : hasProof,
    isManualPending: check?.manualPending === true,
  }
}
