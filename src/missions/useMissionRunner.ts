import { useCallback } from 'react'
import { useScope } from '../backend/scope.ts'
import { useQuotaGuard } from '../quota/QuotaNotices.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { missionDetailProvider, refreshAfterMissionChange } from './missionSources.ts'

/** Runs an action that gives the text to confirm it with. Answers whether it succeeded. */
export type RunMissionAction = (action: () => Promise<string>) => Promise<boolean>

/** The actions of a mission's page, one at a time. */
export function useMissionRunner(missionId: string) {
  const scope = useScope()
  const isMounted = useIsMounted()
  const { showToast } = useToast()
  const { showActionError } = useQuotaGuard()
  const { run, isBusy } = useBusyAction(useCallback((error: unknown) => {
    if (isMounted()) showActionError(error)
    // It may have happened all the same, or something else has changed.
    void scope.refresh(missionDetailProvider(missionId))
  }, [scope, missionId, isMounted, showActionError]))
  const runMissionAction: RunMissionAction = useCallback((action) => run(async () => {
    const confirmation = await action()
    refreshAfterMissionChange(scope, missionId)
    if (!isMounted()) return
    showToast(confirmation)
    // What was answered stays locked until the mission comes anew.
    await scope.fetch(missionDetailProvider(missionId)).catch(() => undefined)
  }), [run, scope, missionId, isMounted, showToast])
  return { runMissionAction, isBusy: isBusy() }
}
