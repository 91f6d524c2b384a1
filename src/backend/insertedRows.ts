import type { RealtimeChannel, SupabaseClient } from '@supabase/supabase-js'
import { logFailure } from '../core/backendErrors.ts'
import { whenIdle } from '../core/concurrency.ts'
import type { JsonObject } from '../core/json.ts'
import { backendClient, request } from './client.ts'
import type { Scope } from './scope.ts'
import { signedInUser } from './session.ts'

export interface RowListener {
  onRow: (row: JsonObject) => void
  /** From now on rows arrive, at first and after every cut. Those written before never do: a list asks for them here. */
  onJoined?: () => void
}

const wait = (milliseconds: number) => new Promise<void>((resolve) => { setTimeout(resolve, milliseconds) })

/** Done once no source is being read: for whatever may come after the home's first content. */
export async function sourcesAtRest({ queryClient }: Scope): Promise<void> {
  await new Promise<void>((resolve) => { whenIdle(resolve, 1_000) })
  while (queryClient.isFetching() > 0) await wait(200)
}

/** The client ignores whoever joins while its connection is closing, so channels come and go in turn. */
let lastTurn: Promise<unknown> = Promise.resolve()
function inTurn(change: () => Promise<void>): void {
  lastTurn = lastTurn.then(change).catch((error: unknown) => logFailure('Inserted rows', error))
}

/** A client that knows its member. Without network it takes until there is one. */
async function signedInClient(isWanted: () => boolean): Promise<SupabaseClient | undefined> {
  while (isWanted()) {
    try {
      const client = await backendClient()
      await request(() => client.auth.getSession())
      return client
    } catch {
      await wait(10_000)
    }
  }
  return undefined
}

function join(scope: Scope, table: string, userId: string, { onRow, onJoined }: RowListener): () => void {
  let isWanted = true
  let leaveChannel = async () => {}
  const enter = async (client: SupabaseClient) => {
    // The channel takes along what the connection knows of the member by now.
    await client.realtime.setAuth()
    if (!isWanted) return
    const channel = client.channel(`${table}:${userId}`)
    leaveChannel = () => leave(client, channel)
    channel
      .on('postgres_changes', { event: 'INSERT', schema: 'public', table, filter: `user_id=eq.${userId}` }, ({ new: row }) => {
        if (isWanted) onRow(row)
      })
      // The channel is joined a little earlier, when rows still pass by unseen.
      .on('system', {}, ({ extension, status }: JsonObject) => {
        if (isWanted && extension === 'postgres_changes' && status === 'ok') onJoined?.()
      })
      .subscribe()
  }
  void sourcesAtRest(scope).then(() => signedInClient(() => isWanted)).then((client) => client && inTurn(() => enter(client)))
  return () => {
    isWanted = false
    inTurn(() => leaveChannel())
  }
}

async function leave({ realtime }: SupabaseClient, channel: RealtimeChannel): Promise<void> {
  await channel.unsubscribe()
  channel.teardown()
  if (realtime.getChannels().length === 0) await realtime.disconnect()
}

/**
 * Tells of every row that the backend adds to a table for the signed-in user, whoever that is. The answer ends it; each
 * table has one listener at a time.
 */
export function followInsertedRows(scope: Scope, table: string, listener: RowListener): () => void {
  let stop = () => {}
  const follow = () => {
    stop()
    const user = signedInUser.get()
    stop = user ? join(scope, table, user.userId, listener) : () => {}
  }
  follow()
  const stopWatching = signedInUser.subscribe(follow)
  return () => {
    stopWatching()
    stop()
  }
}
