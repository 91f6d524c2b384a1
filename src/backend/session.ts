import type { Session, SupabaseClient } from '@supabase/supabase-js'
import { atom } from 'jotai'
import { isObject } from '../core/json.ts'
import { observable } from '../core/observable.ts'
import { sessionStore } from '../platform/preferences.ts'
import { sessionKey } from './config.ts'

export interface SignedInUser {
  userId: string
  /** A guest: an anonymous session, not a full one. */
  isAnonymous: boolean
}

/**
 * The client reads its session asynchronously, the router must know it at once: this copy starts from the
 * stored session and follows the client's events. It changes only when the user does, not on token refreshes.
 */
export const signedInUser = observable<SignedInUser | undefined>(undefined)

/** A completed recovery link holds the user on the new-password page until the password is changed. */
export const passwordRecoveryPending = observable(false)

export const restoreSession = (): void => setUser(storedUser())

export function followSession(auth: SupabaseClient['auth']): void {
  auth.onAuthStateChange((event, session) => {
    // Without network the client starts without a session that it can't renew, but it keeps it.
    const user = event === 'INITIAL_SESSION' ? storedUser() : userOf(session)
    // The client holds a lock while it runs this callback, so whoever wants to call it must come later.
    setTimeout(() => {
      // First, or the home page would show for a moment.
      if (event === 'PASSWORD_RECOVERY') passwordRecoveryPending.set(true)
      setUser(user)
      if (event === 'SIGNED_OUT') passwordRecoveryPending.set(false)
    })
  })
}

/** After signing in or out: the copy follows the client a moment later. */
export const signedInUserIs = (isExpected: (user: SignedInUser | undefined) => boolean): Promise<void> =>
  new Promise((resolve) => {
    const check = () => {
      if (!isExpected(signedInUser.get())) return
      stop()
      resolve()
    }
    const stop = signedInUser.subscribe(check)
    check()
  })

const userOf = (session: Session | null): SignedInUser | undefined =>
  session ? { userId: session.user.id, isAnonymous: session.user.is_anonymous === true } : undefined

function storedUser(): SignedInUser | undefined {
  try {
    const stored: unknown = JSON.parse(sessionStore.getItem(sessionKey) ?? 'null')
    const user = isObject(stored) ? stored.user : undefined
    if (!isObject(user) || typeof user.id !== 'string') return undefined
    return { userId: user.id, isAnonymous: user.is_anonymous === true }
  } catch {
    return undefined
  }
}

function setUser(next: SignedInUser | undefined): void {
  const known = signedInUser.get()
  if (next?.userId !== known?.userId || next?.isAnonymous !== known?.isAnonymous) signedInUser.set(next)
}

/** The signed-in user as the state scope sees it; `createScope` keeps it up to date. */
export const signedInUserProvider = atom<SignedInUser | undefined>(undefined)

/** Nobody signed in, or an anonymous session. */
export const isGuestProvider = atom((get) => get(signedInUserProvider)?.isAnonymous ?? true)

/** Names whose data a cached answer holds. */
export const signatureOf = (user: SignedInUser | undefined): string =>
  user ? `${user.userId}|${user.isAnonymous}` : 'guest'
