import { useCallback, useEffect, useRef } from 'react'

/** For work that goes on after waiting: whether its view is still there. */
export function useIsMounted(): () => boolean {
  const isMounted = useRef(false)
  useEffect(() => {
    isMounted.current = true
    return () => { isMounted.current = false }
  }, [])
  return useCallback(() => isMounted.current, [])
}
