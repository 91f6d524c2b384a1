import type { FavoritesBundle, ReturnedFavor } from '../../catalogue/favorites.ts'
import type { AppListing } from '../../records/appListing.ts'

interface FavoriteApps {
  favorites: readonly AppListing[]
  returned: readonly { app: AppListing; favor: ReturnedFavor }[]
}

/** The favourites that can be tested, then the apps of those who tested the user's own, each app once. */
export function splitFavoriteApps(bundle: FavoritesBundle, apps: readonly AppListing[]): FavoriteApps {
  const favorites = bundle.favorites.flatMap(({ appId }) => apps.find((app) => app.id === appId) ?? [])
  const listed = new Set(favorites)
  const returned = bundle.returned.flatMap((favor) =>
    apps.filter((app) => app.ownerId === favor.ownerId && !listed.has(app)).map((app) => {
      listed.add(app)
      return { app, favor }
    }))
  return { favorites, returned }
}
