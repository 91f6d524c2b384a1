/*
 * Starts the gallery on its own, with the providers its controls expect but a stub in place of the
 * page stack. The query string picks theme, language and first section, falling back to light, en
 * and actions.
 */
import { createRoot } from 'react-dom/client'
import { createScope, ScopeProvider } from '../../backend/scope.ts'
import { DialogHost } from '../controls/dialogs.tsx'
import { ToastHost } from '../controls/ToastHost.tsx'
import { NavigationContext, type Navigation } from '../navigation.ts'
import { StringsProvider } from '../strings.ts'
import '../theme/theme.css'
import { GalleryScreen } from './GalleryScreen.tsx'

// Opened by the development server at /src/ui/gallery/index.html, with ?theme=dark, ?language=vi, ?section=input.
const query = new URLSearchParams(location.search)
document.documentElement.dataset.theme = query.get('theme') ?? 'light'

const backHandlers: (() => void)[] = []
/**
 * Pages never change here: push settles at once with undefined, and the other moves do nothing.
 */
const navigation: Navigation = {
  push: () => Promise.resolve(undefined),
  go: () => undefined, replace: () => undefined,
  pop: () => undefined,
  canPop: () => true,
  // Returns the function that takes this handler off the list, wherever it stands by then.
  interceptBack(handler) {
    backHandlers.push(handler)
    return () => void backHandlers.splice(backHandlers.indexOf(handler), 1)
  },
}
// Just the newest handler runs; with none registered, nothing happens.
addEventListener('popstate', () => backHandlers.at(-1)?.())

const root = document.getElementById('root')
if (root) {
  createRoot(root).render(
    <StringsProvider locale={query.get('language') ?? 'en'}>
      <NavigationContext value={navigation}>
        <ScopeProvider scope={createScope()}>
          <ToastHost>
            <DialogHost><GalleryScreen start={query.get('section') ?? 'actions'} /></DialogHost>
          </ToastHost>
        </ScopeProvider>
      </NavigationContext>
    </StringsProvider>,
  )
}
