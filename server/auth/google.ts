/*
 * Plays Google's part for the local backend in two ways. In the browser, chooseAccount offers
 * links back to the same address with a choice added; the returning choice is looked up by
 * chosenAccount first, and failedChoice takes what is no account's e-mail. For phones,
 * accountInIdentityToken reads the account from a token's payload. Both ways end in a
 * GoogleAccount or a reported failure.
 */
import { redirect } from '../http.ts'
import { htmlPage, page } from './pages.ts'
import { authRefusal } from './refusals.ts'

export interface GoogleAccount {
  email: string
  name: string
}

const accounts: GoogleAccount[] = [
  { name: 'Thu Hà', email: 'thuha.dev@example.com' },
  { name: 'Sam Rivera', email: 'sam.rivera@example.com' },
]

/** What can go wrong at Google's, as it comes back to the application. */
const failures: Record<string, { label: string; error: string; description: string }> = {
  cancelled: { label: 'Cancel', error: 'access_denied', description: 'The user denied access' },
  interrupted: { label: 'Fail: interrupted', error: 'server_error', description: 'The sign-in was interrupted' },
  misconfigured: { label: 'Fail: misconfigured', error: 'invalid_request', description: 'Unable to exchange external code' },
  no_picker: { label: 'Fail: no account picker', error: 'temporarily_unavailable', description: 'No account picker is available' },
}

/** Stands in for Google's page. Its links lead back here with the choice. */
export function chooseAccount(url: URL): Response {
  // Works on a copy of the whole address, so that code_challenge and redirect_to survive the round
  // trip through the page.
  const link = (choice: string) => {
    const address = new URL(url)
    address.searchParams.set('choice', choice)
    return address.pathname + address.search
  }
  return htmlPage(page('Sign in with a test account', ['This page stands in for Google on the local backend.'], [
    ...accounts.map(({ name, email }) => ({ text: `${name} (${email})`, address: link(email) })),
    ...Object.entries(failures).map(([key, { label }]) => ({ text: label, address: link(key) })),
  ]))
}

export const chosenAccount = (choice: string): GoogleAccount | undefined => accounts.find(({ email }) => email === choice)

/**
 * Adds the error to returnTo in place, so the caller has to pass a URL of its own.
 */
export function failedChoice(choice: string, returnTo: URL): Response {
  const failure = failures[choice]
  if (!failure) throw authRefusal(400, 'validation_failed', 'Unknown choice')
  returnTo.searchParams.set('error', failure.error)
  returnTo.searchParams.set('error_description', failure.description)
  return redirect(returnTo.href)
}

/** The account in an identity token of the simulated phone. Nobody signs those; real ones can't be checked offline. */
export function accountInIdentityToken(token: unknown, clientId: string): GoogleAccount {
  const claims = readClaims(token)
  if (claims.aud !== clientId) {
    throw authRefusal(400, 'validation_failed', `Unacceptable audience in id_token: [${String(claims.aud)}]`)
  }
  const { email, name, exp } = claims
  // exp counts seconds and Date.now() milliseconds: 1000 stands for 1000000 in the comparison.
  if (typeof email !== 'string' || typeof exp !== 'number' || exp * 1000 < Date.now()) {
    throw authRefusal(400, 'validation_failed', 'Bad ID token')
  }
  // Lower case, because users are stored and looked up that way.
  return { email: email.toLowerCase(), name: typeof name === 'string' ? name : '' }
}

function readClaims(token: unknown): Record<string, unknown> {
  try {
    // The payload is the second of a JWT's parts, which dots separate. Without a dot, parsing
    // fails and ends in the same refusal as bad JSON.
    const claims: unknown = JSON.parse(Buffer.from(String(token).split('.')[1] ?? '', 'base64url').toString())
    if (typeof claims === 'object' && claims !== null) return claims as Record<string, unknown>
  } catch {
    // Answered below.
  }
  throw authRefusal(400, 'validation_failed', 'Bad ID token')
}
