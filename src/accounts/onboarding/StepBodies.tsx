/*
 * Holds the instructions inside the step cards, one component for each step except joining the
 * group. Each reads the profile, picks the text for how far the member has come, and offers a
 * button only while there is something to do elsewhere. The buttons just navigate: the step itself
 * is finished on the page they lead to, and the change comes back here through a new profile. The
 * app step takes its stage from `appStepStageOf`, the report and FAQ steps ask
 * `isOnboardingStepDone`.
 */
import { MdApps, MdHelpOutline, MdMenuBook, MdOutlineAddCircleOutline, MdOutlineCalendarToday } from 'react-icons/md'
import { communityGroupEmail } from '../../backend/config.ts'
import { isOnboardingStepDone, onboardingStepPoints, type UserProfile } from '../../backend/userProfile.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useOpenHomeTab } from '../../ui/useOpenHomeTab.ts'
import { type AppStepStage, appStepStageOf } from './steps.ts'

interface StepProps {
  profile: UserProfile
}

/**
 * Goes by the time of acceptance, not by the award, so a member who accepted the rules without
 * getting points sees the note as well and isn't asked again.
 */
export function RulesStep({ profile }: StepProps) {
  const t = useText()
  const { push } = useNavigation()
  const points = onboardingStepPoints.rules
  if (profile.rulesAcceptedAt) return <RulesAcceptedNote profile={profile} />
  return (
    <>
      <p>{t(`Đồng ý luật chơi để nhận +${points} điểm`, `Accept the rules to get +${points} points`)}</p>
      <Button kind="tonal" icon={<MdMenuBook />} onClick={() => void push('/rules')}>
        {t('Đọc & đồng ý luật chơi', 'Read & accept the rules')}
      </Button>
    </>
  )
}

/**
 * Shows the display name along with the confirmation; it has no button, as nothing is left to do
 * in this step.
 */
function RulesAcceptedNote({ profile }: StepProps) {
  const t = useText()
  return (
    <>
      <p>{t('Tên hiển thị: ', 'Display name: ')}{profile.displayName}</p>
      <p>
        {t(
          'Đã đồng ý luật chơi. Xem lại luật bất cứ lúc nào trong Hồ sơ.', 'Rules accepted. You can re-read them any time in Profile.',
        )}
      </p>
    </>
  )
}

/**
 * One text for each stage of the app step; the `Record` type makes the compiler ask for a text
 * when a stage is added. The group's address comes from the configuration, so the instruction
 * follows a change there.
 */
const appStepTexts = (t: Translate): Record<AppStepStage, string> => ({
  confirmed: t(
    'Đã xác nhận app của bạn có Google Group trong Closed testing.',
    'Confirmed: your app has the Google Group in Closed testing.',
  ),
  noApp: t(
    `Đăng app của bạn (đang ở Closed testing), rồi trong chi tiết app tải ảnh màn Play Console "Testers" có ${communityGroupEmail}. Admin duyệt, hoặc tự duyệt khi tester đầu tiên bấm "Đã cài".`,
    `Add your app (in Closed testing), then in the app details upload a screenshot of the Play Console "Testers" screen showing ${communityGroupEmail}. The admin approves it, or it auto-approves when the first tester taps "Installed".`,
  ),
  proofPending: t(
    'Ảnh Play Console đang chờ duyệt. Sẽ tự xác nhận khi có tester (khác thiết bị) bấm "Đã cài" app của bạn.',
    'Your Play Console screenshot is awaiting review. It auto-confirms when a tester (on another device) taps "Installed" on your app.',
  ),
  proofRejected: t(
    'Ảnh trước bị từ chối. Mở app của bạn → "Xác nhận Google Group" → tải ảnh đúng màn Testers.',
    'The previous screenshot was rejected. Open your app → "Confirm Google Group" → upload the correct Testers screen.',
  ),
  proofMissing: t(
    'Bạn đã đăng app. Mở app của bạn → "Xác nhận Google Group" → tải ảnh Play Console có tên group.',
    'Your app is added. Open your app → "Confirm Google Group" → upload the Play Console screenshot showing the group name.',
  ),
})

/**
 * The button follows the stage. With `noApp` it opens the form for a new app; with the three proof
 * stages it opens the member's own apps, where the screenshot is uploaded or its review awaited;
 * with `confirmed` there is none.
 */
