/*
 * Stacks its children in a column that is centred, or scrollable instead when asked.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './StatusColumn.module.css'

export const StatusColumn = ({ scrollable = false, children }: { scrollable?: boolean; children: ReactNode }) => (
  <div className={clsx(styles.column, scrollable ? styles.scrollable : styles.centred)}>{children}</div>
)
