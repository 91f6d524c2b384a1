import { type CSSProperties, type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { phone } from '#phone'
import { shownBanner, type ShownBanner } from './bannerMessage.ts'
import styles from './SlideInBanner.module.css'
import { useDrag } from './useDrag.ts'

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
  // It follows a finger upwards only; pulled up by a third of its height, or flung, it goes.
  const drag = useDrag({
    axis: 'y',
    onStart: () => setPhase('held'),
    onMove: ({ element, y }) => { element.style.translate = `0 ${Math.min(0, y)}px` },
    onEnd: ({ element, y, speedY }) => {
      const isThrownAway = speedY < -flingSpeed || y < -element.offsetHeight / 3
      if (!isThrownAway) element.style.translate = ''
      setPhase(isThrownAway ? 'leaving' : 'shown')
    },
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
