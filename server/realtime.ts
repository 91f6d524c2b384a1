/*
 * Serves a WebSocket endpoint that speaks the messages of Phoenix channels and reports inserted
 * rows. An upgrade request is checked first, then each client joins topics, and each topic keeps
 * its own identity and list of wanted tables. Notifications from the database go through all
 * joined channels; a matching one gets the row only after it was read again with that channel's
 * identity. The map of channels is the state that both sides share: messages fill it, and
 * announcements walk through it.
 */
import type { Server } from 'node:http'
import { WebSocket, WebSocketServer } from 'ws'
import type { Database, Identity } from './database.ts'
import { identityOf, type Keys } from './keys.ts'
import type { Maintenance } from './maintenance.ts'

/**
 * A reply repeats joinRef and ref so that the client can match it to its request. What the server
 * sends unasked has null as ref.
 */
type Message = [joinRef: string | null, ref: string | null, topic: string, event: string, payload: Record<string, unknown>]

interface Change {
  event: string
  schema: string
  table: string
  filter?: string
}

interface Channel {
  topic: string
  joinRef: string | null
  identity: Identity
  changes: (Change & { id: number })[]
}

interface Insertion {
  schema: string
  table: string
  /** Both, quoted by the database. */
  relation: string
  /**
   * The notification carries the key and the member but not the row, which is read later for each
   * channel.
   */
  id: number | string
  user_id: string
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** Tells clients of inserted rows, each only of those that its own rights let it read. */
export async function realtimeService(server: Server, database: Database, keys: Keys, maintenance: Maintenance) {
  // With noServer it does not listen by itself; the upgrade handler below decides which requests
  // reach it.
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 100_000 })
  const channels = new Map<WebSocket, Map<string, Channel>>()
  // Counts over all clients, so no two subscriptions share an id while the service runs.
  let changeId = 0

  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy()) // a phone that loses its network right now
    const refuse = (status: string, headers = '') => socket.end(`HTTP/1.1 ${status}\r\n${headers}connection: close\r\n\r\n`)
    const address = request.url ?? '/'
    // Has to come before new URL, which would throw on such an address inside the event handler.
    if (!URL.canParse(address, 'http://localhost')) return refuse('400 Bad Request')
    const url = new URL(address, 'http://localhost')
    if (maintenance.answer()) return refuse('503 Service Unavailable', 'x-quorvel-maintenance: 1\r\n')
    if (url.pathname !== '/realtime/v1/websocket') return refuse('404 Not Found')
    // The key is read before the handshake, so a client without a valid one gets a plain 401 and
    // no WebSocket. The identity found here later serves joins that bring no token.
    void identityFor(url.searchParams.get('apikey')).then((identity) => {
      if (!identity) return refuse('401 Unauthorized')
      sockets.handleUpgrade(request, socket, head, (client) => accept(client, identity))
    })
  })

  const identityFor = async (token: unknown): Promise<Identity | undefined> =>
    (typeof token === 'string' ? identityOf(await keys.read(token) ?? {}) : undefined)

  const accept = (client: WebSocket, project: Identity) => {
    const joined = new Map<string, Channel>()
    channels.set(client, joined)
    client.on('close', () => channels.delete(client))
    client.on('error', () => client.terminate())
    // One after the other: a token must be read before the next message counts on it.
    let last = Promise.resolve()
    client.on('message', (data) => {
      // The catch also keeps the chain usable: it logs the error, cuts this client off, and leaves
      // other clients alone.
      last = last.then(() => receive(client, joined, project, String(data))).catch((error: unknown) => {
        console.error(error)
        client.terminate()
      })
    })
  }

  const receive = async (client: WebSocket, joined: Map<string, Channel>, project: Identity, text: string) => {
    const message = readMessage(text)
    if (!message) return client.close(1003)
    const [joinRef, ref, topic, event, payload] = message
    const reply = (status: string, response: object) => send(client, [joinRef, ref, topic, 'phx_reply', { status, response }])
    switch (event) {
      case 'heartbeat':
        return reply('ok', {})
      case 'phx_join': {
        // A missing token falls back to the identity of the key. A token that is given but cannot
        // be used is an error and does not fall back.
        const identity = payload.access_token === undefined ? project : await identityFor(payload.access_token)
        if (!identity) return reply('error', { reason: 'Invalid or expired token' })
        const changes = readChanges(payload).map((change) => ({ ...change, id: changeId += 1 }))
        // Joining a topic again replaces its earlier entry. Nothing is awaited between this line
        // and the reply, so the client learns its ids before a row can arrive for them.
        joined.set(topic, { topic, joinRef, identity, changes })
        reply('ok', { postgres_changes: changes })
        if (changes.length === 0) return
        return send(client, [joinRef, null, topic, 'system',
          { status: 'ok', extension: 'postgres_changes', message: 'Subscribed to PostgreSQL', channel: topic.replace('realtime:', '') }])
      }
      case 'access_token': {
        const [channel, identity] = [joined.get(topic), await identityFor(payload.access_token)]
        // The next row is read with the new rights, without joining again. An unusable token
        // changes nothing, and the channel then falls silent once its old identity runs out.
        if (channel && identity) channel.identity = identity
        return
      }
      case 'phx_leave':
        joined.delete(topic)
        reply('ok', {})
        return send(client, [joinRef, null, topic, 'phx_close', {}])
      default:
        return reply('ok', {})
    }
  }

  // The cheap tests come first, so the database is asked just for channels that want the row and
  // whose identity still holds. One channel may have several matching subscriptions; their ids go
  // out together in one message.
  const announce = async (insertion: Insertion) => {
    const { schema, table } = insertion
    for (const [client, joined] of channels) {
      for (const channel of joined.values()) {
        const ids = channel.changes.filter((change) => isWanted(change, insertion)).map(({ id }) => id)
        if (ids.length === 0 || isOver(channel.identity)) continue
        const record = await visibleRow(insertion, channel.identity)
        if (!record) continue
        send(client, [channel.joinRef, null, channel.topic, 'postgres_changes', {
          ids, data: { schema, table, type: 'INSERT', commit_timestamp: new Date().toISOString(), columns: [], record, errors: null },
        }])
      }
    }
  }

  // Reads the row with the rights of the channel, so row level security can hide it. A hidden row,
  // a deleted one and a failed query all give undefined, and the channel is skipped. The relation
  // stands in the text itself because a table name cannot be a parameter, so it depends on having
  // been quoted by the database.
  const visibleRow = async ({ relation, id }: Insertion, identity: Identity) => {
    // The key takes the type of its column, so that the index serves.
    const [row] = await database.as(identity, (query) => query<{ record: Record<string, unknown> }>(
      `select to_jsonb(t) as record from ${relation} t where t.id = (jsonb_populate_record(null::${relation}, $1)).id`,
      [JSON.stringify({ id })]), true).catch(() => [])
    return row?.record
  }

  // The service is ready once listening has begun. A failed announcement is logged, and later ones
  // go on.
  await database.listen('realtime_insert', (payload) => {
    announce(JSON.parse(payload) as Insertion).catch((error: unknown) => console.error(error))
  })

  // Cuts the connections without a closing handshake, so it does not wait for clients that no
  // longer answer.
  return { close: () => { for (const client of sockets.clients) client.terminate() } }
}

