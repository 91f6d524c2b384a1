import { type PointerEvent, useRef } from 'react'

/** Where a finger leads an element, in pixels. */
export interface Drag {
  element: HTMLElement
  /** From where the drag began. */
  x: number
  y: number
  /** Since the last move. */
  stepX: number
  /** A second, over the last moments. */
  speedX: number
  speedY: number
}

interface DragOptions {
  /** A finger that first goes another way is left to the page. */
  axis: 'x' | 'y' | 'both'
  onStart?: () => void
  onMove: (drag: Drag) => void
  onEnd: (drag: Drag) => void
  /** The system took the finger over; without this the drag ends like any other. */
  onCancel?: () => void
}

interface Point { x: number; y: number; at: number }

interface State {
  /** Where the finger came down, then where the drag began. */
  start: Point
  last: Point
  recent: Point[]
  isHeld: boolean
}

/** A tap may slip this far. */
const slop = 8
/** The speed is that of the last moments. */
const measured = 100

const pointOf = ({ clientX: x, clientY: y, timeStamp: at }: PointerEvent): Point => ({ x, y, at })

const isAlong = (axis: DragOptions['axis'], x: number, y: number): boolean =>
  axis === 'both' || (axis === 'x' ? Math.abs(x) > Math.abs(y) : Math.abs(y) > Math.abs(x))

function dragOf({ start, last, recent }: State, point: Point, element: HTMLElement): Drag {
  const first = recent.find(({ at }) => point.at - at < measured) ?? point
  const speed = (distance: number) => (point.at > first.at ? (distance * 1000) / (point.at - first.at) : 0)
  return {
    element, x: point.x - start.x, y: point.y - start.y, stepX: point.x - last.x,
    speedX: speed(point.x - first.x), speedY: speed(point.y - first.y),
  }
}

/** One finger drags the element. For a single axis it needs `touch-action: pan-y` or `pan-x`, so that the page scrolls the other way. */
export function useDrag({ axis, onStart, onMove, onEnd, onCancel }: DragOptions) {
  const state = useRef<State | undefined>(undefined)

  const release = (event: PointerEvent<HTMLElement>) => {
    const { current } = state
    state.current = undefined
    if (!current?.isHeld) return
    if (event.type === 'pointercancel' && onCancel) onCancel()
    else onEnd(dragOf(current, { ...current.last, at: event.timeStamp }, event.currentTarget))
  }

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      // A finger in a text moves the cursor.
      if (!event.isPrimary || event.button !== 0 || event.target instanceof HTMLInputElement) return
      const start = pointOf(event)
      state.current = { start, last: start, recent: [start], isHeld: false }
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const { current } = state
      if (!current || !event.isPrimary) return
      const point = pointOf(event)
      const [x, y] = [point.x - current.start.x, point.y - current.start.y]
      if (current.isHeld) {
        onMove(dragOf(current, point, event.currentTarget))
      } else if (Math.hypot(x, y) <= slop) {
        return
      } else if (isAlong(axis, x, y)) {
        Object.assign(current, { isHeld: true, start: point })
        event.currentTarget.setPointerCapture(event.pointerId)
        onStart?.()
      } else {
        state.current = undefined
        return
      }
      current.last = point
      current.recent = [...current.recent.filter(({ at }) => point.at - at < measured), point]
    },
    onPointerUp: release,
    onPointerCancel: release,
  }
}
