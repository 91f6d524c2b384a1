import { atom } from 'jotai'
import { useEffect, useEffectEvent, type RefObject } from 'react'
import type { Observable } from '../../core/observable.ts'

/** A flag that can only be raised. */
export function oneShotFlag() {
  const isRaised = atom(false)
  return atom((get) => get(isRaised), (_get, set) => set(isRaised, true))
}

/**
 * Tells when a page of a `PagedSliverStack` first comes into sight, so that it needn't load before. A field that is
 * being typed in loses the focus once its page is half gone.
 */
export function usePageReached(
  position: Observable<number>, page: number, content: RefObject<Element | null>, onReached: () => void,
): void {
  const reached = useEffectEvent(onReached)
  useEffect(() => {
    const check = (at: number) => {
      const distance = Math.abs(at - page)
      if (distance < 1) reached()
      const focused = document.activeElement
      if (distance >= 0.5 && focused instanceof HTMLElement && content.current?.contains(focused)) focused.blur()
    }
    check(position.get())
    return position.subscribe(check)
  }, [position, page, content])
}
