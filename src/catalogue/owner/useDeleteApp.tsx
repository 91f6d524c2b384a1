/*
 * Deletes an app from its own page. The returned function asks first, with a text that depends on
 * how many testers have the app installed, and then runs the deletion under the page's busy flag.
 * Once the backend has answered, the cached sections are refreshed; the toast and the navigation
 * follow only while the page is still mounted.
 */
import { MdDeleteForever } from 'react-icons/md'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import type { AppListing } from '../../records/appListing.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { useAppPage } from '../appPage.ts'
import { deleteApp } from './appStatus.ts'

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
    // A failure here ends the function: no refresh, no toast, and the page stays open.
    const notified = await deleteApp(id)
    // Comes before the mounted check, so that the lists are refreshed even when the user left the
    // page during the deletion.
    refreshSections(scope, ['today', 'profile', 'myApps', 'group'])
    if (!isMounted()) return
    showToast(t(
      `Đã xóa app · báo ${notified} tester`,
      `App deleted · ${plural(notified, 'notified 1 tester', `notified ${notified} testers`)}`,
    ))
    // The page's app is gone, so the page is left even when there is nothing to go back to.
    if (canPop()) pop()
    else go('/')
  }

  return async () => {
    // Used by the English body alone; the Vietnamese one shows the bare number, also for 0.
    const installed = installCount === 0
      ? 'No one is currently installed.'
      : `${plural(installCount, '1 tester', `${installCount} testers`)} currently installed will be notified to uninstall.`
    const confirmed = await dialogs.confirm({
      icon: <MdDeleteForever className="danger" />,
      title: t(`Xóa "${name}"?`, `Delete "${name}"?`),
      body: t(
        `App, ảnh proof, báo cáo và danh sách tester của app sẽ bị xóa vĩnh viễn — không hoàn tác được. Điểm mọi người đã nhận vẫn giữ nguyên. ${installCount} người đang cài sẽ được báo để gỡ app.`,
        `The app, its proof images, reports and tester list will be deleted permanently — this can’t be undone. Points everyone has earned stay. ${installed}`,
      ),
      confirmLabel: t('Xóa app', 'Delete app'),
      danger: true,
    })
    if (confirmed) await runWithBusyFlag(removeAndLeave)
  }
}
