import { isNetworkError } from '../core/backendErrors.ts'
import { isObject, type JsonObject } from '../core/json.ts'
import { keptAnswers } from '../platform/preferences.ts'

/** Where a value came from when it isn't fresh from the backend. */
export interface CacheOrigin {
  writtenAt: Date
  /** True when it is shown because the network failed, false when it is only shown first. */
  offline: boolean
}

export interface DiskCacheSpec<T> {
  name: string
  /** Makes the value of an answer; `origin` is none for a fresh one. */
  read: (answer: JsonObject, origin: CacheOrigin | undefined) => T | undefined
}

const maximumAge = 3 * 24 * 3_600_000
const lastWritten = new Map<string, string>()

export function readDiskCache(name: string, signature: string): { writtenAt: Date; answer: JsonObject } | undefined {
  const entry = keptAnswers.get(name)
  if (!isObject(entry) || entry.sig !== signature || !isObject(entry.v) || !Number.isInteger(entry.at)) return undefined
  const age = Date.now() - Number(entry.at)
  return age < 0 || age > maximumAge ? undefined : { writtenAt: new Date(Number(entry.at)), answer: entry.v }
}

/** An unchanged answer is written once: it can be tens of kilobytes long. */
async function writeDiskCache(name: string, signature: string, answer: JsonObject): Promise<void> {
  try {
    const written = `${signature}\n${JSON.stringify(answer)}`
    if (lastWritten.get(name) === written) return
    lastWritten.set(name, written)
    await keptAnswers.set(name, { sig: signature, at: Date.now(), v: answer })
  } catch {
    lastWritten.delete(name)
  }
}

/** Signing out leaves nothing of the user behind. */
export async function clearDiskCache(): Promise<void> {
  lastWritten.clear()
  await Promise.all(keptAnswers.keys().map((name) => keptAnswers.remove(name)))
}

/** The value of the cached answer; one that can't be read counts as none. */
export function readCachedValue<T>(spec: DiskCacheSpec<T>, signature: string, offline: boolean): { value: T } | undefined {
  const entry = readDiskCache(spec.name, signature)
  if (!entry) return undefined
  try {
    const value = spec.read(entry.answer, { writtenAt: entry.writtenAt, offline })
    return value === undefined ? undefined : { value }
  } catch {
    return undefined
  }
}

/** Fetches and keeps the answer; without network the kept one serves, marked as offline. */
export async function fetchWithDiskCache<T>(
  spec: DiskCacheSpec<T>, signature: string, fetch: () => Promise<JsonObject>, isCurrent: () => boolean = () => true,
): Promise<T | undefined> {
  let answer: JsonObject
  try {
    answer = await fetch()
  } catch (error) {
    const cached = isNetworkError(error) ? readCachedValue(spec, signature, true) : undefined
    if (cached) return cached.value
    throw error
  }
  const value = spec.read(answer, undefined)
  // Whoever signed out while the answer was on its way leaves no entry behind.
  if (isCurrent()) void writeDiskCache(spec.name, signature, answer)
  return value
}
