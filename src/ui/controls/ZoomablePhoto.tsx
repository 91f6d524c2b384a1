/*
 * Lets a picture be enlarged by pinch or double tap and moved by one finger. Pointer events keep a
 * map of the fingers that are down; `move` compares their positions before and after an event and
 * `tap` looks for a second tap, and both end in `setZoom`. That method alone limits the values,
 * writes the transform and reports changes. Zoom and fingers live in refs, so a gesture writes to
 * the element directly without rendering again.
 */
import { useEffect, useEffectEvent, useRef, type PointerEvent, type ReactNode } from 'react'
import styles from './ZoomablePhoto.module.css'

const largestScale = 5
const doubleTapScale = 2.5
const doubleTapTime = 300

interface Point { x: number; y: number }
/**
 * `x` and `y` are pixels by which the photo is shifted from the centre of the area.
 */
interface Zoom extends Point { scale: number }

const unzoomed: Zoom = { scale: 1, x: 0, y: 0 }

interface ZoomablePhotoProps {
  /** The picture fits itself into the area. */
  children: ReactNode
  /** Quarter turns clockwise. */
  turns?: number
  /** Another photo in the same place: the zoom starts anew. */
  photoKey?: string | number
  /** A pager stops turning pages while a photo is zoomed in. */
  onZoomChange?: (isZoomed: boolean) => void
}

/** Two fingers or a double tap enlarge, one finger moves. */
export function ZoomablePhoto({ children, turns = 0, photoKey, onZoomChange }: ZoomablePhotoProps) {
  const area = useRef<HTMLDivElement>(null)
  const photo = useRef<HTMLDivElement>(null)
  const zoom = useRef(unzoomed)
  const isZoomed = useRef(false)
  const fingers = useRef(new Map<number, Point>())
  const lastTap = useRef<Point & { time: number }>({ x: 0, y: 0, time: 0 })

  // The photo may shift by half of what it gains in size: 400 pixels wide at scale 2.5 gives 300
  // to either side. At scale 1 the reach is 0, which centres it again.
  const setZoom = (next: Zoom) => {
    const box = area.current
    if (!box || !photo.current) return
    const scale = Math.min(largestScale, Math.max(1, next.scale))
    const reachX = (box.clientWidth * (scale - 1)) / 2
    const reachY = (box.clientHeight * (scale - 1)) / 2
    const x = Math.min(reachX, Math.max(-reachX, next.x))
    const y = Math.min(reachY, Math.max(-reachY, next.y))
    zoom.current = { scale, x, y }
    photo.current.style.transform = `translate(${x}px, ${y}px) scale(${scale})`
    // The comparison with 1.01 is evaluated first, then checked against the last state, so callers
    // hear only of changes. The small margin keeps a scale barely above 1 from counting as zoomed.
    if (scale > 1.01 === isZoomed.current) return
    isZoomed.current = scale > 1.01
    box.toggleAttribute('data-zoomed', isZoomed.current)
    onZoomChange?.(isZoomed.current)
  }
  const startAnew = useEffectEvent(() => setZoom(unzoomed))
  useEffect(() => startAnew(), [photoKey, turns])

  const move = (event: PointerEvent) => {
    // Has to be copied before the map is updated below, or there would be no movement to measure.
    const before = [...fingers.current.values()]
    if (!fingers.current.has(event.pointerId)) return
    fingers.current.set(event.pointerId, { x: event.clientX, y: event.clientY })
    const now = [...fingers.current.values()]
    const { scale, x, y } = zoom.current
    const [from, to] = [middleOf(before), middleOf(now)]
    // Two fingers going from 100 to 120 pixels apart give 1.2. The lower limit of 1 prevents a
    // division by zero when they start at the same point.
    const growth = before.length > 1 ? spreadOf(now) / Math.max(1, spreadOf(before)) : 1
    const box = area.current?.getBoundingClientRect()
    if (!box || (before.length === 1 && !isZoomed.current)) return
    // The point under the fingers stays under them.
    const centre = { x: box.left + box.width / 2, y: box.top + box.height / 2 }
    // The growth that the limits leave over: scale 4 times 1.5 would be 6, so only 1.25 is
    // applied. Using the raw growth for the shift would let the photo slide at the limit.
    const kept = Math.min(largestScale, Math.max(1, scale * growth)) / scale
    setZoom({
      scale: scale * kept,
      x: to.x - centre.x - (from.x - centre.x - x) * kept,
      y: to.y - centre.y - (from.y - centre.y - y) * kept,
    })
  }

  // Runs when a finger goes down. After a second tap the time is reset to 0, so a quick third tap
  // starts a new pair instead of zooming back.
  const tap = (event: PointerEvent) => {
    const { x, y, time } = lastTap.current
    const isSecond = event.timeStamp - time < doubleTapTime && Math.hypot(event.clientX - x, event.clientY - y) < 40
    lastTap.current = { x: event.clientX, y: event.clientY, time: isSecond ? 0 : event.timeStamp }
    if (isSecond) setZoom(isZoomed.current ? unzoomed : { scale: doubleTapScale, x: 0, y: 0 })
  }

  return (
    <div
      ref={area} className={styles.area}
      onPointerDown={(event) => {
        fingers.current.set(event.pointerId, { x: event.clientX, y: event.clientY })
        // Further fingers are part of a pinch and must not count as taps.
        if (fingers.current.size === 1) tap(event)
      }}
      onPointerMove={move}
      onPointerUp={(event) => fingers.current.delete(event.pointerId)}
      onPointerCancel={(event) => fingers.current.delete(event.pointerId)}
      onPointerLeave={(event) => fingers.current.delete(event.pointerId)}
    >
      <div ref={photo} className={styles.photo}>
        <div className={styles.turned} data-sideways={turns % 2 === 1 || undefined} style={{ rotate: `${90 * turns}deg` }}>
          {children}
        </div>
      </div>
    </div>
  )
}

const middleOf = (points: readonly Point[]): Point => ({
  x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
  y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
})

/**
 * Looks at the first two points only; with fewer there is no distance, hence 0.
 */
const spreadOf = ([first, second]: readonly Point[]): number =>
  first && second ? Math.hypot(first.x - second.x, first.y - second.y) : 0
