/*
 * Deletes, reopens or uninstalls apps from the cleanup list, and purges many of them at once. Each
 * deletion asks first and then passes through one shared runner, which holds the busy state and
 * refreshes the cached sections afterwards. Reopening uses the same runner, while uninstalling
 * only makes a request to the device and stays outside it.
 */
import { MdDeleteForever } from 'react-icons/md'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { requestUninstallApp } from '../platform/device.ts'
import { type CleanupAppList, type CleanupAppRow, countDeletableCleanupApps } from '../records/cleanup.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { deleteApp } from './owner/appStatus.ts'
import { deletionQuestion, deletionResult } from './owner/deletion.tsx'
import { useReopenAppWithFeeConfirm } from './owner/MultiAppFeeDialog.tsx'
import { adminPurgeInactiveApps } from './purgeApps.ts'

/**
 * Derived from the hook, so the type follows the returned object by itself.
 */
export type AppRemoval = ReturnType<typeof useAppRemoval>

/** What members, owners and administrators do with apps that nobody looks after. One deletion or opening at a time. */
export function useAppRemoval() {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const reopenAppWithFeeConfirm = useReopenAppWithFeeConfirm()

  // An action that throws skips the refresh. The deletions ask their question before they enter
  // here, so the busy state doesn't cover the open dialog.
  const runAppsToRemoveAction = (action: () => Promise<void>) => run(async () => {
    await action()
    refreshSections(scope, ['today', 'profile', 'myApps', 'device'])
  })

  /** For administrators, who all read Vietnamese. */
  const confirmDestructive = (title: string, body: string, confirmLabel: string) => dialogs.confirm({
    icon: <MdDeleteForever className="danger" />, title, body, confirmLabel, cancelLabel: 'Hủy', danger: true,
  })

  async function deleteMyApp({ id, name, installCount = 0 }: CleanupAppRow) {
    if (!await dialogs.confirm(deletionQuestion(t, name, installCount))) return
    // deleteApp is awaited inside the argument, so the toast appears after the deletion and before
    // the refresh.
    await runAppsToRemoveAction(async () => showToast(deletionResult(t, await deleteApp(id))))
  }

  async function deleteAsAdmin({ id, name, ownerName, daysPaused, installCount = 0 }: CleanupAppRow) {
    const isSure = await confirmDestructive(
      `Xóa "${name}" khỏi hệ thống?`,
      `Chủ app: ${ownerName} · dừng ${daysPaused} ngày · ${installCount} người đã cài (sẽ nhận thông báo). Không hoàn tác được.`, 'Xóa',
    )
    // The number reported is the one deleteApp returns, not the row's installCount from the
    // question.
    if (isSure) await runAppsToRemoveAction(async () => showToast(`Đã xóa · báo ${await deleteApp(id)} người`))
  }

  async function promptUninstall({ packageName }: CleanupAppRow) {
    // An empty package name never reaches the device; it leads straight to the advice to uninstall
    // by hand, as does a request that answers false.
    if (packageName !== '' && await requestUninstallApp(packageName)) return
    showToast(t(
      'Không mở được màn gỡ cài đặt — gỡ tay trong Cài đặt → Ứng dụng.',
      'Couldn’t open the uninstall screen — remove it in Settings → Apps.',
    ), { error: true })
  }

  // Declining ends the action normally, so the sections are refreshed then too, only without a
  // toast.
  const reopenCleanupApp = ({ id }: CleanupAppRow) => runAppsToRemoveAction(async () => {
    if (await reopenAppWithFeeConfirm(id)) showToast(t('Đã mở lại app', 'App reopened'))
  })

  async function purgeInactiveApps(list: CleanupAppList) {
    // The count serves the question alone. The purge sends just the number of days, so the result
    // can differ from it.
    const [count, days] = [countDeletableCleanupApps(list), list.deleteDays]
    const isSure = await confirmDestructive(
      `Xóa ${count} app dừng ≥ ${days} ngày?`,
      'Mỗi app được xóa như bấm "Xóa khỏi hệ thống" từng app (người đã cài nhận thông báo). App còn nhiệm vụ chưa kết thúc / đang trong nhóm sẽ bị bỏ qua. Không hoàn tác được.',
      `Xóa ${count} app`,
    )
    if (!isSure) return
    await runAppsToRemoveAction(async () => {
      const { deleted, blocked } = await adminPurgeInactiveApps(days)
      // Two kept apps give "A (reason); B (reason)" after their number; with none, the toast ends
      // after the deleted count.
      const kept = blocked.map(({ name, reason }) => `${name} (${reason})`).join('; ')
      showToast(`Đã xóa ${deleted} app${blocked.length > 0 ? ` · bỏ qua ${blocked.length}: ${kept}` : ''}`)
    })
  }

  // isBusy is called here, so callers get a boolean for this render and not a function.
  return { isBusy: isBusy(), deleteMyApp, deleteAsAdmin, promptUninstall, reopenCleanupApp, purgeInactiveApps }
}
