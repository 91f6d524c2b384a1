/*
 * Makes the title of the home a button that scrolls to the top, inside a real heading.
 */
import type { ReactNode } from 'react'
import styles from './HomeShell.module.css'
import { useScrollHomeToTop } from './tabTaps.ts'

export const ScrollToTopTitle = ({ children }: { children: ReactNode }) => (
  <h1><button type="button" className={styles.title} onClick={useScrollHomeToTop()}>{children}</button></h1>
)
