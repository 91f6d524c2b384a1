/*
 * Draws a strip that names the next starter step and the points so far, and leads to where to go
 * on. `nextStepText` decides both the wording and whether the strip shows at all. Until the rules
 * are accepted, a tap goes straight to them; afterwards it opens the list of steps.
 */
import { MdChevronRight, MdOutlineFlag } from 'react-icons/md'
import { onboardingTotalPoints, type UserProfile } from '../../backend/userProfile.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import styles from './onboarding.module.css'
import { nextStepText, onboardingPointsEarned } from './steps.ts'

/** One line above the tabs of the home page, until all starter points are earned. */
export function OnboardingStepsCard({ profile }: { profile: UserProfile }) {
  const t = useText()
  const { push } = useNavigation()
  const next = nextStepText(t, profile)
  // Comes after the hooks, which React needs to run in the same order on each render.
  if (next === undefined) return null
  return (
    <button
      type="button" className={`pressable ${styles.strip}`}
      onClick={() => void push(profile.rulesAcceptedAt ? '/onboarding' : '/rules')}
    >
      <MdOutlineFlag />
      <span className="two-lines">{`Onboarding ${onboardingPointsEarned(profile)}/${onboardingTotalPoints} · ${next}`}</span>
      <MdChevronRight />
    </button>
  )
}
