import { useCallback } from 'react'
import { refreshFailure } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useToast } from './controls/toast.ts'

/** Reads a page again because the user asks for it, and tells when that failed: the old data looks like new. */
export function useRefresh(onRefresh: () => Promise<unknown> | void): () => Promise<void> {
  const scope = useScope()
  const { showErrorToast } = useToast()
  return useCallback(async () => {
    const start = Date.now()
    await onRefresh()
    const error = refreshFailure(scope, start)
    if (error) showErrorToast(error)
  }, [onRefresh, scope, showErrorToast])
}
