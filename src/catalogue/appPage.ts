import { createContext, createElement, type ReactNode, useCallback, useContext, useMemo } from 'react'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useQuotaGuard } from '../quota/QuotaNotices.tsx'
import { useBusyAction } from '../ui/useBusyAction.ts'

type Action = () => Promise<unknown>

/** What the page of one app gives to the blocks on it: `const { busy, runAppPageAction } = useAppPage()`. */
export interface AppPage {
  readonly appId: string
  /** An action of the page is running: whatever would start another one is switched off. */
  readonly busy: boolean
  /**
   * Runs one action at a time, shows its failure, and reads again what it may have changed, the app among it.
   * Gives true once it has succeeded; false when it failed, or when another one was running.
   */
  readonly runAppPageAction: (action: Action) => Promise<boolean>
  /** The same for work that changes nothing on the server, like a question to the phone: nothing is read again. */
  readonly runWithBusyFlag: (action: Action) => Promise<boolean>
}

const AppPageContext = createContext<AppPage | undefined>(undefined)

export function useAppPage(): AppPage {
  const page = useContext(AppPageContext)
  if (!page) throw new Error('useAppPage needs an AppPageProvider above it')
  return page
}

export function AppPageProvider({ appId, children }: { appId: string; children: ReactNode }) {
  const scope = useScope()
  const { showActionError } = useQuotaGuard()
  const { run, isBusy } = useBusyAction(showActionError)
  const busy = isBusy()
  const runAppPageAction = useCallback((action: Action) => run(async () => {
    await action()
    refreshSections(scope, ['today', 'profile', 'reports', 'group', 'council', 'device'], appId)
  }), [appId, run, scope])
  const page = useMemo(
    () => ({ appId, busy, runAppPageAction, runWithBusyFlag: run }),
    [appId, busy, runAppPageAction, run],
  )
  return createElement(AppPageContext, { value: page }, children)
}
