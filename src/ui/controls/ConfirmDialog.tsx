/*
 * Fills a dialog with a question and reports the answer through `onClose`: true from the
 * confirming button, false from the cancelling one. It keeps no state, so closing is up to the
 * owner of `onClose`.
 */
import type { ReactNode } from 'react'
import { useText } from '../strings.ts'
import { Button } from './Button.tsx'
import { DialogBody } from './DialogBody.tsx'

export interface ConfirmOptions {
  title?: ReactNode
  body?: ReactNode
  icon?: ReactNode
  confirmLabel?: string
  cancelLabel?: string
  danger?: boolean
}

/**
 * `cancelLabel` is declared anew to admit `null`: undefined gives the default word, `null` drops
 * the button.
 */
interface ConfirmDialogProps extends Omit<ConfirmOptions, 'cancelLabel'> {
  /** `null`: there is nothing to cancel. */
  cancelLabel?: string | null
  onClose: (confirmed: boolean) => void
}

export function ConfirmDialog({ title, body, icon, confirmLabel, cancelLabel, danger, onClose }: ConfirmDialogProps) {
  const t = useText()
  return (
    <DialogBody
      title={title}
      icon={icon}
      actions={(
        <>
          {cancelLabel !== null && (
            <Button kind="text" onClick={() => onClose(false)}>{cancelLabel ?? t('Hủy', 'Cancel')}</Button>
          )}
          <Button danger={danger} onClick={() => onClose(true)}>{confirmLabel ?? 'OK'}</Button>
        </>
      )}
    >
      {body}
    </DialogBody>
  )
}
