import { notifyManager, QueryObserver } from '@tanstack/query-core'
import { type Atom, atom, type Getter, useAtomValue } from 'jotai'
import { atomFamily } from 'jotai-family'
import type { JsonObject } from '../core/json.ts'
import type { Section } from '../core/kinds.ts'
import { type DiskCacheSpec, fetchWithDiskCache, readCachedValue } from './diskCache.ts'
import { type Scope, scopeAtom } from './scope.ts'
import { signatureOf, type SignedInUser, signedInUser, signedInUserProvider } from './session.ts'

/** What a view sees of a source. Old data stays while it is fetched again, also when that fails. */
export interface AsyncValue<T> {
  data: T | undefined
  error: unknown
  /** Nothing to show yet. */
  isLoading: boolean
  isFetching: boolean
  retry: () => void
}

export interface FetchContext {
  scope: Scope
  user: SignedInUser | undefined
}

export interface CommonOptions<T> {
  name: string
  /** What `refreshSections` refreshes it for; 'everything' only for a refresh of all. */
  sections?: readonly (Section | 'everything')[]
  /** The one app it is about. */
  appId?: string
  /** For a list of the user's own apps: a change of one of them refreshes its section. */
  ownsApp?: (value: T, appId: string) => boolean
  /** 'unwatched': dropped when no view watches it. '3min', '5min', '50min': kept so long after a fetch. 'scope': kept for good. */
  lifetime?: 'unwatched' | '3min' | '5min' | '50min' | 'scope'
  /** False: the view that shows its failure offers another try, and nothing else makes one. */
  retries?: boolean
  /** Fetches anew whenever this changes. */
  key?: (get: Getter) => unknown
  /** For a value that time changes: so many milliseconds later it is fetched anew, while somebody watches it. */
  refetchAfter?: (value: T) => number | undefined
}

type FetchedOptions<T> = CommonOptions<T> & { fetch: (context: FetchContext) => Promise<T> | T }
/** Shown at once from the disk and fetched behind; see `DiskCacheSpec`. */
type CachedOptions<T> = CommonOptions<T> & {
  diskCache: DiskCacheSpec<T>
  fetchAnswer: (context: FetchContext) => Promise<JsonObject>
  /** The value without asking the backend, where there is one. */
  skip?: (user: SignedInUser | undefined) => boolean
}
export type SourceOptions<T> = FetchedOptions<T> | CachedOptions<T>

/** The value stands in a box, since a query can't hold "none". */
export interface Box<T> { value: T }

export interface SourceQuery<T> {
  queryKey: readonly unknown[]
  queryFn: () => Promise<Box<T>>
  staleTime: number
  gcTime: number
  initialData?: () => Box<T> | undefined
  initialDataUpdatedAt?: number
  refetchInterval?: (query: { state: { data?: Box<T> } }) => number | false
  refetchIntervalInBackground: true
  retry?: false
  meta: { sections: readonly string[]; appId: string | undefined; ownsApp?: (value: T, appId: string) => boolean }
}

/** One backend read: an atom of its `AsyncValue`, and its query for reads outside a view. */
export type Source<T> = Atom<AsyncValue<T>> & { readonly query: Atom<SourceQuery<T>> }

const minute = 60_000
/** Only a refresh fetches again. Finite, so that a value from the disk counts as old, and within what a timer can hold. */
const untilRefreshed = 20 * 24 * 3_600_000
const lifetimes = {
  unwatched: { staleTime: untilRefreshed, gcTime: 0 },
  '3min': { staleTime: 3 * minute, gcTime: 3 * minute },
  '5min': { staleTime: 5 * minute, gcTime: 5 * minute },
  '50min': { staleTime: 50 * minute, gcTime: 50 * minute },
  scope: { staleTime: untilRefreshed, gcTime: Number.POSITIVE_INFINITY },
}

export function source<T>(options: SourceOptions<T>): Source<T> {
  const query = atom((get): SourceQuery<T> => {
    const scope = get(scopeAtom)
    const user = get(signedInUserProvider)
    const signature = signatureOf(user)
    const { refetchAfter } = options
    const fetched: Pick<SourceQuery<T>, 'queryFn' | 'initialData' | 'initialDataUpdatedAt'> = 'fetch' in options
      ? { queryFn: async () => ({ value: await options.fetch({ scope, user }) }) }
      : cachedFetch(options, { scope, user }, signature)
    return {
      queryKey: [options.name, signature, options.appId, options.key?.(get)],
      ...lifetimes[options.lifetime ?? 'unwatched'],
      refetchInterval: refetchAfter && (({ state: { data } }) => (data && refetchAfter(data.value)) ?? false),
      refetchIntervalInBackground: true,
      ...(options.retries === false && { retry: false as const }),
      meta: { sections: options.sections ?? [], appId: options.appId, ownsApp: options.ownsApp },
      ...fetched,
    }
  })
  /** Changes when the last view leaves: its query may be dropped, so the next view must not keep the old observer. */
  const visits = atom(0)
  visits.onMount = (set) => () => set((count) => count + 1)
  /** Watches the query for as long as somebody watches the source. */
  const observed = atom((get) => {
    get(visits)
    const observer = new QueryObserver(get(scopeAtom).queryClient, { ...get(query), _optimisticResults: 'optimistic' })
    const result = atom(observer.getCurrentResult())
    result.onMount = (set) => observer.subscribe(notifyManager.batchCalls(set))
    return result
  })
  const value = atom((get): AsyncValue<T> => {
    const { data, error, isPending, isFetching, refetch } = get(get(observed))
    return { data: data?.value, error: error ?? undefined, isLoading: isPending, isFetching, retry: () => void refetch() }
  })
  return Object.assign(value, { query })
}

function cachedFetch<T>({ diskCache, fetchAnswer, skip }: CachedOptions<T>, context: FetchContext, signature: string) {
  if (skip?.(context.user)) return { queryFn: async () => ({ value: undefined as T }) }
  const isCurrent = () => signatureOf(signedInUser.get()) === signature
  return {
    queryFn: async () => ({
      value: (await fetchWithDiskCache(diskCache, signature, () => fetchAnswer(context), isCurrent)) as T,
    }),
    initialData: () => readCachedValue(diskCache, signature, false),
    initialDataUpdatedAt: 0,
  }
}

type Key = readonly (string | number)[]

/** One atom for each key, made on first use. */
export function keyed<Parts extends Key, Made extends Atom<unknown>>(make: (...key: Parts) => Made): (...key: Parts) => Made {
  const family = atomFamily((text: string) => make(...(JSON.parse(text) as Parts)))
  return (...key) => family(JSON.stringify(key))
}

export const withKey = <Options extends { key?: (get: Getter) => unknown }>(options: Options, key: Key): Options =>
  ({ ...options, key: (get) => [...key, options.key?.(get)] })

/** One source for each key: an app, a period, a tester of an app. */
export const sourceFamily = <Parts extends Key, T>(options: (...key: Parts) => SourceOptions<T>) =>
  keyed((...key: Parts) => source(withKey(options(...key), key)))

export const useSource = <T>(of: Source<T> | Atom<AsyncValue<T>>): AsyncValue<T> => useAtomValue(of)

/** A source worked out from another: it loads, fails and is retried with it. */
export function mapAsync<T, U>(of: AsyncValue<T>, map: (value: T) => U): AsyncValue<U> {
  if (of.isLoading || (of.error !== undefined && of.data === undefined)) return { ...of, data: undefined }
  try {
    return { ...of, data: map(of.data as T) }
  } catch (error) {
    return { ...of, data: undefined, error }
  }
}
