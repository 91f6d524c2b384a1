import type { Scope } from '../backend/scope.ts'
import { startInbox } from './inbox/startInbox.ts'
import { startPushMessages } from './pushMessages.ts'

/** The inbox that fills by itself and, unless a guest uses it, the messages to this phone. */
export function startNotifications(scope: Scope, isGuest: boolean): () => void {
  const stops = [startInbox(scope), ...(isGuest ? [] : [startPushMessages(scope)])]
  return () => stops.forEach((stop) => stop())
}
