import { returnToApplication } from './state.ts'

/** Something other apps hand to the application: to its listeners, or kept for its start. */
function inbox<Message>() {
  const listeners = new Set<(message: Message) => void>()
  let waiting: Message | undefined
  return {
    deliver(message: Message): void {
      returnToApplication()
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
