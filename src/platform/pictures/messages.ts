import { IconCropException, ImageDecodeException, type IconCropReason } from '../../core/appErrors.ts'
import type { PictureJobs } from './jobs.ts'

export interface JobRequest {
  readonly name: keyof PictureJobs
  readonly args: readonly unknown[]
}

export type JobAnswer = { readonly result: unknown } | { readonly failure: JobFailure }

/** An error loses its class on the way between threads, so it travels as a description. */
export type JobFailure =
  | { readonly kind: 'undecodable' }
  | { readonly kind: 'noIcon'; readonly reason: IconCropReason }
  | { readonly kind: 'other'; readonly text: string }

export function describeFailure(error: unknown): JobFailure {
  if (error instanceof ImageDecodeException) return { kind: 'undecodable' }
  if (error instanceof IconCropException) return { kind: 'noIcon', reason: error.reason }
  return { kind: 'other', text: String(error) }
}

export function errorOf(failure: JobFailure): Error {
  if (failure.kind === 'undecodable') return new ImageDecodeException()
  if (failure.kind === 'noIcon') return new IconCropException(failure.reason)
  return new Error(failure.text)
}
