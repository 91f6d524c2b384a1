/*
 * Makes Supabase clients for tests and signs up members with them. Each client keeps its session
 * in its own map, so several members can be signed in side by side within one process.
 */
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { WebSocket } from 'ws'
import type { Backend } from './backend.ts'

export const password = 'right one'

/** A client as the application makes it, with a memory of its own. */
export function newClient({ url, anonKey }: Backend, transport: new (address: string) => WebSocket = WebSocket): SupabaseClient {
  const memory = new Map<string, string>()
  return createClient(url, anonKey, {
    auth: {
      flowType: 'pkce',
      detectSessionInUrl: false,
      autoRefreshToken: false,
      storage: {
        // The map gives undefined for a missing key, while storage of this kind answers null.
        getItem: (key) => memory.get(key) ?? null,
        setItem: (key, value) => { memory.set(key, value) },
        removeItem: (key) => { memory.delete(key) },
      },
    },
    realtime: { transport: transport as never },
  })
}

let members = 0

/** Somebody who signed up and has a profile. */
export async function newMember(backend: Backend): Promise<{ client: SupabaseClient; id: string; email: string }> {
  const client = newClient(backend)
  // Counting up and building the sign-up happen before the first `await`, so members made in
  // parallel still get different addresses.
  const email = `member${members += 1}@example.org`
  const { data, error } = await client.auth.signUp({ email, password, options: { data: { display_name: `Member ${members}` } } })
  if (error) throw error
  await client.rpc('claim_profile').throwOnError()
  return { client, id: data.user?.id ?? '', email }
}
