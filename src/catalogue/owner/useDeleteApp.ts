/*
 * Asks the owner, deletes the app under the page's busy flag, refreshes the sections that may list
 * it, and then leaves the page. An error from the deletion skips everything after it, so the page
 * stays.
 */
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import type { AppListing } from '../../records/appListing.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { useAppPage } from '../appPage.ts'
import { deleteApp } from './appStatus.ts'
import { deletionQuestion, deletionResult } from './deletion.tsx'

/** On an app's page: deletes the app after asking, and leaves the page. */
export function useDeleteApp({ id, name, installCount }: AppListing): () => Promise<void> {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { runWithBusyFlag } = useAppPage()
  const { canPop, pop, go } = useNavigation()
  const isMounted = useIsMounted()

  async function removeAndLeave() {
    const notified = await deleteApp(id)
    // Stands before the mounted check, as the sections are out of date even if the owner has
    // already left the page.
    refreshSections(scope, ['today', 'profile', 'myApps', 'group'])
    // Going back now would otherwise close whichever page the owner has moved on to.
    if (!isMounted()) return
    showToast(deletionResult(t, notified))
    if (canPop()) pop()
    else go('/')
  }

  return async () => {
    const confirmed = await dialogs.confirm(deletionQuestion(t, name, installCount))
    if (confirmed) await runWithBusyFlag(removeAndLeave)
  }
}
