/*
 * Paints a single burst of light where a hammer lands. The progress runs once and makes Painting
 * draw again; each drawing works out the impact point and derives sizes and opacities from the
 * current share alone. Nothing is kept between frames, so a repaint after a resize gives the right
 * picture.
 */
import { useCallback, useMemo, useRef } from 'react'
import { easeOutCubic } from './curves.ts'
import { type Colour, fillRadial } from './light.ts'
import { type Painter, Painting } from './Painting.tsx'
import { useProgressOnce } from './progress.ts'
import { useSize } from './useSize.ts'

interface Point {
  readonly x: number
  readonly y: number
}

interface HammerGlowProps {
  /** Where the hammer turns and where it hits, as shares of the box. */
  pivot: Point
  head: Point
  colour: Colour
  /** 1 for a hammer that swings clockwise, -1 for the other way. */
  direction: 1 | -1
  onEnd?: () => void
}

/**
 * Colours are channels separated by spaces. Halfway from '255 255 255' to '255 0 0' gives channels
 * 255 128 128.
 */
const mix = (from: Colour, to: Colour, share: number, opacity: number): string => {
  const [a, b] = [from, to].map((colour) => colour.split(' ').map(Number))
  return `rgb(${a?.map((channel, index) => Math.round(channel + ((b?.[index] ?? 0) - channel) * share)).join(' ')} / ${opacity})`
}

/** The point of impact, once the hammer has come down. */
function impactPoint(pivot: Point, head: Point, direction: number, width: number, height: number): Point {
  const angle = 0.32 * direction
  // Shares become pixels before the turn, since rotating shares would distort the point in a box
  // that isn't square. In a 100 by 100 box with pivot (0.5, 1), head (0.5, 0) and direction 1, the
  // hit lands near (81.5, 5.1).
  const [dx, dy] = [(head.x - pivot.x) * width, (head.y - pivot.y) * height]
  return {
    x: pivot.x * width + dx * Math.cos(angle) - dy * Math.sin(angle),
    y: pivot.y * height + dx * Math.sin(angle) + dy * Math.cos(angle),
  }
}

/** Sparks, rings and a flash where a hammer hits. Plays once when it is shown, over its positioned parent. */
export function HammerGlow({ pivot, head, colour, direction, onEnd }: HammerGlowProps) {
  const place = useRef<HTMLSpanElement>(null)
  const size = useSize(place)
  const progress = useProgressOnce(560, onEnd)
  // Painting sets up its observers again when this array changes, so it must stay the same between
  // renders.
  const follows = useMemo(() => [progress], [progress])
  // The points are compared by identity: new pivot or head objects on each render would make a new
  // painter each time.
  const paint = useCallback<Painter>((canvas, width, height) => {
    const share = progress.get()
    if (share <= 0 || share >= 1) return
    const { x, y } = impactPoint(pivot, head, direction, width, height)
    const grown = easeOutCubic(share)
    const left = 1 - share
    // The white centre fades with the square of what is left, faster than the colour: halfway,
    // 0.24 against 0.35.
    fillRadial(canvas, x, y, width * (0.22 + 0.2 * grown), [[0, '255 255 255', 0.95 * left ** 2], [0.35, colour, 0.7 * left], [1, colour, 0]])

    for (const [scale, delay] of [[1, 0], [0.7, 0.18]] as const) {
      // The second ring starts at 0.18 and is stretched to end with the first: a share of 0.59
      // puts it at 0.5.
      const ring = (share - delay) / (1 - delay)
      if (ring <= 0) continue
      const reach = easeOutCubic(ring)
      canvas.strokeStyle = mix('255 255 255', colour, ring, 0.9 * (1 - ring))
      canvas.lineWidth = 4 * (1 - ring) + 0.5
      canvas.beginPath()
      canvas.ellipse(x, y, (width * (reach + 0.15) * scale) / 2, (width * (0.22 * reach + 0.05) * scale) / 2, 0, 0, 2 * Math.PI)
      canvas.stroke()
    }

    canvas.strokeStyle = mix('255 243 196', colour, share, left)
    canvas.lineWidth = 2.4 * left + 0.6
    canvas.lineCap = 'round'
    canvas.beginPath()
    // Eleven sparks fan out from 1.05π to 1.95π, which is upwards because y grows downwards. Odd
    // ones start closer in, and all shorten to nothing as they fly.
    for (let spark = 0; spark <= 10; spark++) {
      const angle = (1.05 + 0.09 * spark) * Math.PI
      const from = width * (0.05 + 0.32 * grown) * (spark % 2 === 1 ? 0.75 : 1)
      const to = from + 0.09 * width * left
      canvas.moveTo(x + from * Math.cos(angle), y + from * Math.sin(angle))
      canvas.lineTo(x + to * Math.cos(angle), y + to * Math.sin(angle))
    }
    canvas.stroke()
  }, [progress, pivot, head, colour, direction])
  return (
    <span ref={place} aria-hidden style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}>
      {/* The flash reaches half a hammer's width below its box. */}
      {size && <Painting paint={paint} follows={follows} margin={Math.ceil(0.55 * size.width)} sharpness={2} />}
    </span>
  )
}
