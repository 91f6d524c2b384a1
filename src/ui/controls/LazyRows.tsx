import { type ReactElement, startTransition, useEffect, useRef, useState } from 'react'
import { whenIdle } from '../../core/concurrency.ts'
import { scrollerOf } from '../scrollerOf.ts'
import { FoldingRows } from './FoldingRows.tsx'

/** More than a screen shows, so that a section that slides in is never empty, but no more than nine. */
const madeAtOnce = (rowHeight: number): number => Math.min(9, Math.ceil(1800 / rowHeight))
const madeLater = 3
const margin = '2000px 0px'

interface LazyRowsProps<Item> {
  items: readonly Item[]
  /** About as high as one row is, in pixels. */
  rowHeight: number
  /** Gives each row its key. */
  children: (item: Item) => ReactElement
}

/** `FoldingRows` for a long list: made a few at a time when its end comes near. */
export function LazyRows<Item>({ items, rowHeight, children }: LazyRowsProps<Item>) {
  const rest = useRef<HTMLDivElement>(null)
  const [made, setMade] = useState(() => madeAtOnce(rowHeight))
  const left = items.length - made
  useEffect(() => {
    if (left <= 0 || !rest.current) return
    let isWanted = true
    const observer = new IntersectionObserver(([entry]) => {
      if (!entry?.isIntersecting) return
      observer.disconnect()
      whenIdle(() => { if (isWanted) startTransition(() => setMade(made + madeLater)) }, 100)
      // Margins around the screen would end at the page's edges, so they are measured from what scrolls.
    }, { root: scrollerOf(rest.current), rootMargin: margin })
    observer.observe(rest.current)
    return () => {
      isWanted = false
      observer.disconnect()
    }
  }, [made, left])
  return (
    <>
      <FoldingRows>{items.slice(0, made).map(children)}</FoldingRows>
      {left > 0 && <div ref={rest} style={{ height: left * rowHeight }} />}
    </>
  )
}
