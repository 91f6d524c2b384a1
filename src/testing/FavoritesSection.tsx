/*
 * Draws the user's liked apps and, below them, the apps of members who tested the user's own. The
 * gate is decided first and puts a notice in place of the lists for guests and locked users.
 * Otherwise the lists are mounted only after the section has been visible once, which a flag in
 * the scope records. That flag is only ever set here, so hiding the section again doesn't unmount
 * them.
 */
import { useAtomValue } from 'jotai'
import { useEffect } from 'react'
import { MdPersonOutline } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { favoritesProvider, type ReturnedFavor } from '../catalogue/favorites.ts'
import { RemoveFavoriteButton, useToggleFavorite } from '../catalogue/FavoriteToggleButton.tsx'
import { dailyQuotaStatusProvider } from '../catalogue/todayBundle.ts'
import { todayQuotaDayKey } from '../core/formats.ts'
import { useIsVisible } from '../ui/activity.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './FavoritesSection.module.css'
import { favoritesGateProvider } from './quota.ts'
import { FavoritesLockedPanel } from './QuotaNotices.tsx'
import { favoriteAppsProvider, favoritesSeenProvider } from './sections.ts'
import { TodayAppRow } from './TodayAppRow.tsx'

/** The apps that the user likes, and those of members who tested the user's own. */
export function FavoritesSection() {
  const scope = useScope()
  const gate = useAtomValue(favoritesGateProvider)
  const isSeen = useAtomValue(favoritesSeenProvider)
  const isVisible = useIsVisible()
  // Stands before the early returns, as hooks must run in the same order on each render. The flag
  // is therefore set behind a closed gate too, and the list can appear as soon as the gate opens.
  useEffect(() => { if (isVisible) scope.set(favoritesSeenProvider, true) }, [isVisible, scope])
  if (gate === 'guest') return <GuestFavorites />
  if (gate === 'locked') return <FavoritesLockedPanel />
  // The first visible render may still show the empty block: the effect sets the flag afterwards,
  // and that change renders the list.
  return isSeen ? <FavoritesList /> : <div className={styles.unseen} />
}

function GuestFavorites() {
  const t = useText()
  const { push } = useNavigation()
  return (
    <EmptyStateView
      scrollable
      icon={<MdPersonOutline />}
      title={t('Bạn đang xem với tư cách khách', 'You are browsing as a guest')}
      subtitle={t(
        'Cài, dùng thử và nộp báo cáo thử thoải mái (0 điểm). Đăng nhập để được tính điểm theo chuỗi ngày.',
        'Install, try apps and submit trial reports freely (0 points). Sign in to earn streak points.',
      )}
      actionLabel={t('Đăng nhập', 'Sign in')}
      onAction={() => void push('/login')}
    />
  )
}

function FavoritesList() {
  const t = useText()
  // Drives only the state that `AsyncView` shows; the rows themselves come from `apps`.
  const favorites = useSource(favoritesProvider)
  // May be undefined. The comparisons with 0 are then false, so neither a hint nor a row appears,
  // and "nobody has tested" is claimed only of a list known to be empty.
  const apps = useAtomValue(favoriteAppsProvider)
  // The server's quota day goes first; the locally computed key fills in while the status has no
  // data.
  const today = useAtomValue(dailyQuotaStatusProvider).data?.day ?? todayQuotaDayKey()
  // Here, since the row with the heart goes at once.
  const toggleFavorite = useToggleFavorite()
  // Every day other than `today` is worded as yesterday, so this holds only while the returned
  // favors cover just those two days. The days are compared as text and must share one format.
  const relationOf = ({ ownerName, myAppName, day }: ReturnedFavor) => (day === today
    ? t(`${ownerName} đã test ${myAppName} · hôm nay`, `${ownerName} tested ${myAppName} · today`)
    : t(`${ownerName} đã test ${myAppName} · hôm qua`, `${ownerName} tested ${myAppName} · yesterday`))
  // Both lists use the app's identifier as key. They are separate arrays, so an app may stand in
  // both, but must not occur twice in one.
  return (
    <AsyncView value={favorites}>
      {() => (
        <>
          <h3 className={styles.label}>{t('Yêu thích', 'Favorites')}</h3>
          {apps?.favorites.length === 0 && (
            <p className={styles.hint}>{t('Bấm 🔍 rồi chạm ♡ để thêm app yêu thích', 'Tap 🔍 then ♡ to add favorite apps')}</p>
          )}
          {apps?.favorites.map((app) => (
            <TodayAppRow
              key={app.id} app={app}
              trailing={<RemoveFavoriteButton onClick={() => toggleFavorite(app.id, false, { undo: true })} />}
            />
          ))}
          <h3 className={styles.label}>{t('Đã test cho bạn hôm qua và hôm nay', 'Tested your apps yesterday or today')}</h3>
          {apps?.returned.length === 0 && (
            <p className={styles.hint}>
              {t('Chưa có ai test app của bạn hôm qua và hôm nay', 'Nobody has tested your apps yesterday or today')}
            </p>
          )}
          {apps?.returned.map(({ app, favor }) => <TodayAppRow key={app.id} app={app} relation={relationOf(favor)} />)}
        </>
      )}
    </AsyncView>
  )
}
