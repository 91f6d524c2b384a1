/*
 * Issues and renews sessions. open creates a session and refresh continues one; both finish in
 * answer, which stores a new refresh token and signs an access token bound to the session's id.
 * issueCode and takeCode handle one-time codes, and exchange turns such a code into a session
 * through open. Refresh tokens and codes are stored as hashes, so their plain text exists just in
 * the answer or link that carries it.
 */
import { createHash } from 'node:crypto'
import type { Database } from '../database.ts'
import { hashToken, newToken, type Keys } from '../keys.ts'
import { authRefusal } from './refusals.ts'

/**
 * A row of auth.users, password hash included; answers must go through userAnswer, which leaves
 * the hash out.
 */
export interface User {
  id: string
  /**
   * Null for guests; answers and tokens then carry an empty string.
   */
  email: string | null
  /**
   * Null for guests and for users created by a Google sign-in.
   */
  encrypted_password: string | null
  email_confirmed_at: Date | null
  last_sign_in_at: Date | null
  raw_app_meta_data: Record<string, unknown>
  raw_user_meta_data: Record<string, unknown>
  is_anonymous: boolean
  created_at: Date
  updated_at: Date
}

/**
 * The lifetime of an access token. Refresh tokens have no expiry here.
 */
const sessionSeconds = 3600
/** Two tabs may refresh with the same token at once; later on, a used token is taken for a stolen one. */
const reuseSeconds = 10

export const userAnswer = (user: User) => ({
  id: user.id,
  aud: 'authenticated',
  role: 'authenticated',
  email: user.email ?? '',
  phone: '',
  email_confirmed_at: user.email_confirmed_at ?? undefined,
  confirmed_at: user.email_confirmed_at ?? undefined,
  last_sign_in_at: user.last_sign_in_at ?? undefined,
  app_metadata: user.raw_app_meta_data,
  user_metadata: user.raw_user_meta_data,
  identities: [],
  created_at: user.created_at,
  updated_at: user.updated_at,
  is_anonymous: user.is_anonymous,
})

export function sessionStore({ sql }: Database, keys: Keys, issuer: string) {
  const answer = async (user: User, session: string) => {
    const refreshToken = newToken()
    await sql('insert into auth.refresh_tokens (hash, session_id) values ($1, $2)', [hashToken(refreshToken), session])
    const accessToken = await keys.sign({
      iss: issuer, sub: user.id, aud: 'authenticated', role: 'authenticated', email: user.email ?? '',
      is_anonymous: user.is_anonymous, session_id: session, app_metadata: user.raw_app_meta_data,
      user_metadata: user.raw_user_meta_data,
    }, sessionSeconds)
    return {
      access_token: accessToken,
      token_type: 'bearer',
      expires_in: sessionSeconds,
      expires_at: Math.floor(Date.now() / 1000) + sessionSeconds,
      refresh_token: refreshToken,
      user: userAnswer(user),
    }
  }

  const open = async (userId: string) => {
    // Doubles as the lookup: for an unknown id no row comes back, and the refusal below follows.
    const [user] = await sql<User>('update auth.users set last_sign_in_at = now() where id = $1 returning *', [userId])
    const [session] = await sql<{ id: string }>('insert into auth.sessions (user_id) values ($1) returning id', [userId])
    if (!user || !session) throw authRefusal(403, 'user_not_found', 'User from sub claim in JWT does not exist')
    return answer(user, session.id)
  }

  const refresh = async (token: string) => {
    const hash = hashToken(token)
    // late has three values: null for a token not used yet, false within ten seconds of its first
    // use, true afterwards. Used 4 seconds ago, it still yields new tokens; after 11 seconds it
    // ends the session.
    const [found] = await sql<User & { session_id: string; late: boolean | null }>(
      `select u.*, t.session_id, t.used_at < now() - make_interval(secs => $2) as late
       from auth.refresh_tokens t join auth.sessions s on s.id = t.session_id join auth.users u on u.id = s.user_id
       where t.hash = $1`, [hash, reuseSeconds])
    if (!found) throw authRefusal(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found')
    if (found.late === true) {
      // Removes the whole session, since it can't be told which holder of the token is the
      // rightful one.
      await sql('delete from auth.sessions where id = $1', [found.session_id])
      throw authRefusal(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used')
    }
    // coalesce keeps the time of the first use; otherwise repeated refreshes would stretch the ten
    // seconds without end.
    await sql('update auth.refresh_tokens set used_at = coalesce(used_at, now()) where hash = $1', [hash])
    return answer(found, found.session_id)
  }

  /** A code that is good once, for a link in a mail or for the exchange at its end. */
  const issueCode = async (kind: 'recovery' | 'signup' | 'exchange', userId: string, codeChallenge: string, seconds: number) => {
    const code = newToken()
    await sql(
      `insert into auth.one_time_codes (hash, kind, user_id, code_challenge, expires_at)
       values ($1, $2, $3, $4, now() + make_interval(secs => $5))`, [hashToken(code), kind, userId, codeChallenge, seconds])
    return code
  }

  const takeCode = async (kind: 'recovery' | 'signup' | 'exchange', code: string) => {
    // Finding and deleting are one statement, so two simultaneous requests can't both get the
    // code. An expired code is deleted, too, but reported as not found.
    const [found] = await sql<{ user_id: string; code_challenge: string; good: boolean }>(
      `delete from auth.one_time_codes where hash = $1 and kind = $2
       returning user_id, code_challenge, expires_at > now() as good`, [hashToken(code), kind])
    return found?.good === true ? found : undefined
  }

  /** Only the client that began can end it: it alone knows the text behind the challenge. */
  const exchange = async (code: string, verifier: string) => {
    // The code is used up before the verifier is checked, so a wrong verifier can't be followed by
    // a second try.
    const found = await takeCode('exchange', code)
    if (!found) throw authRefusal(404, 'flow_state_not_found', 'invalid flow state, no valid flow state found')
    // The S256 method of PKCE: the challenge is the SHA-256 digest of the verifier in base64url.
    if (createHash('sha256').update(verifier).digest('base64url') !== found.code_challenge) {
      throw authRefusal(400, 'bad_code_verifier', 'code challenge does not match previously saved code verifier')
    }
    return open(found.user_id)
  }

  return { open, refresh, issueCode, takeCode, exchange }
}
