/*
 * Paints a fixed set of twinkling stars, a few of which flare up as crosses of light. The stars
 * are made once, when the module loads, with positions as shares of the box, so the same sky
 * stretches to whatever size the painter is given. Each painting reads the loop and derives
 * brightness and flare from it alone; no state is carried from frame to frame.
 */
import { useCallback, useMemo } from 'react'
import { clampShare } from './curves.ts'
import { type Colour, rgb, softDisc } from './light.ts'
import { type Painter, Painting } from './Painting.tsx'
import type { Progress } from './progress.ts'
import { randomBelow, scatter } from './random.ts'

const palette: readonly Colour[] = ['255 255 255', '255 255 255', '255 255 255', '255 230 176', '191 216 255']

/**
 * Counts across the calls below, so that at most nine of the bright stars flare.
 */
let flaringStars = 0
const stars = scatter(1207, 120, (random) => {
  const isBright = random() < 0.12
  const flares = isBright && flaringStars < 9
  if (flares) flaringStars += 1
  return {
    x: random(), y: random(),
    radius: 0.7 * random() + (isBright ? 1.1 : 0.4),
    opacity: random() * (isBright ? 0.3 : 0.35) + (isBright ? 0.55 : 0.18),
    colour: palette[randomBelow(5, random)] ?? '255 255 255',
    speed: randomBelow(7, random) + 2,
    phase: 2 * Math.PI * random(),
    flarePeriod: flares ? randomBelow(3, random) + 2 : 0,
    flareOffset: random(),
  }
})

function drawFlare(canvas: CanvasRenderingContext2D, x: number, y: number, colour: Colour, flare: number): void {
  softDisc(canvas, x, y, 3 + 5 * flare, 6, colour, 0.55 * flare)
  // The arms grow from about 4 to 18 pixels with the flare and fade to nothing at both ends.
  const reach = 4 + 14 * flare
  canvas.lineWidth = 1
  for (const [dx, dy] of [[reach, 0], [0, reach]] as const) {
    const gradient = canvas.createLinearGradient(x - dx, y - dy, x + dx, y + dy)
    gradient.addColorStop(0, rgb(colour, 0))
    gradient.addColorStop(0.5, rgb(colour, 0.9 * flare))
    gradient.addColorStop(1, rgb(colour, 0))
    canvas.strokeStyle = gradient
    canvas.beginPath()
    canvas.moveTo(x - dx, y - dy)
    canvas.lineTo(x + dx, y + dy)
    canvas.stroke()
  }
}

/** A night sky. Fills its positioned parent; one turn of the loop takes a minute. */
export function ChipInBackground({ loop }: { loop: Progress }) {
  const follows = useMemo(() => [loop], [loop])
  const paint = useCallback<Painter>((canvas, width, height) => {
    const now = loop.get()
    for (const star of stars) {
      const [x, y] = [star.x * width, star.y * height]
      // A flare fills the first 0.1 of every second beat. With a period of 4, the loop runs
      // through four beats and a flare lasts 0.025 of it, 1.5 seconds of a minute; it peaks at
      // beat 0.05.
      const beat = (now * star.flarePeriod + star.flareOffset) % 2
      const flare = star.flarePeriod > 0 && beat < 0.1 ? Math.sin((Math.PI * beat) / 0.1) : 0
      if (flare > 0.02) drawFlare(canvas, x, y, star.colour, flare)
      // The speed is a whole number, so the twinkling meets itself where the loop starts over.
      const light = star.opacity * (0.65 + 0.35 * Math.sin(2 * Math.PI * now * star.speed + star.phase))
      // The flare closes part of the gap to full light: 0.4 with a flare of 0.5 becomes 0.7.
      canvas.fillStyle = rgb(star.colour, clampShare(light + (1 - light) * flare))
      canvas.beginPath()
      canvas.arc(x, y, star.radius * (1 + 0.8 * flare), 0, 2 * Math.PI)
      canvas.fill()
    }
  }, [loop])
  return <Painting paint={paint} follows={follows} sharpness={2} />
}
