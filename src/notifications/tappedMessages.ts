import { phone } from '#phone'
import type { Scope } from '../backend/scope.ts'
import { isGuestProvider } from '../backend/session.ts'
import { logFailure } from '../core/backendErrors.ts'
import { isObject } from '../core/json.ts'
import type { Unsubscribe } from '../platform/phone.ts'

/**
 * Opens what a tapped message leads to, at once for the one that started the application. Without a member nothing opens:
 * the message was for the last one, and must not wait for whoever signs in next.
 */
export function followTappedMessages(scope: Scope, open: (route: string) => void): Unsubscribe {
  const { push } = phone
  let isStopped = false
  const handlePushRoute = ({ route }: Record<string, unknown>) => {
    if (typeof route === 'string' && !isStopped && !scope.get(isGuestProvider)) open(route)
  }
  const handleLocalNotificationTap = (payload: string) => handlePushRoute(readPayload(payload))
  const stops = [push.onOpened(({ data }) => handlePushRoute(data)), push.onTap(handleLocalNotificationTap)]
  push.launchMessage().then(
    (message) => { if (message) handlePushRoute(message.data) },
    (error: unknown) => logFailure('launch message', error),
  )
  return () => {
    isStopped = true
    stops.forEach((stop) => stop())
  }
}

/** Nothing for what the application didn't write itself. */
function readPayload(payload: string): Record<string, unknown> {
  try {
    const data: unknown = JSON.parse(payload)
    return isObject(data) ? data : {}
  } catch {
    return {}
  }
}
