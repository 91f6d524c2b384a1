import { type ReactNode, useEffect } from 'react'

/** `lock` isn't in every browser, and not in TypeScript's own list. */
type LockableOrientation = ScreenOrientation & { lock?: (orientation: 'portrait' | 'any') => Promise<void> }

let openViews = 0

async function permit(orientation: 'portrait' | 'any'): Promise<void> {
  try {
    await (screen.orientation as LockableOrientation | undefined)?.lock?.(orientation)
  } catch {
    // browsers refuse it outside full screen; the page then turns as the device does
  }
}

/** While one is shown, the screen also turns to landscape: for looking at photos. */
export function OrientationUnlock({ children }: { children: ReactNode }) {
  useEffect(() => {
    openViews += 1
    if (openViews === 1) void permit('any')
    return () => {
      openViews -= 1
      if (openViews === 0) void permit('portrait')
    }
  }, [])
  return children
}
