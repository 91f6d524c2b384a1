/*
 * Draws the menu of the profile: entries that lead to the member's own pages, a donation card
 * while donations are taken, and the settings with signing out and account deletion. Texts and
 * most conditions come from the profile that is handed in, while unread counts and the payment
 * switches are read from shared providers. Signing out and deleting are callbacks, so the caller
 * runs them and reports their progress back through the two flags. The entries that open a page
 * share one tile, which pushes its path onto the navigation.
 */
import { useAtomValue } from 'jotai'
import { Children, Fragment, type ReactNode } from 'react'
import {
  MdAdminPanelSettings, MdChecklist, MdChevronRight, MdDeleteForever, MdGavel, MdInsights, MdLogout, MdMenuBook,
  MdOutlineFlag, MdOutlineForum, MdOutlineMenuBook, MdOutlineNotifications, MdOutlineRateReview,
} from 'react-icons/md'
import { onboardingPointsEarned } from '../../accounts/onboarding/steps.ts'
import { adminText, councilText, hubText, notificationsText, pendingReviewsText, reportsText } from '../../accounts/profile/menuTexts.ts'
import { AppearanceTile, LanguageTile } from '../../accounts/SettingsTiles.tsx'
import { useSource } from '../../backend/source.ts'
import { onboardingStepPoints, onboardingTotalPoints, type UserProfile } from '../../backend/userProfile.ts'
import type { PagePath } from '../../core/paths.ts'
import { unreadBugReplyCountProvider, unreadNotificationCountProvider } from '../../notifications/inbox/unreadCounts.ts'
import { VndPayoutCard } from '../../payments/VndPayoutCard.tsx'
import { donateEnabledProvider, emptyVndBadge, myVndBadgeProvider, vndEnabledProvider } from '../../payments/vndSources.ts'
import { Badge } from '../../ui/controls/Badge.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { Divider } from '../../ui/controls/Divider.tsx'
import { DonateCard } from '../../ui/controls/DonateCard.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'

interface ProfileAccountMenuProps {
  profile: UserProfile
  /** An action of the profile is running. */
  busy: boolean
  /**
   * Kept apart from `busy`: it exchanges the icon of the sign-out entry for a ring, while `busy`
   * disables the deletion entry.
   */
  isSigningOut: boolean
  onSignOut: () => void
  onDelete: () => void
}

/**
 * The flags and callbacks are gathered in `actions` and passed on unread, so a new action needs a
 * change only in the props and in SettingsCard.
 */
export function ProfileAccountMenu({ profile, ...actions }: ProfileAccountMenuProps) {
  const takesDonations = useAtomValue(donateEnabledProvider)
  return (
    <>
      <PersonalCard profile={profile} />
      {takesDonations && <DonateCard isNew={profile.donateBadge} />}
      <SettingsCard profile={profile} {...actions} />
    </>
  )
}

/**
 * The payments entry and the review entry depend on conditions; the latter needs at least one app
 * of the member's own. A hidden entry arrives in MenuCard as false, which `Children.toArray`
 * leaves out, so no dividing line is drawn for it.
 */
function PersonalCard({ profile }: { profile: UserProfile }) {
  const t = useText()
  const { pendingReviews, councilPending } = profile
  const unreadNotifications = useAtomValue(unreadNotificationCountProvider)
  const unreadReplies = useAtomValue(unreadBugReplyCountProvider)
  // Payments show only while they are switched on and no mission report is missing: one missing
  // report hides the entry. The hook has to stay the first operand, since behind the `&&` it would
  // be called in some renders and skipped in others, which React doesn't allow.
  const hasPaidMissions = useAtomValue(vndEnabledProvider) && profile.missionReportsMissing === 0
  return (
    <MenuCard>
      <PlaceTile
        path="/notifications" icon={<MdOutlineNotifications />} count={unreadNotifications}
        title={t('Thông báo', 'Notifications')} subtitle={notificationsText(t, unreadNotifications)}
      />
      <PlaceTile
        path="/hub" icon={<MdInsights />} title={t('My Hub — thống kê của tôi', 'My Hub — my stats')}
        subtitle={hubText(t, profile)}
      />
      <PlaceTile
        path="/onboarding" icon={<MdOutlineFlag />} title="Onboarding"
        subtitle={`${onboardingPointsEarned(profile)}/${onboardingTotalPoints}${t(' điểm thưởng', ' starter points')}`}
      />
      <PlaceTile
        path="/reports/mine" icon={<MdChecklist />} title={t('Báo cáo test của tôi', 'My test reports')}
        subtitle={reportsText(t, profile)}
      />
      {hasPaidMissions && <PaymentsTile />}
      <PlaceTile
        path="/bug-reports" icon={<MdOutlineForum />} count={unreadReplies} title={t('Báo lỗi đã gửi', 'My reports')}
        subtitle={unreadReplies > 0
          ? t('Có trả lời mới', 'New reply')
          : t('Xem admin trả lời, trao đổi thêm (gửi được ảnh)', 'See admin replies and follow up (images allowed)')}
      />
      {profile.myAppsCount > 0 && (
        <PlaceTile
          path="/reports/inbox" icon={<MdOutlineRateReview />} count={pendingReviews}
          title={t('Duyệt báo cáo về app của tôi', 'Review reports on my apps')} subtitle={pendingReviewsText(t, pendingReviews)}
        />
      )}
      <PlaceTile
        path="/council" icon={<MdGavel />} count={councilPending}
        title={t('Hội đồng Người Phán Xử', 'Judgement council')} subtitle={councilText(t, profile)}
      />
    </MenuCard>
  )
}

