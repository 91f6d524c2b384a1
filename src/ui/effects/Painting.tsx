import { clsx } from 'clsx'
import { useEffect, useRef } from 'react'
import type { Progress } from './progress.ts'
import styles from './Painting.module.css'

/** Draws into a box of the given size whose top-left corner is the origin. */
export type Painter = (canvas: CanvasRenderingContext2D, width: number, height: number) => void

interface PaintingProps {
  /** Keep the function while its inputs are the same: a new one paints again. */
  paint: Painter
  /** Paints again, at most once a frame, when one of these moves and the painting is on the screen. */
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
    const scale = Math.min(devicePixelRatio, sharpness)
    let [width, height] = [0, 0]
    let frame: number | undefined
    let stops: (() => void)[] = []

    function draw(): void {
      frame = undefined
      if (!context || width === 0) return
      context.setTransform(1, 0, 0, 1, 0, 0)
      context.clearRect(0, 0, context.canvas.width, context.canvas.height)
      context.setTransform(scale, 0, 0, scale, margin * scale, margin * scale)
      context.save()
      paint(context, width - 2 * margin, height - 2 * margin)
      context.restore()
    }
    const drawSoon = (): void => { frame ??= requestAnimationFrame(draw) }
    const rest = (): void => {
      for (const stop of stops) stop()
      stops = []
    }

    const resizes = new ResizeObserver(([entry]) => {
      if (!entry) return
      ;({ width, height } = entry.contentRect)
      canvas.width = Math.round(width * scale)
      canvas.height = Math.round(height * scale)
      draw()
    })
    resizes.observe(canvas)
    const sight = new IntersectionObserver((entries) => {
      rest()
      if (!entries.at(-1)?.isIntersecting) return
      stops = follows.map((progress) => progress.subscribe(drawSoon))
      drawSoon()
    })
    sight.observe(canvas)
    return () => {
      resizes.disconnect()
      sight.disconnect()
      rest()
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
