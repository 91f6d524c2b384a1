/** No answer reached the device: no network, a broken connection or a time-out. */
export class NetworkError extends Error {
  override name = 'NetworkError'
}

/** The database refused: `message` and `hint` hold code words, `details` a text with numbers. */
export class BackendError extends Error {
  override name = 'BackendError'
  readonly code: string
  readonly details: unknown
  readonly hint: string

  constructor(fields: { message: string; code?: string; details?: unknown; hint?: string }) {
    super(fields.message)
    this.code = fields.code ?? ''
    this.details = fields.details ?? null
    this.hint = fields.hint ?? ''
  }
}

/** The authentication service refused. */
export class AuthServiceError extends Error {
  override name = 'AuthServiceError'
  readonly status: number | undefined

  constructor(message: string, status?: number) {
    super(message)
    this.status = status
  }
}

/** The file storage refused. */
export class StorageServiceError extends Error {
  override name = 'StorageServiceError'
  readonly status: number | undefined

  constructor(message: string, status?: number) {
    super(message)
    this.status = status
  }
}

/** An answer or a stored value has another shape than it must have. */
export class FormatError extends Error {
  override name = 'FormatError'
}

export const isNetworkError = (error: unknown): boolean => error instanceof NetworkError

/**
 * Whether a call that failed so may have been done all the same: its answer didn't arrive, a gateway answered with its own
 * 502 or 504 while the database was at work, or the gateway lost the database on the way.
 */
export const isOutcomeUnknown = (error: unknown): boolean =>
  isNetworkError(error) || (error instanceof BackendError && /^(5\d\d|08...|PGRST001)$/.test(error.code))

/** The device's debug log: one line, what was tried and how it failed. */
export function logFailure(operation: string, error: unknown): void {
  console.debug(`${operation} lỗi: ${error instanceof Error ? error.message || error.name : String(error)}`)
}
