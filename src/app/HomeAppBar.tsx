import { useAtomValue } from 'jotai'
import { MdCleaningServices, MdOutlineNotifications, MdRefresh } from 'react-icons/md'
import { refreshAllSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import type { UserProfile } from '../backend/userProfile.ts'
import { cleanupBadgeProvider } from '../catalogue/cleanupBadge.ts'
import { isUiToggleOn } from '../core/kinds.ts'
import { BugReportButton } from '../notifications/BugReportButton.tsx'
import { AppBar } from '../ui/controls/AppBar.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { ProfileAvatar } from '../ui/controls/ProfileAvatar.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './HomeShell.module.css'
import { ScrollToTopTitle } from './ScrollToTopTitle.tsx'

/** The names under which the tabs with this bar appear in bug reports. */
const tabKeys = ['today', 'my_apps', 'group', 'ranking'] as const

interface HomeAppBarProps {
  tab: number
  profile: UserProfile
  onOpenProfile: () => void
}

export function HomeAppBar({ tab, profile, onOpenProfile }: HomeAppBarProps) {
  const t = useText()
  const scope = useScope()
  const { push } = useNavigation()
  const settings = useAtomValue(appSettingsProvider)
  const titles = [
    <ScrollToTopTitle key="today">{t('Hôm nay', 'Today')}</ScrollToTopTitle>,
    t('App của tôi', 'My apps'), t('Test nhóm', 'Group test'), t('Xếp hạng', 'Ranking'),
  ]
  return (
    <AppBar
      back={false}
      title={titles[tab]}
      actions={
        <>
          {tab === 0 && isUiToggleOn(settings, 'cleanupButton') && <CleanupButton />}
          {isUiToggleOn(settings, 'bugButton')
            ? <BugReportButton from={tabKeys[tab] ?? 'today'} />
            : <IconButton icon={<MdRefresh />} label={t('Tải lại', 'Reload')} onClick={() => refreshAllSections(scope)} />}
          <IconButton
            icon={<MdOutlineNotifications />} label={t('Thông báo', 'Notifications')}
            badge={profile.unreadNotifications} onClick={() => void push('/notifications')}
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

function CleanupButton() {
  const t = useText()
  const { push } = useNavigation()
  const { count, stillInstalled } = useAtomValue(cleanupBadgeProvider)
  return (
    <IconButton
      icon={<MdCleaningServices />} label={t('App cần xóa', 'Apps to remove')}
      badge={count} badgeColor={stillInstalled ? undefined : 'var(--outline)'} onClick={() => void push('/cleanup')}
    />
  )
}
