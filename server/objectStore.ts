/*
 * Gives signed-in members sealed addresses for uploading pictures, keeps the files in a local
 * folder and serves them. `answer` makes a key and seals it with size, type and expiry; the later
 * PUT reaches `put` through `serveObject`, which compares that seal with what really arrived.
 * Requests other than PUT read the file. Keys must match one strict pattern before they become a
 * path. The daily counts live in memory, and the database is asked for nothing but removed
 * accounts, whose icons and reports are deleted.
 */
import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Database } from './database.ts'
import { json, readJsonObject, Refusal } from './http.ts'
import { identify, type Keys } from './keys.ts'

/**
 * 2 MiB, that is 2 x 1,024 x 1,024 bytes.
 */
const largestFile = 2_097_152
const uploadSeconds = 15 * 60
/**
 * Read in both directions, type to extension for new keys and back when serving, so the extensions
 * must differ. A new one must be added to keyPattern, too.
 */
const extensions = new Map([['image/jpeg', 'jpg'], ['image/png', 'png'], ['image/webp', 'webp']])
const folders = ['icons', 'reports', 'payments']
const uuid = '[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}'
/**
 * Leaves no room for "..", so a key can't lead out of the folder. It also rejects the names of
 * unfinished files, which go on after the extension.
 */
const keyPattern = new RegExp(`^(?:${folders.join('|')})/${uuid}/${uuid}\\.(jpg|png|webp)$`)

export interface ObjectStoreOptions {
  database: Database
  keys: Keys
  url: string
  folder: string
  /** Files that one member may upload in a day. */
  dailyUploads: number
}

const refusal = (status: number, error: string) => new Refusal(status, { error })

/**
 * Pictures of reports, apps and transfers. The function `r2-upload-url` gives out addresses that take one file of an
 * announced size and type; whoever knows a key reads the file.
 */
export async function objectStore({ database, keys, url: backendUrl, folder, dailyUploads }: ObjectStoreOptions) {
  let day = ''
  let uploads = new Map<string, number>()

  /** Proofs of payments outlive the account. */
  const removeFilesOfRemovedAccounts = async () => {
    for (const { user_id: user } of await database.sql<{ user_id: string }>('select user_id from removed_accounts')) {
      await Promise.all(['icons', 'reports'].map((place) => rm(join(folder, place, user), { recursive: true, force: true })))
      // Comes after the deletion of the files, so a failure leaves the row for the next run.
      // Repeating is harmless, because `force` accepts missing folders.
      await database.sql('delete from removed_accounts where user_id = $1', [user])
    }
  }
  const cleanUp = () => { removeFilesOfRemovedAccounts().catch((error: unknown) => console.error(error)) }
  // Listens before the first run, so no removal falls between the two. The first run covers
  // accounts removed while the server was down.
  await database.listen('account_removed', cleanUp)
  cleanUp()

  const countUploads = (user: string, count: number) => {
    // The day changes at 20:00 UTC: 21:30 UTC plus four hours is already the next date.
    const today = new Date(Date.now() + 4 * 3_600_000).toISOString().slice(0, 10)
    if (today !== day) [day, uploads] = [today, new Map()]
    const total = (uploads.get(user) ?? 0) + count
    // Thrown before the new total is stored: with a limit of 20 and 18 used, three more are
    // refused, but two still fit.
    if (total > dailyUploads) throw refusal(429, 'too many uploads today')
    uploads.set(user, total)
  }

  const slot = (place: string, user: string, size: unknown, type = 'image/jpeg') => {
    const extension = extensions.get(type)
    if (extension === undefined) throw refusal(400, 'unsupported image type')
    if (typeof size !== 'number' || !Number.isInteger(size) || size <= 0) throw refusal(400, 'bad size')
    if (size > largestFile) throw refusal(413, 'image too large')
    const key = `${place}/${user}/${randomUUID()}.${extension}`
    const url = `${backendUrl}/objects/${key}`
    const expires = Math.floor(Date.now() / 1000) + uploadSeconds
    const seal = keys.seal(`${key} ${size} ${type} ${expires}`)
    return { key, url, put_url: `${url}?${new URLSearchParams({ expires: String(expires), seal })}` }
  }

  const answer = async (request: Request, url: URL): Promise<Response> => {
    const { claims } = await identify(request, url, keys)
    if (request.method !== 'POST' || typeof claims.sub !== 'string') throw refusal(401, 'not signed in')
    const user = claims.sub
    const { action, sizes, size, type, kind } = await readJsonObject(request)
    switch (action) {
      case undefined: {
        if (!Array.isArray(sizes) || sizes.length < 1 || sizes.length > 10) throw refusal(400, 'bad sizes')
        const items = sizes.map((each) => slot('reports', user, each))
        countUploads(user, items.length)
        return json({ store: 'r2', items })
      }
      case 'icon': {
        // String() turns a missing type into 'undefined', which is refused; passing undefined
        // itself would select the JPEG default.
        const item = slot('icons', user, size, String(type))
        countUploads(user, 1)
        return json(item)
      }
      case 'vnd_proof': {
        if (!['escrow', 'owner_pay', 'donate'].includes(String(kind))) throw refusal(400, 'bad kind')
        const { key, put_url } = slot('payments', user, size)
        countUploads(user, 1)
        return json({ key, put_url })
      }
      default:
        throw refusal(400, 'unknown action')
    }
  }

  const put = async (key: string, request: Request, url: URL): Promise<Response> => {
    const bytes = new Uint8Array(await request.arrayBuffer())
    const expires = url.searchParams.get('expires') ?? ''
    // Must join the same parts in the same order as `slot`. The length is that of the received
    // bytes, so a body of another size breaks the seal.
    const seal = keys.seal(`${key} ${bytes.length} ${request.headers.get('content-type') ?? ''} ${expires}`)
    if (seal !== url.searchParams.get('seal') || Number(expires) * 1000 < Date.now()) throw refusal(403, 'SignatureDoesNotMatch')
    const path = join(folder, key)
    // The first file stays: a screenshot can't be exchanged once the owner of its app has seen it.
    if (existsSync(path)) return new Response(null, { status: 200 })
    await mkdir(dirname(path), { recursive: true })
    // Written under another name and then renamed, so no reader meets half a file.
    const unfinished = `${path}.${randomUUID()}`
    await writeFile(unfinished, bytes)
    await rename(unfinished, path)
    return new Response(null, { status: 200 })
  }

  const read = async (key: string, extension: string | undefined): Promise<Response> => {
    const type = [...extensions].find(([, candidate]) => candidate === extension)?.[0] ?? ''
    const bytes = await readFile(join(folder, key)).catch(() => { throw refusal(404, 'NoSuchKey') })
    return new Response(new Uint8Array(bytes), { headers: {
      'content-type': type, 'cache-control': 'public, max-age=31536000, immutable', 'x-content-type-options': 'nosniff',
    } })
  }

  const serveObject = (key: string, request: Request, url: URL): Promise<Response> => {
    const match = keyPattern.exec(key)
    if (!match) throw refusal(404, 'NoSuchKey')
    if (request.method === 'PUT') return put(key, request, url)
    return read(key, match[1])
  }

  return { answer, serveObject }
}
