import { useScope } from '../../backend/scope.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { showTextPromptDialog } from '../../ui/controls/Prompts.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { bugReportThreadProvider, refreshBugReportLists, setBugReportDone } from './bugReportCalls.ts'

/** How an administrator marks a report as handled, with a word for its reporter, or opens it again. */
export function useReportHandling(reportId: string) {
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()

  async function markBugReportHandled(isDone: boolean): Promise<void> {
    const note = isDone
      ? await showTextPromptDialog(dialogs, {
        title: 'Đánh dấu đã xử lý', hint: 'Lời nhắn gửi người báo (không bắt buộc)', maxLength: 500, maxLines: 3, confirmLabel: 'Xong',
      })
      : null
    if (note === undefined) return
    await run(async () => {
      await setBugReportDone(reportId, isDone, note)
      showToast(isDone ? 'Đã đánh dấu xử lý — đã báo người gửi' : 'Đã mở lại')
      // Until they know it, the lists and the conversation offer the same again.
      await Promise.all([scope.refresh(bugReportThreadProvider(reportId)), refreshBugReportLists(scope)])
    })
  }
  return { isHandling: isBusy(), markBugReportHandled }
}
