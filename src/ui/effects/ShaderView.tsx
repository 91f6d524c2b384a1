import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAnimationsActive } from '../activity.ts'
import { type OpenShader, openShader, type Uniforms } from './shaderStage.ts'

export interface ShaderAssets {
  readonly source: string
  readonly image?: HTMLImageElement
}

/** Loads once for all views; a failed load is tried again by the next view. */
export function loadOnce<T>(load: () => Promise<T>): () => Promise<T> {
  let pending: Promise<T> | undefined
  return () => {
    pending ??= load().catch((error: unknown) => {
      pending = undefined
      throw error
    })
    return pending
  }
}

interface ShaderViewProps {
  /** Stands in the log before what went wrong. */
  name: string
  load: () => Promise<ShaderAssets>
  /** `seconds` since the view began to move; 0 while it stands still. The canvas size is given by `size`. */
  uniforms: (seconds: number, image: HTMLImageElement | undefined) => Uniforms
  /** Shown until the shader has loaded, and for good when it can't. */
  fallback: ReactNode
  className?: string
}

/** Fills its positioned parent with what a fragment shader draws. */
export function ShaderView({ name, load, uniforms, fallback, className }: ShaderViewProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const elapsed = useRef(0)
  const [shader, setShader] = useState<OpenShader & { image?: HTMLImageElement }>()
  const active = useAnimationsActive()

  useEffect(() => {
    let isGone = false
    let opened: OpenShader | undefined
    load().then(({ source, image }) => {
      if (isGone) return
      opened = openShader(source, image)
      setShader({ ...opened, image })
    }).catch((error: unknown) => console.debug(`${name}: ${String(error)}`))
    return () => {
      isGone = true
      opened?.close()
    }
  }, [name, load])

  const draw = useEffectEvent((context: CanvasRenderingContext2D) => {
    const { canvas: target } = context
    const scale = Math.min(devicePixelRatio, 2)
    const width = Math.round(target.clientWidth * scale)
    const height = Math.round(target.clientHeight * scale)
    if (!shader || width === 0 || height === 0) return
    if (target.width !== width || target.height !== height) {
      target.width = width
      target.height = height
    }
    shader.draw(context, { size: [width, height], ...uniforms(elapsed.current, shader.image) })
  })

  useEffect(() => {
    const context = canvas.current?.getContext('2d')
    if (!shader || !context) return
    const resizes = new ResizeObserver(() => draw(context))
    resizes.observe(context.canvas)
    if (!active) return () => resizes.disconnect()

    const started = performance.now() - 1000 * elapsed.current
    let frame = requestAnimationFrame(function run(now) {
      frame = requestAnimationFrame(run)
      elapsed.current = Math.max(0, now - started) / 1000
      draw(context)
    })
    return () => {
      resizes.disconnect()
      cancelAnimationFrame(frame)
    }
  }, [shader, active])

  return shader ? <canvas ref={canvas} aria-hidden className={className} /> : fallback
}
