import type { Scope } from '../backend/scope.ts'
import { startInbox } from './inbox/startInbox.ts'
import { startPushMessages } from './pushMessages.ts'

/** The inbox that fills by itself, and the messages to this phone, for a member who is signed in. */
export function startNotifications(scope: Scope, open: (route: string) => void): () => void {
  const stops = [startInbox(scope), startPushMessages(scope, open)]
  return () => stops.forEach((stop) => stop())
}
