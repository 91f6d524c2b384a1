import { createContext, useContext, useDeferredValue, useSyncExternalStore } from 'react'
import { phone } from '#phone'

/** False below a hidden page or tab. Nested scopes add up: provide `parent && visible`. */
export const VisibleContext = createContext(true)

export const useIsVisible = (): boolean => useContext(VisibleContext)

const reducedMotion = typeof matchMedia === 'undefined' ? undefined : matchMedia('(prefers-reduced-motion: reduce)')

function subscribe(onChange: () => void): () => void {
  const stopForeground = phone.onForegroundChange(onChange)
  reducedMotion?.addEventListener('change', onChange)
  return () => {
    stopForeground()
    reducedMotion?.removeEventListener('change', onChange)
  }
}

/** The device's disable-animations setting. */
export const useReducedMotion = (): boolean =>
  useSyncExternalStore(subscribe, () => reducedMotion?.matches ?? false)

/** The one signal that drives every animation: in the foreground, on a visible page and tab, and motion wanted. */
export function useAnimationsActive(): boolean {
  const visible = useIsVisible()
  const wanted = useSyncExternalStore(subscribe, () => phone.isForeground() && !(reducedMotion?.matches ?? false))
  return visible && wanted
}

/** False at first: what nobody can see yet is made right after the view's first frame, which doesn't wait for it. */
export const useAfterFirstFrame = (): boolean => useDeferredValue(true, false)
