import { type PointerEvent, useRef } from 'react'

interface SwipeHandlers {
  onStart: () => void
  /** Pixels since the last move. */
  onMove: (distance: number) => void
  /** Pixels a second. */
  onEnd: (speed: number) => void
  /** The system took the finger over. */
  onCancel: () => void
}

const slop = 10
/** The speed is that of the last moments. */
const measured = 100

interface Swipe {
  startX: number
  startY: number
  isHeld: boolean
  moves: { x: number; at: number }[]
}

/** Sideways moves of one finger. The element needs `touch-action: pan-y`, so that it keeps scrolling up and down. */
export function useSwipe({ onStart, onMove, onEnd, onCancel }: SwipeHandlers) {
  const swipe = useRef<Swipe | undefined>(undefined)

  const release = (event: PointerEvent) => {
    const { current } = swipe
    swipe.current = undefined
    if (!current?.isHeld) return
    const first = current.moves.find(({ at }) => event.timeStamp - at < measured)
    const seconds = first ? (event.timeStamp - first.at) / 1000 : 0
    onEnd(first && seconds > 0 ? (event.clientX - first.x) / seconds : 0)
  }
  const cancel = () => {
    const isHeld = swipe.current?.isHeld === true
    swipe.current = undefined
    if (isHeld) onCancel()
  }

  return {
    onPointerDown(event: PointerEvent) {
      // A finger in a text moves the cursor.
      if (!event.isPrimary || event.button !== 0 || event.target instanceof HTMLInputElement) return
      swipe.current = { startX: event.clientX, startY: event.clientY, isHeld: false, moves: [] }
    },
    onPointerMove(event: PointerEvent) {
      const { current } = swipe
      if (!current || !event.isPrimary) return
      const { clientX: x, clientY: y, timeStamp: at } = event
      if (!current.isHeld) {
        const [across, along] = [Math.abs(x - current.startX), Math.abs(y - current.startY)]
        if (along > slop && along >= across) swipe.current = undefined
        if (across <= slop || along >= across) return
        current.isHeld = true
        event.currentTarget.setPointerCapture(event.pointerId)
        onStart()
      }
      const last = current.moves.at(-1)
      if (last) onMove(x - last.x)
      current.moves = [...current.moves.filter((move) => at - move.at < measured), { x, at }]
    },
    onPointerUp: release,
    onPointerCancel: cancel,
  }
}
