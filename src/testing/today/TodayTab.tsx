/*
 * Loads the apps of the day and chooses between skeleton, lists and error panel. Apps that are
 * already there win over an error, so a failed refresh leaves the lists standing and
 * `TodayFreshnessLine` reports it. The reward listeners wrap the lists and therefore run just
 * while there are apps to show. Pulling down and the retry button share one refresh.
 */
import { type ReactNode, useCallback, useEffect } from 'react'
import { phone } from '#phone'
import { homeScrollControllerProvider } from '../../backend/homeTabs.ts'
import { refreshAllSections, refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { GemEarnedListener } from '../../points/rewards/GemEarnedListener.tsx'
import { PointLedgerListener } from '../../points/rewards/PointLedgerListener.tsx'
import { todayAppsProvider, todayBundleProvider } from '../../records/todayBundle.ts'
import { ErrorRetryPanel } from '../../ui/controls/ErrorRetryPanel.tsx'
import { Page } from '../../ui/controls/Page.tsx'
import { SkeletonList } from '../../ui/controls/Skeleton.tsx'
import { TodayLists } from './TodayLists.tsx'

/** Today's apps to test, and where the user stands with them. `missions` stands between the two. */
export function TodayTab({ missions }: { missions?: ReactNode }) {
  const scope = useScope()
  const { data: apps, error, isLoading } = useSource(todayAppsProvider)
  // Keeps its identity between renders, because React calls a changed ref callback again, first
  // with null and then with the element. The null on unmount clears the atom, so nobody scrolls an
  // element that is gone.
  const registerScroller = useCallback((element: HTMLElement | null) => {
    scope.set(homeScrollControllerProvider, element)
  }, [scope])
  const refreshTodayAppsList = useCallback(async () => {
    // Started without waiting for it. The returned promise follows the bundle alone, so slower
    // sections don't hold up the end of the pull.
    void refreshAllSections(scope)
    // What fails shows in the list.
    await scope.fetch(todayBundleProvider).catch(() => undefined)
  }, [scope])
  // Apps may have been installed or removed in the meantime.
  useEffect(() => phone.onForegroundChange((isForeground) => {
    // Reads the 'device' section again and nothing else; coming back to the app doesn't trigger
    // the full refresh.
    if (isForeground) refreshSections(scope, ['device'])
  }), [scope])
  return (
    <Page scrollerRef={registerScroller} onRefresh={refreshTodayAppsList}>
      {isLoading && <SkeletonList count={6} header leadingSize={52} />}
      {apps && (
        <PointLedgerListener>
          <GemEarnedListener><TodayLists apps={apps} missions={missions} /></GemEarnedListener>
        </PointLedgerListener>
      )}
      {!apps && error !== undefined && (
        <ErrorRetryPanel scrollable error={error} onRetry={() => void refreshTodayAppsList()} />
      )}
    </Page>
  )
}
