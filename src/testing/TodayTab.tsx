/*
 * Shows today's apps in a page that is pulled to refresh: a skeleton while the source loads, the
 * rows once there are apps, and an error panel only when an error left none to show. The pull and
 * the retry button run the same refresh. The scrolling element goes into the scope under
 * homeScrollControllerProvider, so code that has the scope can reach it.
 */
import { useAtomValue } from 'jotai'
import { useCallback } from 'react'
import { homeScrollControllerProvider } from '../backend/homeTabs.ts'
import { refreshAllSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import { useSource } from '../backend/source.ts'
import type { AppListing } from '../catalogue/appListing.ts'
import { todayAppsProvider, todayBundleProvider } from '../catalogue/todayBundle.ts'
import { isUiToggleOn } from '../core/kinds.ts'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { Content } from '../ui/controls/Page.tsx'
import { PullToRefresh } from '../ui/controls/PullToRefresh.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { buildTodaySections } from './todayApps.ts'
import { TodayAppRow } from './TodayAppRow.tsx'

/** Today's apps to test, and where the user stands with them. */
export function TodayTab() {
  const scope = useScope()
  const { data: apps, error, isLoading } = useSource(todayAppsProvider)
  // React detaches and attaches a ref function again when it changes, so a new one on each render
  // would keep writing null and then the element into the scope.
  const registerScroller = useCallback((element: HTMLElement | null) => {
    scope.set(homeScrollControllerProvider, element)
  }, [scope])
  const refreshTodayAppsList = useCallback(async () => {
    refreshAllSections(scope)
    // What fails shows in the list.
    await scope.fetch(todayBundleProvider).catch(() => undefined)
  }, [scope])
  return (
    <PullToRefresh ref={registerScroller} onRefresh={refreshTodayAppsList}>
      {isLoading && <SkeletonList count={6} header leadingSize={52} />}
      {apps && <TodayLists apps={apps} />}
      {!apps && error !== undefined && (
        <ErrorRetryPanel scrollable error={error} onRetry={() => void refreshTodayAppsList()} />
      )}
    </PullToRefresh>
  )
}

function TodayLists({ apps }: { apps: readonly AppListing[] }) {
  // Subscribed to the settings, so a changed toggle rebuilds the sections from the apps at hand,
  // with no fetch started here.
  const showTested = isUiToggleOn(useAtomValue(appSettingsProvider), 'testedToday')
  const sections = buildTodaySections(apps, [], showTested)
  return (
    <Content>
      {sections.normal.shown.map((app) => <TodayAppRow key={app.id} app={app} highlightOwn />)}
    </Content>
  )
}
