/*
 * Shows the apps that the user has posted, below two notices: reports awaiting review and an
 * unfinished onboarding step. The tab loads the apps and chooses between skeleton, list and error;
 * both notices read the user's profile from its own source and vanish when they have nothing to
 * say. Missions come in as ready-made elements, so this code places them without knowing what they
 * are.
 */
import type { ReactNode } from 'react'
import { MdAdd, MdApps, MdChecklist, MdOutlineFlag } from 'react-icons/md'
import { refreshAllSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { isOnboardingStepDone, onboardingStepPoints, userProfileProvider } from '../backend/userProfile.ts'
import type { AppListing } from '../records/appListing.ts'
import { myAppsProvider } from '../records/appSources.ts'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { Fab } from '../ui/controls/Fab.tsx'
import { NoticeCard } from '../ui/controls/NoticeCard.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { OwnerAppCard } from './owner/OwnerAppCard.tsx'

interface MyAppsTabProps {
  /** The user's missions, and the button that starts a new one: it needs an app. */
  missions?: ReactNode
  /**
   * Shown only once the apps have loaded and there is at least one.
   */
  newMission?: ReactNode
}

/** The apps that the user has posted, and what waits for their owner. */
export function MyAppsTab({ missions, newMission }: MyAppsTabProps) {
  const t = useText()
  const scope = useScope()
  const { push } = useNavigation()
  const { data: apps, error, isLoading } = useSource(myAppsProvider)
  // Refreshes everything but waits for the apps alone, so the pull indicator isn't held up by the
  // other sections. The failure is swallowed so that the promise handed to the page doesn't
  // reject.
  async function refreshMyApps() {
    void refreshAllSections(scope)
    // What fails shows in the list.
    await scope.fetch(myAppsProvider).catch(() => undefined)
  }
  // The error panel needs both an error and the absence of apps: if a refresh fails while a list
  // is at hand, the list stays on screen. An empty list counts as loaded, so it reaches the body
  // and its empty state.
  return (
    <Page
      onRefresh={refreshMyApps}
      floating={(
        <>
          {apps && apps.length > 0 && newMission}
          <Fab extended icon={<MdAdd />} label={t('Đăng app', 'Add app')} onClick={() => void push('/apps/new')} />
        </>
      )}
    >
      {isLoading && <SkeletonList count={4} leadingSize={56} />}
      {apps && <MyAppsListBody apps={apps} missions={missions} />}
      {!apps && error !== undefined && (
        <ErrorRetryPanel scrollable error={error} onRetry={() => void refreshAllSections(scope)} />
      )}
    </Page>
  )
}

/**
 * The notices come first and the missions last, and both are placed even when there are no apps:
 * the onboarding hint has words of its own for that case.
 */
function MyAppsListBody({ apps, missions }: { apps: readonly AppListing[]; missions: ReactNode }) {
  const t = useText()
  return (
    <Content>
      <PendingReviewsBanner />
      <OnboardingAppStepHint apps={apps} />
      {apps.map((app) => <OwnerAppCard key={app.id} app={app} />)}
      {apps.length === 0 && (
        <EmptyStateView
          scrollable icon={<MdApps />} title={t('Bạn chưa đăng app nào', 'You haven’t added any apps')}
          subtitle={t(
            'Đăng app đang ở Closed testing trên Play Console để cộng đồng Quorvel cho bạn.',
            'Add an app that is in Closed testing on Play Console so the community can Quorvel it for you.',
          )}
        />
      )}
      {missions}
    </Content>
  )
}

function PendingReviewsBanner() {
  const t = useText()
  const { push } = useNavigation()
  // A profile that hasn't loaded counts as 0, so the banner stays away until there is a real
  // number. With 1 the English title says "1 report", with 3 "3 reports".
  const count = useSource(userProfileProvider).data?.pendingReviews ?? 0
  if (count === 0) return null
  return (
    <NoticeCard
      icon={<MdChecklist />} onClick={() => void push('/reports/inbox')}
      title={t(`${count} báo cáo chờ bạn duyệt`, `${count} ${plural(count, 'report', 'reports')} awaiting your review`)}
    >
      {t(
        'Không duyệt trong 24h = tự chấp nhận. Góp ý hay → tặng điểm.',
        'Not reviewed within 24h = auto-accepted. Good feedback → gift points.',
      )}
    </NoticeCard>
  )
}

/** For members who haven't yet shown the store's list of testers of an app. */
function OnboardingAppStepHint({ apps }: { apps: readonly AppListing[] }) {
  const t = useText()
  const profile = useSource(userProfileProvider).data
  // Without a profile it is unknown whether the step is done, so nothing shows, rather than a hint
  // that might vanish a moment later.
  if (!profile || isOnboardingStepDone(profile, 'app')) return null
  const points = onboardingStepPoints.app
  // The advice follows the owner's progress: with no app, post one; with a screenshot pending on
  // at least one app, wait; otherwise, upload one. A single pending screenshot is enough for the
  // waiting text, even if the other apps have none.
  return (
    <NoticeCard
      tone="attention" icon={<MdOutlineFlag />}
      title={t(`Onboarding bước 3 (+${points})`, `Onboarding step 3 (+${points})`)}
    >
      {apps.length === 0
        ? t(
          'Đăng app rồi tải ảnh Play Console đã thêm Google Group vào Closed testing.',
          'Add your app, then upload the Play Console screenshot showing the Google Group in Closed testing.',
        )
        : apps.some(({ proofStatus }) => proofStatus === 'pending')
          ? t(
            'Ảnh đang chờ duyệt — hoặc tự duyệt khi tester đầu tiên bấm "Đã cài".',
            'Screenshot awaiting review — or it auto-approves when the first tester taps "Installed".',
          )
          : t(
            'Mở app của bạn → mục "Xác nhận Google Group" để tải ảnh Play Console.',
            'Open your app → "Confirm Google Group" to upload the Play Console screenshot.',
          )}
    </NoticeCard>
  )
}
