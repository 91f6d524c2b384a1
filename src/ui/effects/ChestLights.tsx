import { useCallback, useMemo } from 'react'
import { type ChestLight, chestHaloPainter, chestRaysPainter } from './chestPainters.ts'
import { type Painter, Painting } from './Painting.tsx'
import type { Progress } from './progress.ts'

interface ChestLightProps {
  /** The width of the chest's picture; the light fills its positioned parent of that size and reaches beyond. */
  size: number
  /** Runs again and again over 8 s. */
  loop: Progress
  /** Runs once over 2.8 s; stands at 1 for a chest that was opened before. */
  opening: Progress
}

function useChestPainting(
  draw: (canvas: CanvasRenderingContext2D, light: ChestLight) => void, { size, loop, opening }: ChestLightProps,
): { paint: Painter; follows: readonly Progress[] } {
  const follows = useMemo(() => [loop, opening], [loop, opening])
  // the chest's mouth lies a little left of the picture's middle, in its upper third
  const paint = useCallback<Painter>(
    (canvas) => draw(canvas, { x: 0.47 * size, y: 0.33 * size, chest: size, loop: loop.get(), opening: opening.get() }),
    [draw, size, loop, opening],
  )
  return { paint, follows }
}

/** The light behind an opening gift chest. */
export const ChestRays = (props: ChestLightProps) => (
  <Painting {...useChestPainting(chestRaysPainter, props)} margin={Math.ceil(1.75 * props.size)} sharpness={0.6} />
)

/** The beam and the sparkles in front of an opening gift chest. */
export const ChestHalo = (props: ChestLightProps) => (
  <Painting {...useChestPainting(chestHaloPainter, props)} margin={Math.ceil(0.8 * props.size)} sharpness={2} />
)
