import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react'
import styles from './LazyRows.module.css'

const groupSize = 8
const margins = { rootMargin: '1000px 0px', scrollMargin: '1000px 0px' }

const callbacks = new WeakMap<Element, () => void>()
let observer: IntersectionObserver | undefined

function whenNear(element: Element, callback: () => void): () => void {
  observer ??= new IntersectionObserver((entries, self) => {
    const near = entries.filter((entry) => entry.isIntersecting)
    for (const { target } of near) self.unobserve(target)
    // Drawn between frames, so that scrolling never waits for rows.
    startTransition(() => { for (const { target } of near) callbacks.get(target)?.() })
  }, margins)
  const observing = observer
  callbacks.set(element, callback)
  observing.observe(element)
  return () => observing.unobserve(element)
}

interface LazyRowsProps<Item> {
  items: readonly Item[]
  /** About as high as one row is, in pixels. */
  rowHeight: number
  /** Gives each row its key. */
  children: (item: Item) => ReactNode
}

/** The rows of a long list: made when they come near the screen, and skipped by the browser while they are off it. */
export function LazyRows<Item>({ items, rowHeight, children }: LazyRowsProps<Item>) {
  const groups = Array.from({ length: Math.ceil(items.length / groupSize) }, (_, group) =>
    items.slice(group * groupSize, (group + 1) * groupSize))
  return groups.map((group, place) => (
    // Rows keep their own state in their keys; a group is only a stretch of the list.
    // oxlint-disable-next-line react/no-array-index-key
    <RowGroup key={place} isShownAtOnce={place === 0} height={group.length * rowHeight}>
      {() => group.map(children)}
    </RowGroup>
  ))
}

interface RowGroupProps {
  isShownAtOnce: boolean
  height: number
  children: () => ReactNode
}

function RowGroup({ isShownAtOnce, height, children }: RowGroupProps) {
  const place = useRef<HTMLDivElement>(null)
  const [isNear, setIsNear] = useState(isShownAtOnce)
  useEffect(() => {
    if (isNear || !place.current) return
    return whenNear(place.current, () => setIsNear(true))
  }, [isNear])
  return (
    <div ref={place} className={styles.group} style={{ containIntrinsicHeight: `auto ${height}px`, minHeight: isNear ? undefined : height }}>
      {isNear && children()}
    </div>
  )
}
