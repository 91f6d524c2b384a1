import { clsx } from 'clsx'
import { MdBrokenImage } from 'react-icons/md'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { showImageViewer, type ViewedImage } from '../ui/controls/PhotoGallery.tsx'
import { useText } from '../ui/strings.ts'
import styles from './Evidence.module.css'

interface CouncilImageTileProps extends ViewedImage {
  height: number
  width?: number
  /** Marks the picture that is judged. */
  framed?: boolean
  onClick: () => void
}

/** A picture of a row, cut to its place. */
export function CouncilImageTile({ address, caption, height, width, framed = false, onClick }: CouncilImageTileProps) {
  const t = useText()
  const name = t('Xem ảnh to', 'Enlarge the image')
  return (
    <button
      type="button" aria-label={caption === undefined ? name : `${name} · ${caption}`} style={{ height, width }}
      className={clsx('pressable', styles.tile, framed && styles.framed)} onClick={onClick}
    >
      <NetworkPhoto address={address} width={width ?? Infinity} height={height} errorView={<span className={styles.broken}><MdBrokenImage /></span>} />
      {caption !== undefined && <span className={styles.caption}>{caption}</span>}
    </button>
  )
}

interface Size {
  width: number | undefined
  height: number | undefined
}

/** Width by height, within what a row can show. */
const shareOf = ({ width = 0, height = 0 }: Size): number => (width < 1 || height < 1 ? 0.5625 : Math.min(1.8, Math.max(0.4, width / height)))

interface ImageStripProps {
  images: readonly ViewedImage[]
  /** How large each picture is; without it as wide as a phone's. */
  sizes?: readonly Size[]
  height: number
  /** The captions are only for the viewer. */
  plain?: boolean
}

/** Pictures in a row to scroll; a tap shows them in full screen. */
export function ImageStrip({ images, sizes, height, plain = false }: ImageStripProps) {
  const dialogs = useDialogs()
  return (
    <div className={styles.strip}>
      {images.map((image, index) => (
        <CouncilImageTile
          // The same picture may stand there twice.
          // oxlint-disable-next-line react/no-array-index-key
          key={index} address={image.address} caption={plain ? undefined : image.caption} height={height}
          width={Math.round(height * shareOf(sizes?.[index] ?? { width: undefined, height: undefined }))}
          onClick={() => showImageViewer(dialogs, images, index)}
        />
      ))}
    </div>
  )
}

interface WholePictureProps {
  image: ViewedImage
  height: number
  onClick?: () => void
}

/** One picture, not cut. */
export function WholePicture({ image, height, onClick }: WholePictureProps) {
  const t = useText()
  const dialogs = useDialogs()
  return (
    <button
      type="button" aria-label={t('Xem ảnh to', 'Enlarge the image')} className={`pressable ${styles.whole}`}
      onClick={onClick ?? (() => showImageViewer(dialogs, [image]))}
    >
      <NetworkPhoto
        address={image.address} width={Infinity} height={height} fit="contain" alignment="top"
        errorView={<span className={styles.broken}><MdBrokenImage /></span>}
      />
    </button>
  )
}

export function OwnerRejectionReasonCard({ name, reason }: { name: string; reason: string }) {
  const t = useText()
  return (
    <Card className={styles.reason}>
      <h2 className="title-small">{t(`Chủ app ${name} từ chối vì`, `Owner ${name} rejected because`)}</h2>
      <p>{reason}</p>
    </Card>
  )
}
