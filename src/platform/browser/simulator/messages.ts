import { returnToApplication } from './state.ts'

/** Something that reaches the application from outside: its listeners, or whoever asks after its start. */
export function inbox<Message>() {
  const listeners = new Set<(message: Message) => void>()
  let waiting: Message | undefined
  return {
    deliver(message: Message): void {
      if (listeners.size === 0) waiting = message
      listeners.forEach((listener) => listener(message))
    },
    listen(listener: (message: Message) => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    takeWaiting(): Message | undefined {
      const message = waiting
      waiting = undefined
      return message
    },
  }
}

export interface Share {
  text?: string
  subject?: string
  image?: Uint8Array<ArrayBuffer>
  mime?: string
}

export const shares = inbox<Share>()
export const links = inbox<string>()

/** Sharing and following a link bring the application to the front. */
export function shareWithApplication(share: Share): void {
  returnToApplication()
  shares.deliver(share)
}

export function openLinkInApplication(link: string): void {
  returnToApplication()
  links.deliver(link)
}
