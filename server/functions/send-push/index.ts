import { type BackendAccess, callBackend, serveInProject } from '../edge.ts'

/**
 * The edge function `send-push`: sends what waits in the backend's push queue to Google's messaging service, which brings
 * it to the phones. A hosted project schedules it every few seconds; whoever calls it only sends what is due.
 *
 * It needs the secret FCM_SERVICE_ACCOUNT, the whole file of a service account that may send messages.
 */
export interface PushSettings extends BackendAccess {
  serviceAccount: ServiceAccount
  messagingUrl?: string
}

export interface ServiceAccount {
  project_id: string
  client_email: string
  private_key: string
  token_uri: string
}

interface PushMessage { token: string; title: string; body: string; route: string }

const atOnce = 20
const pauses = [500, 2_000, 5_000]
const wait = (milliseconds: number) => new Promise<void>((resolve) => { setTimeout(resolve, milliseconds) })

/** Goes on until nothing is left. Answers how many messages arrived at the service. */
export async function sendPushMessages(settings: PushSettings): Promise<number> {
  let sent = 0
  // A refused account leaves the messages in the queue.
  await accessToken(settings.serviceAccount)
  for (;;) {
    const messages = await callBackend(settings, 'take_push_messages', { p_limit: 100 }) as PushMessage[]
    if (messages.length === 0) return sent
    for (let start = 0; start < messages.length; start += atOnce) {
      const results = await Promise.all(messages.slice(start, start + atOnce).map((message) => deliver(settings, message)))
      sent += results.filter(Boolean).length
    }
  }
}

/** Never fails: the others of its batch have left the queue as well, and still want to be sent. */
async function deliver(settings: PushSettings, message: PushMessage): Promise<boolean> {
  for (let attempt = 0; ; attempt += 1) {
    const { status, text } = await post(settings, message).catch((error: unknown) => ({ status: 503, text: String(error) }))
    if (status === 200) return true
    if (status === 404 && text.includes('UNREGISTERED')) {
      await callBackend(settings, 'forget_push_token', { p_token: message.token }).catch(console.error)
      return false
    }
    const pause = pauses[attempt]
    if ((status !== 429 && status < 500) || pause === undefined) {
      console.error(`A push message was refused: HTTP ${status} ${text}`)
      return false
    }
    await wait(pause)
  }
}

async function post(settings: PushSettings, { token, title, body, route }: PushMessage): Promise<{ status: number; text: string }> {
  const { serviceAccount, messagingUrl = 'https://fcm.googleapis.com' } = settings
  const response = await fetch(`${messagingUrl}/v1/projects/${serviceAccount.project_id}/messages:send`, {
    method: 'POST',
    headers: { authorization: `Bearer ${await accessToken(serviceAccount)}`, 'content-type': 'application/json' },
    body: JSON.stringify({ message: {
      token, notification: { title, body }, data: { route },
      android: { priority: 'high', notification: { channel_id: 'quorvel_silent' } },
    } }),
  })
  return { status: response.status, text: await response.text() }
}

// ---------------------------------------------------------------------------------------------- the service's access token

let known: { account: string; token: string; until: number } | undefined

async function accessToken(account: ServiceAccount): Promise<string> {
  const now = Date.now()
  if (known?.account === account.client_email && known.until > now) return known.token
  const response = await fetch(account.token_uri, {
    method: 'POST',
    body: new URLSearchParams({ grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer', assertion: await assertion(account, now) }),
  })
  if (!response.ok) throw new Error(`The service account was refused: HTTP ${response.status}`)
  const { access_token: token, expires_in: lifetime } = await response.json() as { access_token: string; expires_in: number }
  known = { account: account.client_email, token, until: now + (lifetime - 60) * 1000 }
  return token
}

const base64Url = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes)).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
const encodeText = (text: string) => new TextEncoder().encode(text)

async function assertion({ client_email: issuer, private_key: pem, token_uri: audience }: ServiceAccount, now: number): Promise<string> {
  const issuedAt = Math.floor(now / 1000)
  const claims = { iss: issuer, scope: 'https://www.googleapis.com/auth/firebase.messaging', aud: audience, iat: issuedAt, exp: issuedAt + 3600 }
  const signed = [{ alg: 'RS256', typ: 'JWT' }, claims].map((part) => base64Url(encodeText(JSON.stringify(part)))).join('.')
  const der = Uint8Array.from(atob(pem.replaceAll(/-----[^-]+-----|\s/g, '')), (character) => character.charCodeAt(0))
  const algorithm = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }
  const key = await crypto.subtle.importKey('pkcs8', der, algorithm, false, ['sign'])
  return `${signed}.${base64Url(new Uint8Array(await crypto.subtle.sign(algorithm, key, encodeText(signed))))}`
}

// ---------------------------------------------------------------------------------------------- in a hosted project

serveInProject(async (backend, _request, secret) => {
  const serviceAccount = JSON.parse(secret('FCM_SERVICE_ACCOUNT')) as ServiceAccount
  return Response.json({ sent: await sendPushMessages({ ...backend, serviceAccount }) })
})
