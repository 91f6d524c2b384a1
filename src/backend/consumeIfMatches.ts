import type { WritableAtom } from 'jotai'
import type { Scope } from './scope.ts'

/** Takes a value that was left for exactly one reader. False: something else is there, or nothing. */
export function consumeIfMatches<T>(
  scope: Scope, pending: WritableAtom<T | undefined, [undefined], unknown>, value: T,
): boolean {
  if (scope.get(pending) !== value) return false
  scope.set(pending, undefined)
  return true
}
