import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react'
import styles from './LazyRows.module.css'

const groupSize = 3
/** Enough for a screen: a section that slides in is never empty. */
const groupsAtOnce = 3
const margin = '2000px 0px'

const callbacks = new WeakMap<Element, () => void>()
const observers = new WeakMap<Element, IntersectionObserver>()

const waiting: Element[] = []

/** Safari has no idle callbacks. */
const whenIdle = (work: () => void) =>
  typeof requestIdleCallback === 'undefined' ? setTimeout(work, 50) : requestIdleCallback(work, { timeout: 150 })

/** One group at a time while nothing moves, or soon. After a long scroll the latest ones come first. */
function makeSoon(group: Element): void {
  waiting.push(group)
  if (waiting.length === 1) whenIdle(makeNext)
}

function makeNext(): void {
  const group = waiting.pop()
  if (!group) return
  startTransition(() => callbacks.get(group)?.())
  if (waiting.length > 0) whenIdle(makeNext)
}

/** Measured from the scrolling element: margins around the screen end at the page's edges. */
function observerOf(scroller: Element): IntersectionObserver {
  const known = observers.get(scroller)
  if (known) return known
  const observer = new IntersectionObserver((entries) => {
    const near = entries.filter((entry) => entry.isIntersecting)
    for (const { target } of near) observer.unobserve(target)
    for (const { target } of near) makeSoon(target)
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
    <RowGroup key={place} isShownAtOnce={place < groupsAtOnce} height={group.length * rowHeight}>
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
