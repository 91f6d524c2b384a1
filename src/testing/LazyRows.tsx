import { memo, type ReactNode, startTransition, useEffect, useMemo, useRef, useState } from 'react'
import styles from './LazyRows.module.css'

const groupSize = 3
/** More than a screen shows: a section that slides in is never empty. */
const groupsAtOnce = 3
const margin = '2000px 0px'

/** Safari has no idle callbacks. */
const whenIdle = (work: () => void) =>
  typeof requestIdleCallback === 'undefined' ? setTimeout(work, 16) : requestIdleCallback(work, { timeout: 100 })

/** Margins around the screen would end at the page's edges, so they are measured from what scrolls. */
function scrollerOf(element: Element): Element | null {
  let scroller = element.parentElement
  while (scroller && getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement
  return scroller
}

interface LazyRowsProps<Item> {
  items: readonly Item[]
  /** About as high as one row is, in pixels. */
  rowHeight: number
  /** Gives each row its key. */
  children: (item: Item) => ReactNode
}

/** The rows of a long list: made a few at a time when its end comes near, and skipped by the browser off the screen. */
export function LazyRows<Item>({ items, rowHeight, children }: LazyRowsProps<Item>) {
  const rest = useRef<HTMLDivElement>(null)
  const [made, setMade] = useState(groupsAtOnce)
  const groups = useMemo(() => Array.from({ length: Math.ceil(items.length / groupSize) }, (_, group) =>
    items.slice(group * groupSize, (group + 1) * groupSize)), [items])
  const left = items.length - made * groupSize
  useEffect(() => {
    if (left <= 0 || !rest.current) return
    let isWanted = true
    const observer = new IntersectionObserver(([entry]) => {
      if (!entry?.isIntersecting) return
      observer.disconnect()
      whenIdle(() => { if (isWanted) startTransition(() => setMade(made + 1)) })
    }, { root: scrollerOf(rest.current), rootMargin: margin })
    observer.observe(rest.current)
    return () => {
      isWanted = false
      observer.disconnect()
    }
  }, [made, left])
  return (
    <>
      {groups.slice(0, made).map((group, place) => (
        // Rows keep their own state in their keys; a group is only a stretch of the list.
        // oxlint-disable-next-line react/no-array-index-key
        <RowGroup key={place} items={group} rowHeight={rowHeight} row={children as (item: unknown) => ReactNode} />
      ))}
      {left > 0 && <div ref={rest} style={{ height: left * rowHeight }} />}
    </>
  )
}

interface RowGroupProps {
  items: readonly unknown[]
  rowHeight: number
  row: (item: unknown) => ReactNode
}

const RowGroup = memo(({ items, rowHeight, row }: RowGroupProps) => (
  <div className={styles.group} style={{ containIntrinsicHeight: `auto ${items.length * rowHeight}px` }}>{items.map(row)}</div>
))
