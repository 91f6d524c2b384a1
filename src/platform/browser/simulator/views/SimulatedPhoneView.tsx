import { type CSSProperties, useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { applicationPlace, handleWidth, panelWidth, type Place, placeApplication, roomForPanel, widerThanPhone } from '../place.ts'
import { shownNotification } from '../push.ts'
import { screen } from '../state.ts'
import { NotificationBanner } from './NotificationBanner.tsx'
import { Panel } from './Panel.tsx'
import { ScreenInFront } from './ScreenInFront.tsx'
import { useObservable } from './useObservable.ts'

/** Over the application: as narrow as the margin of its pages. */
const slimHandleWidth = 14

const useMatch = (window: MediaQueryList): boolean => useSyncExternalStore((onChange) => {
  window.addEventListener('change', onChange)
  return () => window.removeEventListener('change', onChange)
}, () => window.matches)

/** The frame spans the window; only what is cut out here is seen and takes taps, the rest is the application's. */
function visibleArea({ left, width }: Place, isWide: boolean, isDocked: boolean, hasNotification: boolean): string {
  const right = `calc(${left} + ${width})`
  // The handle lies beside the phone, or over the margin of an application that fills the window.
  const [start, end, top, bottom] = isDocked
    ? [right, `calc(${left} + ${width} + ${panelWidth}px)`, '0', '100%']
    : isWide
      ? [right, `calc(${left} + ${width} + ${handleWidth}px)`, '56px', '102px']
      : [`calc(${left} + ${width} - ${slimHandleWidth}px)`, right, '56px', '102px']
  return hasNotification
    ? `polygon(${left} 0, ${end} 0, ${end} ${bottom}, ${start} ${bottom}, ${start} 84px, ${left} 84px)`
    : `polygon(${start} ${top}, ${end} ${top}, ${end} ${bottom}, ${start} ${bottom})`
}

/** A panel beside the application where there is room, else a drawer, and whatever covers the application. */
export function SimulatedPhoneView({ showArea }: { showArea: (clipPath: string) => void }) {
  const isWide = useMatch(widerThanPhone)
  const hasRoom = useMatch(roomForPanel)
  const [choice, setChoice] = useState<boolean>()
  const isOpen = choice ?? hasRoom
  const isDocked = isOpen && hasRoom
  const isDrawer = isOpen && !hasRoom
  const isCovered = useObservable(screen).kind !== 'application'
  const notification = useObservable(shownNotification)

  useEffect(() => {
    // A drawer would hide what its tools have brought about.
    const makeRoom = (news: object | undefined) => { if (news && !roomForPanel.matches) setChoice(undefined) }
    const stops = [screen.subscribe(makeRoom), shownNotification.subscribe(makeRoom)]
    return () => stops.forEach((stop) => stop())
  }, [])

  const { left, width } = applicationPlace(isWide, isDocked)
  useLayoutEffect(() => {
    showArea(isCovered || isDrawer ? 'none' : visibleArea({ left, width }, isWide, isDocked, notification !== undefined))
  }, [showArea, isCovered, isDocked, isDrawer, isWide, notification, left, width])

  useLayoutEffect(() => placeApplication(isWide, isDocked), [isWide, isDocked])

  return (
    <div className="phone" data-wide={isWide} data-docked={isDocked} style={{ '--left': left, '--width': width } as CSSProperties}>
      {isCovered && <ScreenInFront onShowTools={isOpen ? undefined : () => setChoice(true)} />}
      {isDrawer && <button className="veil" aria-label="Close the tools" onClick={() => setChoice(false)} />}
      {isOpen && <Panel onClose={() => setChoice(false)} />}
      {notification && <NotificationBanner notification={notification} />}
      {!isOpen && !isCovered && (
        <button className="handle" aria-label="Show the phone tools" onClick={() => setChoice(true)}>Phone</button>
      )}
    </div>
  )
}
