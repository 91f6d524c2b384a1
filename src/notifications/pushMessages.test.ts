import { afterEach, expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { callProcedure } from '../backend/client.ts'
import { createScope } from '../backend/scope.ts'
import { signedInUser } from '../backend/session.ts'
import { setAppLocale } from '../backend/settings.ts'
import { openPreferences } from '../platform/preferences.ts'
import type { PushMessage } from '../platform/phone.ts'
import { startPushMessages } from './pushMessages.ts'

vi.mock('../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../backend/client.ts')>()), callProcedure: vi.fn(async () => null),
}))
afterEach(() => vi.restoreAllMocks())

it('tells the backend of the phone for each member and language, and shows what arrives in front', async () => {
  await openPreferences()
  vi.spyOn(phone.push, 'token').mockResolvedValue('phone')
  let receive: (message: PushMessage) => void = () => undefined
  vi.spyOn(phone.push, 'onMessage').mockImplementation((listener) => {
    receive = listener
    return () => undefined
  })
  const show = vi.spyOn(phone.push, 'show').mockResolvedValue()
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  const scope = createScope()
  const stop = startPushMessages(scope)
  const sent = (count: number) => vi.waitFor(() => expect(callProcedure).toHaveBeenCalledTimes(count))
  await sent(1)
  setAppLocale(scope, 'vi')
  await sent(2)
  expect(callProcedure).toHaveBeenLastCalledWith('register_push_token', { p_token: 'phone', p_platform: 'android', p_lang: 'vi' })
  // The link of a mail may sign in another member without signing out the last.
  signedInUser.set({ userId: 'u2', isAnonymous: false })
  await sent(3)

  receive({ data: { route: '/hub' } })
  receive({ title: 'Chào', data: { title: 'Hello', body: 'Text' } })
  expect(show.mock.calls.map(([{ title, body, payload }]) => [title, body, payload])).toEqual([
    ['Quorvel 12', '', '{"route":"/hub"}'], ['Chào', 'Text', '{"title":"Hello","body":"Text"}']])
  expect(new Set(show.mock.calls.map(([{ id }]) => id)).size).toBe(2)
  stop()
  scope.close()
})
