/*
 * Full-page notice for a locked account: when the lock ends, how many strikes there are, what
 * still works and where to ask for help. The profile comes from its provider, and the fixed parts
 * render even before it has loaded, with the end time and the count left out. The close buttons
 * and the group button leave through the same function, which pops the screen or falls back to the
 * home route. The group button also writes the chosen home tab to the shared scope before it
 * leaves.
 */
import { MdClose, MdGroups } from 'react-icons/md'
import { chatGroups, facebookGroup } from '../accounts/profile/communityLinks.ts'
import { homeTabProvider } from '../backend/homeTabs.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { useOpenExternalLink } from '../ui/externalLink.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { StrikeExplainerButton } from './StrikeExplainer.tsx'
import { StrikeLockEmblem } from './StrikeLockEmblem.tsx'
import styles from './StrikeLockScreen.module.css'
import { VouchButton } from './StrikesCard.tsx'

/** Tells a locked member until when, what is still possible, and who can help. */
export function StrikeLockScreen() {
  const t = useText()
  const scope = useScope()
  const { canPop, pop, go } = useNavigation()
  const profile = useSource(userProfileProvider).data
  // Falsy while the profile is missing or holds no lock time, and the "Locked until" line is then
  // left out.
  const lockedUntil = profile?.strikeLockedUntil && formatTimeDayMonth(profile.strikeLockedUntil)
  // When this screen was opened directly there is nothing beneath it to pop, so the home route
  // takes its place.
  const close = () => (canPop() ? pop() : go('/'))
  // The tab is set before the screen closes, so home finds the group already selected. A pop
  // returns to whatever screen lies beneath, which need not be home.
  function testMyGroup() {
    scope.set(homeTabProvider, 'group')
    close()
  }
  // Without a profile VouchButton gets an empty list and therefore leads to a new request. The
  // last button depends on groupId: undefined, which includes a profile that has not loaded, gives
  // a second Close, and any other value gives the way to the group.
  return (
    <Page back={false} actions={<Button kind="text" icon={<MdClose />} onClick={close}>{t('Đóng', 'Close')}</Button>}>
      <Content gap={14} className={styles.screen}>
        <StrikeLockEmblem size={200} animate />
        <h1 className="headline-small">{t('Tài khoản đang bị khóa', 'Your account is locked')}</h1>
        {lockedUntil && <p className="title-medium">{t(`Khóa tới ${lockedUntil}`, `Locked until ${lockedUntil}`)}</p>}
        {profile && (
          <div className={styles.strikes}>
            <b className="danger">
              {t(`${profile.strikes.length}/${profile.strikeLimit} cảnh báo`, `${profile.strikes.length}/${profile.strikeLimit} strikes`)}
            </b>
            <StrikeExplainerButton strikeLimit={profile.strikeLimit} />
          </div>
        )}
        <p>
          {t(
            'Bạn vẫn test app trong nhóm của mình được. Test app khác, đăng / mở app và bỏ phiếu Hội đồng tạm ngưng tới khi hết khóa.',
            'You can still test the apps in your group. Testing other apps, adding / reopening apps and Council voting are paused until the lock ends.',
          )}
        </p>
        <VouchButton strikes={profile?.strikes ?? []} kind="filled" />
        <p className="body-small muted">
          {t(
            'Nhờ mọi người trong nhóm Facebook / Zalo bảo lãnh để gỡ bớt cảnh báo:',
            'Ask people in the Facebook / Zalo group to vouch for you and clear a strike:',
          )}
        </p>
        <div className={styles.groups}>
          {[facebookGroup, chatGroups.whatsapp, chatGroups.zalo].map((group) => <CommunityLinkButton key={group.name} group={group} />)}
        </div>
        {profile?.groupId === undefined
          ? <Button kind="text" onClick={close}>{t('Đóng', 'Close')}</Button>
          : <Button kind="text" icon={<MdGroups />} onClick={testMyGroup}>{t('Vào test nhóm', 'Go test my group')}</Button>}
      </Content>
    </Page>
  )
}

/**
 * The prop type is taken from facebookGroup, so the other entries passed in must have the same
 * fields. The aria-label replaces the button's content for screen readers, which then read the
 * description instead of the name; the logo has an empty alt because it adds nothing to either.
 */
function CommunityLinkButton({ group: { logo, name, vi, en, address } }: { group: typeof facebookGroup }) {
  const t = useText()
  const openCommunityLink = useOpenExternalLink()
  return (
    <button type="button" title={t(vi, en)} aria-label={t(vi, en)} className={`pressable ${styles.group}`} onClick={() => void openCommunityLink(address)}>
      <img src={logo} alt="" width={20} height={20} /><span className={styles.name}>{name}</span>
    </button>
  )
}
