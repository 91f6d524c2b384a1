import { clsx } from 'clsx'
import { type CSSProperties, useState } from 'react'
import styles from './AspectCroppedImage.module.css'

/** The part of a picture that is kept, measured from its bottom centre. */
export interface Crop {
  readonly width: number
  readonly height: number
  /** Width and height are shares of the picture instead of pixels. */
  readonly isFraction: boolean
}

interface AspectCroppedImageProps {
  src: string
  alt?: string
  crop: Crop
  /** CSS lengths of the box that the kept part is fitted into. */
  width: string
  height: string
  fit?: 'cover' | 'contain'
  /** Which part of it stays in the box. */
  alignment?: 'top' | 'center' | 'bottom'
  className?: string
}

/** Shows the bottom part of a picture. A crop in fractions shows once the picture's own size is known. */
export function AspectCroppedImage({
  src, alt = '', crop, width, height, fit = 'cover', alignment = 'center', className,
}: AspectCroppedImageProps) {
  const [natural, setNatural] = useState<{ src: string; aspect: number }>()
  const aspect = crop.isFraction
    ? natural?.src === src ? (natural.aspect * crop.width) / crop.height : undefined
    : crop.width / crop.height
  return (
    <span className={clsx(styles.box, className)} data-alignment={alignment} style={{ width, height }}>
      <span
        className={styles[fit]} hidden={aspect === undefined}
        style={aspect === undefined ? undefined : { '--aspect': aspect } as CSSProperties}
      >
        <img
          src={src} alt={alt}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
            if (naturalWidth > 0 && naturalHeight > 0) setNatural({ src, aspect: naturalWidth / naturalHeight })
          }}
        />
      </span>
    </span>
  )
}
