/*
 * Draws the two visual parts of the starter page: the header with the total so far and the card
 * around a single step. The card knows nothing of the profile: its caller passes a state already
 * worked out, and the `looks` table turns that into an icon and a badge text. The step's
 * instructions come in as children, below the heading.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { MdCheckCircle, MdCheckCircleOutline, MdHourglassTop, MdLock, MdRadioButtonUnchecked } from 'react-icons/md'
import { onboardingTotalPoints } from '../../backend/userProfile.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { InfoChip } from '../../ui/controls/Chip.tsx'
import { LinearProgress } from '../../ui/controls/Progress.tsx'
import { type Translate, useText } from '../../ui/strings.ts'
import { AppLogoMark } from '../AuthPageFrame.tsx'
import styles from './onboarding.module.css'
import type { StepState } from './steps.ts'

/**
 * The bar takes a fraction, the text the plain numbers: 25 earned of a total of 100 gives 0.25 and
 * "25 / 100 points". The same string labels the bar and stands below it, so the two can't drift
 * apart.
 */
export function OnboardingProgressHeader({ earned }: { earned: number }) {
  const t = useText()
  const points = t(`${earned} / ${onboardingTotalPoints} điểm`, `${earned} / ${onboardingTotalPoints} points`)
  return (
    <div className={styles.header}>
      <AppLogoMark size={56} />
      <p className="title-medium">
        {t(
          `Hoàn thành 5 bước để nhận tối đa ${onboardingTotalPoints} điểm thưởng`,
          `Complete 5 steps to earn up to ${onboardingTotalPoints} starter points`,
        )}
      </p>
      <LinearProgress label={points} value={earned / onboardingTotalPoints} />
      <p className="muted">{points}</p>
    </div>
  )
}

interface OnboardingStepCardProps {
  number: number
  title: string
  points: number
  state: StepState
  children: ReactNode
}

/**
 * The state is also used as a class name for the icon, so renaming a state means renaming its
 * class in the style sheet.
 */
export function OnboardingStepCard({ number, title, points, state, children }: OnboardingStepCardProps) {
  const t = useText()
  const { icon, badge } = looks[state]
  return (
    <Card className={clsx(styles.step, state === 'locked' && 'muted')}>
      <div className={styles.stepHead}>
        <span className={clsx(styles.stepIcon, styles[state])}>{icon}</span>
        <h2 className="title-medium">{t(`Bước ${number} · ${title}`, `Step ${number} · ${title}`)}</h2>
        <InfoChip label={badge(t, points)} accent={state === 'done'} />
      </div>
      {children}
    </Card>
  )
}

/**
 * Takes a translator it doesn't need in order to fit the `badge` signature; 25 points read "+25"
 * in both languages.
 */
const reward = (_t: Translate, points: number) => `+${points}`

/**
 * Badges are functions because language and points are known only when a card renders. The
 * `Record` type makes the compiler ask for an entry when a state is added.
 */
const looks: Record<StepState, { icon: ReactNode; badge: (t: Translate, points: number) => string }> = {
  todo: { icon: <MdRadioButtonUnchecked />, badge: reward },
  pending: { icon: <MdHourglassTop />, badge: (t, points) => t(`Chờ xác nhận +${points}`, `Pending +${points}`) },
  done: { icon: <MdCheckCircle />, badge: (t, points) => t(`+${points} đã nhận`, `+${points} received`) },
  noReward: { icon: <MdCheckCircleOutline />, badge: (t) => t('Xong (không cộng điểm)', 'Done (no points)') },
  locked: { icon: <MdLock />, badge: reward },
}
