import { useEffect, useState, type ReactNode } from 'react'
import { useIsVisible, VisibleContext } from '../activity.ts'
import styles from './CrossFadeStackSwitcher.module.css'

interface CrossFadeStackSwitcherProps {
  index: number
  pages: readonly ReactNode[]
  alignment?: 'left' | 'center' | 'right'
  /** Milliseconds before a change begins. */
  delay?: number
}

/** Fades from one page into another; all pages stay alive. */
export function CrossFadeStackSwitcher({ index, pages, alignment = 'left', delay = 0 }: CrossFadeStackSwitcherProps) {
  const visible = useIsVisible()
  const [late, setLate] = useState(index)
  const shown = delay === 0 ? index : late
  useEffect(() => {
    if (index === late) return
    const timer = setTimeout(() => setLate(index), delay)
    return () => clearTimeout(timer)
  }, [index, late, delay])
  return (
    <div className={styles.stack} data-alignment={alignment}>
      {pages.map((page, place) => (
        // The pages of a switcher keep their places.
        // oxlint-disable-next-line react/no-array-index-key
        <div key={place} className={styles.page} data-shown={place === shown || undefined} inert={place !== shown}>
          <VisibleContext value={visible && place === shown}>{page}</VisibleContext>
        </div>
      ))}
    </div>
  )
}