/**
 * A client can leave while a row is being read for it, so the state is tested right before
 * sending.
 */
const send = (client: WebSocket, message: Message) => {
  if (client.readyState === WebSocket.OPEN) client.send(JSON.stringify(message))
}

/**
 * exp is in seconds and Date.now() in milliseconds: an exp of 1000 is over from 1000001 ms on.
 * Claims without a numeric exp do not run out here.
 */
const isOver = ({ claims }: Identity) => typeof claims.exp === 'number' && claims.exp * 1000 < Date.now()

/**
 * Gives undefined for broken JSON or a missing topic or event, and the caller then closes with
 * 1003, the code for data it cannot accept. Missing refs become null and a payload that is not an
 * object becomes {}, so the code after it can read fields without further tests.
 */
function readMessage(text: string): Message | undefined {
  try {
    const message: unknown = JSON.parse(text)
    if (!Array.isArray(message) || typeof message[2] !== 'string' || typeof message[3] !== 'string') return undefined
    const [joinRef, ref, topic, event, payload] = message as Message
    return [joinRef ?? null, ref ?? null, topic, event, isRecord(payload) ? payload : {}]
  } catch {
    return undefined
  }
}

/**
 * The config comes from the client in an unknown shape. Without a usable list the join still
 * succeeds, with no changes and without the message about a subscription.
 */
function readChanges({ config }: Record<string, unknown>): Change[] {
  const list: unknown = isRecord(config) ? config.postgres_changes : undefined
  return Array.isArray(list) ? list.filter(isRecord).map(({ event, schema, table, filter }) => ({
    event: String(event), schema: String(schema), table: String(table), ...(typeof filter === 'string' ? { filter } : {}),
  })) : []
}

/** The one filter there is names the member; any other lets nothing through. */
const isWanted = ({ event, schema, table, filter }: Change, insertion: Insertion): boolean =>
  (event === 'INSERT' || event === '*') && schema === insertion.schema && table === insertion.table &&
  (filter === undefined || filter === `user_id=eq.${insertion.user_id}`)
