/*
 * Draws one step of a guide: its number first, then the title with the explanation below it.
 */
import styles from './AppPageCards.module.css'

export const NumberedStep = ({ number, title, body }: { number: number; title: string; body: string }) => (
  <div className={styles.step}>
    <span className={styles.stepNumber}>{number}</span>
    <div>
      <p className="title-small">{title}</p>
      <p className="body-medium">{body}</p>
    </div>
  </div>
)
