/*
 * Paints twinkling stars from one fixed scatter, made when the module loads, with the given
 * progress setting their size in each frame.
 */
import { useCallback, useMemo } from 'react'
import { fourPointedStar, rgb, softDisc } from './light.ts'
import { type Painter, Painting } from './Painting.tsx'
import type { Progress } from './progress.ts'
import { scatter } from './random.ts'

const sparkles = scatter(12, 12, (random) => {
  const [x, y, size, phase] = [random(), random(), random(), random()]
  // Random values from 0 to 1 put x between -0.2 and 1.2, so stars also lie outside the box.
  return { x: 1.4 * x - 0.2, y: 1.6 * y - 0.3, size: 5 * size + 3, phase }
})

/** Twelve stars that twinkle around the label of won points. */
export function PointsSparkle({ progress }: { progress: Progress }) {
  const follows = useMemo(() => [progress], [progress])
  const paint = useCallback<Painter>((canvas, width, height) => {
    for (const { x, y, size, phase } of sparkles) {
      // Ten twinkles for each full progress. With phase 0.25 a star is largest at 0 and hidden at
      // 0.05, where the sine is -1.
      const radius = size * Math.sin(2 * Math.PI * (10 * progress.get() + phase))
      if (radius <= 0) continue
      softDisc(canvas, x * width, y * height, 0.6 * radius, 3, '255 213 79', 0.667)
      canvas.fillStyle = rgb('255 248 225')
      canvas.beginPath()
      fourPointedStar(canvas, x * width, y * height, radius)
      canvas.fill()
    }
  }, [progress])
  return <Painting paint={paint} follows={follows} margin={24} />
}
