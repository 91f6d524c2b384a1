/*
 * Opens a dialog with one text field and settles a promise with the outcome. The dialog's close
 * function travels down as onClose: the cancel button calls it without a value, while the confirm
 * button and the field's submit hand it the text.
 */
import { useState, type ReactNode } from 'react'
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'
import styles from './GroupDialogs.module.css'

interface GroupTextOptions {
  title: string
  body?: ReactNode
  label: string
  helper?: string
  maxLength: number
  /**
   * Also picks sentence capitals and the plain enter key; a single line gets no capitals, which a
   * password needs.
   */
  multiline?: boolean
  /** Shown as dots. */
  isSecret?: boolean
  confirmLabel: string
  danger?: boolean
}

/** Asks for a password or a reason, which comes back as typed; nothing when it was cancelled. */
export const showGroupTextDialog = (dialogs: Dialogs, options: GroupTextOptions): Promise<string | undefined> =>
  dialogs.open<string>((close) => <GroupTextDialog {...options} onClose={close} />)

function GroupTextDialog({
  title, body, label, helper, maxLength, multiline, isSecret = false, confirmLabel, danger, onClose,
}: GroupTextOptions & { onClose: (text?: string) => void }) {
  const t = useText()
  // Nothing is trimmed or checked here, and the confirm button works without any input. Callers
  // compare the result with undefined to notice a cancel and judge blank text themselves.
  const [text, setText] = useState('')
  return (
    <DialogBody
      title={title}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
          <Button danger={danger} onClick={() => onClose(text)}>{confirmLabel}</Button>
        </>
      )}
    >
      {body !== undefined && <p className={styles.above}>{body}</p>}
      <TextField
        autoFocus label={label} helper={helper} value={text} onChange={setText} maxLength={maxLength} multiline={multiline} rows={2}
        type={isSecret ? 'password' : 'text'} autoComplete="off" autoCapitalize={multiline ? 'sentences' : 'none'}
        enterKeyHint={multiline ? 'enter' : 'done'} onSubmit={() => onClose(text)}
      />
    </DialogBody>
  )
}
