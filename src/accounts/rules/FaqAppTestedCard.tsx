/*
 * Shows the FAQ question whose points are confirmed singly, and claims the reward for it. A tap
 * adds the point's key to `faqUnderstoodProvider`, and the card redraws from that set; the profile
 * says whether the reward has already been received. `useFaqAward` holds the writing side and
 * offers one claim function, used both by the last confirmation and by the button in `AwardLine`.
 * Guests can confirm points too, but nothing is claimed for them.
 */
import { useAtomValue } from 'jotai'
import { MdCheck, MdCheckCircle, MdRocketLaunch } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { isGuestProvider } from '../../backend/session.ts'
import { useSource } from '../../backend/source.ts'
import { isOnboardingStepDone, onboardingStepPoints, userProfileProvider } from '../../backend/userProfile.ts'
import { addToStringSet } from '../../core/formats.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { ExpandableCard } from '../../ui/controls/ExpandableCard.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { ackFaqAppTested, useClaimStarterPoints } from '../onboarding/award.ts'
import type { FaqPointsQuestion } from './content.ts'
import { faqUnderstoodProvider } from './faqUnderstood.ts'
import styles from './rules.module.css'

/**
 * Used in texts only: the claim itself sends the keys of the points and no amount, so changing
 * this figure here changes just what the member reads.
 */
const reward = onboardingStepPoints.faq

/** The question whose four points are confirmed one by one. The last confirmation asks for the reward by itself. */
export function FaqAppTestedCard({ question, searching }: { question: FaqPointsQuestion; searching: boolean }) {
  const t = useText()
  const { points } = question
  const profile = useSource(userProfileProvider).data
  // Until the profile has loaded this is false, so the card first appears as not yet awarded.
  const awarded = profile !== undefined && isOnboardingStepDone(profile, 'faq')
  const understood = useAtomValue(faqUnderstoodProvider)
  // A received reward counts for every point, even if the set of understood keys is empty. The
  // buttons then stay away and the count is full.
  const isConfirmed = (key: string) => awarded || understood.has(key)
  const confirmed = points.filter((point) => isConfirmed(point.key)).length
  const { busy, acknowledgeFaqAppTested, confirmFaqPoint } = useFaqAward(question)

  return (
    <ExpandableCard
      icon={awarded ? <MdCheckCircle /> : <MdRocketLaunch />}
      title={question.title}
      subtitle={awarded
        ? t(`+${reward} đã nhận`, `+${reward} received`)
        : t(`${confirmed}/${points.length} ý đã hiểu`, `${confirmed}/${points.length} points understood`) + ` · +${reward}`}
      defaultOpen={searching || !awarded}
      highlighted={!awarded}
    >
      <p className={styles.intro}>{question.intro}</p>
      <ol>
        {points.map(({ key, text }, index) => (
          <li key={key} className={styles.point}>
            <b>{index + 1}.</b>
            <span>{text}</span>
            {isConfirmed(key)
              ? <span className={styles.confirmed}><MdCheckCircle />{t('Đã hiểu', 'Got it')}</span>
              : (
                <Button kind="text" icon={<MdCheck />} disabled={busy} onClick={() => confirmFaqPoint(key)}>
                  {t('Đã hiểu', 'Got it')}
                </Button>
              )}
          </li>
        ))}
      </ol>
      <AwardLine awarded={awarded} complete={confirmed === points.length} busy={busy} onClaim={acknowledgeFaqAppTested} />
    </ExpandableCard>
  )
}

/**
 * Splits the claim from the confirmation so that a claim which failed after the last tap can be
 * repeated with the button, without confirming anything again.
 */
function useFaqAward({ points }: FaqPointsQuestion) {
  const t = useText()
  const scope = useScope()
  const claimStarterPoints = useClaimStarterPoints()
  const { run, isBusy } = useBusyAction()

  // Sends all keys of the question, in the order in which they are shown, whatever the set
  // contains. Callers therefore have to make sure first that every point is confirmed. While it
  // runs, `busy` disables the confirmation buttons.
  const acknowledgeFaqAppTested = () => run(() => claimStarterPoints(
    () => ackFaqAppTested(points.map((point) => point.key)),
    t(`Đã nhận +${reward} điểm cho câu hỏi này.`, `You received +${reward} points for this question.`),
  ))

  const confirmFaqPoint = (key: string) => {
    // Reads the set from the scope at the moment of the tap instead of taking the rendered one,
    // which may be older.
    const understood = addToStringSet(scope.get(faqUnderstoodProvider), key)
    scope.set(faqUnderstoodProvider, understood)
    // Tests the set just built, since the component hasn't redrawn yet. With rank, help and heart
    // already in it, a tap on feedback makes `every` true and starts the claim; with only two of
    // them nothing more happens. For a guest the keys are kept all the same.
    if (!scope.get(isGuestProvider) && points.every((point) => understood.has(point.key))) void acknowledgeFaqAppTested()
  }
  return { busy: isBusy(), acknowledgeFaqAppTested, confirmFaqPoint }
}

interface AwardLineProps {
  awarded: boolean
  complete: boolean
  busy: boolean
  onClaim: () => void
}

function AwardLine({ awarded, complete, busy, onClaim }: AwardLineProps) {
  const t = useText()
  const { push } = useNavigation()
  const isGuest = useAtomValue(isGuestProvider)
  // The order of the checks matters: a received reward comes before everything else, and the
  // request to sign in comes before the claim button, so a guest who has confirmed all points
  // never sees that button.
  if (awarded) {
    return (
      <p className="accent">
        {t(`Đã nhận +${reward} điểm cho câu hỏi này.`, `You received +${reward} points for this question.`)}
      </p>
    )
  }
  if (isGuest) {
    return (
      <div className={styles.signIn}>
        <p>
          {t(
            `Đăng nhập rồi bấm "Đã hiểu" ở từng ý để nhận +${reward} điểm.`,
            `Sign in, then tap "Got it" on each point to earn +${reward} points.`,
          )}
        </p>
        <Button wide={false} onClick={() => void push('/login')}>{t('Đăng nhập', 'Sign in')}</Button>
      </div>
    )
  }
  // Reached when all points are confirmed but the profile doesn't show the reward: while the
  // automatic claim runs, after it failed, or when the points were confirmed as a guest who has
  // signed in since.
  if (complete) {
    return <Button busy={busy} onClick={onClaim}>{t(`Nhận +${reward} điểm`, `Claim +${reward} points`)}</Button>
  }
  return (
    <p className="muted">
      {t(
        `Bấm "Đã hiểu" ở từng ý để nhận +${reward} điểm (1 lần).`,
        `Tap "Got it" on each point to earn +${reward} points (once).`,
      )}
    </p>
  )
}
