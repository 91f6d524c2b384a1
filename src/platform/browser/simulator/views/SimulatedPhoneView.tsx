import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { shownNotification } from '../push.ts'
import { screen } from '../state.ts'
import { NotificationBanner } from './NotificationBanner.tsx'
import { Panel } from './Panel.tsx'
import { ScreenInFront } from './ScreenInFront.tsx'
import { useObservable } from './useObservable.ts'

const panelWidth = 320
const wideWindow = matchMedia('(min-width: 900px)')
const onWideChange = (listener: () => void) => {
  wideWindow.addEventListener('change', listener)
  return () => wideWindow.removeEventListener('change', listener)
}

/** The frame spans the window; only what is cut out here is seen and takes taps, the rest is the application's. */
function visibleArea(isDocked: boolean, hasNotification: boolean): string {
  const side = isDocked ? `calc(100% - ${panelWidth}px) 100%, calc(100% - ${panelWidth}px)`
    : 'calc(100% - 30px) calc(38% + 92px), calc(100% - 30px)'
  const bottom = isDocked ? '100%' : 'calc(38% + 92px)'
  const top = isDocked ? '0' : '38%'
  return hasNotification
    ? `polygon(0 0, 100% 0, 100% ${bottom}, ${side} 84px, 0 84px)`
    : `polygon(100% ${top}, 100% ${bottom}, ${side} ${top})`
}

/** A panel beside the application on a wide window, a drawer on a narrow one, and whatever covers the application. */
export function SimulatedPhoneView({ showArea }: { showArea: (clipPath: string) => void }) {
  const isWide = useSyncExternalStore(onWideChange, () => wideWindow.matches)
  const [choice, setChoice] = useState<boolean>()
  const isOpen = choice ?? isWide
  const isDocked = isOpen && isWide
  const isCovered = useObservable(screen).kind !== 'application'
  const notification = useObservable(shownNotification)

  useEffect(() => {
    // On a narrow window the tools would hide what they have brought about.
    const makeRoom = (news: object | undefined) => { if (news && !wideWindow.matches) setChoice(undefined) }
    const stops = [screen.subscribe(makeRoom), shownNotification.subscribe(makeRoom)]
    return () => stops.forEach((stop) => stop())
  }, [])

  useLayoutEffect(() => {
    showArea(isCovered || (isOpen && !isWide) ? 'none' : visibleArea(isDocked, notification !== undefined))
  }, [showArea, isCovered, isDocked, isOpen, isWide, notification])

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
      {notification && <NotificationBanner notification={notification} />}
      {!isOpen && !isCovered && (
        <button className="handle" aria-label="Show the phone tools" onClick={() => setChoice(true)}>Phone</button>
      )}
    </div>
  )
}
