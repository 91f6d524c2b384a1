import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { MdChevronRight } from 'react-icons/md'
import styles from './NoticeCard.module.css'

interface NoticeCardProps {
  icon: ReactNode
  title: ReactNode
  children?: ReactNode
  /** Makes the whole card a button. */
  onClick?: () => void
  /** In the row of the title; the text has the whole width below. */
  action?: ReactNode
  /** Below the text, at the right. */
  actions?: ReactNode
  tone?: 'accent' | 'attention'
}

/** A tinted card that says one thing and leads to where it is dealt with. */
export function NoticeCard({ icon, title, children, onClick, action, actions, tone = 'accent' }: NoticeCardProps) {
  const content = (
    <>
      <span className={styles.icon}>{icon}</span>
      <span className={styles.texts}>
        <span className={styles.title}>{title}</span>
        {children !== undefined && <span className={clsx('body-small', styles.text)}>{children}</span>}
        {action}
        {actions !== undefined && <span className={styles.actions}>{actions}</span>}
      </span>
      {onClick && <MdChevronRight className={styles.icon} />}
    </>
  )
  const className = clsx(styles.notice, tone === 'attention' && styles.attention, action !== undefined && styles.withAction)
  return onClick
    ? <button type="button" className={clsx('pressable', className)} onClick={onClick}>{content}</button>
    : <div className={className}>{content}</div>
}