export function AppStep({ profile }: StepProps) {
  const t = useText()
  const { push } = useNavigation()
  const openHomeTab = useOpenHomeTab()
  const stage = appStepStageOf(profile)
  return (
    <>
      <p>{appStepTexts(t)[stage]}</p>
      {stage === 'noApp' && (
        <Button kind="tonal" icon={<MdOutlineAddCircleOutline />} onClick={() => void push('/apps/new')}>
          {t('Đăng app', 'Add app')}
        </Button>
      )}
      {stage !== 'noApp' && stage !== 'confirmed' && (
        <Button kind="tonal" icon={<MdApps />} onClick={() => openHomeTab('myApps')}>
          {t('Xem app của tôi', 'View my apps')}
        </Button>
      )}
    </>
  )
}

/**
 * The award has to be checked before the count, since the count stays above zero once the step is
 * done. A profile with 9 reports and an award gets the "Done" text; the same 9 without one get the
 * text about waiting for acceptance.
 */
function reportStepText(t: Translate, profile: UserProfile): string {
  const count = profile.reportsTotal
  if (isOnboardingStepDone(profile, 'report')) {
    return t(
      'Đã hoàn thành. Tiếp tục nộp báo cáo mỗi ngày để tăng điểm theo chuỗi liên tục.',
      'Done. Keep submitting a report every day to earn streak points.',
    )
  }
  // Nothing submitted yet, so the text explains the whole way to a first report.
  if (count < 1) {
    return t(
      'Vào tab "Hôm nay" → chọn app → cài, dùng thử → "Nộp báo cáo hôm nay" với ≥1 ảnh chụp thao tác trong app.',
      'Open the "Today" tab → pick an app → install and try it → "Submit today’s report" with ≥1 screenshot of you using the app.',
    )
  }
  // Only English needs a separate singular: 1 gives "1 report submitted", 3 gives "3 reports
  // submitted". The Vietnamese text puts the count in directly.
  const submitted = count === 1 ? '1 report submitted' : `${count} reports submitted`
  return t(
    `Đã nộp ${count} báo cáo — +5 sẽ cộng khi báo cáo đầu tiên được chủ app chấp nhận (tự chấp nhận sau 24h).`,
    `${submitted} — +5 is added when the first one is accepted by the app owner (auto-accepted after 24h).`,
  )
}

/**
 * The button shows only while no report exists. After the first one the member just waits for it
 * to be accepted, so the text stands alone.
 */
export function ReportStep({ profile }: StepProps) {
  const t = useText()
  const openHomeTab = useOpenHomeTab()
  return (
    <>
      <p>{reportStepText(t, profile)}</p>
      {!isOnboardingStepDone(profile, 'report') && profile.reportsTotal === 0 && (
        <Button kind="tonal" icon={<MdOutlineCalendarToday />} onClick={() => openHomeTab('today')}>
          {t('Mở tab Hôm nay', 'Open the Today tab')}
        </Button>
      )}
    </>
  )
}

/**
 * Only the award ends this step: no other profile field is looked at, so the request to read the
 * answer stays until the server has recorded one.
 */
export function FaqStep({ profile }: StepProps) {
  const t = useText()
  const { push } = useNavigation()
  if (isOnboardingStepDone(profile, 'faq')) {
    return (
      <p>
        {t(
          'Đã hoàn thành. Nhớ: đứng top xếp hạng, giúp đủ mọi người, test có tâm và góp ý thật chi tiết.',
          'Done. Remember: climb the leaderboard, help everyone, test with care and give detailed feedback.',
        )}
      </p>
    )
  }
  // The address carries `tab=faq` to match the instruction above the button, which sends the
  // member to the FAQ tab.
  return (
    <>
      <p>
        {t(
          'Mở Luật chơi → tab Hỏi đáp → "Làm sao để app tôi được test?", đọc và bấm "Đã hiểu" ở từng ý.',
          'Open Rules → FAQ tab → "How do I get my app tested?", read it and tap "Got it" on each point.',
        )}
      </p>
      <Button kind="tonal" icon={<MdHelpOutline />} onClick={() => void push('/rules?tab=faq')}>
        {t('Mở câu hỏi', 'Open the question')}
      </Button>
    </>
  )
}
