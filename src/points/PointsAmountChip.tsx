import { clsx } from 'clsx'
import { MdCardGiftcard, MdRemoveCircle } from 'react-icons/md'
import styles from './adjustments.module.css'

/** The points that something earned or cost, as a small label. */
export const PointsAmountChip = ({ amount }: { amount: number }) => (
  <span className={clsx(styles.chip, amount >= 1 ? styles.gain : styles.loss)}>
    {amount >= 1 ? <MdCardGiftcard /> : <MdRemoveCircle />}{amount >= 1 ? `+${amount}` : amount}
  </span>
)
