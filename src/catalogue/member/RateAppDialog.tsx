/*
 * Asks for stars and a review text in a dialog and resolves with both, leaving the sending to the
 * caller. While the user types, the text is also kept as a draft under the caller's name for it,
 * so it can outlive the dialog. Cancel discards that draft, whereas Send leaves it in place until
 * the caller knows that the review got through.
 */
import { clsx } from 'clsx'
import { useState } from 'react'
import { dropDraft, useDraft } from '../../feedback/drafts.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../../ui/controls/dialogs.tsx'
import { Stars } from '../../ui/controls/Stars.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './Reviews.module.css'
import { clampStars } from './stars.ts'

export interface RateAppResult {
  /**
   * At least 1 in a result, since Send stays disabled below that.
   */
  stars: number
  /** As typed. */
  text: string
}

interface RateAppOptions {
  appName: string
  /** Names the unsent text; `dropDraft` it once the review has arrived. */
  draft: string
  /** Those of an earlier review; 0 for none. */
  initialStars?: number
  /**
   * Shown only when no unsent draft exists; a draft is newer than the review it was meant to
   * change.
   */
  initialText?: string
  /**
   * Used for the wording of the note alone, as is `alreadyRewarded`; neither changes what the
   * dialog returns.
   */
  rewardPoints?: number
  alreadyRewarded?: boolean
}

/** Gives the chosen stars and the review; nothing when the dialog was left. */
export const showRateAppDialog = (dialogs: Dialogs, options: RateAppOptions): Promise<RateAppResult | undefined> =>
  dialogs.open<RateAppResult>((close) => <RateAppDialog {...options} onClose={close} />)

function RateAppDialog({
  appName, draft, initialStars = 0, initialText = '', rewardPoints = 20, alreadyRewarded = false, onClose,
}: RateAppOptions & { onClose: (result?: RateAppResult) => void }) {
  const t = useText()
  // Stars aren't part of the draft. After an interrupted attempt the text comes back, but the
  // stars start from `initialStars` again.
  const [stars, setStars] = useState(clampStars(initialStars))
  const [unsent, keepUnsent] = useDraft(draft)
  // An empty draft counts as none. With a draft "Good, but slow" and an earlier review "Good", the
  // field opens with the draft; someone who had erased the whole text finds "Good" again. The
  // choice is made once, on the first render.
  const [text, setText] = useState(unsent === '' ? initialText : unsent)
  // Both writes are needed: the state drives the field, and the draft is what a later opening of
  // the dialog reads.
  const change = (typed: string) => {
    keepUnsent(typed)
    setText(typed)
  }
  // Dropping the draft belongs to this button. A dialog closed some other way doesn't run this,
  // and its text stays for next time.
  const cancel = () => {
    dropDraft(draft)
    onClose()
  }
  return (
    <DialogBody
      title={t(`Đánh giá "${appName}"`, `Rate "${appName}"`)}
      actions={(
        <>
          <Button kind="text" onClick={cancel}>{t('Hủy', 'Cancel')}</Button>
          <Button disabled={stars < 1} onClick={() => onClose({ stars, text })}>{t('Gửi', 'Send')}</Button>
        </>
      )}
    >
      <div className={styles.choice}><Stars value={stars} onChange={setStars} /></div>
      <TextField
        multiline rows={3} maxLength={2000} value={text} onChange={change}
        label={t('Nhận xét về app', 'Your review')}
        hint={t(
          'Điểm hay, lỗi gặp phải, đề xuất cải thiện… càng chi tiết càng tốt.',
          'What’s good, bugs you hit, suggestions… the more detail the better.',
        )}
      />
      <p className={clsx(styles.reward, alreadyRewarded && 'accent')}>
        {alreadyRewarded
          ? t(
            `Bạn đã nhận thưởng đánh giá chi tiết cho app này (+${rewardPoints}). Có thể sửa lại nhận xét.`,
            `You already received the detailed-review reward for this app (+${rewardPoints}). You can edit your review.`,
          )
          : t(
            `Viết đánh giá chi tiết để nhận thưởng +${rewardPoints} điểm (chỉ 1 lần mỗi app).`,
            `Write a detailed review to earn +${rewardPoints} points (once per app).`,
          )}
      </p>
    </DialogBody>
  )
}
