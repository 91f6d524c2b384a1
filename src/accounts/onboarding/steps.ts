/*
 * Works out from a profile where a member stands in the starter steps. The functions are pure and
 * keep no state: awards recorded by the server are looked at first, then times, flags and counts
 * tell how far an unawarded step has come. `stepStateOf` serves the cards, while `nextStepText`
 * walks the steps in order and leaves the app's stage to `appStepStageOf`.
 */
import { isOnboardingStepDone, type OnboardingStep, onboardingStepPoints, type UserProfile } from '../../backend/userProfile.ts'
import type { Translate } from '../../ui/strings.ts'

/** `noReward`: done, but the server gave no points for it, for example because this phone had earned them before. */
export type StepState = 'todo' | 'pending' | 'done' | 'noReward' | 'locked'

/** What was really awarded, which can differ from the table. */
export const onboardingPointsEarned = (profile: UserProfile): number =>
  Object.values(profile.onboarding).reduce((sum, points) => sum + points, 0)

/**
 * An award ends the matter whatever the other fields say; the switch only sorts steps without one.
 */
export function stepStateOf(profile: UserProfile, step: OnboardingStep): StepState {
  if (isOnboardingStepDone(profile, step)) return 'done'
  switch (step) {
    case 'rules':
      return profile.rulesAcceptedAt ? 'noReward' : 'todo'
    case 'group':
      // Verification is checked before the claim, since a verified member normally has both times
      // and would otherwise stay `pending`.
      if (profile.groupJoinedVerifiedAt) return 'noReward'
      return profile.groupJoinClaimedAt ? 'pending' : 'todo'
    case 'app':
      return profile.proofPending ? 'pending' : 'todo'
    case 'report':
      // Submitting isn't enough: 1 report or 9 are both `pending` until the award arrives.
      return profile.reportsTotal < 1 ? 'todo' : 'pending'
    case 'faq':
      return 'todo'
  }
}

export type AppStepStage = 'confirmed' | 'noApp' | 'proofPending' | 'proofRejected' | 'proofMissing'

/** How far the member's app is on its way to the community's group. */
export function appStepStageOf(profile: UserProfile): AppStepStage {
  // The order matters, as several fields can be set at once. An award outranks an old rejection,
  // and without an app the proof flags are ignored. A pending proof outranks a rejected one, so a
  // new upload after a refusal reads as awaiting review.
  if (isOnboardingStepDone(profile, 'app')) return 'confirmed'
  if (profile.myAppsCount === 0) return 'noApp'
  if (profile.proofPending) return 'proofPending'
  return profile.proofRejected ? 'proofRejected' : 'proofMissing'
}

/**
 * The keys double as the list of steps: one added there must be awarded too before the home page
 * stops asking.
 */
const points = onboardingStepPoints

/** What the home page asks for next; none once every step was awarded. */
export function nextStepText(t: Translate, profile: UserProfile): string | undefined {
  const isDone = (step: string) => isOnboardingStepDone(profile, step)
  // Comes before the check of the rules, so a fully awarded profile needs none of the times below.
  if (Object.keys(points).every(isDone)) return undefined
  if (!profile.rulesAcceptedAt) {
    return t(`Đọc & đồng ý luật chơi trong Hồ sơ (+${points.rules})`, `Read & accept the rules in Profile (+${points.rules})`)
  }
  if (!profile.groupJoinClaimedAt) {
    return t('Bước 2: join Google Group cộng đồng (+25)', 'Step 2: join the community Google Group (+25)')
  }
  if (!profile.groupJoinedVerifiedAt) {
    return t(
      'Đang tự đối chiếu Google Group, chậm nhất 30 phút (+25)', 'Checking the Google Group automatically, within 30 minutes (+25)',
    )
  }
  // The last step is asked for only when both app and report are awarded. With just one of them
  // the switch decides: app alone leads to step 4, report alone to step 3.
  if (isDone('app') && isDone('report')) {
    return t(
      `Bước 5: đọc "Làm sao để app tôi được test" (+${points.faq})`, `Step 5: read "How do I get my app tested" (+${points.faq})`,
    )
  }
  switch (appStepStageOf(profile)) {
    // Here the report must still be open, because app and report together have returned above.
    case 'confirmed':
      return t('Bước 4: nộp báo cáo test đầu tiên (+5)', 'Step 4: submit your first test report (+5)')
    case 'noApp':
      return t(
        'Bước 3: đăng app + ảnh Play Console đã thêm group (+15)',
        'Step 3: add your app + Play Console screenshot with the group (+15)',
      )
    case 'proofPending':
      return t('Bước 3: ảnh Play Console đang chờ duyệt (+15)', 'Step 3: Play Console screenshot awaiting review (+15)')
    // Covers a rejected and a missing proof alike, as both call for an upload.
    default:
      return t(
        'Bước 3: tải ảnh Play Console đã thêm group (+15)', 'Step 3: upload the Play Console screenshot with the group (+15)',
      )
  }
}
