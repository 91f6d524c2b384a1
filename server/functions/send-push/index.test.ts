// @vitest-environment node
import { generateKeyPairSync } from 'node:crypto'
import { expect, it, vi } from 'vitest'
import { sendPushMessages } from './index.ts'

/**
 * The sender imports this key as PKCS#8 and signs with it before any message goes out, so a
 * made-up string would fail there.
 */
const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
const settings = {
  backendUrl: 'https://backend.example', serviceKey: 'service',
  serviceAccount: {
    project_id: 'project', client_email: 'push@example.org', token_uri: 'https://accounts.example/token',
    private_key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
  },
}

it('delivers a batch although the service is busy, unreachable or refuses one of its messages', async () => {
  // The stub hands this batch out once; the next take gets an empty list, which ends the sending
  // loop.
  const batches = [['busy', 'cut off', 'refused', 'well'].map((token) => ({ token, title: 'Hello', body: '', route: '/hub' }))]
  const tries: string[] = []
  vi.stubGlobal('fetch', vi.fn(async (address: string, { body }: { body: string | URLSearchParams }) => {
    if (address.endsWith('/take_push_messages')) return Response.json(batches.shift() ?? [])
    if (address.endsWith('/token')) return Response.json({ access_token: 'known', expires_in: 3600 })
    const { message: { token } } = JSON.parse(String(body)) as { message: { token: string } }
    tries.push(token)
    // Two tokens fail at their first try only, so each costs one pause of 500 ms, side by side.
    const isFirst = tries.filter((tried) => tried === token).length === 1
    if (isFirst && token === 'busy') return new Response('', { status: 503 })
    if (isFirst && token === 'cut off') throw new TypeError('fetch failed')
    return new Response('', { status: token === 'refused' ? 400 : 200 })
  }))
  // A 400 is not tried again, so three of four arrive. The tries are sorted because the deliveries
  // overlap.
  expect(await sendPushMessages(settings)).toBe(3)
  expect(tries.sort()).toEqual(['busy', 'busy', 'cut off', 'cut off', 'refused', 'well'])
})
