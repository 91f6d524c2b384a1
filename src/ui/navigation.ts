import { createContext, useContext, useEffect, useRef } from 'react'

/** How a screen moves between pages. The page stack of `app/` provides it. */
export interface Navigation {
  /** Puts a page on top. Settles when that page closes, with what it was popped with. */
  push<Result = unknown>(path: string, extra?: unknown): Promise<Result | undefined>
  /** Replaces the whole stack. */
  go(path: string, extra?: unknown): void
  /** Closes the top page; on the last page nothing happens. */
  pop(result?: unknown): void
  canPop(): boolean
  /** The handler runs on "back" instead of leaving the page, for as long as it is registered. The latest one wins. */
  interceptBack(handler: () => void): () => void
}

export const NavigationContext = createContext<Navigation | undefined>(undefined)

export function useNavigation(): Navigation {
  const navigation = useContext(NavigationContext)
  if (!navigation) throw new Error('useNavigation needs a page stack above it')
  return navigation
}

/** While active, "back" (Android's, the browser's, the app bar's) runs the handler and the page stays. */
export function useBackHandler(active: boolean, handler: () => void): void {
  const navigation = useContext(NavigationContext)
  const latest = useRef(handler)
  useEffect(() => { latest.current = handler })
  useEffect(() => (active ? navigation?.interceptBack(() => latest.current()) : undefined), [active, navigation])
}
