/*
 * Asks for a typed word before account deletion can be confirmed. The text field feeds local
 * state, each keystroke recomputes whether it matches the word, and that alone enables the delete
 * button. The dialog deletes nothing itself: it reports true or false through onClose and leaves
 * the work to its opener.
 */
import { useState } from 'react'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './profile.module.css'

/** Deleting takes a typed word, so that nobody does it by a slip. */
export function DeleteAccountDialog({ onClose }: { onClose: (confirmed: boolean) => void }) {
  const t = useText()
  const [typed, setTyped] = useState('')
  // The word is part of the translated texts, so the label, which quotes it, and the comparison
  // below must both use this one value.
  const word = t('XÓA', 'DELETE')
  // A keyboard may send Ó as O plus a combining accent, and NFC joins the two so that
  // equal-looking words compare equal. Spaces around the word and its case don't matter: " delete
  // " becomes "DELETE". The empty field at the start matches nothing, so the button begins
  // disabled.
  const isConfirmed = typed.normalize('NFC').trim().toUpperCase() === word
  return (
    <DialogBody
      title={t('Xóa tài khoản?', 'Delete account?')}
      actions={
        <>
          <Button kind="text" onClick={() => onClose(false)}>{t('Hủy', 'Cancel')}</Button>
          <Button danger disabled={!isConfirmed} onClick={() => onClose(true)}>{t('Xóa vĩnh viễn', 'Delete permanently')}</Button>
        </>
      }
    >
      <div className={styles.dialog}>
        <p>
          {t(
            'Xóa vĩnh viễn hồ sơ, điểm, app đã đăng, báo cáo test, nhóm và thông báo của bạn. Không khôi phục được. Ảnh báo cáo đã tải lên máy chủ ảnh sẽ được dọn định kỳ.',
            'Permanently deletes your profile, points, apps, test reports, group membership and notifications. This cannot be undone. Report images on the image server are cleaned up periodically.',
          )}
        </p>
        <p>
          {t(
            'Nếu bạn còn khoản tiền nhiệm vụ chưa xong, tài khoản chưa xóa được, nhưng ảnh bạn đã tải lên thì vẫn bị xóa trước.',
            'While you have unsettled money from paid missions the account can’t be deleted, but the pictures you uploaded are removed first all the same.',
          )}
        </p>
        <TextField
          label={t(`Gõ ${word} để xác nhận`, `Type ${word} to confirm`)} value={typed} onChange={setTyped}
          autoComplete="off" autoCapitalize="characters"
        />
      </div>
    </DialogBody>
  )
}
