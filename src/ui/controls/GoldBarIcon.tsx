/*
 * Repeats one picture, once unless a count is given; the empty `alt` keeps screen readers from
 * naming the bars.
 */
import gold from '../../assets/images/gold_bar.png'
import styles from './GoldBarIcon.module.css'

interface GoldBarIconProps {
  count?: number
  /**
   * Height of each bar; React reads the bare number as pixels.
   */
  size: number
}

/** So many gold bars in a row. */
export const GoldBarIcon = ({ count = 1, size }: GoldBarIconProps) => (
  <span className={styles.bars}>
    {Array.from({ length: count }, (_, place) => <img key={place} src={gold} alt="" style={{ height: size }} />)}
  </span>
)
