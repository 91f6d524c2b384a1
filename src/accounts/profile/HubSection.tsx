/*
 * Frames a titled section with an optional muted summary above its content; only an undefined
 * summary leaves that paragraph out.
 */
import type { ReactNode } from 'react'
import styles from './hub.module.css'

interface HubSectionProps {
  title: string
  summary?: ReactNode
  children?: ReactNode
}

export const HubSection = ({ title, summary, children }: HubSectionProps) => (
  <section className={styles.section}>
    <h2 className="title-medium">{title}</h2>
    {summary !== undefined && <p className="muted">{summary}</p>}
    {children}
  </section>
)
