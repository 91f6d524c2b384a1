import { type ReactNode, useContext, useEffect, useState } from 'react'
import { useIsVisible, VisibleContext } from '../ui/activity.ts'
import { ScrollerTopContext } from '../ui/controls/Scroller.tsx'
import { useTitleFocus } from '../ui/focus.ts'
import styles from './LazyTabStack.module.css'

interface LazyTabStackProps<Name extends string> {
  selected: Name
  tabs: Readonly<Record<Name, ReactNode>>
  /** Builds every tab from the start. */
  eager?: boolean
}

/** Keeps the tabs that were opened; the others follow when the first one has had its time. */
export function LazyTabStack<Name extends string>({ selected, tabs, eager = false }: LazyTabStackProps<Name>) {
  const visible = useIsVisible()
  // It moves along to the tab that is shown.
  const top = useContext(ScrollerTopContext)
  // What led here may be gone with the last tab's bar.
  const selectedTab = useTitleFocus<HTMLDivElement>(selected)
  const [visited, setVisited] = useState<ReadonlySet<string>>(() => new Set([selected]))
  const [isEveryTabWanted, setIsEveryTabWanted] = useState(eager)
  if (!visited.has(selected)) setVisited(new Set(visited).add(selected))
  useEffect(() => {
    const timer = setTimeout(() => setIsEveryTabWanted(true), 2_000)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div className={styles.stack}>
      {Object.entries<ReactNode>(tabs).map(([name, tab]) => (
        <div
          key={name} ref={name === selected ? selectedTab : undefined} className={styles.tab}
          data-hidden={name !== selected || undefined} inert={name !== selected}
        >
          {(isEveryTabWanted || visited.has(name)) && (
            <VisibleContext value={visible && name === selected}>
              <ScrollerTopContext value={name === selected ? top : undefined}>{tab}</ScrollerTopContext>
            </VisibleContext>
          )}
        </div>
      ))}
    </div>
  )
}
