import { type ReactNode, type TouchEvent, useRef } from 'react'

interface Drag {
  x: number
  y: number
  /** Beyond the first page, or below 0 beyond the last. */
  pulled: number
  pager: Element
}

interface EdgeSwipeBackProps {
  /** The pager; with a single page it doesn't scroll. */
  children: ReactNode
  /** In pixels. */
  distance?: number
  /** For a drag beyond the last page, once for each. */
  onPastEnd?: () => void
}

/**
 * Around pages that are turned sideways: dragging the first one further to the right closes the screen.
 * By touches and not by `useDrag`: the browser turns the pages, and takes every pointer for that.
 */
export function EdgeSwipeBack({ children, distance = 48, onPastEnd }: EdgeSwipeBackProps) {
  const drag = useRef<Drag | undefined>(undefined)

  const start = (event: TouchEvent<HTMLElement>) => {
    const touch = event.touches[0]
    const pager = event.currentTarget.firstElementChild
    // A row inside a page that scrolls sideways keeps its drags for itself.
    const startsAtEdge = pager && event.touches.length === 1 && !isInSidewaysScroller(event.target, pager)
      && (isAtStart(pager) || (onPastEnd !== undefined && isAtEnd(pager)))
    drag.current = touch && startsAtEdge ? { x: touch.clientX, y: touch.clientY, pulled: 0, pager } : undefined
  }

  const move = (event: TouchEvent) => {
    const touch = event.touches[0]
    const last = drag.current
    if (!touch || !last) return
    const right = touch.clientX - last.x
    const isSideways = Math.abs(right) > Math.abs(touch.clientY - last.y)
    const isBeyond = right > 0 ? isAtStart(last.pager) : onPastEnd !== undefined && isAtEnd(last.pager)
    const pulled = last.pulled + (isSideways && isBeyond ? right : 0)
    drag.current = { ...last, x: touch.clientX, y: touch.clientY, pulled }
    if (Math.abs(pulled) < distance) return
    drag.current = undefined
    // As the device's back button does, so that a page which may not be closed stays.
    if (pulled > 0) window.history.back()
    else onPastEnd?.()
  }

  const end = () => { drag.current = undefined }
  return (
    <div style={{ display: 'contents' }} onTouchStart={start} onTouchMove={move} onTouchEnd={end} onTouchCancel={end}>
      {children}
    </div>
  )
}

const isAtStart = ({ scrollLeft }: Element): boolean => scrollLeft <= 0.5
const isAtEnd = ({ scrollLeft, scrollWidth, clientWidth }: Element): boolean => scrollLeft >= scrollWidth - clientWidth - 0.5

function isInSidewaysScroller(from: EventTarget, pager: Element): boolean {
  for (let element = from as Element | null; element && element !== pager; element = element.parentElement) {
    if (element.scrollWidth > element.clientWidth && /auto|scroll/.test(getComputedStyle(element).overflowX)) return true
  }
  return false
}
