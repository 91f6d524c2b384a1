/*
 * Asks how many points to give a tester and for an optional message. It only collects the choice:
 * the promise gives the amount and note, and the caller has to send them. The message is kept as a
 * draft outside the dialog, so it survives until it is dropped.
 */
import { useState } from 'react'
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { Slider } from '../ui/controls/Slider.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'
import styles from './dialogs.module.css'
import { dropDraft, useDraft } from './drafts.ts'

export interface ChosenGift {
  amount: number
  /** None when nothing was written. */
  note: string | undefined
}

interface GiftOptions {
  /** The giver's points. */
  balance: number
  recipientName: string
  /** Names the unsent message; `dropDraft` it once the gift has arrived. */
  draft: string
}

/**
 * Gives nothing when the dialog was cancelled.
 */
export const showGiftPointsDialog = (dialogs: Dialogs, options: GiftOptions): Promise<ChosenGift | undefined> =>
  dialogs.open<ChosenGift>((close) => <GiftPointsDialog {...options} onClose={close} />)

/**
 * The slider's ends and where it starts.
 */
const [fewest, most, usual] = [1, 10, 3]

function GiftPointsDialog({ balance, recipientName, draft, onClose }: GiftOptions & { onClose: (gift?: ChosenGift) => void }) {
  const t = useText()
  // Starts at 3 each time the dialog opens; unlike the message, the amount isn't remembered.
  const [amount, setAmount] = useState(usual)
  const [note, setNote] = useDraft(draft)
  // Cancelling gives the message up. Confirming leaves the draft alone, since sending may still
  // fail. The confirm button is off while the balance is below the amount: with 2 points, the
  // initial 3 must first be lowered.
  const cancel = () => {
    dropDraft(draft)
    onClose()
  }
  return (
    <DialogBody
      title={t(`Tặng điểm cho ${recipientName}`, `Gift points to ${recipientName}`)}
      actions={(
        <>
          <Button kind="text" onClick={cancel}>{t('Hủy', 'Cancel')}</Button>
          <Button disabled={balance < amount} onClick={() => onClose({ amount, note: note.trim() || undefined })}>
            {t(`Tặng ${amount} điểm`, `Gift ${amount} points`)}
          </Button>
        </>
      )}
    >
      <p>
        {t(
          `Điểm trừ từ tài khoản bạn (đang có ${balance}). Mỗi tester 3 ngày tặng 1 lần.`,
          `Points come from your balance (you have ${balance}). Once per tester every 3 days.`,
        )}
      </p>
      <div className={styles.amount}>
        <Slider label={t('Số điểm', 'Points')} min={fewest} max={most} value={amount} onChange={setAmount} />
        <output>{amount}</output>
      </div>
      <TextField label={t('Lời nhắn (tùy chọn)', 'Message (optional)')} maxLength={300} value={note} onChange={setNote} />
    </DialogBody>
  )
}
