import { CloudinaryException } from '../core/appErrors.ts'
import { logFailure, NetworkError } from '../core/backendErrors.ts'
import { wait } from '../core/concurrency.ts'
import { isObject, type JsonObject } from '../core/json.ts'
import { type VndProofKind, wireTextOf } from '../core/kinds.ts'
import { sniffImageMimeType } from '../platform/pictures/sniff.ts'
import { backendClient, request } from './client.ts'

/** A place in the object store that the backend reserved for one file. */
export interface UploadSlot {
  key: string
  /** The public address of the file. */
  url: string
  put_url: string
}

export interface UploadedImage {
  key: string
  url: string
}

type Bytes = Uint8Array<ArrayBuffer>

const functionName = 'r2-upload-url'

async function askForSlots(body: JsonObject): Promise<JsonObject> {
  let answer: unknown
  try {
    answer = await request(async () => {
      const { data, error } = await (await backendClient()).functions.invoke(functionName, { body })
      if (error) throw error
      return data
    })
  } catch (error) {
    throw await uploadRefusal(error)
  }
  if (isObject(answer)) return answer
  throw new CloudinaryException('badResponse')
}

async function uploadRefusal(error: unknown): Promise<CloudinaryException> {
  const { FunctionsHttpError } = await import('@supabase/supabase-js')
  if (!(error instanceof FunctionsHttpError)) {
    return new CloudinaryException('failed', { detail: error instanceof Error ? error.message : String(error), cause: error })
  }
  const response = error.context as Response
  const details = await response.text().catch(() => '')
  if (response.status === 429) return new CloudinaryException('limit', { status: 429 })
  return response.status >= 400 && response.status < 500
    ? new CloudinaryException('rejected', { status: response.status, detail: details })
    : new CloudinaryException('failed', { detail: `HTTP ${response.status}: ${details}` })
}

function readSlot<Key extends keyof UploadSlot>(value: unknown, keys: readonly Key[]): Pick<UploadSlot, Key> {
  if (isObject(value) && keys.every((key) => typeof value[key] === 'string')) return value as unknown as Pick<UploadSlot, Key>
  throw new CloudinaryException('badResponse')
}

export async function uploadAppIcon(bytes: Bytes): Promise<UploadedImage> {
  const type = sniffImageMimeType(bytes)
  if (!type) throw new CloudinaryException('rejected', { status: 400, detail: 'unsupported image type' })
  const slot = readSlot(await askForSlots({ action: 'icon', size: bytes.length, type }), ['key', 'url', 'put_url'])
  await put(slot.put_url, bytes, { type, log: 'R2 icon PUT' })
  return { key: slot.key, url: slot.url }
}

/** One slot for each screenshot of a report, in their order. */
export async function requestUploadSlots(files: readonly Bytes[]): Promise<UploadSlot[]> {
  const { store, items } = await askForSlots({ sizes: files.map((file) => file.length) })
  if (store !== 'r2' || !Array.isArray(items) || items.length !== files.length) throw new CloudinaryException('badResponse')
  return items.map((item) => readSlot(item, ['key', 'url', 'put_url']))
}

export async function putImageWithRetry(slot: UploadSlot, jpeg: Bytes): Promise<UploadedImage> {
  await put(slot.put_url, jpeg, { type: 'image/jpeg', withBody: true })
  return { key: slot.key, url: slot.url }
}

/** Answers the key under which the backend knows the screenshot of the transfer. */
export async function uploadTransferProof(kind: VndProofKind, ref: string, jpeg: Bytes): Promise<string> {
  const answer = await askForSlots({ action: 'vnd_proof', kind: wireTextOf(kind), ref, size: jpeg.length })
  const slot = readSlot(answer, ['key', 'put_url'])
  await put(slot.put_url, jpeg, { type: 'image/jpeg', log: 'R2 vnd_proof PUT' })
  return slot.key
}

interface PutOptions {
  type: string
  /** Report screenshots tell what the store answered. */
  withBody?: boolean
  log?: string
}

/** Three attempts; a refusal (4xx) ends them at once. Putting the same file twice does no harm. */
async function put(address: string, body: Bytes, { type, withBody = false, log }: PutOptions): Promise<void> {
  let failure = ''
  let cause: unknown
  for (const pause of [0, 1_000, 2_000]) {
    if (pause > 0) await wait(pause)
    try {
      const response = await fetch(address, {
        method: 'PUT', body, headers: { 'Content-Type': type }, signal: AbortSignal.timeout(60_000),
      })
      if (response.ok) return
      failure = `HTTP ${response.status}${withBody ? `: ${(await response.text()).slice(0, 200)}` : ''}`
      cause = undefined
      if (response.status >= 400 && response.status < 500) break
    } catch (error) {
      failure = error instanceof Error ? error.message : String(error)
      cause = new NetworkError(failure, { cause: error })
    }
  }
  if (log) logFailure(log, failure)
  throw new CloudinaryException('failed', { detail: failure, cause })
}
