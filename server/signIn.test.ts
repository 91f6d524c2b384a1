// @vitest-environment node
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { type Backend, startBackend } from './backend.ts'
import { newClient, newMember, password } from './testClients.ts'

const callback = 'com.pelnora.quorvel12://login-callback'

let backend: Backend
beforeAll(async () => { backend = await startBackend() }, 60_000)
afterAll(() => backend.close())

/** Where a link leads, without going there. */
const follow = async (link: string) => {
  const response = await fetch(link, { redirect: 'manual' })
  return new URL(response.headers.get('location') ?? '')
}

const lastMail = ({ dataFolder }: Backend) => {
  const folder = join(dataFolder, 'mails')
  const text = readFileSync(join(folder, readdirSync(folder).filter((name) => name.endsWith('.txt')).sort().at(-1) ?? ''), 'utf8')
  return { text, link: /http\S+/.exec(text)?.[0] ?? '' }
}

describe('accounts', () => {
  it('sign up, and sign in with any spelling of the address', async () => {
    const { id, email } = await newMember(backend)
    const { data } = await newClient(backend).auth.signInWithPassword({ email: ` ${email.toUpperCase()}`, password })
    expect(data.user).toMatchObject({ id, email, is_anonymous: false })
  })

  it('refuse in the words that the application knows', async () => {
    const { client, email } = await newMember(backend)
    const { auth } = newClient(backend)
    const messages = {
      'wrong password': (await auth.signInWithPassword({ email, password: 'wrong one' })).error,
      'unknown address': (await auth.signInWithPassword({ email: 'nobody@example.org', password })).error,
      'taken address': (await auth.signUp({ email, password })).error,
      'no address': (await auth.signUp({ email: 'nobody', password })).error,
      'short password': (await client.auth.updateUser({ password: '12345' })).error,
      'same password': (await client.auth.updateUser({ password })).error,
      'signed out': (await auth.updateUser({ password })).error,
    }
    expect(Object.fromEntries(Object.entries(messages).map(([name, error]) => [name, error?.message]))).toEqual({
      'wrong password': 'Invalid login credentials',
      'unknown address': 'Invalid login credentials',
      'taken address': 'User already registered',
      'no address': 'Unable to validate email address: invalid format',
      'short password': 'Password should be at least 6 characters.',
      'same password': 'New password should be different from the old password.',
      'signed out': 'Auth session missing!',
    })
  })

  it('stop answering who guesses passwords', async () => {
    const { email } = await newMember(backend)
    const { auth } = newClient(backend)
    for (let guess = 0; guess < 10; guess += 1) await auth.signInWithPassword({ email, password: `guess ${guess}` })
    expect((await auth.signInWithPassword({ email, password })).error).toMatchObject({ status: 429 })
  })

  it('keep a guest apart from members', async () => {
    const client = newClient(backend)
    const { data } = await client.auth.signInAnonymously()
    expect(data.user?.is_anonymous).toBe(true)
    await client.rpc('claim_profile').throwOnError()
    expect((await client.rpc('accept_rules', { p_name: null })).error).not.toBeNull()
  })
})

describe('sessions', () => {
  it('go on with a new token each time, and end when an old one turns up late', async () => {
    const { client } = await newMember(backend)
    const first = (await client.auth.getSession()).data.session?.refresh_token ?? ''
    const second = (await client.auth.refreshSession()).data.session?.refresh_token ?? ''
    expect(second).not.toBe(first)
    // Two tabs may send the same token at once.
    expect((await newClient(backend).auth.refreshSession({ refresh_token: first })).error).toBeNull()

    await backend.sql(`update auth.refresh_tokens set used_at = now() - interval '1 minute' where used_at is not null`)
    expect((await newClient(backend).auth.refreshSession({ refresh_token: first })).error?.message).toMatch(/Already Used/)
    expect((await newClient(backend).auth.refreshSession({ refresh_token: second })).error).not.toBeNull()
  })

  it('end at once on every phone when the password changes, but for the one that changed it', async () => {
    const { client, email } = await newMember(backend)
    const other = newClient(backend)
    await other.auth.signInWithPassword({ email, password })
    expect((await client.auth.updateUser({ password: 'another one' })).error).toBeNull()
    expect((await client.auth.refreshSession()).error).toBeNull()
    expect((await other.auth.refreshSession()).error).not.toBeNull()
    expect((await client.auth.signOut()).error).toBeNull()
  })
})

