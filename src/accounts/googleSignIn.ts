import { phone } from '#phone'
import { googleWebClientId } from '../backend/config.ts'
import { AuthFailure } from '../core/appErrors.ts'
import { wait } from '../core/concurrency.ts'
import { openExternalLink } from '../platform/device.ts'
import { GoogleAccountError } from '../platform/googleAccount.ts'
import { authAction, returnAddress } from './auth.ts'

/** Google's account service often isn't ready right after an installation: it then "cancels" before anybody could. */
const soonerThanAnybody = 1500
const pause = 700

export async function signInWithGoogle(): Promise<void> {
  const token = await authenticateWithGoogle()
  await authAction((auth) => auth.signInWithIdToken({ provider: 'google', token }))
}

/** The identity token of the chosen account. A service that wasn't ready is asked a second time. */
export async function authenticateWithGoogle(isSecondTry = false): Promise<string> {
  const startedAt = performance.now()
  try {
    return await phone.pickGoogleAccount(googleWebClientId)
  } catch (error) {
    if (!(error instanceof GoogleAccountError)) throw error
    const { problem, message } = error
    const wasReady = problem !== 'interrupted' &&
      !(problem === 'canceled' && performance.now() - startedAt < soonerThanAnybody)
    if (wasReady) throw mapGoogleSignInError(error)
    if (isSecondTry) throw new AuthFailure('googleNotReady', { detail: message || problem, cause: error })
  }
  await wait(pause)
  return authenticateWithGoogle(true)
}

function mapGoogleSignInError(error: GoogleAccountError): AuthFailure {
  const { problem, message } = error
  switch (problem) {
    case 'canceled':
    case 'interrupted':
      return new AuthFailure('googleCanceled', { silent: true, cause: error })
    case 'clientConfigurationError':
    case 'providerConfigurationError':
      return new AuthFailure('googleConfig', { detail: message, browserFallback: true, cause: error })
    case 'uiUnavailable':
      return new AuthFailure('googleUiUnavailable', { browserFallback: true, cause: error })
    case 'unknownError':
      return new AuthFailure('googleOther', { detail: message || problem, cause: error })
  }
}

/** Done when the page is open; the session comes later, with the link that leads back. */
export async function signInWithGoogleInBrowser(): Promise<void> {
  const { url } = await authAction((auth) => auth.signInWithOAuth({
    provider: 'google',
    options: { redirectTo: returnAddress('login-callback'), queryParams: { flow_type: 'pkce' }, skipBrowserRedirect: true },
  }))
  if (phone.platform === 'browser') window.location.assign(url)
  else if (!(await openExternalLink(url))) throw new AuthFailure('googleUiUnavailable')
}
