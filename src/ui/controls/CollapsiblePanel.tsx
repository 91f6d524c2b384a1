import { useState, type ReactNode } from 'react'
import styles from './CollapsiblePanel.module.css'

interface CollapsiblePanelProps {
  /** For the `aria-controls` of its button. */
  id: string
  open: boolean
  className?: string
  children: ReactNode
}

/** Unfolds from its upper edge. What it hides is made when it opens first. */
export function CollapsiblePanel({ id, open, className, children }: CollapsiblePanelProps) {
  const [wasOpen, setWasOpen] = useState(open)
  if (open && !wasOpen) setWasOpen(true)
  return (
    <div id={id} className={styles.panel} data-open={open || undefined}>
      <div className={styles.clip}>{wasOpen && <div className={className}>{children}</div>}</div>
    </div>
  )
}
