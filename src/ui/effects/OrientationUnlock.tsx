import { type ReactNode, useEffect } from 'react'
import { phone } from '#phone'

let openViews = 0

/** Browsers refuse to decide it outside full screen; the page then turns as the device does. */
const allowLandscape = (isAllowed: boolean) => void phone.allowLandscape(isAllowed).catch(() => undefined)

/** While one is shown, the screen also turns to landscape: for looking at photos. */
export function OrientationUnlock({ children }: { children: ReactNode }) {
  useEffect(() => {
    openViews += 1
    if (openViews === 1) allowLandscape(true)
    return () => {
      openViews -= 1
      if (openViews === 0) allowLandscape(false)
    }
  }, [])
  return children
}
