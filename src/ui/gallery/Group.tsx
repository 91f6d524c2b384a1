import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import styles from './Group.module.css'

/** A titled group of examples. */
export const Group = ({ title, row = false, children }: { title: string; row?: boolean; children: ReactNode }) => (
  <section>
    <h2 className="title-small muted">{title}</h2>
    <div className={clsx(styles.examples, row && styles.row)}>{children}</div>
  </section>
)
