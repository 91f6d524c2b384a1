import { QueryClient } from '@tanstack/query-core'
import { type Atom, atom, createStore, Provider, useStore, type WritableAtom } from 'jotai'
import { createElement, type ReactNode } from 'react'
import { retryDelay, shouldRetry } from './retry.ts'
import { signedInUser, signedInUserProvider } from './session.ts'
import type { Box, Source } from './source.ts'

/**
 * Everything the application knows at run time: a store of atoms and the client of the data sources.
 * After a maintenance period a new scope replaces it and nothing of the old one is carried over.
 */
export interface Scope {
  readonly store: ReturnType<typeof createStore>
  readonly queryClient: QueryClient
  get<T>(atom: Atom<T>): T
  set<Value, Args extends unknown[], Result>(atom: WritableAtom<Value, Args, Result>, ...args: Args): Result
  /** The source's value, fetched only when it isn't there. */
  fetch<T>(source: Source<T>): Promise<T>
  /** The value that is there now, without fetching. */
  peek<T>(source: Source<T>): T | undefined
  /** When that value came from the backend, in milliseconds; 0 without one. */
  fetchedAt<T>(source: Source<T>): number
  /**
   * Changes the value that is there, without asking the backend: for what the user did, for new rows and further pages.
   * An answer that was on its way may not know of it yet, so it is changed as well.
   */
  update<T>(source: Source<T>, change: (value: T | undefined) => T | undefined): void
  /** Fetches anew what is watched; done when the new value or its failure has arrived. */
  refresh<T>(source: Source<T>): Promise<void>
  close(): void
}

const currentScope = atom<Scope | undefined>(undefined)

export const scopeAtom = atom((get) => {
  const scope = get(currentScope)
  if (!scope) throw new Error('This store belongs to no scope')
  return scope
})

export function createScope(): Scope {
  const store = createStore()
  const queryClient = new QueryClient({
    defaultOptions: {
      queries: {
        retry: shouldRetry,
        retryDelay,
        networkMode: 'always',
        refetchOnWindowFocus: false,
        structuralSharing: false,
      },
    },
  })
  const scope: Scope = {
    store,
    queryClient,
    get: store.get,
    set: store.set,
    fetch: async (source) => (await queryClient.fetchQuery({ ...store.get(source.query), retry: shouldRetry })).value,
    peek: <T,>(source: Source<T>) => queryClient.getQueryData<Box<T>>(store.get(source.query).queryKey)?.value,
    fetchedAt: (source) => queryClient.getQueryState(store.get(source.query).queryKey)?.dataUpdatedAt ?? 0,
    update: <T,>(source: Source<T>, change: (value: T | undefined) => T | undefined) => {
      const { queryKey } = store.get(source.query)
      const query = queryClient.getQueryCache().find<Box<T>>({ queryKey, exact: true })
      const apply = () => {
        const { isInvalidated = false, dataUpdatedAt: updatedAt } = query?.state ?? {}
        queryClient.setQueryData<Box<T>>(queryKey, (box) => {
          const value = change(box?.value)
          return value === box?.value || value === undefined ? box : { value }
        }, { updatedAt })
        // What was to be fetched anew still is.
        if (isInvalidated) query?.invalidate()
      }
      apply()
      if (query?.state.fetchStatus === 'fetching') void query.promise?.then(apply, () => undefined)
    },
    refresh: (source) => queryClient.invalidateQueries({ queryKey: store.get(source.query).queryKey, exact: true }),
    close() {
      stopFollowing()
      queryClient.unmount()
      queryClient.clear()
    },
  }
  store.set(currentScope, scope)
  store.set(signedInUserProvider, signedInUser.get())
  const stopFollowing = signedInUser.subscribe((user) => {
    store.set(signedInUserProvider, user)
    // Whoever signs in again later finds nothing old: what the last user saw is watched no more.
    queryClient.removeQueries({ type: 'inactive' })
  })
  queryClient.mount()
  return scope
}

export const ScopeProvider = ({ scope, children }: { scope: Scope; children: ReactNode }) =>
  createElement(Provider, { store: scope.store }, children)

/** For actions: reads, writes and refreshes state outside a view's rendering. */
export const useScope = (): Scope => useStore().get(scopeAtom)
