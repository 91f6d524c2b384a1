/*
 * Holds the parts of the app search: the gate in front of it, the input field and the result list.
 * The query itself lives with the parent, which passes it to the field and to the results
 * separately. Results are computed on the client from the searchable apps already in the atom, so
 * typing sends no request from here; a deferred copy of the query keeps the field quick while the
 * list catches up.
 */
import { useAtomValue } from 'jotai'
import { memo, type ReactNode, useDeferredValue, useMemo } from 'react'
import { MdPersonOutline } from 'react-icons/md'
import { favoritesGateProvider } from '../../quota/quota.ts'
import { FavoritesLockedPanel } from '../../quota/QuotaNotices.tsx'
import { AppIcon } from '../../records/AppIcon.tsx'
import type { AppListing } from '../../records/appListing.ts'
import { appPagePath } from '../../records/appRules.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { EmptyStateView } from '../../ui/controls/EmptyStateView.tsx'
import { LazyRows } from '../../ui/controls/LazyRows.tsx'
import { PictureRow } from '../../ui/controls/PictureRow.tsx'
import { SearchField } from '../../ui/controls/SearchField.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { searchableAppsProvider } from '../favorites.ts'
import { FavoriteToggleButton } from '../FavoriteToggleButton.tsx'
import styles from './AppSearch.module.css'
import { searchApps } from './searchApps.ts'

/** Favourites and the search are for members who have done the day's tests; others learn here what is missing. */
export function FavoritesGateView({ children }: { children: ReactNode }) {
  const t = useText()
  const { push } = useNavigation()
  const gate = useAtomValue(favoritesGateProvider)
  // The gate has an open state, a locked one, and the rest, which is treated as a guest. A new
  // gate value would land in the guest view and be asked to sign in, so give it a branch of its
  // own above that return.
  if (gate === 'open') return children
  if (gate === 'locked') return <FavoritesLockedPanel />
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

interface AppSearchFieldProps {
  value: string
  onChange: (value: string) => void
  autoFocus?: boolean
}

/**
 * The props are spread after the hint and so would win over it, but the interface has no `hint`,
 * which keeps the wording the same wherever the field is used.
 */
export function AppSearchField(props: AppSearchFieldProps) {
  const t = useText()
  return <SearchField hint={t('Gõ tên app hoặc tên tester', 'Type an app or tester name')} {...props} />
}

/** What the search finds among today's apps, with every keystroke. */
export function AppSearchResults({ query }: { query: string }) {
  const t = useText()
  const apps = useAtomValue(searchableAppsProvider)
  // React may first render with the previous value and then work through the new one at lower
  // priority, so fast typing isn't held up by the list. Trimming comes first: "chess" and "chess "
  // are equal strings and cause no second search.
  const shownQuery = useDeferredValue(query.trim())
  // Searches again only when the trimmed text or the identity of the app list changes, not on
  // other renders.
  const hits = useMemo(() => searchApps(apps, shownQuery), [apps, shownQuery])
  // The checks and messages below read `shownQuery`, not `query`, so the quoted text in "No apps
  // match" belongs to the same search as `hits`, even while a newer query is waiting.
  if (shownQuery === '') return <ListHintText>{t('Gõ tên app hoặc tên tester', 'Type an app or tester name')}</ListHintText>
  if (hits.length === 0) {
    return <ListHintText>{t(`Không thấy app nào khớp "${shownQuery}"`, `No apps match "${shownQuery}"`)}</ListHintText>
  }
  // The 72 has to fit the height of the tile; when the tile's layout or its two-line owner text
  // grows, look at this number too.
  return <LazyRows items={hits} rowHeight={72}>{(app) => <AppSearchResultTile key={app.id} app={app} />}</LazyRows>
}

const ListHintText = ({ children }: { children: string }) => <p className={styles.hint}>{children}</p>

/**
 * Memoised because neighbouring queries share many hits: a tile whose `app` is the same object
 * needn't render again after a keystroke.
 */
const AppSearchResultTile = memo(function AppSearchResultTile({ app }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  // A missing owner and an empty name are folded into one case, which leaves out the "by" line.
  const owner = app.ownerName ?? ''
  return (
    <Card flush label={app.name} className={styles.row} onClick={() => void push(appPagePath(app.id))}>
      <PictureRow picture={<AppIcon app={app} size={44} />} name={app.name} trailing={<FavoriteToggleButton app={app} />}>
        {owner !== '' && <p className="muted two-lines">{t('của ', 'by ')}{owner}</p>}
      </PictureRow>
    </Card>
  )
})
