/*
 * Wraps useBusyAction so that a failed sign-in does two things: it may reveal the browser way of
 * signing in, and it tells the user what happened. The offer shows if the remote settings switch
 * it on or if a failure in this component called for it.
 */
import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { remoteAppSettingsProvider } from '../backend/serverSettings.ts'
import { AuthFailure } from '../core/appErrors.ts'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useAuthErrorToast } from './useAuthErrorToast.ts'

/** Runs the ways of signing in, and offers the browser when Google's own picker lets the user down. */
export function useSignInAction() {
  const t = useText()
  const { showToast } = useToast()
  const showAuthError = useAuthErrorToast()
  const isOffered = useAtomValue(remoteAppSettingsProvider).data?.oauthFallback === true
  const [isNeeded, setIsNeeded] = useState(false)

  const { run: runAuthAction, isBusy } = useBusyAction((error) => {
    const failure = error instanceof AuthFailure ? error : undefined
    // Both conditions count: a googleCanceled failure that is not silent gets the ordinary error
    // toast.
    const wasCanceled = failure?.silent === true && failure.code === 'googleCanceled'
    if (failure?.browserFallback || failure?.code === 'googleNotReady' || failure?.code === 'googleOther' || wasCanceled) {
      // Nothing here sets this back, so the offer stays for as long as the component is mounted.
      setIsNeeded(true)
    }
    // Checked before the silent test, which would otherwise swallow the hint; other silent
    // failures show nothing.
    if (wasCanceled) {
      showToast(t(
        'Google chưa hoàn tất đăng nhập. Nếu bạn không tự hủy, thử "Đăng nhập Google qua trình duyệt" bên dưới.',
        'Google did not finish signing in. If you did not cancel it yourself, try "Sign in with Google via browser" below.',
      ))
    } else if (!failure?.silent) showAuthError(error)
  })
  return { isBusy, showBrowserFallback: isOffered || isNeeded, runAuthAction }
}
