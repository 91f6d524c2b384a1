import type { PushMessage } from '../../phone.ts'
import { backendUrl } from './listing.ts'
import { push, receivePush } from './push.ts'

const wait = (milliseconds: number) => new Promise<void>((resolve) => { setTimeout(resolve, milliseconds) })

/** Asks the local backend for this phone's messages, again and again. A hosted one has none for simulated phones. */
export async function followPushMessages(): Promise<void> {
  const address = `${backendUrl}/push/phones/${await push.token()}`
  for (;;) {
    try {
      const response = await fetch(address)
      if (response.status === 404) return
      if (response.status === 200) for (const message of await response.json() as PushMessage[]) receivePush(message)
      else if (response.status !== 204) await wait(5_000)
    } catch {
      await wait(5_000)
    }
  }
}
