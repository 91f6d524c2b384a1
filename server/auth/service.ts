/*
 * Serves the authentication endpoints over the tables of the auth schema. authService builds one
 * session store, one mailbox and two limiters, whose counts live in memory, and returns a handler
 * that picks a method by verb and path. A sign-in leads to a session either directly or, when a
 * browser is involved, through a one-time code that the client trades in with the pkce grant.
 * Refusals are thrown, but a dead mail link or a failed Google choice is reported in the return
 * address.
 */
import type { Database } from '../database.ts'
import { empty, json, readJsonObject, redirect } from '../http.ts'
import { identify, type Keys } from '../keys.ts'
import { accountInIdentityToken, chooseAccount, chosenAccount, failedChoice, type GoogleAccount } from './google.ts'
import { createLimiter } from './limiter.ts'
import { createMailbox } from './mails.ts'
import { hashPassword, isPassword } from './passwords.ts'
import { authRefusal, invalidCredentials, tooManyAttempts, tooManyMails } from './refusals.ts'
import { sessionStore, userAnswer, type User } from './sessions.ts'

export interface AuthOptions {
  database: Database
  keys: Keys
  /** The backend's own address. */
  url: string
  /** Where the application runs; links in mails may lead back there. */
  applicationUrl: string
  /**
   * The audience that an identity token has to name.
   */
  googleClientId: string
  /**
   * When set, a sign-up gets a mail instead of a session, and its password is refused until the
   * address is confirmed.
   */
  confirmEmail: boolean
  mailFolder: string
  quiet: boolean
}

/**
 * Compared as whole strings: an added path or query makes an address unknown.
 */
const appCallbacks = ['com.pelnora.quorvel12://login-callback', 'com.pelnora.quorvel12://reset-callback']
const hour = 3600
/**
 * Lifetimes in seconds, so 86400 for signup. The recovery mail promises one hour in its text;
 * change both together.
 */
const mailedLink = { recovery: hour, signup: 24 * hour }

type Fields = Record<string, unknown>
/**
 * Reads a missing field or one of another type as an empty string, so the callers deal with
 * strings alone.
 */
const textIn = (fields: Fields, name: string): string => {
  const value = fields[name]
  return typeof value === 'string' ? value : ''
}

