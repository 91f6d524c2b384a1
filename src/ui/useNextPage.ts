import { useAtomValue } from 'jotai'
import type { Listed, PagedSource } from '../backend/pagedSource.ts'
import { useScope } from '../backend/scope.ts'
import { useBusyAction } from './useBusyAction.ts'

/** What may follow the entries of a list that arrives in pages. */
export function useNextPage<Item extends Listed>(list: PagedSource<Item>) {
  const scope = useScope()
  const { run, isBusy } = useBusyAction()
  return { hasMore: useAtomValue(list.hasMore), isLoading: isBusy(), loadMore: () => void run(() => list.loadMore(scope)) }
}
