import { type CSSProperties, useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { shownNotification } from '../push.ts'
import { screen } from '../state.ts'
import { NotificationBanner } from './NotificationBanner.tsx'
import { Panel } from './Panel.tsx'
import { ScreenInFront } from './ScreenInFront.tsx'
import { useObservable } from './useObservable.ts'

const panelWidth = 320
/** Of the application in a wide window. */
const phoneWidth = 430
const handleWidth = 24
const wideWindow = matchMedia('(min-width: 900px)')
const onWideChange = (listener: () => void) => {
  wideWindow.addEventListener('change', listener)
  return () => wideWindow.removeEventListener('change', listener)
}

interface Place {
  left: string
  width: string
}

/** In a wide window the application is a phone, in the middle together with the panel; else it fills the window. */
function applicationPlace(isWide: boolean, isDocked: boolean): Place {
  const whole = phoneWidth + (isDocked ? panelWidth : 0)
  return isWide ? { left: `max(0px, (100vw - ${whole}px) / 2)`, width: `${phoneWidth}px` } : { left: '0px', width: '100vw' }
}

/** The frame spans the window; only what is cut out here is seen and takes taps, the rest is the application's. */
function visibleArea({ left, width }: Place, isWide: boolean, isDocked: boolean, hasNotification: boolean): string {
  const right = `calc(${left} + ${width})`
  // The handle lies in the lower corner of the application's bar, or beside a phone in a wide window.
  const [start, end, top, bottom] = isDocked
    ? [right, `calc(${left} + ${width} + ${panelWidth}px)`, '0', '100%']
    : isWide
      ? [right, `calc(${left} + ${width} + ${handleWidth}px)`, '56px', '102px']
      : [`calc(${left} + ${width} - ${handleWidth}px)`, right, '56px', '102px']
  return hasNotification
    ? `polygon(${left} 0, ${end} 0, ${end} ${bottom}, ${start} ${bottom}, ${start} 84px, ${left} 84px)`
    : `polygon(${start} ${top}, ${end} ${top}, ${end} ${bottom}, ${start} ${bottom})`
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

  const { left, width } = applicationPlace(isWide, isDocked)
  useLayoutEffect(() => {
    showArea(isCovered || (isOpen && !isWide) ? 'none' : visibleArea({ left, width }, isWide, isDocked, notification !== undefined))
  }, [showArea, isCovered, isDocked, isOpen, isWide, notification, left, width])

  useLayoutEffect(() => {
    // The transform makes the application's fixed elements keep to the phone.
    Object.assign(document.body.style, isWide ? { width, marginLeft: left, transform: 'translate(0)' } : { width: '', marginLeft: '', transform: '' })
    document.documentElement.style.background = isWide ? 'var(--surface-dim)' : ''
  }, [isWide, left, width])

  return (
    <div className="phone" data-wide={isWide} style={{ '--left': left, '--width': width } as CSSProperties}>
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
