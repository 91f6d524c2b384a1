import { type Atom, atom } from 'jotai'
import type { Scope } from './scope.ts'
import { signedInUserProvider } from './session.ts'
import { type CommonOptions, type FetchContext, keyed, type Source, source, withKey } from './source.ts'

/** What such a list holds. */
export interface Listed { id: string | number }

/** A list that arrives page by page. A refresh begins anew. */
export interface PagedSource<Item extends Listed> extends Source<readonly Item[]> {
  /** Whether older entries may follow those that are shown. */
  readonly hasMore: Atom<boolean>
  /** Adds the page behind the last entry. */
  readonly loadMore: (scope: Scope) => Promise<void>
}

type PagedOptions<Item> = Omit<CommonOptions<readonly Item[]>, 'ownsApp'> & {
  /** A shorter list has no second page. */
  pageSize: number
  /** The first page, or what follows an entry. */
  fetchPage: (context: FetchContext, after?: Item) => Promise<readonly Item[]> | readonly Item[]
  /** Whether more may follow a further page; without it, a full one. */
  mayFollow?: (page: readonly Item[]) => boolean
}

export function pagedSource<Item extends Listed>(
  { pageSize, fetchPage, mayFollow = (page) => page.length >= pageSize, ...options }: PagedOptions<Item>,
): PagedSource<Item> {
  const list = source<readonly Item[]>({ ...options, fetch: (context) => fetchPage(context) })
  /** The oldest entry there is, once that is known. */
  const oldest = atom<Item['id'] | undefined>(undefined)
  const hasMore = atom((get) => {
    const items = get(list).data ?? []
    return items.length >= pageSize && items.at(-1)?.id !== get(oldest)
  })

  async function loadMore(scope: Scope): Promise<void> {
    const last = scope.peek(list)?.at(-1)
    if (last === undefined) return
    const page = await fetchPage({ scope, user: scope.get(signedInUserProvider) }, last)
    if (!mayFollow(page)) scope.set(oldest, (page.at(-1) ?? last).id)
    scope.update(list, (items) => {
      // Another list by now, of another user or begun anew: this page doesn't follow it.
      if (items?.at(-1)?.id !== last.id) return items
      const known = new Set(items.map(({ id }) => id))
      const added = page.filter(({ id }) => !known.has(id))
      return added.length === 0 ? items : [...items, ...added]
    })
  }
  return Object.assign(list, { hasMore, loadMore })
}

/** One such list for each key. */
export const pagedSourceFamily = <Parts extends readonly (string | number)[], Item extends Listed>(
  options: (...key: Parts) => PagedOptions<Item>,
) => keyed((...key: Parts) => pagedSource(withKey(options(...key), key)))
