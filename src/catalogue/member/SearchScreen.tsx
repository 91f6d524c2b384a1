/*
 * Puts the search field in the page header and the results below it, with the query held here as
 * the link between them. The field appears only once today's apps are loaded and the gate is open;
 * the body shows a spinner until then and afterwards leaves it to the gate view what to display.
 */
import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { useSource } from '../../backend/source.ts'
import { favoritesGateProvider } from '../../quota/quota.ts'
import { todayBundleProvider } from '../../records/todayBundle.ts'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { Spinner } from '../../ui/controls/Progress.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './AppSearch.module.css'
import { AppSearchField, AppSearchResults, FavoritesGateView } from './AppSearch.tsx'

/**
 * Runs on each touch move over the results, since a focused field would keep the on-screen
 * keyboard over them. Once nothing has focus, further calls change nothing that matters.
 */
const closeKeyboard = () => {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

export function SearchScreen() {
  const t = useText()
  const { isLoading } = useSource(todayBundleProvider)
  const isOpen = useAtomValue(favoritesGateProvider) === 'open' && !isLoading
  const [query, setQuery] = useState('')
  return (
    <Page
      title={t('Tìm app / tester', 'Search apps / testers')}
      header={isOpen && <div className={styles.field}><AppSearchField autoFocus value={query} onChange={setQuery} /></div>}
    >
      {isLoading
        ? <Spinner />
        : (
          <div className={styles.results} onTouchMove={closeKeyboard}>
            <Content><FavoritesGateView><AppSearchResults query={query} /></FavoritesGateView></Content>
          </div>
        )}
    </Page>
  )
}