export function authService(options: AuthOptions) {
  const { database: { sql }, keys, url: backendUrl, applicationUrl } = options
  const sessions = sessionStore(options.database, keys, `${backendUrl}/auth/v1`)
  const sendMail = createMailbox(options.mailFolder, options.quiet)
  // Ten failures within five minutes block an e-mail address; below, five mails within an hour
  // block a user.
  const failedSignIns = createLimiter(10, 5 * 60)
  const mails = createLimiter(5, hour)

  // Expects an address already trimmed and in lower case, as both callers provide it.
  const userByEmail = async (email: string) => (await sql<User>('select * from auth.users where email = $1', [email]))[0]

  /** The application, or one of its links on a phone; anything else leads to the application. */
  const returnAddress = (wanted: string | null): URL => {
    // These need their own test: a URL with a custom scheme has the origin "null", which tells no
    // application from another.
    if (wanted !== null && appCallbacks.includes(wanted)) return new URL(wanted)
    // backendUrl is compared as it stands, so it must be a bare origin without a closing slash.
    const own = [new URL(applicationUrl).origin, backendUrl]
    return wanted !== null && URL.canParse(wanted) && own.includes(new URL(wanted).origin) ? new URL(wanted) : new URL(applicationUrl)
  }

  const mailLink = async (kind: 'recovery' | 'signup', user: User, fields: Fields, url: URL) => {
    // No await stands between the check and the count, so parallel requests can't share the last
    // free place.
    if (mails.isFull(user.id)) throw tooManyMails()
    mails.count(user.id)
    const link = new URL(`${backendUrl}/auth/v1/verify`)
    // The challenge of the client that asked travels with the mailed code; verify hands it on to
    // the exchange code.
    link.searchParams.set('token', await sessions.issueCode(kind, user.id, textIn(fields, 'code_challenge'), mailedLink[kind]))
    link.searchParams.set('type', kind)
    link.searchParams.set('redirect_to', returnAddress(url.searchParams.get('redirect_to')).href)
    sendMail(kind, user.email ?? '', link.href)
  }

  // Ends in one of three ways: a guest with a session, a member with a session, or a member who
  // has to open a mailed link first.
  const signUp = async (fields: Fields, url: URL) => {
    // The test for null is needed because its typeof is "object", too.
    const data = JSON.stringify(typeof fields.data === 'object' && fields.data !== null ? fields.data : {})
    // Both must be missing. An e-mail without a password goes on to validPassword and is refused,
    // rather than becoming a guest.
    if (textIn(fields, 'email') === '' && textIn(fields, 'password') === '') {
      const [guest] = await sql<User>(
        'insert into auth.users (is_anonymous, raw_user_meta_data) values (true, $1) returning *', [data])
      return json(await sessions.open(guest?.id ?? ''))
    }
    const email = validEmail(fields)
    const password = await hashPassword(validPassword(fields))
    // For an address in use, "do nothing" returns no row. This way the database decides between
    // two simultaneous sign-ups, which a query beforehand could not. With confirmEmail,
    // email_confirmed_at stays null until verify sets it.
    const [user] = await sql<User>(
      `insert into auth.users (email, encrypted_password, email_confirmed_at, raw_app_meta_data, raw_user_meta_data)
       values ($1, $2, case when $3 then null else now() end, '{"provider": "email", "providers": ["email"]}', $4)
       on conflict (email) do nothing returning *`, [email, password, options.confirmEmail, data])
    if (!user) throw authRefusal(422, 'user_already_exists', 'User already registered')
    if (!options.confirmEmail) return json(await sessions.open(user.id))
    await mailLink('signup', user, fields, url)
    return json(userAnswer(user))
  }

  const signInWithPassword = async (fields: Fields) => {
    const email = textIn(fields, 'email').trim().toLowerCase()
    // Counted by address, whether or not it has an account.
    if (failedSignIns.isFull(email)) throw tooManyAttempts()
    const user = await userByEmail(email)
    // isPassword has to run before the test for the user: it derives a key for an unknown address
    // as well, and the other order would answer that case sooner.
    if (!(await isPassword(textIn(fields, 'password'), user?.encrypted_password)) || !user) {
      failedSignIns.count(email)
      throw invalidCredentials()
    }
    failedSignIns.clear(email)
    // Comes after the password check, so that only someone who knows the password learns of the
    // missing confirmation.
    if (user.email_confirmed_at === null) throw authRefusal(400, 'email_not_confirmed', 'Email not confirmed')
    return json(await sessions.open(user.id))
  }

  const googleUser = async ({ email, name }: GoogleAccount): Promise<string> => {
    // An existing user without a password is updated just to make "returning" yield the id; "do
    // nothing" would yield no row. One with a password fails the where clause, no row comes back,
    // and the refusal below follows. An existing user keeps the metadata, so a new name from
    // Google changes nothing.
    const [user] = await sql<{ id: string }>(
      `insert into auth.users (email, email_confirmed_at, raw_app_meta_data, raw_user_meta_data)
       values ($1, now(), '{"provider": "google", "providers": ["google"]}', jsonb_build_object('full_name', $2::text))
       on conflict (email) do update set updated_at = now() where auth.users.encrypted_password is null returning id`, [email, name])
    // The local stand-in can't prove that it is Google's account: it must not open one that has a password.
    if (!user) throw authRefusal(422, 'identity_already_exists', 'This account signs in with its password')
    return user.id
  }

  const token = async (request: Request, url: URL) => {
    const fields = await readJsonObject(request)
    switch (url.searchParams.get('grant_type')) {
      case 'password': return signInWithPassword(fields)
      case 'refresh_token': return json(await sessions.refresh(textIn(fields, 'refresh_token')))
      case 'pkce': return json(await sessions.exchange(textIn(fields, 'auth_code'), textIn(fields, 'code_verifier')))
      // Audience and expiry are checked before googleUser runs, so a refused token creates no
      // user.
      case 'id_token': return json(await sessions.open(
        await googleUser(accountInIdentityToken(fields.id_token, options.googleClientId))))
      default: throw authRefusal(400, 'validation_failed', 'unsupported_grant_type')
    }
  }

  // An unknown address gets the same empty object as one that was sent a mail.
  const recover = async (request: Request, url: URL) => {
    const fields = await readJsonObject(request)
    const user = await userByEmail(validEmail(fields))
    if (user) await mailLink('recovery', user, fields, url)
    return json({})
  }

  /** The link in a mail. It leads to the application with a code that only the client which asked can use. */
  const verify = async (url: URL) => {
    // Worked out first because failures go to this address as well.
    const returnTo = returnAddress(url.searchParams.get('redirect_to'))
    // Any other type counts as recovery. takeCode compares the kind, so a code of one kind can't
    // be used as the other.
    const kind = url.searchParams.get('type') === 'signup' ? 'signup' : 'recovery'
    const found = await sessions.takeCode(kind, url.searchParams.get('token') ?? '')
    if (!found) {
      returnTo.searchParams.set('error', 'access_denied')
      returnTo.searchParams.set('error_code', 'otp_expired')
      returnTo.searchParams.set('error_description', 'Email link is invalid or has expired')
      return redirect(returnTo.href)
    }
    // Opening a recovery link proves the address just as a signup link does. coalesce keeps the
    // time of the first confirmation.
    await sql('update auth.users set email_confirmed_at = coalesce(email_confirmed_at, now()) where id = $1', [found.user_id])
    return returnWithCode(returnTo, found.user_id, found.code_challenge)
  }

  // Runs twice for each sign-in: first without a choice, to show the page, then with the one that
  // its link added.
  const authorize = async (url: URL) => {
    const challenge = url.searchParams.get('code_challenge') ?? ''
    if (url.searchParams.get('provider') !== 'google') {
      throw authRefusal(400, 'validation_failed', 'Unsupported provider: provider is not enabled')
    }
    if (challenge === '') throw authRefusal(400, 'validation_failed', 'Only the PKCE flow is offered')
    const choice = url.searchParams.get('choice')
    if (choice === null) return chooseAccount(url)
    const returnTo = returnAddress(url.searchParams.get('redirect_to'))
    const account = chosenAccount(choice)
    return account ? returnWithCode(returnTo, await googleUser(account), challenge) : failedChoice(choice, returnTo)
  }

  // The code is good for five minutes and travels in the address; exchange gives a session for it
  // only with the verifier that matches the challenge.
  const returnWithCode = async (returnTo: URL, userId: string, challenge: string) => {
    returnTo.searchParams.set('code', await sessions.issueCode('exchange', userId, challenge, 5 * 60))
    return redirect(returnTo.href)
  }

  const signedIn = async (request: Request, url: URL) => {
    const { claims } = await identify(request, url, keys)
    // The join requires the session's row to exist, so a deleted session ends its access tokens
    // before they expire. Claims without a user or session become null and match no row.
    const [user] = await sql<User>(
      'select u.* from auth.users u join auth.sessions s on s.user_id = u.id where u.id = $1 and s.id = $2',
      [claims.sub ?? null, claims.session_id ?? null])
    if (!user) throw authRefusal(403, 'session_not_found', 'Session from session_id claim in JWT does not exist')
    return { user, session: claims.session_id }
  }

  const updateUser = async (request: Request, url: URL) => {
    const { user, session } = await signedIn(request, url)
    const fields = await readJsonObject(request)
    if (fields.email !== undefined) throw authRefusal(400, 'validation_failed', 'The e-mail address can not be changed')
    // A new password ends the user's other sessions; the one that asked stays.
    if (fields.password !== undefined) {
      const password = validPassword(fields)
      if (await isPassword(password, user.encrypted_password)) {
        throw authRefusal(422, 'same_password', 'New password should be different from the old password.')
      }
      await sql('update auth.users set encrypted_password = $2, updated_at = now() where id = $1',
        [user.id, await hashPassword(password)])
      // Whoever knew the old password is out.
      await sql('delete from auth.sessions where user_id = $1 and id <> $2', [user.id, session])
    }
    // The operator merges the top level: {a: 1, b: 2} with {b: 3} gives {a: 1, b: 3}. Without data
    // an empty object is merged, which changes nothing.
    const [changed] = await sql<User>(
      'update auth.users set raw_user_meta_data = raw_user_meta_data || $2 where id = $1 returning *',
      [user.id, JSON.stringify(fields.data ?? {})])
    return json(userAnswer(changed ?? user))
  }

  const signOut = async (request: Request, url: URL) => {
    const { user, session } = await signedIn(request, url)
    // Without a scope all sessions of the user go. That condition holds for each row and is there
    // to mention $2, since two parameters are passed in every case.
    const which = { local: 'id = $2', others: 'id <> $2' }[url.searchParams.get('scope') ?? ''] ?? '$2::uuid is not null'
    await sql(`delete from auth.sessions where user_id = $1 and ${which}`, [user.id, session])
    return empty()
  }

  return async (path: string, request: Request, url: URL): Promise<Response> => {
    const route = `${request.method} ${path}`
    // Comes before identify because a mailed link carries just token, type and redirect_to, and no
    // key.
    if (route === 'GET verify') return verify(url)
    if (route === 'GET authorize') return authorize(url)
    if (route === 'GET health') return json({ name: 'quorvel', version: 'local', description: 'Local authentication service' })
    await identify(request, url, keys)
    switch (route) {
      case 'POST signup': return signUp(await readJsonObject(request), url)
      case 'POST token': return token(request, url)
      case 'POST recover': return recover(request, url)
      case 'POST logout': return signOut(request, url)
      case 'GET user': return json(userAnswer((await signedIn(request, url)).user))
      case 'PUT user': return updateUser(request, url)
      default: throw authRefusal(404, 'not_found', 'Not found')
    }
  }
}

function validEmail(fields: Fields): string {
  const email = textIn(fields, 'email').trim().toLowerCase()
  if (email.length > 254 || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
    throw authRefusal(400, 'validation_failed', 'Unable to validate email address: invalid format')
  }
  return email
}

/**
 * Applies to new passwords; a sign-in compares whatever it is given. The length counts UTF-16
 * units, so many an emoji counts as two.
 */
function validPassword(fields: Fields): string {
  const password = textIn(fields, 'password')
  if (password.length < 6) throw authRefusal(422, 'weak_password', 'Password should be at least 6 characters.')
  if (password.length > 72) throw authRefusal(422, 'weak_password', 'Password should be at most 72 characters.')
  return password
}
