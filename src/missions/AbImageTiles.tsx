/*
 * Lets a form choose the pictures for options A and B. The form calls useAbPicking and hands the
 * result to AbImageTiles, which gives each tile its own half. A tile is therefore locked by its
 * own preparation alone, while busy locks both. The pictures themselves live in the form and come
 * back down through images.
 */
import { clsx } from 'clsx'
import { MdAddPhotoAlternate } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { PickedPicture } from '../ui/controls/PickedPicture.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { useText } from '../ui/strings.ts'
import { usePickForForm } from '../ui/usePickForForm.ts'
import styles from './AbImageTiles.module.css'
import type { Picture } from './missionImages.ts'

export type AbPicking = ReturnType<typeof useAbPicking>

/** For the form of a vote: one picture can be chosen while the other is made smaller, and nothing is sent until both are. */
export function useAbPicking() {
  // Two separate calls give each picture its own state; sharing one would lock both tiles at once.
  const [a, b] = [usePickForForm(), usePickForForm()]
  // True while either picture is being prepared, so the form can hold back sending by this one
  // flag.
  return { a, b, isPreparing: a.isPreparing || b.isPreparing }
}

interface AbImages {
  imageA: Picture | undefined
  imageB: Picture | undefined
}

interface AbImageTilesProps {
  images: AbImages
  picking: AbPicking
  busy: boolean
  /**
   * Carries just the key that changed, such as imageA alone. The form has to merge it into its
   * images, or the other picture would be lost.
   */
  onPick: (picked: Partial<AbImages>) => void
}

/** The two pictures that a vote is about; a tap chooses one. */
export function AbImageTiles({ images, picking, busy, onPick }: AbImageTilesProps) {
  const t = useText()
  return (
    <>
      <AbImageTile
        label={t('Phương án A', 'Option A')} picture={images.imageA} picking={picking.a} busy={busy} onPick={(imageA) => onPick({ imageA })}
      />
      <AbImageTile
        label={t('Phương án B', 'Option B')} picture={images.imageB} picking={picking.b} busy={busy} onPick={(imageB) => onPick({ imageB })}
      />
    </>
  )
}

interface AbImageTileProps {
  label: string
  picture: Picture | undefined
  picking: AbPicking['a']
  busy: boolean
  onPick: (picture: Picture) => void
}

function AbImageTile({ label, picture, picking: { isPreparing, pickForForm }, busy, onPick }: AbImageTileProps) {
  const t = useText()
  // With nothing chosen the list is empty and the callback does nothing, so an earlier picture
  // stays.
  const pick = () => pickForForm({ source: 'gallery', most: 1 }, ([chosen]) => { if (chosen) onPick(chosen) })
  // Applies to the box and to the button for changing the picture, which start the same pick.
  const disabled = busy || isPreparing
  const content = picture ? <PickedPicture file={picture} /> : <><MdAddPhotoAlternate />{t('Chọn ảnh', 'Pick image')}</>
  return (
    <div className={styles.tile}>
      <span className="label-large">{label}</span>
      <button
        type="button" disabled={disabled} aria-label={label} className={clsx('pressable', styles.box, !picture && styles.empty)}
        onClick={() => void pick()}
      >
        {isPreparing ? <ProgressRing /> : content}
      </button>
      {picture && <Button kind="text" disabled={disabled} onClick={() => void pick()}>{t('Đổi ảnh', 'Change')}</Button>}
    </div>
  )
}
