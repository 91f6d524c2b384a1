/*
 * Plays finger paths with set times through the hook and checks the drag reported at release, or
 * that none is.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { type Drag, useDrag } from './useDrag.ts'

afterEach(cleanup)

/** Milliseconds since the finger came down, and where it is by then. */
type Path = [at: number, x: number, y: number][]

// In the first row the drag begins at x 20, once past the slop, so 70 gives 50. Release comes at
// 550; the oldest point under 100 ms old is 60 at 500, so 10 pixels in 50 ms make 200 a second.
it.each<[string, Path, Partial<Drag> | undefined]>([
  ['moves an element sideways', [[50, 20, 5], [500, 60, 5], [540, 70, 5]], { x: 50, speedX: 200 }],
  ['flings it, however short the way', [[20, 30, 0]], { x: 0, speedX: 1000 }],
  ['holds it still in the end', [[20, 30, 0], [40, 60, 0], [900, 60, 0]], { x: 30, speedX: 0 }],
  ['slips on a tap', [[20, 5, 5]], undefined],
  ['scrolls the page', [[20, 5, 20], [40, 80, 20]], undefined],
])('a finger %s', (_case, path, expected) => {
  const onEnd = vi.fn<(drag: Drag) => void>()
  const Dragged = () => <p {...useDrag({ axis: 'x', onMove: () => undefined, onEnd })}>drag</p>
  render(<Dragged />)
  const element = screen.getByText('drag')
  element.setPointerCapture = () => undefined
  const send = (type: string, at: number, clientX: number, clientY: number) => {
    const event = new PointerEvent(type, { bubbles: true, isPrimary: true, clientX, clientY })
    // An event's own `timeStamp` is read-only and follows the real clock; this property hides it.
    Object.defineProperty(event, 'timeStamp', { value: 1000 + at })
    fireEvent(element, event)
  }
  send('pointerdown', 0, 0, 0)
  for (const point of path) send('pointermove', ...point)
  const [at, x, y] = path.at(-1) ?? [0, 0, 0]
  send('pointerup', at + 10, x, y)
  // Without an expected drag both sides are undefined: `onEnd` wasn't called.
  expect(onEnd.mock.calls[0]?.[0]).toEqual(expected && expect.objectContaining(expected))
})
