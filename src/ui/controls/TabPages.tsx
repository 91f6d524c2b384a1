import { type ReactNode, useState } from 'react'
import { useIsVisible, VisibleContext } from '../activity.ts'
import styles from './TabPages.module.css'
import { usePager } from './usePager.ts'

interface TabPagesProps<Value extends string> {
  value: Value
  /** In their order; each fills the room and scrolls by itself. */
  pages: Readonly<Partial<Record<Value, ReactNode>>>
  /** A finger turned to another page. */
  onChange: (value: Value) => void
}

/** What belongs to `Tabs`: pages side by side, also to swipe. One is made when it first comes into sight, and kept. */
export function TabPages<Value extends string>({ value, pages, onChange }: TabPagesProps<Value>) {
  const visible = useIsVisible()
  const names = Object.keys(pages) as Value[]
  const { pager, followScroll } = usePager(names.indexOf(value), (place) => {
    const turnedTo = names[place]
    if (turnedTo !== undefined) onChange(turnedTo)
  })
  const [seen, setSeen] = useState<ReadonlySet<Value | undefined>>(() => new Set([value]))
  const see = (name: Value | undefined) => { if (!seen.has(name)) setSeen(new Set(seen).add(name)) }
  see(value)
  const follow = () => {
    if (!pager.current) return
    const place = pager.current.scrollLeft / pager.current.clientWidth
    see(names[place < names.indexOf(value) ? Math.floor(place) : Math.ceil(place)])
    followScroll()
  }
  return (
    <div ref={pager} className={styles.pages} onScroll={follow}>
      {names.map((name) => (
        <div key={name} role="tabpanel" tabIndex={0} className={styles.page} inert={name !== value}>
          {seen.has(name) && <VisibleContext value={visible && name === value}>{pages[name]}</VisibleContext>}
        </div>
      ))}
    </div>
  )
}
