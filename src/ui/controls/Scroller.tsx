import { clsx } from 'clsx'
import { createContext, type ReactNode, type Ref, type UIEventHandler, useContext } from 'react'
import styles from './Scroller.module.css'

/** What the scrolling areas below show first; it scrolls away with their content. */
export const ScrollerTopContext = createContext<ReactNode>(undefined)

interface ScrollerProps {
  children: ReactNode
  /** The scrolling element, for example to scroll it to the top. */
  ref?: Ref<HTMLDivElement>
  className?: string
  onScroll?: UIEventHandler<HTMLDivElement>
}

export function Scroller({ children, ref, className, onScroll }: ScrollerProps) {
  const top = useContext(ScrollerTopContext)
  return (
    <div ref={ref} className={clsx(styles.scroller, className)} onScroll={onScroll}>
      {top !== undefined && <div className={styles.top}>{top}</div>}
      {children}
    </div>
  )
}
