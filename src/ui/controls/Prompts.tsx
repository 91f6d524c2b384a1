/*
 * Two dialogs that ask for one typed value, a text or a whole number. Each keeps a draft in its
 * own state and hands it over through onClose, from the confirming button or the keyboard's submit
 * key alike. Calling onClose without a value means cancelled.
 */
import { useState } from 'react'
import { useText } from '../strings.ts'
import { Button } from './Button.tsx'
import { DialogBody } from './DialogBody.tsx'
import type { Dialogs } from './dialogs.tsx'
import { SignKey } from './SignKey.tsx'
import { TextField, type TextFieldProps } from './TextField.tsx'

interface TextPromptOptions {
  title: string
  confirmLabel: string
  hint: string
  maxLength: number
  initialText?: string
  /** By default that of plain text. */
  keyboard?: TextFieldProps['inputMode']
  /**
   * Above 1 the field becomes multiline, but it starts with at most 3 rows: a limit of 5 still
   * gives 3.
   */
  maxLines?: number
}

/** Asks for a text, which comes back exactly as typed. Only the administrators' console asks so, in Vietnamese. */
export const showTextPromptDialog = (dialogs: Dialogs, options: TextPromptOptions): Promise<string | undefined> =>
  dialogs.open<string>((close) => <TextPromptDialog {...options} onClose={close} />)

interface TextPromptDialogProps extends TextPromptOptions {
  onClose: (text?: string) => void
}

/**
 * Cancelling gives undefined while confirming an emptied field gives an empty string, so callers
 * must not treat the two alike.
 */
function TextPromptDialog({
  title, confirmLabel, hint, maxLength, initialText = '', keyboard = 'text', maxLines = 1, onClose,
}: TextPromptDialogProps) {
  // The initial text is read on the first render only.
  const [text, setText] = useState(initialText)
  return (
    <DialogBody
      title={title}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>Hủy</Button>
          <Button onClick={() => onClose(text)}>{confirmLabel}</Button>
        </>
      )}
    >
      <TextField
        autoFocus hint={hint} value={text} onChange={setText} maxLength={maxLength} inputMode={keyboard}
        multiline={maxLines > 1} rows={Math.min(maxLines, 3)} enterKeyHint={maxLines > 1 ? 'enter' : 'done'}
        onSubmit={() => onClose(text)}
      />
    </DialogBody>
  )
}

interface NumberRangeDialogProps {
  title: string
  value: number
  minimum: number
  maximum: number
  hint?: string
  /** The number as typed, whatever the bounds; nothing when it was cancelled or isn't one. */
  onClose: (value?: number) => void
}

export function NumberRangeDialog({ title, value, minimum, maximum, hint = `${minimum}–${maximum}`, onClose }: NumberRangeDialogProps) {
  const t = useText()
  // Kept as text so that half-typed input such as a lone minus can stand. Typing leaves digits
  // only, with a leading minus if the minimum is below zero, cut to 8 characters: "-1a2" becomes
  // "-12".
  const [text, setText] = useState(String(value))
  // The test for a digit is needed because Number turns an empty text into 0 and a lone minus into
  // NaN; both give undefined instead.
  const submit = () => onClose(/\d/.test(text) ? Number(text) : undefined)
  return (
    <DialogBody
      title={title}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
          <Button onClick={submit}>OK</Button>
        </>
      )}
    >
      <TextField
        autoFocus label={hint} value={text} inputMode="numeric" enterKeyHint="done" onSubmit={submit}
        trailing={minimum < 0 && <SignKey value={text} onChange={setText} />}
        onChange={(typed) => setText(`${minimum < 0 && /^[-−]/.test(typed) ? '-' : ''}${typed.replaceAll(/\D/g, '')}`.slice(0, 8))}
      />
    </DialogBody>
  )
}
