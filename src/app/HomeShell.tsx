/*
 * Chooses between the home of guests and that of members, and for members waits for the profile
 * before it draws the bars and tabs. The selected tab lives in `homeTabProvider`: the navigation
 * bar, the profile button and "back" write it, and the tab stack, the bars and the ranking refresh
 * follow it. Notifications run beside either home and start only when the scope's sources are at
 * rest. Effects that start something return its stop function, so a change of scope or user ends
 * the old work before new work begins.
 */
import { useAtomValue } from 'jotai'
import { useEffect } from 'react'
import {
  MdApps, MdGroups, MdLeaderboard, MdOutlineApps, MdOutlineGroups, MdOutlineLeaderboard, MdOutlineToday, MdPerson,
  MdPersonOutline, MdToday,
} from 'react-icons/md'
import { newCommunityPostProvider, refreshPostOnReturn } from '../accounts/profile/communityPost.ts'
import { ProfileLoadingView } from '../accounts/SignedOutViews.tsx'
import { deviceRegistrationProvider } from '../backend/deviceRegistration.ts'
import { refreshOnReturn } from '../backend/foregroundRefresh.ts'
import { homeTabProvider, strikeLockShownProvider } from '../backend/homeTabs.ts'
import { sourcesAtRest } from '../backend/insertedRows.ts'
import { type Scope, useScope } from '../backend/scope.ts'
import { isGuestProvider, signedInUserProvider } from '../backend/session.ts'
import { useSource } from '../backend/source.ts'
import { type UserProfile, userProfileProvider } from '../backend/userProfile.ts'
import { logFailure } from '../core/backendErrors.ts'
import { MyMissionsSection, NewMissionButton, SpecialMissionsSection } from '../missions/HomeSections.tsx'
import { useSomeNameGlows } from '../points/glowNames.ts'
import { refreshLeaderboards } from '../points/ranking/leaderboard.ts'
import { todayBundleProvider } from '../records/todayBundle.ts'
import { TodayTab } from '../testing/today/TodayTab.tsx'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { NavigationBar } from '../ui/controls/NavigationBar.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { ScrollerTopContext } from '../ui/controls/Scroller.tsx'
import { GlowPhaseScope } from '../ui/effects/GlowPhaseScope.tsx'
import { VouchAmbient } from '../ui/effects/VouchAmbient.tsx'
import { useBackHandler, useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { GiftChestOverlayHost } from './GiftChestOverlayHost.tsx'
import { GuestHomeShell } from './GuestHomeShell.tsx'
import { HomeAppBar } from './HomeAppBar.tsx'
import styles from './HomeShell.module.css'
import { HomeWarnings } from './HomeWarnings.tsx'
import { LazyTabStack } from './LazyTabStack.tsx'
import { LoadedView } from './LoadedView.tsx'
import { useTabTaps } from './tabTaps.ts'

/**
 * These loaders stand outside the components because `LoadedView` keeps loaded views under the
 * function itself. A function made anew in a render would miss what was kept and load again on the
 * next mount.
 */
const loadMyApps = async () => (await import('../catalogue/MyAppsTab.tsx')).MyAppsTab
const loadGroups = async () => (await import('../groups/GroupTab.tsx')).GroupTab
const loadRanking = async () => (await import('../points/ranking/LeaderboardScreen.tsx')).LeaderboardScreen
const loadProfile = async () => (await import('./profile/ProfileScreen.tsx')).ProfileScreen

/**
 * The notifications hook comes before the choice, so it stays mounted when a guest becomes a
 * member; its effect then restarts with the new role.
 */
export function HomeShell() {
  useNotifications()
  return useAtomValue(isGuestProvider) ? <GuestHomeShell /> : <MemberHomeShell />
}

/**
 * A profile wins over an error: the retry panel appears only when loading has ended and there is
 * no profile to show. If there is no error either, the panel gets one of its own, so it has
 * something to tell.
 */
function MemberHomeShell() {
  const t = useText()
  const scope = useScope()
  const { data: profile, error, isLoading, retry } = useSource(userProfileProvider)
  // Nothing is drawn from this source; it is read here so that it is in use for as long as the
  // member home is mounted.
  useSource(deviceRegistrationProvider)
  useEffect(() => {
    // Each entry must be a function that ends what it began, since the cleanup calls all of them.
    // The empty listener is enough for Jotai to keep the bundle mounted.
    const stops = [
      refreshOnReturn(scope), refreshPostOnReturn(scope),
      // Today's apps load along with the profile, and stay whichever tab is shown.
      scope.store.sub(todayBundleProvider, () => undefined),
    ]
    return () => stops.forEach((stop) => stop())
  }, [scope])
  if (isLoading) return <ProfileLoadingView />
  if (profile) return <MemberHome profile={profile} />
  return (
    <Page title={t('Quorvel 12 tester', 'Quorvel 12 testers')}>
      <ErrorRetryPanel
        error={error ?? new Error(t('Không tạo được hồ sơ.', 'Could not create profile.'))}
        onRetry={retry}
      />
    </Page>
  )
}

/**
 * Lays out the home around one selected tab. The warnings travel down through `ScrollerTopContext`
 * and appear at the top of the shown tab's scroller; the profile tab resets that context to
 * `undefined` and so has none. The app bar is left out there as well. The profile's badge is a
 * sum: two pending council cases and a new post give 3.
 */
function MemberHome({ profile }: { profile: UserProfile }) {
  const t = useText()
  const scope = useScope()
  const tab = useAtomValue(homeTabProvider)
  const tapTab = useTabTaps(tab, (selected) => scope.set(homeTabProvider, selected))
  const newPost = useAtomValue(newCommunityPostProvider)
  const someNameGlows = useSomeNameGlows()
  // An opened tab stays mounted, so coming back to it would not load anything by itself. This
  // effect runs on each entry, and also at mount if the ranking is already selected. Nothing waits
  // for the result.
  useEffect(() => { if (tab === 'ranking') void refreshLeaderboards(scope) }, [tab, scope])
  // The handler is active only away from the first tab. From "group", "back" selects "today"; from
  // "today" it passes on to the navigation.
  useBackHandler(tab !== 'today', () => scope.set(homeTabProvider, 'today'))
  useStrikeLockPage(profile)
  return (
    <div className={styles.shell}>
      {tab !== 'profile' && (
        <HomeAppBar tab={tab} profile={profile} onOpenProfile={() => scope.set(homeTabProvider, 'profile')} />
      )}
      <div className={styles.body}>
        <ScrollerTopContext value={<HomeWarnings profile={profile} />}>
          <LazyTabStack
            selected={tab}
            tabs={{
              today: <GlowPhaseScope enabled={someNameGlows}><TodayTab missions={<SpecialMissionsSection />} /></GlowPhaseScope>,
              myApps: <LoadedView load={loadMyApps} props={{ missions: <MyMissionsSection />, newMission: <NewMissionButton /> }} />,
              group: <LoadedView load={loadGroups} />,
              ranking: <GlowPhaseScope enabled={someNameGlows}><LoadedView load={loadRanking} /></GlowPhaseScope>,
              profile: <ScrollerTopContext value={undefined}><LoadedView load={loadProfile} props={{ isTab: true }} /></ScrollerTopContext>,
            }}
          />
        </ScrollerTopContext>
        {profile.strikeLockedUntil && tab !== 'group' && (
          <div className={styles.ambience} data-below-bar={tab === 'profile' || undefined}><VouchAmbient faint /></div>
        )}
        <GiftChestOverlayHost />
      </div>
      <NavigationBar
        label={t('Trang chính', 'Home')}
        value={tab}
        onChange={tapTab}
        items={[
          { value: 'today', label: t('Hôm nay', 'Today'), icon: <MdOutlineToday />, selectedIcon: <MdToday /> },
          {
            value: 'myApps', label: t('App của tôi', 'My apps'), icon: <MdOutlineApps />, selectedIcon: <MdApps />,
            badge: profile.pendingReviews,
          },
          {
            value: 'group', label: t('Test nhóm', 'Group test'), icon: profile.groupId ? <MdGroups /> : <MdOutlineGroups />,
            selectedIcon: <MdGroups />, badge: profile.groupNeedsRating,
          },
          { value: 'ranking', label: t('Xếp hạng', 'Ranking'), icon: <MdOutlineLeaderboard />, selectedIcon: <MdLeaderboard /> },
          {
            value: 'profile', label: t('Hồ sơ', 'Profile'), icon: <MdPersonOutline />, selectedIcon: <MdPerson />,
            badge: profile.councilPending + (newPost ? 1 : 0),
          },
        ]}
      />
    </div>
  )
}

/** For members and for guests with a session. */
function useNotifications(): void {
  const scope = useScope()
  const isSignedIn = useAtomValue(signedInUserProvider) !== undefined
  const isGuest = useAtomValue(isGuestProvider)
  // A change of user role or scope runs the cleanup first, so two sets of notifications don't run
  // side by side. Without a signed-in user nothing is started.
  useEffect(() => (isSignedIn ? startNotificationsLater(scope, isGuest) : undefined), [scope, isSignedIn, isGuest])
}

/** Neither the inbox nor messages belong to the home's first content, so even their code comes after it. */
function startNotificationsLater(scope: Scope, isGuest: boolean): () => void {
  // The start has to wait for the sources and an import, so the stop may come first. The flag then
  // keeps the notifications from starting at all, while `stop` is still the empty function and can
  // be called without harm.
  let isStopped = false
  let stop = () => {}
  // The one `catch` at the end covers the wait, the import and the start itself. A failure is
  // logged and the home goes on without notifications.
  sourcesAtRest(scope).then(() => import('../notifications/startNotifications.ts')).then(({ startNotifications }) => {
    if (!isStopped) stop = startNotifications(scope, isGuest)
  }).catch((error: unknown) => logFailure('Notifications', error))
  return () => {
    isStopped = true
    stop()
  }
}

/** A locked member is led to the page that explains it, once, and only by what the server says now. */
function useStrikeLockPage(profile: UserProfile): void {
  const scope = useScope()
  const { push } = useNavigation()
  // A profile with an `answerOrigin` does not count, even if it carries a lock. When a locked
  // profile without one follows, this turns from false to true and the effect below runs.
  const isLocked = profile.strikeLockedUntil !== undefined && profile.answerOrigin === undefined
  useEffect(() => {
    // The mark lives in the scope, not in the component, so a home that is mounted again in the
    // same scope does not open the page a second time. It is set before the push, so a further run
    // of the effect already finds it.
    if (!isLocked || scope.get(strikeLockShownProvider)) return
    scope.set(strikeLockShownProvider, true)
    void push('/strike-lock')
  }, [isLocked, scope, push])
}
