import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Database, Identity, Query } from './database.ts'
import { json, readJsonObject, Refusal } from './http.ts'
import { identify, type Keys } from './keys.ts'

interface StoredObject {
  id: string
  name: string
  metadata: { mimetype?: string; cacheControl?: string; size?: number } | null
}

/** The service always answers 400 and tells the true status in the body. */
const refusal = (status: number, error: string, message: string) =>
  new Refusal(400, { statusCode: String(status), error, message })

const notFound = () => refusal(404, 'not_found', 'Object not found')

/** Rights are those of the rows in storage.objects. The files bear their rows' ids, so that no name becomes a path. */
export async function storageService(database: Database, keys: Keys, folder: string) {
  mkdirSync(folder, { recursive: true })
  const fileOf = (id: string) => join(folder, id)
  await database.listen('storage_removed', (id) => rmSync(fileOf(id), { force: true }))

  const withRights = async <Answer>(identity: Identity, run: (query: Query) => Promise<Answer>): Promise<Answer> => {
    try {
      return await database.as(identity, run)
    } catch (error) {
      if (error instanceof Error && 'code' in error && error.code === '42501') throw refusal(403, 'Unauthorized', error.message)
      throw error
    }
  }

  const upload = async (identity: Identity, bucketId: string, name: string, request: Request, overwrite: boolean) => {
    const [bucket] = await database.sql<{ file_size_limit: number | null; allowed_mime_types: string[] | null }>(
      'select file_size_limit::float, allowed_mime_types from storage.buckets where id = $1', [bucketId])
    if (!bucket) throw refusal(404, 'Bucket not found', 'Bucket not found')
    const { bytes, type, cacheControl } = await readUpload(request)
    if (bytes.length > (bucket.file_size_limit ?? Infinity)) {
      throw refusal(413, 'Payload too large', 'The object exceeded the maximum allowed size')
    }
    if (bucket.allowed_mime_types && !bucket.allowed_mime_types.includes(type)) {
      throw refusal(415, 'invalid_mime_type', `mime type ${type} is not supported`)
    }
    if (!/^[^/]+(\/[^/]+)*$/.test(name)) throw refusal(400, 'InvalidKey', `Invalid key: ${name}`)

    return withRights(identity, async (query) => {
      const metadata = JSON.stringify({ mimetype: type, cacheControl, size: bytes.length })
      const [object] = await query<StoredObject>(
        `insert into storage.objects (bucket_id, name, owner_id, metadata) values ($1, $2, $3, $4)
         on conflict (bucket_id, name) do ${overwrite ? 'update set metadata = excluded.metadata, updated_at = now()' : 'nothing'}
         returning id`, [bucketId, name, identity.claims.sub ?? null, metadata])
      if (!object) throw refusal(409, 'Duplicate', 'The resource already exists')
      // Whole at once: a reader never meets half a file.
      writeFileSync(`${fileOf(object.id)}.new`, bytes)
      renameSync(`${fileOf(object.id)}.new`, fileOf(object.id))
      return json({ Id: object.id, Key: `${bucketId}/${name}` })
    })
  }

  const find = 'select id, name, metadata from storage.objects where bucket_id = $1 and name = $2'

  const give = async (object: StoredObject | undefined) => {
    if (!object) throw notFound()
    const bytes = await readFile(fileOf(object.id)).catch(() => { throw notFound() })
    const { mimetype = 'application/octet-stream', cacheControl = 'no-cache' } = object.metadata ?? {}
    return new Response(new Uint8Array(bytes), { headers: {
      'content-type': mimetype, 'cache-control': cacheControl, 'x-content-type-options': 'nosniff',
    } })
  }

  const givePublic = async (bucket: string, name: string) => {
    const [object] = await database.sql<StoredObject>(
      `${find} and bucket_id in (select id from storage.buckets where public)`, [bucket, name])
    return give(object)
  }

  const giveSigned = async (bucket: string, name: string, token: string) => {
    if ((await keys.read(token))?.url !== `${bucket}/${name}`) {
      throw refusal(400, 'InvalidJWT', 'The signed address is invalid or has expired')
    }
    return give((await database.sql<StoredObject>(find, [bucket, name]))[0])
  }

  const sign = async (identity: Identity, bucket: string, name: string, request: Request) => {
    const { expiresIn } = await readJsonObject(request)
    const [object] = await withRights(identity, (query) => query<StoredObject>(find, [bucket, name]))
    if (!object) throw notFound()
    const path = [bucket, ...name.split('/')].map(encodeURIComponent).join('/')
    const token = await keys.sign({ url: `${bucket}/${name}` }, Number(expiresIn) || 60)
    return json({ signedURL: `/object/sign/${path}?token=${token}` })
  }

  /** The files right below a folder. */
  const list = async (identity: Identity, bucket: string, request: Request) => {
    const { prefix, limit, offset, sortBy } = await readJsonObject(request)
    const start = String(prefix ?? '').replace(/\/*$/, '/').replace(/^\/$/, '')
    const descending = typeof sortBy === 'object' && sortBy !== null && 'order' in sortBy && sortBy.order === 'desc'
    return json(await withRights(identity, (query) => query(
      `select substr(name, length($2::text) + 1) as name, id, created_at, updated_at, metadata from storage.objects
       where bucket_id = $1 and starts_with(name, $2) and strpos(substr(name, length($2::text) + 1), '/') = 0
       order by name ${descending ? 'desc' : 'asc'} limit $3 offset $4`,
      [bucket, start, Number(limit ?? 100), Number(offset ?? 0)])))
  }

  const remove = async (identity: Identity, bucket: string, request: Request) => {
    const { prefixes } = await readJsonObject(request)
    return json(await withRights(identity, (query) => query(
      'delete from storage.objects where bucket_id = $1 and name = any ($2) returning id, bucket_id, name, metadata',
      [bucket, Array.isArray(prefixes) ? prefixes.map(String) : []])))
  }

  return async (path: string[], request: Request, url: URL): Promise<Response> => {
    const [, way = '', ...rest] = path
    const { method } = request
    if (path[0] !== 'object') throw refusal(404, 'not_found', 'Route not found')
    const [bucketBelow = '', ...below] = rest
    const reading = method === 'GET' || method === 'HEAD'
    if (reading && way === 'public') return givePublic(bucketBelow, below.join('/'))
    if (reading && way === 'sign') return giveSigned(bucketBelow, below.join('/'), url.searchParams.get('token') ?? '')

    const identity = await identify(request, url, keys)
    if (method === 'POST' && way === 'sign') return sign(identity, bucketBelow, below.join('/'), request)
    if (method === 'POST' && way === 'list') return list(identity, bucketBelow, request)
    if (method === 'DELETE') return remove(identity, way, request)
    if (method === 'POST') return upload(identity, way, rest.join('/'), request, request.headers.get('x-upsert') === 'true')
    if (method === 'PUT') return upload(identity, way, rest.join('/'), request, true)
    const [bucket, name] = way === 'authenticated' ? [bucketBelow, below.join('/')] : [way, rest.join('/')]
    return give((await withRights(identity, (query) => query<StoredObject>(find, [bucket, name])))[0])
  }
}

/** Bytes come bare, blobs as a form. */
async function readUpload(request: Request): Promise<{ bytes: Uint8Array; type: string; cacheControl: string }> {
  const type = request.headers.get('content-type') ?? ''
  if (!type.startsWith('multipart/form-data')) {
    const cacheControl = request.headers.get('cache-control') ?? 'no-cache'
    return { bytes: new Uint8Array(await request.arrayBuffer()), type: type.split(';')[0] ?? '', cacheControl }
  }
  const form = await request.formData()
  const file = form.get('')
  if (!(file instanceof Blob)) throw refusal(400, 'invalid_request', 'The form holds no file')
  const seconds = Number(form.get('cacheControl') ?? 3600)
  return { bytes: new Uint8Array(await file.arrayBuffer()), type: file.type, cacheControl: `max-age=${seconds}` }
}
