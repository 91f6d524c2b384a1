/*
 * Draws the starter page, a numbered list of steps, each with its reward, its present state and
 * what to do for it. The profile comes from a shared source through AsyncView, and that same
 * object then goes to the points header, to `stepStateOf` for each card and to each step's body.
 * Sum, badges and instructions therefore come from one snapshot. Nothing is awarded here; the page
 * only displays and navigates.
 */
import type { ComponentType } from 'react'
import { MdArrowForward } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { type OnboardingStep, onboardingStepPoints, type UserProfile, userProfileProvider } from '../../backend/userProfile.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { Spinner } from '../../ui/controls/Progress.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { GroupStep } from './GroupStep.tsx'
import { OnboardingProgressHeader, OnboardingStepCard } from './OnboardingStepCard.tsx'
import { AppStep, FaqStep, ReportStep, RulesStep } from './StepBodies.tsx'
import { onboardingPointsEarned, stepStateOf } from './steps.ts'

/**
 * Each body takes the profile and nothing else, which lets the list render five different
 * components with the same call.
 */
interface StepView {
  step: OnboardingStep
  title: string
  Body: ComponentType<{ profile: UserProfile }>
}

/**
 * The order here sets the number on the card: `app` is third, index 2, so it shows as step 3.
 * `nextStepText` has those numbers written into its texts, so reordering the entries means
 * changing them too.
 */
const stepViews = (t: Translate): readonly StepView[] => [
  { step: 'rules', title: t('Đồng ý luật chơi (không bắt buộc)', 'Accept the rules (optional)'), Body: RulesStep },
  { step: 'group', title: t('Join Google Group cộng đồng', 'Join the community Google Group'), Body: GroupStep },
  {
    step: 'app',
    title: t('Đăng app + thêm Google Group vào Closed testing', 'Add your app + add the Google Group to Closed testing'),
    Body: AppStep,
  },
  { step: 'report', title: t('Nộp báo cáo test hợp lệ đầu tiên', 'Submit your first valid test report'), Body: ReportStep },
  { step: 'faq', title: t('Làm sao để app tôi được test', 'How do I get my app tested'), Body: FaqStep },
]

/** The way to the starter points: the server awards them, this page leads to where each step is done. */
export function OnboardingScreen() {
  const t = useText()
  const status = useSource(userProfileProvider)
  // A loaded value can still be empty; the spinner stays until there is a profile, so `Steps`
  // never has to check for one.
  return (
    <Page title={t('Bắt đầu', 'Get started')}>
      <AsyncView value={status}>{(profile) => (profile ? <Steps profile={profile} /> : <Spinner />)}</AsyncView>
    </Page>
  )
}

function Steps({ profile }: { profile: UserProfile }) {
  const t = useText()
  const { go } = useNavigation()
  return (
    <Content gap={8}>
      <OnboardingProgressHeader earned={onboardingPointsEarned(profile)} />
      {stepViews(t).map(({ step, title, Body }, index) => (
        <OnboardingStepCard
          key={step} number={index + 1} title={title} points={onboardingStepPoints[step]} state={stepStateOf(profile, step)}
        >
          <Body profile={profile} />
        </OnboardingStepCard>
      ))}
      <Button icon={<MdArrowForward />} onClick={() => go('/')}>{t('Vào app', 'Enter the app')}</Button>
    </Content>
  )
}
