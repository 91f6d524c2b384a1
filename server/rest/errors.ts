import { Refusal } from '../http.ts'
import type { Identity } from '../database.ts'

const statusOfCode: Record<string, number> = {
  '23503': 409, '23505': 409, '25006': 405, '42883': 404, '42P01': 404, P0001: 400,
}
const statusOfClass: Record<string, number> = {
  '08': 503, '09': 500, '25': 500, '28': 403, '2D': 500, '38': 500, '39': 500, '3B': 500, '40': 500, '53': 503, '54': 500,
  '55': 500, '57': 500, '58': 500, F0: 500, HV: 500, P0: 500, XX: 500,
}

/** A database error as the caller gets it; anything else stays what it is. */
export function databaseRefusal(error: unknown, identity: Identity): unknown {
  if (!(error instanceof Error) || !('code' in error) || typeof error.code !== 'string') return error
  const { code, message } = error
  const text = (name: 'detail' | 'hint') => (name in error ? (error as Record<string, unknown>)[name] ?? null : null)
  const denied = code === '42501' ? (identity.role === 'anon' ? 401 : 403) : undefined
  const status = denied ?? statusOfCode[code] ?? statusOfClass[code.slice(0, 2)] ?? 400
  if (status >= 500) console.error(error)
  return new Refusal(status, { code, message, details: text('detail'), hint: text('hint') })
}

export const restRefusal = (status: number, code: string, message: string, details: string | null = null): Refusal =>
  new Refusal(status, { code, message, details, hint: null })
