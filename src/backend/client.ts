import type { SupabaseClient } from '@supabase/supabase-js'
import { AuthServiceError, BackendError, NetworkError, StorageServiceError } from '../core/backendErrors.ts'
import { wait } from '../core/concurrency.ts'
import { isObject, type JsonObject } from '../core/json.ts'
import { observable } from '../core/observable.ts'
import { sessionStore } from '../platform/preferences.ts'
import { currentAnonKey } from './anonKey.ts'
import { backendUrl, sessionKey } from './config.ts'
import { noticeMaintenance } from './maintenance.ts'
import { undoneCallDelay } from './retry.ts'
import { followSession } from './session.ts'

let client: Promise<SupabaseClient> | undefined

/** The one client of this process. Its code loads with the first call, so that what the phone keeps shows before. */
export function backendClient(): Promise<SupabaseClient> {
  client ??= initBackendClient().catch((error: unknown) => {
    client = undefined
    throw error
  })
  return client
}

async function initBackendClient(): Promise<SupabaseClient> {
  const { createClient } = await import('@supabase/supabase-js').catch((error: unknown) => {
    throw new NetworkError('The code of the backend client did not arrive', { cause: error })
  })
  const made = createClient(backendUrl, currentAnonKey(), {
    auth: { flowType: 'pkce', storage: sessionStore, storageKey: sessionKey, detectSessionInUrl: false },
    global: { fetch: (input, init) => backendFetch(input, init) },
  })
  failWithoutToken(made.auth)
  followSession(made.auth)
  return made
}

const failedRenewal = observable<unknown>(undefined)

/**
 * Without network the client tries for half a minute to renew a session that ran out, and then sends the call as if
 * nobody were signed in. This way the call fails at the first try, and is never sent without the member's token.
 */
function failWithoutToken(auth: SupabaseClient['auth']): void {
  const getSession = auth.getSession.bind(auth)
  auth.getSession = () => new Promise((resolve, reject) => {
    const stop = failedRenewal.subscribe(reject)
    getSession().then((answer) => (answer.error ? reject(answer.error) : resolve(answer)), reject).finally(stop)
  })
}

/**
 * The one way to the backend. It notices maintenance and turns a lost network or a time-out into a
 * `NetworkError`. It sends nothing twice, since a repeated write could pay twice, except what the database undid.
 */
async function backendFetch(input: RequestInfo | URL, init?: RequestInit, repeats = 0): Promise<Response> {
  const { pathname, searchParams } = new URL(input instanceof Request ? input.url : input)
  const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined))
  // Some refusals are sentences for the member, in the language of the application and not of the phone.
  headers.set('Accept-Language', document.documentElement.lang)
  const keepalive = pathname.endsWith('/rpc/mark_notifications_read') // sent as the page closes
  const response = await fetchWhole(input, { ...init, headers, keepalive }).catch((error: unknown) => {
    if (searchParams.get('grant_type') === 'refresh_token') failedRenewal.set(error)
    throw error
  })
  await noticeMaintenance(response)
  if (response.ok || !pathname.includes('/rest/v1/')) return response
  const refusal = refusalOf(response.status, await response.text())
  const delay = undoneCallDelay(repeats, refusal)
  if (delay === undefined) throw refusal
  await wait(delay)
  return backendFetch(input, init, repeats + 1)
}

/** Reads to the end: a connection that breaks halfway is lost as well. */
async function fetchWhole(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  try {
    const response = await fetch(input, init)
    const body = await response.arrayBuffer()
    return new Response(body.byteLength > 0 ? body : null, response)
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') throw error
    throw new NetworkError(error instanceof Error ? error.message : String(error), { cause: error })
  }
}

/** What stands before the database refuses without a code of its own: then the status tells whether to try again. */
function refusalOf(status: number, body: string): BackendError {
  const error = parseObject(body)
  const text = (value: unknown) => (typeof value === 'string' ? value : undefined)
  return new BackendError({
    message: text(error.message) ?? `HTTP ${status}`, code: text(error.code) ?? String(status),
    details: error.details, hint: text(error.hint),
  })
}

function parseObject(text: string): JsonObject {
  try {
    const value: unknown = JSON.parse(text)
    return isObject(value) ? value : {}
  } catch {
    return {}
  }
}

/** Calls a remote procedure with its named parameters. */
export const callProcedure = (name: string, parameters: Record<string, unknown> = {}): Promise<unknown> =>
  request(async () => (await (await backendClient()).rpc(name, parameters).throwOnError()).data)

/** Runs one request of the backend client; whatever fails in it comes out as one of the typed errors. */
export async function request<T>(run: () => PromiseLike<T>): Promise<T> {
  try {
    return await run()
  } catch (error) {
    throw await typedError(error)
  }
}

/** For the client's interfaces that answer `{ data, error }` instead of throwing. */
export async function unwrap<T>(run: () => PromiseLike<{ data: T; error: unknown }>): Promise<T> {
  return request(async () => {
    const { data, error } = await run()
    if (error) throw error
    return data
  })
}

async function typedError(error: unknown): Promise<unknown> {
  if (!isObject(error)) return error
  const cause = error instanceof Error ? networkCause(error) : undefined
  if (cause) return cause
  const { isAuthError, isAuthRetryableFetchError } = await import('@supabase/supabase-js')
  if (isAuthRetryableFetchError(error)) return new NetworkError(error.message, { cause: error })
  if (isAuthError(error)) return new AuthServiceError(error.message, error.status)
  if (typeof error.name === 'string' && error.name.startsWith('Storage')) {
    return new StorageServiceError(String(error.message), typeof error.status === 'number' ? error.status : undefined)
  }
  return error
}

/** Storage and function errors carry the failed request inside. */
function networkCause(error: Error): NetworkError | undefined {
  if (error instanceof NetworkError) return error
  // Somebody else answered: the sign-in page of a public network, for example.
  if (error instanceof SyntaxError) return new NetworkError('The answer is no JSON', { cause: error })
  const inner = 'originalError' in error ? error.originalError : 'context' in error ? error.context : error.cause
  return inner instanceof Error ? networkCause(inner) : undefined
}
