import type { ReactNode } from 'react'
import { GemGlyphText } from './GlyphText.tsx'
import styles from './NoteLine.module.css'

interface NoteLineProps {
  icon: ReactNode
  /** Of the icon and the text, as in CSS. */
  color?: string
  children: ReactNode
}

/** An icon and what it stands for, over as many lines as that takes. */
export const NoteLine = ({ icon, color, children }: NoteLineProps) => (
  <p className={styles.line} style={{ color }}>{icon}<span>{children}</span></p>
)

/** The same in small, as narrow as its text: several stand in one row. */
export const SmallIconLabel = ({ icon, color, children }: NoteLineProps) => (
  <span className={styles.label} style={{ color }}>{icon}<span>{children}</span></span>
)

/** A `NoteLine` whose text may hold gems and gold bars. */
export const TokenIconLine = ({ icon, color, text }: Omit<NoteLineProps, 'children'> & { text: string }) => (
  <NoteLine icon={icon} color={color}><GemGlyphText text={text} /></NoteLine>
)
