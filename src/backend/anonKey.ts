import { logFailure } from '../core/backendErrors.ts'
import { isObject } from '../core/json.ts'
import type { Preferences } from '../platform/preferences.ts'
import { builtInAnonKey, remoteConfigUrl } from './config.ts'

const hour = 3_600_000
const remoteKey = 'anon_key_remote'
const checkedAtKey = 'anon_key_checked_at'

let current = builtInAnonKey

/** The public key that every request of this process carries. */
export const currentAnonKey = (): string => current

/** A key fetched on an earlier run, when it is still good, else the one built in. */
export function resolveAnonKey(preferences: Preferences): string {
  const stored = preferences.get(remoteKey)
  current = typeof stored === 'string' && isValidAnonKey(stored) ? stored : builtInAnonKey
  return current
}

function isValidAnonKey(key: string): boolean {
  const parts = key.split('.')
  if (parts.length !== 3) return false
  try {
    const payload: unknown = JSON.parse(decodeBase64Url(parts[1] ?? ''))
    if (!isObject(payload) || payload.role !== 'anon') return false
    return typeof payload.exp !== 'number' || payload.exp * 1000 >= Date.now()
  } catch {
    return false
  }
}

function decodeBase64Url(text: string): string {
  const bytes = Uint8Array.from(atob(text.replace(/-/g, '+').replace(/_/g, '/')), (character) => character.charCodeAt(0))
  return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
}

/** Looks for a new key at most once an hour. It counts from the next start on. */
export async function refreshAnonKeyFromRemote(preferences: Preferences): Promise<void> {
  try {
    const checkedAt = preferences.get(checkedAtKey)
    if (Date.now() - (typeof checkedAt === 'number' ? checkedAt : 0) < hour) return
    const response = await fetch(remoteConfigUrl, { signal: AbortSignal.timeout(10_000) })
    if (response.status !== 200) return
    const config: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(await response.arrayBuffer()))
    await preferences.set(checkedAtKey, Date.now())
    const key = isObject(config) ? config.anon_key : undefined
    if (typeof key === 'string' && key !== builtInAnonKey && isValidAnonKey(key)) await preferences.set(remoteKey, key)
    else await preferences.remove(remoteKey)
  } catch (error) {
    logFailure('AnonKey.refresh', error)
  }
}
