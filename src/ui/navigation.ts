import { createContext, useContext, useEffect, useRef } from 'react'
import { isOwnRoute, type PagePath } from '../core/paths.ts'
import { useIsVisible } from './activity.ts'

/**
 * How a screen moves between pages. The page stack of `app/` provides it. What an action closes or replaces is its own page,
 * also when it ends late: the user may have opened another one above it, or closed it.
 */
export interface Navigation {
  /** Puts a page on top. Settles when that page closes, with what it was popped with. */
  push<Result = unknown>(path: PagePath, extra?: unknown): Promise<Result | undefined>
  /** Replaces the whole stack. */
  go(path: PagePath, extra?: unknown): void
  /** Puts a page in the place of this one; "back" never leads there again. All others stay. */
  replace(path: PagePath, extra?: unknown): void
  /** Closes this page; the first one stays. */
  pop(result?: unknown): void
  /** Whether a page lies beneath this one. */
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

/** Goes where a link, a push message or a notice leads, and never out of the application. */
export function openRoute({ go, push }: Pick<Navigation, 'go' | 'push'>, route: string): void {
  if (!isOwnRoute(route)) return
  // The home lies beneath every page already.
  if (route === '/') go(route)
  else void push(route)
}

/** While active, and no other page lies above, "back" (Android's, the browser's, the app bar's) runs the handler and the page stays. */
export function useBackHandler(active: boolean, handler: () => void): void {
  const navigation = useContext(NavigationContext)
  const isOnTop = useIsVisible()
  const latest = useRef(handler)
  useEffect(() => { latest.current = handler })
  useEffect(() => (active && isOnTop ? navigation?.interceptBack(() => latest.current()) : undefined), [active, isOnTop, navigation])
}
