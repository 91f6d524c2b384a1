/*
 * Decides what stands below the rules: an invitation to sign in for guests, a tick box with a
 * confirm button for members who have not accepted, or nothing. The accepted state comes from the
 * profile, so the question disappears when a profile with rulesAcceptedAt arrives and not through
 * any state kept here.
 */
import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { isGuestProvider } from '../backend/session.ts'
import { useSource } from '../backend/source.ts'
import { onboardingStepPoints, userProfileProvider } from '../backend/userProfile.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Checkbox } from '../ui/controls/Checkbox.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { acceptRules, useClaimStarterPoints } from './onboarding/award.ts'
import styles from './RulesAcceptanceCard.module.css'

const points = onboardingStepPoints.rules

/** The foot of the rules, until the member has accepted them. */
export function RulesAcceptanceCard() {
  const isGuest = useAtomValue(isGuestProvider)
  const profile = useSource(userProfileProvider).data
  if (isGuest) return <SignInFirst />
  // Without a loaded profile nothing is shown, so a member who accepted long ago does not see the
  // question flash up while loading.
  return profile && !profile.rulesAcceptedAt ? <AcceptRules /> : null
}

function SignInFirst() {
  const t = useText()
  const { push } = useNavigation()
  return (
    <div className={`${styles.card} ${styles.guest}`}>
      <p>
        {t(`Đăng nhập rồi đồng ý luật chơi để nhận +${points} điểm`, `Sign in and accept the rules to get +${points} points`)}
      </p>
      <Button wide={false} onClick={() => void push('/login')}>{t('Đăng nhập', 'Sign in')}</Button>
    </div>
  )
}

function AcceptRules() {
  const t = useText()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const claimStarterPoints = useClaimStarterPoints()
  const [isTicked, setIsTicked] = useState(false)

  // The button stays enabled without a tick, so that pressing it can explain what is missing;
  // nothing is sent in that case.
  function confirmRulesAcceptance() {
    if (!isTicked) {
      showToast(t('Hãy tick "Tôi đã đọc và đồng ý luật chơi"', 'Please tick "I have read and agree to the rules"'), { error: true })
      return
    }
    // The tick is not reset here, so after a failed claim the member can press the button again
    // without ticking anew.
    void run(() => claimStarterPoints(acceptRules, t(
      `Đã nhận +${points} điểm. Chào mừng bạn!`, `You got +${points} points. Welcome!`,
    )))
  }

  return (
    <div className={styles.card}>
      <p>
        {t(
          `Đọc hết luật rồi tick đồng ý để nhận +${points} điểm`, `Read the rules, then tick to agree and get +${points} points`,
        )}
      </p>
      <Checkbox
        label={t('Tôi đã đọc và đồng ý luật chơi', 'I have read and agree to the rules')}
        checked={isTicked} disabled={isBusy()} onChange={setIsTicked}
      />
      <Button busy={isBusy()} onClick={confirmRulesAcceptance}>
        {t(`Xác nhận (+${points} điểm)`, `Confirm (+${points} points)`)}
      </Button>
    </div>
  )
}
