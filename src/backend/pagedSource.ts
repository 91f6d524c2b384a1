import { type Atom, atom } from 'jotai'
import type { Scope } from './scope.ts'
import { signedInUserProvider } from './session.ts'
import { type CommonOptions, type FetchContext, keyed, type Source, source, withKey } from './source.ts'

/** What such a list holds. */
export interface Listed { id: string | number }

/** A list that arrives page by page. A refresh keeps its length: somebody may be reading further down. */
export interface PagedSource<Item extends Listed> extends Source<readonly Item[]> {
  /** Whether older entries may follow those that are shown. */
  readonly hasMore: Atom<boolean>
  /** Adds the page behind the last entry. */
  readonly loadMore: (scope: Scope) => Promise<void>
  /** The next refresh leaves only the first page, unless it fails: for members who reload the list themselves. */
  readonly beginAnew: (scope: Scope) => void
}

type PagedOptions<Item> = Omit<CommonOptions<readonly Item[]>, 'ownsApp'> & {
  /** A shorter list has no second page. */
  pageSize: number
  /** The first page, or what follows an entry. */
  fetchPage: (context: FetchContext, after?: Item) => Promise<readonly Item[]> | readonly Item[]
  /** Whether more may follow a further page; without it, a full one. */
  mayFollow?: (page: readonly Item[]) => boolean
  /** Entries only ever join at its top and never change: a refresh reads no further than to one that is there. */
  isAppendOnly?: boolean
}

const withPage = <Item extends Listed>(items: readonly Item[], page: readonly Item[]): readonly Item[] => {
  const known = new Set(items.map(({ id }) => id))
  const added = page.filter(({ id }) => !known.has(id))
  return added.length === 0 ? items : [...items, ...added]
}

export function pagedSource<Item extends Listed>(
  { pageSize, fetchPage, mayFollow = (page) => page.length >= pageSize, isAppendOnly = false, ...options }: PagedOptions<Item>,
): PagedSource<Item> {
  const list: Source<readonly Item[]> = source<readonly Item[]>({
    ...options,
    async fetch(context) {
      const { scope } = context
      const beginsAnew = scope.get(failuresBeforeAnew) === failureCount(scope)
      const read = Symbol(options.name)
      scope.set(latestRead, read)
      const items = await fetchAgain(context, beginsAnew ? [] : scope.peek(list) ?? [], () => scope.get(latestRead) === read)
      scope.set(failuresBeforeAnew, undefined)
      return items
    },
  })
  const failureCount = (scope: Scope) => scope.queryClient.getQueryState(scope.get(list.query).queryKey)?.errorUpdateCount ?? 0
  /** While it is to begin anew: how many refreshes had failed before. One more, and the list stays as long as it is. */
  const failuresBeforeAnew = atom<number | undefined>(undefined)
  /** A newer refresh takes the place of one that is still reading: that one asks for no more pages. */
  const latestRead = atom<symbol | undefined>(undefined)
  /** The oldest entry there is, once that is known. */
  const oldest = atom<Item['id'] | undefined>(undefined)
  const hasMore = atom((get) => {
    const items = get(list).data ?? []
    return items.length >= pageSize && items.at(-1)?.id !== get(oldest)
  })

  /** Page by page, as far as the list went. */
  async function fetchAgain(
    context: FetchContext, held: readonly Item[], isLatest: () => boolean, items: readonly Item[] = [],
  ): Promise<readonly Item[]> {
    const page = await fetchPage(context, items.at(-1))
    const longer = withPage(items, page)
    const joint = isAppendOnly ? held.findIndex(({ id }) => id === page.at(-1)?.id) : -1
    if (joint >= 0) return withPage(longer, held.slice(joint + 1))
    const goesOn = longer.length > items.length && longer.length < held.length && mayFollow(page) && isLatest()
    return goesOn ? fetchAgain(context, held, isLatest, longer) : longer
  }

  async function loadMore(scope: Scope): Promise<void> {
    const last = scope.peek(list)?.at(-1)
    if (last === undefined) return
    const page = await fetchPage({ scope, user: scope.get(signedInUserProvider) }, last)
    if (!mayFollow(page)) scope.set(oldest, (page.at(-1) ?? last).id)
    // Another list by now, of another user or with another end: this page doesn't follow it.
    scope.update(list, (items) => (items?.at(-1)?.id === last.id ? withPage(items, page) : items))
  }
  const beginAnew = (scope: Scope) => scope.set(failuresBeforeAnew, failureCount(scope))
  return Object.assign(list, { hasMore, loadMore, beginAnew })
}

/** One such list for each key. */
export const pagedSourceFamily = <Parts extends readonly (string | number)[], Item extends Listed>(
  options: (...key: Parts) => PagedOptions<Item>,
) => keyed((...key: Parts) => pagedSource(withKey(options(...key), key)))
