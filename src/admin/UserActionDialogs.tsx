/*
 * Holds two dialogs for acting on a member: one offers fixed lengths for a lock, the other
 * collects an amount and a note. Neither calls the server; the caller gets the result through
 * onChoose or onClose.
 */
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { SignKey } from '../ui/controls/SignKey.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useForm } from '../ui/useForm.ts'

const lockDays = [1, 3, 7, 30]

interface LockDurationDialogProps {
  name: string
  /** 0 has no end. */
  onChoose: (days: number) => void
}

/**
 * setUserBan expresses a lock without end as null, so the caller has to translate the 0 from the
 * last row.
 */
export const LockDurationDialog = ({ name, onChoose }: LockDurationDialogProps) => (
  <DialogBody flush title={`Khóa ${name}?`}>
    {lockDays.map((days) => <ListTile key={days} title={`Khóa ${days} ngày`} onClick={() => onChoose(days)} />)}
    <ListTile title="Khóa vô thời hạn" onClick={() => onChoose(0)} />
  </DialogBody>
)

/** Both as typed. */
export interface Adjustment {
  /**
   * Not parsed yet: it may be empty, "4.5" or carry a typographic minus, and the caller has to
   * check it.
   */
  amount: string
  note: string
}

interface AdjustAmountDialogProps {
  title: string
  amountLabel: string
  amountHint: string
  noteLabel: string
  /**
   * Called without an argument on cancel, so undefined means that nothing is to be done.
   */
  onClose: (adjustment?: Adjustment) => void
}

export function AdjustAmountDialog({ title, amountLabel, amountHint, noteLabel, onClose }: AdjustAmountDialogProps) {
  // Confirming passes the values on even when both are empty. The sign key gets the same binding
  // as the amount field and so works on the same text; a numeric keyboard may offer no minus.
  const form = useForm({ amount: '', note: '' }, {})
  return (
    <DialogBody
      title={title}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>Hủy</Button>
          <Button onClick={() => onClose(form.values)}>Ghi</Button>
        </>
      )}
    >
      <TextField
        autoFocus label={amountLabel} hint={amountHint} inputMode="numeric" autoComplete="off" enterKeyHint="next"
        trailing={<SignKey {...form.field('amount')} />} {...form.field('amount')}
      />
      <TextField label={noteLabel} maxLength={200} {...form.field('note')} />
    </DialogBody>
  )
}
