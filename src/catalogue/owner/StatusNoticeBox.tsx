/*
 * Renders an icon beside a paragraph of text in a box, with an extra alarm style only when asked
 * for.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './owner.module.css'

interface StatusNoticeBoxProps {
  icon: ReactNode
  /** Something is wrong. */
  alarm?: boolean
  children: ReactNode
}

export const StatusNoticeBox = ({ icon, alarm = false, children }: StatusNoticeBoxProps) => (
  <div className={clsx(styles.notice, alarm && styles.alarm)}>
    {icon}
    <p>{children}</p>
  </div>
)
