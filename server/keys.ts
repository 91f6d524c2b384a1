import { createHash, createHmac, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { jwtVerify, SignJWT } from 'jose'
import { Refusal } from './http.ts'
import type { Identity } from './database.ts'

export interface Keys {
  /** The public key that every client sends. */
  anon: string
  /** The key past all row-level security, for tests and scripts. */
  service: string
  sign: (claims: Record<string, unknown>, lifetimeSeconds: number) => Promise<string>
  /** The claims of a token of this backend; undefined when it is another's, altered or too old. */
  read: (token: string) => Promise<Record<string, unknown> | undefined>
  /** Proof that an address was issued here. */
  seal: (text: string) => string
}

/** Made at the first start and kept beside the data, so that sessions outlive a restart. */
export function readSecret(folder: string): Uint8Array {
  const path = join(folder, 'secret')
  if (!existsSync(path)) {
    mkdirSync(folder, { recursive: true })
    writeFileSync(path, randomBytes(32).toString('hex'), { mode: 0o600 })
  }
  return Buffer.from(readFileSync(path, 'utf8').trim(), 'hex')
}

export async function createKeys(secret: Uint8Array): Promise<Keys> {
  const signed = (claims: Record<string, unknown>) =>
    new SignJWT(claims).setProtectedHeader({ alg: 'HS256', typ: 'JWT' }).sign(secret)
  // Without the time of their making: the same secret always gives the same two keys.
  const project = (role: string) => signed({ iss: 'quorvel', ref: 'local-quorvel-backend', role, iat: 1767225600, exp: 2082758400 })
  return {
    anon: await project('anon'),
    service: await project('service_role'),
    sign: (claims, lifetimeSeconds) => {
      const now = Math.floor(Date.now() / 1000)
      return signed({ ...claims, iat: now, exp: now + lifetimeSeconds })
    },
    read: async (token) => {
      try {
        return (await jwtVerify(token, secret, { algorithms: ['HS256'] })).payload
      } catch {
        return undefined
      }
    },
    seal: (text) => createHmac('sha256', secret).update(text).digest('base64url'),
  }
}

export const newToken = (): string => randomBytes(24).toString('base64url')
export const hashToken = (token: string): string => createHash('sha256').update(token).digest('hex')

export function identityOf(claims: Record<string, unknown>): Identity | undefined {
  const { role } = claims
  return role === 'anon' || role === 'authenticated' || role === 'service_role' ? { role, claims } : undefined
}

/** Who is asking: every request carries a key of the project, and a session's token once somebody is signed in. */
export async function identify(request: Request, url: URL, keys: Keys): Promise<Identity> {
  const apikey = request.headers.get('apikey') ?? url.searchParams.get('apikey')
  if (apikey === null) {
    throw new Refusal(401, { message: 'No API key found in request', hint: 'No `apikey` request header or url param was found.' })
  }
  const project = await keys.read(apikey)
  if (!project) throw new Refusal(401, { message: 'Invalid API key', hint: 'Double check the anon or service key.' })
  const token = /^Bearer (.+)$/i.exec(request.headers.get('authorization') ?? '')?.[1]
  const identity = identityOf(token === undefined ? project : await keys.read(token) ?? {})
  if (!identity) throw new Refusal(401, { code: 'PGRST301', message: 'JWT expired or invalid', details: null, hint: null })
  return { ...identity, language: request.headers.get('accept-language') ?? undefined }
}
