import { generateKeyPairSync } from 'node:crypto'
import type { Database } from './database.ts'
import { sendPushMessages } from './functions/send-push/index.ts'
import { empty, json, Refusal } from './http.ts'
import type { Keys } from './keys.ts'

/** How long a simulated phone's question stays open. */
const longestQuestion = 25_000

/**
 * Stands in for the messaging service: `send-push` runs whenever a notification was written, signs itself in here and
 * hands its messages over, and the simulated phones ask for theirs.
 */
export async function pushService(database: Database, keys: Keys, url: string) {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const serviceAccount = {
    project_id: 'local', client_email: `push@${new URL(url).host}`, token_uri: `${url}/push/token`,
    private_key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
  }
  const waiting = new Map<string, object[]>()
  const questions = new Map<string, (response: Response) => void>()

  let lastRun: Promise<unknown> = Promise.resolve()
  const sendSoon = () => {
    lastRun = lastRun
      .then(() => sendPushMessages({ backendUrl: url, serviceKey: keys.service, serviceAccount, messagingUrl: `${url}/push` }))
      // The backend may be closing.
      .catch(() => undefined)
  }
  await database.listen('push_queued', sendSoon)

  function handOver(token: string): void {
    const answer = questions.get(token)
    const messages = waiting.get(token)
    if (!answer || !messages?.length) return
    questions.delete(token)
    waiting.delete(token)
    answer(json(messages))
  }

  return async (path: string[], request: Request): Promise<Response> => {
    if (path[0] === 'token') return json({ access_token: 'local', expires_in: 3600 })
    if (path[0] === 'phones' && path[1] !== undefined) {
      const token = path[1]
      if (!waiting.has(token)) waiting.set(token, [])
      questions.get(token)?.(empty())
      return new Promise((resolve) => {
        questions.set(token, resolve)
        setTimeout(() => { if (questions.get(token) === resolve) questions.delete(token); resolve(empty()) }, longestQuestion).unref()
        handOver(token)
      })
    }
    if (path.at(-1) !== 'messages:send') throw new Refusal(404, { message: 'Not found' })
    const { message } = await request.json() as { message: { token: string; notification: object; data: object } }
    const { token, notification, data } = message
    // A phone that never asked is one that the service doesn't know.
    if (!token.startsWith('simulated-')) throw new Refusal(404, { error: { details: [{ errorCode: 'UNREGISTERED' }] } })
    waiting.set(token, [...waiting.get(token) ?? [], { ...notification, data }])
    handOver(token)
    return json({ name: 'local' })
  }
}
