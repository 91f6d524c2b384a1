import { useAtomValue } from 'jotai'
import { useEffect } from 'react'
import {
  MdApps, MdGroups, MdLeaderboard, MdOutlineApps, MdOutlineGroups, MdOutlineLeaderboard, MdOutlineNotifications,
  MdOutlineToday, MdPerson, MdPersonOutline, MdRefresh, MdToday,
} from 'react-icons/md'
import { HomeWarnings } from '../accounts/HomeWarnings.tsx'
import { newCommunityPostProvider } from '../accounts/profile/communityPost.ts'
import { ProfileScreen } from '../accounts/profile/ProfileScreen.tsx'
import { ProfileLoadingView } from '../accounts/SignedOutViews.tsx'
import { deviceRegistrationProvider } from '../backend/deviceRegistration.ts'
import { refreshOnReturn } from '../backend/foregroundRefresh.ts'
import { homeTabProvider, strikeLockShownProvider } from '../backend/homeTabs.ts'
import { refreshAllSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { isGuestProvider } from '../backend/session.ts'
import { useSource } from '../backend/source.ts'
import { type UserProfile, userProfileProvider } from '../backend/userProfile.ts'
import { MyAppsTab } from '../catalogue/MyAppsTab.tsx'
import { TodayTab } from '../testing/TodayTab.tsx'
import { AppBar } from '../ui/controls/AppBar.tsx'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { NavigationBar } from '../ui/controls/NavigationBar.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { ProfileAvatar } from '../ui/controls/ProfileAvatar.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { ComingView } from './ComingView.tsx'
import { GuestHomeShell } from './GuestHomeShell.tsx'
import styles from './HomeShell.module.css'
import { LazyTabStack } from './LazyTabStack.tsx'
import { ScrollToTopTitle } from './ScrollToTopTitle.tsx'
import { useTabTaps } from './tabTaps.ts'

const profileTab = 4

export const HomeShell = () => (useAtomValue(isGuestProvider) ? <GuestHomeShell /> : <MemberHomeShell />)

function MemberHomeShell() {
  const t = useText()
  const scope = useScope()
  const { data: profile, error, isLoading, retry } = useSource(userProfileProvider)
  useSource(deviceRegistrationProvider)
  useEffect(() => refreshOnReturn(scope), [scope])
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

function MemberHome({ profile }: { profile: UserProfile }) {
  const t = useText()
  const scope = useScope()
  const tab = useAtomValue(homeTabProvider)
  const tapTab = useTabTaps(tab, (selected) => scope.set(homeTabProvider, selected))
  const newPost = useAtomValue(newCommunityPostProvider)
  useStrikeLockPage(profile)
  return (
    <div className={styles.shell}>
      {tab !== profileTab && <HomeAppBar tab={tab} profile={profile} />}
      {tab !== profileTab && <div className={styles.warnings}><HomeWarnings profile={profile} /></div>}
      <LazyTabStack
        selected={tab}
        tabs={[
          <TodayTab key="today" />, <MyAppsTab key="apps" />, <ComingView key="group" />, <ComingView key="ranking" />,
          <ProfileScreen key="profile" isTab />,
        ]}
      />
      <NavigationBar
        label={t('Trang chính', 'Home')}
        value={tab}
        onChange={tapTab}
        items={[
          { value: 0, label: t('Hôm nay', 'Today'), icon: <MdOutlineToday />, selectedIcon: <MdToday /> },
          {
            value: 1, label: t('App của tôi', 'My apps'), icon: <MdOutlineApps />, selectedIcon: <MdApps />,
            badge: profile.pendingReviews,
          },
          {
            value: 2, label: t('Test nhóm', 'Group test'), icon: profile.groupId ? <MdGroups /> : <MdOutlineGroups />,
            selectedIcon: <MdGroups />, badge: profile.groupNeedsRating,
          },
          { value: 3, label: t('Xếp hạng', 'Ranking'), icon: <MdOutlineLeaderboard />, selectedIcon: <MdLeaderboard /> },
          {
            value: profileTab, label: t('Hồ sơ', 'Profile'), icon: <MdPersonOutline />, selectedIcon: <MdPerson />,
            badge: profile.councilPending + (newPost ? 1 : 0),
          },
        ]}
      />
    </div>
  )
}

function HomeAppBar({ tab, profile }: { tab: number; profile: UserProfile }) {
  const t = useText()
  const scope = useScope()
  const { push } = useNavigation()
  const titles = [
    <ScrollToTopTitle key="today">{t('Hôm nay', 'Today')}</ScrollToTopTitle>,
    t('App của tôi', 'My apps'), t('Test nhóm', 'Group test'), t('Xếp hạng', 'Ranking'),
  ]
  const unread = profile.unreadNotifications
  return (
    <AppBar
      back={false}
      title={titles[tab]}
      actions={
        <>
          <IconButton icon={<MdRefresh />} label={t('Tải lại', 'Reload')} onClick={() => refreshAllSections(scope)} />
          <IconButton
            icon={<MdOutlineNotifications />} label={t('Thông báo', 'Notifications')}
            badge={unread < 100 ? unread : '99+'} onClick={() => void push('/notifications')}
          />
          <button
            type="button" aria-label={t('Hồ sơ', 'Profile')} className={`pressable ${styles.avatar}`}
            onClick={() => scope.set(homeTabProvider, profileTab)}
          >
            <ProfileAvatar profile={profile} radius={18} />
          </button>
        </>
      }
    />
  )
}

/** A locked member is led to the page that explains it, once, and only by what the server says now. */
function useStrikeLockPage(profile: UserProfile): void {
  const scope = useScope()
  const { push } = useNavigation()
  const isLocked = profile.strikeLockedUntil !== undefined && profile.answerOrigin === undefined
  useEffect(() => {
    if (!isLocked || scope.get(strikeLockShownProvider)) return
    scope.set(strikeLockShownProvider, true)
    void push('/strike-lock')
  }, [isLocked, scope, push])
}
