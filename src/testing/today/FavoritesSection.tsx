/*
 * Shows the user's favorite apps and those of members who tested for the user, behind
 * FavoritesGateView. The content is first mounted when the section comes into view and stays from
 * then on. A blank query shows the lists, any other the search results. The rows come from
 * favoriteAppsProvider, while favoritesProvider goes through AsyncView, which decides when they
 * appear.
 */
import { useAtomValue } from 'jotai'
import { useEffect, useRef, useState } from 'react'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { favoritesProvider, type ReturnedFavor } from '../../catalogue/favorites.ts'
import { RemoveFavoriteButton, useToggleFavorite } from '../../catalogue/FavoriteToggleButton.tsx'
import { AppSearchField, AppSearchResults, FavoritesGateView } from '../../catalogue/member/AppSearch.tsx'
import { todayQuotaDayKey } from '../../core/formats.ts'
import { todayListModes } from '../../core/kinds.ts'
import type { Observable } from '../../core/observable.ts'
import { dailyQuotaStatusProvider } from '../../records/todayBundle.ts'
import { useIsVisible } from '../../ui/activity.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { FoldingRows } from '../../ui/controls/FoldingRows.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './FavoritesSection.module.css'
import { favoriteAppsProvider, favoritesSeenProvider } from './sections.ts'
import { TodayAppRow } from './TodayAppRow.tsx'

/**
 * This section's index among the Today sections, on the same scale as the places that position
 * reports.
 */
const page = todayListModes.indexOf('favorites')

/** The apps that the user likes, and those of members who tested the user's own. */
export function FavoritesSection({ position }: { position: Observable<number> }) {
  const scope = useScope()
  const isSeen = useAtomValue(favoritesSeenProvider)
  const isVisible = useIsVisible()
  // Nothing here sets the flag back, so swiping away doesn't unmount the lists or lose the query.
  // As effects run after the render, the first visible one still shows the empty placeholder.
  useEffect(() => { if (isVisible) scope.set(favoritesSeenProvider, true) }, [isVisible, scope])
  return <FavoritesGateView>{isSeen ? <SearchableFavorites position={position} /> : <div className={styles.unseen} />}</FavoritesGateView>
}

function SearchableFavorites({ position }: { position: Observable<number> }) {
  const [query, setQuery] = useState('')
  // Marks off the search field, so that only a focus inside it is taken away.
  const search = useRef<HTMLDivElement>(null)
  // The keyboard goes when the section does.
  useEffect(() => position.subscribe((place) => {
    // Places are fractions while the sections move. With page at 2, a place of 2.4 keeps the focus
    // and 2.5 drops it, as the neighbour is then just as near. A focus elsewhere stays, since it
    // may belong to another section.
    const focused = document.activeElement
    if (Math.abs(place - page) >= 0.5 && focused instanceof HTMLElement && search.current?.contains(focused)) focused.blur()
  }), [position])
  return (
    <>
      <div ref={search}><AppSearchField value={query} onChange={setQuery} /></div>
      {query.trim() === '' ? <FavoritesList /> : <AppSearchResults query={query} />}
    </>
  )
}

function FavoritesList() {
  const t = useText()
  const favorites = useSource(favoritesProvider)
  const apps = useAtomValue(favoriteAppsProvider)
  // The day of the quota status comes first, the computed key only fills in while that isn't
  // loaded.
  const today = useAtomValue(dailyQuotaStatusProvider).data?.day ?? todayQuotaDayKey()
  // Here, since the row with the heart goes soon.
  const toggleFavorite = useToggleFavorite()
  // Each day other than today is told as yesterday, which relies on the list holding no older
  // favors.
  const relationOf = ({ ownerName, myAppName, day }: ReturnedFavor) => (day === today
    ? t(`${ownerName} đã test ${myAppName} · hôm nay`, `${ownerName} tested ${myAppName} · today`)
    : t(`${ownerName} đã test ${myAppName} · hôm qua`, `${ownerName} tested ${myAppName} · yesterday`))
  // The value of favorites isn't used for the rows. As long as apps is undefined neither rows nor
  // hints appear, because undefined === 0 is false: a hint needs a list that is known to be empty.
  return (
    <AsyncView value={favorites}>
      {() => (
        <div className={styles.list}>
          <h3 className={styles.label}>{t('Yêu thích', 'Favorites')}</h3>
          {apps?.favorites.length === 0 && (
            <p className={styles.hint}>{t('Bấm 🔍 rồi chạm ♡ để thêm app yêu thích', 'Tap 🔍 then ♡ to add favorite apps')}</p>
          )}
          <FoldingRows>
            {apps?.favorites.map((app) => (
              <TodayAppRow
                key={app.id} app={app}
                trailing={<RemoveFavoriteButton onClick={() => toggleFavorite(app.id, false, { undo: true })} />}
              />
            ))}
          </FoldingRows>
          <h3 className={styles.label}>{t('Đã test cho bạn hôm qua và hôm nay', 'Tested your apps yesterday or today')}</h3>
          {apps?.returned.length === 0 && (
            <p className={styles.hint}>
              {t('Chưa có ai test app của bạn hôm qua và hôm nay', 'Nobody has tested your apps yesterday or today')}
            </p>
          )}
          {apps?.returned.map(({ app, favor }) => <TodayAppRow key={app.id} app={app} relation={relationOf(favor)} />)}
        </div>
      )}
    </AsyncView>
  )
}
