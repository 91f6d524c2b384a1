import { useEffect, useEffectEvent, useState } from 'react'
import { observable, type Observable } from '../../core/observable.ts'
import { useAnimationsActive, useReducedMotion } from '../activity.ts'
import { DecorationTicker } from './ticker.ts'

/** A value from 0 to 1 that painters follow without rendering their view again. */
export type Progress = Observable<number>

type Clock = (onTick: () => void) => () => void

const onTicks: Clock = (onTick) => {
  DecorationTicker.join(onTick)
  return () => DecorationTicker.leave(onTick)
}

const onFrames: Clock = (onTick) => {
  let frame = requestAnimationFrame(function run() {
    frame = requestAnimationFrame(run)
    onTick()
  })
  return () => cancelAnimationFrame(frame)
}

interface LoopOptions {
  /** Follows the frames of the screen instead of the shared ticker: for movement that the eye follows. */
  smooth?: boolean
}

/** Runs from 0 to 1 again and again while animations are active, and goes on where it paused. */
export function useLoopingProgress(period: number, { smooth = false }: LoopOptions = {}): Progress {
  const [loop] = useState(() => ({ progress: observable(0), elapsed: 0 }))
  const active = useAnimationsActive()

  useEffect(() => {
    if (!active) return
    const started = performance.now() - loop.elapsed
    return (smooth ? onFrames : onTicks)(() => {
      loop.elapsed = performance.now() - started
      loop.progress.set((loop.elapsed % period) / period)
    })
  }, [active, smooth, period, loop])

  return loop.progress
}

/** Runs a progress from 0 to 1 once; the promise tells whether it arrived or was aborted on the way. */
export function playProgress(progress: Progress, duration: number, signal?: AbortSignal): Promise<boolean> {
  return new Promise((resolve) => {
    if (signal?.aborted) return resolve(false)
    const started = performance.now()
    progress.set(0)
    const stop = onFrames(() => {
      const share = Math.min(1, (performance.now() - started) / duration)
      progress.set(share)
      if (share === 1) finish(true)
    })
    const abort = (): void => finish(false)
    const finish = (arrived: boolean): void => {
      stop()
      signal?.removeEventListener('abort', abort)
      resolve(arrived)
    }
    signal?.addEventListener('abort', abort)
  })
}

/** A progress that runs to 1 when its view is first shown, or stands there at once when motion isn't wanted. */
export function useProgressOnce(duration: number, onEnd?: () => void): Progress {
  const reducedMotion = useReducedMotion()
  const [progress] = useState(() => observable(0))
  const end = useEffectEvent(() => onEnd?.())
  useEffect(() => {
    if (progress.get() === 1) return
    if (reducedMotion) {
      progress.set(1)
      end()
      return
    }
    const leaving = new AbortController()
    void playProgress(progress, duration, leaving.signal).then((arrived) => { if (arrived) end() })
    return () => leaving.abort()
  }, [progress, duration, reducedMotion])
  return progress
}
