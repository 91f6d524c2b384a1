/*
 * Asks for a written reason before an action with consequences. The caller supplies the wording
 * and limits, and gets the reason back through the promise. The text lives in a draft, so it can
 * be there again when the dialog is reopened.
 */
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'
import styles from './dialogs.module.css'
import { dropDraft, useDraft } from './drafts.ts'

interface ReasonOptions {
  title: string
  /** What follows from it. */
  message: string
  label?: string
  hint: string
  confirmLabel: string
  danger?: boolean
  /**
   * Counted after trimming, 1 by default, so a blank reason can't be confirmed. With 10, "  too
   * dark  " is refused: only 8 characters count.
   */
  shortest?: number
  /**
   * Limits the field as typed, outer spaces included; 500 by default.
   */
  longest?: number
  /** Names the unsent reason; `dropDraft` it once it has arrived. */
  draft: string
}

/** Asks why. Gives the trimmed reason; nothing when the dialog was left. */
export const showReasonDialog = (dialogs: Dialogs, options: ReasonOptions): Promise<string | undefined> =>
  dialogs.open<string>((close) => <ReasonDialog {...options} onClose={close} />)

function ReasonDialog({
  title, message, label, hint, confirmLabel, danger, shortest = 1, longest = 500, draft, onClose,
}: ReasonOptions & { onClose: (reason?: string) => void }) {
  const t = useText()
  const [text, setText] = useDraft(draft)
  const reason = text.trim()
  // Only this drops the draft; confirming keeps it for another try if sending fails.
  const cancel = () => {
    dropDraft(draft)
    onClose()
  }
  return (
    <DialogBody
      title={title}
      actions={(
        <>
          <Button kind="text" onClick={cancel}>{t('Hủy', 'Cancel')}</Button>
          <Button danger={danger} disabled={reason.length < shortest} onClick={() => onClose(reason)}>{confirmLabel}</Button>
        </>
      )}
    >
      <p className={styles.consequences}>{message}</p>
      <TextField autoFocus multiline rows={2} maxLength={longest} value={text} onChange={setText} label={label} hint={hint} />
    </DialogBody>
  )
}
