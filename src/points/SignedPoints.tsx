import { clsx } from 'clsx'
import styles from './points.module.css'

/** "+12" or "-3", in the colour of a gain or a loss. */
export const SignedPoints = ({ points }: { points: number }) => (
  <span className={clsx(styles.signed, points < 0 ? 'danger' : 'accent')}>{points < 0 ? points : `+${points}`}</span>
)
