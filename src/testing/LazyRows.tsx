import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react'
import styles from './LazyRows.module.css'

const groupSize = 8
const margin = '2000px 0px'

const callbacks = new WeakMap<Element, () => void>()
const observers = new WeakMap<Element, IntersectionObserver>()

/** Measured from the scrolling element: margins around the screen end at the page's edges. */
function observerOf(scroller: Element): IntersectionObserver {
  const known = observers.get(scroller)
  if (known) return known
  const observer = new IntersectionObserver((entries) => {
    const near = entries.filter((entry) => entry.isIntersecting)
    for (const { target } of near) observer.unobserve(target)
    // Drawn between frames, so that scrolling never waits for rows.
    startTransition(() => { for (const { target } of near) callbacks.get(target)?.() })
  }, { root: scroller, rootMargin: margin })
  observers.set(scroller, observer)
  return observer
}

function whenNear(element: Element, callback: () => void): () => void {
  let scroller = element.parentElement
  while (scroller && getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement
  const observer = observerOf(scroller ?? document.documentElement)
  callbacks.set(element, callback)
  observer.observe(element)
  return () => observer.unobserve(element)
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
