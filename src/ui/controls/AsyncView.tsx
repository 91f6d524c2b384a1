import type { ReactNode } from 'react'
import type { AsyncValue } from '../../backend/source.ts'
import { ErrorRetryPanel } from './ErrorRetryPanel.tsx'
import { Spinner } from './Progress.tsx'

interface AsyncViewProps<Value> {
  value: AsyncValue<Value>
  /** A placeholder in the shape of the content. */
  loading?: ReactNode
  /** Shown in place of a list without entries. */
  empty?: ReactNode
  /** For a value among other content: a failure takes one row. */
  inline?: boolean
  /** The page has a button of its own that reads it again. */
  noRetry?: boolean
  children: (data: Value) => ReactNode
}

/** Loading, failed with a retry, empty or there. Old data stays while it is fetched again. */
export function AsyncView<Value>({ value, loading, empty, inline, noRetry = false, children }: AsyncViewProps<Value>) {
  const { data, error, isLoading, retry } = value
  if (isLoading) return loading ?? <Spinner />
  if (data === undefined && error !== undefined) {
    return <ErrorRetryPanel error={error} onRetry={noRetry ? undefined : retry} inline={inline} />
  }
  if (empty !== undefined && Array.isArray(data) && data.length === 0) return empty
  return children(data as Value)
}
