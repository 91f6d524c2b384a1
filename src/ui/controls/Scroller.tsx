import { clsx } from 'clsx'
import type { ReactNode, Ref, UIEventHandler } from 'react'
import styles from './Scroller.module.css'

interface ScrollerProps {
  children: ReactNode
  /** The scrolling element, for example to scroll it to the top. */
  ref?: Ref<HTMLDivElement>
  className?: string
  onScroll?: UIEventHandler<HTMLDivElement>
}

export const Scroller = ({ children, ref, className, onScroll }: ScrollerProps) => (
  <div ref={ref} className={clsx(styles.scroller, className)} onScroll={onScroll}>{children}</div>
)
