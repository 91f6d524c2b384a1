import { AuthServiceError, BackendError, FormatError } from '../core/backendErrors.ts'
import { maintenanceNotice } from './maintenance.ts'

const transientCodes = new Set(['PGRST000', 'PGRST001', 'PGRST002', 'PGRST003', '57014', '40001', '40P01'])

function isRetryablePostgrestError({ code }: BackendError): boolean {
  if (/^\d{3}$/.test(code)) return Number(code) >= 500 || code === '408' || code === '429'
  return transientCodes.has(code) || /^(08|53|57P)/.test(code)
}

/**
 * The wait before a call is sent again that the database undid as a whole, because it got in another one's way. That is
 * safe for a write, too.
 */
export function undoneCallDelay(repeats: number, { code }: BackendError): number | undefined {
  if (repeats >= 3 || (code !== '40001' && code !== '40P01')) return undefined
  return 50 * 2 ** repeats * (1 + Math.random())
}

/** The same answer would be as wrong the next time. */
const isLasting = (error: unknown) =>
  [FormatError, TypeError, RangeError, ReferenceError, SyntaxError].some((kind) => error instanceof kind)

/** The wait before a failed read is tried again, or none. A read is tried at most four times. */
export function defaultRetryPolicy(retries: number, error: unknown): number | undefined {
  if (retries >= 3 || isLasting(error) || maintenanceNotice.get()) return undefined
  if (error instanceof BackendError && !isRetryablePostgrestError(error)) return undefined
  if (error instanceof AuthServiceError) return undefined
  return 500 * 2 ** retries
}

export const shouldRetry = (retries: number, error: unknown): boolean => defaultRetryPolicy(retries, error) !== undefined
export const retryDelay = (retries: number, error: unknown): number => defaultRetryPolicy(retries, error) ?? 0
