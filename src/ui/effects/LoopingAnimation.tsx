import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { useAnimationsActive, useReducedMotion } from '../activity.ts'
import { animate } from './animate.ts'

interface LoopingAnimationProps {
  /** Milliseconds from the first to the last frame; the way back takes as long again. */
  period: number
  /** Frames of the Web Animations API, such as `{ transform: ['none', 'translateX(-5px)'] }`. */
  keyframes: Keyframe[] | PropertyIndexedKeyframes
  easing?: string
  className?: string
  children?: ReactNode
}

/** Moves its content to and fro without end. Without motion it stands at its first frame. */
export function LoopingAnimation({ period, keyframes, easing = 'linear', className, children }: LoopingAnimationProps) {
  const ref = useRef<HTMLSpanElement>(null)
  const running = useRef<Animation>(undefined)
  const active = useAnimationsActive()
  const reducedMotion = useReducedMotion()
  const start = useEffectEvent((element: HTMLElement) =>
    animate(element, keyframes, { duration: period, easing, iterations: Infinity, direction: 'alternate' }))

  useEffect(() => {
    if (reducedMotion || !ref.current) return
    running.current = start(ref.current)
    return () => running.current?.cancel()
  }, [reducedMotion, period])

  useEffect(() => {
    if (active) running.current?.play()
    else running.current?.pause()
  }, [active, reducedMotion, period])

  return <span ref={ref} className={className} style={{ display: 'inline-block' }}>{children}</span>
}

const fade = { opacity: [1, 0.25] }

/** Draws the eye to a small notice that needs an answer. */
export const PulsingFade = ({ children }: { children: ReactNode }) => (
  <LoopingAnimation period={650} keyframes={fade} easing="ease-in-out">{children}</LoopingAnimation>
)
