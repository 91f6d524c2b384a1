import { clsx } from 'clsx'
import { useEffect, useRef } from 'react'
import type { Progress } from './progress.ts'
import styles from './Painting.module.css'

/** Draws into a box of the given size whose top-left corner is the origin. */
export type Painter = (canvas: CanvasRenderingContext2D, width: number, height: number) => void

interface PaintingProps {
  /** Keep the function while its inputs are the same: a new one paints again. */
  paint: Painter
  /** Paints again, at most once a frame, when one of these moves. */
  follows?: readonly Progress[]
  /** How far the painting reaches beyond its box. */
  margin?: number
  /** Canvas pixels for each CSS pixel, at most: soft painting needs few. */
  sharpness?: number
  className?: string
}

const nothing: readonly Progress[] = []

/** A canvas that fills its positioned parent and leaves touches to what lies below. */
export function Painting({ paint, follows = nothing, margin = 0, sharpness = 3, className }: PaintingProps) {
  const ref = useRef<HTMLCanvasElement>(null)

  useEffect(() => {
    const canvas = ref.current
    const context = canvas?.getContext('2d')
    if (!canvas || !context) return
    let frame: number | undefined

    function draw(): void {
      frame = undefined
      if (!canvas || !context || canvas.clientWidth === 0) return
      const scale = Math.min(devicePixelRatio, sharpness)
      const width = Math.round(canvas.clientWidth * scale)
      const height = Math.round(canvas.clientHeight * scale)
      if (canvas.width !== width || canvas.height !== height) {
        canvas.width = width
        canvas.height = height
      }
      context.setTransform(1, 0, 0, 1, 0, 0)
      context.clearRect(0, 0, width, height)
      context.setTransform(scale, 0, 0, scale, margin * scale, margin * scale)
      context.save()
      paint(context, canvas.clientWidth - 2 * margin, canvas.clientHeight - 2 * margin)
      context.restore()
    }
    const drawSoon = (): void => { frame ??= requestAnimationFrame(draw) }

    const resizes = new ResizeObserver(draw)
    resizes.observe(canvas)
    const stops = follows.map(progress => progress.subscribe(drawSoon))
    return () => {
      resizes.disconnect()
      for (const stop of stops) stop()
      if (frame !== undefined) cancelAnimationFrame(frame)
    }
  }, [paint, follows, margin, sharpness])

  return (
    <canvas
      ref={ref} aria-hidden className={clsx(styles.painting, className)}
      style={{ top: -margin, left: -margin, width: `calc(100% + ${2 * margin}px)`, height: `calc(100% + ${2 * margin}px)` }}
    />
  )
}
