import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { useReducedMotion } from '../activity.ts'
import { animate } from './animate.ts'

interface RiseAndDropNoticeProps {
  children: ReactNode
  /** Milliseconds until it is gone. */
  duration: number
  /** Pixels that it rises meanwhile. */
  rise?: number
  /** Falls out of sight at the end. */
  drop?: boolean
  /** Its place in the layer that it floats in. */
  place: Pick<CSSProperties, 'left' | 'right'> & { top: number }
  onDone: () => void
}

/** A short message that floats over the page and goes by itself. */
export function RiseAndDropNotice({ children, duration, rise = 0, drop = false, place, onDone }: RiseAndDropNoticeProps) {
  const notice = useRef<HTMLDivElement>(null)
  const reducedMotion = useReducedMotion()
  const start = useEffectEvent((element: HTMLElement) => {
    const fall = drop ? Math.max(0, window.innerHeight - place.top) / 2 : 0
    const fade = animate(
      element, { opacity: [0, 1, 1, 0], offset: [0, 0.1, 0.65, 1], easing: ['ease-out', 'linear', 'ease-in'] }, { duration, fill: 'both' },
    )
    fade.onfinish = () => onDone()
    if (reducedMotion) return [fade]
    return [
      fade,
      animate(element, { translate: ['0 0', `0 ${-rise}px`] }, { duration, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' }),
      animate(element, { transform: ['none', 'none', `translateY(${fall}px)`], offset: [0, 0.65, 1], easing: ['linear', 'ease-in'] }, { duration }),
    ]
  })
  useEffect(() => {
    const running = notice.current ? start(notice.current) : []
    return () => running.forEach((animation) => animation.cancel())
  }, [])
  return <div ref={notice} role="status" style={{ position: 'absolute', ...place }}>{children}</div>
}
