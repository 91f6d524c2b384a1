import { type ReactNode, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useAnimationsActive, useIsVisible } from '../activity.ts'
import { openShader, type ShaderProgram, type Uniforms } from './shaderProgram.ts'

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
  /** What the shader needs besides its `size`, after so many seconds of moving. */
  uniforms: (seconds: number, image: HTMLImageElement | undefined) => Uniforms
  /** Shown until the shader has loaded, and for good when it can't. */
  fallback: ReactNode
  className?: string
}

/** Fills its positioned parent with what a fragment shader draws. */
export function ShaderView({ name, load, uniforms, fallback, className }: ShaderViewProps) {
  const [assets, setAssets] = useState<ShaderAssets>()
  // a covered page gives its WebGL context to the page above
  const visible = useIsVisible()
  const elapsed = useRef(0)
  const fail = (error: unknown): void => {
    console.debug(`${name}: ${String(error)}`)
    setAssets(undefined)
  }
  const failLoading = useEffectEvent(fail)

  useEffect(() => {
    let isGone = false
    load().then((loaded) => { if (!isGone) setAssets(loaded) }, failLoading)
    return () => { isGone = true }
  }, [load])

  return assets && visible
    ? <ShaderCanvas assets={assets} uniforms={uniforms} elapsed={elapsed} className={className} onFail={fail} />
    : fallback
}

/** Fire looks alive at thirty pictures a second; more would only cost power. */
const shortestStep = 0.03

interface ShaderCanvasProps {
  assets: ShaderAssets
  uniforms: ShaderViewProps['uniforms']
  /** In seconds. It outlives the canvas: what was covered goes on from there. */
  elapsed: RefObject<number>
  className?: string
  onFail: (error: unknown) => void
}

function ShaderCanvas({ assets, uniforms, elapsed, className, onFail }: ShaderCanvasProps) {
  const box = useRef<HTMLSpanElement>(null)
  const program = useRef<ShaderProgram>(undefined)
  const active = useAnimationsActive()
  const fail = useEffectEvent(onFail)

  const draw = useEffectEvent(() => {
    const canvas = box.current?.querySelector('canvas')
    if (canvas) program.current?.draw({ size: [canvas.width, canvas.height], ...uniforms(elapsed.current, assets.image) })
  })

  useLayoutEffect(() => {
    // a canvas that lost its context can't get another one: each run takes a new canvas
    const canvas = document.createElement('canvas')
    box.current?.append(canvas)
    const open = (): void => {
      try {
        program.current = openShader(canvas, assets.source, assets.image)
        draw()
      } catch (error) {
        fail(error)
      }
    }
    // phones take the context of an application in the background, and give it back when asked so
    const lose = (event: Event): void => {
      event.preventDefault()
      program.current = undefined
    }
    open()
    canvas.addEventListener('webglcontextlost', lose)
    canvas.addEventListener('webglcontextrestored', open)
    const resizes = new ResizeObserver(() => {
      const scale = Math.min(devicePixelRatio, 2)
      canvas.width = Math.round(canvas.clientWidth * scale)
      canvas.height = Math.round(canvas.clientHeight * scale)
      draw()
    })
    resizes.observe(canvas)
    return () => {
      resizes.disconnect()
      canvas.removeEventListener('webglcontextlost', lose)
      canvas.removeEventListener('webglcontextrestored', open)
      program.current?.release()
      program.current = undefined
      canvas.remove()
    }
  }, [assets])

  // What stands still may look different: without motion a candle burns evenly.
  useEffect(() => { if (!active) draw() }, [active, uniforms])

  useEffect(() => {
    if (!active) return
    const started = performance.now() - 1000 * elapsed.current
    let frame = requestAnimationFrame(function run(now) {
      frame = requestAnimationFrame(run)
      const seconds = Math.max(0, now - started) / 1000
      if (seconds - elapsed.current < shortestStep) return
      elapsed.current = seconds
      draw()
    })
    return () => cancelAnimationFrame(frame)
  }, [active, elapsed])

  return <span ref={box} aria-hidden className={className} />
}
