import { type HomeTab, homeTabProvider } from '../backend/homeTabs.ts'
import { useScope } from '../backend/scope.ts'
import { useNavigation } from './navigation.ts'

/** Leaves every page for the home, where the tab is selected. */
export function useOpenHomeTab(): (tab: HomeTab) => void {
  const scope = useScope()
  const { go } = useNavigation()
  return function openHomeTab(tab) {
    scope.set(homeTabProvider, tab)
    go('/')
  }
}
