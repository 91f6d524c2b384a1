import type { SignedInUser } from '../backend/session.ts'

const signInPages = new Set(['/login', '/register', '/forgot'])
/** Pages that never stand on top of the home page when they are opened alone. */
const lonePages = new Set(['/', '/reset-password', '/onboarding', ...signInPages])

export const standsAlone = (path: string): boolean => lonePages.has(path)

/** Open to everybody; a guest may also report on an app. */
const isPublicLocation = (path: string, isGuestSession: boolean): boolean =>
  path === '/' || path === '/rules' || path === '/reset-password' || /^\/apps\/[^/]+$/.test(path) ||
  (isGuestSession && /^\/apps\/[^/]+\/report$/.test(path))

/** Where the user has to go instead of the path, or none. */
export function signInRedirect(
  path: string, user: SignedInUser | undefined, recoveryPending: boolean,
): string | undefined {
  if (!user || user.isAnonymous) {
    return signInPages.has(path) || isPublicLocation(path, user !== undefined) ? undefined : '/login'
  }
  if (recoveryPending && path !== '/reset-password') return '/reset-password'
  return signInPages.has(path) ? '/' : undefined
}
