import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { callProcedure } from '../backend/client.ts'
import { createScope, type Scope } from '../backend/scope.ts'
import { signedInUser } from '../backend/session.ts'
import { FormatError, NetworkError } from '../core/errors.ts'
import { favoriteEntryOf, favoritesProvider, parseFavoritesBundle, setFavorite, withFavoriteChanged } from './favorites.ts'

vi.mock('../backend/client.ts', async (original) => ({
  ...(await original<typeof import('../backend/client.ts')>()),
  callProcedure: vi.fn(),
}))

const day = (number: number) => new Date(Date.UTC(2025, 0, number))

describe('the list of favourites', () => {
  const bundle = parseFavoritesBundle({
    favorites: [{ app_id: 'c', at: '2025-01-03T00:00Z' }, { app_id: 'a', at: '2025-01-01T00:00Z' }, { app_id: 'old', at: '' }],
    returned: null,
  })

  it.each([
    [day(2), 'c new a old'],
    [day(3), 'new c a old'],
    [new Date(0), 'c a new old'],
    [undefined, 'new c a old'],
  ])('takes an app added at %s in its place', (at, order) => {
    const { favorites } = withFavoriteChanged(bundle, 'new', { appId: 'new', at })
    expect(favorites.map(({ appId }) => appId).join(' ')).toBe(order)
  })

  it.each([{ favorites: {} }, { favorites: [{}] }, { favorites: [{ app_id: 'a', at: 5 }] }, { returned: ['x'] }])(
    'refuses %j', (json) => expect(() => parseFavoritesBundle(json)).toThrow(FormatError))
})

describe('a change', () => {
  let scope: Scope
  /** The calls that wait for the server: [on, answer, fail]. */
  let sent: [boolean, () => void, (error: Error) => void][]
  const isFavorite = (appId: string) => favoriteEntryOf(scope, appId) !== undefined
  const settled = () => new Promise((resolve) => setTimeout(resolve))

  beforeEach(async () => {
    signedInUser.set({ userId: 'u1', isAnonymous: false })
    scope = createScope()
    sent = []
    vi.mocked(callProcedure).mockImplementation(async (name, parameters) => {
      if (name === 'my_favorites') return { favorites: [{ app_id: 'a', at: '2025-01-01T00:00Z' }] }
      return new Promise<void>((resolve, reject) => { sent.push([parameters?.p_on === true, resolve, reject]) })
    })
    await scope.fetch(favoritesProvider)
  })
  afterEach(() => scope.close())

  it('shows at once, and the server hears of each after the one before', async () => {
    const changes = [setFavorite(scope, 'a', false), setFavorite(scope, 'a', true, day(1)), setFavorite(scope, 'a', false)]
    expect(isFavorite('a')).toBe(false)
    for (const heard of [[false], [false, true], [false, true, false]]) {
      await settled()
      expect(sent.map(([isOn]) => isOn)).toEqual(heard)
      sent.at(-1)?.[1]()
    }
    await Promise.all(changes)
    await setFavorite(scope, 'a', false)
    expect(sent).toHaveLength(3)
  })

  it('is taken back when it fails, and others stay', async () => {
    const removed = setFavorite(scope, 'a', false)
    const added = setFavorite(scope, 'b', true)
    await settled()
    sent[0]?.[2](new NetworkError())
    sent[1]?.[1]()
    await expect(removed).rejects.toThrow(NetworkError)
    await added
    expect([favoriteEntryOf(scope, 'a')?.at, isFavorite('b')]).toEqual([day(1), true])
  })

  it('never reads the favourites of a guest', async () => {
    vi.mocked(callProcedure).mockClear()
    signedInUser.set({ userId: 'g', isAnonymous: true })
    expect(await scope.fetch(favoritesProvider)).toEqual({ favorites: [], returned: [] })
    expect(callProcedure).not.toHaveBeenCalled()
  })
})
