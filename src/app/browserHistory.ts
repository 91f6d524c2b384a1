/** What a history entry remembers, so that a reload finds the pages beneath the shown one. */
interface EntryState {
  pages: string[]
  depth: number
}

/**
 * Keeps the browser's history in step with the page stack: one entry a page, and one more while something
 * wants to take the next "back". The stack is the truth; moves through the history take a moment, so they
 * wait in a line. `onMove` is told how many entries are left after the user went back (or forward).
 */
export function followPageStack(onMove: (depth: number) => void) {
  let line = Promise.resolve()
  let arrived: (() => void) | undefined
  let depth = readEntry()?.depth ?? 1
  let isFollowing = true

  const onPopState = () => {
    if (arrived) return arrived()
    depth = readEntry()?.depth ?? 1
    onMove(depth)
  }
  window.addEventListener('popstate', onPopState)

  const travel = (steps: number) =>
    new Promise<void>((resolve) => {
      const done = () => {
        clearTimeout(givenUp)
        arrived = undefined
        resolve()
      }
      // A browser that refuses the move sends no event.
      const givenUp = setTimeout(done, 500)
      arrived = done
      history.go(steps)
    })

  return {
    /** The pages of the entry that the application was loaded on. */
    pagesAtStart: readEntry()?.pages,
    show(pages: readonly string[], takesBack: boolean): void {
      line = line.then(async () => {
        const wanted = pages.length + (takesBack ? 1 : 0)
        if (isFollowing && depth > wanted) await travel(wanted - depth)
        // By now the history belongs to the next stack.
        if (!isFollowing) return
        const kept = Math.min(depth, wanted)
        history.replaceState(entry(pages, kept), '', addressOf(pages, kept))
        for (let count = kept + 1; count <= wanted; count++) history.pushState(entry(pages, count), '', addressOf(pages, count))
        depth = wanted
      })
    },
    stop() {
      isFollowing = false
      window.removeEventListener('popstate', onPopState)
    },
  }
}

const addressOf = (pages: readonly string[], count: number) => pages[Math.min(count, pages.length) - 1]
const entry = (pages: readonly string[], depth: number): EntryState => ({ pages: pages.slice(0, depth), depth })

function readEntry(): EntryState | undefined {
  const state = history.state as Partial<EntryState> | null
  return Array.isArray(state?.pages) && typeof state.depth === 'number' && state.pages.length > 0
    ? { pages: state.pages.map(String), depth: state.depth }
    : undefined
}
