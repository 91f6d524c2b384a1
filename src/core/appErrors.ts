import { formatTimeDayMonth } from './formats.ts'

/** `detail` is what the image service or the failed transfer said; `cause` is the error behind it. */
export type CloudinaryError =
  | 'badResponse' // an answer without the expected keys
  | 'rejected' // a 4xx refusal other than 429
  | 'failed' // the transfer broke, or anything else
  | 'limit' // 429: too many uploads today

export class CloudinaryException extends Error {
  override name = 'CloudinaryException'
  readonly code: CloudinaryError
  readonly status: number | undefined
  readonly detail: string | undefined

  constructor(code: CloudinaryError, options: { status?: number; detail?: string; cause?: unknown } = {}) {
    const { status, detail, cause } = options
    super(`CloudinaryException(${code}${status === undefined ? '' : ` ${status}`}${suffix(detail)})`, { cause })
    this.code = code
    this.status = status
    this.detail = detail
  }
}

/** Picked bytes are no picture that this device can read. */
export class ImageDecodeException extends Error {
  override name = 'ImageDecodeException'
  override message = 'ImageDecodeException'
}

/** An operation needs the signed-in user's id, and nobody is signed in. */
export class NotSignedInException extends Error {
  override name = 'NotSignedInException'
  override message = 'NotSignedInException'
}

export type IconCropReason = 'unreadable' | 'notPortrait' | 'notFound' | 'monochrome'

/** No icon could be cut out of a store screenshot. */
export class IconCropException extends Error {
  override name = 'IconCropException'
  readonly reason: IconCropReason

  constructor(reason: IconCropReason) {
    super(`IconCropException(${reason})`)
    this.reason = reason
  }
}

/** A compact entry of the today bundle has no cached full entry to grow from. */
export class TodayLiteMiss extends Error {
  override name = 'TodayLiteMiss'

  constructor(detail: string) {
    super(`TodayLiteMiss(${detail})`)
  }
}

export type AuthFailureCode =
  | 'googleCanceled' | 'googleConfig' | 'googleUiUnavailable' | 'googleOther' | 'googleNotReady'
  | 'invalidCredentials' | 'emailNotConfirmed' | 'emailRegistered' | 'passwordTooShort' | 'rateLimited'
  | 'invalidEmail' | 'audienceMismatch' | 'raw'

export class AuthFailure extends Error {
  override name = 'AuthFailure'
  readonly code: AuthFailureCode
  readonly detail: string | undefined
  /** The user cancelled: no message is shown. */
  readonly silent: boolean
  /** The screen offers to sign in through the browser. */
  readonly browserFallback: boolean

  constructor(
    code: AuthFailureCode,
    options: { detail?: string; silent?: boolean; browserFallback?: boolean; cause?: unknown } = {},
  ) {
    super(`AuthFailure(${code}${suffix(options.detail)})`, { cause: options.cause })
    this.code = code
    this.detail = options.detail
    this.silent = options.silent ?? false
    this.browserFallback = options.browserFallback ?? false
  }
}

/** A screenshot was taken longer before now than a report allows. Images count from 1. */
export class ReportImageTooOld extends Error {
  override name = 'ReportImageTooOld'
  readonly number: number
  readonly takenAt: Date
  readonly limitHours: number

  constructor(number: number, takenAt: Date, limitHours: number) {
    super(`ReportImageTooOld(#${number}, ${formatTimeDayMonth(takenAt)}, > ${limitHours}h)`)
    this.number = number
    this.takenAt = takenAt
    this.limitHours = limitHours
  }
}

const suffix = (detail: string | undefined): string => (detail === undefined ? '' : `: ${detail}`)
