import { Collapsible } from '@base-ui/react/collapsible'
import type { ReactNode } from 'react'
import styles from './CollapsiblePanel.module.css'

/** What a `Collapsible.Root` hides: it unfolds from its upper edge. */
export const CollapsiblePanel = ({ className, children }: { className?: string; children: ReactNode }) => (
  <Collapsible.Panel className={styles.panel}>
    <div className={className}>{children}</div>
  </Collapsible.Panel>
)
