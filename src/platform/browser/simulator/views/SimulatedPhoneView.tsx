import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { screen } from '../state.ts'
import { Panel } from './Panel.tsx'
import { ScreenInFront } from './ScreenInFront.tsx'
import { useObservable } from './useObservable.ts'

const panelWidth = 320
const wideWindow = matchMedia('(min-width: 900px)')
const onWideChange = (listener: () => void) => {
  wideWindow.addEventListener('change', listener)
  return () => wideWindow.removeEventListener('change', listener)
}

/** A panel beside the application on a wide window, a drawer on a narrow one, and whatever covers the application. */
export function SimulatedPhoneView({ frame }: { frame: HTMLIFrameElement }) {
  const isWide = useSyncExternalStore(onWideChange, () => wideWindow.matches)
  const [choice, setChoice] = useState<boolean>()
  const isOpen = choice ?? isWide
  const isDocked = isOpen && isWide
  const isCovered = useObservable(screen).kind !== 'application'

  useLayoutEffect(() => {
    const whole = isCovered || (isOpen && !isWide)
    const area = whole ? { inset: '0', width: '100%', height: '100%' }
      : isDocked ? { inset: '0 0 0 auto', width: `${panelWidth}px`, height: '100%' }
      : { inset: '38% 0 auto auto', width: '30px', height: '92px' }
    Object.assign(frame.style, area)
    if (!isCovered && document.activeElement === frame) window.focus()
  }, [frame, isCovered, isDocked, isOpen, isWide])

  useLayoutEffect(() => {
    // The transform makes the application's fixed elements keep to the room that is left for it.
    Object.assign(document.body.style, isDocked
      ? { marginRight: `${panelWidth}px`, transform: 'translate(0)' }
      : { marginRight: '', transform: '' })
  }, [isDocked])

  return (
    <div className="phone" data-docked={isDocked}>
      {isCovered && <ScreenInFront onShowTools={isOpen ? undefined : () => setChoice(true)} />}
      {isOpen && !isWide && <button className="veil" aria-label="Close the tools" onClick={() => setChoice(false)} />}
      {isOpen && <Panel onClose={() => setChoice(false)} />}
      {!isOpen && !isCovered && (
        <button className="handle" aria-label="Show the phone tools" onClick={() => setChoice(true)}>Phone</button>
      )}
    </div>
  )
}
