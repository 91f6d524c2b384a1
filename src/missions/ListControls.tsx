/*
 * Small controls around the lists of missions: a header with a count, the dots that show and
 * change the filter, a hint pointing at them, and a notice for users who have not unlocked
 * missions. They keep no state: values come in as props and taps go out through callbacks, except
 * that the notice opens its own dialog.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { MdLock } from 'react-icons/md'
import type { MissionOpenFilter } from '../core/kinds.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { DotsButton } from '../ui/controls/DotsButton.tsx'
import { InlineInfoButton } from '../ui/controls/InlineInfoButton.tsx'
import { LoopingAnimation } from '../ui/effects/LoopingAnimation.tsx'
import { missionOpenFilterTexts } from '../ui/kindTexts.ts'
import { useText } from '../ui/strings.ts'
import styles from './ListControls.module.css'
import { unlockExplanation, unlockText } from './missionTexts.ts'

interface CountedSectionHeaderProps {
  title: string
  count: number
  action: ReactNode
}

/**
 * A count of zero shows no badge. The comparison matters: with the bare number as condition, React
 * would print a 0.
 */
export const CountedSectionHeader = ({ title, count, action }: CountedSectionHeaderProps) => (
  <div className={styles.header}>
    <h2 className="title-medium ellipsis">{title}</h2>
    {count > 0 && <span className={styles.count}>{count}</span>}
    <span className={styles.action}>{action}</span>
  </div>
)

interface MissionFilterDotsProps {
  filter: MissionOpenFilter
  /** What waits among all open missions: points, or money. */
  glow: 'none' | 'gold' | 'vnd'
  /** Something has to be sent again. */
  pulses: boolean
  onClick: () => void
}

/** Two dots for the three ways to filter the open missions; a tap goes on to the next one. */
export function MissionFilterDots({ filter, glow, pulses, onClick }: MissionFilterDotsProps) {
  const t = useText()
  const label = t(...missionOpenFilterTexts[filter])
  // The first dot is lit for 'unjoined' and 'all', the second only for 'all'. So 'none' has no lit
  // dot, 'unjoined' one and 'all' two. Only the first dot carries the glow and the pulse.
  const first = clsx(styles.dot, filter !== 'none' && styles.on, styles[glow])
  // The key makes React mount a new animation for each filter, so the pulse starts over with the
  // resting colour of the new state.
  return (
    <DotsButton label={label} className={styles.dots} onClick={onClick}>
      {pulses
        ? <LoopingAnimation key={filter} period={450} keyframes={flash(filter !== 'none')} className={first} />
        : <span className={first} />}
      <span className={clsx(styles.dot, filter === 'all' && styles.on)} />
    </DotsButton>
  )
}

/**
 * Holds the resting colour for the first 35 percent, fades to red until 65 percent, and stays red
 * to the end. An unlit dot rests on transparent, so it seems to blink out of nothing.
 */
const flash = (isOn: boolean): Keyframe[] => {
  const [calm, alarm] = [isOn ? 'currentColor' : 'transparent', '#ff1744']
  return [
    { backgroundColor: calm }, { backgroundColor: calm, offset: 0.35, easing: 'ease-in-out' },
    { backgroundColor: alarm, offset: 0.65 }, { backgroundColor: alarm },
  ]
}

/**
 * Moves the hand 5 pixels to the left, the way it points.
 */
const nudge = { transform: ['none', 'translateX(-5px)'] }

/** Points at the dots until they are known. */
export function TapHereHint({ onClick }: { onClick: () => void }) {
  const t = useText()
  return (
    <button type="button" className={`pressable ${styles.hint}`} onClick={onClick}>
      <span>
        <LoopingAnimation period={600} keyframes={nudge} easing="ease-in-out"><span aria-hidden>👈</span></LoopingAnimation>
        <span>{t('Nhấn vào', 'Tap here')}</span>
      </span>
    </button>
  )
}

/** Newcomers first test some apps. */
export function MissionUnlockGate({ missing }: { missing: number }) {
  const t = useText()
  const dialogs = useDialogs()
  // Names both the info button and the dialog that it opens, so the two match.
  const title = t('Mở nhiệm vụ đặc biệt', 'Unlock special missions')
  const showMissionUnlockDialog = () => void dialogs.alert({
    icon: <MdLock />, title, body: <p className={styles.explanation}>{unlockExplanation(t, missing)}</p>,
  })
  return (
    <div className={styles.gate}>
      <MdLock />
      <p>
        {unlockText(t, missing)}{' '}
        <InlineInfoButton label={title} onClick={showMissionUnlockDialog} />
      </p>
    </div>
  )
}
