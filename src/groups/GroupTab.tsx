/*
 * Draws the group page from a single source, the overview, and decides which cards it calls for.
 * GroupTab handles loading, failure and refreshing; GroupTabContent takes over once there is an
 * overview and passes the taps on its cards to the actions made from it. A current group hides
 * both the queue and the ways to join, a queue hides the ways to join, and a recent group shows
 * below whichever of these is there.
 */
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import type { GroupOverview } from './group.ts'
import { HardcoreGroupCard, SelfRunGroupCard, StarterGroupCard } from './GroupKindCards.tsx'
import { myGroupStatusProvider } from './groupSources.ts'
import { CurrentGroupCard, RecentGroupCard } from './GroupTabCards.tsx'
import { MyQueueCard } from './MyQueueCard.tsx'
import { useGroupTabActions } from './useGroupTabActions.tsx'

/** The user's group, the queue that leads there, or the ways to join one. */
export function GroupTab() {
  const scope = useScope()
  const { data: overview, error, isLoading } = useSource(myGroupStatusProvider)
  // Serves the page's own refresh and the retry button. The profile is started but not awaited, so
  // the promise settles with the overview, and a failed fetch doesn't reject it.
  async function refreshGroupTab() {
    void scope.refresh(userProfileProvider)
    // With the members who wait.
    refreshSections(scope, ['group'])
    // What fails shows in the list.
    await scope.fetch(myGroupStatusProvider).catch(() => undefined)
  }
  // The error panel needs a missing overview: if a refresh fails while an overview is held, the
  // cards stay in place.
  return (
    <Page onRefresh={refreshGroupTab}>
      {isLoading && <SkeletonList count={3} header leadingSize={48} />}
      {!overview && error !== undefined && <ErrorRetryPanel scrollable error={error} onRetry={() => void refreshGroupTab()} />}
      {overview && <GroupTabContent overview={overview} />}
    </Page>
  )
}

/**
 * A component of its own, so that useGroupTabActions gets an overview that is surely there; as a
 * hook it can't be called behind a condition in GroupTab.
 */
function GroupTabContent({ overview }: { overview: GroupOverview }) {
  const actions = useGroupTabActions(overview)
  const { busy } = actions
  const { current, inQueue, recent } = overview
  return (
    <Content>
      {current && <CurrentGroupCard group={current} />}
      {!current && inQueue && (
        <MyQueueCard
          overview={overview} busy={busy} onLeave={() => void actions.leaveQueueFromTab()}
          onVote={(startNow) => void actions.voteQueueStart(startNow)} onChangeApp={() => void actions.changeQueuedApp()}
        />
      )}
      {!current && !inQueue && (
        <>
          <HardcoreGroupCard overview={overview} busy={busy} onJoin={() => void actions.joinQueueFromTab()} />
          {overview.mamNonEnabled && (
            <StarterGroupCard overview={overview} busy={busy} onJoin={() => void actions.joinStarterGroupFromTab()} />
          )}
          {overview.customEnabled && <SelfRunGroupCard overview={overview} />}
        </>
      )}
      {recent && <RecentGroupCard group={recent} />}
    </Content>
  )
}
