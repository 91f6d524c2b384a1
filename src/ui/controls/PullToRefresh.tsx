/*
 * Follows a finger that drags the content down from its top, and refreshes if it was pulled far
 * enough on release. A touch passes through begin, move and end, which share the starting point
 * and the pulled distance in refs. The distance reaches the indicator as a CSS property, so a
 * moving finger causes no render; only the refreshing state does.
 */
import { useImperativeHandle, useRef, useState, type ReactNode, type Ref, type TouchEvent, type UIEventHandler } from 'react'
import { MdRefresh } from 'react-icons/md'
import { useRefresh } from '../useRefresh.ts'
import { ProgressRing } from './Progress.tsx'
import { Scroller } from './Scroller.tsx'
import styles from './PullToRefresh.module.css'

/**
 * Compared with the pulled distance, which is half the finger's way: 128 pixels of finger reach
 * the trigger, and from 176 on the indicator stays at 88.
 */
const trigger = 64
const furthest = 88

interface PullToRefreshProps {
  children: ReactNode
  /** The ring stays until the promise settles. */
  onRefresh: () => Promise<unknown> | void
  ref?: Ref<HTMLDivElement | null>
  onScroll?: UIEventHandler<HTMLDivElement>
}

/** A scrolling area that is refreshed by pulling it down at its top. */
export function PullToRefresh({ children, onRefresh, ref, onScroll }: PullToRefreshProps) {
  const refresh = useRefresh(onRefresh)
  const [refreshing, setRefreshing] = useState(false)
  const scroller = useRef<HTMLDivElement>(null)
  const indicator = useRef<HTMLDivElement>(null)
  // Undefined while no pull is being followed; move then ignores the touch.
  const start = useRef<{ x: number; y: number } | undefined>(undefined)
  const pulled = useRef(0)
  // Gives the caller the inner scrolling element, not the outer area that listens for touches.
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(ref, () => scroller.current, [])

  const pullTo = (distance: number) => {
    pulled.current = distance
    indicator.current?.style.setProperty('--pull', `${distance}px`)
    indicator.current?.toggleAttribute('data-pulling', distance > 0)
  }

  const begin = (event: TouchEvent) => {
    const touch = event.touches[0]
    const atTop = (scroller.current?.scrollTop ?? 0) <= 0
    // A second finger, content that isn't at its top or a refresh under way rules out a pull.
    start.current = touch && event.touches.length === 1 && atTop && !refreshing
      ? { x: touch.clientX, y: touch.clientY }
      : undefined
  }

  const move = (event: TouchEvent) => {
    const touch = event.touches[0]
    if (!touch || !start.current) return
    const down = touch.clientY - start.current.y
    const sideways = Math.abs(touch.clientX - start.current.x)
    // The pull is given up once the content scrolls, or if the finger goes more sideways than down
    // before any pull has begun. After that, sideways drift no longer ends it.
    const leaves = (scroller.current?.scrollTop ?? 0) > 0 || (pulled.current === 0 && sideways > Math.abs(down))
    if (leaves) start.current = undefined
    pullTo(leaves ? 0 : Math.min(furthest, Math.max(0, down * 0.5)))
  }

  const end = async () => {
    start.current = undefined
    // Read before pullTo(0), which resets the distance.
    const wanted = pulled.current >= trigger
    pullTo(0)
    if (!wanted) return
    setRefreshing(true)
    try {
      await refresh()
    } finally {
      // Also runs when the refresh fails, or the ring would stay and begin would refuse further
      // pulls.
      setRefreshing(false)
    }
  }

  return (
    <div
      className={styles.area} onTouchStart={begin} onTouchMove={move}
      onTouchEnd={() => void end()} onTouchCancel={() => { start.current = undefined; pullTo(0) }}
    >
      <div ref={indicator} className={styles.indicator} data-refreshing={refreshing || undefined} aria-hidden={!refreshing}>
        {refreshing ? <ProgressRing size={22} stroke={2.5} /> : <MdRefresh />}
      </div>
      <Scroller ref={scroller} onScroll={onScroll}>{children}</Scroller>
    </div>
  )
}
