import type { SupabaseClient } from '@supabase/supabase-js'
import { phone } from '#phone'
import { backendClient, request } from '../backend/client.ts'
import { signUpConfirmationPageUrl } from '../backend/config.ts'
import { AuthFailure } from '../core/appErrors.ts'
import { AuthServiceError } from '../core/backendErrors.ts'

/** Runs one action of the authentication service; its refusals come out as `AuthFailure`. */
export async function authAction<Answer extends { data: unknown; error: unknown }>(
  run: (auth: SupabaseClient['auth']) => Promise<Answer>,
): Promise<Extract<Answer, { error: null }>['data']> {
  try {
    return await request(async () => {
      const { data, error } = await run((await backendClient()).auth)
      if (error) throw error
      return data
    })
  } catch (error) {
    throw error instanceof AuthServiceError ? classifyAuthError(error) : error
  }
}

export async function signInWithPassword(email: string, password: string): Promise<void> {
  await authAction((auth) => auth.signInWithPassword({ email: email.trim(), password }))
}

/** False when the address has to be confirmed before there is a session. */
export async function signUp(displayName: string, email: string, password: string): Promise<boolean> {
  const { session } = await authAction((auth) => auth.signUp({
    email: email.trim(),
    password,
    options: { data: { display_name: displayName.trim() }, emailRedirectTo: signUpConfirmationPageUrl },
  }))
  return session !== null
}

export async function signInAnonymously(): Promise<void> {
  await authAction((auth) => auth.signInAnonymously())
}

/** Links of this scheme open the application on a phone. */
export const appScheme = 'com.pelnora.quorvel12://'

/** Where a mail or Google's page leads back to; `authLinks.ts` takes over there. */
export const returnAddress = (callback: 'login-callback' | 'reset-callback'): string =>
  phone.platform === 'android' ? appScheme + callback : `${window.location.origin}/`

export async function sendPasswordReset(email: string): Promise<void> {
  await authAction((auth) =>
    auth.resetPasswordForEmail(email.trim(), { redirectTo: returnAddress('reset-callback') }))
}

export async function updatePassword(password: string): Promise<void> {
  await authAction((auth) => auth.updateUser({ password }))
}

/** The service tells its refusals apart only by their English sentences. */
function classifyAuthError({ message, status }: AuthServiceError): AuthFailure {
  const text = message.toLowerCase()
  const says = (...parts: string[]) => parts.some((part) => text.includes(part))
  if (says('invalid login credentials')) return new AuthFailure('invalidCredentials')
  if (says('email not confirmed')) return new AuthFailure('emailNotConfirmed')
  if (says('already registered', 'already been registered')) return new AuthFailure('emailRegistered')
  if (says('password') && says('at least')) return new AuthFailure('passwordTooShort')
  if (says('rate limit') || status === 429) return new AuthFailure('rateLimited')
  if (says('invalid email', 'validate email')) return new AuthFailure('invalidEmail')
  if (says('audience', 'unacceptable')) return new AuthFailure('audienceMismatch', { browserFallback: true })
  return new AuthFailure('raw', { detail: message })
}
