import { clsx } from 'clsx'
import { useRef, useState, type CSSProperties, type ReactNode } from 'react'
import { MdBrokenImage, MdHideImage } from 'react-icons/md'
import { AspectCroppedImage } from '../effects/AspectCroppedImage.tsx'
import { useText } from '../strings.ts'
import { parseCloudinaryCrop } from './cloudinaryCrop.ts'
import { PictureError } from './pictures.ts'
import { devicePixels, type PictureTarget } from './pictureSizes.ts'
import { ProgressRing } from './Progress.tsx'
import styles from './NetworkPhoto.module.css'
import { usePicture } from './usePicture.ts'

interface NetworkPhotoProps {
  address: string
  /** Pixels; infinite fills the parent. */
  width?: number
  height?: number
  fit?: 'cover' | 'contain' | 'fill' | 'scale-down'
  /** Which part of it stays in the box. */
  alignment?: 'top' | 'center' | 'bottom'
  alt?: string
  /** In place of the built-in view of a failure. */
  errorView?: ReactNode
  /** Decodes at so many device pixels, whatever the size of the view. */
  exactDecodeWidth?: number
  className?: string
}

/** A picture from the network, with its placeholder and its failure. */
export function NetworkPhoto({
  address, width, height, fit = 'cover', alignment, alt = '', errorView, exactDecodeWidth, className,
}: NetworkPhotoProps) {
  const place = useRef<HTMLSpanElement>(null)
  const crop = parseCloudinaryCrop(address)
  const target = crop
    // How much of it a crop leaves to see is only known when it is drawn.
    ? { address: crop.source, cover: true }
    : photoTarget(address, { width, height, fit, exactDecodeWidth })
  const { url, preview, error, isLoading } = usePicture(target, place)
  const [shown, setShown] = useState(url)
  const [broken, setBroken] = useState<string>()
  const failed = address === '' || error !== undefined || (url !== undefined && broken === url)
  const isShown = url !== undefined && shown === url
  const box = { width: cssLength(width), height: cssLength(height) }
  return (
    <span
      ref={place} className={clsx(styles.photo, className)} style={box} data-shown={isShown || undefined}
      onLoadCapture={() => setShown(url)} onErrorCapture={() => setBroken(url)}
    >
      {failed ? errorView ?? <PhotoFailure error={error} side={Math.min(width ?? Infinity, height ?? Infinity)} /> : (
        <>
          <span
            className={styles.placeholder}
            style={crop || preview === undefined ? undefined : {
              background: `url(${preview}) ${alignment ?? 'center'} / ${fit === 'cover' ? 'cover' : 'contain'} no-repeat`,
            }}
          >
            {!isShown && (isLoading === true || url !== undefined) && <ProgressRing size={20} stroke={2} />}
          </span>
          {url !== undefined && (crop
            ? (
              <AspectCroppedImage
                src={url} alt={alt} crop={crop} width={box.width ?? '100%'} height={box.height ?? '100%'}
                fit={fit === 'cover' ? 'cover' : 'contain'} alignment={alignment} className={styles.picture}
              />
            )
            : (
              <img
                src={url} alt={alt} decoding="async" className={styles.picture}
                style={{ objectFit: fit, objectPosition: alignment }}
              />
            ))}
        </>
      )}
    </span>
  )
}

/** From here on its text and icon have their full size. */
const roomySide = 64

function PhotoFailure({ error, side }: { error: unknown; side: number }) {
  const t = useText()
  const isDeleted = error instanceof PictureError && (error.status === 404 || error.status === 410)
  return (
    <span className={styles.failure} style={{ '--scale': side < roomySide ? side / roomySide : 1 } as CSSProperties}>
      {isDeleted ? <><MdHideImage /><span>{t('Ảnh đã xóa', 'Image deleted')}</span></> : <MdBrokenImage />}
    </span>
  )
}

const cssLength = (length: number | undefined): string | undefined =>
  length === undefined || Number.isNaN(length) ? undefined : Number.isFinite(length) ? `${length}px` : '100%'

type Measures = Pick<NetworkPhotoProps, 'width' | 'height' | 'fit' | 'exactDecodeWidth'>

/** A picture that covers its box needs both sides to be known before it can be made smaller. */
export function photoTarget(address: string, { width, height, fit, exactDecodeWidth }: Measures): PictureTarget {
  if (exactDecodeWidth !== undefined) return { address, width: exactDecodeWidth, cover: true }
  const cover = fit !== 'contain' && fit !== 'scale-down'
  const sides = [width, height].map((side) => (Number.isFinite(side) ? devicePixels(side as number) : undefined))
  return cover && sides.includes(undefined) ? { address, cover } : { address, width: sides[0], height: sides[1], cover }
}
