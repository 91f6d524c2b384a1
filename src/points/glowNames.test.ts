import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { callProcedure } from '../backend/client.ts'
import { createScope } from '../backend/scope.ts'
import { openPreferences } from '../platform/preferences.ts'
import { glowNamesProvider } from './glowNames.ts'

vi.mock('../backend/client.ts', () => ({ callProcedure: vi.fn() }))

const namesAt = async (time: string) => {
  vi.setSystemTime(time)
  const scope = createScope()
  const ranks = await scope.fetch(glowNamesProvider)
  scope.close()
  return Object.fromEntries(ranks)
}
const answer = (...rows: unknown[]) => vi.mocked(callProcedure).mockResolvedValue(rows)

beforeEach(() => { vi.useFakeTimers({ toFake: ['Date'] }) })
afterEach(() => {
  vi.useRealTimers()
  vi.mocked(callProcedure).mockReset()
  localStorage.clear()
})

it('asks once a day, and again when the ranking week begins', async () => {
  answer({ user_id: 'an', rank: 1 })
  expect(await namesAt('2025-07-06T02:00:00+07:00')).toEqual({ an: 1 })
  answer({ user_id: 'binh', rank: 1 })
  expect(await namesAt('2025-07-07T01:59:00+07:00'), 'within a day').toEqual({ an: 1 })
  expect(await namesAt('2025-07-07T02:59:00+07:00'), 'after more than a day').toEqual({ binh: 1 })
  answer({ user_id: 'chi', rank: 1 })
  expect(await namesAt('2025-07-07T03:01:00+07:00'), 'two minutes later, on Monday').toEqual({ chi: 1 })
  expect(callProcedure).toHaveBeenCalledTimes(3)
})

it('falls back to what it knows of this week when the call fails, and else lets nobody glow', async () => {
  answer({ user_id: 'an', rank: 2 })
  await namesAt('2025-07-08T12:00:00Z')
  vi.mocked(callProcedure).mockRejectedValue(new Error('no network'))
  expect(await namesAt('2025-07-10T12:00:00Z')).toEqual({ an: 2 })
  expect(await namesAt('2025-07-15T12:00:00Z')).toEqual({})
})

it('skips rows and a cache that nobody could have written', async () => {
  answer({ user_id: 'an', rank: '3' }, { user_id: 7, rank: 3 }, { rank: 3 }, { user_id: 'binh', rank: 4 })
  await (await openPreferences()).set('glow_names_cache_v1', { at: 'now', ranks: [1] })
  expect(await namesAt('2025-07-08T12:00:00Z')).toEqual({ binh: 4 })
})
