import { clsx } from 'clsx'
import styles from './CountTab.module.css'

interface CountTabProps {
  label: string
  count: number
  /** In the colours of an error: something waits there. */
  attention?: boolean
}

/** A tab's label with how many things are in it. */
export const CountTab = ({ label, count, attention = false }: CountTabProps) => (
  <span className={styles.tab}>
    {label}
    {count > 0 && <span className={clsx(styles.count, attention && styles.attention)}>{count}</span>}
  </span>
)
