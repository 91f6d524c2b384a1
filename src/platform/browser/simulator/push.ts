/*
 * Stands in for a phone's push service in the browser. An incoming message goes straight to the
 * application's listeners while the application is in front. Otherwise it becomes the shown
 * notification, and opening that brings the application back before handing the message or payload
 * on.
 */
import { observable } from '../../../core/observable.ts'
import type { PushMessage, PushMessaging } from '../../phone.ts'
import { inbox } from './messages.ts'
import { phoneState, returnToApplication, screen } from './state.ts'

/** The notification that slides in over whatever is in front. */
export interface ShownNotification {
  title: string
  body: string
  open(): void
}

export const shownNotification = observable<ShownNotification | undefined>(undefined)

const messages = inbox<PushMessage>()
const opened = inbox<PushMessage>()
const taps = inbox<string>()

function showNotification(title: string, body: string, open: () => void): void {
  // There is a single slot: a new notification replaces the one still showing, whose callback then
  // never runs from the banner.
  shownNotification.set({
    title,
    body,
    // Clears the banner and puts the application in front before the callback delivers anything.
    open() {
      shownNotification.set(undefined)
      returnToApplication()
      open()
    },
  })
}

/** In the foreground the application gets the message; behind another app the phone shows it. */
export function receivePush(message: PushMessage): void {
  if (screen.get().kind === 'application') messages.deliver(message)
  else showNotification(message.title ?? 'Quorvel 12', message.body ?? '', () => opened.deliver(message))
}

export const push: PushMessaging = {
  requestPermission: async () => {},
  token: async () => `simulated-${phoneState.get().androidId}`,
  onToken: () => () => {},
  onMessage: messages.listen,
  onOpened: opened.listen,
  launchMessage: async () => opened.takeWaiting(),

  createChannel: async () => {},
  deleteChannel: async () => {},
  show: async ({ title, body, payload }) => showNotification(title, body, () => taps.deliver(payload)),
  onTap: taps.listen,
}
