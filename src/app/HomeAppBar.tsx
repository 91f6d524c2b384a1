/*
 * Renders the bar above the home tabs, with a title and buttons that depend on the selected tab
 * and the settings. Badge numbers are read from shared atoms, so the bar follows them without its
 * parent passing them in. Notifications and cleanup open routes, while the profile is opened by
 * the parent through onOpenProfile.
 */
import { useAtomValue } from 'jotai'
import type { ReactNode } from 'react'
import { MdCleaningServices, MdOutlineNotifications } from 'react-icons/md'
import type { HomeTab } from '../backend/homeTabs.ts'
import { refreshAllSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import type { UserProfile } from '../backend/userProfile.ts'
import { isUiToggleOn } from '../core/kinds.ts'
import { GroupTabTitle } from '../groups/GroupTabTitle.tsx'
import { BugReportButton } from '../notifications/BugReportButton.tsx'
import { unreadNotificationCountProvider } from '../notifications/inbox/unreadCounts.ts'
import { LeaderboardTitleRow } from '../points/ranking/LeaderboardTitleRow.tsx'
import { cleanupBadgeProvider } from '../records/cleanupBadge.ts'
import { AppBar } from '../ui/controls/AppBar.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { ProfileAvatar } from '../ui/controls/ProfileAvatar.tsx'
import { RefreshButton } from '../ui/controls/RefreshButton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './HomeShell.module.css'
import { ScrollToTopTitle } from './ScrollToTopTitle.tsx'

/**
 * The profile tab is left out, so a caller has to rule it out before rendering this bar. A tab
 * added to HomeTab needs a title and a report name below, or type checking fails.
 */
type TabWithBar = Exclude<HomeTab, 'profile'>

/** The names under which the tabs appear in bug reports. */
const reportNames = { today: 'today', myApps: 'my_apps', group: 'group', ranking: 'ranking' }

interface HomeAppBarProps {
  tab: TabWithBar
  profile: UserProfile
  onOpenProfile: () => void
}

export function HomeAppBar({ tab, profile, onOpenProfile }: HomeAppBarProps) {
  const t = useText()
  const scope = useScope()
  const { push } = useNavigation()
  const unreadNotifications = useAtomValue(unreadNotificationCountProvider)
  const settings = useAtomValue(appSettingsProvider)
  // Elements for all four titles are created on each render, but only the selected one is mounted,
  // so the hooks of the others don't run.
  const titles: Record<TabWithBar, ReactNode> = {
    today: <ScrollToTopTitle>{t('Hôm nay', 'Today')}</ScrollToTopTitle>,
    myApps: t('App của tôi', 'My apps'),
    group: <GroupTabTitle />,
    ranking: <LeaderboardTitleRow />,
  }
  // The bug report button and the refresh button share one place: with 'bugButton' on, the bar
  // offers no refresh. The cleanup button needs both today's tab and its own toggle.
  return (
    <AppBar
      back={false}
      title={titles[tab]}
      actions={
        <>
          {tab === 'today' && isUiToggleOn(settings, 'cleanupButton') && <CleanupButton />}
          {isUiToggleOn(settings, 'bugButton')
            ? <BugReportButton from={reportNames[tab]} />
            : <RefreshButton onRefresh={() => refreshAllSections(scope)} />}
          <IconButton
            icon={<MdOutlineNotifications />} label={t('Thông báo', 'Notifications')}
            badge={unreadNotifications} onClick={() => void push('/notifications')}
          />
          <button
            type="button" aria-label={t('Hồ sơ', 'Profile')} className={`pressable ${styles.avatar}`} onClick={onOpenProfile}
          >
            <ProfileAvatar profile={profile} radius={18} />
          </button>
        </>
      }
    />
  )
}

/**
 * A component of its own, so the cleanup badge is subscribed to only while the button is shown.
 */
function CleanupButton() {
  const t = useText()
  const { push } = useNavigation()
  // The count is the badge's number and stillInstalled only picks its colour: when false, the
  // badge takes the outline colour, and otherwise IconButton's default applies.
  const { count, stillInstalled } = useAtomValue(cleanupBadgeProvider)
  return (
    <IconButton
      icon={<MdCleaningServices />} label={t('App cần xóa', 'Apps to remove')}
      badge={count} badgeColor={stillInstalled ? undefined : 'var(--outline)'} onClick={() => void push('/cleanup')}
    />
  )
}
