/*
 * Tests what happens to the session, the caches and the push token when a member signs out or
 * deletes the account. The real modules run against a fake fetch, which answers from a table and
 * records each request, so the tests can check the order of calls. Every test starts signed in as
 * u1 with a registered token and an empty request list.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { sessionKey } from '../../backend/config.ts'
import { createScope, type Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { NotSignedInException } from '../../core/appErrors.ts'
import { NetworkError } from '../../core/backendErrors.ts'
import { openPreferences, type Preferences } from '../../platform/preferences.ts'
import { runAccountDeletion } from './deleteAccount.ts'
import { registerPushTokenDaily, unregisterCurrentPushToken } from './pushToken.ts'
import { signOutOfThisPhone } from './signOut.ts'

// Hoisted above the imports, because modules may read the environment as soon as they load.
vi.hoisted(() => vi.stubEnv('VITE_ANON_KEY', 'anon'))

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })
/** What the backend does with a request, by a part of its address. */
let answers: Record<string, (body: string) => Response | Promise<Response>>
let requests: string[]
let scope: Scope
let preferences: Preferences

beforeEach(async () => {
  window.localStorage.clear()
  preferences = await openPreferences()
  requests = []
  answers = { my_status: () => json({ has_profile: true, id: 'u1' }) }
  // The first key contained in the path picks the answer, and a request without a match succeeds
  // with null. Since the function is async, an answer that throws becomes a rejected fetch, like a
  // lost connection.
  vi.stubGlobal('fetch', async (address: string | Request, init?: RequestInit) => {
    const url = new URL(address instanceof Request ? address.url : address)
    const body = typeof init?.body === 'string' ? init.body : ''
    const name = Object.keys(answers).find((part) => url.pathname.includes(part))
    // Keeps only what follows /v1/, so a path ending in /v1/rpc/delete_my_account is recorded as
    // "rpc/delete_my_account".
    requests.push(url.pathname.replace(/^.*\/v1\//, ''))
    return name === undefined ? json(null) : (answers[name] as (text: string) => Response)(body)
  })
  // Fails on purpose: signing out has to succeed even when this call doesn't.
  vi.spyOn(phone, 'forgetGoogleAccount').mockRejectedValue(new Error('no Google here'))
  window.localStorage.setItem(sessionKey, JSON.stringify({
    access_token: 'a.b.c', refresh_token: 'r', token_type: 'bearer', expires_in: 3600,
    expires_at: Math.floor(Date.now() / 1000) + 3600, user: { id: 'u1' },
  }))
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  scope = createScope()
  // Leaves a registration behind for the tests to withdraw, and the theme set next stands for
  // settings that must survive. The list is emptied last, so the setup's own requests don't count.
  await registerPushTokenDaily(scope, 'token-1')
  await preferences.set('theme_mode', 'dark')
  requests = []
})

afterEach(() => {
  scope.close()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const cachedKeys = () => preferences.keys().filter((key) => key.startsWith('disk_cache.'))

it('signs out without network, also while an answer about the member is still on its way', async () => {
  await scope.fetch(userProfileProvider)
  expect(cachedKeys()).toEqual(['disk_cache.my_status'])
  let arrive: (answer: Response) => void = () => undefined
  // This answer stays open until arrive is called, which happens only after the sign-out has
  // finished.
  answers.my_status = () => new Promise((resolve) => { arrive = resolve })
  const late = scope.refresh(userProfileProvider)
  const refetch = scope.fetch(userProfileProvider).catch(() => undefined)
  answers.logout = answers.unregister_push_token = () => { throw new NetworkError('offline') }

  await signOutOfThisPhone()
  expect(signedInUser.get()).toBeUndefined()
  expect(window.localStorage.getItem(sessionKey)).toBeNull()
  arrive(json({ has_profile: true, id: 'u1', display_name: 'late' }))
  await Promise.all([late, refetch])
  // A turn of the timer queue lets work started by the late answer finish; checking sooner could
  // miss a cache entry written afterwards.
  await new Promise((resolve) => { setTimeout(resolve) })
  expect(cachedKeys()).toEqual([])
  // The memo is gone, so signing in again registers the phone again; the settings stay.
  expect(preferences.get('register_push_token')).toBeUndefined()
  expect(preferences.get('theme_mode')).toBe('dark')
})

it('deletes the account before it signs out, and stays signed in with every file when that is refused', async () => {
  // The refusal comes after the token was withdrawn, so the token has to be registered again.
  // Nobody awaits that request, hence the waitFor below.
  answers.delete_my_account = () => json({ message: 'vnd', hint: 'vnd_delete_blocked' }, 400)
  await expect(runAccountDeletion(scope)).rejects.toMatchObject({ hint: 'vnd_delete_blocked' })
  expect(signedInUser.get()).toBeDefined()
  // His messages come again.
  await vi.waitFor(() => expect(requests).toEqual(['rpc/unregister_push_token', 'rpc/delete_my_account', 'rpc/register_push_token']))
  // Without an entry the call gets the default answer, so the second attempt succeeds and goes on
  // to log out.
  delete answers.delete_my_account
  requests = []
  await runAccountDeletion(scope)
  expect(requests).toEqual(['rpc/unregister_push_token', 'rpc/delete_my_account', 'logout'])
  signedInUser.set(undefined)
  requests = []
  await expect(runAccountDeletion(scope)).rejects.toThrow(NotSignedInException)
  expect(requests).not.toContain('rpc/delete_my_account')
})

// Loading the module afresh imitates a restart: its variables are empty, yet the token must still
// be withdrawn. The second half shows that a registration after a withdrawal sends nothing until a
// user is set again.
it('takes back the token of an earlier start, and lets none follow that was still being set up', async () => {
  vi.resetModules()
  const afterRestart = await import('./pushToken.ts')
  await afterRestart.unregisterCurrentPushToken()
  expect(requests).toEqual(['rpc/unregister_push_token'])
  await unregisterCurrentPushToken()
  requests = []
  await registerPushTokenDaily(scope, 'token-1')
  expect(requests).toEqual([])
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  await registerPushTokenDaily(scope, 'token-1')
  expect(requests).toEqual(['rpc/register_push_token'])
})

it('withdraws the token only after a registration that is still on its way', async () => {
  // Another member, because the setup already registered this token for u1 and a repeat could be
  // skipped as done.
  signedInUser.set({ userId: 'u2', isAnonymous: false })
  let arrive: (answer: Response) => void = () => undefined
  // The "rpc/" is needed: "register_push_token" alone is also part of "unregister_push_token" and
  // would hold up the withdrawal too.
  answers['rpc/register_push_token'] = () => new Promise((resolve) => { arrive = resolve })
  const registered = registerPushTokenDaily(scope, 'token-1')
  await vi.waitFor(() => expect(requests).toEqual(['rpc/register_push_token']))
  const withdrawn = unregisterCurrentPushToken()
  // Gives the withdrawal a chance to send its request too early. The count must still be 1 here,
  // because a registration landing after the withdrawal would leave the token active.
  await new Promise((resolve) => { setTimeout(resolve) })
  expect(requests).toHaveLength(1)
  arrive(json(null))
  await Promise.all([registered, withdrawn])
  expect(requests).toEqual(['rpc/register_push_token', 'rpc/unregister_push_token'])
  expect(preferences.get('register_push_token')).toBeUndefined()
})
