import { useAtomValue } from 'jotai'
import { useCallback, useRef } from 'react'
import { homeScrollControllerProvider } from '../backend/homeTabs.ts'

const doubleTap = 450
const scrollTime = 300
/** The cubic curve (0.215, 0.61, 0.355, 1): fast at first, then settling. */
const ease = (progress: number) => 1 - (1 - progress) ** 3

/** Two quick taps on the tab that is already shown scroll its list to the top. */
export function useTabTaps<Tab extends string>(selected: Tab, select: (tab: Tab) => void): (tab: Tab) => void {
  const scrollHomeToTop = useScrollHomeToTop()
  const lastTap = useRef<number>(undefined)
  return (tab) => {
    const now = Date.now()
    const isDoubleTap = tab === selected && lastTap.current !== undefined && now - lastTap.current < doubleTap
    lastTap.current = now
    if (isDoubleTap && tab === 'today') scrollHomeToTop()
    select(tab)
  }
}

export function useScrollHomeToTop(): () => void {
  const list = useAtomValue(homeScrollControllerProvider)
  return useCallback(() => {
    if (!list || list.scrollTop <= 0) return
    const from = list.scrollTop
    const start = performance.now()
    const step = (now: number) => {
      const progress = Math.min(1, Math.max(0, (now - start) / scrollTime))
      list.scrollTop = from * (1 - ease(progress))
      if (progress < 1) requestAnimationFrame(step)
    }
    requestAnimationFrame(step)
  }, [list])
}
