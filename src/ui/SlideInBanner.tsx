import { type CSSProperties, type PointerEvent, type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { phone } from '#phone'
import { shownBanner, type ShownBanner } from './bannerMessage.ts'
import styles from './SlideInBanner.module.css'

const stay = 2600
/** As long as the style sheet's way out. */
const leavingTime = 400
/** Pixels a second. */
const flingSpeed = 200

/** Shows the application's banner above its pages. A new message takes the place of the last one at once. */
export function SlideInBanner({ children }: { children: ReactNode }) {
  const banner = useSyncExternalStore(shownBanner.subscribe, shownBanner.get)
  return (
    <>
      {children}
      <div aria-live="polite">{banner && <BannerView key={banner.key} banner={banner} />}</div>
    </>
  )
}

function BannerView({ banner }: { banner: ShownBanner }) {
  const { title, body, icon: Icon, colour } = banner
  const [phase, setPhase] = useState<'shown' | 'held' | 'leaving'>('shown')
  const isForeground = useSyncExternalStore(phone.onForegroundChange, phone.isForeground)
  useEffect(() => {
    // A report arrives while its tester is in the next app: the news waits for the return.
    if (phase === 'held' || !isForeground) return
    const clear = () => { if (shownBanner.get() === banner) shownBanner.set(undefined) }
    const timer = phase === 'shown' ? setTimeout(() => setPhase('leaving'), stay) : setTimeout(clear, leavingTime)
    return () => clearTimeout(timer)
  }, [banner, phase, isForeground])
  const drag = useDragUp({
    onHold: () => setPhase('held'),
    onRelease: (isThrownAway) => setPhase(isThrownAway ? 'leaving' : 'shown'),
  })
  return (
    <div className={styles.place} data-leaving={phase === 'leaving' || undefined}>
      <div
        className={styles.banner} data-held={phase === 'held' || undefined}
        style={{ '--colour': colour } as CSSProperties} {...drag}
      >
        <Icon className={styles.icon} />
        <div className={styles.texts}>
          <p className={styles.title}>{title}</p>
          {body !== undefined && body !== '' && <p className={styles.body}>{body}</p>}
        </div>
      </div>
    </div>
  )
}

interface DragHandlers {
  onHold: () => void
  onRelease: (isThrownAway: boolean) => void
}

/** The banner follows a finger upwards only; pulled up by a third of its height, or flung, it goes. */
function useDragUp({ onHold, onRelease }: DragHandlers) {
  const drag = useRef<{ startY: number; y: number; at: number; speed: number; isHeld: boolean } | undefined>(undefined)
  const release = ({ currentTarget, timeStamp }: PointerEvent<HTMLElement>) => {
    const last = drag.current
    drag.current = undefined
    if (!last?.isHeld) return
    const isFlung = last.speed < -flingSpeed && timeStamp - last.at < 100
    const isThrownAway = isFlung || last.y - last.startY < -currentTarget.offsetHeight / 3
    if (!isThrownAway) currentTarget.style.translate = ''
    onRelease(isThrownAway)
  }
  return {
    onPointerDown: ({ clientY: y, timeStamp: at }: PointerEvent<HTMLElement>) => {
      drag.current = { startY: y, y, at, speed: 0, isHeld: false }
    },
    onPointerMove: ({ currentTarget, pointerId, clientY: y, timeStamp: at }: PointerEvent<HTMLElement>) => {
      const last = drag.current
      if (!last || (!last.isHeld && Math.abs(y - last.startY) < 4)) return
      if (!last.isHeld) {
        currentTarget.setPointerCapture(pointerId)
        onHold()
      }
      const speed = at > last.at ? ((y - last.y) / (at - last.at)) * 1000 : last.speed
      drag.current = { ...last, y, at, speed, isHeld: true }
      currentTarget.style.translate = `0 ${Math.min(0, y - last.startY)}px`
    },
    onPointerUp: release,
    onPointerCancel: release,
  }
}
