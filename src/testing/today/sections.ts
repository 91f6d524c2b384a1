import { atom } from 'jotai'
import { favoritesProvider, searchableAppsProvider } from '../../catalogue/favorites.ts'
import type { TodayListMode } from '../../core/kinds.ts'
import { favoritesGateProvider } from '../../quota/quota.ts'
import { todayProductionAppsProvider } from '../../records/todayBundle.ts'
import { installedHereProvider } from '../install/testLaunch.ts'
import { splitFavoriteApps } from './favoriteApps.ts'

/** The chosen section of the Today tab. */
export const todaySectionProvider = atom<TodayListMode>('normal')

/** Set when the favourites first come into view: until then nobody reads them. */
export const favoritesSeenProvider = atom(false)

/** The favourite apps, once they were looked at and while they may be seen. */
export const favoriteAppsProvider = atom((get) => {
  if (get(favoritesGateProvider) !== 'open' || !get(favoritesSeenProvider)) return undefined
  const favorites = get(favoritesProvider).data
  return favorites && splitFavoriteApps(favorites, get(searchableAppsProvider))
})

/** How many of the apps in production this phone has. */
export const productionAppsHereProvider = atom((get) =>
  (get(todayProductionAppsProvider).data ?? []).filter((app) => get(installedHereProvider(app.packageName)) === true).length)
