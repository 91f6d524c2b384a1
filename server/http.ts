import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'

export type Handler = (request: Request, url: URL) => Promise<Response> | Response

const largestBody = 12 * 1024 * 1024

/** What a handler throws to end the request with an answer that is no success. */
export class Refusal extends Error {
  override name = 'Refusal'
  readonly status: number
  readonly body: object

  constructor(status: number, body: object) {
    super(JSON.stringify(body))
    this.status = status
    this.body = body
  }
}

export const json = (value: unknown, status = 200): Response => jsonText(JSON.stringify(value), status)

/** For JSON that the database wrote: parsing it here would spoil large numbers. */
export const jsonText = (text: string, status = 200): Response =>
  new Response(text, { status, headers: { 'content-type': 'application/json; charset=utf-8' } })

export const empty = (status = 204): Response => new Response(null, { status })

export const redirect = (address: string): Response => new Response(null, { status: 303, headers: { location: address } })

/** What the database can't keep: deep nesting, a null character, half a character. */
const isStorable = (value: unknown, levels = 100): boolean => {
  if (typeof value === 'string') return !/[\0\p{Surrogate}]/u.test(value)
  if (typeof value !== 'object' || value === null) return true
  return levels > 0 && Object.entries(value).flat().every((part) => isStorable(part, levels - 1))
}

export async function readJsonObject(request: Request): Promise<Record<string, unknown>> {
  const text = await request.text()
  try {
    const value: unknown = text === '' ? {} : JSON.parse(text)
    const isObject = typeof value === 'object' && value !== null && !Array.isArray(value)
    if (isObject && isStorable(value)) return value as Record<string, unknown>
  } catch {
    // Answered below.
  }
  throw new Refusal(400, { code: 'PGRST102', message: 'The body is no proper JSON object', details: null, hint: null })
}

/** Pages of any origin may ask: what a caller may see depends on its token only, never on a cookie. */
const corsHeaders = {
  'access-control-allow-origin': '*',
  'access-control-expose-headers': 'x-quorvel-maintenance, content-range, content-length',
}

/** A web server over the standard Request and Response. Handlers never see a preflight request. */
export function serve(handler: Handler): Server {
  return createServer((incoming, outgoing) => {
    void answer(handler, incoming).then((response) => send(response, incoming, outgoing)).catch((error: unknown) => {
      console.error(error)
      outgoing.destroy()
    })
  })
}

async function answer(handler: Handler, incoming: IncomingMessage): Promise<Response> {
  if (incoming.method === 'OPTIONS') {
    return new Response(null, { status: 204, headers: {
      'access-control-allow-methods': 'GET, HEAD, POST, PUT, PATCH, DELETE',
      'access-control-allow-headers': incoming.headers['access-control-request-headers'] ?? '',
      'access-control-max-age': '7200',
    } })
  }
  try {
    const hasBody = incoming.method !== 'GET' && incoming.method !== 'HEAD'
    const request = readRequest(incoming, hasBody ? await readBody(incoming) : undefined)
    return await handler(request, new URL(request.url))
  } catch (error) {
    if (error instanceof Refusal) return json(error.body, error.status)
    console.error(error)
    return json({ code: '500', message: 'The server failed', details: null, hint: null }, 500)
  }
}

function readRequest({ url = '/', method, headers }: IncomingMessage, body: Uint8Array<ArrayBuffer> | undefined): Request {
  const fields = Object.entries(headers).map(([name, value]): [string, string] => [name, String(value)])
  try {
    return new Request(new URL(url, `http://${headers.host ?? 'localhost'}`), { method, headers: fields, body })
  } catch {
    throw new Refusal(400, { message: 'Malformed request' })
  }
}

async function readBody(incoming: IncomingMessage): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of incoming as AsyncIterable<Buffer>) {
    size += part.length
    // The rest is read, too, but not kept: browsers only see an answer once they have sent everything.
    if (size <= largestBody) parts.push(part)
  }
  if (size > largestBody) throw new Refusal(413, { statusCode: '413', error: 'Payload too large', message: 'The body is too large' })
  return new Uint8Array(Buffer.concat(parts))
}

async function send(response: Response, incoming: IncomingMessage, outgoing: ServerResponse): Promise<void> {
  outgoing.writeHead(response.status, { ...corsHeaders, ...Object.fromEntries(response.headers) })
  outgoing.end(incoming.method === 'HEAD' ? undefined : Buffer.from(await response.arrayBuffer()))
}
