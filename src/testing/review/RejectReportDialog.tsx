/*
 * Asks for the reason behind a rejection and hands it back through a promise. What is typed goes
 * into a draft tied to the report, under a key that other code can build too. Leaving by Cancel
 * drops that draft and yields nothing; Reject yields the trimmed reason and leaves the draft
 * standing.
 */
import { dropDraft, useDraft } from '../../feedback/drafts.ts'
import type { TestReport } from '../../records/report.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../../ui/controls/dialogs.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './RejectReportDialog.module.css'

/**
 * One draft for each report: id r7 gives "reject r7", so a reason begun for one report does not
 * turn up under another.
 */
export const rejectionDraft = ({ id }: TestReport): string => `reject ${id}`

/** Gives the trimmed reason; nothing when the dialog was left. */
export const showRejectReportDialog = (dialogs: Dialogs, report: TestReport): Promise<string | undefined> =>
  dialogs.open<string>((close) => <RejectReportDialog report={report} onClose={close} />)

/**
 * Counted after trimming: " ok " has 2 characters left and keeps Reject disabled, while "bad"
 * passes with 3.
 */
const shortestReason = 3

function RejectReportDialog({ report, onClose }: { report: TestReport; onClose: (reason?: string) => void }) {
  const t = useText()
  const draft = rejectionDraft(report)
  const [text, setText] = useDraft(draft)
  // The field keeps the raw text, so spaces can still be typed; the length check and the reason
  // handed over share this trimmed one.
  const reason = text.trim()
  const { testerName: name, pointsAwarded: points } = report
  // Calling onClose without an argument is what tells the caller that nothing was rejected.
  const cancel = () => {
    dropDraft(draft)
    onClose()
  }
  return (
    <DialogBody
      title={t('Từ chối báo cáo?', 'Reject this report?')}
      actions={(
        <>
          <Button kind="text" onClick={cancel}>{t('Hủy', 'Cancel')}</Button>
          <Button danger disabled={reason.length < shortestReason} onClick={() => onClose(reason)}>{t('Từ chối', 'Reject')}</Button>
        </>
      )}
    >
      <p className={styles.consequences}>
        {t(
          `${name} sẽ bị trừ lại ${points} điểm và có thể nộp lại trong ngày. Chỉ từ chối khi ảnh không phải thao tác thật trong app. Hội đồng sẽ xét lại lần từ chối này.`,
          `${name} will lose ${points} points and can resubmit today. Only reject when the screenshots aren’t real usage of the app. The council will review this rejection.`,
        )}
      </p>
      <TextField
        autoFocus multiline rows={2} maxLength={300} value={text} onChange={setText}
        label={t('Lý do (bắt buộc)', 'Reason (required)')}
        hint={t('vd: Ảnh không phải màn hình app', 'e.g. Screenshot isn’t from the app')}
      />
    </DialogBody>
  )
}
