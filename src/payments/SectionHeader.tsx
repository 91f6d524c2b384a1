import type { ReactNode } from 'react'
import styles from './payments.module.css'

/** Above a group of cards on the tabs of the payments screen. */
export const SectionHeader = ({ children }: { children: ReactNode }) => <h2 className={`title-small ${styles.heading}`}>{children}</h2>
