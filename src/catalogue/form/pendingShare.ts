import { atom } from 'jotai'
import type { Scope } from '../../backend/scope.ts'
import type { PendingCapture } from './pendingCapture.ts'

/** What was shared into the application and waits for the app form, which takes it once. */
export interface PendingShare {
  /** Stays the same while more is added to the share. */
  readonly id: number
  readonly packageName?: string
  readonly title?: string
  readonly iconUrl?: string
  /** "screenshot": cut out of a picture of the store's page. */
  readonly iconSource?: 'user' | 'screenshot'
  /** The upload of the shared picture, while it runs. */
  readonly iconUpload?: symbol
  /** Why the shared picture gave no icon: it couldn't be read or cut, or the upload failed. */
  readonly iconError?: unknown
  /** A form that was left half filled. */
  readonly capture?: PendingCapture
  readonly consumed: boolean
}

export const pendingShareProvider = atom<PendingShare | undefined>(undefined)

type Addition = Partial<Omit<PendingShare, 'id' | 'consumed'>>

let shareCount = 0

/** Adds to the share that waits. One that a form has taken, or that is about another app, gives way to a new one. */
export function updatePendingShare(scope: Scope, addition: Addition): void {
  const held = scope.get(pendingShareProvider)
  const isAboutAnother = held?.packageName !== undefined && addition.packageName !== undefined
    && held.packageName !== addition.packageName
  const base = held === undefined || held.consumed || isAboutAnother ? { id: shareCount++ } : held
  const given = Object.fromEntries(Object.entries(addition).filter(([, value]) => value !== undefined))
  scope.set(pendingShareProvider, { ...base, iconError: undefined, ...given, consumed: false })
}

/** The outcome belongs to the share that the picture came with. If that is gone, or has a newer picture, nothing changes. */
export function finishIconUpload(
  scope: Scope, upload: symbol, outcome: Pick<PendingShare, 'iconUrl' | 'iconSource'> | Pick<PendingShare, 'iconError'>,
): void {
  const held = scope.get(pendingShareProvider)
  if (held?.iconUpload === upload) scope.set(pendingShareProvider, { ...held, ...outcome, iconUpload: undefined })
}

/** For the form that applies the share: no other form opens for it, and a restored form never comes back. */
export const consumePendingShare = (scope: Scope, share: PendingShare): void =>
  scope.set(pendingShareProvider, { ...share, consumed: true, capture: undefined })
