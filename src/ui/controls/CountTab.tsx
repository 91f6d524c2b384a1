import { clsx } from 'clsx'
import styles from './CountTab.module.css'

interface CountTabProps {
  label: string
  count: number
  /** In place of the count. */
  text?: string
  selected?: boolean
  /** Something among them waits for the user. */
  attention?: boolean
}

/** A tab's label with how many things are in it. */
export const CountTab = ({ label, count, text = String(count), selected = false, attention = false }: CountTabProps) => (
  <span className={styles.tab}>
    <span className="ellipsis">{label}</span>
    {count > 0 && <span className={clsx(styles.count, selected && styles.selected, attention && styles.attention)}>{text}</span>}
  </span>
)
