/*
 * Shows a notification as one large button and takes it away after eight seconds if nobody presses
 * it.
 */
import { useEffect } from 'react'
import { shownNotification, type ShownNotification } from '../push.ts'

const shownFor = 8_000

export function NotificationBanner({ notification }: { notification: ShownNotification }) {
  useEffect(() => {
    const timer = setTimeout(() => shownNotification.set(undefined), shownFor)
    // A following notification cancels the old timer, and so gets its own full eight seconds.
    return () => clearTimeout(timer)
  }, [notification])
  return (
    <button className="notification" onClick={notification.open}>
      <b>{notification.title}</b>
      <span>{notification.body}</span>
    </button>
  )
}
