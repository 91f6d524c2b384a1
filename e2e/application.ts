import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'
import type { Backend } from '../server/backend.ts'

const folder = join(import.meta.dirname, '..', process.env.JOURNEYS_BUILD ?? 'dist/journeys')
const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8', '.js': 'text/javascript', '.css': 'text/css',
  '.svg': 'image/svg+xml', '.png': 'image/png', '.webp': 'image/webp', '.mp3': 'audio/mpeg', '.json': 'application/json',
}

/** Serves the built application so that it talks to this backend. */
export async function serveApplication(backend: () => Backend) {
  const load = async (name: string): Promise<Buffer> => {
    const file = await readFile(join(folder, name))
    if (!name.endsWith('.js')) return file
    return Buffer.from(file.toString().replaceAll('http://backend.invalid', backend().url).replaceAll('anon.key.placeholder', backend().anonKey))
  }
  // Changed once, so that a large file is served as fast as a small one.
  const files = new Map<string, Promise<Buffer>>()
  const server = createServer(async (request, response) => {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname
    const name = extname(path) === '' ? '/index.html' : path
    try {
      const file = files.get(name) ?? load(name)
      files.set(name, file)
      const body = await file
      response.writeHead(200, { 'content-type': types[extname(name)] ?? 'application/octet-stream' }).end(body)
    } catch {
      response.writeHead(404).end()
    }
  })
  await new Promise<void>((done) => { server.listen(0, 'localhost', done) })
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    close: () => { server.closeAllConnections(); server.close() },
  }
}
