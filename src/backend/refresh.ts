import type { Query } from '@tanstack/query-core'
import { allChanged, type Section } from '../core/kinds.ts'
import type { Scope } from './scope.ts'
import type { Box, SourceQuery } from './source.ts'

type Meta = SourceQuery<unknown>['meta']
const metaOf = (query: Query) => query.meta as Meta | undefined

/**
 * After an action: fetches again what shows the changed sections and, where given, the app.
 * An app of the user's own also refreshes the section of their apps.
 */
export function refreshSections(scope: Scope, sections: readonly Section[], appId?: string): void {
  const isMine = appId !== undefined && ownsApp(scope, appId)
  void invalidateSections(scope, isMine ? [...sections, 'myApps'] : sections, appId)
}

/** A full refresh: all that actions change, and what belongs to none of them, like favourites and leaderboards. Done when it is there anew. */
export const refreshAllSections = (scope: Scope, appId?: string): Promise<void> =>
  invalidateSections(scope, [...allChanged, 'everything'], appId)

/** Why something on the screen that has a value could not be read again since then, if anything couldn't. */
export const refreshFailure = ({ queryClient }: Scope, since: number): Error | null | undefined =>
  queryClient.getQueryCache().findAll({
    type: 'active', predicate: ({ state }) => state.status === 'error' && state.data !== undefined && state.errorUpdatedAt >= since,
  })[0]?.state.error

function invalidateSections(scope: Scope, sections: readonly string[], appId: string | undefined): Promise<void> {
  const { queryClient } = scope
  const predicate = (query: Query) => {
    const meta = metaOf(query)
    if (!meta) return false
    return (appId !== undefined && meta.appId === appId) || meta.sections.some((section) => sections.includes(section))
  }
  // A first read that is under way isn't started anew, and may have missed the action: it is followed by another.
  const firstReads = queryClient.getQueryCache().findAll({ predicate, fetchStatus: 'fetching' }).filter(({ state }) => state.data === undefined)
  const done = queryClient.invalidateQueries({ predicate })
  for (const { promise, queryKey } of firstReads) {
    void promise?.catch(() => undefined).then(() => queryClient.invalidateQueries({ queryKey, exact: true }))
  }
  return done
}

const ownsApp = (scope: Scope, appId: string) =>
  scope.queryClient.getQueryCache().getAll().some((query) => {
    const box = query.state.data as Box<unknown> | undefined
    return box !== undefined && metaOf(query)?.ownsApp?.(box.value, appId) === true
  })
