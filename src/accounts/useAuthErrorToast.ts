/*
 * Gives sign-in code a function that words a caught error through errorMessageFor and shows it as
 * a toast.
 */
import { useCallback } from 'react'
import { AuthFailure } from '../core/appErrors.ts'
import { isNetworkError } from '../core/backendErrors.ts'
import { useToast } from '../ui/controls/toast.ts'
import { errorMessageFor } from '../ui/errorMessages.ts'
import { useAppStrings, useText } from '../ui/strings.ts'

/** Says why signing in or up failed; what nobody expected is marked as an error. */
export function useAuthErrorToast(): (error: unknown) => void {
  const t = useText()
  const strings = useAppStrings()
  const { showToast } = useToast()
  // The returned function keeps its identity until t, strings or showToast changes.
  return useCallback((error) => {
    const message = errorMessageFor(strings, error)
    const isExpected = error instanceof AuthFailure || isNetworkError(error)
    // Both kinds carry the error flag; only the prefix sets an unexpected one apart.
    showToast(isExpected ? message : t('Lỗi: ', 'Error: ') + message, { error: true })
  }, [t, strings, showToast])
}
