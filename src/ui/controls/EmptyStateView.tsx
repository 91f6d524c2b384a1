import type { ReactNode } from 'react'
import { Button } from './Button.tsx'
import { StatusColumn } from './StatusColumn.tsx'
import styles from './StatusColumn.module.css'

interface EmptyStateViewProps {
  icon: ReactNode
  title: ReactNode
  subtitle?: ReactNode
  /** The button shows only with both its label and its action. */
  actionLabel?: string
  onAction?: () => void
  /** At the top of a scrolling list instead of the middle of the free space. */
  scrollable?: boolean
}

export const EmptyStateView = ({ icon, title, subtitle, actionLabel, onAction, scrollable }: EmptyStateViewProps) => (
  <StatusColumn scrollable={scrollable}>
    <span className={styles.emptyIcon}>{icon}</span>
    <p className="title-medium">{title}</p>
    {subtitle !== undefined && <p className={styles.hint}>{subtitle}</p>}
    {actionLabel !== undefined && onAction && (
      <Button kind="text" className={styles.action} onClick={onAction}>{actionLabel}</Button>
    )}
  </StatusColumn>
)
