import { clsx } from 'clsx'
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { useDrag } from '../useDrag.ts'
import { Button } from './Button.tsx'
import { GemGlyphText, gemGlyph } from './GlyphText.tsx'
import { shownToast, type Toast } from './toast.ts'
import styles from './ToastHost.module.css'

const stay = 4000
const stayWithAction = 6000
/** By then the page has closed whose action ended with the toast. */
const pageChange = 350
/** Pixels a second. */
const flingVelocity = 100

const hideToast = () => shownToast.set(undefined)

/** Shows the toasts above whatever lies at the bottom of the visible page. */
export function ToastHost({ children }: { children?: ReactNode }) {
  const toast = useSyncExternalStore(shownToast.subscribe, shownToast.get)
  return (
    <>
      {children}
      <div aria-live={toast?.error === true ? 'assertive' : 'polite'} data-toasts>
        {toast && <ToastView key={toast.key} toast={toast} />}
      </div>
    </>
  )
}

function ToastView({ toast }: { toast: Toast }) {
  const [isOverDialog] = useState(() => document.querySelector('[role=dialog][data-open]') !== null)
  const [floor, setFloor] = useState(findFloor)
  const dragHandlers = useFling(hideToast)
  useEffect(() => {
    const timer = setTimeout(hideToast, toast.action === undefined ? stay : stayWithAction)
    return () => clearTimeout(timer)
  }, [toast])
  useEffect(() => {
    const timer = setTimeout(() => setFloor(findFloor()), pageChange)
    return () => clearTimeout(timer)
  }, [])
  return (
    // A dialog that is already open lies beneath, one that opens later covers the toast.
    <div className={styles.area} style={{ bottom: `max(${floor}px, var(--safe-bottom))`, zIndex: isOverDialog ? 1000 : 800 }}>
      <div className={clsx(styles.toast, toast.error === true && styles.error)} {...dragHandlers}>
        <span className={styles.text}>
          {toast.text.includes(gemGlyph) ? <GemGlyphText text={toast.text} /> : toast.text}
        </span>
        {toast.action !== undefined && (
          <Button kind="text" className={styles.action} onClick={() => { hideToast(); toast.onAction?.() }}>
            {toast.action}
          </Button>
        )}
      </div>
    </div>
  )
}

/** The height of the bars and buttons at the bottom of the page that is shown. */
function findFloor(): number {
  const floors = [...document.querySelectorAll<HTMLElement>('[data-toast-floor]')]
    .filter((element) => element.checkVisibility?.({ visibilityProperty: true }))
    .map((element) => innerHeight - element.getBoundingClientRect().top)
  return Math.max(0, ...floors)
}

/** The toast follows the finger sideways and down; a fling, however short, or a long way aside throws it away. */
const useFling = (onFling: () => void) => useDrag({
  axis: 'both',
  onMove: ({ element, x, y }) => {
    element.style.transform = y > Math.abs(x) ? `translateY(${y}px)` : `translateX(${x}px)`
  },
  onEnd: ({ element, x, speedX, speedY }) => {
    const isFlung = Math.hypot(speedX, Math.max(0, speedY)) > flingVelocity
    if (isFlung || Math.abs(x) > element.offsetWidth / 3) onFling()
    else element.style.transform = ''
  },
})
