/*
 * Asks whether the user wants to test an app that already has enough testers today, as one more
 * test earns only half the points. Both buttons just hand the answer to onClose, and acting on it
 * is left to the caller.
 */
import { MdGroups } from 'react-icons/md'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './EnoughTestersDialog.module.css'

interface EnoughTestersDialogProps {
  app: AppListing
  /** True: test it all the same. */
  onClose: (isWanted: boolean) => void
}

export function EnoughTestersDialog({ app, onClose }: EnoughTestersDialogProps) {
  const t = useText()
  // The count is as old as the listing passed in. The 50% below is plain text in both languages,
  // so a change of that rule has to be made here by hand.
  const count = app.testersToday
  return (
    <DialogBody
      icon={<MdGroups />}
      title={t('App đã đủ người test', 'Enough testers today')}
      actions={(
        <>
          <Button kind="outlined" className={styles.answer} onClick={() => onClose(false)}>{t('Để sau', 'Later')}</Button>
          <Button className={styles.answer} onClick={() => onClose(true)}>{t('Vẫn test', 'Test anyway')}</Button>
        </>
      )}
    >
      {t(
        `App này đã có ${count} người test hôm nay. Test thêm vẫn tính quota nhưng chỉ được 50% điểm.`,
        `This app already has ${count} testers today. Testing it still counts toward your quota but earns only 50% of the points.`,
      )}
    </DialogBody>
  )
}
