import type { ReactElement, ReactNode } from 'react'
import styles from './VouchParts.module.css'

interface VouchSectionHeaderProps {
  icon: ReactElement
  title: string
  trailing?: ReactNode
}

export const VouchSectionHeader = ({ icon, title, trailing }: VouchSectionHeaderProps) => (
  <div className={styles.header}>{icon}<h2>{title}</h2>{trailing}</div>
)

interface TintedPillProps {
  colour: string
  icon?: ReactElement
  children: ReactNode
}

export const TintedPill = ({ colour, icon, children }: TintedPillProps) => (
  <span className={styles.pill} style={{ color: colour }}>{icon}<span>{children}</span></span>
)
