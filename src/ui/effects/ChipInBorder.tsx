/*
 * Draws two layers of flames along a rounded outline, a tall outer one and a half as tall inner
 * one. For each size, outlineFeet places the roots of the flames once; each frame then shapes a
 * flame on every root from the shared loop. Both layers use the same formulas for height and sway,
 * so the inner flames follow the outer ones.
 */
import { useMemo } from 'react'
import styles from './ChipInBorder.module.css'
import { type Painter, Painting } from './Painting.tsx'
import { type Progress, useLoopingProgress } from './progress.ts'

const radius = 22
const turn = 2 * Math.PI

interface Foot {
  readonly x: number
  readonly y: number
  /** The direction in which the outline runs on, clockwise. */
  readonly dx: number
  readonly dy: number
}

/** Points about every 7 pixels along a rounded rectangle. */
function outlineFeet(width: number, height: number): Foot[] {
  // Expects a box of at least 44 pixels each way, or the straight sides would get negative
  // lengths.
  const across = width - 2 * radius
  const down = height - 2 * radius
  const arc = (turn * radius) / 4
  const sides = [
    { x: radius, y: 0, length: across }, { x: width, y: radius, length: down },
    { x: width - radius, y: height, length: across }, { x: 0, y: height - radius, length: down },
  ]
  const perimeter = 2 * (across + down) + 4 * arc
  // Rounding the count makes the gaps equal all the way round: a box of 344 by 244 has a perimeter
  // of about 1138, which gives 163 feet 6.98 pixels apart.
  const count = Math.round(perimeter / 7)
  return Array.from({ length: count }, (_, index) => {
    let way = (index * perimeter) / count
    // Walks clockwise from the left end of the top side, taking a straight side and then its
    // corner off the remaining way until the point falls within one of them.
    for (const [side, { x, y, length }] of sides.entries()) {
      const heading = (side * Math.PI) / 2
      const [dx, dy] = [Math.cos(heading), Math.sin(heading)]
      if (way < length) return { x: x + dx * way, y: y + dy * way, dx, dy }
      way -= length
      if (way < arc) {
        const angle = heading + way / radius
        // The corner's centre lies one radius to the right of the running direction, at the end of
        // the side. For the top side that is (width - 22, 22).
        const [cx, cy] = [x + dx * length - dy * radius, y + dy * length + dx * radius]
        return { x: cx + Math.sin(angle) * radius, y: cy - Math.cos(angle) * radius, dx: Math.cos(angle), dy: Math.sin(angle) }
      }
      way -= arc
    }
    return { x: radius, y: 0, dx: 1, dy: 0 }
  })
}

function flamePainter(loop: Progress, { scale, base, lean, colour }: Record<'scale' | 'base' | 'lean', number> & { colour: string }): Painter {
  let feet: Foot[] = []
  let measured = ''
  return (canvas, width, height) => {
    // The feet depend on the size alone, so they are measured again only when it changes.
    if (measured !== `${width} ${height}`) {
      measured = `${width} ${height}`
      feet = outlineFeet(width, height)
    }
    const time = turn * loop.get()
    canvas.beginPath()
    for (const [index, { x, y, dx, dy }] of feet.entries()) {
      // Eleven crests travel clockwise. Both this count and the factors of time are whole numbers,
      // so the wave closes round the outline and the movement has no jump when the loop restarts.
      const swell = 0.5 + 0.5 * Math.sin((turn * 11 * index) / feet.length - 2 * time)
      const flicker = 0.5 + 0.5 * Math.sin(time * (9 + (index % 5)) + 2.399 * index)
      // Between 4 and 19 pixels, before the layer's scale.
      const fullHeight = 4 + 15 * swell * (0.4 + 0.6 * flicker)
      const rise = fullHeight * scale
      const side = lean * 0.28 * fullHeight * Math.sin(6 * time + 1.3 * index)
      // outward is to the left of the running direction
      const [outX, outY] = [dy, -dx]
      // A share of -1 or 1 picks the side of the flame on which the curve bulges.
      const control = (share: number): [number, number] =>
        [x + share * 0.9 * base * dx + 0.55 * rise * outX, y + share * 0.9 * base * dy + 0.55 * rise * outY]
      canvas.moveTo(x - base * dx, y - base * dy)
      canvas.quadraticCurveTo(...control(-1), x + rise * outX + side * dx, y + rise * outY + side * dy)
      canvas.quadraticCurveTo(...control(1), x + base * dx, y + base * dy)
    }
    // All flames are one path with a single fill, so neighbours that overlap don't add up their
    // opacity.
    canvas.fillStyle = colour
    canvas.fill()
  }
}

/** Blue flames that run round a dialog with corners of 22 pixels. Fills its positioned parent. */
export function ChipInBorder() {
  const loop = useLoopingProgress(4000, { smooth: true })
  const follows = useMemo(() => [loop], [loop])
  // Memoised because the painter keeps its measured feet inside; a new one would have to measure
  // again.
  const outer = useMemo(() => flamePainter(loop, { scale: 1, base: 6.5, lean: 1, colour: 'rgb(31 91 255 / 80%)' }), [loop])
  const inner = useMemo(() => flamePainter(loop, { scale: 0.5, base: 3.6, lean: 0.6, colour: 'rgb(69 180 255 / 90%)' }), [loop])
  return (
    <div aria-hidden className={styles.border}>
      <Painting paint={outer} follows={follows} margin={30} sharpness={1} className={styles.outer} />
      <Painting paint={inner} follows={follows} margin={30} sharpness={1.5} className={styles.inner} />
    </div>
  )
}
