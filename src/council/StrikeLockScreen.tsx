import { MdLockOutline } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'

/** Tells a locked member until when, and what is still possible. */
export function StrikeLockScreen() {
  const t = useText()
  const { canPop, pop, go } = useNavigation()
  const profile = useSource(userProfileProvider).data
  const lockedUntil = profile?.strikeLockedUntil && formatTimeDayMonth(profile.strikeLockedUntil)
  return (
    <Page>
      <EmptyStateView
        icon={<MdLockOutline />}
        title={t('Tài khoản đang bị khóa', 'Your account is locked')}
        subtitle={
          <>
            {lockedUntil && <>{t(`Khóa tới ${lockedUntil}`, `Locked until ${lockedUntil}`)}<br /></>}
            {profile && (
              <strong className="danger">
                {profile.strikes.length}/{profile.strikeLimit} {t('cảnh báo', 'strikes')}<br />
              </strong>
            )}
            {t(
              'Bạn vẫn test app trong nhóm của mình được. Test app khác, đăng / mở app và bỏ phiếu Hội đồng tạm ngưng tới khi hết khóa.',
              'You can still test the apps in your group. Testing other apps, adding / reopening apps and Council voting are paused until the lock ends.',
            )}
          </>
        }
        actionLabel={t('Đóng', 'Close')}
        onAction={() => (canPop() ? pop() : go('/'))}
      />
    </Page>
  )
}
