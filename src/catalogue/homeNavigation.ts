import { homeTabProvider } from '../backend/homeTabs.ts'
import { useScope } from '../backend/scope.ts'
import { useNavigation } from '../ui/navigation.ts'

const todayTab = 0

/** For "Test other apps": the home screen with the list of today's apps. */
export function useGoToTodayTab(): () => void {
  const scope = useScope()
  const { go } = useNavigation()
  return function goToTodayTab() {
    scope.set(homeTabProvider, todayTab)
    go('/')
  }
}
