import { type ReactNode, useEffect, useState } from 'react'
import { useIsVisible, VisibleContext } from '../ui/activity.ts'
import styles from './LazyTabStack.module.css'

interface LazyTabStackProps {
  selected: number
  tabs: readonly ReactNode[]
  /** Builds every tab from the start. */
  eager?: boolean
}

/** Keeps the tabs that were opened; the others follow when the first one has had its time. */
export function LazyTabStack({ selected, tabs, eager = false }: LazyTabStackProps) {
  const visible = useIsVisible()
  const [visited, setVisited] = useState<ReadonlySet<number>>(() => new Set(eager ? tabs.keys() : [selected]))
  if (!visited.has(selected)) setVisited(new Set(visited).add(selected))
  const count = tabs.length
  useEffect(() => {
    const timer = setTimeout(() => setVisited(new Set(Array(count).keys())), 2_000)
    return () => clearTimeout(timer)
  }, [count])
  return (
    <div className={styles.stack}>
      {tabs.map((tab, index) => (
        // The tabs are a fixed list.
        // oxlint-disable-next-line react/no-array-index-key
        <div key={index} className={styles.tab} data-hidden={index !== selected || undefined} inert={index !== selected}>
          {visited.has(index) && <VisibleContext value={visible && index === selected}>{tab}</VisibleContext>}
        </div>
      ))}
    </div>
  )
}
