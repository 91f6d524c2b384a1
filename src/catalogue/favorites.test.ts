import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { callProcedure } from '../backend/client.ts'
import { createScope, type Scope } from '../backend/scope.ts'
import { signedInUser } from '../backend/session.ts'
import { BackendError } from '../core/backendErrors.ts'
import { favoritesProvider, setFavorite, withFavoriteChanged } from './favorites.ts'

vi.mock('../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../backend/client.ts')>()),
  callProcedure: vi.fn(),
}))

let scope: Scope
/** What the server has, and the calls that it hasn't answered yet. */
let saved: Set<string>
let waiting: ((isRefused?: boolean) => void)[]

beforeEach(async () => {
  signedInUser.set({ userId: 'u1', isAnonymous: false })
  scope = createScope()
  saved = new Set(['old'])
  waiting = []
  vi.mocked(callProcedure).mockImplementation(async (name, parameters = {}) => {
    if (name === 'my_favorites') return { favorites: [...saved].map((id) => ({ app_id: id, at: '2025-07-01T00:00:00Z' })), returned: null }
    const isRefused = await new Promise<boolean | undefined>((answer) => { waiting.push(answer) })
    if (isRefused) throw new BackendError({ message: 'favorites_full' })
    if (parameters.p_on === true) saved.add(String(parameters.p_app))
    else saved.delete(String(parameters.p_app))
    return undefined
  })
  await scope.fetch(favoritesProvider)
})
afterEach(() => scope.close())

const shown = () => scope.peek(favoritesProvider)?.favorites.map(({ appId }) => appId).join(' ')
const soon = () => new Promise((resolve) => setTimeout(resolve, 5))

async function answer(isRefused = false): Promise<void> {
  await vi.waitFor(() => expect(waiting).toHaveLength(1))
  waiting.shift()?.(isRefused)
  await soon()
}

it('keeps the server where the screen is when an app is removed and taken back at once', async () => {
  const changes = [setFavorite(scope, 'old', false), setFavorite(scope, 'old', true)]
  expect(shown()).toBe('old')
  await answer()
  await answer()
  await Promise.all(changes)
  expect([...saved]).toEqual(['old'])
})

it('returns to what the server has when the last change is refused, and leaves other apps alone', async () => {
  const on = setFavorite(scope, 'new', true)
  const off = expect(setFavorite(scope, 'new', false)).rejects.toThrow('favorites_full')
  const other = setFavorite(scope, 'other', true)
  await soon()
  waiting.pop()?.()
  await other
  await answer()
  await on
  await answer(true)
  await off
  expect(shown()?.split(' ').sort()).toEqual(['new', 'old', 'other'])
  expect(saved).toContain('new')
})

it('never takes a change back with an answer from before it', async () => {
  const change = setFavorite(scope, 'new', true)
  const refreshed = scope.refresh(favoritesProvider)
  const read = scope.queryClient.refetchQueries()
  await answer()
  await Promise.all([change, refreshed, read])
  expect(shown()).toContain('new')
})

it('puts an app back where its time belongs', () => {
  const at = (day: number) => new Date(2025, 6, day)
  const bundle = { favorites: [{ appId: 'b', at: at(5) }, { appId: 'd', at: at(2) }], returned: [] }
  const order = (day?: number) => withFavoriteChanged(bundle, 'x', { appId: 'x', at: day === undefined ? undefined : at(day) })
    .favorites.map(({ appId }) => appId).join('')
  expect([order(), order(9), order(5), order(3), order(1)]).toEqual(['xbd', 'xbd', 'xbd', 'bxd', 'bdx'])
})

it('asks nothing for a guest', async () => {
  vi.mocked(callProcedure).mockClear()
  signedInUser.set({ userId: 'g', isAnonymous: true })
  expect(await scope.fetch(favoritesProvider)).toEqual({ favorites: [], returned: [] })
  expect(callProcedure).not.toHaveBeenCalled()
})
