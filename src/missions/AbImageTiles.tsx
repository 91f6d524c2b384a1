import { clsx } from 'clsx'
import { MdAddPhotoAlternate } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { PickedPicture } from '../ui/controls/PickedPicture.tsx'
import { useText } from '../ui/strings.ts'
import { usePickForForm } from '../ui/usePickForForm.ts'
import styles from './AbImageTile.module.css'
import type { Picture } from './missionImages.ts'

interface AbImageTileProps {
  label: string
  picture: Picture | undefined
  busy: boolean
  onPick: (picture: Picture) => void
}

/** One of the two pictures that a vote is about; a tap chooses it. */
export function AbImageTile({ label, picture, busy, onPick }: AbImageTileProps) {
  const t = useText()
  const { pickForForm } = usePickForForm()
  const pick = () => pickForForm({ source: 'gallery', most: 1 }, ([chosen]) => { if (chosen) onPick(chosen) })
  return (
    <div className={styles.tile}>
      <span className="label-large">{label}</span>
      <button
        type="button" disabled={busy} aria-label={label} className={clsx('pressable', styles.box, !picture && styles.empty)}
        onClick={() => void pick()}
      >
        {picture ? <PickedPicture file={picture} /> : <><MdAddPhotoAlternate />{t('Chọn ảnh', 'Pick image')}</>}
      </button>
      {picture && <Button kind="text" disabled={busy} onClick={() => void pick()}>{t('Đổi ảnh', 'Change')}</Button>}
    </div>
  )
}
