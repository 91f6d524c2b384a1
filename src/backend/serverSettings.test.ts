import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { FormatError, NetworkError } from '../core/backendErrors.ts'
import type { JsonObject } from '../core/json.ts'
import { openPreferences } from '../platform/preferences.ts'
import { backendClient, callProcedure } from './client.ts'
import { clearDiskCache } from './diskCache.ts'
import { createScope, type Scope } from './scope.ts'
import { minBuildProvider, readStatusSettings, remoteAppSettingsProvider } from './serverSettings.ts'
import { signedInUser } from './session.ts'
import { userProfileProvider } from './userProfile.ts'

vi.mock('./client.ts', async (original) => ({
  ...(await original<typeof import('./client.ts')>()), callProcedure: vi.fn(), backendClient: vi.fn(),
}))

/** The one row of the table, and which columns were asked for. */
let row: JsonObject | null
const select = vi.fn((_columns: string) => ({ eq: () => ({ maybeSingle: () => ({ throwOnError: async () => ({ data: row }) }) }) }))
const answerStatus = (settings: unknown) => vi.mocked(callProcedure).mockResolvedValue({ has_profile: true, id: 'u1', settings })

let scope: Scope
beforeEach(async () => {
  localStorage.clear()
  await openPreferences()
  await clearDiskCache()
  vi.mocked(backendClient).mockReturnValue({ from: () => ({ select }) } as unknown as ReturnType<typeof backendClient>)
  row = { min_build: 7 }
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  scope = createScope()
})
afterEach(() => {
  scope.close()
  signedInUser.set(undefined)
  vi.clearAllMocks()
})

it('the status tells a setting, or that only a fresh one counts, or nothing', async () => {
  const read = (keys: string[], freshOnly = false) => readStatusSettings(scope.get, keys, { freshOnly })
  answerStatus({ min_build: 0 })
  scope.store.sub(userProfileProvider, () => undefined)
  expect(read([])).toBeUndefined()
  await vi.waitFor(() => expect(read(['min_build'])).toEqual({ min_build: 0 }))
  expect(read(['min_build', 'fb_post_url'])).toBeUndefined()

  vi.mocked(callProcedure).mockRejectedValue(new NetworkError('offline'))
  void scope.refresh(userProfileProvider)
  await vi.waitFor(() => expect(scope.peek(userProfileProvider)?.answerOrigin?.offline).toBe(true))
  await vi.waitFor(() => expect(read(['min_build'], true)).toEqual({}))
  expect(read(['min_build'])).toEqual({ min_build: 0 })
  signedInUser.set(undefined)
  expect(read(['min_build'], true)).toBeUndefined()
})

it.each<[string, unknown, JsonObject | null, number | undefined, number]>([
  ['the status', { min_build: 18 }, null, 18, 0],
  ['the table, when the status does not know', {}, { min_build: 7 }, 7, 1],
  ['the table, when there are no settings', null, { min_build: null }, 0, 1],
  ['nobody', null, null, 0, 1],
  ['a status that is wrong', { min_build: '18' }, null, undefined, 0],
])('the lowest build is told by %s', async (_name, settings, inTable, minBuild, questions) => {
  row = inTable
  answerStatus(settings)
  scope.store.sub(minBuildProvider, () => undefined)
  await vi.waitFor(() => expect(scope.get(minBuildProvider)).toMatchObject({ isLoading: false, isFetching: false }))
  expect(scope.get(minBuildProvider)).toMatchObject({ data: minBuild })
  if (minBuild === undefined) expect(scope.get(minBuildProvider).error).toBeInstanceOf(FormatError)
  expect(select).toHaveBeenCalledTimes(questions)
})

it.each<[JsonObject | null, object]>([
  [null, { oauthFallback: false, reviewBonusPoints: 2, reportFeedbackPoints: 3 }],
  [{ oauth_fallback: 'true', review_bonus_points: 0 }, { oauthFallback: false, reviewBonusPoints: 0, reportFeedbackPoints: 3 }],
  [{ oauth_fallback: true, report_feedback_points: 4.5 }, { oauthFallback: true, reviewBonusPoints: 2, reportFeedbackPoints: 4 }],
])('visitors get the row %j', async (inTable, expected) => {
  signedInUser.set(undefined)
  row = inTable
  scope.store.sub(remoteAppSettingsProvider, () => undefined)
  await vi.waitFor(() => expect(scope.get(remoteAppSettingsProvider).data).toEqual(expected))
  expect(callProcedure).not.toHaveBeenCalled()
})
