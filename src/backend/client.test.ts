import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { BackendError } from '../core/backendErrors.ts'
import { sessionStore } from '../platform/preferences.ts'
import { callProcedure } from './client.ts'
import { sessionKey } from './config.ts'
import { maintenanceNotice } from './maintenance.ts'

vi.hoisted(() => vi.stubEnv('VITE_ANON_KEY', 'anon'))

const answer = vi.fn<(address: string, init?: RequestInit) => Response | Promise<Response>>()
const page = (status: number, body: BodyInit, headers?: HeadersInit) => new Response(body, { status, headers })
const refusal = (status: number, fields: object) => page(status, JSON.stringify(fields))

beforeEach(() => {
  vi.stubGlobal('fetch', (address: string | URL, init?: RequestInit) => answer(String(address), init))
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
})
afterEach(() => {
  sessionStore.removeItem(sessionKey)
  maintenanceNotice.set(undefined)
  answer.mockReset()
  vi.restoreAllMocks()
})

describe('a call of the backend', () => {
  const broken = () => page(200, new ReadableStream({ start: (stream) => stream.error(new TypeError('cut off')) }))
  it.each<[string, () => Response, object]>([
    ['no network', () => { throw new TypeError('Failed to fetch') }, { name: 'NetworkError', message: 'Failed to fetch' }],
    ['a time-out', () => { throw new DOMException('late', 'TimeoutError') }, { name: 'NetworkError' }],
    ['an answer that breaks off', broken, { name: 'NetworkError' }],
    ['the page of a public network', () => page(200, '<html>Welcome'), { name: 'NetworkError' }],
    ['a refusal', () => refusal(400, { code: 'P0001', message: 'few', hint: 'few_reports', details: '3' }),
      { name: 'BackendError', code: 'P0001', message: 'few', hint: 'few_reports', details: '3' }],
    ['a gateway without a code', () => refusal(429, { message: 'slow down' }), { code: '429', message: 'slow down', hint: '' }],
    ['a page in place of an answer', () => page(502, '<html>Bad gateway</html>'), { code: '502', message: 'HTTP 502' }],
  ])('fails with a typed error and is not sent twice: %s', async (_name, respond, error) => {
    answer.mockImplementation(respond)
    await expect(callProcedure('give_gift')).rejects.toMatchObject(error)
    expect(answer).toHaveBeenCalledTimes(1)
  })

  it('is sent again, at most three times, when the database undid all of it', async () => {
    const undone = (code: string) => () => refusal(500, { code, message: 'undone' })
    answer.mockImplementationOnce(undone('40P01')).mockImplementationOnce(undone('40001')).mockResolvedValueOnce(page(200, '7'))
    await expect(callProcedure('give_gift', { p_amount: 5 })).resolves.toBe(7)
    expect(answer.mock.calls.map(([address, init]) => [address.split('/').at(-1), init?.method, init?.body]))
      .toEqual(Array.from({ length: 3 }, () => ['give_gift', 'POST', '{"p_amount":5}']))
    answer.mockClear().mockImplementation(undone('40P01'))
    await expect(callProcedure('give_gift')).rejects.toMatchObject({ name: 'BackendError', code: '40P01' })
    expect(answer).toHaveBeenCalledTimes(4)
  })

  it('gives what the backend answers, nothing included', async () => {
    answer.mockResolvedValueOnce(page(200, '[0]')).mockResolvedValueOnce(new Response(null, { status: 204 }))
    expect([await callProcedure('a'), await callProcedure('b')]).toEqual([[0], null])
  })

  it('asks for the language of the application', async () => {
    document.documentElement.lang = 'en'
    answer.mockResolvedValueOnce(page(200, '1'))
    await callProcedure('a')
    const headers = new Headers(answer.mock.calls[0]?.[1]?.headers)
    expect([headers.get('accept-language'), headers.get('apikey')]).toEqual(['en', 'anon'])
  })

  it('tells of maintenance only by its header, and still fails', async () => {
    answer.mockImplementation(() => refusal(503, { message: 'busy' }))
    await expect(callProcedure('my_apps')).rejects.toBeInstanceOf(BackendError)
    expect(maintenanceNotice.get()).toBeUndefined()
    answer.mockImplementation(() =>
      page(503, JSON.stringify({ message: ' Bảo trì ', message_en: '' }), { 'x-quorvel-maintenance': '1' }))
    await expect(callProcedure('my_apps')).rejects.toMatchObject({ code: '503' })
    expect(maintenanceNotice.get()).toEqual({ message: 'Bảo trì', messageEn: undefined })
  })
})

test('a member whose session ran out stays signed in without network, and is never answered as a visitor', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  sessionStore.setItem(sessionKey, JSON.stringify({
    access_token: 'a.b.c', refresh_token: 'r', token_type: 'bearer', expires_in: 3600, expires_at: 1000, user: { id: 'u1' },
  }))
  answer.mockImplementation((address) => {
    if (address.includes('/auth/')) throw new TypeError('Failed to fetch')
    return page(200, '"for visitors"')
  })
  vi.resetModules()
  const [client, session] = [await import('./client.ts'), await import('./session.ts')]
  session.restoreSession()
  const call = client.callProcedure('my_status').catch((error: unknown) => error)
  await vi.advanceTimersByTimeAsync(10)
  expect(await Promise.race([call, 'nothing yet'])).toMatchObject({ name: 'NetworkError' })
  await vi.advanceTimersByTimeAsync(120_000)
  expect(answer.mock.calls.every(([address]) => address.includes('/auth/'))).toBe(true)
  expect(session.signedInUser.get()).toEqual({ userId: 'u1', isAnonymous: false })
  vi.useRealTimers()
})
