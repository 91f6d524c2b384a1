import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'
import styles from './ScreenLayer.module.css'

/** What flies over the whole screen, above every page. It leaves touches to what lies below. */
export const ScreenLayer = ({ children }: { children: ReactNode }) =>
  createPortal(<div className={styles.layer}>{children}</div>, document.body)
