import { useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore, type ReactNode } from 'react'
import { observable, type Observable } from '../../core/observable.ts'
import { useAfterFirstFrame, useIsVisible, useReducedMotion, VisibleContext } from '../activity.ts'
import { easeOutCubic } from '../effects/curves.ts'
import styles from './PagedSliverStack.module.css'

const slideLength = 250

/** A place among pages that glides to the chosen one: 1.5 lies between the second and the third. */
export function usePagePosition(index: number): Observable<number> {
  const [position] = useState(() => observable(index))
  const reducedMotion = useReducedMotion()
  useEffect(() => {
    const from = position.get()
    if (from === index) return
    const started = performance.now()
    let frame = requestAnimationFrame(function slide() {
      const share = reducedMotion ? 1 : Math.min(1, (performance.now() - started) / slideLength)
      position.set(share === 1 ? index : from + (index - from) * easeOutCubic(share))
      if (share < 1) frame = requestAnimationFrame(slide)
    })
    return () => cancelAnimationFrame(frame)
  }, [index, position, reducedMotion])
  return position
}

interface PagedSliverStackProps {
  position: Observable<number>
  children: readonly ReactNode[]
}

/**
 * Alternative sections of one scrolling list, side by side. Only what can be seen is laid out, and the longest of it
 * gives the height; the other pages keep their state and cost nothing.
 */
export function PagedSliverStack({ position, children }: PagedSliverStackProps) {
  const stack = useRef<HTMLDivElement>(null)
  const visible = useIsVisible()
  const isAfterFirstFrame = useAfterFirstFrame()
  const first = useSyncExternalStore(position.subscribe, () => Math.floor(position.get()))
  const last = useSyncExternalStore(position.subscribe, () => Math.ceil(position.get()))
  useLayoutEffect(() => {
    // On each page itself: a property that the pages inherit would style all their rows anew in every frame.
    const place = (page: number) => {
      for (const [index, element] of Array.from(stack.current?.children ?? []).entries()) {
        if (element instanceof HTMLElement) element.style.transform = `translateX(${(index - page) * 100}vw)`
      }
    }
    place(position.get())
    return position.subscribe(place)
  }, [position])
  return (
    <div ref={stack} className={styles.stack}>
      {children.map((child, index) => {
        const isShown = index >= first && index <= last
        return (
          // The pages of a stack keep their places.
          // oxlint-disable-next-line react/no-array-index-key
          <div key={index} data-away={!isShown || undefined} className={styles.page}>
            {(isShown || isAfterFirstFrame) && <VisibleContext value={visible && isShown}>{child}</VisibleContext>}
          </div>
        )
      })}
    </div>
  )
}
