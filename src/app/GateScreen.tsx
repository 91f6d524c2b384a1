import type { ReactNode } from 'react'
import styles from './GateScreen.module.css'

/** What stands in place of every page: a large icon, a title and what to do. */
export const GateScreen = ({ icon, title, children }: { icon: ReactNode; title: string; children: ReactNode }) => (
  <main className={styles.screen}>
    <div className={styles.content}>
      <span className={styles.icon}>{icon}</span>
      <h1>{title}</h1>
      {children}
    </div>
  </main>
)
