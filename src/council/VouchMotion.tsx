/*
 * Moves the vouching page: a slow drift for its parts and a short shake when a hammer hits.
 * VouchAmbientBackdrop runs one loop and shares it through context with the sky and each
 * AmbientBob below it. Both motions write the transform straight to the element, so React does not
 * render again for each frame.
 */
import { createContext, type ReactNode, useContext, useEffect, useRef } from 'react'
import { observable } from '../core/observable.ts'
import { useReducedMotion } from '../ui/activity.ts'
import { ChipInBackground } from '../ui/effects/ChipInBackground.tsx'
import { playProgress, type Progress, useLoopingProgress } from '../ui/effects/progress.ts'
import styles from './VouchMotion.module.css'

/** One minute, over and over: the sky and everything that drifts before it follow the same one. */
const AmbientLoopContext = createContext<Progress | undefined>(undefined)

export function VouchAmbientBackdrop({ children }: { children: ReactNode }) {
  const loop = useLoopingProgress(60_000)
  return (
    <AmbientLoopContext value={loop}>
      <div className={styles.backdrop}>
        <div aria-hidden className={styles.sky}><ChipInBackground loop={loop} /></div>
        {children}
      </div>
    </AmbientLoopContext>
  )
}

interface AmbientBobProps {
  /** Sets it apart from its neighbours. */
  phase: number
  /** In pixels. */
  amplitude: number
  className?: string
  children: ReactNode
}

/** Drifts a little, as if it lay on water. */
export function AmbientBob({ phase, amplitude, className, children }: AmbientBobProps) {
  // Outside of a VouchAmbientBackdrop there is no loop, and the element simply lies still.
  const loop = useContext(AmbientLoopContext)
  const element = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!loop) return
    const drift = () => {
      // The factors 6 and 9 are whole numbers, so each sine ends the loop where it began and
      // nothing jumps when it starts over. In one minute that gives 6 swings sideways and 9 up and
      // down.
      const time = 2 * Math.PI * loop.get()
      const x = 0.4 * amplitude * Math.sin(6 * time + 1.7 * phase)
      const y = amplitude * Math.sin(9 * time + phase)
      if (element.current) element.current.style.transform = `translate(${x.toFixed(2)}px, ${y.toFixed(2)}px)`
    }
    // Places the element at once instead of leaving it unmoved until the loop's next step.
    drift()
    return loop.subscribe(drift)
  }, [loop, phase, amplitude])
  return <div ref={element} className={className} style={{ willChange: 'transform' }}>{children}</div>
}

const shakeLength = 420

/** For the element that trembles when a hammer hits. A new blow starts it again. */
export function useScreenShake() {
  const element = useRef<HTMLDivElement>(null)
  const running = useRef<AbortController>(undefined)
  const reducedMotion = useReducedMotion()
  // Stops a shake that is still running when the component goes away.
  useEffect(() => () => running.current?.abort(), [])

  function shake(): void {
    if (reducedMotion) return
    // The former shake must end first, or two of them would write to the same transform in turns.
    running.current?.abort()
    const blow = running.current = new AbortController()
    const progress = observable(0)
    progress.subscribe((share) => {
      // The reach fades with the square: 8 pixels at the start, 2 halfway, since 8 × 0.5² = 2. At
      // the end the transform is emptied, not set to zero, so no inline style stays behind.
      const reach = share === 1 ? 0 : 8 * (1 - share) ** 2
      const [x, y] = [Math.sin(11 * Math.PI * share) * reach, Math.cos(9 * Math.PI * share) * reach * 0.7]
      if (element.current) element.current.style.transform = reach === 0 ? '' : `translate(${x}px, ${y}px)`
    })
    void playProgress(progress, shakeLength, blow.signal)
  }
  return { element, shake }
}
