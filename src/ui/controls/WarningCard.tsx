/*
 * Shows an icon and text as a card. With `onClick` the whole card becomes a button and gains a
 * chevron; without it, it is a plain element that keyboard focus skips.
 */
import type { ReactNode } from 'react'
import { MdChevronRight } from 'react-icons/md'
import styles from './WarningCard.module.css'

interface WarningCardProps {
  icon: ReactNode
  children: ReactNode
  onClick?: () => void
}

/** The look of everything that restricts or costs the member something. */
export const WarningCard = ({ icon, children, onClick }: WarningCardProps) =>
  onClick === undefined
    ? <div className={styles.card}>{icon}<span>{children}</span></div>
    : (
      <button type="button" className={`pressable ${styles.card}`} onClick={onClick}>
        {icon}<span>{children}</span><MdChevronRight />
      </button>
    )
