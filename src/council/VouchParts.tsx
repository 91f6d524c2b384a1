/*
 * Holds two small pieces of layout that the vouching sections share: a title row with an icon, and
 * a pill tinted through CSS variables.
 */
import type { CSSProperties, ReactElement, ReactNode } from 'react'
import type { Colour } from '../ui/effects/light.ts'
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
  /**
   * Three channels parted by spaces, such as '255 90 90', which reach the stylesheet as --colour.
   */
  colour: Colour
  /** Of the words, from 0 to 1; the pill around them keeps its own. */
  strength?: number
  icon?: ReactElement
  children: ReactNode
}

/**
 * Without a strength the words have their full colour.
 */
export const TintedPill = ({ colour, strength = 1, icon, children }: TintedPillProps) => (
  <span className={styles.pill} style={{ '--colour': colour, '--strength': strength } as CSSProperties}>{icon}<span>{children}</span></span>
)
