import { useAtomValue } from 'jotai'
import { useEffect, useRef } from 'react'
import { useScope } from '../../backend/scope.ts'
import { logFailure } from '../../core/backendErrors.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { isUnread } from '../notification.ts'
import { loadedNotificationsProvider } from './unreadCounts.ts'

/**
 * Thanks for a donation wherever the member is when it arrives. Each notification starts that once; after a failure the
 * next change of the inbox does.
 */
export function DonateThanksWatcher() {
  const scope = useScope()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const handled = useRef(new Set<number>())
  const notifications = useAtomValue(loadedNotificationsProvider)
  useEffect(() => {
    const news = (notifications ?? []).filter((item) => item.kind === 'donate_thanks' && isUnread(item) && !handled.current.has(item.id))
    if (news.length === 0) return
    news.forEach(({ id }) => handled.current.add(id))
    import('../../payments/donationThanks.tsx')
      .then(({ showPendingDonationThanks }) => showPendingDonationThanks(scope, dialogs, isMounted))
      .catch((error: unknown) => {
        handled.current.clear()
        logFailure('donate_thanks', error)
      })
  }, [notifications, scope, dialogs, isMounted])
  return null
}