describe('a forgotten password', () => {
  it('is replaced through the link in a mail, once and by the phone that asked', async () => {
    const { email } = await newMember(backend)
    const client = newClient(backend)
    const redirectTo = 'com.pelnora.quorvel12://reset-callback'
    expect((await client.auth.resetPasswordForEmail(email, { redirectTo })).error).toBeNull()
    const { text, link } = lastMail(backend)
    expect(text).toContain(email)

    const back = await follow(link)
    expect(back.href).toMatch(/^com\.pelnora\.quorvel12:\/\/reset-callback\?code=./)
    const code = back.searchParams.get('code') ?? ''
    expect((await client.auth.exchangeCodeForSession(code)).data).toMatchObject({ redirectType: 'PASSWORD_RECOVERY', user: { email } })
    expect((await client.auth.updateUser({ password: 'new secret' })).error).toBeNull()
    expect((await newClient(backend).auth.signInWithPassword({ email, password: 'new secret' })).error).toBeNull()
    expect((await follow(link)).searchParams.get('error_code')).toBe('otp_expired')
  })

  it('tells nobody who has an account, and gives a stolen code no session', async () => {
    const { email } = await newMember(backend)
    const [client, thief] = [newClient(backend), newClient(backend)]
    expect((await client.auth.resetPasswordForEmail('nobody@example.org')).error).toBeNull()
    await thief.auth.resetPasswordForEmail('nobody@example.org')
    await client.auth.resetPasswordForEmail(email, { redirectTo: 'https://evil.example/' })
    const back = await follow(lastMail(backend).link)
    expect(back.origin).toBe('http://localhost:5173')
    expect((await thief.auth.exchangeCodeForSession(back.searchParams.get('code') ?? '')).error).not.toBeNull()
  })
})

describe('Google', () => {
  const authorize = async (choice: string) => {
    const client = newClient(backend)
    const { data } = await client.auth.signInWithOAuth({
      provider: 'google', options: { redirectTo: callback, queryParams: { flow_type: 'pkce' }, skipBrowserRedirect: true },
    })
    const html = await (await fetch(data.url ?? '')).text()
    const links = [...html.matchAll(/href="([^"]+)"/g)].map(([, link = '']) => link.replaceAll('&amp;', '&'))
    const link = links.find((each) => each.includes(`choice=${encodeURIComponent(choice)}`)) ?? ''
    return { client, back: await follow(backend.url + link) }
  }

  it('leads back from the browser with a session, or with the reason why not', async () => {
    const { client, back } = await authorize('sam.rivera@example.com')
    const { data } = await client.auth.exchangeCodeForSession(back.searchParams.get('code') ?? '')
    expect(data.user?.email).toBe('sam.rivera@example.com')
    for (const [choice, error] of Object.entries({
      cancelled: 'access_denied', interrupted: 'server_error', misconfigured: 'invalid_request', no_picker: 'temporarily_unavailable',
    })) expect((await authorize(choice)).back.searchParams.get('error'), choice).toBe(error)
  })

  it('takes a phone\'s identity token for this application only, and never for an account with a password', async () => {
    const token = (claims: object) => {
      const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
      return `${part({ alg: 'none' })}.${part({ aud: 'local-google-client', exp: Date.now(), name: 'Ann', ...claims })}.`
    }
    const signIn = (claims: object) => newClient(backend).auth.signInWithIdToken({ provider: 'google', token: token(claims) })
    expect((await signIn({ email: 'ann@example.com' })).data.user?.email).toBe('ann@example.com')
    expect((await signIn({ email: 'ann@example.com', aud: 'other' })).error?.message).toMatch(/audience/)
    expect((await signIn({ email: (await newMember(backend)).email })).error).not.toBeNull()
  })
})

it('can ask new members to confirm their address first', async () => {
  const strict = await startBackend({ confirmEmail: true })
  try {
    const { auth } = newClient(strict)
    const email = 'careful@example.org'
    const { data } = await auth.signUp({ email, password, options: { emailRedirectTo: `${strict.url}/confirmed` } })
    expect(data).toMatchObject({ session: null, user: { email } })
    expect((await auth.signInWithPassword({ email, password })).error?.message).toBe('Email not confirmed')
    expect((await follow(lastMail(strict).link)).pathname).toBe('/confirmed')
    expect((await auth.signInWithPassword({ email, password })).error).toBeNull()
  } finally {
    await strict.close()
  }
}, 60_000)
