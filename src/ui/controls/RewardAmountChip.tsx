import { useEffect, useRef } from 'react'
import { cubicCurve } from '../effects/curves.ts'
import type { Progress } from '../effects/progress.ts'
import styles from './RewardAmountChip.module.css'

const easeIn = cubicCurve(0.42, 0, 1, 1)

interface RewardAmountChipProps {
  amount: number
  /** The fall of the coin that it accompanies, from 0 to 1. */
  fall: Progress
  /** Its middle, in pixels from the left edge of the overlay that fills the screen. */
  x: number
}

/** The "+20" that falls beside a reward's coin and fades on the way. */
export function RewardAmountChip({ amount, fall, x }: RewardAmountChipProps) {
  const chip = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const place = (progress: number) => {
      if (!chip.current) return
      const share = easeIn(progress)
      chip.current.style.translate = `-50% calc(-100% + ${60 * share}vh)`
      chip.current.style.opacity = String(share <= 0.5 ? 1 : (1 - share) / 0.5)
    }
    place(fall.get())
    return fall.subscribe(place)
  }, [fall])
  return <span ref={chip} className={styles.amount} style={{ left: x }}>+{amount}</span>
}
