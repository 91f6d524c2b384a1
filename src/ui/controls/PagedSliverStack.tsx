import { useLayoutEffect, useRef, useSyncExternalStore, type ReactNode } from 'react'
import type { Observable } from '../../core/observable.ts'
import { useAfterFirstFrame, useIsVisible, VisibleContext } from '../activity.ts'
import styles from './PagedSliverStack.module.css'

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