/** Asks only while there are paid missions. */
function PaymentsTile() {
  // While there is no data, the empty badge takes its place, so the card has a value from the
  // first render.
  return <VndPayoutCard badge={useSource(myVndBadgeProvider).data ?? emptyVndBadge} />
}

/**
 * What an administrator sees differs in two entries: the admin panel is added and account deletion
 * is left out. Deletion is disabled while another profile action runs.
 */
function SettingsCard({ profile, busy, isSigningOut, onSignOut, onDelete }: ProfileAccountMenuProps) {
  const t = useText()
  // These three are added up for the badge of the admin panel: 2 proofs, 1 completion and 3 hidden
  // apps show as 6.
  const { adminPendingProofs, adminPendingCompletion, adminHiddenApps } = profile
  // The reward is named only until the rules are accepted; after that the icon and the subtitle
  // change.
  const points = onboardingStepPoints.rules
  return (
    <MenuCard>
      <PlaceTile
        path="/rules" icon={profile.rulesAcceptedAt ? <MdOutlineMenuBook /> : <MdMenuBook className="accent" />}
        title={t('Luật chơi & câu hỏi thường gặp', 'Rules & FAQ')}
        subtitle={profile.rulesAcceptedAt
          ? t('Đã đồng ý luật chơi', 'Rules accepted')
          : t(`Đồng ý luật chơi để nhận +${points} điểm`, `Accept the rules to get +${points} points`)}
      />
      <AppearanceTile />
      <LanguageTile />
      {profile.isAdmin && (
        <PlaceTile
          path="/admin" icon={<MdAdminPanelSettings />} title="Admin panel" subtitle={adminText(t, profile)}
          count={adminPendingProofs + adminPendingCompletion + adminHiddenApps}
        />
      )}
      <ListTile
        danger icon={isSigningOut ? <ProgressRing size={20} stroke={2} /> : <MdLogout />} title={t('Đăng xuất', 'Sign out')}
        onClick={onSignOut}
      />
      {!profile.isAdmin && (
        <ListTile
          danger disabled={busy} icon={<MdDeleteForever />} title={t('Xóa tài khoản', 'Delete account')}
          subtitle={t('Xóa vĩnh viễn hồ sơ, điểm, app, báo cáo', 'Permanently delete profile, points, apps, reports')}
          onClick={onDelete}
        />
      )}
    </MenuCard>
  )
}

/** Entries with a thin line between them. */
const MenuCard = ({ children }: { children: ReactNode }) => (
  <Card flush>
    {Children.toArray(children).map((entry, index) => (
      // oxlint-disable-next-line react/no-array-index-key
      <Fragment key={index}>{index > 0 && <Divider inset={56} />}{entry}</Fragment>
    ))}
  </Card>
)

/**
 * What one entry needs. `path` is typed as a page path, so a plain string is refused when
 * compiling.
 */
interface PlaceTileProps {
  path: PagePath
  icon: ReactNode
  title: string
  subtitle: string
  /** What waits there. */
  count?: number
}

/**
 * A count above zero becomes the badge's text, 3 as "3"; zero gives false in place of the text
 * "0". Leaving `count` out is the same as passing zero.
 */
function PlaceTile({ path, icon, title, subtitle, count = 0 }: PlaceTileProps) {
  // `push` resolves when the opened page closes. The tile has no use for that result and drops the
  // promise.
  const { push } = useNavigation()
  return (
    <ListTile
      icon={<Badge value={count > 0 && String(count)}>{icon}</Badge>} title={title} subtitle={subtitle}
      trailing={<MdChevronRight />} onClick={() => void push(path)}
    />
  )
}
