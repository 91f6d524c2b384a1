import type { SignedInUser } from '../backend/session.ts'
import { accessTo, type PagePath } from '../core/paths.ts'

/** Pages that never stand on top of the home page when they are opened alone. */
const lonePages = new Set(['/', '/reset-password', '/onboarding', '/login', '/register', '/forgot'])

export const standsAlone = (path: string): boolean => lonePages.has(path)

/** Where the user has to go instead of the path, or none. */
export function signInRedirect(
  path: string, user: SignedInUser | undefined, recoveryPending: boolean,
): PagePath | undefined {
  const access = accessTo(path)
  if (!user || user.isAnonymous) {
    return access === 'members' || (access === 'guests' && !user) ? '/login' : undefined
  }
  if (recoveryPending && path !== '/reset-password') return '/reset-password'
  return access === 'signedOut' ? '/' : undefined
}
