/*
 * Renders a labelled button that shows the given picture, or an icon while there is none, and
 * passes a newly chosen one to its parent, which keeps it.
 */
import { MdAddPhotoAlternate } from 'react-icons/md'
import { PickedPicture } from '../ui/controls/PickedPicture.tsx'
import { usePickPictures } from '../ui/usePickPictures.ts'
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
  const pickPictures = usePickPictures()
  const pick = async () => {
    // Only the first picture counts. When nothing was picked, chosen is undefined and the current
    // picture stays.
    const [chosen] = await pickPictures({ source: 'gallery' })
    if (chosen) onPick(chosen)
  }
  return (
    <button type="button" disabled={busy} className={`pressable ${styles.tile}`} onClick={() => void pick()}>
      {picture ? <PickedPicture file={picture} /> : <MdAddPhotoAlternate />}
      <span className="label-large">{label}</span>
    </button>
  )
}
