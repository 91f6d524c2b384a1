import { useScope } from '../backend/scope.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import type { CustomGroupSummary, GroupEligibleApp, GroupOverview } from './group.ts'
import { joinCustomGroup } from './groupCalls.ts'
import { noGroupAppText } from './GroupEligibility.tsx'
import { useGroupMessages } from './groupMessages.ts'
import { groupRoutePath } from './groupRules.ts'
import { groupDetailProvider, refreshAfterGroupChange } from './groupSources.ts'
import { showGroupTextDialog } from './GroupTextDialog.tsx'
import { pickGroupApp } from './pickGroupApp.tsx'

/**
 * Joins a group that a member leads: with an app, and with the password or a yes. Then the group's page opens, from its own
 * preview in the place of that.
 */
export function useJoinSelfRunGroup({ fromPreview = false } = {}) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const isShown = useIsMounted()
  const { push, replace } = useNavigation()
  const { showToast, showErrorToast } = useToast()
  const messages = useGroupMessages()

  /** The password, empty where none is asked for; nothing when the user thought better of it. */
  async function ask({ hasPassword, seq, memberCount, size }: CustomGroupSummary, app: GroupEligibleApp): Promise<string | undefined> {
    const confirmLabel = t('Tham gia', 'Join')
    if (hasPassword) {
      return showGroupTextDialog(dialogs, {
        title: t('Nhập mật mã nhóm', 'Enter the group password'), label: t('Mật mã', 'Password'), maxLength: 32, isSecret: true, confirmLabel,
      })
    }
    const isSure = await dialogs.confirm({
      title: t(`Vào nhóm #${seq}?`, `Join group #${seq}?`), confirmLabel,
      body: t(
        `Đem app "${app.name}" vào nhóm (đang ${memberCount}/${size} người). Nhóm tự lập không cọc thỏi vàng.`,
        `Bring "${app.name}" into the group (now ${memberCount}/${size}). Self-run groups take no gold bar deposit.`,
      ),
    })
    return isSure ? '' : undefined
  }

  return async function joinSelfRunGroup(group: CustomGroupSummary, { eligibleApps }: GroupOverview): Promise<void> {
    if (eligibleApps.length === 0) {
      showToast(noGroupAppText(t), { error: true })
      return
    }
    const app = await pickGroupApp(dialogs, eligibleApps)
    if (!app || !isShown()) return
    const password = await ask(group, app)
    if (password === undefined || !isShown()) return
    try {
      const { ok, groupId, formingId } = await joinCustomGroup(group.id, app.id, password)
      if (ok) refreshAfterGroupChange(scope)
      if (!isShown()) return
      if (!ok) {
        showToast(t('Sai mật mã nhóm', 'Wrong group password'), { error: true })
        return
      }
      showToast(groupId === undefined ? t('Đã vào nhóm — chờ đủ người nha', 'Joined — waiting for the group to fill') : messages.full)
      const joined = groupId ?? formingId ?? group.id
      if (!fromPreview) return void push(groupRoutePath(joined))
      // The same page would show the preview again for as long as it is read.
      await scope.fetch(groupDetailProvider(joined)).catch(() => undefined)
      replace(groupRoutePath(joined))
    } catch (error) {
      showErrorToast(error)
    }
  }
}
