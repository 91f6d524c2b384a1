/*
 * Adds images or a changed note to a report that exists already. The returned sendExtraImages
 * turns an empty request away with a toast and runs any other through useBusyAction, which also
 * supplies the busy state. From there add uploads, brings the shared data up to date and only then
 * shows a dialog and leaves the screen. Progress reaches the caller as statusText.
 */
import { useState } from 'react'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { type AppStrings, textIn, useAppStrings, useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { addImagesInfoProvider, type AddImagesResult, addReportImages } from './addImages.ts'
import { dropFeedbackDraft } from './feedbackDrafts.ts'
import { showReportResultDialog } from './ReportDialogs.tsx'
import { similarityText, submitProgressText } from './reportTexts.ts'
import type { ScreenshotFile } from './reportUpload.ts'

interface ReportToAddTo {
  reportId: string
  appId: string
  onSent: () => void
}

/** Sends additions to a report, tells what became of them and closes the screen. */
export function useSendExtraImages({ reportId, appId, onSent }: ReportToAddTo) {
  const t = useText()
  const strings = useAppStrings()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { pop } = useNavigation()
  const { run, isBusy } = useBusyAction()
  const [statusText, setStatusText] = useState('')
  const isMounted = useIsMounted()

  async function add(images: readonly ScreenshotFile[], note: string | undefined): Promise<void> {
    setStatusText(t('Đang chuẩn bị…', 'Preparing…'))
    let result: AddImagesResult
    try {
      result = await addReportImages(reportId, { images, note }, (progress) => setStatusText(submitProgressText(strings, progress)))
    } catch (error) {
      // Without network the answer may have got lost: the numbers on the screen tell.
      void scope.refresh(addImagesInfoProvider(reportId))
      // Thrown on so that nothing below runs: the screen stays open, the draft isn't dropped and
      // onSent isn't called.
      throw error
    }
    // The additions have arrived by now, so these three steps stand before the mounted check: they
    // are due even if the user has left the screen meanwhile.
    onSent()
    dropFeedbackDraft(reportId)
    refreshSections(scope, ['today', 'reports'], appId)
    // Without this check a late answer would open a dialog over some other screen, and pop would
    // then close that one.
    if (!isMounted()) return
    await showReportResultDialog(dialogs, {
      title: result.added < 1 ? t('Đã lưu ghi chú', 'Note saved') : t('Đã thêm ảnh', 'Images added'),
      message: additionText(strings, result),
      isSuspect: result.suspect,
    })
    pop()
  }

  async function sendExtraImages(images: readonly ScreenshotFile[], note: string | undefined): Promise<void> {
    // Only undefined stands for no note to send; an empty string goes through.
    if (images.length > 0 || note !== undefined) await run(() => add(images, note))
    else showToast(t('Chọn thêm ảnh hoặc sửa ghi chú trước nha', 'Add an image or edit the note first'), { error: true })
  }
  return { busy: isBusy(), statusText, sendExtraImages }
}

function additionText(strings: AppStrings, { added, imageCount, commentChanged, suspect, similarity }: AddImagesResult): string {
  const lines = []
  if (added > 0) {
    lines.push(textIn(
      strings,
      `Đã thêm ${added} ảnh · báo cáo hiện có ${imageCount} ảnh.`,
      `Added ${added} images · the report now has ${imageCount} images.`,
    ))
  }
  if (commentChanged) {
    lines.push(textIn(strings, 'Ghi chú của báo cáo đã được cập nhật.', "The report's note has been updated."))
  }
  // The empty entry makes a blank line. Two images, a changed note and a suspicion give two lines,
  // a gap and the similarity text.
  if (suspect) lines.push('', similarityText(strings, similarity))
  return lines.join('\n')
}
