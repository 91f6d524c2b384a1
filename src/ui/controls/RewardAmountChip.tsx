import { easeIn } from '../effects/curves.ts'
import type { Progress } from '../effects/progress.ts'
import { type Look, ProgressStyle } from '../effects/ProgressStyle.tsx'
import styles from './RewardAmountChip.module.css'

const falling: Look = (share) => {
  const fallen = easeIn(share)
  return { transform: `translate(-50%, calc(-100% + ${60 * fallen}vh))`, opacity: String(fallen <= 0.5 ? 1 : (1 - fallen) / 0.5) }
}

interface RewardAmountChipProps {
  amount: number
  /** The fall of the coin that it accompanies, from 0 to 1. */
  fall: Progress
  /** Its middle, in pixels from the left edge of the overlay that fills the screen. */
  x: number
}

/** The "+20" that falls beside a reward's coin and fades on the way. */
export const RewardAmountChip = ({ amount, fall, x }: RewardAmountChipProps) => (
  <ProgressStyle progress={fall} look={falling} className={styles.amount} style={{ left: x }}>+{amount}</ProgressStyle>
)
