import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { backendClient } from '../backend/client.ts'
import { passwordRecoveryPending } from '../backend/session.ts'
import { GoogleAccountError, type GoogleAccountProblem } from '../platform/googleAccount.ts'
import { completeAuthLink } from './authLinks.ts'
import { authenticateWithGoogle } from './googleSignIn.ts'

const exchangeCodeForSession = vi.fn()
vi.mock('../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../backend/client.ts')>()),
  backendClient: vi.fn(() => ({ auth: { exchangeCodeForSession } })),
}))

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  passwordRecoveryPending.set(false)
})

/** The account service's answers, each after some seconds: a problem, or a token. */
function answerWith(...answers: [seconds: number, answer: GoogleAccountProblem | 'token'][]) {
  return vi.spyOn(phone, 'pickGoogleAccount').mockImplementation(async () => {
    const [seconds, answer] = answers.shift() ?? [0, 'token']
    await new Promise((resolve) => { setTimeout(resolve, seconds * 1000) })
    if (answer === 'token') return answer
    throw new GoogleAccountError(answer, 'why')
  })
}

it.each([
  ['a quick cancel, then an account', [[0.4, 'canceled'], [5, 'token']], 2, 'token'],
  ['two quick cancels', [[0.4, 'canceled'], [0.4, 'canceled']], 2, { code: 'googleNotReady', silent: false }],
  ['a cancel by the user', [[3, 'canceled']], 1, { code: 'googleCanceled', silent: true }],
  ['a late interruption, then a cancel by the user', [[9, 'interrupted'], [3, 'canceled']], 2, { code: 'googleCanceled' }],
  ['two interruptions', [[9, 'interrupted'], [9, 'interrupted']], 2, { code: 'googleNotReady', detail: 'why' }],
  ['a wrong set-up', [[0.1, 'clientConfigurationError']], 1, { code: 'googleConfig', detail: 'why', browserFallback: true }],
  ['no picker', [[0.1, 'uiUnavailable']], 1, { code: 'googleUiUnavailable', browserFallback: true }],
  ['anything else', [[0.1, 'unknownError']], 1, { code: 'googleOther', detail: 'why', browserFallback: false }],
] as const)('asks Google again only when it was not ready: %s', async (_name, answers, attempts, outcome) => {
  const asked = answerWith(...(answers.map((answer) => [...answer]) as Parameters<typeof answerWith>))
  const result = authenticateWithGoogle().catch((error: unknown) => error)
  await vi.runAllTimersAsync()
  if (typeof outcome === 'string') expect(await result).toBe(outcome)
  else expect(await result).toMatchObject(outcome)
  expect(asked).toHaveBeenCalledTimes(attempts)
})

const session = { user: {}, session: {} }
const here = () => window.location.origin

it('exchanges the code of a link, and nothing else', async () => {
  exchangeCodeForSession.mockResolvedValue({ data: { ...session, redirectType: null }, error: null })
  for (const link of [
    'com.pelnora.quorvel12://login-callback#access_token=a&refresh_token=b&type=recovery',
    'com.pelnora.quorvel12://reset-callback?access_token=a&refresh_token=b',
    'com.pelnora.quorvel12://login-callback:99999/#?code=stolen',
    'quorvel://app/1?code=stolen', 'https://elsewhere.example/?code=stolen',
  ]) await completeAuthLink(link)
  expect(backendClient).not.toHaveBeenCalled()

  await completeAuthLink('com.pelnora.quorvel12://login-callback?code=abc')
  await completeAuthLink(`${here()}/?code=def`)
  expect(exchangeCodeForSession.mock.calls).toEqual([['abc'], ['def']])
  expect(passwordRecoveryPending.get()).toBe(false)
})

it('holds the user on the new password after a recovery link, but not after a dead one', async () => {
  await expect(completeAuthLink(`${here()}/?error=access_denied&error_code=otp_expired&error_description=Expired`))
    .rejects.toMatchObject({ code: 'raw', detail: 'Expired' })
  await expect(completeAuthLink(`${here()}/?error=access_denied`)).rejects.toMatchObject({ code: 'googleCanceled' })
  expect(passwordRecoveryPending.get()).toBe(false)
  exchangeCodeForSession.mockResolvedValue({ data: { ...session, redirectType: 'PASSWORD_RECOVERY' }, error: null })
  await completeAuthLink('com.pelnora.quorvel12://reset-callback?code=abc')
  expect(passwordRecoveryPending.get()).toBe(true)
})
