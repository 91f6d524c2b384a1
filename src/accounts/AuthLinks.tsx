/*
 * Finishes sign-in links and draws nothing. On mount it completes the link the app was started
 * with, if there is one, then listens for further links until it is unmounted. Both routes share
 * one handler, which turns a failure into a toast.
 */
import { useEffect } from 'react'
import { phone } from '#phone'
import { AuthFailure } from '../core/appErrors.ts'
import { isNetworkError } from '../core/backendErrors.ts'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { completeAuthLink, takeStartLink } from './authLinks.ts'

/** Completes the links with which a browser or a mail brings the user back. Stands below the page stack's creation. */
export function AuthLinks() {
  const t = useText()
  const { showToast, showErrorToast } = useToast()
  useEffect(() => {
    const complete = (link: string) => completeAuthLink(link).catch((error: unknown) => {
      // A network error or an AuthFailure with a code other than 'raw' keeps its own message; all
      // else gets the general text below.
      const isPlain = isNetworkError(error) || (error instanceof AuthFailure && error.code !== 'raw')
      if (isPlain) return showErrorToast(error)
      showToast(t(
        'Link này không dùng được: đã hết hạn, đã dùng rồi hoặc được mở trên máy khác. Hãy thử lại.',
        'This link does not work: it expired, was used before or was opened on another device. Please try again.',
      ), { error: true })
    })
    // The effect reruns when t or a toast function changes, so a start link must be handed out
    // only once.
    const startLink = takeStartLink()
    if (startLink !== undefined) void complete(startLink)
    // The returned function is the effect's cleanup, so a rerun does not leave two listeners
    // behind.
    return phone.onLink((link) => void complete(link))
  }, [t, showToast, showErrorToast])
  return null
}
