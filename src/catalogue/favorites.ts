import { atom } from 'jotai'
import { callProcedure } from '../backend/client.ts'
import type { Scope } from '../backend/scope.ts'
import { signatureOf, signedInUser } from '../backend/session.ts'
import { source } from '../backend/source.ts'
import { asObject, type JsonObject, listOf, optionalText, optionalTime, requiredText, textOf } from '../core/json.ts'
import type { AppListing } from '../records/appListing.ts'
import { todayAppsProvider, todayProductionAppsProvider } from '../records/todayBundle.ts'

export type FavoriteEntry = ReturnType<typeof parseFavoriteEntry>

function parseFavoriteEntry(item: unknown) {
  const json = asObject(item, 'favorite')
  optionalText(json, 'at')
  return { appId: requiredText(json, 'app_id'), at: optionalTime(json, 'at') }
}

/** Somebody who tested one of the user's apps yesterday or today, and whose apps the user may test in return. */
export type ReturnedFavor = ReturnType<typeof parseReturnedFavor>

function parseReturnedFavor(item: unknown) {
  const json = asObject(item, 'returned')
  optionalText(json, 'my_app_id')
  return {
    ownerId: requiredText(json, 'owner_id'),
    ownerName: textOf(json, 'owner_name'),
    /** The quota day of that test. */
    day: textOf(json, 'day'),
    myAppName: textOf(json, 'my_app_name'),
  }
}

export type FavoritesBundle = ReturnType<typeof parseFavoritesBundle>

const parseFavoritesBundle = (json: JsonObject) => ({
  /** The newest first. */
  favorites: listOf(json, 'favorites', parseFavoriteEntry),
  returned: listOf(json, 'returned', parseReturnedFavor),
})

const noFavorites: FavoritesBundle = { favorites: [], returned: [] }

/** Removes the app, or puts its entry where its time belongs; without a time it comes first. */
export function withFavoriteChanged(bundle: FavoritesBundle, appId: string, entry?: FavoriteEntry): FavoritesBundle {
  const favorites = bundle.favorites.filter((favorite) => favorite.appId !== appId)
  if (entry) {
    const { at } = entry
    const place = at ? favorites.findIndex((favorite) => !favorite.at || favorite.at <= at) : 0
    favorites.splice(place === -1 ? favorites.length : place, 0, entry)
  }
  return { ...bundle, favorites }
}

/** The changes of one user to one app. */
interface AppChanges {
  /** As the server has it. */
  saved: FavoriteEntry | undefined
  /** The latest call; the next one waits for it. */
  last: Promise<unknown>
}
const changesProvider = atom(() => ({ count: 0, running: new Map<string, AppChanges>() }))

async function fetchFavorites(scope: Scope): Promise<FavoritesBundle> {
  const changes = scope.get(changesProvider)
  // An answer from before a change would take that change back on the screen.
  for (;;) {
    const known = changes.count
    await Promise.allSettled(Array.from(changes.running.values(), ({ last }) => last))
    const bundle = parseFavoritesBundle(asObject(await callProcedure('my_favorites'), 'my_favorites'))
    if (changes.count === known) return bundle
  }
}

export const favoritesProvider = source<FavoritesBundle>({
  name: 'my_favorites',
  sections: ['everything'],
  lifetime: 'scope',
  fetch: ({ scope, user }) => (!user || user.isAnonymous ? noFavorites : fetchFavorites(scope)),
})

export const favoriteAppIdsProvider = atom((get): ReadonlySet<string> =>
  new Set(get(favoritesProvider).data?.favorites.map(({ appId }) => appId)))

export const favoriteEntryOf = (scope: Scope, appId: string): FavoriteEntry | undefined =>
  scope.peek(favoritesProvider)?.favorites.find((favorite) => favorite.appId === appId)

/**
 * Shows the change at once. The calls for one app go out one after the other, so that the server ends with what the
 * screen shows; when the last one fails, the screen returns to what the server has.
 */
export async function setFavorite(scope: Scope, appId: string, isOn: boolean, at = new Date()): Promise<void> {
  const shown = favoriteEntryOf(scope, appId)
  if ((shown !== undefined) === isOn) return
  const user = signatureOf(signedInUser.get())
  const show = (entry: FavoriteEntry | undefined) =>
    scope.update(favoritesProvider, (shown = noFavorites) => withFavoriteChanged(shown, appId, entry))

  const entry = isOn ? { appId, at } : undefined
  show(entry)
  const changes = scope.get(changesProvider)
  changes.count++
  const key = `${user} ${appId}`
  const app = changes.running.get(key) ?? { saved: shown, last: Promise.resolve() }
  const save = async () => {
    if (signatureOf(signedInUser.get()) === user) await callProcedure('set_app_favorite', { p_app: appId, p_on: isOn })
  }
  const call = app.last.then(save, save)
  app.last = call
  changes.running.set(key, app)
  try {
    await call
    app.saved = entry
  } catch (error) {
    if (app.last === call) show(app.saved)
    throw error
  } finally {
    if (app.last === call) changes.running.delete(key)
  }
}

/** Today's apps of others, then those in production, each once: what favourites and the search find. */
export const searchableAppsProvider = atom((get): readonly AppListing[] => {
  const apps = [...(get(todayAppsProvider).data ?? []), ...(get(todayProductionAppsProvider).data ?? [])]
  const byId = new Map<string, AppListing>()
  for (const app of apps) if (!app.isOwner && !byId.has(app.id)) byId.set(app.id, app)
  return Array.from(byId.values())
})
