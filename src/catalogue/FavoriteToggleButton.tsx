/*
 * Heart buttons for favourites, and the hook that does the marking. FavoriteToggleButton reads the
 * shared favourites and toggles through the hook without an undo, since a second tap takes it
 * back. RemoveFavoriteButton only draws the filled heart and leaves the work to its caller, for
 * lists where the row goes away with the mark.
 */
import { atom, useAtomValue } from 'jotai'
import { useMemo } from 'react'
import { MdFavorite, MdFavoriteBorder } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import type { AppListing } from '../records/appListing.ts'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { favoriteAppIdsProvider, favoriteEntryOf, favoritesProvider, setFavorite } from './favorites.ts'
import styles from './FavoriteToggleButton.module.css'

/** Marks or unmarks an app; with `undo` a removal can be taken back, and the app returns to its old place. */
export function useToggleFavorite() {
  const t = useText()
  const scope = useScope()
  const { showToast, showErrorToast } = useToast()
  return function toggleFavoriteWithUndo(appId: string, isOn: boolean, { undo = false } = {}): void {
    // Must be read before setFavorite runs: once the app is unmarked, its entry can no longer be
    // relied on to tell its old place.
    const at = favoriteEntryOf(scope, appId)?.at
    setFavorite(scope, appId, isOn).catch(showErrorToast)
    // The toast doesn't wait for the change to be stored; if that fails, an error toast follows
    // from the catch above.
    if (isOn || !undo) return
    showToast(t('Đã bỏ khỏi yêu thích', 'Removed from favorites'), {
      action: t('Hoàn tác', 'Undo'),
      // Passing the old value of at puts the app back where it was instead of treating it as newly
      // added.
      onAction: () => void setFavorite(scope, appId, true, at).catch(showErrorToast),
    })
  }
}

/**
 * Reduced to a boolean, so that buttons render again when loading ends and not with each change to
 * the favourites.
 */
const hasFavoritesProvider = atom((get) => get(favoritesProvider).data !== undefined)

export function FavoriteToggleButton({ app }: { app: Pick<AppListing, 'id'> }) {
  const t = useText()
  // The atom has to stay the same between renders, as a new one each time would make jotai
  // subscribe over and over; it is rebuilt only for another app id. Since it yields a boolean, a
  // change to other apps doesn't render this heart again.
  const isFavorite = useAtomValue(useMemo(() => atom((get) => get(favoriteAppIdsProvider).has(app.id)), [app.id]))
  // Before the favourites have loaded, the heart can't know whether a tap should add or remove, so
  // it stays disabled.
  const isReady = useAtomValue(hasFavoritesProvider)
  const toggle = useToggleFavorite()
  return (
    <IconButton
      icon={isFavorite ? <MdFavorite /> : <MdFavoriteBorder />}
      label={isFavorite ? t('Bỏ khỏi yêu thích', 'Remove from favorites') : t('Thêm vào yêu thích', 'Add to favorites')}
      className={isFavorite ? styles.favorite : undefined}
      disabled={!isReady}
      onClick={() => toggle(app.id, !isFavorite)}
    />
  )
}

/** The heart of a list that holds only favourites: it removes, and offers to take that back. */
export function RemoveFavoriteButton({ onClick }: { onClick: () => void }) {
  const t = useText()
  return (
    <IconButton
      icon={<MdFavorite />} label={t('Bỏ khỏi yêu thích', 'Remove from favorites')} className={styles.favorite} onClick={onClick}
    />
  )
}
