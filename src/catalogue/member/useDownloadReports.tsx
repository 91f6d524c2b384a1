/*
 * Lets a member report that an app can't be downloaded, or withdraw that report. Reporting first
 * opens a dialog for an optional reason; the text closes the dialog as its result, goes to the
 * backend as a page action, and the answer decides the toast. The typed reason lives in a draft
 * whose key the hook and the dialog share, so both can drop it.
 */
import { dropDraft, useDraft } from '../../feedback/drafts.ts'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import styles from './dialogs.module.css'
import { reportBlock, withdrawBlock } from './memberCalls.ts'

/** For a member who can't download the app: tells its owner, and takes that back. */
export function useDownloadReports({ id, blockThreshold: threshold }: AppListing) {
  const t = useText()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { runAppPageAction } = useAppPage()
  return {
    async reportCantDownload() {
      // The key carries the app's id, which keeps the reasons for different apps apart.
      const draft = `download report ${id}`
      const reason = await dialogs.open<string>((close) => (
        <CantDownloadDialog threshold={threshold} draft={draft} onClose={close} />
      ))
      // Compare with undefined, not for emptiness: the reason is optional, and sending without one
      // closes the dialog with '', which must still go through.
      if (reason === undefined) return
      await runAppPageAction(async () => {
        const { blockCount, hidden, deducted } = await reportBlock(id, reason)
        // Runs after the call has succeeded; if the call fails, the typed reason is still there
        // for another try.
        dropDraft(draft)
        // With a threshold of 5 and a second report the toast reads "Reported (2/5)."; the report
        // that hides the app gets the longer text instead.
        const text = hidden
          ? t(
            `Đã báo. App này vừa bị ẩn vì đủ ${threshold} người không tải được.`,
            `Reported. This app was just hidden because ${threshold} people can’t download it.`,
          )
          : t(`Đã báo (${blockCount}/${threshold}).`, `Reported (${blockCount}/${threshold}).`)
        showToast(deducted ? `${text} ${t('Bạn bị trừ 1 điểm.', 'You lost 1 point.')}` : text)
      })
    },
    withdrawReport: () => void runAppPageAction(() => withdrawBlock(id)),
  }
}

interface CantDownloadDialogProps {
  threshold: number
  draft: string
  onClose: (reason?: string) => void
}

function CantDownloadDialog({ threshold, draft, onClose }: CantDownloadDialogProps) {
  const t = useText()
  const [reason, setReason] = useDraft(draft)
  // Cancelling discards the typed reason and closes with undefined, which the hook takes as no
  // report.
  const cancel = () => {
    dropDraft(draft)
    onClose()
  }
  return (
    <DialogBody
      title={t('Không tải được app?', 'Can’t download the app?')}
      actions={(
        <>
          <Button kind="text" onClick={cancel}>{t('Hủy', 'Cancel')}</Button>
          <Button onClick={() => onClose(reason.trim())}>{t('Gửi báo cáo', 'Send report')}</Button>
        </>
      )}
    >
      <p className={styles.text}>
        {t(
          `Hãy chắc bạn mở Play Store bằng đúng email Google trong group. Khi ${threshold} người khác nhau báo, app sẽ bị ẩn cho tới khi chủ app sửa link. Mỗi báo tự được gỡ khi có 2 người khác cài hoặc test được app. Bạn sẽ mất 1 điểm khi báo (chủ app không bị trừ, không hoàn điểm khi báo được gỡ).`,
          `Make sure you open the Play Store with the Google email that is in the group. Once ${threshold} different people report it, the app is hidden until the owner fixes the link. Each report is cleared once 2 other people install or test the app. You lose 1 point for reporting (the owner is not penalized; the point is not refunded when the report is cleared).`,
        )}
      </p>
      <TextField
        multiline rows={1} maxLength={300} value={reason} onChange={setReason}
        label={t('Lý do (tùy chọn)', 'Reason (optional)')}
        hint={t('vd: Play báo "Không tìm thấy mục"', 'e.g. Play says "Item not found"')}
      />
    </DialogBody>
  )
}
