/*
 * Puts the two buttons for turning and closing over a full-screen photo; both only call back, so
 * the angle and the open state stay with the parent.
 */
import { MdClose, MdRotate90DegreesCw } from 'react-icons/md'
import { useText } from '../strings.ts'
import { IconButton } from './IconButton.tsx'
import styles from './PhotoViewerControls.module.css'

/**
 * Reports a press and no angle: the parent counts the turns.
 */
function RotatePhotoButton({ onRotate }: { onRotate: () => void }) {
  const t = useText()
  return <IconButton kind="tonal" icon={<MdRotate90DegreesCw />} label={t('Xoay ảnh', 'Rotate photo')} onClick={onRotate} />
}

/** The upper right corner of a photo that fills the screen. */
export function PhotoViewerControls({ onRotate, onClose }: { onRotate: () => void; onClose: () => void }) {
  const t = useText()
  return (
    <div className={styles.controls}>
      <RotatePhotoButton onRotate={onRotate} />
      <IconButton kind="tonal" icon={<MdClose />} label={t('Đóng', 'Close')} onClick={onClose} />
    </div>
  )
}
