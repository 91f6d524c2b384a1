/*
 * Lets the user write an answer to someone's feedback, with that feedback quoted above the field.
 * The dialog sends nothing itself: it hands the trimmed message to the caller and keeps the typed
 * text as a draft until that is dropped.
 */
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'
import styles from './dialogs.module.css'
import { dropDraft, useDraft } from './drafts.ts'

interface ReplyOptions {
  /** What is being answered. */
  feedback: string | undefined
  authorName: string
  /** Names the unsent text; `dropDraft` it once the reply has arrived. */
  draft: string
}

/** Gives the trimmed message; nothing when the dialog was left. */
export const showReplyDialog = (dialogs: Dialogs, options: ReplyOptions): Promise<string | undefined> =>
  dialogs.open<string>((close) => <ReplyDialog {...options} onClose={close} />)

function ReplyDialog({ feedback, authorName, draft, onClose }: ReplyOptions & { onClose: (message?: string) => void }) {
  const t = useText()
  const [text, setText] = useDraft(draft)
  // What is sent and what enables the button are the same trimmed text, so spaces alone can't go
  // out.
  const message = text.trim()
  // Missing and blank feedback both become empty, and then no quote is drawn.
  const quoted = feedback?.trim() ?? ''
  // Leaving this way gives the text up, so the draft goes before the dialog closes.
  const cancel = () => {
    dropDraft(draft)
    onClose()
  }
  return (
    <DialogBody
      title={t(`Phản hồi góp ý của ${authorName}`, `Reply to ${authorName}’s feedback`)}
      actions={(
        <>
          <Button kind="text" onClick={cancel}>{t('Hủy', 'Cancel')}</Button>
          <Button disabled={message === ''} onClick={() => onClose(message)}>{t('Gửi', 'Send')}</Button>
        </>
      )}
    >
      {quoted !== '' && <blockquote className={styles.quoted}>{quoted}</blockquote>}
      <TextField
        autoFocus multiline rows={2} maxLength={500} value={text} onChange={setText}
        hint={t('Nội dung phản hồi gửi tới người test…', 'Message to send to the tester…')}
      />
    </DialogBody>
  )
}
