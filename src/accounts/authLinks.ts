import { phone } from '#phone'
import { passwordRecoveryPending } from '../backend/session.ts'
import { AuthFailure } from '../core/appErrors.ts'
import { logFailure } from '../core/backendErrors.ts'
import { observable } from '../core/observable.ts'
import { appScheme, authAction } from './auth.ts'

export const isCompletingAuthLink = observable(false)

/**
 * Such links carry a code to exchange for a session, or why there is none. Any web page can make one: `new URL` fails
 * for some, and with it the start.
 */
function answerIn(link: string): URLSearchParams | undefined {
  if (!link.startsWith(appScheme) && !link.startsWith(`${window.location.origin}/?`)) return undefined
  const answer = new URLSearchParams(/^[^?#]*\?([^#]*)/.exec(link)?.[1])
  return answer.has('code') || answer.has('error') ? answer : undefined
}

/** Only links of mails grow old; everything else comes from Google's page. */
function refusalIn(answer: URLSearchParams): AuthFailure {
  const detail = answer.get('error_description') ?? undefined
  if (answer.get('error_code') === 'otp_expired') return new AuthFailure('raw', { detail })
  if (answer.get('error') === 'access_denied') return new AuthFailure('googleCanceled')
  return new AuthFailure('googleOther', { detail })
}

let startLink: string | undefined

/**
 * Keeps the link that started the application, before the pages are built. They start on the sign-in page: it waits
 * there for the session, or tries again without one.
 */
export async function keepStartLink(): Promise<void> {
  const link = answerIn(window.location.href) ? window.location.href : await readLaunchLink()
  if (link === undefined || !answerIn(link)) return
  startLink = link
  window.history.replaceState(null, '', '/login')
}

/** A phone that can't tell must not keep the application from starting. */
async function readLaunchLink(): Promise<string | undefined> {
  try {
    return await phone.launchLink()
  } catch (error) {
    logFailure('launchLink', error)
    return undefined
  }
}

export function takeStartLink(): string | undefined {
  const link = startLink
  startLink = undefined
  return link
}

/**
 * Exchanges the link's code for a session; other links are left alone. Session tokens in a link are never accepted:
 * with them anybody could sign the user in to an account that isn't the user's.
 */
export async function completeAuthLink(link: string): Promise<void> {
  const answer = answerIn(link)
  if (!answer) return
  const code = answer.get('code')
  if (code === null) throw refusalIn(answer)
  isCompletingAuthLink.set(true)
  try {
    const session = await authAction((auth) => auth.exchangeCodeForSession(code))
    if ('redirectType' in session && session.redirectType === 'PASSWORD_RECOVERY') passwordRecoveryPending.set(true)
  } finally {
    isCompletingAuthLink.set(false)
  }
}
