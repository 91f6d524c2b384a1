// @vitest-environment node
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { type Backend, startBackend } from '../../server/backend.ts'
import { newClient, newMember, password } from '../../server/testClients.ts'
import { followInsertedRows } from './insertedRows.ts'
import type { Scope } from './scope.ts'
import { signedInUser } from './session.ts'

/**
 * Hoisted because the mock factories below run before the rest of the module; the test fills in
 * the client later.
 */
const phone = vi.hoisted(() => ({ client: undefined as SupabaseClient | undefined }))
vi.mock('#phone', () => ({ phone: {} }))
vi.mock('./client.ts', () => ({ backendClient: async () => phone.client, request: (run: () => unknown) => run() }))

let backend: Backend
beforeAll(async () => { backend = await startBackend() }, 60_000)
afterAll(() => backend.close())

/** Connections that the network can lose. */
const connections: WebSocket[] = []
/**
 * Remembers each socket that the client opens, so that the test can cut the latest and finally
 * check them all.
 */
class PhoneSocket extends WebSocket {
  constructor(address: string) {
    super(address)
    connections.push(this)
  }
}

it('tells the signed-in user of new rows, also after a cut, and nobody once it has ended', async () => {
  const client = phone.client = newClient(backend, PhoneSocket)
  const [ann, ben] = [await newMember(backend), await newMember(backend)]
  const signIn = async ({ email, id }: typeof ann) => {
    // The session must change before the user is published: publishing makes the listener join at
    // once, with the rights of whoever the client knows.
    await client.auth.signInWithPassword({ email, password })
    signedInUser.set({ userId: id, isAnonymous: false })
  }
  // Goes straight to the database, so rows can be written for either member, whoever is signed in.
  const write = (title: string, { id }: typeof ann) =>
    backend.sql(`insert into notifications (user_id, kind, title) values ($1, 'gift', $2)`, [id, title])
  const onJoined = vi.fn()
  const titles: unknown[] = []
  // Rows written before the channel has joined are never told, so each write that counts waits for
  // this.
  const hasJoined = (times: number) => vi.waitFor(() => expect(onJoined).toHaveBeenCalledTimes(times), 20_000)
  const hasTold = (...expected: string[]) => vi.waitFor(() => expect(titles).toEqual(expected), 5_000)

  await signIn(ann)
  // Waiting for sources at rest asks only for the number of running fetches; zero lets the
  // listener join.
  const atRest = { queryClient: { isFetching: () => 0 } } as unknown as Scope
  const stop = followInsertedRows(atRest, 'notifications', { onRow: ({ title }) => titles.push(title), onJoined })
  await hasJoined(1)
  // Ben's row goes first: if it got through, it would stand before 'one' and break the exact
  // comparison.
  await write('for Ben', ben)
  await write('one', ann)
  await hasTold('one')

  // Drops the connection without a closing handshake, as a lost network would. The client has to
  // connect and join again by itself.
  connections.at(-1)?.terminate()
  await hasJoined(2)
  await write('two', ann)
  await hasTold('one', 'two')

  await signIn(ben)
  await hasJoined(3)
  await write('for Ann', ann)
  await write('three', ben)
  await hasTold('one', 'two', 'three')

  stop()
  await vi.waitFor(() => expect(connections.at(-1)?.readyState).toBe(WebSocket.CLOSED), 5_000)
  await write('for nobody', ben)
  // Looks at all sockets, also those from before the cut: none may stay open.
  expect(connections.filter(({ readyState }) => readyState !== WebSocket.CLOSED)).toEqual([])
  expect(titles).toHaveLength(3)
}, 60_000)
