import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react'
import type { Progress } from './progress.ts'

/** Gives the same properties for every share. */
export type Look = (share: number) => { transform?: string; opacity?: string }

interface ProgressStyleProps {
  progress: Progress
  /** Keep the function while it gives the same. */
  look: Look
  className?: string
  style?: CSSProperties
  children: ReactNode
}

/** Moves and fades its content with a progress, without rendering it again. */
export function ProgressStyle({ progress, look, className, style, children }: ProgressStyleProps) {
  const ref = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const place = (share: number) => { if (ref.current) Object.assign(ref.current.style, look(share)) }
    place(progress.get())
    return progress.subscribe(place)
  }, [progress, look])
  return <span ref={ref} className={className} style={style}>{children}</span>
}
