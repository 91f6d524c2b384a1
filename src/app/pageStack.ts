import { passwordRecoveryPending, signedInUser } from '../backend/session.ts'
import { observable } from '../core/observable.ts'
import type { PagePath } from '../core/paths.ts'
import type { Navigation } from '../ui/navigation.ts'
import { followPageStack } from './browserHistory.ts'
import { type Location, parseLocation } from './location.ts'
import { signInRedirect, standsAlone } from './redirect.ts'

export interface Page {
  readonly key: number
  readonly location: Location
  /** What the opener handed over beside the path. */
  readonly extra: unknown
  /** Settles the opener's `push`. */
  readonly close: (result: unknown) => void
}

/** By itself it closes and replaces the top page. */
export interface PageStack extends Navigation {
  readonly pages: ReturnType<typeof observable<readonly Page[]>>
  /** For the views of one page: what they close or replace is that page, wherever it lies by then. */
  navigationOf(page: Page): Navigation
  /** The system's back button: false when there is nothing left to go back to. */
  back(): boolean
  dispose(): void
}

const nothing = () => undefined

/** The pages of the application, the first at the bottom. Pages beneath the top one stay as they are. */
export function createPageStack(startLocation: string | undefined): PageStack {
  let nextKey = 0
  let backHandlers: (() => void)[] = []
  const browser = followPageStack((depth) => {
    if (depth < browserDepth()) back()
    syncBrowser()
  })

  const redirectFor = (path: string) => signInRedirect(path, signedInUser.get(), passwordRecoveryPending.get())
  const newPage = (full: string, extra?: unknown, close: Page['close'] = nothing): Page => {
    const asked = parseLocation(full)
    const target = redirectFor(asked.path)
    return target === undefined
      ? { key: nextKey++, location: asked, extra, close }
      : { key: nextKey++, location: parseLocation(target), extra: undefined, close }
  }
  /** A page that is reached alone stands on the home page, so that going back leads there. */
  const stackOf = (page: Page, home = newPage('/')): Page[] => {
    if (page.location.full === home.location.full) return [home]
    return standsAlone(page.location.path) ? [page] : [home, page]
  }
  const startPages = (): Page[] => {
    const pagesBefore = startLocation === undefined ? browser.pagesAtStart : undefined
    const isStillAllowed = pagesBefore?.every((full) => redirectFor(parseLocation(full).path) === undefined)
    if (pagesBefore && isStillAllowed) return pagesBefore.map((full) => newPage(full))
    return stackOf(newPage(startLocation ?? window.location.pathname + window.location.search))
  }

  const pages = observable<readonly Page[]>(startPages())
  /** The home page keeps its state when somebody returns to it. */
  const reachedAlone = (path: PagePath, extra?: unknown): Page[] => {
    const base = pages.get()[0]
    return stackOf(newPage(path, extra), base?.location.full === '/' ? base : undefined)
  }
  const browserDepth = () => pages.get().length + (backHandlers.length > 0 ? 1 : 0)
  const syncBrowser = () => browser.show(pages.get().map(({ location }) => location.full), backHandlers.length > 0)
  const change = (next: readonly Page[], result?: unknown) => {
    const removed = pages.get().filter((page) => !next.includes(page))
    pages.set(next)
    syncBrowser()
    for (const page of removed) page.close(result)
  }

  /** After a change of who is signed in: the base page is judged first, then those on top of it. */
  const judgeAgain = () => {
    const [base, ...pushed] = pages.get()
    if (!base) return
    if (redirectFor(base.location.path) !== undefined) return change(stackOf(newPage(base.location.full)))
    const allowed = pushed.filter(({ location }) => redirectFor(location.path) === undefined)
    if (allowed.length < pushed.length) change([base, ...allowed])
  }
  const stopFollowing = [signedInUser.subscribe(judgeAgain), passwordRecoveryPending.subscribe(judgeAgain)]

  const everywhere: Pick<Navigation, 'push' | 'go' | 'interceptBack'> = {
    push: <Result,>(path: PagePath, extra?: unknown) =>
      new Promise<Result | undefined>((resolve) => {
        const page = newPage(path, extra, (result) => resolve(result as Result | undefined))
        const top = pages.get().at(-1)
        // Where the user already is there is nothing to open: after a second tap, a message about this page, or a redirect.
        const isOpen = page.location.full === top?.location.full
        const isSentBack = page.location.full !== path && page.location.path === top?.location.path
        if (isOpen || isSentBack) return resolve(undefined)
        change([...pages.get(), page])
      }),
    go: (path, extra) => change(reachedAlone(path, extra)),
    interceptBack(handler) {
      backHandlers = [...backHandlers, handler]
      syncBrowser()
      return () => {
        backHandlers = backHandlers.filter((other) => other !== handler)
        syncBrowser()
      }
    },
  }
  /** With what closes and replaces one page, which may lie beneath others or be gone by then. */
  const navigationFrom = (pageNow: () => Page | undefined): Navigation => {
    const place = () => pages.get().findIndex((page) => page === pageNow())
    return {
      ...everywhere,
      replace(path, extra) {
        const at = place()
        if (at < 0) return
        const beneath = pages.get().slice(0, at)
        const next = at === 0 ? reachedAlone(path, extra) : [...beneath, newPage(path, extra)]
        change([...next, ...pages.get().slice(at + 1)])
      },
      pop(result) {
        const at = place()
        if (at > 0) change(pages.get().toSpliced(at, 1), result)
      },
      canPop: () => place() > 0,
    }
  }
  const top = navigationFrom(() => pages.get().at(-1))

  function back(): boolean {
    const handler = backHandlers.at(-1)
    if (handler) handler()
    else if (top.canPop()) top.pop()
    else return false
    return true
  }

  syncBrowser()
  return {
    ...top,
    pages,
    navigationOf: (page) => navigationFrom(() => page),
    back,
    dispose() {
      for (const stop of stopFollowing) stop()
      browser.stop()
    },
  }
}
