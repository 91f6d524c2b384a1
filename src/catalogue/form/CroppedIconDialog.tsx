import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { PickedPicture } from '../../ui/controls/PickedPicture.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './AppForm.module.css'

interface CroppedIconDialogProps {
  /** A PNG picture. */
  icon: Uint8Array<ArrayBuffer>
  /** True: use it. False: take another screenshot. */
  onClose: (isWanted: boolean) => void
}

export function CroppedIconDialog({ icon, onClose }: CroppedIconDialogProps) {
  const t = useText()
  return (
    <DialogBody
      title={t('Dùng icon này?', 'Use this icon?')}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose(false)}>{t('Chụp lại', 'Retake')}</Button>
          <Button onClick={() => onClose(true)}>{t('Dùng icon này', 'Use this icon')}</Button>
        </>
      )}
    >
      <div className={styles.croppedIcon}>
        <PickedPicture file={icon} width={120} height={120} />
        <p>
          {t(
            'Icon cắt từ ảnh chụp nên có thể lệch nhẹ. Đây là icon tạm — bot tester sẽ thay bằng icon chuẩn sau khi đăng.',
            'The icon is cropped from a screenshot so it may be slightly off. It’s temporary — the tester bot replaces it with the official icon after you publish.',
          )}
        </p>
      </div>
    </DialogBody>
  )
}
